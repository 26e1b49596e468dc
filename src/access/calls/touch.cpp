/*
 * Carries out the handshake in two steps that must come in this order. The touch describes the
 * client and leaves the session parameters, the server's public key and the internet address with
 * the peer. The exchange then has a key pair prepared aside, sends the client's key, and gives the
 * peer the session key from the answer. The functions do the work on the peer, and the two jobs
 * tie them to requests, answers and errors.
 */
#include "access/calls/touch.h"

#include "access/client/cluster_client.h"
#include "access/client/peer.h"
#include "access/engine/access_engine.h"
#include "access/engine/request_log.h"
#include "crypto/secure_random.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"

using namespace vyr::ulmex;
using foundation::ByteReader;
using foundation::ByteWriter;

namespace {

constexpr std::uint16_t kTouch = 9901, kExchange = 9902;
// kTouchedBefore has the same number as kNoKeyPair of the header, so only the text tells these two
// errors apart.
constexpr std::int32_t kBadAnswer = 10014, kWrongServer = 10015, kTouchedBefore = 10016, kExchangeFailed = 10017;
// From this level on a touch must bring a server key, and the key exchange really takes place.
// Below it the exchange job succeeds without sending anything.
constexpr std::uint8_t kSessionCipherLevel = 2;

template <typename Address>
std::string_view bytesOf(const Address& address) {
  return {reinterpret_cast<const char*>(address.bytes.data()), address.bytes.size()};
}

// Writes exactly width bytes and keeps at least one zero at the end. In a field of 16, a text of
// 20 bytes is cut to 15 and one zero follows; a text of 4 gets 12 zeros.
void field(ByteWriter& out, std::string_view text, std::size_t width) {
  const std::string_view fitting = text.substr(0, width - 1);
  out.append(fitting);
  out.zeros(width - fitting.size());
}

std::string_view sized(ByteReader& in) { return in.bytes(in.u16()); }

// The texts are views into the answer, so a ServerKey must not outlive the body it was read from.
struct ServerKey {
  net::SessionParams params;
  std::string_view publicKey, signature;
  int addressKind = 0;
  std::string_view addressServer;
  std::uint16_t addressPort = 0;
};

std::optional<ServerKey> readServerKey(ByteReader& in) {
  ServerKey key;
  // Values in braces are evaluated from left to right, so these four reads follow the order of the
  // bytes. Separate function arguments would not promise that.
  key.params = {.publicKeyType = in.u8(), .keyIndex = in.u8(), .sessionAlgorithm = in.u8(), .sessionParam = in.u8()};
  key.params.macPlain = in.u8() != 0;
  key.params.macCipher = in.u8() != 0;
  key.params.hashType = in.u8();
  key.publicKey = sized(in);
  key.signature = sized(in);
  // Everything up to here is required. What follows is optional and read only while bytes are
  // left, so a shorter answer keeps kind 0, no server and port 0.
  if (!in.ok()) return std::nullopt;
  if (in.left() > 0) key.addressKind = in.u8();
  if (in.left() > 0) key.addressServer = in.zeroText();
  if (in.left() >= 2) key.addressPort = in.u16();
  return key;
}

}  // namespace

