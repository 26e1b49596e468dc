#include "tradecentre/sitechoice/centre_connect.h"

#include <algorithm>

#include "crypto/secure_random.h"
#include "foundation/text/gbk.h"

using namespace tradecentre;

namespace {

constexpr std::int32_t kGoOn = 1;
constexpr std::int32_t kUsualCounterDelay = 100, kNoChannel = 10018;

Result lineError(const SkepReport& report) {
  const auto kind = std::int32_t(report.result), code = std::int32_t(report.error.code);
  const std::string text = "通讯错误或者客户机错误(" + std::to_string(kind) + ':' + std::to_string(code) + ")。";
  return {kind, code, clibUtf8ToMultiByte(text).c_str()};
}

std::uint32_t millisecondsSince(std::chrono::steady_clock::time_point start) {
  return std::uint32_t((std::chrono::steady_clock::now() - start) / std::chrono::milliseconds(1));
}

Packet packetOf(const SkepReport& report) {
  return {Cookie(report.transaction->value), report.transaction->command, report.answer->answerCode,
          report.answer->packet};
}

std::string nameForLog(const ServerRecord& server) {
  return clibMultiByteToUtf8(server.name) + '(' + server.address + ',' + std::to_string(server.port) + ')';
}

}  // namespace

CTcDirectJob::CTcDirectJob(const std::shared_ptr<CTcDirectClient>& client, CTcJob::Type type)
    : CSkepJob(client->GetCliModel(), std::uint32_t(type), skep_job::waitable), work(type), client_(*client) {
  AttachCallers(client, nullptr);
  work.connectsItself = type == CTcJob::Type::connect || type == CTcJob::Type::login || type == CTcJob::Type::reconnect;
  work.serial = client->centre.model().NextJobSerial();
}

// --- the way of a job ---

void CTcDirectJob::Run() {
  const bool isCall = work.type() >= CTcJob::Type::rawCall;
  if (isCall && mayReconnect && !isAttached_)
    client_.model().CheckReconnect(std::static_pointer_cast<CTcDirectClient>(GetClient()), ReconnectKind::beforeCall,
                                   std::chrono::steady_clock::now());
  {
    const auto held = client_.centre.Lock();
    const ClientState before = client_.centre.GetState();
    const bool wasConnecting = before == ClientState::loggingIn || before == ClientState::reconnecting;
    if (!std::exchange(isAttached_, true)) {
      work.Attach(client_.centre);
      line_ = client_.centre.GetTcPeer();
    }
    work.Run();
    if (work.type() == CTcJob::Type::logout) ++client_.generation;
    if (work.connectsItself && !wasConnecting && client_.centre.GetState() != before)
      generation_ = ++client_.generation;
  }
  PostCommand(kGoOn);
}

void CTcDirectJob::OnCommand(std::int32_t, bool shuttingDown) {
  if (IsCompleted() || shuttingDown) return;
  auto held = client_.centre.Lock();
  if (!work.TakeWishToConnect()) return goOn();
  held.unlock();
  ConnectPeers();
}

void CTcDirectJob::goOn() {
  if (work.IsCompleted()) {
    const Result& result = work.GetResult();
    CompleteWithResult(std::uint32_t(result.kind), std::uint32_t(result.code), TClibStr(std::string_view(result.text)));
  } else if (std::shared_ptr<SkepTransaction> request = work.TakeRequest()) {
    outcome_ = Outcome::unknown;
    hasSentPassword_ |= Cookie(request->value) == Cookie::login;
    request->flags |= sendFlags;
    line_->transport().SendTransaction(std::move(request), shared_from_this());
  }
}

void CTcDirectJob::OnTransaction(CSkepPeer& peer, SkepReport& report) {
  if (IsCompleted()) return;
  const auto held = client_.centre.Lock();
  const auto cookie = Cookie(report.transaction->value);
  if (cookie == Cookie::connect || cookie == Cookie::load) {
    const auto tried = std::ranges::find(connections_, &peer, [](const Connection& each) { return each.peer.get(); });
    if (tried == connections_.end()) return;
    if (cookie == Cookie::connect && !report.failed()) return askLoad(*tried);
    takeLoad(*tried, report);
    SelectConnection();
  } else if (report.failed()) {
    work.CompleteWithResult(lineError(report));
  } else if (!peer.DecodeAnswerPacket(*report.answer)) {
    work.CompleteWithResult(resultOf(Failure::cannotUnpack));
  } else {
    takeAnswer(packetOf(report));
  }
  goOn();
}

