/*
 * Asks what the credit account owes, shows it in three rows and puts the amount to pay into the
 * order. paysFees decides both the query's fields and what the rows mean, so the two have to
 * change together. The debt is queried when the form appears, after a change of account while it
 * is on screen, and after each reported order. Every query takes a new number from m_round, and an
 * answer with an older number is dropped.
 */
#include "ui/trading/forms/cash_repayment.h"

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "trading/ordering/order_fields.h"
#include "trading/ordering/order_flags.h"
#include "trading/trading_core.h"
#include "ui/trading/forms/ticket_base.h"

namespace {

constexpr int kDebtQuery = 110;
namespace DebtField {
constexpr int available = 301, due = 201, overdue = 1182, fees = 1171, interest = 1170;
}

}  // namespace

CashRepayment::CashRepayment(OrderTicketBase& ticket) : SubForm(ticket) {
  ticket.choice(TicketItem::currency).onChoice = {this, &CashRepayment::chooseCurrency};
  // Fills the choice at once, so that it has names and m_currency agrees with them before the user
  // touches it.
  chooseCurrency(0);
  TicketButton& all = ticket.button(TicketItem::allAmount);
  all.setText(VyrUtil::F("全部"));
  QObject::connect(&all, &QAbstractButton::clicked, &ticket, [this] { xjhkAllMoneyButton(); });
  ticket.note(TicketItem::repaymentTip).setText(VyrUtil::F("本次还款金额会优先偿还逾期息费，\n请合理安排还款资金。"));
}

bool CashRepayment::paysFees() const { return m_ticket.kind().is(TradeType::feeRepayment); }

// The index is also the value that addTo puts into the order: 0 for 人民币, 1 for 美元, 2 for 港币.
// Without fees only 0 exists, and a higher index would run past the names.
void CashRepayment::chooseCurrency(int index) {
  QStringList names{VyrUtil::F("人民币")};
  if (paysFees()) names << VyrUtil::F("美元") << VyrUtil::F("港币");
  m_currency = index;
  m_ticket.choice(TicketItem::currency).setChoices(names, names.at(index));
}

void CashRepayment::OnAccountsChanged() {
  // Counted up even when no query follows, or a late answer for the previous account would fill
  // the rows just emptied.
  ++m_round;
  for (const TicketItem item : {TicketItem::available, TicketItem::due, TicketItem::overdue})
    m_ticket.value(item).setText({});
  if (m_ticket.isOnScreen()) getXJHKData();
}

void CashRepayment::getXJHKData() {
  const TicketKind& kind = m_ticket.kind();
  const ClientInfoPtr& session = m_ticket.lookup().session();
  if (!IsCurClient(kind, session)) return;
  auto query = VyrJyCoreV2::sharedInstance().Create5XCommon(session->sessionid, kind.host);
  if (!query) return;
  if (paysFees())
    query->set(OrderField::flag, OrderFlag::feeRepayment);
  else
    query->set(OrderField::priceType, 0).set(OrderField::flag, OrderFlag::cashRepayment).set(TradeField::category, 0);
  query->set(OrderField::feature, featureField(kind, m_ticket.lookup().security(), FeatureForm::blanking));
  query->send(kDebtQuery, {this, &CashRepayment::OnRecvXyXjHkCx, ++m_round});
}

void CashRepayment::OnRecvXyXjHkCx(const TradeResult& result, int round) {
  // A failed answer leaves the rows as they are.
  if (round != m_round || !result.isDone()) return;
  const QString first = result.field(paysFees() ? DebtField::fees : DebtField::available);
  const QString second = result.field(paysFees() ? DebtField::interest : DebtField::due);
  m_ticket.value(TicketItem::available).setText(first);
  m_ticket.value(TicketItem::due).setText(second);
  // For fees this row holds the sum, not an overdue debt: fees of 12.30 and interest of 0.45 show
  // as 12.75.
  m_ticket.value(TicketItem::overdue)
      .setText(paysFees() ? QString::number(doubleOf(first) + doubleOf(second), 'f', 2)
                          : result.field(DebtField::overdue));
}

void CashRepayment::xjhkAllMoneyButton() {
  QString owed = m_ticket.owedByContract();
  // A chosen contract's debt goes first. Without one, fees are taken from the overdue row, since
  // that is where their sum stands.
  if (owed.isEmpty()) owed = m_ticket.value(paysFees() ? TicketItem::overdue : TicketItem::due).text();
  if (doubleOf(owed) < 0) return;
  // Marks the amount as new input, so that OnOrderReported doesn't empty it when an earlier order
  // is refused.
  m_ticket.noteNewInput();
  m_ticket.field(TicketItem::amount).showText(owed);
}

void CashRepayment::addTo(OrderDraft& order) {
  // A ticket that sells to repay has this form only for its rows, and its order gets no repayment.
  if (!order.kind.isRepayment()) return;
  order.repayment = {.amount = m_ticket.field(TicketItem::amount).text(),
                     .amountDue = m_ticket.value(TicketItem::due).text(),
                     .currency = m_currency};
}

void CashRepayment::OnOrderReported(TradeOutcome outcome) {
  if (!m_ticket.hasNewInput() && outcome == TradeOutcome::refused) m_ticket.field(TicketItem::amount).showText({});
  getXJHKData();
}
