#include "sessions/link/ipv6_network.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <unistd.h>

#include <system_error>
#include <thread>
#include <utility>

#include "foundation/address/ip_address.h"

namespace vyr::mobile {
namespace {

constexpr std::int64_t kPatienceSeconds = 3;
constexpr const char* kProbeName = "ipv4only.arpa";

// From where packets to that address would leave; empty when no route leads there. Connecting a datagram socket sends
// nothing.
std::string sourceOfPacketsTo(std::string_view text) {
  sockaddr_storage address{};
  socklen_t length = clibIPToSockAddr(clibParseIP(text), 9, 0, address);
  const int descriptor = ::socket(address.ss_family, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (descriptor < 0) return {};
  auto* const plain = reinterpret_cast<sockaddr*>(&address);
  const bool hasRoute = ::connect(descriptor, plain, length) == 0;
  length = sizeof address;
  const bool isKnown = hasRoute && ::getsockname(descriptor, plain, &length) == 0;
  ::close(descriptor);
  return isKnown ? clibIPToText(clibSockAddrToIP(plain)) : std::string();
}

std::string ipv6OnlyOfSystem() {
  return sourceOfPacketsTo("192.0.0.170").empty() ? sourceOfPacketsTo("64:ff9b::c000:aa") : std::string();
}

std::string madeUpAddressOfSystem() {
  addrinfo wanted{};
  wanted.ai_family = AF_INET6;
  wanted.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (getaddrinfo(kProbeName, nullptr, &wanted, &found) != 0) return {};
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);
  char text[INET6_ADDRSTRLEN] = "";
  inet_ntop(AF_INET6, &reinterpret_cast<const sockaddr_in6*>(found->ai_addr)->sin6_addr, text, sizeof text);
  return text;
}

}  // namespace

NetworkProbe NetworkProbe::ofSystem() { return {ipv6OnlyOfSystem, madeUpAddressOfSystem}; }

struct Ipv6Network::LookUp {
  std::mutex lock;
  std::optional<std::string> address;  // unset until the resolver has answered
};

// Nobody can stop a thread that waits for the resolver, so it shares nothing but its result.
void Ipv6Network::startLookUp() {
  lookUp_ = std::make_shared<LookUp>();
  try {
    std::thread([lookUp = lookUp_, ask = probe_.madeUpAddress] {
      std::string address = ask();
      const std::lock_guard guard(lookUp->lock);
      lookUp->address = std::move(address);
    }).detach();
  } catch (const std::system_error&) {
    lookUp_->address = "";
  }
}

std::optional<std::string> Ipv6Network::prefix(std::int64_t now) {
  const std::string network = probe_.ipv6Only();
  const std::lock_guard guard(lock_);
  if (std::exchange(network_, network) != network) lookUp_ = nullptr;
  if (network.empty()) return "";
  if (!lookUp_) {
    askedSince_ = now;
    startLookUp();
  }
  std::optional<std::string> address;
  {
    const std::lock_guard answerGuard(lookUp_->lock);
    address = lookUp_->address;
  }
  if (!address) return now - askedSince_ < kPatienceSeconds ? std::nullopt : std::optional<std::string>("");
  if (address->empty()) startLookUp();  // for the next one who asks
  // The last two groups are the IPv4 address.
  return address->substr(0, address->rfind(':', address->rfind(':') - 1) + 1);
}

}  // namespace vyr::mobile
