#include "tradecentre/sitechoice/direct_model.h"

#include "foundation/config/keys.h"
#include "tradecentre/sitechoice/centre_connect.h"

using namespace tradecentre;

namespace {

// A connection that frames its packets itself (peer.h).
class FramingPeer final : public CSkepPeer {
 public:
  bool EncodeRequestPacket(SkepTransaction& transaction) override {
    std::string& packet = transaction.request.packet;
    const std::uint8_t extension = std::uint8_t(packet[5]), cipher = std::uint8_t(packet[0]) >> 5;
    const std::size_t bodyAt = kRequestHeaderSize + extension, plain = packet.size() - bodyAt;
    const auto coding = EncodeBody(packet, bodyAt, transaction.flags, cipher, UINT16_MAX);
    if (!coding) return false;
    packet.replace(0, kRequestHeaderSize,
                   requestHeader(transaction.serial, transaction.command, extension, *coding,
                                 std::uint16_t(packet.size() - bodyAt), std::uint16_t(plain)));
    return true;
  }

  // Leaves the plain body alone in the packet.
  bool DecodeAnswerPacket(SkepMsg& answer) override {
    constexpr std::size_t kLongestFilled = UINT16_MAX + 48;
    const AnswerHeader header = AnswerHeader::of(answer.packet);
    answer.packet.erase(0, AnswerHeader::kSize);
    if (!answer.packet.empty() && !DecodeBody(answer.packet, 0, header.coding, kLongestFilled)) return false;
    if (answer.packet.size() < header.plainLength) return false;
    answer.packet.resize(header.plainLength);
    return true;
  }

  std::size_t MeasurePacket(std::string_view received) const override {
    return AnswerHeader::kSize + AnswerHeader::of(received).sentLength;
  }

  std::optional<SkepRoute> RouteAnswerPacket(std::string_view packet) const override {
    const AnswerHeader header = AnswerHeader::of(packet);
    return SkepRoute{.serial = header.serial, .answerCode = header.code};
  }

  void OnTransaction(CSkepPeer&, SkepReport& report) override {
    if (const auto client = GetClientRef()) static_cast<CTcDirectClient&>(*client).OnPeerEvent(*this, report);
  }
};

}  // namespace

// --- a client ---

CTcDirectClient::CTcDirectClient(const std::shared_ptr<CTcDirectModel>& model, std::uint32_t number,
                                 std::uint32_t options)
    : CSkepClient(model, number), centre(model->centre, options) {}

CTcDirectModel& CTcDirectClient::model() const { return static_cast<CTcDirectModel&>(*GetCliModel()); }

ClientState CTcDirectClient::state() const {
  const auto held = centre.Lock();
  return centre.GetState();
}

bool CTcDirectClient::mayLogInAgain() const {
  const ClientState state = centre.GetState();
  return passwordTries > 0 &&
         (state == ClientState::broken || state == ClientState::closed || state == ClientState::reconnectFailed);
}

bool CTcDirectClient::CanReconnect(ReconnectKind kind, Time now) {
  const auto held = centre.Lock();
  const CTcDirectModel::Rules& rules = model().rules;
  const ClientState state = centre.GetState();
  const bool isBroken = mayLogInAgain();
  switch (kind) {
    case ReconnectKind::afterLoss: return isBroken && rules.afterLoss;
    case ReconnectKind::byTimer:
      return isBroken && state != ClientState::closed && now >= lastReconnect_ + rules.interval &&
             !model().isExhausted(failures);
    case ReconnectKind::beforeCall:
      return rules.beforeCall && (isBroken || (rules.asksOwner && state == ClientState::reconnecting));
    case ReconnectKind::byUser: return isBroken;
    default: return isBroken && requests_.exchange(0) != 0;
  }
}

bool CTcDirectClient::TryReconnect(ReconnectKind kind, Time now) {
  const auto held = centre.Lock();
  if (!CanReconnect(kind, now)) return false;
  StampReconnect(now);
  CreateReloginJob(kind);
  return true;
}

