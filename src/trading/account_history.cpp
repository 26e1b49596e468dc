#include "trading/account_history.h"

#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

static constexpr int kMostRememberedAccounts = 20;

static QString historyPath() { return userFile("tradehisacc.plist"); }

void AccountHistory::LoadHistAccountInfo() {
  m_history.clear();
  for (const QVariant& item : readStateFile(historyPath()).toList()) {
    const QVariantMap map = item.toMap();
    const HistoryAccount entry{unsigned(longOf(map["QSID"])), textOf(map["ACCOUNT"]), HostType(intOf(map["HOSTTYPE"])),
                               intOf(map["ACCOUNTTYPE"]), textOf(map["BRANCHID"])};
    if (!entry.account.isEmpty() && m_history.size() < kMostRememberedAccounts) m_history << entry;
  }
}

QList<HistoryAccount> AccountHistory::GetHistAccounts(unsigned brokerId) const {
  QList<HistoryAccount> entries = m_history;
  entries.removeIf([&](const HistoryAccount& entry) { return entry.qsid != brokerId; });
  return entries;
}

void AccountHistory::AddHistAccount(const HistoryAccount& entry) {
  dropFromHistory(entry);
  m_history = QList{entry} + m_history.mid(0, kMostRememberedAccounts - 1);
  saveHistory();
}

void AccountHistory::RemoveHistAccount(const HistoryAccount& entry) {
  if (dropFromHistory(entry)) saveHistory();
}

bool AccountHistory::dropFromHistory(const HistoryAccount& entry) {
  return m_history.removeIf([&](const HistoryAccount& other) { return other.isSameAs(entry); }) > 0;
}

void AccountHistory::saveHistory() const {
  QVariantList items;
  for (const HistoryAccount& entry : m_history)
    items << QVariantMap{{"QSID", entry.qsid},
                         {"ACCOUNT", entry.account},
                         {"HOSTTYPE", int(entry.hosttype)},
                         {"ACCOUNTTYPE", entry.accounttype},
                         {"BRANCHID", entry.branchid}};
  writeStateFile(historyPath(), items);
}
