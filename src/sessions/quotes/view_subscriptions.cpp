/*
 * Keeps two views of the same wishes: wanted_ by view, as last asked for, and active_ by security,
 * as last reconciled. want changes only the first; reconcile turns it into the second and gives
 * the rows by which the server has to be told. Those rows, like the ones from allRows, become call
 * bodies in subscriptionRecords.
 */
#include "sessions/quotes/view_subscriptions.h"

#include "foundation/config/json/json_parser.h"
#include "foundation/diagnostics/log_file.h"
#include "ix/record.h"

namespace vyr::mobile {

// 250 rows give three records of 100, 100 and 50 rows, and no rows give none. A record that can't
// be finished is logged and left out, while the others are still returned.
std::vector<std::string> subscriptionRecords(const std::vector<SubscriptionRow>& rows) {
  constexpr std::size_t kRoom = 8192, kRowsInRecord = 100;
  std::vector<std::string> records;
  for (std::size_t first = 0; first < rows.size(); first += kRowsInRecord) {
    CIXCommon record;
    record.CreateStructToNodeWrite("FastHQ.Subscribe", kRoom);
    record.ModifyPkgOpt(ix::option::keys, 0);
    for (std::size_t i = first; i < std::min(first + kRowsInRecord, rows.size()); ++i) {
      record.SetItemValue("CODE", rows[i].security.code);
      record.SetItemLongValue("SC", rows[i].security.market);
      record.SetItemLongValue("LX", rows[i].kind);
      record.SetItemLongValue("PkgType", 0);
      record.SetItemLongValue("OperType", rows[i].subscribes);
      record.SetItemLongValue("PushType", rows[i].pushType);
      record.AddEOL();
    }
    if (record.SetEOR())
      records.emplace_back(record.GetBuffer().c_str(), record.GetBufferSize());
    else
      XLog::shared().write(1, "A subscription can't be written");
  }
  return records;
}

ViewSubscriptions::Items ViewSubscriptions::itemsOf(std::string_view json) {
  constexpr std::size_t kLongestCode = 21;
  Items items;
  const JsonHandle list = clibJsonParseText(json);
  for (const JsonHandle& item : clibJsonChildren(list)) {
    const std::string code = clibJsonGetText(item, "CODE");
    const JsonHandle flag = clibJsonGetChild(item, "PushFlag");
    // Items with an empty or overlong code are dropped. If a security is listed twice, the later
    // item wins. A null "PushFlag" counts as asking the server.
    if (!code.empty() && code.size() <= kLongestCode)
      items[{clibJsonGetInt(clibJsonGetChild(item, "SC")), code}] = {
          clibJsonGetInt(clibJsonGetChild(item, "LX")), clibJsonGetType(flag) == JT_NULL || clibJsonGetInt(flag) != 0};
  }
  return items;
}

// An empty list removes the view. The active securities change only with the next reconcile.
void ViewSubscriptions::want(const std::string& view, Items items) {
  if (items.empty())
    wanted_.erase(view);
  else
    wanted_[view] = std::move(items);
}

// The first view by name that asks the server decides the kind and the push type for all of them.
// Without such a view there is no row.
std::optional<SubscriptionRow> ViewSubscriptions::rowFor(const marketdata::SecurityKey& security, const Views& views) {
  for (const auto& [view, item] : views)
    if (item.asksServer)
      return SubscriptionRow{security, item.kind, true,
                             view == "CMaintainData" ? SubscriptionRow::withQueues : SubscriptionRow::ofView};
  return std::nullopt;
}

std::vector<SubscriptionRow> ViewSubscriptions::reconcile(const std::optional<marketdata::SecurityKey>& single) {
  decltype(active_) next;
  for (const auto& [view, items] : wanted_)
    for (const auto& [security, item] : items) next[security][view] = item;

  std::vector<SubscriptionRow> rows;
  for (const auto& [security, views] : next) {
    // active_ still holds the former state here, so isSubscribed tells what the server already
    // knows.
    auto row = security == single || isSubscribed(security) ? std::nullopt : rowFor(security, views);
    if (row && row->pushType == SubscriptionRow::withQueues) row->pushType = SubscriptionRow::ofMaintained;
    if (row) rows.push_back(*row);
  }
  // After the swap `next` holds the former state and isSubscribed looks at the new one. If 600000
  // and 600036 were active and now 600036 and 600519 are wanted, the first loop subscribes 600519,
  // this one ends 600000, and 600036 causes no row.
  next.swap(active_);
  for (const auto& [security, views] : next)
    if (const auto row = rowFor(security, views); row && security != single && !isSubscribed(security))
      rows.push_back({security, row->kind, false});
  return rows;
}

std::vector<SubscriptionRow> ViewSubscriptions::allRows(bool subscribes) const {
  std::vector<SubscriptionRow> rows;
  // Securities whose views all have "PushFlag" 0 give no row, as the server was never asked for
  // them.
  for (const auto& [security, views] : active_)
    if (const auto row = rowFor(security, views)) rows.push_back({security, row->kind, subscribes, row->pushType});
  return rows;
}

// Includes the views that don't ask the server, since they get the pushes that come anyway.
std::vector<std::string> ViewSubscriptions::viewsOf(const marketdata::SecurityKey& security) const {
  std::vector<std::string> names;
  if (const auto views = active_.find(security); views != active_.end())
    for (const auto& [name, item] : views->second) names.push_back(name);
  return names;
}

// Being active isn't enough: at least one of the views must ask the server.
bool ViewSubscriptions::isSubscribed(const marketdata::SecurityKey& security) const {
  const auto views = active_.find(security);
  return views != active_.end() && rowFor(security, views->second);
}

}  // namespace vyr::mobile
