// CacheData.db: requests with their latest answers, and values under keys.
//
//   t_defcacheNewEx  MD5      digest of the request, "_", target      ReqNo    the function, or the name of the call
//                    CodeKey  "code,market,target"                    ReqData, ReqLen, AnsData, AnsLen
//                    UpdateTime, FullUpdateTime  milliseconds since 1970; 0 for a request that was never answered
//   t_key_cache      Key, Type, Data
//
// Callers work on memory, which holds the values and as many of the newest answers as fit its budget. The file is
// read once, at the start, and written every few seconds by a thread of its own. Any thread may call.
#pragma once

#include <future>
#include <list>
#include <optional>
#include <unordered_map>

#include "sessions/cache/database.h"

namespace vyr::mobile {

class AnswerStore {
 public:
  struct Request {
    std::string name, body;
    int target = 0;

    friend auto operator<=>(const Request&, const Request&) = default;
  };

  // Answers that are older than `keptDays` are dropped.
  AnswerStore(std::string path, int keptDays);

  // An empty answer notes the request alone. Each security of a whole quote list is also kept as if it had been asked
  // for by itself.
  void keep(Request request, std::string_view answer);
  void setValue(const std::string& key, const std::string& type, std::string data);
  void clear();

  // Right after the start these wait until the file is read.
  std::optional<std::string> newestAnswer(std::string_view name, std::string_view codeKey);
  std::optional<std::string> value(const std::string& key, const std::string& type);

  // Returns when the file holds everything.
  void flush() { file_.wait(); }

 private:
  struct Answer {
    std::shared_ptr<const std::string> bytes;
    std::int64_t time = 0;
  };
  struct Newest {
    std::string key;
    Answer answer;
  };
  using ValueKey = std::pair<std::string, std::string>;
  struct Changes {
    bool clears = false;
    std::map<Request, Answer> answers;
    std::map<ValueKey, std::string> values;
  };

  void load(Database::Connection& file);
  static void write(Database::Connection& file, const Changes& changes);
  // With the lock held.
  void keepOne(Request request, Answer answer);
  Changes& changes();

  const std::int64_t keptMs_;
  std::promise<void> loading_;
  const std::shared_future<void> loaded_ = loading_.get_future();

  std::mutex lock_;           // guards all below but the file
  std::list<Newest> newest_;  // the latest first
  std::unordered_map<std::string_view, std::list<Newest>::iterator> newestByKey_;
  std::size_t newestBytes_ = 0;
  std::map<ValueKey, std::string> values_;
  bool wasCleared_ = false;
  std::shared_ptr<Changes> changes_;  // that the file's thread hasn't taken yet

  Database file_;  // the last member: its thread ends first
};

}  // namespace vyr::mobile
