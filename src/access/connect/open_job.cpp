/*
 * Connects a client to one host: it opens a connection to each host in question, asks each for its
 * load and keeps the best. BuildRequest fixes the hosts and rules and starts all connections;
 * their reports arrive in OnTransaction, which updates the candidate and looks whether the choice
 * can end. Ticks do the same for choices that end by time. Once one is chosen the others are
 * aborted, and only the chosen connection's reports matter. TakeConnection then hands it to the
 * client; whatever the job still holds at its end is closed in OnEnd.
 */
#include "access/connect/open_job.h"

#include <algorithm>

#include "access/client/peer.h"
#include "access/engine/access_engine.h"
#include "access/engine/request_log.h"
#include "foundation/text/gbk.h"

using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

constexpr std::int32_t kLookAtChoice = 1102;
constexpr std::int32_t kNoCluster = 10008, kNoHostFound = 10009, kNoHost = 10010;
constexpr std::size_t kManyHosts = 25;
constexpr std::uint32_t kPlainTcp = 2;

std::uint32_t milliseconds(std::chrono::steady_clock::duration duration) {
  return std::uint32_t(std::chrono::duration_cast<std::chrono::milliseconds>(duration).count());
}

void end(CTAPeer& peer) { peer.Abort(skepError(skep_error::closedByUser)); }

}  // namespace

// --- parameters ---

void CTAJob_Open::addCustomHost(const Values& arguments, bool withIPv6) {
  CTAHost host{.name = textAt(arguments, 0),
               .address = textAt(arguments, 1),
               .port = std::uint16_t(numberAt(arguments, 2)),
               .weightFactor = std::uint32_t(numberAt(arguments, 3))};
  if (withIPv6) {
    host.addressIPv6 = textAt(arguments, 4);
    host.useIPv6 = numberAt(arguments, 5) != 0;
  }
  // An incomplete host is dropped without an error, and the key still counts as accepted.
  if (host.name.empty() || host.address.empty() || host.port == 0 || (withIPv6 && host.addressIPv6.empty())) return;
  if (!ownCluster_) ownCluster_ = std::make_shared<CTACluster>();
  // Custom hosts are numbered by position from 1, so the first gets ID 1 and the next 2.
  host.id = std::int32_t(ownCluster_->hosts.size()) + 1;
  ownCluster_->hosts.push_back(std::move(host));
}

bool CTAJob_Open::Set(std::string_view key, const Values& arguments) {
  // Converted once for all keys; those that take text read the arguments again themselves.
  const std::int64_t number = numberAt(arguments, 0);
  if (key == "UseCustomHost" || key == "UseCustomHostEx") return addCustomHost(arguments, key.ends_with("Ex")), true;
  if (key == "UseBalance") return useBalance_ = number != 0, true;
  if (key == "ConnectOnly") return connectOnly_ = number != 0, true;
  if (key == "ConnectTimeout") return connectTimeout_ = std::chrono::milliseconds(number), true;
  if (key == "BalanceTimeout") return choiceTimeout_ = std::chrono::seconds(number), true;
  if (key == "ConnectSlidWindowSize") return window_ = int(number), true;
  if (key == "YYS") return carrier_ = textAt(arguments, 0), true;
  if (key == "UseIPV6") return useIPv6_ = number != 0, true;
  if (key == "IPV4ToIPV6") return ipv6Prefix_ = textAt(arguments, 0), true;
  // Only kept here: there are no connections yet. `connect` applies them, in the order given, to
  // each one it makes.
  if (key == "ProXY" || key == "ProXYEx" || key == "VYRProXY") return proxyKeys_.emplace_back(key, arguments), true;
  if (key == "HostID") {
    const auto cluster = ownClient()->GetCluster();
    // The host comes from the client's cluster and is copied into the job's own, which
    // BuildRequest then uses instead. An unknown ID changes nothing, so the client's cluster may
    // still be used. Repeating the key adds further hosts.
    const CTAHost* const host = cluster ? cluster->FindHost(std::int32_t(number)) : nullptr;
    if (!host) return true;
    if (!ownCluster_) ownCluster_ = std::make_shared<CTACluster>();
    ownCluster_->hosts.push_back(*host);
    return true;
  }
  return CTAOriginJob::Set(key, arguments);
}

