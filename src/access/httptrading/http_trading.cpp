/*
 * Speaks the HTTP trading protocol for a client and its jobs. NewPost builds each request from the
 * client's terms, and the jobs judge the answers by shared checks of the leading block and of the
 * status line behind it. Touch must come first, as it stores the server's public key; shake then
 * seals the client's key with it and stores the session key; calls encipher and decipher with that
 * key. A successful call writes its session number back to the client, so that the next request
 * carries it.
 */
#include "access/httptrading/http_trading.h"

#include <charconv>

#include "access/calls/touch.h"
#include "access/client/peer.h"
#include "access/engine/access_engine.h"
#include "crypto/publickey/public_key.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/config/keys.h"
#include "foundation/text/base64.h"
#include "foundation/text/escapes.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"
#include "net/http_access.h"

using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

// In a block, five bytes and a u32 serial come before the session, hence its place at 9.
constexpr std::size_t kBlock = 20, kEncipheredMark = 3, kSessionPlace = 9, kDesBlock = 24, kLongestKeyAnswer = 4096;
constexpr std::size_t kLongestErrorText = 1023;
constexpr std::int32_t kRefusedByServer = 4;
constexpr std::int32_t kBadAnswer = 10014, kNoSessionKey = 10017, kBadRequest = 10018;
constexpr std::string_view kHeartbeatPath = "/Trade.dll?FUNCTYPE=0&FUNCID=0";
constexpr std::string_view kBadForm = "数据包格式错。", kUnsupported = "数据包不支持";

// "I|0|rest"
struct StatusLine {
  char status = 0;
  std::optional<std::int32_t> code{};
  std::string_view rest{};

  bool isGood() const { return status == 'I' && code == 0; }
};

// "I|0|now=12&max=300" gives status I, code 0 and the rest from "now" on. Text behind a zero byte
// is ignored. A wrong separator leaves everything empty, and a code that is no number leaves only
// the status, so callers must expect a missing code.
StatusLine readStatus(std::string_view text, char separator) {
  text = text.substr(0, text.find('\0'));
  if (text.size() < 3 || text[1] != separator) return {};
  std::int32_t code = 0;
  const auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), code);
  if (error != std::errc()) return {.status = text[0]};
  const std::string_view rest = text.substr(std::size_t(end - text.data()));
  // Drops the separator after the number; the minimum keeps "I|0", with nothing behind it, within
  // bounds.
  return {text[0], code, rest.substr(std::min<std::size_t>(rest.size(), 1))};
}

std::string pairValue(std::string_view pairs, std::string_view key) {
  return std::string(clibGetKeyValue(pairs, key, "&", '=').view());
}

// Keys travel as URL-encoded base64; a "+" that wasn't encoded is no blank.
std::string keyOfText(std::string_view text) {
  TClibStr base64(text);
  clibUrlDecodeInPlace(base64);
  return clibBase64Decode(base64.view());
}

// Takes only the text from engineError and reports it under the type for refusals by the server.
JobError serverError(std::int32_t code, std::string_view utf8) {
  return {kRefusedByServer, code, engineError(code, utf8).info};
}

std::optional<JobError> checkBlock(std::string_view body) {
  if (body.size() < kBlock) return serverError(kBadAnswer, kBadForm);
  // With a first byte other than 0 there is no block at all: the text of the error begins at byte
  // 0.
  if (body[0] != 0)
    return JobError{kRefusedByServer, kBadAnswer, std::string(foundation::leftGbk(body, kLongestErrorText))};
  return std::nullopt;
}

// Leaves 23 to 4096 bytes, so callers may read the first three characters of the text without a
// check of their own.
std::optional<JobError> checkKeyAnswer(std::string_view body) {
  if (body.size() > kLongestKeyAnswer) return serverError(kBadAnswer, kBadForm);
  if (auto error = checkBlock(body)) return error;
  if (body[kEncipheredMark] == 1) return serverError(kBadAnswer, kUnsupported);
  if (body.size() <= kBlock + 2) return serverError(kBadAnswer, kBadForm);
  return std::nullopt;
}

// Fills the text up to whole blocks. The transport takes blocks in pairs, but enciphers each by itself.
bool applyDes(const CTAPeer& peer, bool (net::KeyMaterial::*operation)(std::string&) const, std::string& text) {
  // 50 bytes need 3 blocks: the text grows to 96 for the operation and is cut back to 72. The cut
  // loses nothing, because no block depends on the one after it.
  const std::size_t blocks = (text.size() + kDesBlock - 1) / kDesBlock;
  text.resize((blocks + blocks % 2) * kDesBlock);
  const bool isDone = (peer.*operation)(text);
  text.resize(blocks * kDesBlock);
  return isDone;
}

}  // namespace

