// How a connection is made and used. The client model holds the usual options; every peer has a copy to change.
#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <string>

#include "foundation/address/connection_options.h"
#include "net/proxy_handshake.h"

struct SkepPeerOptions {
  bool resetOnClose = false;  // closing doesn't wait for unsent data
  bool reuseAddress = false;
  bool noDelay = true;
  int window = 0;                 // the size that is asked for the socket's two buffers (see SockOption); 0: none
  size_t sendSegment = SIZE_MAX;  // most bytes of one send or receive
  size_t receiveSegment = SIZE_MAX;
  size_t largestPacket = 64 << 20;  // a longer one breaks the connection

  uint32_t compressionMode = 0;  // 0 never, 1 from the minimum size on, else always
  size_t compressionMinimum = 1024;

  net::ProxyChain proxies = {.hops = {}, .proxyResolves = true};
  std::string proxyExclude;  // for whoever chooses the proxies

  std::chrono::milliseconds connectTimeout{10'000};      // until the last proxy has agreed; 0: the usual
  std::chrono::milliseconds balanceTimeout{8'000};       // for whoever chooses the server
  std::chrono::milliseconds transactionTimeout{10'000};  // of requests without one of their own; 0: none
};

// Where to connect to. Only secure channels look at the option blocks.
struct SkepTarget {
  std::string name;  // of the server, for people
  std::string host;  // a name or an address
  uint16_t port = 0;
  uint32_t connectionType = 0;  // 3: through a secure channel, which this program doesn't have
  PEEROPTIONS peerOptions = {};
  TEXTOPTIONS textOptions = {};
  FLAGOPTIONS flagOptions = {};
};