void CTcDirectJob::takeAnswer(const Packet& answer) {
  work.OnAnswerArrived(answer);
  if (!work.IsCompleted()) {
    if (answer.cookie == Cookie::serverInformation && line_->server().asksForAddress)
      client_.model().LookUpInternetAddress(line_->transport(), line_->server().addressServer);
  } else if (const Result& result = work.GetResult(); result.isBrokersAnswer()) {
    outcome_ = Outcome::answered;
    // The verdict of a combined login is read only after the dictionaries have come.
    isPasswordRefused_ =
        result.failed() && (answer.cookie == Cookie::login ||
                            (result.kind == Result::refusedByRecord && answer.cookie < Cookie::sessionInfo));
  }
}

void CTcDirectJob::countReconnect(bool hasFailed) {
  // A job that was refused for the client's state made no attempt.
  if (hasFailed && generation_ && !isOvertaken()) {
    ++client_.failures;
    client_.passwordTries = isPasswordRefused_ ? 0 : client_.passwordTries - hasSentPassword_;
  }
  failures_ = client_.failures;
}

void CTcDirectJob::DeliverResult() {
  const SkepJobResult result = GetResult();
  const bool isReconnect = work.type() == CTcJob::Type::reconnect, isGood = result.kind == skep_job::success;
  {
    const auto held = client_.centre.Lock();
    closeConnections();
    if (work.type() == CTcJob::Type::heartbeat && line_) line_->transport().EndHeartbeat();
    work.CompleteWithResult({std::int32_t(result.kind), std::int32_t(result.code), result.message.c_str()});
    if (isOvertaken()) work.connectsItself = false;  // another job controls the client's state by now
    work.OnJobAnswer();
    line_ = nullptr;
    if (isReconnect) countReconnect(!isGood);
    if (isGood && (isReconnect || work.type() == CTcJob::Type::login)) {
      client_.failures = 0;
      client_.passwordTries = CTcDirectClient::kPasswordTries;
    }
    if (isReconnect && isGood) client_.centre.Tell({Event::reconnected, {failures_}});
    if (isReconnect && !isGood)
      client_.centre.Tell(
          {Event::reconnectFailed, {failures_, client_.passwordTries <= 0 || client_.model().isExhausted(failures_)}});
  }
  if (isReconnect) client_.model().OnReconnectEnded(std::static_pointer_cast<CTcDirectJob>(shared_from_this()));
  CSkepJob::DeliverResult();
}

// --- connecting ---

void CTcDirectJob::ConnectPeers() {
  CTcDirectModel& model = client_.model();
  work.ReportProgress("正在连接主站...");
  auto held = client_.centre.Lock();
  const ServerGroup group =
      model.centre.GetGroupServers(&client_.centre, client_.centre.identity().serverGroup).value_or(ServerGroup());
  if (!group.servers.empty()) logOptions(group);
  held.unlock();
  const std::vector<ServerRecord> servers = group.servers.empty() ? group.servers : serversToTry(group);
  held.lock();

  if (servers.empty())
    work.CompleteWithResult(resultOf(group.servers.empty() ? Failure::noGroup : Failure::noConnection));
  if (work.IsCompleted()) return goOn();
  for (const ServerRecord& server : servers)
    connections_.push_back({server, model.CreatePeer(), std::chrono::steady_clock::now()});
  // A model that has stopped reports the failure at once, which may empty the list.
  for (const Connection& each : std::vector(connections_)) {
    const ServerRecord& server = each.server;
    const auto patience = each.peer->GetPeerOptions().balanceTimeout;
    if (servers.size() > 1 && patience.count() > 0) each.peer->SetConnectTimeout(patience);
    each.peer->SetPeerNumber(client_.GetClientNumber());
    each.peer->ConnectEx({server.name, server.address, server.port, server.tunnelMode, group.peerOptions,
                          client_.centre.GetChannelText(), client_.centre.channelFlags},
                         std::uint32_t(Cookie::connect), shared_from_this());
  }
}

void CTcDirectJob::logOptions(const ServerGroup& group) const {
  const CTcCliModel& model = client_.centre.model();
  model.Log("Connect to peers, DeviceMode=" + std::to_string(group.peerOptions.deviceMode) +
            ",DeviceType=" + std::to_string(client_.centre.channelFlags.deviceType) + "\r\n");
  model.Log("Global's TCPTunnelMode=" + std::to_string(model.globalTunnelMode) + "\r\n");
  model.Log("Group's TCPTunnelMode=" + std::to_string(group.tunnelMode) + "\r\n");
}

