#include "sessions/cache/short_links.h"

#include <numeric>
#include <random>
#include <utility>

#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "marketdata/base_quote.h"
#include "marketdata/requested_security.h"
#include "sessions/core/host_choices.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;
using std::chrono::milliseconds;
using vyr::ulmex::IJob;
using vyr::ulmex::JobKind;

namespace {

constexpr std::string_view kLinkSettings = "HQ/ShortLink";
constexpr int kUrgentFunctions[] = {4650, 4651, 4653, 4654, 4655, 4670, 4679, 4680};
constexpr int kLinkCheckSeconds = 5, kMostLinkFailures = 3;
constexpr milliseconds kQuickAnswer{30};        // says nothing about the network
constexpr std::chrono::seconds kLostAfter{30};  // longer than any job takes
constexpr std::chrono::minutes kBalanceLasts{10};

std::string linkText(IAppCore& core, std::string_view key, std::string_view usual) {
  const TClibStr given = core.GetSystemCfg()->GetString(kLinkSettings, key);
  return std::string(given.view().empty() ? usual : given.view());
}

std::string dottedName(const IJob& job) {
  std::string name(job.name());
  std::ranges::replace(name, ':', '.');
  return name;
}

std::string firstLinkHost(IAppCore& core, const std::string& clusterId) {
  if (const auto best = core.GetSessionManager().GetBestHostID(std::int32_t(clibAtol(clusterId))))
    return std::to_string(best);
  const std::vector<std::string> hosts = hostsOfCluster(core.GetUlmexCfg()->GetText(), clusterId);
  return hosts.empty() ? "0" : hosts[std::random_device()() % hosts.size()];
}

}  // namespace

CMoreLinkSvc::Settings::Settings(IAppCore& core)
    : usesLinks(core.GetSystemCfg()->GetInt("HQ", "UseHQShortLink") == 1),
      limitsRequests(usesLinks || core.GetSystemCfg()->GetInt("HQ", "UseReqLimit") == 1),
      linksTouch(core.GetSystemCfg()->GetInt(kLinkSettings, "ConnectTouch") == 1),
      sessionName(linkText(core, "HQSessionName", kQuoteSessionName)),
      clusterId(linkText(core, "DefClusterID", "1000")),
      averageLimit(positiveSetting(core, kLinkSettings, "AverageUseTime", 250)),
      oneLimit(positiveSetting(core, kLinkSettings, "OneReqMaxUseTime", 350)),
      openingTime(positiveSetting(core, kLinkSettings, "DelayJobTime", 3000)),
      mostLinks(std::size_t(positiveSetting(core, kLinkSettings, "ShortLinkMaxConnect", 15))),
      mostUnderWay(std::size_t(positiveSetting(core, kLinkSettings, "SendPendingNumMax", 5))),
      idleSeconds(positiveSetting(core, kLinkSettings, "ShortLinkFreeDisCon", 5)) {
  const std::string calls = linkText(core, "ShortLinkFuncName", "");
  for (const std::string_view name : foundation::splitGbk(calls, ','))
    if (!name.empty()) linkCalls.emplace(name);
}

CMoreLinkSvc::CMoreLinkSvc(const std::shared_ptr<IMBClient>& client, IAppCore& core, std::function<Time()> clock)
    : CDataServiceBase(client, core, "MoreLinkSvc", 2), settings_(core), clock_(std::move(clock)) {
  waits_.fill(settings_.averageLimit - milliseconds(10));
}

void CMoreLinkSvc::OnRegistered() {
  if (!settings_.limitsRequests) return;
  if (settings_.usesLinks) {
    hostId_ = firstLinkHost(core(), settings_.clusterId);
    balanceLink_ = CShortLink::Open(core(), linkSetup("ShortLink_Balance", ""));
    linkTimer_ = core().SetTimer(kLinkCheckSeconds, sharedAs<IMBTimer>());
  }
  core().SetTimer(1, sharedAs<IMBTimer>());
  HearAllSessions();
}

void CMoreLinkSvc::Shutdown() {
  std::unique_lock held(stateLock_);
  hasEnded_ = true;
  const std::vector<Link> links = std::exchange(links_, {});
  held.unlock();
  CancelAll();
  for (const Link& link : links) link->Close("处理异常,对象析构");
  if (balanceLink_) balanceLink_->Close({});
}

// --- by name ---

