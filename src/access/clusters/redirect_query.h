// Asks a server under which address it sees this machine.
//
//   query, 16 bytes                            answer
//    0  u8 12, u32 0, u8 0                      0  [12] not read
//    6  u16 6, u16 6, u16 4072, u32 1          12  u16 length of the text
//                                              14  u16 56: "address,port"   34: address
//
// When the server's name has no address, one of the hosts of connect.cfg beside the program takes its place:
// section HQHOST, HostNum, PrimaryHost (counted from 0, negative: any), IPAddress01, Port01 and so on.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "net/direct_connection.h"
#include "net/skep/peer.h"

namespace vyr::ulmex {

struct ServerAddress {
  std::string host;
  std::uint16_t port = 0;
  bool operator==(const ServerAddress&) const = default;
};

// "host,port" or "host:port".
ServerAddress parseServerAddress(std::string_view text);

// The host that a connect.cfg names; `random` chooses one of `n`. Nothing without one.
std::optional<ServerAddress> connectCfgHost(const std::string& content, std::uint32_t (*random)(std::uint32_t n));

// Waits up to eight seconds, unless the connection is cancelled. Nothing when no good answer comes.
std::optional<SkepInetAddr> ReadConnectCfgHost(DirectConnection& connection, ServerAddress server,
                                               const net::ProxyChain& proxies);

}  // namespace vyr::ulmex
