#include "sessions/usage/usage_store.h"

#include <algorithm>
#include <optional>

#include "foundation/system/clock.h"
#include "foundation/text/fields.h"

namespace vyr::mobile {
namespace {

constexpr std::int64_t kMostUsageRecords = 10'000;

struct UnfinishedRecord {
  std::int64_t index;
  std::time_t openedAt, windowStart;
};

std::optional<UnfinishedRecord> findUnfinished(Database::Connection& file, const UserOperation& operation) {
  std::optional<UnfinishedRecord> found;
  if (operation.type.find("PageChange") == std::string::npos) return found;
  file.run(
      "SELECT op_index, op_date || ' ' || op_time, count_start_time FROM t_behavior_analysis WHERE page_id = ? AND "
      "func_id = ? AND op_param = ? AND end_flag = 0 AND operation = '1' LIMIT 1",
      {operation.pageId, operation.functionId, operation.parameter}, [&](const Database::Row& row) {
        found = {row.number(0), clibParseDateTime(row.text(1)), clibParseDateTime(row.text(2))};
      });
  return found;
}

}  // namespace

bool UserOperation::isCommand() const { return equalsIgnoringCase(type, "CMD") || equalsIgnoringCase(type, "Init"); }

void setMember(const JsonHandle& object, std::string_view key, std::string_view text) {
  clibJsonSetChild(object, key, clibJsonNewString(TClibStr(text)));
}
void setMember(const JsonHandle& object, std::string_view key, std::int64_t number) {
  clibJsonSetChild(object, key, clibJsonNewInt(int(number)));
}

// Files of earlier versions lack the last columns.
void UsageStore::CreateTable(Connection& file) {
  file.run(
      "CREATE TABLE IF NOT EXISTS t_behavior_analysis (op_index INTEGER NOT NULL, vyrid TEXT NOT NULL, "
      "count_start_time TEXT DEFAULT '', op_date TEXT DEFAULT '', op_time TEXT DEFAULT '', "
      "static_info TEXT DEFAULT '', page_id TEXT DEFAULT '', func_id TEXT DEFAULT '', func_type TEXT DEFAULT '', "
      "operation TEXT DEFAULT '', stay_time INTEGER DEFAULT 0, op_param TEXT DEFAULT '', op_num INTEGER DEFAULT 1, "
      "end_flag INTEGER DEFAULT 0, cur_state INTEGER DEFAULT 0, PRIMARY KEY (op_index))");
  std::vector<std::string> columns;
  file.run("PRAGMA table_info(t_behavior_analysis)", {},
           [&](const Database::Row& row) { columns.push_back(row.text(1)); });
  for (const std::string column :
       {"pug_count INTEGER DEFAULT 1", "page_name TEXT DEFAULT ''", "oper_type TEXT DEFAULT ''"})
    if (std::ranges::count(columns, column.substr(0, column.find(' '))) == 0)
      file.run("ALTER TABLE t_behavior_analysis ADD COLUMN " + column);
  file.run("SELECT max(op_index) FROM t_behavior_analysis", {},
           [this](const Database::Row& row) { lastIndex_ = std::max(lastIndex_, row.number(0)); });
}

void UsageStore::open(Connection& file, const UserOperation& operation, const std::string& userId, std::time_t now) {
  const std::string date = clibFormatDate(now), time = clibFormatTime(now);
  if (const auto known = findUnfinished(file, operation)) {
    file.run(
        "UPDATE t_behavior_analysis SET op_date = ?, op_time = ?, op_num = op_num + 1, cur_state = 0 "
        "WHERE op_index = ?",
        {date, time, known->index});
    return;
  }
  const std::string_view kind = !operation.isCommand() ? "1" : equalsIgnoringCase(operation.type, "CMD") ? "2" : "3";
  file.run(
      "INSERT INTO t_behavior_analysis (op_index, vyrid, count_start_time, op_date, op_time, static_info, page_id, "
      "page_name, func_id, func_type, operation, op_param, pug_count, oper_type, stay_time, end_flag, cur_state) "
      "VALUES (?1, ?2, ?3 || ' ' || ?4, ?3, ?4, ?5, ?6, ?7, ?8, ?9, ?10, ?11, ?12, ?13, ?14, ?14, ?14)",
      {takeIndex(), userId, date, time, operation.staticInfo, operation.pageId, operation.pageName,
       operation.functionId, operation.functionType, kind, operation.parameter, std::int64_t{operation.counts},
       operation.type, std::int64_t{operation.isCommand()}});
}

void UsageStore::close(Connection& file, const UserOperation& operation, std::time_t now) {
  const auto known = findUnfinished(file, operation);
  if (!known) return;
  file.run(
      "UPDATE t_behavior_analysis SET stay_time = max(0, stay_time + ?), end_flag = ?, cur_state = 1 "
      "WHERE op_index = ?",
      {std::int64_t{now - known->openedAt}, std::int64_t{now - known->windowStart > window_}, known->index});
}

void UsageStore::tidy(Connection& file, std::time_t now, int keptDays) {
  file.run("UPDATE t_behavior_analysis SET end_flag = 1 WHERE cur_state = 1 AND end_flag = 0 AND count_start_time < ?",
           {clibFormatDateTime(now - window_)});
  if (keptDays > 0)
    file.run(
        "DELETE FROM t_behavior_analysis WHERE op_date < "
        "(SELECT DISTINCT op_date FROM t_behavior_analysis ORDER BY op_date DESC LIMIT ?, 1)",
        {std::int64_t{keptDays - 1}});
  else
    file.run("DELETE FROM t_behavior_analysis WHERE (SELECT count(*) FROM t_behavior_analysis) > ?",
             {kMostUsageRecords});
}

std::vector<UsageStore::Record> UsageStore::finished(Connection& file) {
  std::vector<Record> records;
  file.run(
      "SELECT op_index, stay_time, ifnull(operation, 1), ifnull(op_num, 1), vyrid, replace(op_date, '-', ''), "
      "replace(op_time, ':', ''), static_info, page_id, page_name, func_id, op_param FROM t_behavior_analysis "
      "WHERE end_flag = 1 ORDER BY op_index LIMIT 200",
      {}, [&](const Database::Row& row) {
        records.push_back({row.number(0), row.number(1), row.number(2), row.number(3), row.text(4), row.text(5),
                           row.text(6), row.text(7), row.text(8), row.text(9), row.text(10), row.text(11)});
      });
  return records;
}

void UsageStore::remove(Connection& file, const std::vector<std::int64_t>& indexes) {
  for (const std::int64_t index : indexes) file.run("DELETE FROM t_behavior_analysis WHERE op_index = ?", {index});
}

void UsageStore::removeOpen(Connection& file) { file.run("DELETE FROM t_behavior_analysis WHERE cur_state = 0"); }
void UsageStore::removeAll(Connection& file) { file.run("DELETE FROM t_behavior_analysis"); }

// With max() the other columns are those of the page's latest record.
JsonHandle UsageStore::statistics(Connection& file, const std::string& prefix, Order order) {
  const JsonHandle pages = clibJsonNewChild(nullptr, {}, JT_ARRAY);
  file.run(std::string("SELECT op_date, op_time, page_id, page_name, sum(op_num) AS openings, op_param, static_info, "
                       "max(op_date || op_time) AS latest FROM t_behavior_analysis WHERE oper_type = 'PageChange' AND "
                       "page_id LIKE ? || '%' GROUP BY page_id ORDER BY ") +
               (order == Order::byTime ? "latest DESC" : "openings DESC"),
           {prefix}, [&](const Database::Row& row) {
             const JsonHandle page = clibJsonNewChild(pages, {}, JT_OBJECT);
             int column = 0;
             for (const std::string_view key : {"op_date", "op_time", "page_id", "page_name"})
               setMember(page, key, row.text(column++));
             setMember(page, "all_op_num", row.number(4));
             setMember(page, "op_param", row.text(5));
             setMember(page, "static_info", row.text(6));
           });
  return pages;
}

}  // namespace vyr::mobile