void CTcDirectClient::StampReconnect(Time now) {
  const auto held = centre.Lock();
  requests_ = 0;
  lastReconnect_ = now;
}

void CTcDirectClient::CreateReloginJob(ReconnectKind kind) {
  const auto held = centre.Lock();
  if (!mayLogInAgain()) return;  // it has logged out while its owner was asked
  centre.Tell({Event::reconnectBegins, {int(kind)}});
  std::make_shared<CTcDirectJob>(self(), CTcJob::Type::reconnect)->Run();
}

void CTcDirectClient::OnHeartBeatTimer(Time now) {
  constexpr std::chrono::minutes kMaskLasts{15};
  const auto held = centre.Lock();
  if (now - lastReseed_ >= kMaskLasts) {
    lastReseed_ = now;
    centre.ReseedSecrets();
  }
  if (!centre.GetTcPeer()) return;
  CSkepPeer& peer = centre.GetTcPeer()->transport();
  const std::chrono::seconds span = centre.model().settings.heartbeatSpan;
  if (now - peer.GetLastReceiveTime() >= 2 * span + std::chrono::seconds(1))
    peer.Abort(skepError(skep_error::silent));
  else if (now - peer.GetLastSendTime() >= span && peer.BeginHeartbeat(now))
    std::make_shared<CTcDirectJob>(self(), CTcJob::Type::heartbeat)->Run();
}

void CTcDirectClient::OnPeerEvent(CSkepPeer& peer, SkepReport& report) {
  auto held = centre.Lock();
  if (!centre.GetTcPeer() || &centre.GetTcPeer()->transport() != &peer) return;
  if (report.transaction->kind == SkepKind::unsolicited && peer.DecodeAnswerPacket(*report.answer))
    centre.OnPush(report.answer->answerCode, report.answer->packet);
  if (report.transaction->kind != SkepKind::closed) return;

  const bool byThisSide = report.error.errorClass == SkepError::skep && report.error.code == skep_error::closedByUser;
  CTcDirectModel::Loss loss{self(), centre.GetState(), byThisSide, report.error};
  centre.Tell({Event::peerClosed, {report.error.errorClass, report.error.code}});
  centre.OnPeerClosed(byThisSide);
  held.unlock();
  model().OnPeerClosed(std::move(loss));
}

// --- the model ---

CTcDirectModel::CTcDirectModel(MachineFacts machine, const std::optional<std::string>& workFolder)
    : CSkepCliModel(static_cast<CSysRSManager&>(*this)),
      centre(*this, std::move(machine), workFolder),
      transportKey_(foundation::Keys().find("TransportKey").value_or("")) {
  settings.heartbeatSpan = std::chrono::seconds(1);
}

void CTcDirectModel::Stop() {
  for (const Client& client : clients()) RemoveClient(client);
  Cleanup();
  const std::lock_guard guard(clientsLock_);
  losses_.clear();
  endedReconnects_.clear();
}

CTcDirectModel::Client CTcDirectModel::CreateClient(std::uint32_t options) {
  const auto self = std::static_pointer_cast<CTcDirectModel>(shared_from_this());
  Client client = std::make_shared<CTcDirectClient>(self, ++lastClientNumber_, options);
  const std::lock_guard guard(clientsLock_);
  return clients_.emplace_back(std::move(client));
}

void CTcDirectModel::RemoveClient(const Client& client) {
  if (!client) return;
  {
    const std::lock_guard guard(clientsLock_);
    std::erase(clients_, client);
  }
  const auto held = client->centre.Lock();
  ++client->generation;
  const auto peer = client->GetPeerRef();
  client->DetachPeer();
  if (peer) peer->Abort(skepError(skep_error::closedByUser));
  client->centre.AttachPeer(nullptr);
  client->centre.SetState(ClientState::loggedOff);
}

std::vector<CTcDirectModel::Client> CTcDirectModel::clients() const {
  const std::lock_guard guard(clientsLock_);
  return clients_;
}

