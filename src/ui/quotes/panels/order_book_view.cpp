/*
 * Keeps one order book's state in m_book and derives from it the rows that painting, clicks, menu
 * and tool tips use. A change of state ends in followBook(), which builds the rows again and asks
 * for a redraw if they differ. New levels and a new phase first pass through UpdateBhxj(), which
 * renews the price cage and tells the page when its own bound has moved. The columns set in
 * prepare() serve both the drawing and the click test.
 */
#include "ui/quotes/panels/order_book_view.h"

#include <QHelpEvent>
#include <QMenu>
#include <QMouseEvent>
#include <QToolTip>
#include <algorithm>
#include <cmath>

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "ui/quotes/panels/panel_messages.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/number_texts.h"

namespace {

bool isLevelRow(const BookRow& row) { return row.kind == BookRow::Kind::ask || row.kind == BookRow::Kind::bid; }

CustomSetting& bookSettings() { return VyrCore::sharedInstance().GetCustomSetting(); }

}  // namespace

OrderBookView::OrderBookView(BookLayout layout) {
  // The layout has to be set first, because InitWithGGInfos() carries it over and picks the cage
  // side by it.
  m_book.layout = layout;
  InitWithGGInfos({});
}

// --- what the panel feeds it ---

void OrderBookView::InitWithGGInfos(const ShownSecurity& security) {
  const CageSide side = m_book.layout == BookLayout::withComputedCage ? CageSide::both : CageSide::given;
  // Only the layout and m_bdraw10flag survive. bLevel2 falls back to false, so setBLevel2() has to
  // follow this call.
  m_book = {
      .layout = m_book.layout, .security = security, .cage = {.side = side}, .m_bdraw10flag = m_book.m_bdraw10flag};
  followBook();
}

void OrderBookView::SetTickFlag(BookLayout layout) {
  m_book.layout = layout;
  if (layout == BookLayout::withComputedCage && m_book.cage.side == CageSide::given) m_book.cage.side = CageSide::both;
  followBook();
}

void OrderBookView::setBLevel2(bool isLevel2) {
  m_book.bLevel2 = isLevel2;
  followBook();
}

void OrderBookView::setM_bdraw10flag(bool isSideBySide) {
  m_book.m_bdraw10flag = isSideBySide;
  followBook();
}

void OrderBookView::showMmp(std::vector<MmpInfo> levels, int decimals, float close, float last) {
  m_book.levels = std::move(levels);
  m_book.security.decimals = decimals;
  m_book.security.close = close;
  m_book.last = last;
  UpdateBhxj();
}

void OrderBookView::UpdateZtj(double limitUp) {
  m_book.limitUp = limitUp;
  followBook();
}

void OrderBookView::UpdateDtj(double limitDown) {
  m_book.limitDown = limitDown;
  followBook();
}

void OrderBookView::UpdateKsszt(int phase) {
  m_book.phase = phase;
  UpdateBhxj();
}

void OrderBookView::UpdateZdxPrice(const QVariantMap& prices) {
  m_book.limitUp = doubleOf(prices["ZTJ"]);
  m_book.limitDown = doubleOf(prices["DTJ"]);
  m_book.isBond = intOf(prices["ZQFLAG"]) != 0;
  m_book.interest = float(doubleOf(prices["ZKTS"]));
  // The number may lie outside the enum, so the next statement admits only 1 to 3; 4 or -1 become
  // `given`.
  const CageSide side{intOf(prices["BHXJFLAG"])};
  m_book.cage = {.side = side >= CageSide::buy && side <= CageSide::both ? side : CageSide::given,
                 .own = doubleOf(prices["BHXJ"]),
                 .other = doubleOf(prices["BHXJ_NEXT"]),
                 .tip = textOf(prices["BHXJTIP"])};
  // The cage was just built anew, so ticks and rate stand at their defaults unless the flag that
  // belongs to each is non-zero.
  if (intOf(prices["KV_RANGERATE1"])) m_book.cage.settings.ticks = intOf(prices["JGLZ_UDUNIT"]);
  if (intOf(prices["KV_RANGERATE2"])) m_book.cage.settings.rate = float(doubleOf(prices["JGLZ_RATE"]));
  // Unlike UpdateBhxj(), this sends the page no message about the prices it was given.
  followBook();
}