std::int32_t CMoreLinkSvc::Set(std::string_view key, const vyr::Values& arguments) {
  const bool starts = key == "OneStockStart";
  if (!starts && key != "OneStockEnd") return key == "OID" ? 0 : CDataServiceBase::Set(key, arguments);
  if (!settings_.limitsRequests) return 1;
  CancelAll();
  if (!starts) closeLinks(0);
  const std::lock_guard held(stateLock_);
  opened_.reset();
  if (!starts) return 0;
  opened_ = {{int(vyr::numberAt(arguments, 1)), vyr::textAt(arguments, 0)}, clock_()};
  underWay_.clear();  // the new page doesn't wait for the answers of the old one
  return 0;
}

vyr::Values CMoreLinkSvc::Get(std::string_view key, const vyr::Values&) {
  const std::lock_guard held(stateLock_);
  return key == "WeakNetworkFlag" ? vyr::Values{isWeak_} : vyr::Values{};
}

// --- the queue ---

bool CMoreLinkSvc::isOpening() const { return isWeak_ && opened_ && clock_() - opened_->since < settings_.openingTime; }

bool CMoreLinkSvc::isUrgent(const IJob& job) const {
  const int function = functionOf(job);
  if (!isOpening()) return false;
  return function == marketdata::QuoteListRequest::function ||
         (std::ranges::count(kUrgentFunctions, function) > 0 &&
          marketdata::requestedSecurity(job.body()) == opened_->security);
}

// Before the first login the session itself decides how to answer requests.
HookResult CMoreLinkSvc::OnBeforeSubmit(ISession& session, const SessionMessage& message) {
  const IJob& job = *message.job;
  if (job.kind() == JobKind::raw || equalsIgnoringCase(dottedName(job), "ACL.checkuser") ||
      !equalsIgnoringCase(session.GetName(), settings_.sessionName) || !session.HasLoggedIn() || session.IsClosed())
    return HookResult::pass;
  std::unique_lock held(stateLock_);
  if (hasEnded_) return HookResult::pass;
  isUrgent(job) ? urgent_.push_front(message) : ordinary_.push_back(message);
  const bool overflows = urgent_.size() + ordinary_.size() > 3 * settings_.mostUnderWay;
  held.unlock();
  overflows ? CancelAll() : dispatch();
  return HookResult::taken;
}

std::optional<CMoreLinkSvc::Message> CMoreLinkSvc::takeNext() {
  std::deque<Message>& queue = !urgent_.empty() || isOpening() ? urgent_ : ordinary_;
  if (queue.empty() || underWay_.size() >= settings_.mostUnderWay) return std::nullopt;
  const Message next = queue.front();
  queue.pop_front();
  underWay_[next.job->number()] = {clock_(), functionOf(*next.job) != 0};
  return next;
}

void CMoreLinkSvc::dispatch() {
  while (true) {
    std::unique_lock held(stateLock_);
    const std::optional<Message> next = takeNext();
    const bool isWeak = isWeak_;
    held.unlock();
    if (!next) return;
    const bool needsLink = mayTakeLink(*next->job) && (isWeak || !next->session->IsConnected());
    if (!needsLink || !TrySendOnShortLink(*next)) next->job->Execute();
  }
}

void CMoreLinkSvc::CancelAll() {
  std::unique_lock held(stateLock_);
  const std::deque<Message> queues[] = {std::exchange(urgent_, {}), std::exchange(ordinary_, {})};
  const std::vector<Link> links = links_;
  held.unlock();
  for (const auto& queue : queues)
    for (const Message& request : queue) failJob(request, {kServiceError, kWithdrawn, gbkOf("请求撤销!")});
  for (const Link& link : links)
    if (link->isBusy()) link->Close("页面切换,请求撤销");
}

// --- the network ---

HookResult CMoreLinkSvc::OnJobAnswer(ISession&, const SessionMessage& message) {
  if (message.kind != MessageKind::answer || !message.job) return HookResult::pass;
  std::unique_lock held(stateLock_);
  const auto ended = underWay_.extract(message.job->number());
  if (!ended) return HookResult::pass;
  const auto wait = clock_() - ended.mapped().since;
  std::optional<bool> isWeak;
  if (ended.mapped().isQuote && wait > kQuickAnswer) {
    waits_[nextWait_++ % waits_.size()] = wait;
    isWeak =
        std::reduce(waits_.begin(), waits_.end()) / waits_.size() > settings_.averageLimit || wait > settings_.oneLimit;
  }
  held.unlock();
  if (isWeak) setWeak(*isWeak);
  dispatch();
  return HookResult::pass;
}

