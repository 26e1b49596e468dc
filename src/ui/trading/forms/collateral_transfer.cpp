/*
 * Keeps the ordinary side of a transfer and tells the list about it. The unlocked accounts are
 * remembered in m_dbpcachedict, and everything else is worked out afresh from there: unlocked
 * finds the entry, offered its shareholders, chosen one of them, and account joins the result with
 * the direction. Only the direction and m_picked are stored choices. A change of either by the
 * user is posted through HZFXChange, so state has to be set before that call.
 */
#include "ui/trading/forms/collateral_transfer.h"

#include "platform/base/values.h"
#include "securities/quantity_text.h"
#include "settings/screen_texts.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/trading/ticket_notices.h"

namespace {

QString ordinaryTitle(const GDInfo& account) { return GDInfo::GetWtTypeStr2(account.zhlb) + u' ' + account.gddm; }

}  // namespace

CollateralTransfer::CollateralTransfer(OrderTicketBase& ticket) : SubForm(ticket) {
  ticket.choice(TicketItem::direction).onChoice = {this, &CollateralTransfer::OnSelSubMenu_Hzfx};
  ticket.choice(TicketItem::ordinaryShareholder).onChoice = {this, &CollateralTransfer::OnSelSubMenu_PTGddm};
}

// --- the ordinary account ---

const UnlockedAccount* CollateralTransfer::unlocked() const {
  // The result points into m_dbpcachedict, so it mustn't be kept across unlock or
  // OnAccountsChanged, which erase and add entries. A null session matches no entry, because
  // unlock never stores one, and so it isn't dereferenced here.
  const ClientInfoPtr& session = m_ticket.lookup().session();
  for (const Remembered& each : m_dbpcachedict)
    if (each.session == session && each.creditAccount == session->GetCurZjzh(m_ticket.kind().host))
      return &each.ordinary;
  return nullptr;
}

void CollateralTransfer::unlock(const UnlockedAccount& ordinary) {
  const ClientInfoPtr& session = m_ticket.lookup().session();
  if (!session) return;
  const QString creditAccount = session->GetCurZjzh(m_ticket.kind().host);
  // Keeps one entry for each pair of session and credit account; unlocking again replaces the
  // earlier one.
  std::erase_if(m_dbpcachedict,
                [&](const Remembered& each) { return each.session == session && each.creditAccount == creditAccount; });
  m_dbpcachedict.push_back({session, creditAccount, ordinary});
  // The pick came from the shareholders of the account unlocked before.
  m_picked.reset();
  m_ticket.lookup().refreshMaximum();
  tellList();
}

void CollateralTransfer::OnAccountsChanged() {
  // Drops the stored password together with the session that has ended.
  std::erase_if(m_dbpcachedict, [](const Remembered& each) { return each.session->hasEnded; });
  m_picked.reset();
  if (!m_ticket.kind().isCredit()) return;
  // The panel gets a different call when this credit account already has its ordinary side, as
  // after switching away and back.
  send(m_ticket.m_dbpDelegate,
       unlocked() ? &DbpTradeDelegate::SwitchDbpLockScreen2 : &DbpTradeDelegate::SwitchDbpLockScreen);
  tellList();
}

QList<GDInfo> CollateralTransfer::offered() const {
  if (!unlocked()) return {};
  return offeredOrdinaryAccounts(m_ticket.kind(), unlocked()->shareholders, m_ticket.lookup().account());
}

// Securities can't change their market, so the ordinary shareholder account follows the credit one.
std::optional<GDInfo> CollateralTransfer::chosen() const {
  const QList<GDInfo> accounts = offered();
  if (accounts.isEmpty()) return std::nullopt;
  // A pick counts only while it is still offered. Otherwise the account that fits the credit one
  // is taken, and the first offered if none fits.
  if (m_picked && accounts.contains(*m_picked)) return m_picked;
  return ordinaryAccountFor(accounts, m_ticket.lookup().account()).value_or(accounts.first());
}

TransferAccount CollateralTransfer::account() const {
  TransferAccount transfer{.isOutward = m_isOutward};
  // While locked, the funds account, password and shareholder stay empty and only the direction is
  // filled.
  if (const UnlockedAccount* ordinary = unlocked()) {
    transfer.fundsAccount = ordinary->account;
    transfer.password = ordinary->password;
  }
  if (const auto shareholder = chosen()) {
    transfer.shareholder = shareholder->gddm;
    transfer.seat = shareholder->xwdm;
    transfer.category = QString::number(shareholder->zhlb);
  }
  return transfer;
}

// --- the form ---

void CollateralTransfer::showState() {
  const QStringList directions{VyrUtil::F("划入信用账户"), VyrUtil::F("划出信用账户")};
  // The flag serves as the index: false is 0, 划入, and true is 1, 划出. OnSelSubMenu_Hzfx relies on
  // the same order.
  m_ticket.choice(TicketItem::direction).setChoices(directions, directions.at(m_isOutward));
  QStringList titles;
  for (const GDInfo& each : offered()) titles << ordinaryTitle(each);
  m_ticket.choice(TicketItem::ordinaryShareholder).setChoices(titles, chosen() ? ordinaryTitle(*chosen()) : QString());
}

void CollateralTransfer::takeRow(const DateSave& row, EnteredSecurity& security) {
  // A pick holds for one security only, so it is dropped even if the row brings nothing about
  // transfers.
  m_picked.reset();
  if (row.arrayDataDBPHZ.isEmpty()) return;
  // Number and category must both agree, and the search runs over all unlocked shareholders;
  // chosen later ignores a pick that isn't offered.
  if (const UnlockedAccount* ordinary = unlocked())
    for (const GDInfo& each : ordinary->shareholders)
      if (each.gddm == row.DBPHZ_ptgddm && each.zhlb == intOf(row.DBPHZ_zhlb)) m_picked = each;
  const QString movable = row.arrayDataDBPHZ.value(row.m_nkmslindex);
  if (!movable.isEmpty()) security.quota = securities::quantityOf(movable.toStdString());
}

void CollateralTransfer::OnSelSubMenu_PTGddm(int index) {
  // The index counts in offered, whose order showState used for the titles.
  m_picked = offered().at(index);
  m_ticket.lookup().refreshMaximum();
  HZFXChange();
}

void CollateralTransfer::OnSelSubMenu_Hzfx(int index) {
  // The direction is set before the screen is cleared and the list told, so both already work with
  // the new one.
  m_isOutward = index != 0;
  m_ticket.cleanscreen();
  HZFXChange();
}

// --- the lists ---

void CollateralTransfer::HZFXChange() const {
  const TransferAccount transfer = account();
  NotificationCenter::shared().post(notice::kTransferDirection, nullptr,
                                    {{"HZFX", int(m_isOutward)},
                                     {"PTGDDM", transfer.shareholder},
                                     {"PTZHLB", transfer.category},
                                     {"PTZJZH", transfer.fundsAccount}});
}

void CollateralTransfer::tellList() const {
  if (!unlocked()) return;
  // The direction and shareholder are posted first, then the list gets the account itself.
  HZFXChange();
  send(m_ticket.queryList(), &WtTradeDelegate::SetDbp_dfkhh, unlocked()->account);
}
