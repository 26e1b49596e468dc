#include "bridge/group_commands.h"

#include "bridge/core_text.h"
#include "bridge/notices/popup_notice.h"
#include "bridge/session_manager.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "sessions/core.h"
#include "sessions/watchlists/group_commands.h"

namespace {

using watchlists::Outcome;

constexpr qsizetype kMostGroups = 400, kLongestGroupName = 48;  // bytes of UTF-8

// Empty when GBK lacks a character. The store refuses an empty text, but would mistake a shortened one for another
// name.
std::string exactCoreText(const QVariant& text) {
  const auto gbk = foundation::utf8ToGbkExactly(textOf(text).toStdString());
  return gbk ? std::string(gbk->view()) : std::string();
}

std::string groupOf(const QVariantMap& command) { return exactCoreText(command["GroupName"]); }

watchlists::Entry entryOf(const QVariantMap& command) {
  return {intOf(command["ZQSETCODE"]), exactCoreText(command["ZQCODE"])};
}

watchlists::Entries entriesOf(const QVariantMap& command) {
  watchlists::Entries entries;
  for (const QVariant& element : command["SECUARR"].toList()) {
    const QVariantList pair = element.toList();
    entries.push_back({intOf(pair.value(0)), exactCoreText(pair.value(1))});
  }
  return entries;
}

// --- questions ---

QVariant allGroups(CSelfStockDS& lists, const QVariantMap& = {}) {
  const auto groups = lists.GetAllGroup();
  if (!groups) return {};
  QVariantList shown;
  for (const watchlists::GroupRecord& group : *groups)
    if (group.title != watchlists::kHoldingsTitle)
      shown.append(QVariantMap{{"Name", screenText(group.name)}, {"GroupName", screenText(group.title)}});
  return shown;
}

QVariant allEntries(CSelfStockDS& lists, const QVariantMap& command) {
  const auto entries = lists.GetAllZXG(groupOf(command));
  if (!entries) return {};
  QVariantList pairs;
  for (const watchlists::Entry& entry : *entries)
    pairs.append(QVariant(QVariantList{QString::number(entry.market), screenText(entry.code)}));
  return pairs;
}

int countOfMarkets(CSelfStockDS& lists, const QVariantMap& command) {
  std::vector<int> markets;
  for (const QVariant& market : command["SETCODEARR"].toList()) markets.push_back(intOf(market));
  return lists.GetGroupItemNum(groupOf(command), markets);
}

// --- changes ---

Outcome createGroup(CSelfStockDS& lists, const QVariantMap& command) {
  if (allGroups(lists).toList().size() >= kMostGroups) return Outcome::overLimit;
  if (textOf(command["GroupName"]).toUtf8().size() > kLongestGroupName) return Outcome::invalid;
  return lists.CreateGroup(groupOf(command));
}

Outcome renameGroup(CSelfStockDS& lists, const QVariantMap& command) {
  return lists.ReNameGroup(groupOf(command), exactCoreText(command["GroupNameNew"]));
}

Outcome deleteGroup(CSelfStockDS& lists, const QVariantMap& command) { return lists.DelGroup(groupOf(command)); }

Outcome replaceGroups(CSelfStockDS& lists, const QVariantMap& command) {
  watchlists::GroupRecords groups;
  for (const QVariant& element : command["GroupInfos"].toList())
    groups.push_back({exactCoreText(element.toMap().value("Name")), groupOf(element.toMap())});
  return lists.SetAllGroup(groups);
}

Outcome refuseFullGroup() {
  NotificationCenter::shared().post(kPopupInfo,
                                    QStringLiteral("请注意，您添加的自选股已经达到了上限700只，不能再添加了!"));
  return Outcome::overLimit;
}

Outcome addEntry(CSelfStockDS& lists, const QVariantMap& command) {
  if (lists.GetGroupItemNum(groupOf(command)) >= GroupCommands::kMostEntries) return refuseFullGroup();
  return lists.AddZXG(groupOf(command), entryOf(command));
}

Outcome addEntries(CSelfStockDS& lists, const QVariantMap& command) {
  const watchlists::Entries entries = entriesOf(command);
  if (lists.GetGroupItemNum(groupOf(command)) + std::ssize(entries) >= GroupCommands::kMostEntries)
    return refuseFullGroup();
  return entries.empty() ? Outcome::invalid : lists.AddZxgArr(groupOf(command), entries);
}

Outcome deleteEntry(CSelfStockDS& lists, const QVariantMap& command) {
  return lists.DelZXG(groupOf(command), entryOf(command));
}

Outcome replaceEntries(CSelfStockDS& lists, const QVariantMap& command) {
  const watchlists::Entries entries = entriesOf(command);
  return entries.empty() ? lists.DelAllZXG(groupOf(command), true) : lists.SetAllZXG(groupOf(command), entries);
}

Outcome deleteEntries(CSelfStockDS& lists, const QVariantMap& command) {
  return lists.DelAllZXG(groupOf(command), intOf(command["SYNCMODE"]) == 1);
}

struct ListChange {
  QStringView type;
  Outcome (*run)(CSelfStockDS&, const QVariantMap&);
  QStringView notice{};
};

constexpr ListChange kListChanges[] = {
    {u"CreateGroup", createGroup},
    {u"ReNameGroup", renameGroup},
    {u"DelGroup", deleteGroup},
    {u"SetAllGroup", replaceGroups},
    {u"AddZXG", addEntry, u"MSG_ZXG_ADD"},
    {u"AddZXG2", addEntry},
    {u"AddZXGArr", addEntries, u"MSG_ZXG_ADD"},
    {u"DelZXG", deleteEntry, u"MSG_ZXG_DEL"},
    {u"SetAllZXG", replaceEntries, u"MSG_ZXG_CHANGE"},
    {u"DelAllZXG", deleteEntries, u"MSG_ZXG_CHANGE"},
    {u"DelAllZXG2", deleteEntries},
};

}  // namespace

