/*
 * Measures how long a TCP connection to each of several hosts takes, without blocking the caller.
 * `start` gives every host a detached thread, which tries the host's addresses in turn until one
 * connects; a timer polls the shared `Run` and reports once, when all have finished or the time is
 * up. A host without a connection has an empty time. The threads touch nothing but their `Run`, so
 * they may outlast the object that started them.
 */
#include "ui/shell/speedtest/connect_times.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <mutex>
#include <thread>

namespace {

using ConnectClock = std::chrono::steady_clock;

bool isPublicIpv4(const std::string& text) {
  constexpr std::pair<std::uint32_t, int> localNetworks[] = {{0x00000000, 8}, {0x0A000000, 8},  {0x64400000, 10},
                                                             {0x7F000000, 8}, {0xA9FE0000, 16}, {0xAC100000, 12},
                                                             {0xC0A80000, 16}};
  in_addr address{};
  return inet_pton(AF_INET, text.c_str(), &address) == 1 && std::ranges::none_of(localNetworks, [&](auto network) {
           // Compares only the leading bits: 0x0A010203 against {0x0A000000, 8} leaves 0x00010203,
           // and shifted right by 24 that is 0, so the address is a local one.
           return (ntohl(address.s_addr) ^ network.first) >> (32 - network.second) == 0;
         });
}

using FoundAddresses = std::unique_ptr<addrinfo, decltype(&freeaddrinfo)>;

FoundAddresses lookUp(const std::string& host, int port, int flags) {
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_socktype = SOCK_STREAM;
  wanted.ai_flags = flags;
  const bool isFound = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found) == 0;
  return {isFound ? found : nullptr, freeaddrinfo};
}

bool connectsInTime(int descriptor, const addrinfo& address, ConnectClock::time_point deadline) {
  if (::connect(descriptor, address.ai_addr, address.ai_addrlen) == 0) return true;
  if (errno != EINPROGRESS) return false;
  pollfd wait{.fd = descriptor, .events = POLLOUT, .revents = 0};
  int ready = 0;
  do {
    // Rounded up, so that a remainder of 0.4 ms still waits; never below 0, because `poll` takes a
    // negative time as no limit. An interrupted wait computes the rest anew.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - ConnectClock::now());
    ready = ::poll(&wait, 1, std::max(int(left.count()), 0));
  } while (ready < 0 && errno == EINTR);
  // A refused connection also makes the socket ready; only its pending error tells the two apart.
  int error = 0;
  socklen_t size = sizeof error;
  return ready > 0 && getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

// Uses the system's socket calls: the sockets of net/ live in a table that may be destroyed before this thread ends.
ConnectTime timeAddress(const std::string& text, int port, ConnectClock::time_point deadline) {
  const FoundAddresses address = lookUp(text, port, AI_NUMERICHOST);
  const int descriptor = address ? ::socket(address->ai_family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0) : -1;
  if (descriptor < 0) return {};
  // The clock starts after the lookup and the creation of the socket, so the result is the time of
  // the connection alone.
  const auto start = ConnectClock::now();
  const bool stands = connectsInTime(descriptor, *address, deadline);
  const auto time = ConnectClock::now() - start;
  ::close(descriptor);
  return stands ? ConnectTime(time) : std::nullopt;
}

// Each address gets only its share of the time limit, so that a silent one doesn't block the later ones.
ConnectTime timeHost(const TimedHost& host, ConnectClock::time_point deadline) {
  if (host.port < 1 || host.port > 0xFFFF) return {};
  const std::vector<std::string> addresses = addressesToTry(host.name);
  auto left = std::ssize(addresses);
  for (const std::string& address : addresses) {
    const auto now = ConnectClock::now();
    // With 3000 ms and three addresses the first gets 1000 ms; if it fails after 100 ms, the
    // second gets 2900 / 2 = 1450 ms.
    if (const ConnectTime time = timeAddress(address, host.port, now + (deadline - now) / left--)) return time;
  }
  return {};
}

}  // namespace

std::vector<std::string> addressesToTry(const std::string& host) {
  // The second form is the same address behind the well-known NAT64 prefix, for networks that
  // offer IPv6 only.
  if (isPublicIpv4(host)) return {host, "64:ff9b::" + host};
  const FoundAddresses found = lookUp(host, 0, 0);
  std::vector<std::string> addresses;
  for (const addrinfo* entry = found.get(); entry; entry = entry->ai_next)
    if (char text[NI_MAXHOST];
        !getnameinfo(entry->ai_addr, entry->ai_addrlen, text, sizeof text, {}, 0, NI_NUMERICHOST))
      addresses.emplace_back(text);
  return addresses;
}

std::optional<int> fastestOf(const std::vector<ConnectTime>& times) {
  // An empty optional would normally compare as the smallest, so this order puts it last: {none,
  // 80 ms, 50 ms} gives index 2. If even the smallest is empty, no host connected.
  const auto fastest = std::ranges::min_element(times, [](const auto& a, const auto& b) { return a && (!b || a < b); });
  return fastest != times.end() && *fastest ? std::optional(int(fastest - times.begin())) : std::nullopt;
}

struct ConnectTimes::Run {
  ConnectClock::time_point deadline;
  std::mutex lock;  // for the rest
  std::vector<ConnectTime> times;
  std::size_t finished = 0;
};

void ConnectTimes::start(const std::vector<TimedHost>& hosts, std::chrono::milliseconds limit, Result done) {
  m_run = std::make_shared<Run>();
  m_run->deadline = ConnectClock::now() + limit;
  m_run->times.resize(hosts.size());
  for (std::size_t i = 0; i < hosts.size(); ++i) {
    // The copied pointer keeps the `Run` alive for a thread that ends after `collect` has dropped
    // it.
    std::thread([run = m_run, host = hosts[i], i] {
      const ConnectTime time = timeHost(host, run->deadline);
      const std::lock_guard guard(run->lock);
      run->times[i] = time;
      ++run->finished;
    }).detach();
  }
  m_done = std::move(done);
  m_tick = every(0.02, this, &ConnectTimes::collect);
}

void ConnectTimes::collect() {
  std::vector<ConnectTime> times;
  {
    const std::lock_guard guard(m_run->lock);
    // The deadline counts here as well, since a name lookup in a thread has no limit of its own.
    // Hosts still under way are reported without a time.
    if (m_run->finished < m_run->times.size() && ConnectClock::now() < m_run->deadline) return;
    times = m_run->times;
  }
  // Cleared before the callback; afterwards, this would throw away a run that the callback has
  // started.
  m_run.reset();
  m_tick.reset();
  m_done(times);
}
