#include "access/client/identity.h"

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

using namespace vyr::ulmex;

namespace vyr::ulmex {
namespace {

constexpr std::size_t kLongestList = 259;

std::string escaped(std::string_view utf8, std::size_t limit = CTAIdentity::kLongText) {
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

std::string machineInfoText(const MachineFacts& machine, const ConnectionFacts& connection, std::string_view items) {
  const bool connected = !connection.endpoint.empty();
  const std::string local = connected ? clibIPToText(connection.localAddress) : "";
  const bool ipv4 = !connected || clibIsIPv4Address(connection.localAddress);
  struct Field {
    const char* name;
    std::string_view value = {};
  };
  const std::array<Field, 29> fields = {{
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
      {"Guid"},
      {"InternetIp", connection.internetAddress},
      {"VolumeName"},
      {"FileSystemName"},
      {"VolumeSerialNumber"},
      {"SystemDriverNo"},
      {"SystemDriverSize"},
      {"ProductId"},
      {"ProductRevision"},
      {"SerialNumber"},
      {"", connection.proxy},
      {"SocketName", connection.endpoint},
      {"DevGuid"},
      {"InstGuid"},
      {"InternetPort", connection.internetPort},
      {"AMWTagInfo", machine.program},
      {"DevManufacturer"},
      {"DevModel"},
  }};

  const JsonHandle overrides = clibJsonParseText(items);
  std::string text;
  for (const Field& field : fields) {
    if (&field != fields.data()) text += ';';
    const JsonHandle given = *field.name ? clibJsonGetChild(overrides, field.name) : nullptr;
    if (given && clibJsonGetType(given) != JT_NULL)
      text += clibJsonGetString(given).view();
    else
      text += field.value;
  }
  return text;
}

}  // namespace vyr::ulmex