// --- the client ---

CTAClient5XH::CTAClient5XH() : CTAClient("CTAClient5XH", CTAFamily(HeaderFamily::http, 14)) {}

bool CTAClient5XH::Set(std::string_view key, const Values& arguments) {
  {
    // The lock ends with this scope, before the base class is called, so that no foreign code runs
    // under it.
    const std::lock_guard guard(termsLock_);
    const std::string text = textAt(arguments, 0);
    if (key == "SessionID") return terms_.session = std::uint64_t(numberAt(arguments, 0)), true;
    if (key == "BranchID") return terms_.branch = numberAt(arguments, 0), true;
    if (key == "HttpReqIP") return terms_.address = text, true;
    if (key == "HttpReqMAC") return terms_.hardwareAddress = text, true;
    // Takes a character or its number; Get returns the number.
    if (key == "Separator") return terms_.separator = text.empty() ? char(numberAt(arguments, 0, '|')) : text[0], true;
  }
  return CTAClient::Set(key, arguments);
}

Values CTAClient5XH::Get(std::string_view key) const {
  // One copy under the lock serves all the keys below.
  const Terms now = terms();
  if (key == "SessionID") return {std::int64_t(now.session)};
  if (key == "BranchID") return {now.branch};
  if (key == "HttpReqIP") return {now.address};
  if (key == "HttpReqMAC") return {now.hardwareAddress};
  if (key == "Separator") return {std::int64_t(now.separator)};
  return CTAClient::Get(key);
}

CTAClient5XH::Terms CTAClient5XH::terms() const {
  const std::lock_guard guard(termsLock_);
  return terms_;
}

std::shared_ptr<SkepTransaction> CTAClient5XH::NewPost(CTAPeer& peer, std::string_view path,
                                                       std::string_view text) const {
  const SkepTarget target = peer.GetTarget();
  const Terms now = terms();
  std::shared_ptr<SkepTransaction> request = peer.AllocRequest(0);
  foundation::ByteWriter out;
  out.append("POST " + std::string(path) + " HTTP/1.1\r\nHOST:" + httpHost(target.host, target.port) +
             "\r\nConnection:Keep-Alive\r\nContent-Length:" + std::to_string(kBlock + text.size()) + "\r\n\r\n");
  // The length is given because the bytes contain zeros. With the serial, session, separator and
  // two zeros this makes the 20 bytes that Content-Length counts ahead of the text.
  out.append({"\0\1\0\1\0", 5});
  out.u32(request->serial);
  out.u64(now.session);
  out.u8(std::uint8_t(now.separator));
  out.zeros(2);
  out.append(text);
  request->request.packet = out.take();
  // The limit is applied to the whole packet, HTTP header included.
  return request->request.packet.size() <= kLargestBody ? request : nullptr;
}

void CTAClient5XH::AttachPeer(std::shared_ptr<CSkepPeer> peer) {
  // A configured key has to be set here, since the next line gives the pointer away.
  if (const auto key = foundation::Keys().find("HttpTradeKey"); key && peer) peer->SetType3Key(*key);
  CTAClient::AttachPeer(std::move(peer));
}

std::shared_ptr<SkepTransaction> CTAClient5XH::LoaderRequestBuilderAS(CTAPeer& peer) {
  const auto cluster = GetCluster();
  // When no load is wanted, a heartbeat serves as the probe.
  const bool asksLoad = engine()->engineSettings().balance.sslBalance || (cluster && cluster->sslBalance);
  return NewPost(peer, asksLoad ? "/Session.dll?CMD=sslbalance" : kHeartbeatPath);
}

std::optional<HostLoad> CTAClient5XH::LoaderAnswerParser(std::string_view body) {
  if (!engine()->engineSettings().balance.sslBalance) return HostLoad();
  const auto refused = [](std::string_view why) {
    return HostLoad{.excluded = true, .refusal = engineError(kUnreadableAnswer, why)};
  };
  // An empty body passes this test and the next, and is refused by the length test after them.
  if (!body.empty() && body[0] != 0) return refused("协议数据错误。");
  if (body.size() > kEncipheredMark && body[kEncipheredMark] == 1) return refused(kUnsupported);
  if (body.size() <= kBlock + 2) return refused(kBadForm);
  const StatusLine line = readStatus(body.substr(kBlock), terms().separator);
  const std::string load = pairValue(line.rest, "now"), capacity = pairValue(line.rest, "max");
  // Tests the texts, not the numbers, so that an idle server with "now=0" still counts.
  if (!line.isGood() || load.empty() || capacity.empty()) return refused("SSLBalance错误");
  return HostLoad{.load = std::uint32_t(clibAtol(load)), .capacity = std::uint32_t(clibAtol(capacity))};
}

