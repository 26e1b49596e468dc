#include "ui/trading/forms/contract_choice.h"

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "trading/login_notices.h"
#include "trading/trading_core.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/trading/ticket_notices.h"

namespace {

constexpr QLatin1String kContractListClass("VyrQueryController");

}  // namespace

bool ContractChoice::isOffered(const TicketKind& kind) {
  using enum TradeType;
  if (!VyrCore::sharedInstance().GetCustomSetting().m_bhkqyzdhy) return false;
  if (!PageRegistry::sharedInstance().hasClass(kContractListClass)) return false;
  return kind.is(cashRepayment) ||
         (kind.is(sellToRepay, buyToReturn, returnSecurities) && !kind.atBroker(edition::VUKA));
}

ContractChoice::ContractChoice(OrderTicketBase& ticket) : SubForm(ticket) {
  TicketCheckBox& box = ticket.checkBox(TicketItem::useContract);
  box.setText(VyrUtil::F("启用指定合约"));
  QObject::connect(&box, &QAbstractButton::clicked, &ticket, [this](bool isTicked) { OnUseZdhy(isTicked); });
  ticket.note(TicketItem::chosenContract).isWarning = false;
  NotificationCenter::shared().observe(this, notice::kOrderSent, &ContractChoice::OnOrderSent);
}

ContractChoice::~ContractChoice() {
  endLife();
  closeWindow();
}

void ContractChoice::OnUseZdhy(bool isTicked) {
  if (!isTicked) return cleanzdhyinfo();
  if (!m_xyzdhyVc) {
    const VyrItemInfo list{.itemID = "ComboJY_Query",
                           .runTag = QString("2,195,1,0,0,%1").arg(int(m_ticket.kind().tradeType))};
    m_xyzdhyVc = PageRegistry::sharedInstance().make(kContractListClass, list);
    m_xyzdhyVc->vcdelegate = this;
  }
  m_xyzdhyVc->changeScheme();
  VyrWindowController& host = VyrWindowController::sharedInstance();
  host.setM_delegate(this);
  host.SetWindowTitle(VyrUtil::F("选择合约"));
  host.SetWindowFrame({0, 0, 940, 382});
  m_bzdhyviewflag = true;
  m_isOrdered = false;
  host.RunFeModal(m_xyzdhyVc->view());
}

void ContractChoice::OnPushVC(const PageMessage& message) {
  if (messageType(message) != MessageType::chosenContract) return;
  if (!m_ticket.checkBox(TicketItem::useContract).isChecked()) return;
  const SecurityInfo owed = SecurityInfo::fromMap(message);
  const bool bringsCode = m_ticket.kind().settlesShortSales();
  if (bringsCode) m_ticket.cleanscreen();  // or a code that is there already would not count as a new one
  forgetWholeDebt();
  m_contract = {.openedOn = textOf(message.value("KCRQ")), .number = textOf(message.value("WTBH"))};
  m_owed = textOf(message.value("OWED"));
  m_isOrdered = false;
  m_owedCode = owed.code;
  closeWindow();
  m_ticket.showState();
  if (bringsCode) m_ticket.SetZqInfo(owed);
}

// The list may close its window first and name the contract afterwards.
void ContractChoice::OnCloseWindowController() {
  m_bzdhyviewflag = false;
  after(0, &m_ticket, &OrderTicketBase::showState);
}

void ContractChoice::closeWindow() {
  if (std::exchange(m_bzdhyviewflag, false)) VyrWindowController::sharedInstance().CloseWindow();
}

// What 全部 has entered was another debt. What the user has typed or stepped stays.
void ContractChoice::forgetWholeDebt() {
  if (m_ticket.kind().is(TradeType::sellToRepay)) return;  // there it is the position
  m_ticket.forgetShare();
  TicketEntry& debt = m_ticket.field(m_ticket.kind().isRepayment() ? TicketItem::amount : TicketItem::quantity);
  if (!debt.isModified()) debt.showText({});
}

void ContractChoice::cleanzdhyinfo() {
  forgetWholeDebt();
  m_contract.reset();
  closeWindow();
  m_ticket.showState();
}

// A contract over one security isn't settled with another. A part of a code is none yet.
void ContractChoice::takeRow(const DateSave& /*row*/, EnteredSecurity& security) {
  const bool isOther = !security.code.isEmpty() && security.code != m_owedCode;
  if (isOther && m_ticket.kind().settlesShortSales()) m_contract.reset();
}

void ContractChoice::showState() {
  m_ticket.checkBox(TicketItem::useContract).setChecked(m_contract || m_bzdhyviewflag);
  m_ticket.note(TicketItem::chosenContract)
      .setText(m_contract ? VyrUtil::F("流水号: %1  开仓日期: %2").arg(m_contract->number, m_contract->openedOn)
                          : QString());
}

bool ContractChoice::takesOrderButton() {
  if (m_bzdhyviewflag) VyrWindowController::sharedInstance().BringToFront();
  return m_bzdhyviewflag;
}

void ContractChoice::addTo(OrderDraft& order) {
  order.contract = m_contract;
  m_isOrdered = true;
}

void ContractChoice::OnOrderReported(TradeOutcome outcome) {
  if (m_contract && m_isOrdered && mayHaveActed(outcome)) cleanzdhyinfo();
}

// One from another page may have settled the contract, or a part of it.
void ContractChoice::OnOrderSent() {
  if (m_contract && !m_ticket.isOnScreen()) m_ticket.cleanscreen();
}

// So may one that is still unanswered when the user comes back.
void ContractChoice::OnAppear() {
  if (m_contract && VyrJyCoreV2::sharedInstance().awaitsOutcome()) m_ticket.cleanscreen();
}
