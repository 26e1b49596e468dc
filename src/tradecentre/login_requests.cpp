// The requests without a record. Digests are MD5, and all zero for what the client doesn't have.
//
//   3002 server information   u32 flags, digests of entry table, branch table and server key, [16], u32 host value 1,
//                             digest of the server's data, u32 length, tagged items
//   3005 keys                 extension: u16 entry point. u32 address, [6] hardware address, u16 client type, version
//                             and build, u32 1 with a key, u16 length, [516] the client's key, [16],
//                             digest of entry dictionary 0; for servers that want them: that of 1, u32 length, items
//   3007 dictionaries         extension: u32 branch. u32 5, u32 branch value A, digest of the configuration, six
//                             digests of dictionaries; for servers that want them: three lengths
//   3014 dictionary chunk     u32 branch, u8 type, its digest, u32 its length, u32 bytes received
//   3001 heartbeat            u32 branch, u32 host value 1, u32 branch value A, [5]
//   3008, 3009 notices        of the system: u8 0; of the branch: u32 branch
#include "net/skep/client_model.h"
#include "tradecentre/client.h"
#include "tradecentre/job.h"

using namespace tradecentre;
using foundation::ByteWriter;

namespace {

template <std::size_t Size>
void writeArray(ByteWriter& out, const std::array<std::uint8_t, Size>& bytes) {
  for (const std::uint8_t byte : bytes) out.u8(byte);
}

void writeItems(ByteWriter& out, const CPolymer& items) {
  out.u32(std::uint32_t(items.GetUsedSize()));
  out.append(items.GetBlock());
}

// The lowest bytes of a number.
std::string numberBytes(std::uint32_t number, std::size_t count = 4) {
  ByteWriter out;
  out.u32(number);
  return out.bytes().substr(0, count);
}

std::uint32_t serverInfoFlags(const CTcClient& client, bool isLogin) {
  const CTcCliModel::Settings& settings = client.model().settings;
  const auto option = [&](int bit) { return client.identity().options >> bit & 1; };
  return 27 | std::uint32_t(client.GetClientType()) << 5 | (option(0) ^ 1) << 21 |
         (settings.serverInfoOption && isLogin ? option(1) : 0) << 23 | 1 << 24 | option(2) << 25 | 3 << 26 |
         (settings.serverInfoBits & 3) << 28 | std::uint32_t(settings.serverInfoFlag31) << 31;
}

CPolymer serverInfoItems(const CTcClient& client, CodePages cached) {
  const ClientIdentity& identity = client.identity();
  const CTcCliModel::Settings& settings = client.model().settings;
  CPolymer items;
  items.SetItem(4, numberBytes(cached.text));
  items.SetItem(5, numberBytes(cached.dictionary));
  items.SetItem(6, numberBytes(identity.options & 16 ? 0 : 3, 1));
  items.SetItem(7, numberBytes(505));
  items.SetString(8, settings.serverInfoText);
  items.SetString(14, ",,");
  items.SetItem(15, numberBytes(settings.serverInfoValue));
  items.SetItem(9, numberBytes(client.GetClientType(), 2));
  items.SetItem(10, numberBytes(std::uint32_t(client.GetClientBuild()) << 16 | client.GetClientVer()));
  items.SetString(11, identity.texts[ClientIdentity::productName]);
  items.SetString(12, identity.texts[ClientIdentity::userName]);
  items.SetString(13, identity.texts[ClientIdentity::userToken]);
  items.SetString(18, ",");  // the machine's maker and model
  return items;
}

CPolymer keyItems(const CTcClient& client, const SkepInetAddr& internet, std::string signature) {
  CPolymer items;
  items.SetString(0, client.identity().qsidText);
  items.SetString(1, client.identity().pid);
  if (signature.empty()) signature.resize(1024);
  if (client.model().ChecksServerKey(client.identity().qsid)) items.SetItem(3, signature);
  ByteWriter address;
  writeArray(address, internet.address.bytes);
  address.u16(internet.port);
  items.SetItem(17, address.bytes());
  return items;
}

}  // namespace

void CTcJob::writeOrigin(ByteWriter& out, bool addressFirst) const {
  const IPv4Address address = clibIPToIPv4(peer_->transport().GetBestInetAddr().address);
  if (addressFirst) writeArray(out, address);
  writeArray(out, peer_->transport().GetLocalHardwareAddr().bytes);
  if (!addressFirst) writeArray(out, address);
}

