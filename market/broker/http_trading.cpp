/*
 * Turns the bytes of an HTTP connection into calls of the broker and their results into whole
 * messages. A message passes through `cut`, which finds its end, `read`, which deciphers it and
 * takes its record apart, and `answer`, which runs the call and frames the reply. The handshake in
 * `answerText` has to come before the first call, as it puts the session cipher into the
 * connection's `HttpLine`, by which later messages are read. The key pair, the dictionaries and
 * the session counter are shared by the connections.
 */
#include "market/broker/http_trading.h"

#include "crypto/publickey/public_key.h"
#include "crypto/secure_random.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/text/base64.h"
#include "foundation/text/escapes.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/numbers.h"
#include "market/broker/function_table.h"
#include "market/shipped_files.h"

namespace market::broker {
namespace {

constexpr std::size_t httpBlock = 20, separatorPlace = 17, longestPost = 1 << 17;
constexpr unsigned httpKeyType = 1;
constexpr int httpKeyBits = 1024;
constexpr std::string_view callPath = "/Trade.dll?", heartbeatPath = "/Trade.dll?FUNCTYPE=0&FUNCID=0";

// Code 0 gives "I|0|ok", any other "E|-1|...". The separator is the one the client chose in its
// block, except for the heartbeat. `cut` guarantees 20 bytes of block, so place 17 exists.
std::string statusLine(const HttpTrading::Post& post, int code, std::string_view text) {
  const char separator = post.path == heartbeatPath ? '|' : post.block[separatorPlace];
  return std::string{code == 0 ? 'I' : 'E', separator} + std::to_string(code) + separator +
         clibUtf8ToMultiByte(text).c_str();
}

// Base64 may contain "+", "/" and "=", which have a meaning of their own in the key=value texts,
// hence the second encoding.
std::string keyText(std::string_view key) { return clibUrlEncode(clibBase64Encode(key)); }

}  // namespace

std::optional<HttpTrading::Post> HttpTrading::cut(std::string_view input) {
  const std::size_t headEnd = input.find("\r\n\r\n");
  // Up to 131071 bytes may wait for the end of the head; more are given up as no message.
  if (headEnd == input.npos) return input.size() < longestPost ? std::nullopt : std::optional(Post());
  const std::string_view head = input.substr(0, headEnd), body = input.substr(headEnd + 4);
  // A negative length turns into a huge unsigned number, so the upper limit below refuses it as
  // well.
  const auto length = std::size_t(clibAtol(clibGetKeyValue(head, "Content-Length", "\r\n", ':').view()));
  if (!head.starts_with("POST ") || length < httpBlock || length > longestPost) return Post();
  if (body.size() < length) return std::nullopt;
  // With a head of 100 bytes and a length of 52 the size is 100 + 4 + 52 = 156, of which 20 are
  // the block and 32 the text. Bytes after that belong to the next message.
  return Post{headEnd + 4 + length, clibGetField(head, 2, ' ').c_str(), std::string(body.substr(0, httpBlock)),
              std::string(body.substr(httpBlock, length - httpBlock))};
}

bool HttpTrading::read(const HttpLine& line, Post& post, Seen& seen) {
  seen.call = post.path;
  seen.option = post.block;
  if (post.text.empty()) return true;
  // Until the handshake the shipped key applies, afterwards the session's own.
  if (!line.sessionCipher.value_or(CDes3(shippedKey("HttpTradeKey"))).Decrypt(post.text)) return false;
  // The cipher works on whole blocks, so zeros may follow the text. Without a NUL `find` gives
  // npos and the size stays.
  post.text.resize(std::min(post.text.find('\0'), post.text.size()));
  if (post.path != callPath) return true;

  // The record begins after the last "&" before its first "|".
  const std::size_t recordAt = post.text.rfind('&', post.text.find('|')) + 1;
  const std::string pairs = post.text.substr(0, recordAt);
  seen.function = post.function = int(clibAtol(clibGetKeyValue(pairs, "FUNCID", "&", '=').view()));
  if (!dictionaries_) dictionaries_.emplace(0);
  auto record = readRecord(post.text.substr(recordAt), dictionaries_->requestFields, post.function, secureCipher_);
  if (!record) return false;
  post.call = std::move(record->request);
  // Only the record can hold masked values; the pairs before it are shown as they came.
  seen.body = pairs + record->masked;
  seen.fields = std::move(record->readable);
  return true;
}

std::string HttpTrading::answer(HttpLine& line, const Post& post, const std::optional<Fault>& fault) {
  const bool isRefused = fault && fault->kind == Fault::code;
  // A fault with a code replaces the call: `answerText` doesn't run, so no order is entered and no
  // session begins.
  std::string text = isRefused ? statusLine(post, fault->number, fault->part) : answerText(line, post);
  // Asked after `answerText`, which may just have set the cipher. A handshake has no `call`, so
  // its answer stays readable for a client that doesn't know the session key yet.
  const bool isEnciphered = post.call && line.sessionCipher;
  if (isEnciphered) {
    const std::size_t block = line.sessionCipher->GetBlockSize();
    // Rounds up to whole blocks with zeros: 13 bytes become 16 with blocks of 8. It has to precede
    // the Content-Length, which counts the padding.
    text.resize((text.size() + block - 1) / block * block);
    line.sessionCipher->Encrypt(text);
  }
  foundation::ByteWriter out;
  out.append("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(httpBlock + text.size()) + "\r\n\r\n");
  // The pieces of the block, 3 + 2 + 4 + 8 + 3, have to add up to `httpBlock`. The serial is the
  // client's own, copied back.
  out.zeros(3);
  out.u16(isEnciphered);
  out.append(post.block.substr(5, 4));
  out.u64(line.session);
  out.zeros(3);
  out.append(text);
  return out.take();
}

std::string HttpTrading::answerText(HttpLine& line, const Post& post) {
  if (post.path == heartbeatPath) return statusLine(post, 0, "ok");
  if (post.path == "/Session.dll?CMD=sslbalance") return statusLine(post, 0, "now=12&max=300");
  if (post.path == "/Session.dll?CMD=sslshake") return shake(line, post);
  if (post.path.starts_with("/Session.dll?CMD=ssltouch"))
    return statusLine(post, 0, "type=1024&pkey=" + keyText(keys().publicBlob) + "&spki=1");

  const Function* function = post.call ? findFunction(post.function) : nullptr;
  if (!function) return statusLine(post, -404, "测试服务器不支持该功能");
  // Calls are refused until the handshake is done, before the broker sees them.
  if (!line.sessionCipher) return statusLine(post, -1, "尚未交换密钥");
  const Result result = callFunction(broker_, *function, *post.call);
  if (result.refusal) return statusLine(post, result.refusal->code, result.refusal->text);
  return '0' + writeRecord(result, function->columns, {post.call->bytes(field::position), function->pageSize});
}

// The client seals its own public key with ours; the new session key goes back under the client's.
// Both sides then hold the 16 bytes.
std::string HttpTrading::shake(HttpLine& line, const Post& post) {
  const std::string sealed = clibBase64Decode(clibUrlDecode(clibGetKeyValue(post.text, "skey", "&", '=').view()));
  const auto clientKey = pkPrivateDecrypt(httpKeyType, sealed, keys().privateBlob);
  const std::string sessionKey = crypto::secureRandomText(16);
  const auto forClient = pkPublicEncrypt(httpKeyType, sessionKey, clibBase64Decode(clientKey.value_or("")));
  if (!forClient) return statusLine(post, -1, "密钥交换失败");
  // Set only after the encryption succeeded, so a failed exchange leaves the former cipher and
  // session in force. Numbers begin with 1; 0 is a line without a session.
  line = {CDes3(sessionKey), ++lastSession_};
  return statusLine(post, 0, "Key=" + keyText(*forClient));
}

// The pair has to stay the same between ssltouch, which hands out its public half, and sslshake,
// which opens what was sealed with it.
const crypto::KeyPair& HttpTrading::keys() {
  if (!keys_) keys_ = pkGenerateKeyPair(httpKeyType, pkGetKeyBitsIndex(httpKeyType, httpKeyBits));
  return *keys_;
}

}  // namespace market::broker
