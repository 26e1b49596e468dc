/*
 * Holds the newest answers and the named values in memory and writes them to a database file with
 * a delay. keep, setValue and clear change memory under the lock and note the same change in a
 * pending object, which a posted task later writes in one go. Loading is the first task; the
 * reading methods wait for it, the changing ones don't. Memory has one answer per name, security
 * and target, while the file has one row per request.
 */
#include "sessions/cache/answer_store.h"

#include "crypto/digest/md5.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/system/clock.h"
#include "marketdata/base_quote.h"
#include "marketdata/requested_security.h"
#include "sessions/service_jobs.h"

namespace vyr::mobile {
namespace {

// The fixed cost is added to each entry, so that many tiny answers fill the budget too: 100 bytes
// count as 300.
constexpr std::size_t kMemoryBudget = 8 << 20, kEntryCost = 200;
constexpr std::chrono::seconds kWritingDelay{5};

// write() relies on the primary key (MD5, ReqNo) of the first table for its ON CONFLICT.
constexpr std::string_view kCacheTables[] = {
    "CREATE TABLE IF NOT EXISTS t_defcacheNewEx (MD5 TEXT NOT NULL, ReqNo TEXT NOT NULL, CodeKey TEXT DEFAULT '', "
    "UpdateTime INTEGER DEFAULT 0, FullUpdateTime INTEGER DEFAULT 0, UsesTimes INTEGER DEFAULT 1, ReqData BLOB, "
    "AnsData BLOB, ReqLen INTEGER DEFAULT 0, AnsLen INTEGER DEFAULT 0, PRIMARY KEY (MD5, ReqNo))",
    "CREATE INDEX IF NOT EXISTS index_md5_reqnoEx ON t_defcacheNewEx (MD5 ASC, ReqNo ASC)",
    "CREATE INDEX IF NOT EXISTS index_CodeKey_reqnoEx ON t_defcacheNewEx (CodeKey ASC, ReqNo ASC)",
    "CREATE TABLE IF NOT EXISTS t_defcacheNew (MD5 TEXT NOT NULL, ReqNo TEXT NOT NULL, UpdateTime TEXT DEFAULT '', "
    "FullUpdateTime TEXT DEFAULT '', UsesTimes INTEGER DEFAULT 1, ReqData BLOB, AnsData BLOB, PRIMARY KEY (MD5, "
    "ReqNo))",
    "CREATE INDEX IF NOT EXISTS index_md5_reqno ON t_defcacheNew (MD5 ASC, ReqNo ASC)",
    "CREATE TABLE IF NOT EXISTS t_key_cache (Key TEXT NOT NULL, Type TEXT DEFAULT '1', Data BLOB, "
    "PRIMARY KEY (Key, Type))",
    "CREATE INDEX IF NOT EXISTS index_key_type ON t_key_cache (Key ASC, Type ASC)"};

void makeCacheTables(Database::Connection& file) {
  for (const std::string_view statement : kCacheTables) file.run(statement);
}

// Gives the "code,market,target" by which answers are asked for. Requests without a security share
// the key of an empty one, so per name and target only the latest of them stays in memory.
std::string codeKeyOf(const AnswerStore::Request& request) {
  const auto security = marketdata::requestedSecurity(request.body);
  return keyText(security.value_or(marketdata::SecurityKey())) + ',' + std::to_string(request.target);
}

std::string newestKey(std::string_view name, std::string_view codeKey) {
  return std::string(name) + '|' + std::string(codeKey);
}

struct SingleQuote {
  std::string request, answer;
};

// Nothing for a list of one, and for one that ends early.
std::vector<SingleQuote> singleQuotes(std::string_view list) {
  constexpr std::size_t kRowHead = 68, kSecuritySize = 24;
  foundation::ByteReader in(list);
  const std::uint32_t first = in.u32(), second = in.u32();
  // The count stands at byte 24: after 8 bytes of field words, 12 more bytes and a u32, the same
  // layout as the single answers built below.
  in.seek(24);
  // The row size depends on the fields asked for: with 10 fields it is 68 + 40 = 108 bytes.
  const std::size_t rows = in.u16(), rowSize = kRowHead + 4 * marketdata::QuoteFields(first, second).size();
  // Checked before the rows are cut, so each one below is complete.
  if (!in.ok() || rows < 2 || in.left() < rows * rowSize) return {};

  foundation::ByteWriter request, answer;
  // Builds the request that would have asked for this one security. codeKeyOf later reads the
  // security back from it.
  request.u16(marketdata::BaseQuoteRequest::function);
  request.append(list.substr(0, 8));
  request.zeros(12);
  request.u16(1);
  answer.append(list.substr(0, 8));
  answer.zeros(12);
  answer.u32(1);
  answer.u16(1);
  std::vector<SingleQuote> singles(rows, {request.take(), answer.take()});
  for (SingleQuote& single : singles) {
    const std::string_view row = in.bytes(rowSize);
    single.request += row.substr(0, kSecuritySize);
    single.answer += row;
  }
  return singles;
}

}  // namespace

AnswerStore::AnswerStore(std::string path, int keptDays)
    : keptMs_(std::int64_t{keptDays} * 86'400'000), file_(std::move(path), makeCacheTables) {
  // The delay is set only after loading, so the first task doesn't wait for it. Fulfilling the
  // promise then lets newestAnswer and value go on.
  file_.post([this](Database::Connection& file) { load(file); },
             [this] {
               file_.setDelay(kWritingDelay);
               loading_.set_value();
             });
}

// --- memory ---

void AnswerStore::keep(Request request, std::string_view answer) {
  const bool isList = request.name == "4651" || request.name == "4652";
  // A list is also kept as single quotes under "4651", so each of its securities can be found
  // alone. The splitting needs no lock.
  std::vector<SingleQuote> singles = isList ? singleQuotes(answer) : std::vector<SingleQuote>();
  const std::int64_t now = clibGetTimeMs();
  const int target = request.target;
  Answer whole = answer.empty() ? Answer() : Answer{std::make_shared<std::string>(answer), now};
  const std::lock_guard held(lock_);
  // The whole list goes in first; where a single quote has the same key, the quote replaces it in
  // memory.
  keepOne(std::move(request), std::move(whole));
  for (SingleQuote& single : singles)
    keepOne({"4651", std::move(single.request), target},
            {std::make_shared<std::string>(std::move(single.answer)), now});
}

void AnswerStore::keepOne(Request request, Answer answer) {
  // Without an answer only the request is noted. try_emplace keeps an answer that already waits to
  // be written, and memory isn't touched.
  if (!answer.bytes) return void(changes().answers.try_emplace(std::move(request)));
  // The key is read from the list entry, so the entry itself must go last.
  const auto drop = [this](std::list<Newest>::iterator entry) {
    newestBytes_ -= entry->answer.bytes->size() + kEntryCost;
    newestByKey_.erase(entry->key);
    newest_.erase(entry);
  };
  std::string key = newestKey(request.name, codeKeyOf(request));
  if (const auto former = newestByKey_.find(key); former != newestByKey_.end()) drop(former->second);
  // The answer is copied, not moved: memory and the pending change share its bytes.
  newest_.push_front({std::move(key), answer});
  newestByKey_[newest_.front().key] = newest_.begin();
  // Entries now leave from the back, the oldest first, until the sum fits. An answer above the
  // whole budget drops even itself but still goes to the file.
  newestBytes_ += answer.bytes->size() + kEntryCost;
  while (newestBytes_ > kMemoryBudget) drop(std::prev(newest_.end()));
  changes().answers.insert_or_assign(std::move(request), std::move(answer));
}

void AnswerStore::setValue(const std::string& key, const std::string& type, std::string data) {
  const std::lock_guard held(lock_);
  values_[{key, type}] = data;
  changes().values[{key, type}] = std::move(data);
}

void AnswerStore::clear() {
  const std::lock_guard held(lock_);
  newestByKey_.clear();
  newest_.clear();
  newestBytes_ = 0;
  values_.clear();
  // Stays set, so that a load still running doesn't bring back what was cleared.
  wasCleared_ = true;
  // Overwrites the pending object in place: changes not yet written are dropped, and later ones
  // join it and are written after the deletion.
  changes() = {.clears = true, .answers = {}, .values = {}};
}

std::optional<std::string> AnswerStore::newestAnswer(std::string_view name, std::string_view codeKey) {
  // Must come before the lock. load() takes the lock for its rows, so waiting with it held would
  // never end.
  loaded_.wait();
  const std::lock_guard held(lock_);
  const auto found = newestByKey_.find(newestKey(name, codeKey));
  // An answer past its age stays in memory but is no longer given out; 7 days are 604,800,000 ms.
  if (found == newestByKey_.end() || clibGetTimeMs() - found->second->answer.time > keptMs_) return std::nullopt;
  return *found->second->answer.bytes;
}

std::optional<std::string> AnswerStore::value(const std::string& key, const std::string& type) {
  loaded_.wait();
  const std::lock_guard held(lock_);
  const auto found = values_.find({key, type});
  return found == values_.end() ? std::nullopt : std::optional(found->second);
}

// --- the file ---

// The first change after a write schedules the next write; later changes are included in it.
AnswerStore::Changes& AnswerStore::changes() {
  // The caller holds the lock.
  if (changes_) return *changes_;
  changes_ = std::make_shared<Changes>();
  const auto close = [this, own = changes_] {
    const std::lock_guard held(lock_);
    // close can run twice for one write. The comparison keeps the second run from detaching a
    // newer object that has begun to collect.
    if (changes_ == own) changes_ = nullptr;
  };
  // Detaching comes first: from then on nobody changes the object, so write can read it without
  // the lock.
  file_.post([close, own = changes_](Database::Connection& file) { close(), write(file, *own); }, close);
  return *changes_;
}

// What was kept meanwhile is newer than the file.
void AnswerStore::load(Database::Connection& file) {
  file.run("DELETE FROM t_defcacheNewEx WHERE UpdateTime < ?", {clibGetTimeMs() - keptMs_});
  file.run("SELECT Key, Type, Data FROM t_key_cache", {}, [this](const Database::Row& row) {
    // Locked row by row, so other threads can work while the file is read.
    const std::lock_guard held(lock_);
    if (!wasCleared_) values_.try_emplace({row.text(0), row.text(1)}, row.text(2));
  });
  // The first query picks rows by size alone; the answers are then read one by one, and only those
  // that fit. In SQLite, the plain columns beside max() come from the row with the maximum.
  std::vector<std::int64_t> rows;
  std::size_t bytes = 0;
  file.run(
      "SELECT rowid, max(UpdateTime) AS time, length(AnsData) FROM t_defcacheNewEx GROUP BY CodeKey, ReqNo "
      "ORDER BY time DESC",
      {}, [&](const Database::Row& row) {
        // Rows that don't fit are counted too, so after the first of them all older ones stay out.
        bytes += std::size_t(row.number(2)) + kEntryCost;
        if (bytes <= kMemoryBudget) rows.push_back(row.number(0));
      });
  const auto take = [this](const Database::Row& row) {
    Newest entry{newestKey(row.text(0), row.text(1)), {std::make_shared<std::string>(row.text(2)), row.number(3)}};
    const std::lock_guard held(lock_);
    if (wasCleared_ || entry.answer.bytes->empty() || newestByKey_.contains(entry.key)) return;
    newestBytes_ += entry.answer.bytes->size() + kEntryCost;
    // Rows come newest first and go behind what was kept meanwhile, so the back stays the oldest,
    // as keepOne expects.
    newest_.push_back(std::move(entry));
    newestByKey_[newest_.back().key] = std::prev(newest_.end());
  };
  for (const std::int64_t row : rows)
    file.run("SELECT ReqNo, CodeKey, AnsData, UpdateTime FROM t_defcacheNewEx WHERE rowid = ?", {row}, take);
}

void AnswerStore::write(Database::Connection& file, const Changes& changes) {
  // Deletes first, because the other changes in this object came after the clearing. t_defcache
  // isn't created here, hence the test for each table.
  if (changes.clears)
    for (const std::string table : {"t_defcache", "t_defcacheNew", "t_defcacheNewEx", "t_key_cache"})
      if (file.hasTable(table)) file.run("DELETE FROM " + table);
  for (const auto& [key, data] : changes.values)
    file.run("INSERT OR REPLACE INTO t_key_cache (Key, Type, Data) VALUES (?, ?, ?)",
             {key.first, key.second, Database::Blob{data}});
  for (const auto& [request, answer] : changes.answers) {
    const std::string_view bytes = answer.bytes ? std::string_view(*answer.bytes) : std::string_view();
    // The hash of the body and the target make up the key, so the same request to two targets has
    // two rows. An existing row is changed only by a time above 0.
    file.run(
        "INSERT INTO t_defcacheNewEx (MD5, ReqNo, CodeKey, ReqData, ReqLen, AnsData, AnsLen, UpdateTime, "
        "FullUpdateTime) VALUES (?1, ?2, ?3, ?4, length(?4), ?5, length(?5), ?6, ?6) ON CONFLICT (MD5, ReqNo) DO "
        "UPDATE SET AnsData = ?5, AnsLen = length(?5), UpdateTime = ?6, FullUpdateTime = ?6 WHERE ?6 > 0",
        {MD5HexOfString(request.body) + '_' + std::to_string(request.target), request.name, codeKeyOf(request),
         Database::Blob{request.body}, Database::Blob{bytes}, answer.time});
  }
}

}  // namespace vyr::mobile
