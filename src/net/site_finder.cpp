#include "net/site_finder.h"

#include <algorithm>
#include <condition_variable>
#include <cstdarg>
#include <mutex>
#include <optional>
#include <system_error>
#include <thread>

#include "foundation/language/message_texts.h"
#include "foundation/system/clock.h"
#include "foundation/system/host.h"
#include "net/http_access.h"

namespace {

constexpr size_t kMostThreads = 512;  // silent sites must not keep a good one from being asked
constexpr size_t kLongestAnswer = 10'240;
constexpr std::chrono::milliseconds kPatience{200};           // with threads that were cut off
constexpr int kRequestFailed = 20100, kAnswerFailed = 20101;  // numbers of texts
constexpr const char* kTooLate = "等待连接过程查找已经完成";

using Clock = std::chrono::steady_clock;

int since(Clock::time_point start) {
  return int(std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count());
}

[[gnu::format(printf, 2, 3)]] void append(std::string& text, const char* format, ...) {
  char line[1024];
  va_list arguments;
  va_start(arguments, format);
  const int length = std::vsnprintf(line, sizeof line, format, arguments);
  va_end(arguments);
  text.append(line, size_t(std::clamp(length, 0, int(sizeof line) - 1)));
}

}  // namespace

// What the searching thread and the probing threads share. A thread that hangs in the system's resolver may outlive
// the finder: it finds `over` set here and ends without touching anything else.
struct CSiteFinder::Search {
  CSiteFinder* finder;  // only between `enter` and `leave`
  CDirectIo io;
  std::vector<Site> sites;
  const Clock::time_point start = Clock::now();

  std::mutex lock;  // guards what follows
  std::condition_variable changed;
  size_t next = 0;
  bool over = false;
  int insideFinder = 0;
  size_t threads = 0;
  std::vector<DirectConnection*> open;
  std::vector<std::optional<SiteResult>> results;  // handed over when a probe ended
  std::vector<size_t> ended;                       // in their order

  std::optional<size_t> take(DirectConnection& connection) {
    const std::lock_guard guard(lock);
    if (over || next == sites.size()) return std::nullopt;
    open.push_back(&connection);
    return next++;
  }
  void give(size_t index, DirectConnection& connection, SiteResult result) {
    const std::lock_guard guard(lock);
    std::erase(open, &connection);
    if (over) return;
    results[index] = std::move(result);
    ended.push_back(index);
    changed.notify_all();
  }
  // Waits until every probe ended, or enough were good and the settling time is over, or the limit passed. Returns
  // how many were good.
  size_t collect(size_t want, Clock::time_point settled, Clock::time_point limit, std::string& log) {
    size_t seen = 0, good = 0;
    std::unique_lock guard(lock);
    while (seen < sites.size() && (threads > 0 || seen < ended.size())) {
      const auto until = good >= want ? std::min(settled, limit) : limit;
      if (!changed.wait_until(guard, until, [&] { return ended.size() > seen; })) break;
      const size_t index = ended[seen++];
      const bool finished = results[index]->finished;
      good += finished;
      append(log, "\tT+%dms  Site[%zu] %s,%zu/%zu Finished\r\n", since(start), index, finished ? "Good" : "Failed",
             good, want);
    }
    return good;
  }
  bool enter() {
    const std::lock_guard guard(lock);
    if (!over) ++insideFinder;
    return !over;
  }
  void leave() {
    const std::lock_guard guard(lock);
    --insideFinder;
    changed.notify_all();
  }
  // Cuts off the probes that still run and waits until none is in the finder. False when a thread is late.
  bool finish() {
    std::unique_lock guard(lock);
    over = true;
    for (DirectConnection* const connection : open) connection->cancel();
    changed.wait(guard, [this] { return insideFinder == 0; });
    return changed.wait_for(guard, kPatience, [this] { return threads == 0; });
  }
};

bool CSiteFinder::AddSite(const std::string& host, uint16_t port, uint32_t flags, int kind) {
  if (sites_.size() == kMostSites) return false;
  sites_.push_back({host, port, flags, kind});
  return true;
}

void CSiteFinder::probeSites(const std::shared_ptr<Search>& search) {
  for (;;) {
    DirectConnection connection;
    const auto index = search->take(connection);
    if (!index) break;
    SiteResult result;
    result.threadStart = since(search->start);
    probeSite(*search, *index, connection, result);
    search->give(*index, connection, std::move(result));
  }
  const std::lock_guard guard(search->lock);
  --search->threads;
  search->changed.notify_all();
}

void CSiteFinder::probeSite(Search& search, size_t index, DirectConnection& connection, SiteResult& result) {
  const Site& site = search.sites[index];
  if (site.kind == Site::kSsl) {
    result.status = "ssl not support";
    return;
  }
  result.connectStart = since(search.start);
  const auto failure = search.io.ConnectTo(connection, site.host, site.port);
  result.connectEnd = since(search.start);
  if (failure) {
    result.error = failure->error;
    result.status = failure->text;
    return;
  }
  if (!search.enter()) {
    result.error = direct_error::unfinished;
    result.status = kTooLate;
    return;
  }
  const IPADDR local = SockGetAddrs(connection.socket()).local;
  SiteProbe probe = {site, connection, local, GetLocalMacForIP(local), search.io.receiveTimeout, search.io.deadline};
  const int begin = since(search.start);
  result.finished = search.finder->ProbeSite(probe, result);
  search.leave();
  result.probeEnd = since(search.start);
  if (result.finished) result.delay = result.probeEnd - begin;
}