std::shared_ptr<CSkepPeer> CTcDirectModel::CreatePeer() {
  auto peer = std::make_shared<FramingPeer>();
  peer->BindCliModel(shared_from_this());
  if (!transportKey_.empty()) peer->SetType2Key(transportKey_);
  return peer;
}

void CTcDirectModel::LookUpInternetAddress(CSkepPeer& peer, const std::string& server) {
  if (!askAddress) return;
  std::call_once(addressAsked_, [&] { internetAddress_ = askAddress(server); });
  if (internetAddress_) peer.SetInetAddr2(*internetAddress_);
}

// --- reconnecting ---

void CTcDirectModel::OnPeerClosed(Loss loss) {
  if (rules.reconnects && rules.asksOwner && loss.before != ClientState::loggingIn) {
    const std::lock_guard guard(clientsLock_);
    losses_.push_back(loss);
  }
  if (!loss.byThisSide) CheckReconnect(loss.client, ReconnectKind::afterLoss, std::chrono::steady_clock::now());
}

void CTcDirectModel::OnReconnectEnded(std::shared_ptr<CTcDirectJob> job) {
  const std::lock_guard guard(clientsLock_);
  if (rules.reconnects && rules.asksOwner) endedReconnects_.push_back(std::move(job));
}

void CTcDirectModel::CheckReconnect(const Client& client, ReconnectKind kind, Time now) {
  if (!rules.reconnects) return;
  if (!rules.asksOwner) return void(client->TryReconnect(kind, now));
  if (!client->CanReconnect(kind, now)) return;
  client->RequestReconnect();
  if (kind != ReconnectKind::byTimer) ProcessReconnects(client, now);
}

void CTcDirectModel::OnTimerTick(Time now) {
  constexpr std::chrono::seconds kCheckSpan{5};
  if (!rules.reconnects) return;
  if (rules.byTimer && now >= nextCheck_.load()) {
    nextCheck_ = now + kCheckSpan;
    for (const Client& client : clients()) CheckReconnect(client, ReconnectKind::byTimer, now);
  }
  if (rules.asksOwner) ProcessReconnects(nullptr, now);
}

// If another pass is running, this one is skipped until the next tick.
void CTcDirectModel::ProcessReconnects(const Client& one, Time now) {
  if (isProcessing_.exchange(true)) return;
  const auto taken = [this](auto& list) {
    const std::lock_guard guard(clientsLock_);
    return std::exchange(list, {});
  };
  const auto stops = [this](const Loss& loss) {
    return owner.mayReconnect && owner.mayReconnect(*loss.client) && owner.stopsAt && owner.stopsAt(loss);
  };
  if (std::ranges::none_of(taken(losses_), stops)) {
    startDueReconnects(one, now);
    for (const std::shared_ptr<CTcDirectJob>& job : taken(endedReconnects_))
      if (owner.ended) owner.ended(*job, job->failures() != 0, isExhausted(job->failures()));
  }
  isProcessing_ = false;
}

void CTcDirectModel::startDueReconnects(const Client& one, Time now) {
  const ReconnectKind kind = one ? ReconnectKind::forOne : ReconnectKind::forAll;
  std::vector<Client> due;
  for (const Client& client : clients()) {
    const bool isAllowed = owner.mayReconnect && owner.mayReconnect(*client);
    if (isAllowed && !client->CanReconnect(kind, now)) continue;
    client->StampReconnect(now);
    if (isAllowed) due.push_back(client);
  }
  if (!due.empty() && owner.dropFromDue) owner.dropFromDue(due);
  std::erase_if(due, [this](const Client& client) { return owner.skips && owner.skips(*client); });
  for (const Client& client : due) client->CreateReloginJob(kind);

  const bool oneIsUnderWay = one && one->state() == ClientState::reconnecting;
  if ((!due.empty() || oneIsUnderWay) && owner.started && owner.started(bool(one)) && owner.goOn) owner.goOn(bool(one));
}
