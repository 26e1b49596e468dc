#include "tradecentre/peer.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "tradecentre/client.h"
#include "tradecentre/client_model.h"

using namespace tradecentre;

namespace {

std::optional<Result> checkServerKey(CTcClient& client, const ServerInformation& server) {
  if (!client.model().ChecksServerKey(client.identity().qsid)) return std::nullopt;
  if (!server.keySignature) return resultOf(Failure::noSignature);
  if (client.model().VerifyWithSiteRootCert(client.identity().qsid, server.shortName, server.host.serverKey,
                                            *server.keySignature))
    return std::nullopt;
  return resultOf(Failure::badSignature);
}

constexpr std::uint8_t kHeaderKind = 14, kZlibBit = 1 << 4, kZlibCoding = 3, kCipherShift = 5;

}  // namespace

namespace tradecentre {

std::string requestHeader(std::uint32_t serial, std::uint16_t code, std::uint8_t extensionLength,
                          net::BodyCoding coding, std::uint16_t sentLength, std::uint16_t plainLength) {
  foundation::ByteWriter out;
  out.u8(std::uint8_t(kHeaderKind | (coding.compression ? kZlibBit : 0) | coding.cipher << kCipherShift));
  out.u32(serial);
  out.u8(extensionLength);
  for (const std::uint16_t number : {sentLength, plainLength, code}) out.u16(number);
  return out.take();
}

AnswerHeader AnswerHeader::of(std::string_view packet) {
  foundation::ByteReader in(packet);
  in.skip(4);
  const std::uint8_t how = in.u8();
  const std::uint32_t serial = in.u32();
  in.skip(1);
  return {{how & kZlibBit ? kZlibCoding : std::uint8_t(0), std::uint8_t(how >> kCipherShift)},
          serial,
          in.u16(),
          in.u16(),
          in.u16()};
}

// An error notice: u8 protocol flags, i32 code at 16, text at 22.
std::optional<Result> refusalOf(const Packet& answer, CTcClient& client) {
  if (answer.code == answer.requestCode) return std::nullopt;
  if (answer.code != code::errorNotice) return resultOf(Failure::unknownNotice);
  foundation::ByteReader in(answer.body);
  const std::uint8_t flags = in.u8();
  in.seek(16);
  const std::int32_t error = in.i32();
  in.seek(22);
  if (!in.ok()) return resultOf(Failure::cannotUnpack);
  client.AddProtocolFlags(flags);
  return Result{Result::errorNotice, error, std::string(in.text(in.left()))};
}

}  // namespace tradecentre

std::shared_ptr<SkepTransaction> CTcPeer::NewTransaction(const Request& request) const {
  std::shared_ptr<SkepTransaction> transaction = transport_->AllocRequest(std::uint32_t(request.cookie));
  foundation::ByteWriter out;
  const bool isEnciphered = request.isEnciphered && hasSessionCipher_;
  out.append(requestHeader(transaction->serial, request.code, std::uint8_t(request.extension.size()),
                           {.cipher = isEnciphered}));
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
