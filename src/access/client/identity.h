// Who a client says that it is, and what it tells about the machine.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/address/ip_address.h"

// A value: clients replace theirs whole, so that whoever holds one reads it without a lock. Texts are GBK, cut to their
// largest length. The password isn't here: the client keeps it masked.
struct CTAIdentity {
  static constexpr std::size_t kShortText = 15, kLongText = 63;

  std::string device, buildName;  // short
  std::uint16_t clientType = 0;
  std::uint32_t clientVer = 0;  // build << 16 | major << 8 | minor
  std::uint16_t entryPointId = 0;
  std::uint8_t persistentFlag = 1;
  std::uint8_t encryptLv = 2;  // 0 plain, 1 the transport key, 2 a session key
  bool weakAlgoRirm = true;    // a random transport key for each connection
  std::uint8_t idealPkiType = 0;
  std::string oemName, loginId, uniqueName;  // long
};

namespace vyr::ulmex {

// What doesn't change while the program runs. Lists have a comma between their items.
struct MachineFacts {
  std::string computerName = {}, userName = {}, osVersion = {}, memory = {};
  std::string hardwareAddresses = {}, ipv4Addresses = {}, ipv6Addresses = {};
  std::string program = {};

  static MachineFacts collect();
};

// What belongs to one connection; empty without one.
struct ConnectionFacts {
  std::string endpoint = {};  // "local address,port-remote address,port"
  IPADDR localAddress = {};
  std::string internetAddress = {}, internetPort = {};
  std::string proxy = {};
};

// The 29 fields with ";" between them that logins carry. `items` is a JSON object whose members replace the fields of
// their names; GBK.
std::string machineInfoText(const MachineFacts& machine, const ConnectionFacts& connection, std::string_view items);

}  // namespace vyr::ulmex
