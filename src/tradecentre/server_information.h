// What a trading centre says about itself at the start of a login: the body of answer 3002, deciphered.
//
//    0  [4]  the client's IPv4 address    24  u8   flags                     30  u16  flags, see `Feature`
//    4  u16  entry point                  25  u8   key index                 32  u32  host value 2
//    6  [11] short name                   26  u8   session algorithm         36  u32  host value 1
//   17  u8   2: ask for the address       27  u8   session parameter         40  u32  length
//   18  [6]  channel parameters           28  u8   0-1 digests; flags        44  tagged items
//                                         29  u8   hash type
//
//   3 where to ask for the address   14 data             30 time               42 kind of the key
//   4, 5, 7 tables                   22 notice           31, 46, 32, 45, 47    43 option word
//   6 public key, 29 its signature   24 name                session values     48 address and port
//   8, 9, 10 host texts              28 patch archive    33, 34 code pages
//
// Tables, key, data and texts are left out when the request named the digest of what the client has in its cache.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "net/skep/peer.h"
#include "tradecentre/disk_cache.h"

namespace tradecentre {

enum class CallKind { simple, login, function };

// How the calls of one kind are framed.
struct CallForm {
  std::uint16_t code = 0;
  bool hasPrefix = false;   // kind, length, and three numbers that name the request
  bool hasReserve = false;  // 32 zero bytes
};

// What stays in the host's cache file.
struct HostMemory {
  CodePages codePages;
  std::string entryTable, branchTable, thirdTable;  // whole records of 48, 43 and 48 bytes
  std::uint32_t value1 = 0, value2 = 0;
  std::array<std::string, 3> texts;
  std::string serverKey, data;

  static HostMemory load(const CTcCacheStorage& file);
  void store(CTcCacheStorage& file) const;
};

struct ServerInformation {
  // Bits of the word at 30.
  enum Feature : std::uint16_t {
    longKeyRequest = 1 << 6,
    combinedLogin = 1 << 8,
    dictionaryLengths = 1 << 10,
    longDictionaryTags = 1 << 11,
    protocolFlag4 = 1 << 13,
    protocolFlag1 = 1 << 14,
  };
  // Bits of the byte at 28.
  enum Option : std::uint8_t { dictionaryDigests = 1 << 2, noticeFlag = 1 << 3 };

  HostMemory host;
  SkepInetAddr internetAddress;
  std::string addressServer;  // "host,port" when the client is to ask there
  bool asksForAddress = false;
  std::uint16_t entryPoint = 0;
  std::string shortName, name;  // the latter with the kind of the key
  std::array<std::uint8_t, 6> channelParameters = {2};
  std::uint8_t flags = 0, options = 0;
  std::uint16_t features = 0;
  std::uint32_t optionWord = 0;
  net::SessionParams session;
  std::array<std::uint32_t, 5> sessionValues{};
  std::optional<std::int64_t> time;  // seconds since 1970
  std::string notice, patchArchive;
  std::optional<std::string> keySignature;

  bool has(Feature feature) const { return features & feature; }
  CallForm formOf(CallKind kind) const;
};

// `known` fills in what the answer leaves out. Nothing for an answer that is shorter than it says.
std::optional<ServerInformation> readServerInformation(std::string_view body, HostMemory known);

// "(RSA-4)"; empty for an unknown kind.
std::string keyDescription(const net::SessionParams& params);

}  // namespace tradecentre
