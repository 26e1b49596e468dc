// An SQLite file that holds only data which can be fetched again, with the thread that works on it.
//
//   Database file(path, [](Database::Connection& db) { db.run("CREATE TABLE IF NOT EXISTS ..."); });
//   file.post([name](Database::Connection& db) { db.run("INSERT INTO t VALUES (?)", {name}); });
//
// Tasks run in their order, each as one transaction. A file that is damaged or deleted, before the start or later, is
// made anew and the task runs again; a task that fails otherwise is logged and left out. Any thread may post.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace vyr::mobile {

class Database {
 public:
  struct Blob {
    std::string_view bytes;
  };
  using Parameter = std::variant<std::int64_t, std::string_view, Blob>;

  class Row {
   public:
    explicit Row(sqlite3_stmt* statement) : statement_(statement) {}
    std::int64_t number(int column) const;
    std::string text(int column) const;  // or bytes

   private:
    sqlite3_stmt* statement_;
  };

  class Connection {
   public:
    // One statement, prepared once, with a parameter for each "?". Gives the number of rows that it changed. An error
    // ends the task.
    int run(std::string_view sql, const std::vector<Parameter>& parameters = {},
            const std::function<void(const Row&)>& takeRow = {});
    bool hasTable(std::string_view name);

   private:
    friend class Database;
    void open(const std::string& path);
    void close();
    void check(int result) const;

    sqlite3* handle_ = nullptr;
    std::map<std::string, sqlite3_stmt*, std::less<>> statements_;
  };
  using Task = std::function<void(Connection&)>;

  // `prepare` makes the tables each time that the file is opened.
  Database(std::string path, Task prepare);
  // Runs what was posted.
  ~Database();

  // `then` follows on the database's thread when the task has ended, well or not, outside its transaction.
  void post(Task task, std::function<void()> then = {});
  // Lets tasks gather for so long before the first of them runs, unless somebody waits.
  void setDelay(std::chrono::milliseconds delay);
  // Returns when all that was posted has run. Never call it from a task.
  void wait();

 private:
  struct Posted {
    Task task;
    std::function<void()> then;
  };

  void work();
  void runTask(const Task& task);

  const std::string path_;
  const Task prepare_;
  Connection connection_;  // of the thread alone
  bool hasFailed_ = false;

  std::mutex lock_;  // guards all below
  std::condition_variable changed_;
  std::deque<Posted> tasks_;
  std::chrono::milliseconds delay_{};
  int waiting_ = 0;
  bool isBusy_ = false, isEnding_ = false;
  std::thread thread_;
};

}  // namespace vyr::mobile
