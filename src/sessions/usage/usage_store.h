// The table t_behavior_analysis of CacheData2.db: what the user opened, for how long and how often.
//
// A record of a page is open until the next page closes it. Opening the same page again within the counting window
// counts in the same record; after the window a closed record is finished and may be uploaded. Commands are finished at
// once. All of this runs on the database's thread.
#pragma once

#include <ctime>

#include "foundation/config/json/json_value.h"
#include "sessions/cache/database.h"

namespace vyr::mobile {

// Texts are GBK.
struct UserOperation {
  std::string functionType, pageId, pageName, functionId;
  std::string type;  // "PageChange", "CMD", "Init"
  std::string parameter, staticInfo;
  bool counts = true;

  bool isCommand() const;  // or an initialisation: it has no duration
};

class UsageStore {
 public:
  using Connection = Database::Connection;

  struct Record {
    std::int64_t index, stayTime, operation, openings;
    std::string userId, date, time, staticInfo, pageId, pageName, functionId, parameter;
  };
  enum class Order { byTime, byOpenings };

  // An empty table goes on after `lastIndex`.
  UsageStore(int windowSeconds, std::int64_t lastIndex) : window_(windowSeconds), lastIndex_(lastIndex) {}

  void CreateTable(Connection& file);
  std::int64_t takeIndex() { return ++lastIndex_; }

  void open(Connection& file, const UserOperation& operation, const std::string& userId, std::time_t now);
  void close(Connection& file, const UserOperation& operation, std::time_t now);
  // Finishes what is past its window, and keeps the table small: the latest days only, or else 10,000 records at most.
  void tidy(Connection& file, std::time_t now, int keptDays);

  // The oldest 200 of them.
  static std::vector<Record> finished(Connection& file);
  static void remove(Connection& file, const std::vector<std::int64_t>& indexes);
  static void removeOpen(Connection& file);
  static void removeAll(Connection& file);
  // An array with an object for each page whose id begins so.
  static JsonHandle statistics(Connection& file, const std::string& prefix, Order order);

 private:
  const int window_;
  std::int64_t lastIndex_;
};

// For the objects of the log.
void setMember(const JsonHandle& object, std::string_view key, std::string_view text);
void setMember(const JsonHandle& object, std::string_view key, std::int64_t number);

}  // namespace vyr::mobile