void OrderBookView::UpdateBhxj() {
  const double before = m_book.cage.own;
  // With neither levels nor a close there is nothing to compute from, and the cage stays as it is.
  if (!m_book.levels.empty() || m_book.security.close > 0) m_book.cage = computedCage(m_book);
  followBook();
  // Only a move of `own` is sent, not one of `other` alone: 10.20 to 10.21 gives a message, 10.20
  // again none. After a change of security `own` starts at 0, so the first bound found counts as a
  // move.
  if (std::abs(m_book.cage.own - before) <= 0.00001) return;
  const ShownSecurity& shown = m_book.security;
  send(vcdelegate, &VyrVCProtocol::OnPushVC,
       PageMessage{{"MSGTYPE", MessageType::protectivePrices},
                   {"ZQCODE", shown.code},
                   {"ZQSETCODE", QString::number(shown.market)},
                   {"WTJG", priceText(m_book.cage.own, shown.decimals)},
                   {"WTJG_NEXT", priceText(m_book.cage.other, shown.decimals)}});
}

void OrderBookView::setFrame(const QRectF& frame) {
  // The base takes the frame first, as followBook() lays the rows out within bounds().
  DataFulltickComponent::setFrame(frame);
  followBook();
}

// An unchanged book isn't repainted.
void OrderBookView::followBook() {
  m_book.showsVolumes = bookSettings().m_bpkvolflag;
  BookRows rows = bookRows(m_book, bounds().size());
  if (rows == m_rows) return;
  m_rows = std::move(rows);
  redraw();
}

// --- painting ---

void OrderBookView::prepare() {
  m_font = listFont(m_book.isDeep() ? 2 : 0);
  const auto widthOf = [&](const QString& text) { return textSize(text, m_font).width(); };
  // Room for the usual volumes, so that the prices stay where they are.
  double priceWidth = 0, volumeWidth = widthOf("00.00万");
  for (const BookRow& row : m_rows.rows) {
    priceWidth = std::max(priceWidth, widthOf(row.price));
    volumeWidth = std::max(volumeWidth, widthOf(row.volume));
  }
  // What the view has beyond the width of one row: 0 when the rows span it, 150 when rows of 150
  // stand in a view of 300.
  const double beside = m_rows.rows.empty() ? 0 : bounds().width() - m_rows.rows.front().frame.width();
  m_columns = columnsFor(widthOf("买一"), priceWidth, volumeWidth, beside);
}

void OrderBookView::draw(Canvas& canvas) {
  for (const BookRow& row : m_rows.rows) drawRow(canvas, row);
  drawLines(canvas);
}

void OrderBookView::drawRow(Canvas& canvas, const BookRow& row) const {
  // Columns are measured from the row's own left edge, so that one set serves both halves of a
  // side-by-side book.
  const auto put = [&](const QString& text, double left, double right, const QColor& colour, Qt::Alignment alignment) {
    canvas.text(text, {row.frame.x() + left, row.frame.y(), right - left, row.frame.height()}, m_font, colour,
                int(alignment | Qt::AlignVCenter));
  };
  put(row.label, m_columns.left, m_columns.volumeRight, colours().GGKPanKou_TxtColor, Qt::AlignLeft);
  const double priceLeft = row.kind == BookRow::Kind::cageBound
                               ? m_columns.left + textSize(row.label, m_font).width() + 10
                               : m_columns.priceLeft;
  put(row.price, priceLeft, priceLeft + m_columns.priceWidth, priceColour(row.tone), Qt::AlignHCenter);
  put(row.volume, m_columns.volumeLeft, m_columns.volumeRight, colours().GGKPanKou_VolumeColor, Qt::AlignRight);
}

