/*
 * Watches requests on their way out and answers on their way back, joins identical requests and
 * hands the answers to the store. OnBeforeSubmit opens a flight for a request or adds it as a
 * follower to one already open; OnJobAnswer or OnNotSent takes the flight out and finishes the
 * followers. The flights and batches are shared under one lock, which is released before jobs are
 * finished or the store is called.
 */
#include "sessions/cache/answer_cache.h"

#include "foundation/diagnostics/log_file.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"
#include "marketdata/pushes.h"
#include "marketdata/requested_security.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;
using vyr::textAt;
using vyr::ulmex::IJob;

namespace {

constexpr int kCachedFunctions[] = {4630, 4631, 4632, 4633, 4640, 4641, 4650, 4651, 4652,
                                    4653, 4654, 4655, 4657, 4658, 4659, 4668, 4669, 4670};
constexpr std::int32_t kCacheError = 102, kHiddenPage = 200002;

// No value at all stands for "not found", so a caller can tell it from an empty text.
vyr::Values valuesOf(std::optional<std::string> found) {
  return found ? vyr::Values{std::move(*found)} : vyr::Values{};
}

}  // namespace

CDataCache::CDataCache(const std::shared_ptr<IMBClient>&, IAppCore& core)
    : CDataServiceBase(nullptr, core, "DataCache", 2),
      store_(core.GetTmpPath() + "CacheData.db", positiveSetting(core, "Public", "CacheKeepDays", 7)),
      batches_(std::chrono::milliseconds(positiveSetting(core, "HQ/ShortLink", "AverageUseTime", 300))) {
  const auto settings = core.GetSystemCfg();
  XLog::shared().Init(settings->GetInt("Public", "LogLevel"), core.GetLogPath(), "DataCache.log", false,
                      positiveSetting(core, "Public", "MaxLogSize", int(foundation::kUsualLogLimit)));
  // Numbers are kept as text, so that functions and configured names can be looked up in one set.
  for (const int function : kCachedFunctions) cacheable_.insert(std::to_string(function));
  // "name,milliseconds;...": only the names matter.
  const TClibStr further = settings->GetString("Public", "NeedCache");
  for (const std::string_view item : foundation::splitGbk(further, ';')) {
    // An empty item ends the list: of "A,300;;B,300" only A is taken.
    if (item.empty()) break;
    cacheable_.emplace(item.substr(0, item.find(',')));
  }
}

void CDataCache::OnRegistered() {
  if (core().GetSystemCfg()->GetInt("Public", "UserNewCache") != 1) return;
  HearAllSessions();
  core().GetMemCacheCfg()->AddHook(sharedAs<ICfgHook>());
}

// --- by name ---

std::uint32_t CDataCache::GetBatchID() {
  const std::lock_guard held(stateLock_);
  return batches_.join(std::chrono::steady_clock::now());
}

std::int32_t CDataCache::Set(std::string_view key, const vyr::Values& arguments) {
  if (key == "ClearCache") store_.clear();
  if (key == "SetKeyDataCache") store_.setValue(textAt(arguments, 0), textAt(arguments, 1), textAt(arguments, 2));
  return 0;
}

vyr::Values CDataCache::Get(std::string_view key, const vyr::Values& arguments) {
  if (key == "GetBatchID") return {std::int64_t{GetBatchID()}};
  if (key == "GetKeyDataCache") return valuesOf(store_.value(textAt(arguments, 0), textAt(arguments, 1)));
  if (key != "GetHQCacheData") return {};
  return valuesOf(store_.newestAnswer(std::to_string(vyr::numberAt(arguments, 0)), textAt(arguments, 1)));
}

// --- the network ---

void CDataCache::OnSessionNotify(ISession& session) {
  if (!isQuoteSession(session)) return;
  const std::lock_guard held(stateLock_);
  // A notice from a quote session ends the weak state until the setting next reports 1.
  batches_.isWeak = false;
}

void CDataCache::OnValueChanged(ILocalCfg&, std::string_view section, std::string_view key, std::string_view value) {
  if (section != kNetworkSection || key != kWeakNetwork) return;
  const std::lock_guard held(stateLock_);
  batches_.isWeak = clibAtol(value) == 1;
}

// --- requests ---

std::string CDataCache::cacheName(const IJob& job) const {
  const int function = functionOf(job);
  // Left out even when its number is configured.
  if (function == marketdata::StreamRequest::function) return {};
  const bool isCall = job.kind() == vyr::ulmex::JobKind::inetTql;
  // The function number comes first. The name of a job counts only for a call without such a
  // number.
  const std::string name = function != 0 ? std::to_string(function) : isCall ? std::string(job.name()) : "";
  std::string dotted = name;
  std::ranges::replace(dotted, ':', '.');
  // A call "a:b" is looked up as "a.b" and as "a.*", so configured names need the dot. The name
  // returned keeps its colon.
  const std::size_t dot = dotted.find('.');
  const std::string family = (dot == std::string::npos ? "" : dotted.substr(0, dot)) + ".*";
  return cacheable_.contains(dotted) || cacheable_.contains(family) ? name : std::string();
}