Values CTAJob_Open::Get(std::string_view key) const {
  return key == "LoaderInfo" ? Values{loaderInfo_} : CTAOriginJob::Get(key);
}

// --- connecting ---

void CTAJob_Open::BuildRequest() {
  const std::shared_ptr<CTAClient> client = ownClient();
  if (client->connectionState() == ConnectionState::connected) return Fail(kAlreadyConnected, "连接已经建立");
  // Claims the client for this job. Whether that worked is remembered, because OnEnd may give back
  // only a claim that this job made, not that of another job which is connecting.
  isConnecting_ = client->BeginConnecting();
  if (!isConnecting_) return Fail(kAlreadyConnected, "正在建立连接");

  const auto clientCluster = client->GetCluster();
  cluster_ = ownCluster_ ? ownCluster_ : clientCluster;
  if (!cluster_) return Fail(kNoCluster, "服务器配置错误");
  // Taken from the client's cluster even when the job has its own hosts, as a cluster made by this
  // job has `balance` off.
  useBalance_ = useBalance_ || (clientCluster && clientCluster->balance);
  connectOnly_ = connectOnly_ || client->IsConnectionless();
  const std::vector<CTAHost> hosts = hostsToTry(*cluster_);
  if (hosts.empty()) return Fail(kNoHost, "配置错误,找不到当前主站设置");

  const BalanceSettings& balance = ownEngine()->engineSettings().balance;
  // The size that counts is that of the whole cluster: with 30 hosts of which a filter leaves 4,
  // the rules for many hosts still apply. A single host to try never falls under them.
  rules_ = {.firstWins = balance.firstWins,
            .reachLimit = balance.reachLimit,
            .manyHosts = hosts.size() > 1 && (balance.nearest || cluster_->hosts.size() >= kManyHosts)};
  // The job's own BalanceTimeout goes first, then the engine's. When both are 0 the choice has no
  // time limit.
  if (choiceTimeout_.count() <= 0) choiceTimeout_ = balance.timeLimit;
  rules_.hasTimeLimit = choiceTimeout_.count() > 0;
  start_ = std::chrono::steady_clock::now();
  // Set before the first connection starts, so that the job already counts as choosing when
  // reports or ticks come.
  isChoosing_ = true;
  candidates_.reserve(hosts.size());
  for (const CTAHost& host : hosts) connect(host);
  ownEngine()->AddChoice(std::static_pointer_cast<CTAJob_Open>(shared_from_this()));
}

std::vector<CTAHost> CTAJob_Open::hostsToTry(const CTACluster& cluster) const {
  // Without balancing there is one host, the default or else the first. Neither carrier nor site
  // filter is asked. An empty cluster falls through and gives an empty list, which the caller
  // reports.
  if (!useBalance_ && !cluster.hosts.empty()) {
    const CTAHost* const usual = cluster.FindHost(cluster.defaultHost);
    return {usual ? *usual : cluster.hosts.front()};
  }
  std::vector<CTAHost> hosts;
  std::ranges::copy_if(cluster.hosts, std::back_inserter(hosts), [&](const CTAHost& host) {
    // A host is left out for its carrier only when the cluster insists on it and the job names
    // one; without a carrier all match.
    const bool isForOthers = cluster.onlyMatchCarrier && !carrier_.empty() && !matchesCarrier(host);
    return !isForOthers && (!cluster.siteFilter || cluster.siteFilter(host));
  });
  return hosts;
}

std::string CTAJob_Open::GetHostAddrText(const CTAHost& host) const {
  // The job's UseIPV6 overrides the host's setting in both directions; when it wasn't set, the
  // host decides.
  if (!useIPv6_.value_or(host.useIPv6)) return host.address;
  if (ipv6Prefix_.empty()) return host.addressIPv6;
  // The resolver itself makes up the addresses behind names, and no other machine has those of this one.
  const IPv4Address part = clibParseIPv4(host.address);
  // A name doesn't parse as IPv4 and stays as it is, to be resolved later.
  if (part == IPv4Address() || part[0] == 127) return host.address;
  const TClibStr text(STRPLH(), "%s%02x%02x:%02x%02x", ipv6Prefix_.c_str(), part[0], part[1], part[2], part[3]);
  return std::string(text.view());
}

