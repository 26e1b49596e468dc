#include "access/client/peer.h"

#include "access/client/cluster_client.h"
#include "access/connect/heartbeat.h"
#include "access/engine/access_engine.h"
#include "access/engine/request_log.h"

using namespace vyr::ulmex;

std::shared_ptr<CTAClient> CTAPeer::currentClient() const {
  auto client = std::static_pointer_cast<CTAClient>(GetClientRef());
  return client && client->GetPeerRef().get() == this ? client : nullptr;
}

// --- packets ---

// Nothing when a cipher is wanted and there is no key for one.
std::optional<std::uint8_t> CTAPeer::chooseCipher(std::uint8_t level) const {
  constexpr std::uint8_t kPlain = 0, kSessionKey = 1, kTransportKey = 2;
  if (level == 0) return kPlain;
  if (level >= 2 && HasSessionKey()) return kSessionKey;
  if (HasType2Key()) return kTransportKey;
  return std::nullopt;
}

std::shared_ptr<SkepTransaction> CTAPeer::AllocTransaction(const Request& request) {
  constexpr std::size_t kLongestOption = 0xFF;
  const std::optional<std::uint8_t> cipher = chooseCipher(request.cipherLevel);
  if (!cipher || request.option.size() > kLongestOption || request.body.size() > kLargestBody) return nullptr;
  std::shared_ptr<SkepTransaction> transaction = AllocRequest(0);
  transaction->command = request.command;
  transaction->flags = request.flags;
  std::string& packet = transaction->request.packet;
  packet = family_.BuildReqHeader(transaction->serial, request.command, request.option.size(), *cipher);
  packet.reserve(packet.size() + request.option.size() + request.body.size());
  packet.append(request.option).append(request.body);
  return transaction;
}

bool CTAPeer::EncodeRequestPacket(SkepTransaction& transaction) {
  // Jobs write their HTTP messages themselves.
  if (family_.family() == HeaderFamily::http) return unansweredPosts_.insert(transaction.serial), true;
  std::string& packet = transaction.request.packet;
  const PacketHeader header = family_.ParseReqHeader(packet);
  const std::size_t rawLength = packet.size() - header.bodyAt();
  const auto coding = EncodeBody(packet, header.bodyAt(), transaction.flags, header.coding.cipher, kLargestBody);
  return coding && family_.UpdateReqHeader(packet, *coding, rawLength);
}

bool CTAPeer::KeepsItsCipher(const SkepTransaction& request, const SkepMsg& answer) {
  constexpr std::uint8_t kSessionKey = 1;
  const std::optional<PacketHeader> header = family_.ParseAnsHeader(answer.packet);
  if (!header || family_.ParseReqHeader(request.request.packet).coding.cipher != kSessionKey) return true;
  const SkepTarget server = GetTarget();
  return std::static_pointer_cast<CTAEngine>(GetCliModel())
      ->KeepsItsCipher({server.host + ':' + std::to_string(server.port), std::to_string(cluster_)},
                       header->coding.cipher == kSessionKey);
}

bool CTAPeer::DecodeAnswerPacket(SkepMsg& answer) {
  const std::optional<PacketHeader> header = family_.ParseAnsHeader(answer.packet);
  if (!header) return false;
  // An empty body is neither packed nor enciphered, whatever its header says.
  const bool isEmpty = answer.packet.size() == header->bodyAt() && header->rawLength == 0;
  if (family_.family() != HeaderFamily::http && !isEmpty) {
    constexpr std::size_t kLongestFilling = 48;  // of the last block of a cipher
    if (!DecodeBody(answer.packet, header->bodyAt(), header->coding, kLargestBody + kLongestFilling)) return false;
    const std::size_t decoded = answer.packet.size() - header->bodyAt();
    const bool filled = header->coding.cipher >= 2 && header->coding.compression == 0;
    if (decoded < header->rawLength || decoded > header->rawLength + (filled ? kLongestFilling : 0)) return false;
    answer.packet.resize(header->bodyAt() + header->rawLength);
  }
  answer.bodyLength = header->rawLength;
  return true;
}

std::optional<SkepRoute> CTAPeer::RouteAnswerPacket(std::string_view packet) const {
  const std::optional<PacketHeader> header = family_.ParseAnsHeader(packet);
  if (!header) return std::nullopt;
  // A plain-text HTTP answer has no serial. It is matched to a request only when exactly one is unanswered.
  const std::uint32_t serial =
      header->serial == 0 && unansweredPosts_.size() == 1 ? *unansweredPosts_.begin() : header->serial;
  unansweredPosts_.erase(serial);
  return SkepRoute{
      .serial = serial, .answerCode = header->command, .answerKind = header->type, .percent = header->mark};
}

// --- events ---

void CTAPeer::OnTransaction(CSkepPeer&, SkepReport& report) {
  const std::shared_ptr<CTAClient> client = currentClient();
  if (!client) return;  // the connection belongs to no client at the moment
  const std::shared_ptr<CTAEngine> engine = client->engine();
  if (report.transaction->kind == SkepKind::unsolicited)
    engine->NewPushingJob(client, *report.answer)->TakeEvent(*this, report);
  else if (report.transaction->kind == SkepKind::closed)
    engine->NewClosedJob(client)->TakeEvent(*this, report);
}

void CTAPeer::OnHeartBeatTimer(Time now) {
  CSkepPeer::OnHeartBeatTimer(now);
  const std::shared_ptr<CTAClient> client = currentClient();
  const HeartbeatSettings& settings = std::static_pointer_cast<CTAEngine>(GetCliModel())->engineSettings().heartbeat;
  const HeartbeatNeeds needs = heartbeatNeeds(settings, now - GetLastHeartbeat(), now - GetLastSendTime(),
                                              now - GetLastReceiveTime(), GetQueuedCount() > 0);
  if (needs.heartbeat && client && BeginHeartbeat(now)) sendHeartbeat(client);
  if (!needs.isDead) return;
  UlmexLog(2, "杀僵尸: %s", GetEndpointText().c_str());
  Abort(skepError(skep_error::silent));
}

void CTAPeer::sendHeartbeat(const std::shared_ptr<CTAClient>& client) {
  const std::shared_ptr<CTAEngine> engine = client->engine();
  const auto job = std::make_shared<CTAJob_HeartBeat>(std::static_pointer_cast<CTAPeer>(shared_from_this()));
  job->DelayConstruct(engine, client, 0, skep_job::owned, 0);
  job->Execute();
}
