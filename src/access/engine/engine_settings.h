// The engine's settings: attributes of the elements below TAEngine in the server list, such as Balance/TimeLimit.
#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "access/values.h"
#include "net/skep/peer_options.h"

class CXMLProfileSection;

namespace vyr::ulmex {

// When a client that has a choice of hosts stops waiting for answers, beside what open_job.h says.
struct BalanceSettings {
  bool nearest = false;    // UseMT: as if there were many hosts
  bool firstWins = false;  // JustNet
  std::chrono::milliseconds timeLimit{8'000};
  std::uint32_t reachLimit = 0;  // answers that are enough
  bool byEntryPoint = false;     // ByEPID, for trading centres
  bool sslBalance = true;        // for trading over HTTP
};

struct HeartbeatSettings {
  std::chrono::seconds span{20};
  bool onIdle = false;      // only when nothing else was sent
  bool noQueue = false;     // JustNoQueue: not while requests wait
  bool keepSilent = false;  // InetDebug: connections without a sign of life stay
};

struct EngineSettings {
  std::uint32_t ioThreads = 2;
  std::chrono::milliseconds jobTimeout{15'000};
  std::int32_t maxQueueDepth = -1;
  std::chrono::seconds channelCheck{10};
  SkepPeerOptions peerOptions;
  BalanceSettings balance;
  HeartbeatSettings heartbeat;

  struct Log {
    bool on = false;
    int level = 3;
    std::int64_t maxSize = 0x40000000;
    std::string path;
  } log;
  struct Certificates {
    std::string folder, file;  // the file may be empty
  };
  std::vector<Certificates> certificates;
  std::string localKeyPath;
  // PELNO: the clients of trading centres.
  struct Centres {
    bool enabled = true;
    std::string workPath;  // for their cache; empty: the program's cache folder
  } centres;

  // `engine` is the element TAEngine; without one, everything has its usual value.
  static EngineSettings read(const CXMLProfileSection& engine);
};

// Only the elements Proxy and VyrProxy.
void readProxies(const CXMLProfileSection& engine, SkepPeerOptions& options);

// The same from named parameters; other keys give false.
//   "ProXY"      type, server, port, authorization, user, password, DNS, exclude
//   "ProXYEx"    type, server, port, authorization, user, password, domain, DNS, exclude
//   "VYRProXY"   type, server, port
bool setProxy(std::string_view key, const Values& arguments, SkepPeerOptions& options);

}  // namespace vyr::ulmex