void CTAJob_Open::connect(const CTAHost& host) {
  const std::shared_ptr<CTAPeer> peer = ownEngine()->NewPeer(*ownClient());
  SkepPeerOptions options = peer->GetPeerOptions();
  for (const auto& [key, arguments] : proxyKeys_) setProxy(key, arguments, options);
  // The job's timeout goes first, then the one for balancing if several hosts may be tried;
  // otherwise the connection keeps its default.
  if (connectTimeout_.count() > 0)
    options.connectTimeout = connectTimeout_;
  else if (useBalance_ && options.balanceTimeout.count() > 0)
    options.connectTimeout = options.balanceTimeout;
  if (window_ > 0) options.window = window_;
  peer->SetPeerOptions(options);

  // Listed before connecting starts, since OnTransaction finds the candidate by its connection and
  // ignores reports of one that isn't in the list.
  candidates_.push_back({.host = host, .peer = peer});
  const std::string address = GetHostAddrText(host);
  UlmexLog(3, "Connect Start.%llu,%s:%s:%u", (unsigned long long)number(), clibMultiByteToUtf8(host.name).c_str(),
           address.c_str(), host.port);
  peer->ConnectEx({.name = host.name, .host = address, .port = host.port, .connectionType = kPlainTcp}, 0,
                  shared_from_this());
}

void CTAJob_Open::OnTransaction(CSkepPeer& peer, SkepReport& report) {
  if (IsCompleted()) return;
  // A request that has just gone out is reported too, without answer or failure. It says nothing
  // about the host, and onLoad would try to decode an answer that isn't there.
  const bool justSent = report.transaction->kind == SkepKind::request && !report.failed() && !report.answer;
  if (justSent) return;
  // After the choice the rejected connections still report that they were aborted; those reports
  // end here.
  if (chosen_.peer) {
    if (chosen_.peer.get() == &peer) OnChosenAnswer(report);
    return;
  }
  const auto found = std::ranges::find(candidates_, &peer, [](const Candidate& each) { return each.peer.get(); });
  // A candidate gets one result. A later failure of its connection doesn't overwrite it, but
  // isUsable notices the lost connection.
  if (found == candidates_.end() || found->isFinished()) return;
  if (report.failed()) {
    found->error = transportError(report);
    found->finished = std::chrono::steady_clock::now();
  } else if (report.transaction->kind == SkepKind::connect) {
    onConnected(*found);
  } else {
    onLoad(*found, report);
  }
  // Looked at after each result, so the last host to finish ends the choice at once instead of at
  // the next tick.
  choose();
}

void CTAJob_Open::onConnected(Candidate& candidate) {
  candidate.connected = std::chrono::steady_clock::now();
  // Without a load query, being connected is the whole answer: both times are equal and the
  // measured delay is 0.
  if (!ownClient()->HaveBalance()) {
    candidate.load = HostLoad();
    candidate.finished = candidate.connected;
  } else if (auto request = ownClient()->LoaderRequestBuilderAS(*candidate.peer)) {
    // `finished` stays unset here, so the host counts as awaited until its load or a failure
    // arrives.
    candidate.peer->SendTransaction(std::move(request), shared_from_this());
  } else {
    candidate.error = engineError(kNoTransaction, "事务内存不足。");
    candidate.finished = candidate.connected;
  }
}

void CTAJob_Open::onLoad(Candidate& candidate, SkepReport& report) {
  // Taken before decoding, so that the time for it doesn't count as the host's delay.
  candidate.finished = std::chrono::steady_clock::now();
  JobError error;
  if (!DecodeAnswer(*candidate.peer, report, error)) {
    candidate.error = std::move(error);
    return;
  }
  candidate.load = ownClient()->LoaderAnswerParser(candidate.peer->family().GetAnswerParts(report.answer->packet).body);
  // Copied before the load may be dropped below, so that `failure` can still name the host's
  // reason.
  if (candidate.load) candidate.error = candidate.load->refusal;
  // A host that is full, or doesn't say, can't be chosen.
  if (candidate.load && candidate.load->capacity == 0) candidate.load.reset();
}