// The line between asks and bids is divided in proportion to their volumes.
void OrderBookView::drawLines(Canvas& canvas) const {
  if (m_book.isDeep() && m_book.m_bdraw10flag) {
    canvas.setStroke(colours().GGKPanKou_DivideColor, 0.5);
    for (const double x : {bounds().width() / 2, bounds().width()})
      canvas.line(x - 0.5, 2, x - 0.5, bounds().height() - 4);
  }
  if (!m_rows.middleLine) return;
  const double width = VyrCore::sharedInstance().GetPosInfo().GGKPanKou_MMPSpanLine;
  const auto line = [&](const QColor& colour, double y, double from, double to) {
    canvas.setStroke(colour, width);
    if (to > from) canvas.line(from, y, to, y);
  };
  const double left = edge(), right = bounds().width() - edge();
  if (const double total = double(m_rows.bidTotal) + double(m_rows.askTotal); total > 0 && !m_book.isDeep()) {
    const double split = left + std::round(double(m_rows.bidTotal) / total * (right - left));
    line(colours().GGKPanKou_DivideBuyColor, *m_rows.middleLine, left, split);
    line(colours().GGKPanKou_DivideSellColor, *m_rows.middleLine, split, right);
  } else {
    line(colours().GGKPanKou_DivideColor, *m_rows.middleLine, left, right);
  }
  if (m_rows.lowerLine) line(colours().GGKPanKou_DivideColor, *m_rows.lowerLine, left, right);
  if (m_book.layout == BookLayout::withCage || m_book.layout == BookLayout::withComputedCage || m_book.isDeep()) return;
  canvas.setStroke(colours().GGKPanKou_DivideColor, width);
  canvas.line(bounds().width() - 1, 5, bounds().width() - 1, bounds().height() - 2);
}

// --- the user ---

void OrderBookView::mouseReleaseEvent(QMouseEvent* event) {
  const BookRow* row = isClick(*event) ? clickableRowAt(event->position()) : nullptr;
  if (!row) return;
  // Only with bmmpvolswitch does the volume column switch the display; else a click there takes
  // the price like the rest of the row.
  if (bookSettings().bmmpvolswitch && isLevelRow(*row) &&
      event->position().x() >= row->frame.x() + m_columns.volumeLeft)
    OnPkVol();
  else
    OnClickPk(*row);
}

void OrderBookView::OnClickPk(const BookRow& row) {
  if (!row.offersPrice) return;
  // Layouts with a cage report 14 for every row: a click on the first bid sends 5 in a plain book,
  // but 14 in one withCage. A deep book reports its own indices in any layout.
  const bool isNumbered =
      m_book.isDeep() || m_book.layout == BookLayout::plain || m_book.layout == BookLayout::withFigures;
  send(vcdelegate, &VyrVCProtocol::OnPushVC,
       chosenPriceMessage(m_book.security, row.price, isNumbered ? row.index : BookRow::kCageIndex, m_bheriflag));
}

void OrderBookView::OnPkVol() {
  // Negates what this book shows, not what is stored, so that the click has a visible effect even
  // after another book has changed the shared setting.
  bookSettings().m_bpkvolflag = !m_book.showsVolumes;
  bookSettings().flush();
  followBook();
}

void OrderBookView::fillMenu(QMenu& menu, const QPointF& point) {
  const BookRow* row = clickableRowAt(point);
  addQuickOrders(menu, row && isLevelRow(*row) ? row->price : QString());
  menu.addAction(VyrUtil::F(m_book.showsVolumes ? QString("盘口显示金额") : QString("盘口显示量")), this,
                 [this] { OnPkVol(); });
}

bool OrderBookView::event(QEvent* event) {
  if (event->type() != QEvent::ToolTip) return DataFulltickComponent::event(event);
  const auto* help = static_cast<QHelpEvent*>(event);
  // Asks m_rows directly, so that a book that takes no clicks still has its tips. The text is
  // escaped before its line breaks become tags, which would otherwise be escaped too.
  const BookRow* row = m_rows.rowAt(help->pos());
  // The tip is the broker's text, never markup.
  if (row && row->kind == BookRow::Kind::cageBound && !m_book.cage.tip.isEmpty())
    QToolTip::showText(help->globalPos(), "<qt>" + m_book.cage.tip.toHtmlEscaped().replace(u'\n', "<br>"), this,
                       row->frame.toRect());
  else
    QToolTip::hideText();
  return true;
}