void CTcJob::RequestServerInfo() {
  peer_->LoadServerInfoCache(*client_);
  const HostMemory& host = peer_->server().host;
  ByteWriter out;
  out.u32(serverInfoFlags(*client_, type() == Type::login));
  writeArray(out, MD5OfBuffer(host.entryTable));
  writeArray(out, MD5OfBuffer(host.branchTable));
  writeArray(out, peer_->transport().GetServerKeyDigest());
  out.zeros(16);
  out.u32(host.value1);
  writeArray(out, MD5OfBuffer(host.data));
  writeItems(out, serverInfoItems(*client_, host.codePages));
  send({.cookie = Cookie::serverInformation, .code = code::serverInformation, .body = out.bytes()});
}

void CTcJob::NegotiateKeys() {
  constexpr std::size_t kKeyRoom = 516;
  CSkepPeer& transport = peer_->transport();
  const bool wantsKey = client_->model().settings.usesSessionCipher;
  // An owner that can't block while a key pair is generated has already given one to the transport.
  if (wantsKey && !transport.GetKeyPairBlock()) {
    transport.SetPeerKeyBlocks(
        client_->model().transport().LoadCachedSessionKey(transport.GetPublicKeyType(), transport.GetKeyIndex()));
  }
  const std::optional<net::KeyExchange> key = wantsKey ? transport.GetKeyExchangeBlock() : net::KeyExchange();
  if (!key || key->publicKey.size() > kKeyRoom) return void(fail(Failure::cannotDecipher));

  ByteWriter out;
  writeOrigin(out, true);
  out.u16(client_->GetClientType());
  out.u16(client_->GetClientVer());
  out.u16(client_->GetClientBuild());
  out.u32(wantsKey);
  out.u16(std::uint16_t(key->publicKey.size()));
  out.append(key->publicKey);
  out.zeros(kKeyRoom - key->publicKey.size() + 16);
  writeArray(out, client_->GetEntryDict(0)->digest);
  // Servers that know only the first digest take the request without the second.
  if (const ServerInformation& server = peer_->server(); server.options & ServerInformation::dictionaryDigests) {
    writeArray(out, client_->GetEntryDict(1)->digest);
    if (server.has(ServerInformation::longKeyRequest))
      writeItems(out, keyItems(*client_, transport.GetBestInetAddr(), key->signature));
  }
  send({Cookie::keys, code::keys, numberBytes(client_->GetEntryPointId(), 2), out.bytes()});
}

void CTcJob::RequestDictionaryInfo() {
  ByteWriter out;
  out.u32(5);
  out.u32(client_->branch().valueA);
  writeArray(out, client_->branch().configDigest);
  for (std::size_t type = 0; type < CTcClient::kFunctionTypes; ++type)
    writeArray(out, client_->GetFuncTypeDict(type)->digest);
  if (peer_->server().has(ServerInformation::dictionaryLengths))
    for (const std::size_t type : {0, 1, 2}) out.u32(client_->GetFuncTypeDict(type)->length);
  send({Cookie::dictionaryInfo, code::dictionaryInfo, numberBytes(client_->login().branch), out.bytes(), true});
}

void CTcJob::DownloadDictionary() {
  const std::shared_ptr<CTcDict> held = client_->GetFuncTypeDict(download_->type);
  ByteWriter out;
  out.u32(client_->login().branch);
  out.u8(download_->type);
  writeArray(out, held->digest);
  out.u32(held->length);
  out.u32(std::uint32_t(download_->bytes.size()));
  send({Cookie::dictionaryChunk, code::dictionaryChunk, {}, out.bytes(), true});
}

void CTcJob::RequestSystemNotice() {
  ReportProgress("获取系统公告信息");
  if (mayAsk(Cookie::systemNotice)) send({Cookie::systemNotice, code::systemNotice, {}, numberBytes(0, 1)});
}

void CTcJob::RequestBranchNotice() {
  ReportProgress("获取营业部公告信息");
  if (mayAsk(Cookie::branchNotice))
    send({Cookie::branchNotice, code::branchNotice, {}, numberBytes(client_->login().branch)});
}

void CTcJob::SendHeartbeat() {
  progress_ = TClibStr::FromUTF8("发送心跳包").view();
  ByteWriter out;
  out.u32(client_->login().branch);
  out.u32(peer_->server().host.value1);
  out.u32(client_->branch().valueA);
  out.zeros(5);
  send({.cookie = Cookie::heartbeat, .code = code::heartbeat, .body = out.bytes()});
  request_->flags |= skep_flag::urgent;
  request_->timeout = std::uint32_t(client_->model().settings.heartbeatSpan.count() * 2000 + 2000);
}
