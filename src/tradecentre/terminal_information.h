// What logins tell a broker about the user's terminal: 29 items, as one text or filled into a caller's template.
//
// `items` is a JSON object whose members replace the items of their names. All texts are GBK.
#pragma once

#include <string>
#include <string_view>

#include "foundation/address/ip_address.h"
#include "net/proxy_handshake.h"

class CSkepPeer;

namespace tradecentre {

// What doesn't change while the program runs. Lists have a comma between their items.
struct MachineFacts {
  std::string computerName = {}, userName = {}, osVersion = {}, memory = {};
  std::string hardwareAddresses = {}, ipv4Addresses = {}, ipv6Addresses = {};
  std::string program = {};
  std::string guid = {}, deviceGuid = {}, installationGuid = {};  // identifier_files.h

  static MachineFacts collect();  // without the identifiers
};

// What belongs to one connection; empty without one.
struct ConnectionFacts {
  std::string endpoint = {};  // "local address,port-remote address,port"
  IPADDR localAddress = {};
  std::string internetAddress = {}, internetPort = {};
  std::string proxy = {};
  bool isProxyFixed = false;  // `items` can't replace it

  static ConnectionFacts of(const CSkepPeer* peer, const net::ProxyChain& proxies);
};

// The items with ";" between them.
std::string machineInfoText(const MachineFacts& machine, const ConnectionFacts& connection, std::string_view items);

// The form with every "[Name]" of an item replaced; other names stay for the caller.
std::string filledMachineInfo(std::string_view form, const MachineFacts& machine, const ConnectionFacts& connection,
                              std::string_view items);

inline constexpr std::string_view kMobileMachineInfoForm =
    "[MTYPE];[LocalIp];[OSComputerName];[OSUserName];[MemInfo];[MPN];[HWID];[SystemInfo];[InternetIp];[Macs];[DiskSns];"
    "[IMEI];[DevGuid];[CVER];[BVER];[InstGuid];;[ICCID];[IMSI];[RMPN];[InternetPort];[NOSComputerName]";

}  // namespace tradecentre
