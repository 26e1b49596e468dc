// What happens to a ticket from outside: logins, coming on screen and leaving it, securities and prices of other
// screens.
#include "platform/base/values.h"
#include "trading/login_notices.h"
#include "trading/trading_core.h"
#include "ui/trading/forms/collateral_transfer.h"
#include "ui/trading/forms/ticket_base.h"

// --- sessions ---

void OrderTicketBase::UpdateHostType(HostType side) {
  if (m_lookup.rebind(side)) return;
  m_ratio.clear();
  for (const auto& form : m_subForms) form->OnAccountsChanged();
  cleanscreen();
  if (isOnScreen()) OnGetWcdbbl();
}

// Only the logout of all accounts is handled here: after that of one account a login notice follows.
void OrderTicketBase::OnQuitJy(const Notice& notice) {
  if (notice.object.toString() == notice::kAllAccountsQuit) OnUserLogin();
}

void OrderTicketBase::getDBPHZGDDMData(const UnlockedAccount& ordinary) {
  if (m_transfer) m_transfer->unlock(ordinary);
}

void OrderTicketBase::setM_queryDelegate(Weak<WtTradeDelegate> list) {
  if (std::exchange(m_queryDelegate, list) == list.get()) return;
  if (kind().isConversionOrPutBack()) send(list, &WtTradeDelegate::SetFilterStr, QString("ZQ"));
  if (kind().isExtension()) send(list, &WtTradeDelegate::takeDaysFrom, &field(TicketItem::quantity));
  if (m_transfer) m_transfer->tellList();
}

// --- coming and going ---

bool OrderTicketBase::keepsEntryOnAppearing() {
  if (kind().is(TradeType::subscription)) return true;
  return kind().atBroker(edition::VIBU) && kind().isAfterHours() && doubleOf(m_lookup.price()) > 0.001;
}

// What was typed before trading was locked is there again. On the way back from another page the quantity is, too, if
// all that it was typed for still holds: the usual price type comes back, and Return mustn't order again what was
// already asked about.
void OrderTicketBase::viewDidAppear() {
  m_keys.OnAppear();
  if (!std::exchange(m_isHiddenByLock, false) && !keepsEntryOnAppearing()) {
    const int priceType = m_lookup.priceType().code;
    m_lookup.restart();
    if (!m_hasNewInput || m_lookup.priceType().code != priceType) forgetQuantities();
  }
  // What was picked below it may have gone to the selling page.
  const QString holder = m_lookup.account().value_or(GDInfo()).gddm;
  if (!shownCode().isEmpty()) send(m_queryDelegate, &WtTradeDelegate::select, shownCode(), holder);
  for (const auto& form : m_subForms) form->OnAppear();
  OnGetWcdbbl();
}

void OrderTicketBase::viewDidDisappear() {
  m_isHiddenByLock = isTradingLocked();
  m_keys.OnInput();
  m_orders.withdraw();
  for (const auto& form : m_subForms) form->OnDisappear();
}

// --- from other screens ---

void OrderTicketBase::SetZqInfo(const SecurityInfo& security) {
  if (!shows(TicketItem::code)) return;
  const QString price =
      intOf(security.extras.value("SDPRICEFLAG")) ? textOf(security.extras.value("SDPRICE")) : QString();
  if (security.code == shownCode() && price.isEmpty() && !security.extras.contains("saveDate")) return;
  enter({.code = security.code, .name = security.name, .market = security.setcode, .price = price, .isPicked = true},
        security.extras);
}

// While a code is being typed the book is still the former one's. The code then has to be typed anew, or the quantity
// would complete it.
void OrderTicketBase::ChangeWtPrice(const SecurityInfo& quoted, const QString& price) {
  if (!shows(TicketItem::price) && !shows(TicketItem::marketOrder)) return;
  if (m_codeEntry.text().isEmpty()) SetZqInfo(quoted);
  if (shownCode().isEmpty()) return void(m_keys.moveTo(TicketItem::code));
  if (quoted.code != shownCode()) return;
  leaveMarketOrder();
  if (!m_lookup.ChangeWtPrice(price)) return;
  noteNewInput();
  m_keys.OnPriceChosen();
}
