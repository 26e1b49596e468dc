#include "ui/trading/olderticket/older_ticket.h"

#include "settings/screen_texts.h"
#include "ui/trading/forms/order_wording.h"
#include "ui/trading/olderticket/older_rows.h"

ETradeWTView::ETradeWTView(const TicketKind& kind, const QSizeF& size) : OrderTicketBase(kind, size) {
  using enum TicketItem;
  using VyrUtil::F;
  build();
  for (const TicketItem item : {price, quantity, partQuantity, amount}) field(item).moveStepperToEnds();
  field(price).setPlaceholderText(F("价格"));
  field(partQuantity).setPlaceholderText(F(kind.atBroker(edition::VUKA) ? QString("单笔上限") : QString("单笔股数")));
  value(funds).isBoxed = value(maximum).isBoxed = kind.IsSpecialView();
  button(reset).setText(F("重置"));
  connect(&button(reset), &QAbstractButton::clicked, this, &ETradeWTView::OnResetFace);
}

TicketRows ETradeWTView::rows() {
  return olderTicketRows(kind(), lookup().security(), lookup().priceType().code, offersContract());
}

TicketArrangement ETradeWTView::layOut(const TicketRows& rows) {
  return layOutOlderTicket(rows, frame().width(), noteHeights());
}

// The same whatever the broker has told so far, so that a flash window keeps its size.
QSizeF ETradeWTView::neededSize() {
  constexpr double kLine = 18, kMargin = 6;
  double bottom = 0;
  for (const auto& [item, place] : arrangement().controls)
    if (!isNote(item) || item == TicketItem::repaymentTip) bottom = std::max(bottom, place.bottom());
  const bool mayShowNote = kind().isCredit() || !kind().isBatch();
  const int lines = kind().isConversionOrPutBack() ? 3 : int(mayShowNote) + int(offersContract());
  return {frame().width(), bottom + kMargin + std::max(kMargin, kLine * lines)};
}

void ETradeWTView::UpdateNumButColor(int divisor) {
  for (int each = 1; each <= 4; ++each)
    button(TicketItem(int(TicketItem::all) + each - 1)).setLight(each == divisor ? toneOf(kind()) : TicketTone::plain);
}

void ETradeWTView::OnResetFace() {
  cleanscreen();
  focus(TicketItem::code);
}
