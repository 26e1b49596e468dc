#include "foundation/system/host.h"

#include <ifaddrs.h>
#include <linux/if_packet.h>
#include <pwd.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "foundation/system/files.h"

namespace {

constexpr std::size_t kMostAddresses = 5;

NetAdapter& adapterNamed(std::vector<NetAdapter>& adapters, const char* name) {
  const auto known =
      std::find_if(adapters.begin(), adapters.end(), [&](const NetAdapter& a) { return a.name == name; });
  if (known != adapters.end()) return *known;
  const auto type = std::strcmp(name, "lo") == 0 ? NetAdapter::loopback : NetAdapter::ethernet;
  const bool isDevice = clibFileExists(std::string("/sys/class/net/") + name + "/device");
  return adapters.emplace_back(NetAdapter{type, static_cast<int>(adapters.size()), name, {}, {}, isDevice});
}

HardwareAddress hardwareAddressOf(const sockaddr* address) {
  sockaddr_ll link;
  std::memcpy(&link, address, sizeof link);
  HardwareAddress result;
  if (link.sll_halen == result.bytes.size()) std::copy_n(link.sll_addr, result.bytes.size(), result.bytes.begin());
  return result;
}

void addAddress(NetAdapter& adapter, const std::string& address) {
  auto& known = adapter.addresses;
  if (known.size() < kMostAddresses && std::find(known.begin(), known.end(), address) == known.end())
    known.push_back(address);
}

// Smaller comes first.
int rankOf(const NetAdapter& adapter) {
  if (adapter.type == NetAdapter::loopback) return 200;
  return adapter.isDevice ? 0 : 100;
}

}  // namespace

std::string GetComputerName() {
  utsname system{};
  uname(&system);
  return system.nodename;
}

std::string GetUserName() {
  std::string buffer(16 * 1024, '\0');
  passwd entry{};
  passwd* found = nullptr;
  getpwuid_r(geteuid(), &entry, buffer.data(), buffer.size(), &found);
  return found ? found->pw_name : std::to_string(geteuid());
}

std::string GetOSName() {
  utsname system{};
  uname(&system);
  return system.sysname;
}

std::vector<NetAdapter> GetNetAdapterList() {
  ifaddrs* first = nullptr;
  if (getifaddrs(&first) != 0) return {};
  const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> list(first, freeifaddrs);

  std::vector<NetAdapter> adapters;
  for (const ifaddrs* entry = first; entry; entry = entry->ifa_next) {
    NetAdapter& adapter = adapterNamed(adapters, entry->ifa_name);
    if (!entry->ifa_addr) continue;
    const int family = entry->ifa_addr->sa_family;
    if (family == AF_PACKET) adapter.hardwareAddress = hardwareAddressOf(entry->ifa_addr);
    if (family == AF_INET || family == AF_INET6) addAddress(adapter, clibIPToText(clibSockAddrToIP(entry->ifa_addr)));
  }
  std::erase_if(adapters, [](const NetAdapter& adapter) { return adapter.addresses.empty(); });
  std::stable_sort(adapters.begin(), adapters.end(),
                   [](const NetAdapter& a, const NetAdapter& b) { return rankOf(a) < rankOf(b); });
  return adapters;
}

HardwareAddress GetLocalMacForIP(const IPADDR& address) {
  const std::string text = clibIPToText(address);
  const auto adapters = GetNetAdapterList();
  for (const NetAdapter& adapter : adapters) {
    const bool hasAddress =
        std::find(adapter.addresses.begin(), adapter.addresses.end(), text) != adapter.addresses.end();
    if (hasAddress && !adapter.hardwareAddress.isNone()) return adapter.hardwareAddress;
  }
  for (const NetAdapter& adapter : adapters)
    if (adapter.type == NetAdapter::ethernet && !adapter.hardwareAddress.isNone()) return adapter.hardwareAddress;
  return clibRandomMac();
}
