/*
 * Keeps the raw trades and derives from them the texts of the rows that fit. Changes of trades,
 * decimals, close, form or size go through followTrades, which rebuilds the rows and repaints if
 * they differ. prepare chooses the font and the columns that draw then uses. The form decides the
 * row height, the number of rows, the dividers and whether the last row is a label; a click on
 * that label goes to the delegate, any other is posted as a notice.
 */
#include "ui/quotes/panels/trade_list_view.h"

#include <QMouseEvent>
#include <algorithm>
#include <utility>

#include "platform/base/notifications.h"
#include "settings/screen_texts.h"
#include "ui/shell/page/security_info.h"
#include "ui/shell/shell_notices.h"
#include "ui/theme/ui_colours.h"

namespace {

constexpr double kTradesTop = 4, kLowestTradeRow = 15, kLowestWideRow = 20, kMarkDistance = 3, kLeastColumnGap = 3;
constexpr int kTradeRows = 14, kWideRows = 11, kRowsOfColumn = 10, kMostShrinking = 3;

}  // namespace

// The security is replaced before the list is emptied, so no old trade is written with the new
// decimals.
void TradeListView::InitWithGGInfos(const ShownSecurity& security) {
  m_security = security;
  showTick({});
}

void TradeListView::showTick(std::vector<TickInfo> trades) {
  m_trades = std::move(trades);
  followTrades();
}

// Rows hold finished texts and tones, so they are written anew from the kept trades.
void TradeListView::UpdateXsflag(int decimals, float close) {
  m_security.decimals = decimals;
  m_security.close = close;
  followTrades();
}

void TradeListView::showDivider(bool shown) {
  m_showsDivider = shown;
  redraw();
}

// Redraws even if the rows stay equal, since lines and columns depend on the form as well.
void TradeListView::setForm(const TradeListForm& form) {
  m_form = form;
  followTrades();
  redraw();
}

// Sets the same form again only on a change: the label may come or go, which alters the room for
// trades.
void TradeListView::setM_bablevel2flag(bool isBesideLevel2) {
  if (std::exchange(m_bablevel2flag, isBesideLevel2) != isBesideLevel2) setForm(m_form);
}

void TradeListView::setFrame(const QRectF& frame) {
  // The base takes the frame first, because followTrades counts the rows from bounds().
  DataFulltickComponent::setFrame(frame);
  followTrades();
}

double TradeListView::rowHeight() const {
  // One point is held back so that followTrades, dividing by this height, doesn't lose a row to
  // rounding. At a height of 215 the room is 210 and a row 15, and 211 / 15 gives 14 rows. At 150
  // the lowest height of 15 applies and 9 rows fit.
  const double room = bounds().height() - kTradesTop - 1;
  if (m_form.bsmallonlytickflag) return std::max(room / kTradeRows, kLowestTradeRow);
  return std::max(room / (m_form.m_btwocolflag ? kRowsOfColumn : kWideRows), kLowestWideRow);
}

QRectF TradeListView::moreLabelFrame() const {
  if (!m_form.hasMoreLabel || !m_showsDivider || !m_form.bsmallonlytickflag || m_form.m_btwocolflag ||
      m_form.m_bvyrvertmode || m_form.m_bheriflag || m_bablevel2flag)
    return {};
  return {0, bounds().height() - rowHeight() - 1, bounds().width(), rowHeight()};
}

// An unchanged list isn't repainted.
void TradeListView::followTrades() {
  // The label takes exactly one row, so 14 rows become 13 trades and the label.
  const double room = std::max(0.0, bounds().height() - kTradesTop - moreLabelFrame().height());
  const auto fitting = m_form.m_btwocolflag ? 2 * kRowsOfColumn : std::ptrdiff_t(room / rowHeight());
  const auto count = std::min(fitting, std::ssize(m_trades));
  // The newest trades are at the end: of fifty trades with room for 13, numbers 38 to 50 are
  // shown. Two columns start at the front instead. The count is at most the number of trades, so
  // the range stays inside the vector.
  const auto first = m_form.m_btwocolflag ? m_trades.begin() : m_trades.end() - count;
  std::vector<TradeTexts> rows;
  for (auto trade = first; trade != first + count; ++trade) rows.push_back(tradeTexts(*trade, m_security));
  if (rows == m_rows) return;
  m_rows = std::move(rows);
  redraw();
}

