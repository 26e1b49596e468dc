#include "ui/quotes/panels/trade_list_view.h"

#include <QMouseEvent>
#include <algorithm>

#include "platform/notifications.h"
#include "ui/shell/page/security_info.h"
#include "ui/shell/shell_notices.h"
#include "ui/theme/ui_colours.h"

namespace {

constexpr double kTradesTop = 4, kLowestTradeRow = 15, kMarkDistance = 3, kLeastColumnGap = 3;
constexpr int kTradeRows = 14, kMostShrinking = 3;

}  // namespace

void TradeListView::InitWithGGInfos(const ShownSecurity& security) {
  m_security = security;
  showTick({});
}

void TradeListView::showTick(std::vector<TickInfo> trades) {
  m_trades = std::move(trades);
  followTrades();
}

void TradeListView::UpdateXsflag(int decimals, float close) {
  m_security.decimals = decimals;
  m_security.close = close;
  followTrades();
}

void TradeListView::showDivider(bool shown) {
  m_showsDivider = shown;
  redraw();
}

void TradeListView::setFrame(const QRectF& frame) {
  DataFulltickComponent::setFrame(frame);
  followTrades();
}

double TradeListView::rowHeight() const {
  return std::max((bounds().height() - kTradesTop - 1) / kTradeRows, kLowestTradeRow);
}

// A list at rest isn't painted again.
void TradeListView::followTrades() {
  const auto fitting = std::ptrdiff_t(std::max(0.0, bounds().height() - kTradesTop) / rowHeight());
  std::vector<TradeTexts> rows;
  for (auto trade = m_trades.end() - std::min(fitting, std::ssize(m_trades)); trade != m_trades.end(); ++trade)
    rows.push_back(tradeTexts(*trade, m_security));
  if (rows == m_rows) return;
  m_rows = std::move(rows);
  redraw();
}

// The columns have room for the usual volumes and marks, so that they stay where they are while trades come and go.
void TradeListView::prepare() {
  for (int smaller = 0; smaller <= kMostShrinking; ++smaller) {
    m_font = listFont(smaller);
    const auto widest = [&](QString TradeTexts::*column, const QString& usual) {
      double width = textSize(usual, m_font).width();
      for (const TradeTexts& row : m_rows) width = std::max(width, textSize(row.*column, m_font).width());
      return width;
    };
    const double time = textSize("00:00", m_font).width(), mark = widest(&TradeTexts::mark, "B");
    m_columns =
        columnsFor(time, widest(&TradeTexts::price, {}), widest(&TradeTexts::volume, "0000"), mark + kMarkDistance);
    if (m_columns.priceLeft - m_columns.left - time >= kLeastColumnGap) return;
  }
}

void TradeListView::draw(Canvas& canvas) {
  if (m_showsDivider) {
    canvas.setStroke(colours().GGKPanKou_DivideColor, 0.5);
    canvas.line(edge(), 0, bounds().width() - edge(), 0);
  }
  const double height = rowHeight();
  double top = kTradesTop;
  const auto put = [&](const QString& text, double left, double right, const QColor& colour, Qt::Alignment alignment) {
    canvas.text(text, {left, top, right - left, height}, m_font, colour, int(alignment | Qt::AlignVCenter));
  };
  const Columns& at = m_columns;
  for (const TradeTexts& row : m_rows) {
    put(row.time, at.left, at.priceLeft, colours().GGKPanKou_TimeColor, Qt::AlignLeft);
    put(row.price, at.priceLeft, at.priceLeft + at.priceWidth, priceColour(row.priceTone), Qt::AlignHCenter);
    put(row.volume, at.volumeLeft, at.volumeRight, tradeVolumeColour(colours(), row), Qt::AlignRight);
    put(row.mark, at.volumeRight, bounds().width() - edge(), priceColour(row.markTone), Qt::AlignRight);
    top += height;
  }
}

void TradeListView::mouseReleaseEvent(QMouseEvent* event) {
  if (!isClick(*event) || m_trades.empty()) return;
  const SecurityInfo security{.code = m_security.code, .setcode = m_security.market};
  NotificationCenter::shared().post(notice::kKeyF1, nullptr, security.toMap());
}

QColor tradeVolumeColour(const ColourInfo& colours, const TradeTexts& trade) {
  return trade.isLarge ? colours.GGKPanKou_BigMountColor : colours.GGKPanKou_VolumeColor;
}