// --- choosing ---

bool CTAJob_Open::OnChoiceTick(Time) {
  // A tick doesn't choose by itself but posts a command to the job. The handler tests isChoosing_
  // again, because a report may have ended the choice in between. Returning false tells the caller
  // that no more ticks are needed.
  if (isChoosing_) PostCommand(kLookAtChoice);
  return isChoosing_;
}

void CTAJob_Open::OnOtherCommand(std::int32_t command) {
  if (command == kLookAtChoice && isChoosing_) choose();
}

std::uint32_t CTAJob_Open::weightOf(const CTAHost& host) const {
  // With many hosts the carrier has no influence. Otherwise a match adds to the factor: 10 with a
  // matchCarrierWeight of 20 gives 30.
  const bool isFavoured = !rules_.manyHosts && !carrier_.empty() && matchesCarrier(host);
  return host.weightFactor + (isFavoured ? cluster_->matchCarrierWeight : 0);
}

// Needs a candidate with a load, so isUsable has to be asked first. It also adds a line to
// loaderInfo_, so each call leaves a trace there; choiceState therefore calls hostScore directly.
std::uint32_t CTAJob_Open::score(const Candidate& candidate) {
  const HostLoad& load = *candidate.load;
  // Runs from the established connection to the answer; the time to connect isn't part of it.
  const std::uint32_t delay = milliseconds(candidate.finished - candidate.connected);
  const std::uint32_t weight = weightOf(candidate.host);
  const std::uint32_t result = hostScore({.weightFactor = weight,
                                          .load = load.load,
                                          .capacity = load.capacity,
                                          .delay = delay + (rules_.manyHosts ? load.baseDelay : load.extra)},
                                         rules_.manyHosts ? HostFormula::byDelay : HostFormula::byLoad);
  // The report shows the host's own factor, split into bytes, without the addition for the carrier
  // that went into the score.
  const std::uint32_t factor = candidate.host.weightFactor;
  loaderInfo_ += TClibStr(STRPLH(), "%d|%u|%u|%u|%u|%u|%u|%u|%u\r\n", candidate.host.id, factor & 0xFF,
                          factor >> 16 & 0xFF, factor >> 8 & 0xFF, delay, load.load, load.capacity, load.extra, result)
                     .view();
  return result;
}

bool CTAJob_Open::Candidate::isUsable() const {
  // The state is asked each time, since a connection can break after its load has come.
  return load && !load->excluded && load->extra != std::uint32_t(-1) && peer->GetState() == SkepState::connected;
}

ChoiceState CTAJob_Open::choiceState() const {
  const Time now = std::chrono::steady_clock::now();
  ChoiceState state{.started = candidates_.size(), .timeIsOver = rules_.hasTimeLimit && now - start_ >= choiceTimeout_};
  state.sinceStart = std::chrono::duration_cast<std::chrono::milliseconds>(now - start_);
  // What a host would score if all were equally busy and fast.
  const auto handicap = [this](const Candidate& each) {
    // Load and delay are the same for all, so that the weight alone makes the difference. A lower
    // value is better, as with the real score.
    return hostScore({.weightFactor = weightOf(each.host), .load = 50, .capacity = 100, .delay = 200},
                     HostFormula::byLoad);
  };
  std::uint32_t bestAwaited = UINT32_MAX, bestAnswered = UINT32_MAX;
  for (const Candidate& each : candidates_) {
    if (!each.isFinished()) bestAwaited = std::min(bestAwaited, handicap(each));
    if (each.isUsable()) bestAnswered = std::min(bestAnswered, handicap(each));
    state.finished += each.isFinished();
    if (!each.isUsable()) continue;
    ++state.answered;
    // The longest time since an answer belongs to the first one: answers 700 and 200 ms ago give
    // 700.
    state.sinceAnswer =
        std::max(state.sinceAnswer, std::chrono::duration_cast<std::chrono::milliseconds>(now - each.finished));
  }
  // With nobody awaited the left side is UINT32_MAX and this is false. Equal hosts don't prolong
  // the wait either, because the comparison is strict.
  state.awaitsPreferred = bestAwaited < bestAnswered;
  return state;
}