QVariant GroupCommands::OperateZXG(const QVariantMap& command) {
  const QString type = command["MSGTYPE"].toString();
  if (type == "ExistZXG") return ExistZXG(command);
  const auto lists = watchLists();

  if (const auto change = std::ranges::find(kListChanges, QStringView(type), &ListChange::type);
      change != std::end(kListChanges)) {
    const Outcome outcome = lists ? change->run(*lists, command) : Outcome::failed;
    ResetZXGCache();
    if (outcome == Outcome::done && !change->notice.isEmpty() && !flagOf(command["NOMESSAGE"]))
      NotificationCenter::shared().post(change->notice.toString(), nullptr, command);
    return flagOf(command["OUTCOME"]) ? QVariant(int(outcome)) : QVariant(watchlists::holdsNow(outcome));
  }

  if (!lists) return {};
  if (type == "GetAllGroup") return allGroups(*lists);
  if (type == "GetAllZXG") return allEntries(*lists, command);
  if (type == "GetAllZXGNum") return lists->GetAllZXGNum(groupOf(command), exactCoreText(command["TitleName"]));
  if (type == "GetGroupItemNum") return countOfMarkets(*lists, command);
  if (type == "ResetZxgData") {
    lists->ResetZxgData();
    ResetZXGCache();
  }
  return {};
}

bool GroupCommands::ExistZXG(const QVariantMap& command) {
  const QString group = textOf(command["GroupName"]);
  if (!m_zxgCache.contains(group)) {
    const auto lists = watchLists();
    const auto entries = lists ? lists->GetAllZXG(groupOf(command)) : std::nullopt;
    if (!entries) return false;
    auto& members = m_zxgCache[group];
    for (const watchlists::Entry& entry : *entries) members.insert({entry.market, screenText(entry.code)});
  }
  return m_zxgCache[group].contains({intOf(command["ZQSETCODE"]), textOf(command["ZQCODE"])});
}

std::shared_ptr<CSelfStockDS> GroupCommands::watchLists() {
  return std::dynamic_pointer_cast<CSelfStockDS>(m_sessions.service(CSelfStockDS::kName));
}

bool GroupCommands::SelfStockDS(SelfStockNotifyParam target, int sessionType, bool localChanged, bool forceUp,
                                const QString& userId) {
  m_targets.selfStock = std::move(target);
  return startSync(sessionType, {.localChanged = localChanged, .forceUp = forceUp}, userId);
}

bool GroupCommands::StockDSMerge(SelfStockNotifyParam target, int sessionType, const QString& userId) {
  m_targets.selfStock = std::move(target);
  return startSync(sessionType, {.mergeDown = true}, userId);
}

bool GroupCommands::startSync(int sessionType, const SyncRequest& request, const QString& userId) {
  const auto session = m_sessions.session(sessionType);
  const auto client = session ? m_sessions.core().FindClientBySession(*session) : nullptr;
  const auto service = client ? m_sessions.service(CSelfStockDS::kName) : nullptr;
  if (!service) return false;
  service->SetCurClient(client);
  service->Set("GroupName", {std::string(watchlists::kDefaultTitle), request.localChanged});
  service->Set("FroceUp", {request.forceUp});
  service->Set("MergeDown", {request.mergeDown});
  service->Set("UserID", {userId.toStdString()});
  service->Execute(0, "", 0);
  return true;
}
