/*
 * Turns calls about groups into command maps for the session bridge, and its answers into plain
 * types. A change settles the group's key and, for a single security, its market, then sends the
 * command, and only after success brings the stored prices in step and posts any notice. A refused
 * command thus leaves prices and screens as they were. The price of an addition comes separately,
 * through the callback of a quote.
 */
#include "ui/shell/groups/stock_groups.h"

#include <QDate>
#include <algorithm>

#include "bridge/session_bridge.h"
#include "platform/base/one_of.h"
#include "platform/base/values.h"
#include "securities/index_codes.h"
#include "securities/market_numbers.h"
#include "sessions/watchlists/group_commands.h"
#include "settings/broker_config.h"
#include "trading/account_records.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/order_book_fetch.h"
#include "ui/shell/groups/added_prices.h"

namespace {

// Type and group are inserted last and win over fields of the same name in `command`. Without a
// bridge the answer is an invalid QVariant, which reads as false, 0 or an empty list, so most
// callers need no test for it.
QVariant operateOnGroup(const QString& type, const QString& group = {}, QVariantMap command = {}) {
  command.insert("MSGTYPE", type);
  if (!group.isEmpty()) command.insert("GroupName", group);
  SessionMgrBridge* bridge = appServices().GetSessionMgr();
  return bridge ? bridge->OperateZXG(command) : QVariant();
}

QVariantMap securityKeys(const GroupStock& stock) { return {{"ZQCODE", stock.code}, {"ZQSETCODE", stock.setcode}}; }

QString keyOrDefault(const QString& group) { return group.isEmpty() ? kDefaultGroup : group; }

bool groupHolds(const QString& group, const GroupStock& stock) {
  return operateOnGroup("ExistZXG", group, securityKeys(stock)).toBool();
}

// A share of Hong Kong that is meant by the market of the connect stands there with that of its own exchange, unless
// the group has it otherwise.
GroupStock entryFor(const GroupStock& stock, const QString& group) {
  // The group is asked only for the market of the connect; other markets cost no command. A
  // connect share "00700" becomes the entry of `kHongKong` unless the group already holds it under
  // the connect.
  const bool isOwn = stock.setcode != securities::kHongKongConnect || groupHolds(group, stock);
  return isOwn ? stock : GroupStock{securities::kHongKong, stock.code};
}

bool groupExists(const QString& group) {
  return std::ranges::count(VyrZXGManager::allGroups(), group, &StockGroup::key) > 0;
}

void announceChange(const QString& group, const QVariantMap& data = {}) {
  // "data" names the one security concerned, and is empty when the group as a whole has changed.
  NotificationCenter::shared().post(GroupNotice::changed, nullptr, {{GroupNotice::groupKey, group}, {"data", data}});
}

// The quote may arrive after the security was removed from the group again.
void notePriceOfAddition(const FetchedQuote& quote, const QString& group, const GroupStock& stock, const QDate& date) {
  if (!groupHolds(group, stock)) return;
  const auto prices = AddedPrices::ofGroup(group);
  // Without a current price above 0 the close stands in: "0.00" now and a close of "10.00" note
  // "10.00".
  prices->note(stock, date, doubleOf(quote.now) > 0 ? quote.now : quote.close);
  prices->save();
}

enum class Announce { no, yes };

bool addToGroup(const GroupStock& meant, const QString& group, Announce announce) {
  // A screen may name a group that was deleted. Use the default group then, or the security would go into a list that
  // no tab shows.
  const QString key = groupExists(group) ? group : kDefaultGroup;
  // The key must be settled first, because the market depends on what that very group holds.
  const GroupStock stock = entryFor(meant, key);
  if (stock.code.isEmpty()) return false;
  // A security that is already there is a success without a command, a quote or a notice, so its
  // first date and price stay.
  if (groupHolds(key, stock)) return true;
  const QString command = announce == Announce::yes ? QStringLiteral("AddZXG") : QStringLiteral("AddZXG2");
  if (!operateOnGroup(command, key, securityKeys(stock)).toBool()) return false;
  VyrCore& core = VyrCore::sharedInstance();
  // The date is bound now, not when the quote arrives, so a late answer can't move the addition to
  // another day.
  core.FetchHqInfo(stock.setcode, stock.code, 0,
                   FetchedQuoteCallback(&core, notePriceOfAddition, key, stock, exchangeDate()));
  if (announce == Announce::yes) announceChange(key, securityKeys(stock));
  return true;
}

bool emptyGroupQuietly(const QString& group) {
  const QString key = keyOrDefault(group);
  if (!operateOnGroup("DelAllZXG2", key).toBool()) return false;
  const auto prices = AddedPrices::ofGroup(key);
  // An empty list drops every entry. If there were none the flag stays as it was, and `save`
  // needn't write.
  prices->keepOnly({});
  prices->save();
  return true;
}

}  // namespace