std::shared_ptr<SkepTransaction> CTAClient5XH::HeartBeatRequestBuilder(CTAPeer& peer) {
  return NewPost(peer, kHeartbeatPath);
}

void CTAClient5XH::HeartBeatAnswerParser(std::string_view body) {
  // Stands for an answer without a usable block; a readable refusal replaces it below with the
  // server's own code and text, or code 1 if it gave no number.
  JobError error{kEngineError, kBadAnswer, "Alive"};
  if (!checkBlock(body)) {
    const StatusLine line = readStatus(body.substr(kBlock), '|');
    if (line.isGood()) return;
    error = {kEngineError, line.code.value_or(1), std::string(line.rest)};
  }
  // A good heartbeat has returned by now. The job sends the refusal to the user, so its error is
  // set before it is executed.
  const auto job = engine()->NewJob(JobKind::httpKeepAlive, std::static_pointer_cast<CTAClient>(shared_from_this()));
  job->setError(std::move(error));
  job->Execute();
}

// --- the jobs ---

void CTAJob_5xhBase::BuildRequest() {
  // This test is what makes the static cast in httpClient() valid for every later step of the job.
  if (!dynamic_cast<CTAClient5XH*>(ownClient().get())) return Fail(kNotConnected, "错误的连接。");
  BuildPost();
}

void CTAJob_5xhBase::post(std::string_view path, std::string_view text) {
  auto request = httpClient().NewPost(*ownPeer(), path, text);
  if (!request) return Fail(kBadRequest, "构造HTTP失败");
  SendTransaction(*ownPeer(), std::move(request));
}

void CTAJob_5xhBase::postEnciphered(std::string_view path, std::string text) {
  // The text is enciphered in place, so after a failure it may still hold plain data and is wiped.
  if (applyDes(*ownPeer(), &CTAPeer::Type3Encrypt, text)) return post(path, text);
  crypto::wipe(text);
  Fail(kBadRequest, kind() == JobKind::httpCall ? "计算数据长度错误" : "服务器公钥加密失败");
}

void CTAJob_5xhSSLTouch::BuildPost() {
  const int keyType = ownClient()->identity()->idealPkiType;
  // Key type 0 leaves the parameter out.
  post("/Session.dll?CMD=ssltouch" + (keyType ? "&spki=" + std::to_string(keyType) : ""));
}

std::optional<JobError> CTAJob_5xhSSLTouch::JudgeAnswer() {
  if (auto error = checkKeyAnswer(body_)) return error;
  // Servers write this answer with "|" or with the client's separator.
  const char separator = body_[kBlock + 1] == '|' ? '|' : httpClient().terms().separator;
  const StatusLine line = readStatus(std::string_view(body_).substr(kBlock), separator);
  if (!line.isGood()) return serverError(line.code.value_or(1), "SSLTouch错误");

  const auto keyType = std::uint32_t(clibAtol(pairValue(line.rest, "spki")));
  const int index = pkGetKeyBitsIndex(keyType, int(clibAtol(pairValue(line.rest, "type"))));
  const std::string key = keyOfText(pairValue(line.rest, "pkey"));
  // Nothing in the peer has changed up to here, so a bad answer leaves its earlier keys as they
  // were.
  if (index < 0 || key.empty()) return serverError(kBadAnswer, kBadForm);
  ownPeer()->SetSessionParams({.publicKeyType = keyType, .keyIndex = std::uint8_t(index)});
  ownPeer()->SetServerPublicKey(key);
  ownPeer()->SetPeerKeyBlocks(std::nullopt);
  return std::nullopt;
}

void CTAJob_5xhSSLShake::BuildPost() {
  // Sends nothing yet. The request goes out from OnOtherCommand, once kKeysReady reports that the
  // keys are there.
  if (!prepareKeys(std::static_pointer_cast<CTAOriginJob>(shared_from_this()), ownPeer()))
    Fail(kBadRequest, "服务器公钥加密失败");
}

