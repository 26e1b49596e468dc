#include "sessions/cache/database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <filesystem>
#include <utility>

#include "foundation/diagnostics/log_file.h"
#include "foundation/system/files.h"

namespace vyr::mobile {
namespace {

struct DatabaseError {
  int code;

  // Other errors come from the disk or from another program, and a new file wouldn't help.
  bool isDamage() const {
    return code == SQLITE_CORRUPT || code == SQLITE_NOTADB || code == SQLITE_ERROR || code == SQLITE_READONLY;
  }
};

int bindParameter(sqlite3_stmt* statement, int place, const Database::Parameter& parameter) {
  if (const auto* number = std::get_if<std::int64_t>(&parameter)) return sqlite3_bind_int64(statement, place, *number);
  const auto* blob = std::get_if<Database::Blob>(&parameter);
  const std::string_view bytes = blob ? blob->bytes : std::get<std::string_view>(parameter);
  const char* start = bytes.empty() ? "" : bytes.data();  // a null pointer would bind NULL
  return blob ? sqlite3_bind_blob64(statement, place, start, bytes.size(), SQLITE_STATIC)
              : sqlite3_bind_text64(statement, place, start, bytes.size(), SQLITE_STATIC, SQLITE_UTF8);
}

}  // namespace

std::int64_t Database::Row::number(int column) const { return sqlite3_column_int64(statement_, column); }

std::string Database::Row::text(int column) const {
  const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement_, column));
  return bytes ? std::string(bytes, std::size_t(sqlite3_column_bytes(statement_, column))) : std::string();
}

// --- the connection ---

void Database::Connection::check(int result) const {
  if (result != SQLITE_OK && result != SQLITE_DONE) throw DatabaseError{result & 0xFF};
}

void Database::Connection::open(const std::string& path) {
  clibCreateDirectories(std::filesystem::path(path).parent_path(), 0700);
  if (const int file = ::open(path.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600); file >= 0) ::close(file);
  check(sqlite3_open_v2(path.c_str(), &handle_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr));
  run("PRAGMA synchronous = OFF");
}

// An open transaction is rolled back.
void Database::Connection::close() {
  for (const auto& [sql, statement] : std::exchange(statements_, {})) sqlite3_finalize(statement);
  sqlite3_close(std::exchange(handle_, nullptr));
}

int Database::Connection::run(std::string_view sql, const std::vector<Parameter>& parameters,
                              const std::function<void(const Row&)>& takeRow) {
  auto known = statements_.find(sql);
  if (known == statements_.end()) {
    sqlite3_stmt* made = nullptr;
    check(sqlite3_prepare_v2(handle_, sql.data(), int(sql.size()), &made, nullptr));
    known = statements_.emplace(sql, made).first;
  }
  sqlite3_stmt* const statement = known->second;
  for (std::size_t i = 0; i < parameters.size(); ++i) check(bindParameter(statement, int(i) + 1, parameters[i]));
  int result = 0;
  while ((result = sqlite3_step(statement)) == SQLITE_ROW)
    if (takeRow) takeRow(Row(statement));
  sqlite3_reset(statement);
  sqlite3_clear_bindings(statement);
  check(result);
  return sqlite3_changes(handle_);
}

bool Database::Connection::hasTable(std::string_view name) {
  bool found = false;
  run("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?", {name}, [&](const Row&) { found = true; });
  return found;
}

// --- the thread ---

Database::Database(std::string path, Task prepare)
    : path_(std::move(path)), prepare_(std::move(prepare)), thread_([this] { work(); }) {}

Database::~Database() {
  {
    const std::lock_guard held(lock_);
    isEnding_ = true;
  }
  changed_.notify_all();
  thread_.join();
}

void Database::post(Task task, std::function<void()> then) {
  const std::lock_guard held(lock_);
  tasks_.push_back({std::move(task), std::move(then)});
  changed_.notify_all();
}

void Database::setDelay(std::chrono::milliseconds delay) {
  const std::lock_guard held(lock_);
  delay_ = delay;
}

void Database::wait() {
  std::unique_lock held(lock_);
  ++waiting_;
  changed_.notify_all();
  changed_.wait(held, [this] { return tasks_.empty() && !isBusy_; });
  --waiting_;
}

void Database::work() {
  std::unique_lock held(lock_);
  while (true) {
    changed_.wait(held, [this] { return !tasks_.empty() || isEnding_; });
    if (tasks_.empty()) break;
    changed_.wait_for(held, delay_, [this] { return waiting_ > 0 || isEnding_; });
    std::deque<Posted> due = std::exchange(tasks_, {});
    isBusy_ = true;
    held.unlock();
    for (; !due.empty(); due.pop_front()) {
      runTask(due.front().task);
      if (due.front().then) due.front().then();
    }
    held.lock();
    isBusy_ = false;
    changed_.notify_all();
  }
  held.unlock();
  connection_.close();
}

void Database::runTask(const Task& task) {
  for (int attempt = 0; attempt < 2; ++attempt) {
    try {
      if (!clibFileExists(path_)) connection_.close();
      const bool opens = !connection_.handle_;
      if (opens) connection_.open(path_);
      connection_.run("BEGIN");
      if (opens) prepare_(connection_);
      task(connection_);
      connection_.run("COMMIT");
      hasFailed_ = false;
      return;
    } catch (const DatabaseError& error) {
      connection_.close();
      if (!std::exchange(hasFailed_, true)) XLog::shared().write(1, path_ + ": " + sqlite3_errstr(error.code));
      std::error_code ignored;
      if (error.isDamage())
        for (const char* ending : {"", "-journal"}) std::filesystem::remove(path_ + ending, ignored);
    }
  }
}

}  // namespace vyr::mobile