namespace VyrZXGManager {

// --- groups ---

QList<StockGroup> customGroups() {
  QList<StockGroup> groups;
  for (const QVariant& element : operateOnGroup("GetAllGroup").toList()) {
    const QVariantMap group = element.toMap();
    // "GroupName" fills the key, and "Name" the name that the user sees.
    groups.append({group["GroupName"].toString(), group["Name"].toString()});
  }
  return groups;
}

QList<StockGroup> allGroups() { return QList<StockGroup>{{kDefaultGroup, kDefaultGroupName}} + customGroups(); }

std::optional<StockGroup> createGroup(const QString& name, GroupRefusal* refusal) {
  using watchlists::Outcome;
  // There is no key yet, so "GroupName" carries the name that the user typed.
  const QVariant answer = operateOnGroup("CreateGroup", name, {{"OUTCOME", true}});
  // An invalid answer has to be caught first, as `toInt` would make it 0 and that would be read as
  // an outcome.
  const Outcome outcome = answer.isValid() ? Outcome(answer.toInt()) : Outcome::failed;
  // All outcomes but two give `told`, even success, so `refusal` means something only when no
  // group is returned.
  if (refusal)
    *refusal = outcome == Outcome::taken     ? GroupRefusal::taken
               : outcome == Outcome::invalid ? GroupRefusal::invalid
                                             : GroupRefusal::told;
  if (outcome != Outcome::done) return std::nullopt;
  // The answer doesn't bring the new key. The list is read again, which relies on the new group
  // standing last.
  const QList<StockGroup> groups = customGroups();
  return groups.isEmpty() ? std::nullopt : std::optional(groups.last());
}

bool deleteGroup(const StockGroup& group) {
  if (!operateOnGroup("DelGroup", group.key).toBool()) return false;
  // Price files go by key, so a later group with the same key would otherwise take over these
  // entries.
  AddedPrices::ofGroup(group.key)->removeFile();
  NotificationCenter::shared().post(GroupNotice::deleted, group.name, {{GroupNotice::groupKey, group.key}});
  announceChange(group.key);
  return true;
}

void reloadGroups() {
  operateOnGroup("ResetZxgData");
  // This reaches only the objects that are in use; others read their file when they are made.
  AddedPrices::reloadAll();
}

// --- securities ---

QList<GroupStock> stocksOf(const QString& group) {
  QList<GroupStock> stocks;
  for (const QVariant& element : operateOnGroup("GetAllZXG", keyOrDefault(group)).toList()) {
    // A pair holds the market, then the code, as `replaceStocks` sends it. `value` keeps a short
    // pair from being read past its end.
    const QVariantList pair = element.toList();
    stocks.append({intOf(pair.value(0)), pair.value(1).toString()});
  }
  return stocks;
}

int stockCountOf(const QString& group) { return operateOnGroup("GetAllZXGNum", keyOrDefault(group)).toInt(); }

bool isInZXG(const QString& code, int setcode, const QString& group) {
  const int zone = intOf(group);
  // The key "8003" means the default group unless a group with that very key exists. `groupExists`
  // stands last because it has to fetch the list of groups, which other keys are spared.
  const bool isZone = zone >= 8001 && zone <= 8006 && !groupExists(group);
  const QString key = isZone ? kDefaultGroup : keyOrDefault(group);
  return groupHolds(key, entryFor({setcode, code}, key));
}

QStringList getZXGGroupName(const QString& code, int setcode) {
  QStringList keys;
  for (const StockGroup& group : allGroups())
    if (isInZXG(code, setcode, group.key)) keys.append(group.key);
  return keys;
}

bool AddZXG(const QString& code, int setcode, const QString& /*name*/, const QString& group) {
  return addToGroup({setcode, code}, group, Announce::yes);
}

bool AddZXG2(const QString& code, int setcode, const QString& /*name*/, const QString& group) {
  return addToGroup({setcode, code}, group, Announce::no);
}

bool deleteZXGFromGroup(const QStringList& groups, const QString& code, int setcode) {
  // Only a refused command lowers this. A group without the security is no failure, and after a
  // refusal the remaining groups still get their turn.
  bool isDeleted = true;
  for (const QString& group : groups) {
    const QString key = keyOrDefault(group);
    const GroupStock stock = entryFor({setcode, code}, key);
    if (!groupHolds(key, stock)) continue;
    if (!operateOnGroup("DelZXG", key, securityKeys(stock)).toBool()) {
      isDeleted = false;
      continue;
    }
    const auto prices = AddedPrices::ofGroup(key);
    // Prices are keyed by market too, so this needs the settled entry and not the market that the
    // caller gave.
    prices->remove(stock);
    prices->save();
    announceChange(key, securityKeys(stock));
  }
  return isDeleted;
}

bool deleteAllZXGFromGroup(const QStringList& groups) {
  // Counting visits every group, where `all_of` would stop at the first failure and leave the rest
  // untouched. An empty list gives true.
  return std::ranges::count_if(groups, [](const QString& group) { return replaceStocks(group, {}); }) == groups.size();
}

bool deleteAllZXGFromGroup2(const QStringList& groups) {
  return std::ranges::count_if(groups, emptyGroupQuietly) == groups.size();
}

bool replaceStocks(const QString& group, const QList<GroupStock>& stocks) {
  const QString key = keyOrDefault(group);
  QVariantList pairs;
  // The outer QVariant keeps each pair as one element. A bare QVariantList would be appended value
  // by value, giving one flat list.
  for (const GroupStock& stock : stocks) pairs.append(QVariant(QVariantList{stock.setcode, stock.code}));
  if (!operateOnGroup("SetAllZXG", key, {{"SECUARR", pairs}}).toBool()) return false;
  const auto prices = AddedPrices::ofGroup(key);
  // Securities that stay keep their date and price, so a mere change of order loses nothing. New
  // ones get no entry here, as no quote is fetched.
  prices->keepOnly(stocks);
  prices->save();
  announceChange(key);
  return true;
}

// --- kinds of markets ---

bool isHuShenStock(qint64 setcode) { return isOneOf(setcode, {0, 1, 2, 33, 34, 56, 57, 58}); }
// These numbers are all in `isHuShenStock` as well, so whatever passes here passes there.
bool isOnlyHuShenStock(qint64 setcode) { return isOneOf(setcode, {0, 1, 2}); }
bool isQiHuoStock(qint64 setcode) {
  return isOneOf(setcode, {13, 14, 15, 16, 17, 18, 19, 20, 28, 29, 30, 39, 42, 46, 47, 50, 60});
}
// Market 27 makes the whole difference between the two: it is true here and false in
// `isOnlyHKStock`.
bool isHKStock(qint64 setcode) { return setcode == 27 || isOnlyHKStock(setcode); }
bool isOnlyHKStock(qint64 setcode) { return isOneOf(setcode, {22, 31, 32, 43, 48, 49, 71}); }
bool isUSStock(qint64 setcode) { return setcode == securities::kUnitedStates; }

bool isZsStock(int setcode, const QString& code) {
  if (!securities::isIndexEntry(setcode, code.toStdString())) return false;
  // In these two markets an index counts as one only while the broker's setting is above 0. For
  // other markets the setting isn't read.
  const bool isThirdBoard = isOneOf(setcode, {37, securities::kEquitiesExchange});
  return !isThirdBoard || intOf(VyrQsCfg::sharedInstance().GetValue("HQ", "HQGGSUPGZZS")) > 0;
}

}  // namespace VyrZXGManager