// The columns have room for the usual volumes and marks, so that they stay where they are while trades come and go.
void TradeListView::prepare() {
  // Tries the usual font and then up to three steps smaller, until the gap between time and price
  // is wide enough. If none suffices, the smallest stays in use.
  for (int smaller = 0; smaller <= kMostShrinking; ++smaller) {
    m_font = listFont(smaller);
    const auto widest = [&](QString TradeTexts::*column, const QString& usual) {
      double width = textSize(usual, m_font).width();
      for (const TradeTexts& row : m_rows) width = std::max(width, textSize(row.*column, m_font).width());
      return width;
    };
    const double time = textSize("00:00", m_font).width(), mark = widest(&TradeTexts::mark, "B");
    // Price has no usual width, so only the shown prices count. With two columns half the width is
    // set aside beside the mark, which keeps these columns in the left half; draw shifts them for
    // the right one.
    m_columns = columnsFor(time, widest(&TradeTexts::price, {}), widest(&TradeTexts::volume, "0000"),
                           mark + kMarkDistance + (m_form.m_btwocolflag ? bounds().width() / 2 : 0));
    if (m_columns.priceLeft - m_columns.left - time >= kLeastColumnGap) return;
  }
}

void TradeListView::drawLines(Canvas& canvas) const {
  const double width = bounds().width();
  canvas.setStroke(colours().GGKPanKou_DivideColor, 0.5);
  if (!m_form.bsmallonlytickflag) canvas.line(width / 2, kTradesTop - 1, width / 2, bounds().height() - 2);
  // What follows are the dividers above the first row, for a small list below another panel.
  // Beside a level-2 book only the expanded trend gets one.
  if (!m_form.bsmallonlytickflag || !m_showsDivider || !m_form.m_bvyrvertmode) return;
  if (!m_bablevel2flag && !m_form.m_btwocolflag) canvas.line(edge(), 0, width - edge(), 0);
  if (m_bablevel2flag && m_form.m_bzstexpandvertflag) canvas.line(0, 2, width, 2);
}

void TradeListView::draw(Canvas& canvas) {
  drawLines(canvas);
  if (const QRectF more = moreLabelFrame(); !more.isEmpty())
    canvas.text(VyrUtil::F("点击查看更多明细"), more, listFont(), colours().GGKPanKou_TxtColor, Qt::AlignCenter);

  const double height = rowHeight(), width = bounds().width() / (m_form.m_btwocolflag ? 2 : 1);
  QPointF corner(0, kTradesTop);
  // Captures the corner by reference, so the same column offsets serve each row as the corner
  // moves.
  const auto put = [&](const QString& text, double left, double right, const QColor& colour, Qt::Alignment alignment) {
    canvas.text(text, {corner.x() + left, corner.y(), right - left, height}, m_font, colour,
                int(alignment | Qt::AlignVCenter));
  };
  const Columns& at = m_columns;
  int drawn = 0;
  for (const TradeTexts& row : m_rows) {
    put(row.time, at.left, at.priceLeft, colours().GGKPanKou_TimeColor, Qt::AlignLeft);
    put(row.price, at.priceLeft, at.priceLeft + at.priceWidth, priceColour(row.priceTone),
        m_form.m_btwocolflag ? Qt::AlignLeft : Qt::AlignHCenter);
    put(row.volume, at.volumeLeft, at.volumeRight, tradeVolumeColour(colours(), row), Qt::AlignRight);
    put(row.mark, at.volumeRight, width - edge(), priceColour(row.markTone), Qt::AlignRight);
    // Rows are counted only with two columns. After the tenth the corner jumps to the top of the
    // right half, where the eleventh trade goes.
    const bool endsColumn = m_form.m_btwocolflag && ++drawn == kRowsOfColumn;
    corner = endsColumn ? QPointF(width, kTradesTop) : corner + QPointF(0, height);
  }
}

void TradeListView::OnClickTick() { send(m_pktickdelegate, &VyrPkTickDelegate::OnClickPkTick, m_npktickindex); }

void TradeListView::OnClickTickMore() {
  send(m_pktickdelegate, &VyrPkTickDelegate::OnClickPkTick, VyrPkTickDelegate::kMoreTrades);
}

void TradeListView::mouseReleaseEvent(QMouseEvent* event) {
  if (!isClick(*event)) return;
  // The label is tested before the empty list, so it opens all trades even when none have come.
  if (moreLabelFrame().contains(event->position())) return OnClickTickMore();
  if (m_trades.empty()) return;
  const SecurityInfo security{.code = m_security.code, .setcode = m_security.market};
  NotificationCenter::shared().post(notice::kKeyF1, nullptr, security.toMap());
}

QColor tradeVolumeColour(const ColourInfo& colours, const TradeTexts& trade) {
  return trade.isLarge ? colours.GGKPanKou_BigMountColor : colours.GGKPanKou_VolumeColor;
}
