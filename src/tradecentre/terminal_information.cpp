#include "tradecentre/terminal_information.h"

#include <unistd.h>

#include <array>

#include "foundation/config/json/json_parser.h"
#include "foundation/config/json/json_value.h"
#include "foundation/system/files.h"
#include "foundation/system/host.h"
#include "foundation/system/path_texts.h"
#include "foundation/text/escapes.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "net/skep/peer.h"

namespace tradecentre {
namespace {

constexpr std::size_t kLongestList = 259;

std::string escaped(std::string_view utf8, std::size_t limit = 63) {
  return std::string(clibEscapeText(FieldEscape::strict, clibUtf8ToMultiByte(utf8), limit));
}

void appendItem(std::string& list, std::string_view item) {
  if (!list.empty()) list += ',';
  list += item;
  list = foundation::leftGbk(list, kLongestList);
}

std::string firstAddress(const NetAdapter& adapter, bool (*isWanted)(std::string_view), const char* otherwise) {
  for (const std::string& address : adapter.addresses)
    if (isWanted(address)) return address;
  return otherwise;
}

std::string physicalMemory() {
  const long pages = sysconf(_SC_PHYS_PAGES), pageSize = sysconf(_SC_PAGESIZE);
  return std::to_string(pages > 0 && pageSize > 0 ? std::int64_t(pages) * pageSize >> 20 : 0) + "M";
}

struct TerminalItem {
  std::string_view name;
  std::string value = {};
};

std::array<TerminalItem, 29> terminalItems(const MachineFacts& machine, const ConnectionFacts& connection,
                                           std::string_view given) {
  const bool connected = !connection.endpoint.empty();
  const std::string local = connected ? clibIPToText(connection.localAddress) : "";
  const bool ipv4 = !connected || clibIsIPv4Address(connection.localAddress);
  std::array<TerminalItem, 29> items = {{
      {"LocalIp", local},
      {"OSComputerName", machine.computerName},
      {"OSUserName", machine.userName},
      {"MemInfo", machine.memory},
      {"CpuInfo"},
      {"CpuId"},
      {"OSVer", machine.osVersion},
      {"Ip", ipv4 ? machine.ipv4Addresses : machine.ipv6Addresses},
      {"Macs", machine.hardwareAddresses},
      {"DiskSns"},
      {"BiosSn"},
      {"Guid", machine.guid},
      {"InternetIp", connection.internetAddress},
      {"VolumeName"},
      {"FileSystemName"},
      {"VolumeSerialNumber"},
      {"SystemDriverNo"},
      {"SystemDriverSize"},
      {"ProductId"},
      {"ProductRevision"},
      {"SerialNumber"},
      {"ProxyAddress", connection.proxy},
      {"SocketName", connection.endpoint},
      {"DevGuid", machine.deviceGuid},
      {"InstGuid", machine.installationGuid},
      {"InternetPort", connection.internetPort},
      {"AMWTagInfo", machine.program},
      {"DevManufacturer"},
      {"DevModel"},
  }};

  const JsonHandle overrides = clibJsonParseText(given);
  for (TerminalItem& item : items) {
    const JsonHandle value = clibJsonGetChild(overrides, item.name);
    if (value && clibJsonGetType(value) != JT_NULL && !(connection.isProxyFixed && item.name == "ProxyAddress"))
      item.value = clibJsonGetString(value).view();
  }
  return items;
}

}  // namespace

MachineFacts MachineFacts::collect() {
  MachineFacts facts{.computerName = escaped(GetComputerName()),
                     .userName = escaped(GetUserName()),
                     .osVersion = escaped(GetOSName()),
                     .memory = physicalMemory(),
                     .hardwareAddresses = {},
                     .ipv4Addresses = {},
                     .ipv6Addresses = {},
                     .program = escaped(clibGetFileName(GetModuleFileName()), 511)};
  for (const NetAdapter& adapter : GetNetAdapterList()) {
    if (!adapter.isDevice) continue;  // virtual adapters and tunnels say nothing about the machine
    appendItem(facts.hardwareAddresses,
               clibMacToText(adapter.hardwareAddress) + (adapter.type == NetAdapter::ethernet ? "" : "*"));
    appendItem(facts.ipv4Addresses, firstAddress(adapter, clibIsIPv4Text, "0.0.0.0"));
    appendItem(facts.ipv6Addresses, firstAddress(adapter, clibIsIPv6Text, "::"));
  }
  return facts;
}

ConnectionFacts ConnectionFacts::of(const CSkepPeer* peer, const net::ProxyChain& proxies) {
  ConnectionFacts facts;
  if (peer) {
    const SkepInetAddr internet = peer->GetBestInetAddr();
    facts = {.endpoint = peer->GetEndpointText(),
             .localAddress = peer->GetLocalAddr(),
             .internetAddress = internet.isSet() ? clibIPToText(internet.address) : "",
             .internetPort = std::to_string(internet.port)};
  }
  for (const net::Proxy& proxy : proxies.hops)
    if (proxy.type != net::ProxyType::none) facts.proxy = proxy.host;
  return facts;
}

std::string machineInfoText(const MachineFacts& machine, const ConnectionFacts& connection, std::string_view items) {
  std::string text;
  for (const TerminalItem& item : terminalItems(machine, connection, items)) text += item.value + ';';
  text.pop_back();
  return text;
}

std::string filledMachineInfo(std::string_view form, const MachineFacts& machine, const ConnectionFacts& connection,
                              std::string_view items) {
  TClibStr text(form);
  for (const TerminalItem& item : terminalItems(machine, connection, items)) {
    const std::string name = item.name == "Ip" ? "IP" : std::string(item.name);
    text.Replace(('[' + name + ']').c_str(), item.value.c_str());
  }
  return std::string(text.view());
}

}  // namespace tradecentre