namespace vyr::ulmex {

// The parts add up to 82 bytes, and their order is the format, so none may be moved. The transport
// key has 16 characters in a field of 17, which leaves room for the zero that field() keeps.
std::shared_ptr<SkepTransaction> touchRequest(CTAPeer& peer, const CTAIdentity& identity) {
  const std::string transportKey = identity.weakAlgoRirm ? crypto::secureRandomText(16) : "";
  ByteWriter body;
  field(body, identity.device, 16);
  body.append(bytesOf(peer.GetLocalAddr()));
  body.append(bytesOf(peer.GetLocalHardwareAddr()));
  field(body, identity.buildName, 16);
  body.u16(identity.clientType);
  body.u32(identity.clientVer);
  body.u16(identity.entryPointId);
  body.u8(identity.persistentFlag);
  field(body, transportKey, 17);
  body.u8(identity.encryptLv);
  body.u8(identity.idealPkiType);
  auto request = peer.AllocTransaction({.command = kTouch, .body = body.bytes()});
  // The touch (the first handshake packet) itself travels in the clear.
  if (request && !transportKey.empty()) peer.SetType2Key(transportKey);
  return request;
}

std::optional<JobError> takeTouchAnswer(CTAClient& client, const std::shared_ptr<CTAPeer>& peer, std::string_view body,
                                        std::uint32_t& serverNow) {
  const JobError damaged = engineError(kBadAnswer, "数据包格式错。");
  ByteReader in(body);
  SkepInetAddr address;
  std::ranges::copy(in.bytes(address.address.bytes.size()), address.address.bytes.begin());
  in.skip(20);
  const std::uint32_t now = in.u32();
  ByteReader extension = in.part(in.u16());
  // The caller's time and the peer stay untouched until this check has passed. Later errors, such
  // as a wrong server, come after serverNow has been set.
  if (!extension.ok()) return damaged;
  serverNow = now;

  const auto identity = client.identity();
  if (identity->encryptLv >= kSessionCipherLevel) {
    const std::optional<ServerKey> key = readServerKey(extension);
    if (!key) return damaged;
    const std::shared_ptr<CTAEngine> engine = client.engine();
    if (client.VerifySignOfServ()) {
      if (!engine->VerifyWithRootCert(identity->oemName, key->publicKey, key->signature))
        return engineError(kWrongServer, "错误的服务器。");
      if (key->signature.empty()) UlmexLog(0, "The server's key is unsigned, and there is no certificate to check it");
    }
    peer->SetSessionParams(key->params);
    peer->SetServerPublicKey(key->publicKey);
    // Key blocks from before belong to other parameters perhaps. They are dropped here, and
    // prepareKeys loads those that fit the new type and index.
    peer->SetPeerKeyBlocks(std::nullopt);
    // The address comes from the fixed part of the answer, its port from the extension. Below the
    // session level the port keeps its initial value.
    address.port = key->addressPort;
    constexpr int kAskThere = 2;
    if (key->addressKind == kAskThere) engine->LookUpInternetAddress(peer, std::string(key->addressServer));
  }
  // An address that the peer has already isn't overwritten by what this server saw.
  if (!peer->GetInetAddr().isSet()) peer->SetInetAddr(address);
  return std::nullopt;
}

// Needs the parameters of a finished touch. The captured pointers keep job and peer alive while
// the work runs aside. A true result only means that the work was started; the job goes on when
// kKeysReady arrives.
bool prepareKeys(const std::shared_ptr<CTAOriginJob>& job, const std::shared_ptr<CTAPeer>& peer) {
  return job->ownEngine()->RunAside("access keys", [job, peer](CThdCtx&) {
    const net::SessionParams params = peer->GetSessionParams();
    peer->SetPeerKeyBlocks(job->ownEngine()->LoadCachedSessionKey(params.publicKeyType, params.keyIndex));
    job->ownEngine()->AfterAddressLookUp([job] { job->PostCommand(kKeysReady); });
  });
}

// The key part is built on its own first, because its length has to stand before it. A failure at
// any of the three steps gives null and fills error.
std::shared_ptr<SkepTransaction> exchangeRequest(CTAPeer& peer, JobError& error) {
  if (!peer.GetKeyPairBlock()) return error = engineError(kNoKeyPair, "生成密钥对失败。"), nullptr;
  const std::optional<net::KeyExchange> keys = peer.GetKeyExchangeBlock();
  if (!keys) return error = engineError(kExchangeFailed, "密钥交换失败。"), nullptr;
  ByteWriter part;
  part.u8(std::uint8_t(peer.GetPublicKeyType()));
  writeSized(part, keys->publicKey);
  writeSized(part, keys->signature);
  ByteWriter body;
  body.u8(0);
  writeSized(body, part.bytes());
  writeSized(body, bytesOf(peer.GetBestInetAddr().address));
  auto request = peer.AllocTransaction({.command = kExchange, .body = body.bytes(), .cipherLevel = 1});
  if (!request) error = engineError(kNoTransaction, "事务内存不足。");
  return request;
}

std::optional<JobError> takeExchangeAnswer(CTAPeer& peer, std::string_view body) {
  ByteReader in(body);
  in.skip(1);
  ByteReader part = in.part(in.u16());
  // The reader is limited to the inner part, so a key length that reaches beyond it fails the
  // check below even if the body has more bytes.
  const std::string_view sessionKey = sized(part);
  if (!part.ok()) return engineError(kBadAnswer, "数据包格式错。");
  // Without a session key, passwords would go out under a key that others know.
  if (sessionKey.empty() || !peer.SetSessionKey(sessionKey)) return engineError(kExchangeFailed, "密钥交换失败。");
  return std::nullopt;
}

}  // namespace vyr::ulmex

void CTAJob_InetTouch::BuildRequest() {
  // A finished key exchange blocks the client, so a touch after it is refused before anything is
  // sent.
  if (ownClient()->IsBlocked()) return Fail(kTouchedBefore, "不允许该操作。");
  auto request = touchRequest(*ownPeer(), *ownClient()->identity());
  if (!request) return Fail(kNoTransaction, "事务内存不足。");
  SendTransaction(*ownPeer(), std::move(request));
}

std::optional<JobError> CTAJob_InetTouch::JudgeAnswer() {
  ownClient()->SetSessionOpen(true);
  return takeTouchAnswer(*ownClient(), ownPeer(), body(), serverNow_);
}

vyr::Values CTAJob_InetTouch::Get(std::string_view key) const {
  return key == "ServerNow" ? vyr::Values{std::int64_t(serverNow_)} : CTABinaryJob::Get(key);
}

void CTAJob_InetSSLShake::BuildRequest() {
  // On the other path nothing is sent yet: the job waits for its key pair, and OnOtherCommand
  // sends the request.
  if (ownClient()->identity()->encryptLv < kSessionCipherLevel)
    CompleteOK();
  else if (!prepareKeys(std::static_pointer_cast<CTAOriginJob>(shared_from_this()), ownPeer()))
    Fail(kNoKeyPair, "生成密钥对失败。");
}

void CTAJob_InetSSLShake::OnOtherCommand(std::int32_t command) {
  // Other commands are ignored; only this one says that the key pair and the address look-up are
  // done with.
  if (command != kKeysReady) return;
  JobError error;
  if (auto request = exchangeRequest(*ownPeer(), error))
    SendTransaction(*ownPeer(), std::move(request));
  else
    Fail(error);
}

std::optional<JobError> CTAJob_InetSSLShake::JudgeAnswer() {
  auto error = takeExchangeAnswer(*ownPeer(), body());
  // Only a session key that the peer accepted blocks further touches. After an error the client
  // isn't blocked from here.
  if (!error) ownClient()->SetBlocked(true);
  return error;
}