void CTAJob_5xhSSLShake::OnOtherCommand(std::int32_t command) {
  if (command != kKeysReady) return;
  const std::shared_ptr<CTAPeer> peer = ownPeer();
  std::optional<std::string> sealed;
  if (auto pair = peer->GetKeyPairBlock()) {
    // Cuts or fills the blob to the exact size for the key type and index that touch stored, so
    // touch must have succeeded before.
    pair->publicBlob.resize(pkGetKeySize(peer->GetPublicKeyType(), peer->GetKeyIndex(), true));
    sealed = peer->ServerKeyEncrypt(clibBase64Encode(pair->publicBlob));
  }
  // Reached with nothing sealed both when the key pair is missing and when the encryption failed.
  if (!sealed) return Fail(kBadRequest, "服务器公钥加密失败");
  // The sealed key is binary, so it becomes base64 and is then URL-encoded, as base64 may contain
  // "+", "/" and "=". The whole text is enciphered once more under the key the peer holds at this
  // moment.
  postEnciphered("/Session.dll?CMD=sslshake", "skey=" + clibUrlEncode(clibBase64Encode(*sealed)));
}

std::optional<JobError> CTAJob_5xhSSLShake::JudgeAnswer() {
  if (auto error = checkKeyAnswer(body_)) return error;
  const StatusLine line = readStatus(std::string_view(body_).substr(kBlock), httpClient().terms().separator);
  if (!line.isGood()) return JobError{kRefusedByServer, line.code.value_or(1), std::string(line.rest)};
  // Undoes the layers in reverse: URL encoding, base64, then the client's private key.
  std::optional<std::string> key = ownPeer()->PrivateKeyDecrypt(keyOfText(pairValue(line.rest, "Key")));
  if (!key || key->empty()) return engineError(kNoSessionKey, "密钥交换失败。");
  // From here on the peer enciphers with the new key, and the local copy is wiped.
  ownPeer()->SetType3Key(*key);
  crypto::wipe(*key);
  ownClient()->SetBlocked(true);
  return std::nullopt;
}

bool CTAJob_5xHttp::Set(std::string_view key, const Values& arguments) {
  if (key == "FuncID") return functionId_ = std::uint16_t(numberAt(arguments, 0)), true;
  if (key == "FuncType") return functionType_ = std::uint16_t(numberAt(arguments, 0)), true;
  return CTABinaryJob::Set(key, arguments);
}

Values CTAJob_5xHttp::Get(std::string_view key) const {
  if (key == "FuncID") return {functionId_};
  if (key == "FuncType") return {functionType_};
  if (key == "SessionID") return {std::int64_t(session_)};
  return CTABinaryJob::Get(key);
}

void CTAJob_5xHttp::BuildPost() {
  // Building the request clears the body, so a second run of the same job would end here.
  if (body_.empty()) return Fail(kBadRequest, "数据长度0");
  const CTAClient5XH::Terms terms = httpClient().terms();
  // Type 5, function 12 and branch 1 give "FUNCTYPE=5&FUNCID=12&BRANCHID=1&"; the addresses that
  // are set follow, each with its own "&", and then the caller's data.
  std::string text = "FUNCTYPE=" + std::to_string(functionType_) + "&FUNCID=" + std::to_string(functionId_) +
                     "&BRANCHID=" + std::to_string(terms.branch) + '&';
  for (const std::string& origin : {terms.address, terms.hardwareAddress})
    if (!origin.empty()) text += origin + '&';
  // Filling up to a pair of blocks adds at most 47 bytes, so 48 spare ones also cover the growth
  // in applyDes.
  text.reserve(text.size() + body_.size() + 2 * kDesBlock);  // so that no plain copy stays behind
  text += body_;
  crypto::wipe(body_);
  body_.clear();
  postEnciphered("/Trade.dll?", std::move(text));
}

std::optional<JobError> CTAJob_5xHttp::JudgeAnswer() {
  if (auto error = checkBlock(body_)) return error;
  std::string text = body_.substr(kBlock);
  if (body_[kEncipheredMark] == 1) {
    if (text.size() % kDesBlock != 0 || !applyDes(*ownPeer(), &CTAPeer::Type3Decrypt, text))
      return serverError(kBadAnswer, kBadForm);
    // Cuts off the zeros that filled the last block; without a zero the whole text stays.
    text.resize(std::min(text.find('\0'), text.size()));
  }
  // Success begins with "0". Anything else is read as a status line, so "E|123|text" becomes code
  // 123 with that text, and an unreadable or empty one a format error.
  if (!text.starts_with('0')) {
    const StatusLine line = readStatus(text, httpClient().terms().separator);
    return line.code ? JobError{kRefusedByServer, *line.code, std::string(line.rest)}
                     : serverError(kBadAnswer, kBadForm);
  }
  // The session must be read before body_ is overwritten with the plain text. checkBlock has made
  // sure of 20 bytes, and the session ends at 17.
  session_ = foundation::ByteReader(std::string_view(body_).substr(kSessionPlace)).u64();
  ownClient()->Set("SessionID", {std::int64_t(session_)});
  body_ = std::move(text);
  return std::nullopt;
}
