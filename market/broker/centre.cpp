/*
 * Plays the trading server for a client: it decodes requests, answers them by command and builds
 * the packets that the server sends unasked. For commands that name a function, read must run
 * before answer, since it fills in the function number and the request that answerFunction hands
 * to the broker. The other commands cover the connection itself: server information, key exchange,
 * branch data and dictionaries. Each line keeps the dictionaries it first used, and the shared
 * test controls and an optional fault can bend the replies.
 */
#include "market/broker/centre.h"

#include <cstring>

#include "crypto/digest/md5.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/text/gbk.h"
#include "ix/tagged_items.h"
#include "market/broker/function_table.h"
#include "market/shipped_files.h"

namespace market::broker {
namespace {

using foundation::ByteReader;
using foundation::ByteWriter;

namespace command {
constexpr std::uint16_t load = 3000, heartbeat = 3001, information = 3002, keys = 3005, login = 3006, branch = 3007,
                        systemNotice = 3008, branchNotice = 3009, entryLoad = 3010, rawCall = 3012, simpleCall = 3013,
                        download = 3014, call = 4000, message = 4300, job = 4302, state = 4305;
}
namespace item {
// A tag has a meaning only within its reply: 18 is the second entry dictionary in the key reply,
// but the second function dictionary in the branch reply.
constexpr std::uint8_t publicKey = 6, firstEntryDictionary = 15, configuration = 16, firstDictionary = 17,
                       secondEntryDictionary = 18, branchName = 21, notice = 22, serverName = 24, signature = 29,
                       time = 30, textCodePage = 33, dictionaryCodePage = 34, download = 39, keyType = 42, options = 43;
}

constexpr std::size_t keyBlockSize = 516, digestSize = 16, downloadChunk = 8192;
constexpr int kickedOut = -5, unknownFunction = -404;

// Where the option of a call names its function.
std::optional<std::size_t> functionOffset(std::uint16_t code) {
  switch (code) {
    case command::login: return 7;
    case command::simpleCall: return 3;
    case command::call: return 2;
    default: return std::nullopt;
  }
}

// Copies the number as it lies in memory, so its type decides how many bytes are sent. Callers
// therefore spell out the width of constants.
template <class Number>
std::string bytesOf(Number number) {
  return {reinterpret_cast<const char*>(&number), sizeof number};
}

std::string md5Of(std::string_view bytes) { return bytesOf(MD5OfBuffer(bytes)); }

// `wrong` shifts only the announced length, never the bytes: 10 bytes with 3 are announced as 13.
void appendSized(ByteWriter& out, std::string_view bytes, int wrong = 0) {
  out.u32(std::uint32_t(std::int64_t(bytes.size()) + wrong));
  out.append(bytes);
}

void setText(CPolymer& items, std::uint8_t tag, std::string_view text) {
  items.SetString(tag, clibUtf8ToMultiByte(text).view());
}

// What the client holds already isn't sent again.
void setUnlessHeld(CPolymer& items, std::uint8_t tag, std::string_view bytes, std::string_view heldDigest) {
  if (heldDigest != md5Of(bytes)) items.SetItem(tag, bytes);
}

std::string loadOf(bool full) {
  constexpr std::uint32_t load = 10, capacity = 1000;
  // Three numbers of four bytes each: 10, 1000, 0, or 10, 0, 0 when full. The plain 0 takes the
  // type of `capacity`, so the length stays the same.
  return bytesOf(load) + bytesOf(full ? 0 : capacity) + bytesOf(std::uint32_t{0});
}

Reply unsupported(int what) {
  return refusal(Family::trading, unknownFunction, "测试服务器不支持该功能(" + std::to_string(what) + ")");
}

std::optional<Reply> echo(std::string_view body) {
  ByteReader in(body);
  ByteWriter out;
  out.u32(0);
  appendSized(out, in.bytes(in.u32()));
  // No reply if the announced length runs past the body, or if the eight bytes added here make it
  // too large.
  return in.ok() && out.size() <= kLargestBody ? std::optional(replyOf(command::rawCall, out.take())) : std::nullopt;
}

CBlowfish cipherOfSecureFields() {
  const std::string key = shippedKey("SecureFieldKey");
  // The zero byte counts: Blowfish repeats the key while it sets up its tables, so another key
  // length gives another cipher.
  return CBlowfish(crypto::Bytes(key.c_str(), key.size() + 1));  // with its zero byte
}

}  // namespace

// The start time is taken once, so every login reply of this object carries the same one.
Centre::Centre(Broker& broker, KeyExchange& keys, const MarketClock& clock)
    : broker_(broker), keys_(keys), clock_(clock), started_(clock.serverNow()), secureCipher_(cipherOfSecureFields()) {}

// Only drops the shared set. Lines that already hold one keep it; the next line without one gets
// the new edition.
void Centre::changeDictionaries() {
  ++edition_;
  dictionaries_.reset();
}

const Dictionaries& Centre::dictionariesOf(Line& line) {
  // Built at first use and then shared by all lines until the next change. A line's requests must
  // be decoded with the set that the line was given, so its own copy of the pointer wins.
  if (!dictionaries_) dictionaries_ = std::make_shared<Dictionaries>(edition_);
  if (!line.dictionaries) line.dictionaries = dictionaries_;
  return *line.dictionaries;
}

bool Centre::read(Line& line, Packet& packet, Seen& seen) {
  const auto offset = functionOffset(packet.command);
  if (!offset) return true;
  ByteReader option(packet.option), body(packet.body);
  option.seek(*offset);
  packet.function = option.u16();
  const std::string_view text = body.bytes(body.u32());
  // Checked once after all the reads, before the text is decoded.
  if (!option.ok() || !body.ok()) return false;
  auto record = readRecord(text, dictionariesOf(line).requestFields, packet.function, secureCipher_);
  if (!record) return false;

  packet.request = std::move(record->request);
  seen.function = packet.function;
  // Keeps the four length bytes of the body but puts the masked record in place of the client's
  // text.
  seen.body = std::string(packet.body.substr(0, sizeof(std::uint32_t))) + record->masked;
  seen.fields = std::move(record->readable);
  return true;
}

std::optional<Reply> Centre::answer(Line& line, BodyCipher& cipher, const Packet& packet,
                                    const std::optional<Fault>& fault) {
  // A length fault applies to one named part, and the others get 0. With part "items" and number
  // 3, only the item block is announced three bytes too long.
  const auto wrongBy = [&](std::string_view part) {
    return fault && fault->kind == Fault::length && fault->part == part ? fault->number : 0;
  };
  const WrongLengths wrong{wrongBy("items"), wrongBy("text"), wrongBy("count")};
  switch (packet.command) {
    case command::load:
    case command::entryLoad: return replyOf(packet.command, loadOf(controls.full));
    case command::heartbeat:
    case command::systemNotice:
    case command::branchNotice: return replyOf(packet.command, bytesOf(std::uint32_t{0}));
    case command::information:
      return replyOf(packet.command, cipher.encipheredBlocks(serverInformation(packet.address, wrong)));
    case command::keys: return answerKeys(line, cipher, packet.body, wrong);
    case command::branch: return answerBranch(line, packet.body, wrong);
    case command::download: return answerDownload(line, packet.body);
    case command::rawCall: return echo(packet.body);
    case command::login:
    case command::simpleCall:
    case command::call: return answerFunction(line, packet, wrong, fault);
    default: return unsupported(packet.command);
  }
}

std::string Centre::serverInformation(std::string_view address, const WrongLengths& wrong) {
  constexpr std::uint8_t plainDigest = 1, cipherDigest = 2, wantsDictionaryDigests = 4;
  const SessionParams& params = keys_.params;
  CPolymer items;
  items.SetItem(item::publicKey, keys_.publicKey());
  setText(items, item::serverName, "演示交易中心");
  items.SetItem(item::time, bytesOf(std::uint64_t{clock_.serverNow()}));
  items.SetItem(item::textCodePage, bytesOf(std::uint32_t{foundation::kGbkPage}));
  items.SetItem(item::dictionaryCodePage, bytesOf(std::uint32_t{foundation::kGbkPage}));
  items.SetItem(item::keyType, bytesOf(params.keyType));
  items.SetItem(item::options, bytesOf(std::uint32_t{0}));
  if (!controls.notice.empty()) setText(items, item::notice, controls.notice);
  // Left out altogether when there is no signature.
  if (const std::string signature = keys_.signature(); !signature.empty()) items.SetItem(item::signature, signature);

  ByteWriter out;
  // The last four bytes of the address, which must have at least that many. The order of the
  // writes from here on is the layout of the reply.
  out.append(address.substr(address.size() - 4));
  out.u16(0);
  out.append("SIM");
  out.zeros(8 + 1 + 6 + 1);  // the rest of the short name, server mode, channel parameters, flags
  out.u8(params.keyIndex);
  out.u8(params.algorithm);
  out.u8(params.parameter);
  // With both digests on, this is 1 + 2 + 4 = 7. The dictionary bit is always set, because
  // setUnlessHeld compares the digests that the client sends.
  out.u8((params.plainDigest ? plainDigest : 0) | (params.cipherDigest ? cipherDigest : 0) | wantsDictionaryDigests);
  out.u8(params.hash);
  out.zeros(2 + 8);  // more flags, host values
  appendSized(out, items.GetBlock(), wrong.items);
  return out.take();
}

std::optional<Reply> Centre::answerKeys(Line& line, BodyCipher& cipher, std::string_view body,
                                        const WrongLengths& wrong) {
  ByteReader in(body);
  in.seek(16);
  const bool wantsKey = in.u32() & 1;
  const std::size_t keyLength = in.u16();
  // The key's field has a fixed size, of which only the first keyLength bytes count. They are
  // copied because they get deciphered in place.
  std::string clientKey(in.bytes(keyBlockSize).substr(0, keyLength));
  in.skip(16);
  // Comes before the digests are read, so a request that ends without them is still accepted.
  if (!in.ok() || keyLength > keyBlockSize) return std::nullopt;
  const std::string_view firstHeld = in.bytes(digestSize), secondHeld = in.bytes(digestSize);  // may be missing

  cipher.decipherBlocks(clientKey);
  // An empty key means that the client asked for none and is no failure; only a missing value is.
  const auto sessionKey = wantsKey ? keys_.newSessionKey(clientKey, cipher) : std::string();
  // The size has to be checked here, as the padding below subtracts it from the size of the block.
  if (!sessionKey || sessionKey->size() > keyBlockSize) return refusal(Family::trading, -command::keys, "密钥交换失败");
  CPolymer items;
  setUnlessHeld(items, item::firstEntryDictionary, dictionariesOf(line).entry, firstHeld);
  setUnlessHeld(items, item::secondEntryDictionary, dictionariesOf(line).empty, secondHeld);

  ByteWriter out;
  out.u16(std::uint16_t(sessionKey->size()));
  out.append(*sessionKey);
  // The item block must start at a fixed place, so a key of 128 bytes is followed by 388 zeros.
  out.zeros(keyBlockSize - sessionKey->size());
  appendSized(out, items.GetBlock(), wrong.items);
  return replyOf(command::keys, cipher.encipheredBlocks(out.take()));
}

std::optional<Reply> Centre::answerBranch(Line& line, std::string_view body, const WrongLengths& wrong) {
  constexpr int functionTypes = 4;
  const Dictionaries& dictionaries = dictionariesOf(line);
  ByteReader in(body);
  in.skip(8);
  CPolymer items;
  setUnlessHeld(items, item::configuration, branchConfiguration(), in.bytes(digestSize));
  setText(items, item::branchName, "演示营业部");
  // In download mode this item takes the place of the dictionaries, and the client's digests of
  // them aren't even read. answerDownload then serves them in pieces.
  if (controls.download) items.SetItem(item::download, "\1");
  // The digests follow one another in the order of the types, so each round must read one. Only
  // type 0 has any functions.
  for (int type = 0; type < functionTypes && !controls.download; ++type)
    setUnlessHeld(items, std::uint8_t(item::firstDictionary + type),
                  type == 0 ? dictionaries.functions : dictionaries.empty, in.bytes(digestSize));
  if (!in.ok()) return std::nullopt;

  ByteWriter out;
  out.zeros(8);
  appendSized(out, items.GetBlock(), wrong.items);
  return replyOf(command::branch, out.take());
}

std::optional<Reply> Centre::answerDownload(Line& line, std::string_view body) {
  ByteReader in(body);
  in.skip(4);
  const std::string_view dictionary = in.u8() == 0 ? dictionariesOf(line).functions : dictionariesOf(line).empty;
  const std::string_view held = in.bytes(digestSize);
  in.skip(4);
  const std::uint32_t received = in.u32();
  // Having received exactly the whole size is fine and gives an empty piece; beyond it there is
  // nothing to cut from.
  if (!in.ok() || received > dictionary.size()) return std::nullopt;

  const std::string digest = md5Of(dictionary);
  ByteWriter out;
  out.append(digest);
  out.u32(std::uint32_t(dictionary.size()));
  out.u32(received);
  // The client asks again with the number of bytes it has: 20,000 bytes go out as 8,192, 8,192 and
  // 3,616. A matching digest counts only at the start, and then the piece is empty while the size
  // is still given.
  appendSized(out, received == 0 && held == digest ? "" : dictionary.substr(received, downloadChunk));
  return replyOf(command::download, out.take());
}

Reply Centre::answerFunction(Line& line, const Packet& packet, const WrongLengths& wrong,
                             const std::optional<Fault>& fault) {
  const Function* function = findFunction(packet.function);
  if (!function) return unsupported(packet.function);
  const bool isLogin = function->number == kLoginFunction;
  const Customer* customer = customerOf(broker_, packet.request);
  // Tested before the function runs, so a kicked customer's request changes nothing in the books.
  // A login passes, and lifts the ban below if it succeeds.
  if (const auto kicked = line.kicked.find(customer); kicked != line.kicked.end() && !isLogin)
    return refusal(Family::trading, kickedOut, kicked->second);

  const int lastOrder = broker_.lastOrderNumber();
  const Result result = callFunction(broker_, *function, packet.request);
  if (isLogin && !result.refusal) {
    line.customers.insert(customer);
    line.kicked.erase(customer);
  }
  // A higher last number shows that this call entered an order. Only then is the control read and
  // switched off, so it waits through other calls and hits a single order.
  if (broker_.lastOrderNumber() != lastOrder && std::exchange(controls.orderTimeout, false)) {
    TradeOrder& order = *broker_.order(broker_.lastOrderNumber());
    // The order is filled although the client gets no reply, so the books and what the client
    // knows differ, as after a real timeout.
    if (order.isOpen() && order.venue != Venue::issuer) broker_.fill(order, order.rest());
    return {};
  }

  ByteWriter out;
  // The head depends on the command: a call has one number before the record, a simple call two
  // and a login three.
  if (packet.command != command::call) out.u32(0);
  if (packet.command == command::login) out.u32(started_);
  out.i32(0);
  // A page size of 0 in the controls leaves the function's own in force.
  const Page page{packet.request.bytes(field::position), controls.pageSize ? controls.pageSize : function->pageSize,
                  wrong.count};
  std::string record = writeRecord(result, function->columns, page);
  // Resized before its length is written, so the two still agree; only wrong.text makes them
  // differ.
  if (fault) fault->resize("record", record);
  appendSized(out, record, wrong.text);
  return replyOf(packet.command, out.take());
}

// Builds a packet that answers no request, and gives nothing for codes other than the three
// handled here.
std::optional<std::string> centrePush(int code, std::string_view text) {
  ByteWriter body;
  if (code == command::message) {
    CPolymer items;
    // A message carries its text as an item with tag 0, after 12 zero bytes and the length of the
    // block.
    setText(items, 0, text);
    body.zeros(12);
    appendSized(body, items.GetBlock());
  } else if (code == command::job || code == command::state) {
    // These two carry the bare text without a length, between zeros: it starts at byte 26 for a
    // job and at byte 35 for a state.
    body.zeros(code == command::job ? 26 : 35);
    body.append(clibUtf8ToMultiByte(text).view());
    body.zeros(13);
  } else {
    return std::nullopt;
  }
  return packetOf(Family::trading, 0, {.command = std::uint16_t(code)}, {}, body.size(), body.bytes());
}

}  // namespace market::broker
