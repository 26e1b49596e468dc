/*
 * Lays the waiting orders of both sides out as a flat list of text cells and draws them over a
 * grid. The host's calls only store what they are given and ask for a redraw; cells() then works
 * out every position and colour from that state at each drawing, so no layout has to be kept in
 * step.
 */
#include "ui/quotes/panels/order_queues.h"

#include <algorithm>

#include "settings/screen_texts.h"
#include "ui/quotes/quotepanel/quote_figures.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr int kLongestQueue = 50, kOrdersInRow = 4, kLargeOrder = 500;
constexpr double kQueueMargin = 5, kQueueTop = 3, kQueueRow = 15, kQueueFontStep = 3;

}  // namespace

void QueueTotal::set(std::uint32_t total) {
  // Compared before the old value is overwritten. 1200 after 900 is a rise, a second 1200 keeps
  // that colour, and 1000 then is a fall.
  if (total != value) tone = total > value ? Direction::rise : Direction::fall;
  value = total;
}

void OrderQueueView::InitWithGGInfos(const ShownSecurity& security) {
  m_security = security;
  m_buyavg = m_sellavg = 0;
  // Assigned rather than set to 0 through set(), which would colour the reset as a fall.
  m_buytotal = m_selltotal = {};
  clearMmpQueue();
}

void OrderQueueView::showMmpQueue(std::vector<std::int64_t> volumes, const OrderQueueHeader& header) {
  m_mmpQueueData = std::move(volumes);
  m_Queueans = header;
  redraw();
}

void OrderQueueView::setSides(float buyAverage, std::uint32_t buyTotal, float sellAverage, std::uint32_t sellTotal) {
  m_buyavg = buyAverage;
  m_sellavg = sellAverage;
  m_buytotal.set(buyTotal);
  m_selltotal.set(sellTotal);
  redraw();
}

double OrderQueueView::halfWidth() const { return bounds().width() / 2 - kQueueMargin; }

std::vector<OrderQueueView::Cell> OrderQueueView::cells() const {
  const int bids = std::clamp(m_Queueans.buy1num, 0, kLongestQueue),
            asks = std::clamp(m_Queueans.sell1num, 0, kLongestQueue);
  std::vector<Cell> all;
  addHead(all, kQueueMargin, "卖均", m_sellavg, m_selltotal);
  addHead(all, kQueueMargin + halfWidth(), "买均", m_buyavg, m_buytotal);
  // The bids come first in the data, so their clamped number is where the asks begin: with 3 bids
  // and 5 asks, the asks are entries 3 to 7.
  addQueue(all, kQueueMargin, bids, asks, Direction::fall);
  addQueue(all, kQueueMargin + halfWidth(), 0, bids, Direction::rise);
  return all;
}

void OrderQueueView::addHead(std::vector<Cell>& cells, double left, const QString& label, float average,
                             const QueueTotal& total) const {
  // Label and figure share one frame, aligned to opposite sides; an unknown average or a total of
  // 0 leaves only the label.
  const QRectF first(left + 2, kQueueTop, halfWidth() / 2 - 4, kQueueRow),
      second = first.translated(halfWidth() / 2, 0);
  cells.push_back({first, VyrUtil::F(label), colours().GGKPanKou_TxtColor, Qt::AlignLeft});
  cells.push_back({first, isPrice(average) ? priceText(average, 2) : QString(),
                   priceColour(toneAgainst(average, m_security.close)), Qt::AlignRight});
  cells.push_back({second, VyrUtil::F("总"), colours().GGKPanKou_TxtColor, Qt::AlignLeft});
  cells.push_back(
      {second, total.value ? QString::number(total.value) : QString(), priceColour(total.tone), Qt::AlignRight});
}

void OrderQueueView::addQueue(std::vector<Cell>& cells, double left, int first, int count, Direction tone) const {
  const double top = kQueueTop + kQueueRow + 1, width = (halfWidth() - 2) / kOrdersInRow;
  // Whole rows only: a height of 100 leaves 79 below the head, thus 5 rows or 20 orders. In a view
  // too low for a row this is 0 or less, and the loop doesn't run.
  const int room = int((bounds().height() - 2 - top) / kQueueRow) * kOrdersInRow;
  const QColor large =
      colours().GGKPanKou_BigMountColor.isValid() ? colours().GGKPanKou_BigMountColor : colours().GGKPanKou_VolumeColor;
  for (int order = 0; order < std::min(count, room); ++order) {
    // The integer division has to come before the multiplication: order 5 stands in the second
    // row, second column. "--" remains where the header counts more orders than there are volumes.
    Cell cell{{left + order % kOrdersInRow * width, top + order / kOrdersInRow * kQueueRow, width, kQueueRow},
              "--",
              priceColour(tone),
              Qt::AlignRight};
    // The last place tells that more orders follow: of 50 orders in a room of 20, 19 are shown.
    if (order == room - 1 && count > room) {
      cell.text = "...";
      cell.alignment = Qt::AlignHCenter;
    } else if (first + order < std::ssize(m_mmpQueueData)) {
      const std::int64_t volume = std::max<std::int64_t>(m_mmpQueueData[std::size_t(first + order)], 0);
      cell.text = QString::number(volume);
      if (volume >= kLargeOrder) cell.colour = large;
    }
    cells.push_back(cell);
  }
}

void OrderQueueView::draw(Canvas& canvas) {
  const QRectF box = bounds().adjusted(kQueueMargin, kQueueTop, -kQueueMargin, -2);
  canvas.setStroke(colours().GGKPanKou_DivideColor, 0.5);
  for (const double y : {box.top(), box.top() + kQueueRow, box.bottom()}) canvas.line(box.left(), y, box.right(), y);
  for (const double x : {box.left(), box.center().x(), box.right()}) canvas.line(x, box.top(), x, box.bottom());
  const QFont font = listFont(kQueueFontStep);
  for (const Cell& cell : cells())
    canvas.text(cell.text, cell.frame, font, cell.colour, int(cell.alignment | Qt::AlignVCenter));
}
