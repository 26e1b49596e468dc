#include "tradecentre/peer.h"

#include "foundation/bytes/byte_writer.h"
#include "tradecentre/client.h"
#include "tradecentre/client_model.h"

using namespace tradecentre;

namespace {

std::optional<Result> checkServerKey(CTcClient& client, const ServerInformation& server) {
  if (!client.model().settings.checksServerKey) return std::nullopt;
  if (!server.keySignature) return resultOf(Failure::noSignature);
  if (client.model().VerifyWithSiteRootCert(client.identity().qsid, server.shortName, server.host.serverKey,
                                            *server.keySignature))
    return std::nullopt;
  return resultOf(Failure::badSignature);
}

}  // namespace

std::shared_ptr<SkepTransaction> CTcPeer::NewTransaction(const Request& request) const {
  constexpr std::uint8_t kHeaderKind = 14, kSessionCipher = 1 << 5;
  std::shared_ptr<SkepTransaction> transaction = transport_->AllocRequest(std::uint32_t(request.cookie));
  foundation::ByteWriter out;
  out.u8(kHeaderKind | (request.isEnciphered && transport_->HasSessionKey() ? kSessionCipher : 0));
  out.u32(transaction->serial);
  out.u8(std::uint8_t(request.extension.size()));
  out.zeros(4);
  out.u16(request.code);
  out.append(request.extension);
  out.append(request.body);
  transaction->command = request.code;
  transaction->request.packet = out.take();
  return transaction;
}

void CTcPeer::LoadServerInfoCache(CTcClient& client) {
  const SkepTarget target = transport_->GetTarget();
  server_ = {};
  server_.host = HostMemory::load(client.model().OpenHostCache(target.host, target.port));
  transport_->SetSessionParams({});
  transport_->SetPeerKeyBlocks(std::nullopt);
  transport_->SetServerPublicKey(server_.host.serverKey);
}

std::optional<Result> CTcPeer::OnAnswerData(CTcClient& client, std::string_view body) {
  std::optional<ServerInformation> server = readServerInformation(body, server_.host);
  if (!server) return resultOf(Failure::badItems);
  if (auto refusal = checkServerKey(client, *server)) return refusal;
  server_ = std::move(*server);

  const SkepTarget target = transport_->GetTarget();
  {
    CTcCacheStorage file = client.model().OpenHostCache(target.host, target.port);
    server_.host.store(file);
  }
  if (!server_.patchArchive.empty())
    client.model().KeepPatchArchive(target.host, target.port, std::exchange(server_.patchArchive, {}));

  transport_->SetInetAddr(server_.internetAddress);
  transport_->SetSessionParams(server_.session);
  transport_->SetServerPublicKey(server_.host.serverKey);

  const HostMemory& host = server_.host;
  client.TakeServerInformation(server_);
  client.Tell({Event::serverNotice, {(server_.options & ServerInformation::noticeFlag) != 0}, {server_.notice}});
  client.Tell({Event::hostTexts, {host.value1, host.value2}, {host.texts.begin(), host.texts.end()}});
  return std::nullopt;
}
