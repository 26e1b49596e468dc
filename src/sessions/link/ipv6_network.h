// Networks that carry IPv6 only, and reach IPv4 servers through addresses that their resolver makes up (NAT64).
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

namespace vyr::mobile {

// What the system tells.
struct NetworkProbe {
  // This machine's address on a network that carries IPv6 only; empty on any other, and without a network. Sends
  // nothing and returns at once.
  std::function<std::string()> ipv6Only;
  // The made-up address of a name that has IPv4 addresses alone; empty when there is none. Waits for the resolver.
  std::function<std::string()> madeUpAddress;

  static NetworkProbe ofSystem();
};

// Any thread may ask.
class Ipv6Network {
 public:
  explicit Ipv6Network(NetworkProbe probe = NetworkProbe::ofSystem()) : probe_(std::move(probe)) {}

  // What stands before the four bytes of an IPv4 address, such as "64:ff9b::"; empty when such addresses are used as
  // they are. Nothing while the resolver is asked, which is done on a thread of its own: ask again, with a later `now`
  // in seconds. After three seconds the addresses are used as they are, until it answers.
  std::optional<std::string> prefix(std::int64_t now);

 private:
  struct LookUp;
  void startLookUp();

  const NetworkProbe probe_;
  std::mutex lock_;  // guards all below
  std::string network_;
  std::shared_ptr<LookUp> lookUp_;  // shared with its thread
  std::int64_t askedSince_ = 0;
};

}  // namespace vyr::mobile