std::vector<ServerRecord> CTcDirectJob::serversToTry(const ServerGroup& group) {
  const CTcDirectModel::Rules& rules = client_.model().rules;
  const bool searches = work.type() == CTcJob::Type::login       ? group.searchesFastest
                        : work.type() == CTcJob::Type::reconnect ? rules.nextServer == rules.fastest
                                                                 : true;
  if (!searches) {
    const ServerRecord& server = group.servers[nextPosition(group)];
    work.ReportProgress("正在连接主站(" + clibMultiByteToUtf8(server.name) + ")...");
    return {server};
  }
  if (!rules.usesSiteFinder) {
    work.ReportProgress("正在按高速模式查找最快主站...");
    client_.centre.model().Log("开始以查找最快主站方式发起连接....\r\n");
    return group.servers;
  }
  work.ReportProgress("正在按多线程方式查找最快主站...");
  client_.centre.model().Log("开始多线程查找最快主站...\r\n");
  CTcSiteFinder finder(branchToAsk());
  finder.deadline = net::deadlineIn(std::chrono::seconds(15));
  const std::optional<ServerRecord> fastest = findFastest(finder, client_.centre.model(), group.servers);
  return fastest ? std::vector{*fastest} : std::vector<ServerRecord>();
}

// A reconnect stays with its server until that has failed.
std::size_t CTcDirectJob::nextPosition(const ServerGroup& group) {
  const auto held = client_.centre.Lock();
  const CTcDirectModel::Rules& rules = client_.model().rules;
  const std::size_t count = group.servers.size();
  std::size_t position = group.defaultPosition().value_or(0);
  if (work.type() != CTcJob::Type::reconnect) return position;
  if (client_.lastServer && *client_.lastServer < count) position = *client_.lastServer;
  if (count > 1 && client_.failures > 0 && rules.nextServer != rules.same)
    position += 1 + (rules.nextServer == rules.random ? crypto::secureRandomBelow(std::uint32_t(count - 1)) : 0);
  return client_.lastServer.emplace(position % count);
}

std::optional<std::uint16_t> CTcDirectJob::branchToAsk() const {
  const auto held = client_.centre.Lock();
  return client_.model().rules.asksBranchLoad ? std::optional(client_.centre.GetEntryPointId()) : std::nullopt;
}

void CTcDirectJob::askLoad(Connection& connection) {
  const std::optional<std::uint16_t> branch = branchToAsk();
  connection.peer->SetUserValue(millisecondsSince(connection.start));
  work.ReportProgress(branch ? "获取营业部负载" : "获取主站负载");
  const std::string query = loadQuery(branch, connection.server.tunnelMode, false);
  connection.peer->SendTransaction(
      CTcPeer(connection.peer).NewTransaction({Cookie::load, branch ? code::entryPointLoad : code::load, {}, query}),
      shared_from_this());
}

void CTcDirectJob::takeLoad(Connection& connection, SkepReport& report) {
  connection.took = millisecondsSince(connection.start);
  if (report.failed()) return void(connection.result = lineError(report));
  connection.result = resultOf(Failure::cannotUnpack);
  if (!connection.peer->DecodeAnswerPacket(*report.answer)) return;
  const Packet answer = packetOf(report);
  if (const auto refusal = refusalOf(answer, client_.centre)) return void(connection.result = *refusal);
  std::optional<CentreLoad> load = readLoad(answer.body, answer.code == code::entryPointLoad);
  if (!load) return;
  if (load->isRefusing) return void(connection.result = resultOf(Failure::refusedBySite));

  load->delay = load->delay.value_or(kUsualCounterDelay);
  connection.result = {.text = clibUtf8ToMultiByte("服务器连接正常。").c_str()};
  connection.score = net::hostScore(
      {connection.server.weights, load->load, load->capacity, *connection.took + std::uint32_t(*load->delay)},
      net::HostFormula::byLoad);
  connection.load = std::move(load);
}

// --- choosing ---