std::vector<std::thread> CSiteFinder::startProbing(const std::shared_ptr<Search>& search) {
  std::vector<std::thread> threads;
  const std::lock_guard guard(search->lock);
  try {
    while (threads.size() < std::min(search->sites.size(), kMostThreads)) {
      threads.emplace_back([search] { probeSites(search); });
      ++search->threads;
    }
  } catch (const std::system_error&) {  // those that could be started do the work
  }
  return threads;
}

int CSiteFinder::FindNearSite(std::string& log) {
  results_.assign(sites_.size(), {});
  const size_t want = std::min(sites_.size(), size_t(std::max(GetWantAckNum(), 0)));
  log = "FindNearSite\r\n";
  append(log, "\tT+0ms  Ready,SiteNum=%zu,WantAckNum=%zu,Pole=%s\r\n", sites_.size(), want,
         clibFormatDateTimeMs(clibGetTimeMs()).c_str());
  if (!abortText.empty()) {
    append(log, "\tT+0ms  Abort:%s\r\n", abortText.c_str());
    for (SiteResult& result : results_) result.status = abortText;
    return -1;
  }

  const auto search = std::make_shared<Search>(this, *this, sites_);
  search->results.resize(sites_.size());
  std::vector<std::thread> threads = startProbing(search);
  append(log, "\tT+%dms  %zu threads\r\n", since(search->start), threads.size());
  const size_t good =
      search->collect(want, search->start + settleTime, std::min(search->start + findTimeout, deadline), log);
  const bool allEnded = search->finish();
  for (std::thread& thread : threads) allEnded ? thread.join() : thread.detach();

  const std::lock_guard guard(search->lock);
  for (size_t i = 0; i < sites_.size(); ++i) {
    results_[i] = search->results[i].value_or(SiteResult{.error = direct_error::unfinished, .status = kTooLate});
  }
  append(log, "\tT+%dms  Found=%zu,Want=%zu,Total=%zu!\r\n", since(search->start), good, want, sites_.size());
  return choose();
}

int CSiteFinder::choose() {
  int best = -1;
  uint32_t bestMetric = kUnusable;
  for (size_t i = 0; i < sites_.size(); ++i) {
    SiteResult& result = results_[i];
    const bool complete = result.serverDelay != -1 && result.most != -1 && result.current != -1;
    if (!result.finished || result.error || result.frontException || result.backException || !complete) continue;
    result.metric = GetSiteMetric(sites_[i], result);
    if (result.metric >= bestMetric) continue;
    best = int(i);
    bestMetric = result.metric;
  }
  return best;
}

std::string CSiteFinder::DumpSiteTable() const {
  const auto yes = [](bool value) { return value ? "Y" : "-"; };
  // Whole seconds between two steps: "--" before the first, "->" while the second hasn't come.
  const auto step = [](int from, int to) {
    if (from < 0) return std::string("--");
    if (to < 0) return std::string("->");
    const std::string seconds = std::to_string((to - from) / 1000);
    return seconds.size() < 2 ? "0" + seconds : seconds;
  };
  std::string text;
  append(text, "%3s %11s %6s %7s %6s %3s %6s %6s %6s %8s %6s %6s %-40s %s\r\n", "ID", "CR|WT|CO|DT", "DELAY", "IDELAY",
         "METRIC", "FIN", "ERRNO", "F-EXCP", "B-EXCP", "BE-DELAY", "CUR", "MAX", "STATUS", "HOST");
  for (size_t i = 0; i < results_.size(); ++i) {
    const Site& site = sites_[i];
    const SiteResult& result = results_[i];
    const std::string times = step(0, result.threadStart) + "|" + step(result.threadStart, result.connectStart) + "|" +
                              step(result.connectStart, result.connectEnd) + "|" +
                              step(result.connectEnd, result.probeEnd);
    append(text, "%3zu %11s %6d %7u %6d %3s %6u %6s %6s %8d %6d %6d %-40s %s,%d(%d)\r\n", i, times.c_str(),
           result.delay, site.flags >> 8 & 0xFF, int(result.metric), yes(result.finished), result.error,
           yes(result.frontException), yes(result.backException), result.serverDelay, result.current, result.most,
           result.status.c_str(), site.host.c_str(), site.port, site.kind);
  }
  return text;
}

bool CWebSiteFinder::ProbeSite(SiteProbe& probe, SiteResult& result) {
  const std::string host = hostHeader.empty() ? httpHost(probe.site.host, probe.site.port) : hostHeader;
  const std::string request = httpHead(method, path, host, {});
  const auto fail = [&](uint32_t error, int text) {
    result.error = error;
    result.status = CMLangMngr::LoadString(text).ToUTF8();
    return false;
  };
  if (const uint32_t error = probe.connection.send(request, probe.deadline)) return fail(error, kRequestFailed);

  HttpAnswer answer(kLongestAnswer);
  const uint32_t error = receiveHttp(probe.connection, answer, probe.receiveTimeout, probe.deadline);
  return error ? fail(error, kAnswerFailed) : CheckAnswer(answer.head(), answer.body(), result);
}
