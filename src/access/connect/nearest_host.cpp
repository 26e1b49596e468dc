/*
 * Fills the site finder with the hosts of a client's cluster and asks each for its load over a
 * connection of its own. The client serves as a source of settings, packet format, request and
 * parser; it isn't connected. Preparing must come first, since probing uses the client stored
 * there.
 */
#include "access/connect/nearest_host.h"

#include "access/engine/access_engine.h"
#include "foundation/bytes/compressed.h"

void CTAHostFinder::PrepareForClient(std::shared_ptr<CTAClient> client) {
  constexpr int kTcpSite = 2;
  client_ = std::move(client);
  proxies = client_->engine()->GetPeerOptions().proxies;
  // Without a limit in the settings the finder keeps its own findTimeout.
  if (const auto limit = client_->engine()->engineSettings().balance.timeLimit; limit.count() > 0) findTimeout = limit;
  deadline = net::deadlineIn(std::chrono::seconds(15));
  const auto cluster = client_->GetCluster();
  if (!cluster) return;
  for (const CTAHost& host : cluster->hosts) {
    if (cluster->siteFilter && !cluster->siteFilter(host)) continue;
    // An ID is kept only for a host that was taken, so that positions in hostIds_ match the
    // finder's sites. If of hosts 7, 8 and 9 the second is left out, site 1 is host 9.
    if (AddSite(host.address, host.port, host.weightFactor, kTcpSite)) hostIds_.push_back(host.id);
  }
}

// 0 when a whole packet has come.
std::uint32_t CTAHostFinder::RecvProbe(SiteProbe& probe, std::string& packet) const {
  constexpr std::size_t kLongestProbeAnswer = 16'383;
  for (;;) {
    // Asked anew in each round, as the length depends on what has come so far: the packet starts
    // empty, and the target may grow once the header is there.
    const std::size_t length = client_->family().GetPacketLength(packet);
    if (length == 0 || length > kLongestProbeAnswer) return direct_error::answerTooLong;
    // Bytes beyond the packet are cut off, so that they aren't taken for part of the body.
    if (packet.size() >= length) return packet.resize(length), 0;
    if (const auto error = probe.connection.receive(packet, length, probe.receiveTimeout, probe.deadline)) return error;
  }
}

bool CTAHostFinder::ProbeSite(SiteProbe& probe, SiteResult& result) {
  constexpr std::uint32_t kNoSuchProtocol = 21000;
  constexpr std::uint8_t kZlibBody = 3;
  const auto fail = [&](std::uint32_t error, std::string text) {
    result.error = error;
    result.status = std::move(text);
    return false;
  };
  const CTAFamily& family = client_->family();
  const auto query = client_->ProbeRequestBuilder(probe.localAddress, probe.localHardwareAddress);
  // Without a request there is no way to measure this host, so the probe fails before anything is
  // sent.
  if (!query) return fail(kNoSuchProtocol, "协议不支持");
  std::string request = family.BuildReqHeader(0, query->command, 0, 0) + query->body, packet;
  // Completes the header with the size of the body, so it must run after both are joined and
  // before sending.
  family.UpdateReqHeader(request, {}, query->body.size());
  if (const auto error = probe.connection.send(request, probe.deadline))
    return fail(error, "查找最快主站发送失败," + std::to_string(error));
  if (const auto error = RecvProbe(probe, packet)) return fail(error, "查找最快主站接收失败," + std::to_string(error));

  const auto header = family.ParseAnsHeader(packet);
  std::optional<std::string> body;
  // A probe has no session key, so an encrypted answer can't be read. It leaves `body` empty and
  // fails below, as do a compression other than 0 or 3 and data that can't be uncompressed.
  if (header && header->coding.cipher == 0) {
    const std::string_view sent = family.GetAnswerParts(packet).body;
    if (header->coding.compression == 0) body = sent;
    if (header->coding.compression == kZlibBody) body = foundation::uncompressed(sent, header->rawLength);
  }
  if (!body) return fail(direct_error::answerTooLong, "解包失败");
  // Another command is a refusal, whose text would be read as numbers.
  return (header->command == query->command && client_->ProbeAnswerParser(*body, result)) ||
         fail(kNoSuchProtocol, "协议不支持");
}