bool CTcDirectJob::isTimeToSelect() const {
  const CTcDirectModel::Rules& rules = client_.model().rules;
  if (std::ranges::all_of(connections_, [](const Connection& each) { return each.took.has_value(); })) return true;
  const auto usable =
      std::size_t(std::ranges::count_if(connections_, [](const Connection& each) { return each.load.has_value(); }));
  if (usable == 0 || rules.firstWins) return usable > 0;
  const std::size_t all = connections_.size();
  const std::size_t enough =
      std::min(all, std::max<std::size_t>(rules.answersWanted ? rules.answersWanted : all / 2, 3));
  if (rules.choiceTime.count() == 0) return usable >= enough;
  return usable > enough || millisecondsSince(connections_.front().start) >= rules.choiceTime.count();
}

void CTcDirectJob::SelectConnection() {
  if (!isTimeToSelect()) return;
  Connection* best = nullptr;
  for (Connection& each : connections_)
    if (each.load && (!best || each.score < best->score)) best = &each;
  logSelection(best);
  if (best)
    bind(*best);
  else
    work.CompleteWithResult(connections_.size() == 1 ? connections_.front().result : resultOf(Failure::noConnection));
  closeConnections();
}

void CTcDirectJob::logSelection(const Connection* best) const {
  const auto stateOf = [](const Result& result) {
    return std::to_string(result.kind) + ',' + std::to_string(result.code) + ',' + clibMultiByteToUtf8(result.text);
  };
  const CTcCliModel& model = client_.centre.model();
  if (const Connection& only = connections_.front(); connections_.size() == 1) {
    return model.Log(best ? "连接主站\r\n已经成功连接到主站[" + nameForLog(only.server) + "]。\r\n\r\n"
                          : "连接主站\r\n连接主站[" + nameForLog(only.server) +
                                "]失败,错误状态=" + stateOf(only.result) + "!\r\n\r\n");
  }
  std::string report = "连接主站\r\n" + (best ? "已经成功连接到" + nameForLog(best->server) : "无法找到可用站点") +
                       "\r\n ID METRIC DELAY STAT WEIGHTS IDELAY   CUR   MAX LOADER EXCEPT SITE RESULT\r\n";
  for (const Connection& each : connections_) {
    const CentreLoad load = each.load.value_or(CentreLoad());
    const std::uint32_t weights = each.server.weights, unanswered = 99999;
    const bool isRefusing =
        each.result.kind == Result::clientError && each.result.code == resultOf(Failure::refusedBySite).code;
    report += TClibStr(STRPLH(), "%3d %6u %5u %4s %3u/%-3u %6u %5u %5u %6d %6s ", each.server.siteId,
                       each.took ? each.score : unanswered, each.took.value_or(unanswered), each.load ? "OK" : "--",
                       weights & 0xFF, weights >> 16 & 0xFF, weights >> 8 & 0xFF, load.load, load.capacity,
                       load.delay.value_or(0), isRefusing ? "YES" : "NO")
                  .view();
    report += nameForLog(each.server) + ' ' + stateOf(each.result) + "\r\n";
  }
  model.Log(report);
}

void CTcDirectJob::bind(Connection& best) {
  if (isOvertaken()) return work.CompleteWithResult(resultOf(Failure::dirty));
  chosenSite_ = best.server.siteId;
  if (work.type() == CTcJob::Type::connect) return work.CompleteOK();
  const CentreLoad& load = *best.load;
  const std::uint32_t mode = best.server.tunnelMode;
  const bool fits = mode == kAsTheServerSays ? load.channelMode == kOwnCipher || load.channelMode == kSecureChannel
                                             : mode == load.channelMode;
  if (!fits) return work.CompleteWithResult(resultOf(Failure::wrongChannel));
  // Secure channels aren't implemented, so nothing is sent to a server that requires one.
  if (load.channelMode == kSecureChannel)
    return work.CompleteWithResult({Result::clientError, kNoChannel, std::string(kSslNotSupported)});

  line_ = std::make_shared<CTcPeer>(best.peer);
  line_->SetChannelFlags(load.hasSessionCipher);
  line_->SetSiteText(load.text);
  client_.AttachPeer(std::move(best.peer));
  CTcClient& centre = client_.centre;
  centre.AttachPeer(line_);
  centre.SetQos(
      {std::uint32_t(chosenSite_), *best.took, std::uint32_t(*load.delay), load.load, load.capacity, best.score});
  centre.SetLongConnection(load.isLongConnection);
  work.OnConnected();
}

void CTcDirectJob::closeConnections() {
  for (const Connection& each : std::exchange(connections_, {}))
    if (each.peer) each.peer->Abort(skepError(skep_error::closedByUser));
}