void CMoreLinkSvc::setWeak(bool isWeak) {
  std::unique_lock held(stateLock_);
  if (std::exchange(isWeak_, isWeak) == isWeak) return;
  held.unlock();
  core().GetMemCacheCfg()->SetInt(kNetworkSection, kWeakNetwork, isWeak);
}

void CMoreLinkSvc::watchRequests() {
  const Time now = clock_();
  std::unique_lock held(stateLock_);
  std::erase_if(underWay_, [&](const auto& job) { return now - job.second.since > kLostAfter; });
  const bool isSlow = linkFailures_ < kMostLinkFailures && std::ranges::any_of(underWay_, [&](const auto& job) {
                        return job.second.isQuote && now - job.second.since > 2 * settings_.oneLimit;
                      });
  held.unlock();
  if (isSlow) setWeak(true);
  dispatch();
}

void CMoreLinkSvc::OnTimer(std::uint32_t timerId) {
  timerId == linkTimer_ ? closeLinks(kLinkCheckSeconds + 1) : watchRequests();
}

// --- links ---

void CMoreLinkSvc::OnSessionNotify(ISession& session) {
  if (!balanceLink_ || !equalsIgnoringCase(session.GetName(), settings_.sessionName)) return;
  std::unique_lock held(stateLock_);
  if (balancedAt_ && clock_() - *balancedAt_ <= kBalanceLasts) return;
  balancedAt_ = clock_();
  held.unlock();
  balanceLink_->Connect();
}

bool CMoreLinkSvc::mayTakeLink(const IJob& job) const {
  if (!settings_.usesLinks) return false;
  if (job.kind() != JobKind::inetTql) return functionOf(job) != 0 && targetOf(job) < 2;  // level 2 needs the login
  const std::string name = dottedName(job);
  return settings_.linkCalls.contains(name) || settings_.linkCalls.contains(name.substr(0, name.rfind('.')) + ".*");
}

CShortLink::Setup CMoreLinkSvc::linkSetup(std::string sessionName, std::string hostId) {
  const bool isBalance = hostId.empty();
  return {
      .sessionName = std::move(sessionName),
      .clusterId = settings_.clusterId,
      .hostId = std::move(hostId),
      .idleSeconds = isBalance ? 3 : settings_.idleSeconds,
      .touches = isBalance || settings_.linksTouch,
      .connected = [service = std::weak_ptr(sharedAs<CMoreLinkSvc>()), isBalance](std::optional<std::int32_t> host) {
        if (const auto self = service.lock()) self->OnLinkConnected(isBalance, host);
      }};
}

bool CMoreLinkSvc::TrySendOnShortLink(const Message& request) {
  std::unique_lock held(stateLock_);
  const std::vector<Link> links = links_;
  held.unlock();
  std::size_t working = 0;
  for (const Link& link : links) {
    if (!link->isWorking()) continue;
    if (link->Send(request)) return true;
    ++working;
  }
  if (working > settings_.mostLinks) return false;

  held.lock();
  const std::string name = "XXXXXX_ShortLink_" + std::to_string(linksMade_++), host = hostId_;
  held.unlock();
  const Link link = CShortLink::Open(core(), linkSetup(name, host));
  if (!link) return false;
  held.lock();
  links_.push_back(link);
  held.unlock();
  return link->Send(request);
}

// When the links fail although the quote session is connected, they are no help.
void CMoreLinkSvc::OnLinkConnected(bool isBalance, std::optional<std::int32_t> hostId) {
  const auto quotes = core().GetSessionManager().FindSession(settings_.sessionName);
  const bool quotesStand = quotes && quotes->IsConnected();
  std::unique_lock held(stateLock_);
  if (hostId) {
    linkFailures_ = 0;
    if (isBalance) hostId_ = std::to_string(*hostId);
  } else if (!isBalance && quotesStand && ++linkFailures_ > kMostLinkFailures) {
    waits_.fill({});
    held.unlock();
    setWeak(false);
  }
}

void CMoreLinkSvc::closeLinks(int restedSeconds) {
  std::unique_lock held(stateLock_);
  const std::vector<Link> links = links_;
  held.unlock();
  for (const Link& link : links) {
    if (!link->isDead() && link->rest(restedSeconds) <= 5 * settings_.idleSeconds) continue;
    link->Close("链接退出");
    const std::lock_guard erasing(stateLock_);
    std::erase(links_, link);
  }
}