CTAJob_Open::Candidate* CTAJob_Open::bestCandidate() {
  Candidate* best = nullptr;
  std::uint32_t bestScore = 0;
  for (Candidate& each : candidates_) {
    if (!each.isUsable()) continue;
    const std::uint32_t itsScore = score(each);
    // The lowest score wins, and of equal ones the host that comes first in the list.
    if (best && itsScore >= bestScore) continue;
    best = &each;
    bestScore = itsScore;
  }
  return best;
}

void CTAJob_Open::choose() {
  if (!isTimeToChoose(choiceState(), rules_)) return;
  // Cleared before anything else, so that a command still under way doesn't start a second choice.
  isChoosing_ = false;
  Candidate* const best = bestCandidate();
  if (!best) return Fail(failure());
  // Moving leaves an empty pointer in the list, which the loop below skips; otherwise it would
  // abort the chosen connection too. It also has to come before the aborts, so that OnTransaction
  // already ignores their reports.
  chosen_ = std::move(*best);
  for (const Candidate& each : candidates_)
    if (each.peer) end(*each.peer);
  candidates_.clear();
  UlmexLog(3, "CTAJob_Open::SetHostID().%llu,%s:%u", (unsigned long long)number(),
           clibMultiByteToUtf8(chosen_.host.name).c_str(), chosen_.host.port);
  if (connectOnly_) return void(CompleteOK());
  takeKeyTypeOfHost();
  OnChosen();
}

// Set before anything is sent to the host: the touch names the key type.
void CTAJob_Open::takeKeyTypeOfHost() {
  constexpr std::uint8_t kAnyKeyType = 5;
  if (chosen_.host.pkiType == kAnyKeyType) return;
  // Changes a copy and hands it back whole, so the rest of the identity stays as it was.
  CTAIdentity identity = *ownClient()->identity();
  identity.idealPkiType = chosen_.host.pkiType;
  ownClient()->setIdentity(std::move(identity));
}

JobError CTAJob_Open::failure() const {
  // With one host its own error says more than a general text. With several, none of their errors
  // speaks for all.
  if (candidates_.size() == 1 && candidates_.front().error) return *candidates_.front().error;
  // (NE): the only host gave no error of its own; (NIL): none could be used.
  const bool isSilent = candidates_.size() == 1 && !candidates_.front().isFinished();
  const std::string text = cluster_->hosts.size() >= 2 ? "网络故障,查找最快主站失败" : "网络故障,连接主站失败";
  return engineError(kNoHostFound, text + (isSilent ? "(NE)" : "(NIL)"));
}

bool CTAJob_Open::TakeConnection() {
  const std::shared_ptr<CTAClient> client = ownClient();
  // If the connection broke before the client owned it, the client was never told, so check here.
  if (chosen_.peer->GetState() != SkepState::connected) return Fail(kNotConnected, "连接未建立"), false;
  client->Connected(chosen_.peer, chosen_.host);
  // Both are cleared before completing: OnEnd would otherwise abort the connection that the client
  // has just taken over and report the attempt as failed.
  isConnecting_ = false;
  chosen_.peer = nullptr;
  return CompleteOK();
}

void CTAJob_Open::OnEnd() {
  isChoosing_ = false;
  // No pointer is empty here, because `choose` clears the list right after moving one out.
  for (const Candidate& each : candidates_) end(*each.peer);
  candidates_.clear();
  // Still set only when the connection wasn't handed over, such as after a failure past the
  // choice.
  if (chosen_.peer) end(*chosen_.peer);
  chosen_.peer = nullptr;
  // Frees the claim from BuildRequest, without which BeginConnecting could refuse later attempts.
  if (isConnecting_) ownClient()->ConnectingFailed();
  isConnecting_ = false;
}
