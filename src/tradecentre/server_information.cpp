#include "tradecentre/server_information.h"

#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/text/gbk_steps.h"
#include "tradecentre/call_codes.h"

using foundation::ByteReader;

namespace tradecentre {
namespace {

// A part of the memory that is kept as bytes.
struct KeptBytes {
  std::string HostMemory::*member;
  std::uint8_t answerTag, cacheTag;
  std::size_t recordSize;
};
constexpr KeptBytes kKeptBytes[] = {{&HostMemory::entryTable, 4, 0, 48},
                                    {&HostMemory::branchTable, 5, 1, 43},
                                    {&HostMemory::thirdTable, 7, 2, 48},
                                    {&HostMemory::serverKey, 6, 9, 1},
                                    {&HostMemory::data, 14, 10, 1}};
constexpr std::uint8_t kCachedValue1 = 4, kCachedValue2 = 5, kCachedHostTexts = 6, kHostTextsTag = 8;

std::uint32_t itemNumber(const CPolymer& items, std::uint8_t tag, std::uint32_t otherwise = 0) {
  ByteReader in(items.GetItem(tag).value_or(""));
  const std::uint32_t number = in.u32();
  return in.ok() ? number : otherwise;
}

void takeHostItems(const CPolymer& items, HostMemory& host) {
  const CodePages usual;
  host.codePages = {itemNumber(items, 33, usual.text), itemNumber(items, 34, usual.dictionary)};
  for (const KeptBytes& kept : kKeptBytes)
    if (const auto bytes = items.GetItem(kept.answerTag))
      host.*kept.member = bytes->substr(0, bytes->size() / kept.recordSize * kept.recordSize);
  if (!items.HasItem(kHostTextsTag)) return;
  for (std::uint8_t i = 0; i < host.texts.size(); ++i) host.texts[i] = items.GetString(kHostTextsTag + i);
}

void takeServerItems(const CPolymer& items, ServerInformation& server) {
  server.addressServer = items.GetString(3);
  server.notice = foundation::leftGbk(items.GetString(22), 4095);
  server.patchArchive = items.GetItem(28).value_or("");
  if (const auto signature = items.GetItem(29)) server.keySignature = *signature;
  if (ByteReader time(items.GetItem(30).value_or("")); time.size() >= 8) server.time = time.i64();
  std::ranges::transform(std::array<std::uint8_t, 5>{31, 46, 32, 45, 47}, server.sessionValues.begin(),
                         [&](std::uint8_t tag) { return itemNumber(items, tag); });
  server.session.publicKeyType = ByteReader(items.GetItem(42).value_or("")).u8();
  server.optionWord = itemNumber(items, 43);
  if (ByteReader address(items.GetItem(48).value_or("")); address.size() >= 18) {
    std::ranges::copy(address.bytes(16), server.internetAddress.address.bytes.begin());
    server.internetAddress.port = address.u16();
  }
  const std::string name(items.HasItem(24) ? items.GetString(24) : server.shortName);
  server.name = foundation::leftGbk(name + keyDescription(server.session), 127);
}

}  // namespace

HostMemory HostMemory::load(const CTcCacheStorage& file) {
  HostMemory host;
  host.codePages = file.GetCodePages();
  for (const KeptBytes& kept : kKeptBytes)
    if (const std::string_view bytes = file.GetItem(kept.cacheTag); bytes.size() % kept.recordSize == 0)
      host.*kept.member = bytes;
  host.value1 = file.GetDword(kCachedValue1);
  host.value2 = file.GetDword(kCachedValue2);
  for (std::uint8_t i = 0; i < host.texts.size(); ++i) host.texts[i] = file.GetString(kCachedHostTexts + i);
  return host;
}

void HostMemory::store(CTcCacheStorage& file) const {
  file.SetCodePages(codePages);
  for (const KeptBytes& kept : kKeptBytes) file.SetItem(kept.cacheTag, this->*kept.member);
  file.SetDword(kCachedValue1, value1);
  file.SetDword(kCachedValue2, value2);
  for (std::uint8_t i = 0; i < texts.size(); ++i) file.SetString(kCachedHostTexts + i, texts[i]);
}

CallForm ServerInformation::formOf(CallKind kind) const {
  const bool prefixed = optionWord & 4;
  if (kind == CallKind::simple) return {prefixed ? code::prefixedSimpleCall : code::simpleCall, prefixed, false};
  if (kind == CallKind::login) {
    const bool reserved = optionWord & 1;
    return {prefixed ? code::prefixedLogin : reserved ? code::reservedLogin : code::login, prefixed, reserved};
  }
  const bool reserved = (optionWord & 3) == 3;
  const std::uint16_t unprefixed = reserved ? code::reservedFunctionCall : code::functionCall;
  return {prefixed ? code::prefixedFunctionCall : unprefixed, prefixed, reserved};
}

std::optional<ServerInformation> readServerInformation(std::string_view body, HostMemory known) {
  constexpr std::uint8_t kAskForAddress = 2;
  ByteReader in(body);
  ServerInformation server;
  server.host = std::move(known);
  server.internetAddress.address = clibIPFromIPv4({in.u8(), in.u8(), in.u8(), in.u8()});
  server.entryPoint = in.u16();
  server.shortName = foundation::leftGbk(in.text(11), 10);
  server.asksForAddress = in.u8() == kAskForAddress;
  for (std::uint8_t& parameter : server.channelParameters) parameter = in.u8();
  server.flags = in.u8();
  server.session = {.keyIndex = in.u8(), .sessionAlgorithm = in.u8(), .sessionParam = in.u8()};
  server.options = in.u8();
  server.session.macPlain = server.options & 1;
  server.session.macCipher = server.options & 2;
  server.session.hashType = in.u8();
  server.features = in.u16();
  server.host.value2 = in.u32();
  server.host.value1 = in.u32();
  const std::string_view block = in.bytes(in.u32());
  if (!in.ok()) return std::nullopt;

  CPolymer items;
  items.Attach(block);  // those of a block that can't be read count as missing
  takeHostItems(items, server.host);
  takeServerItems(items, server);
  return server;
}

std::string keyDescription(const net::SessionParams& params) {
  constexpr const char* kNames[] = {"RSA", "RSA2", "ECC1", "SM2", "ECC2"};
  if (params.publicKeyType >= std::size(kNames)) return {};
  return "(" + std::string(kNames[params.publicKeyType]) + "-" + std::to_string(params.keyIndex) + ")";
}

}  // namespace tradecentre