bool CDataCache::isOfHiddenPage(const IJob& job) {
  const auto security = marketdata::requestedSecurity(job.body());
  const auto quotes = security ? core().GetService(nullptr, "HQDataMaintainSvr") : nullptr;
  const auto is = [&](std::string_view question) {
    // A reply of 0 means yes. The default of 1 makes a missing reply count as no.
    return vyr::numberAt(quotes->Get(question, {keyText(*security)}), 0, 1) == 0;
  };
  // Checks the pointer before the questions use it. Without a security or the quote service the
  // request doesn't count as hidden.
  return quotes && is("IfSubscribeStock") && !is("IfCurPageStock");
}

HookResult CDataCache::OnBeforeSubmit(ISession& session, const SessionMessage& message) {
  IJob& job = *message.job;
  std::string name = cacheName(job);
  if (name.empty()) return HookResult::pass;
  std::unique_lock held(stateLock_);
  // A job submitted again while its flight is open must pass: it could otherwise become a follower
  // of its own flight and wait for itself.
  if (flightOfJob_.contains(job.number())) return HookResult::pass;
  const auto now = std::chrono::steady_clock::now();
  const std::uint32_t batch = batches_.join(now);
  const bool isWeak = batches_.isWeak;
  // The mutex isn't recursive, so another service is asked and a job failed without it. The batch
  // and the weak state are copies from here on.
  held.unlock();

  if (isWeak && isOfHiddenPage(job)) {
    markAsFromCache(job);
    failJob(message, {kCacheError, kHiddenPage, gbkOf("隐藏页面请求,且无缓存数据")});
    return HookResult::taken;
  }
  // The request is copied now, because after success the job's body is the answer, while the store
  // needs both.
  Identity identity{batch, &session, {std::move(name), std::string(job.body()), targetOf(job)}};
  held.lock();
  // Search and insertion are one step under the lock, so of two identical requests on different
  // threads just one is first.
  const auto [flight, isFirst] = flights_.try_emplace(std::move(identity), Flight{now});
  if (!isFirst) {
    flight->second.followers.push_back(message);
    return HookResult::taken;
  }
  // Iterators of a map stay valid while other flights come and go. Followers get no entry here, as
  // they are finished through the first job.
  flightOfJob_[job.number()] = flight;
  batches_.sent(batch);
  return HookResult::pass;
}

CDataCache::Flights::node_type CDataCache::takeFlight(const IJob& job) {
  const auto entry = flightOfJob_.extract(job.number());
  // The node taken out owns the request and the followers, so callers can use it after unlocking.
  // An identical request that comes later opens a new flight. The node is empty for a job that
  // leads no flight.
  return entry ? flights_.extract(entry.mapped()) : Flights::node_type();
}

void CDataCache::OnNotSent(ISession&, const SessionMessage& message) {
  std::unique_lock held(stateLock_);
  const auto flight = takeFlight(*message.job);
  if (!flight) return;
  // Takes back the sent() of OnBeforeSubmit, as no answer will come for this request.
  batches_.withdrawn(flight.key().batch);
  held.unlock();
  for (const SessionMessage& follower : flight.mapped().followers)
    failJob(follower, {kServiceError, kWithdrawn, gbkOf("请求撤销!")});
}

HookResult CDataCache::OnJobAnswer(ISession&, const SessionMessage& message) {
  if (message.kind != MessageKind::answer || !message.job) return HookResult::pass;
  const IJob& job = *message.job;
  std::unique_lock held(stateLock_);
  auto flight = takeFlight(job);
  if (!flight) return HookResult::pass;
  batches_.answered(flight.key().batch, std::chrono::steady_clock::now() - flight.mapped().since);
  held.unlock();

  // A failed job still has its request as its body.
  const bool failed = job.error().failed() || job.error().code != 0;
  // An empty answer makes the store note the request alone and leave the former answer as it is.
  const std::string_view answer = failed ? std::string_view() : job.body();
  store_.keep(std::move(flight.key().request), answer);
  for (const SessionMessage& follower : flight.mapped().followers) {
    follower.job->setError(job.error());
    // An error code without failed() still passes the body on to the followers, though the store
    // didn't get it.
    answerJob(follower, std::string(job.error().failed() ? answer : job.body()));
  }
  // The first job goes on to its own caller as usual.
  return HookResult::pass;
}
