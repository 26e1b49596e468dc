// The internals of a peer: its connection with the pending socket operations, and the lock that triggers due reports.
#pragma once

#include <algorithm>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "net/skep/client_model.h"
#include "net/skep/peer.h"
#include "net/socket_engine.h"

// A posted operation holds its peer and its connection until it comes back.
struct SkepOperation : IocpOverlapped {
  std::shared_ptr<CSkepPeer> peer;
  std::shared_ptr<SkepConnection> connection;
  void (CSkepPeer::*then)() = nullptr;
};

// From the attempt to the return of the last operation, which may be long after the peer has given it up or has
// a new one.
struct SkepConnection {
  explicit SkepConnection(uint32_t connectionSerial) : serial(connectionSerial) {}
  ~SkepConnection() { close(); }
  SkepConnection(const SkepConnection&) = delete;
  SkepConnection& operator=(const SkepConnection&) = delete;

  // No buffer is touched any more when this returns.
  void close() {
    if (socket != -1) SockClose(std::exchange(socket, -1));
  }

  const uint32_t serial;
  int socket = -1;
  SkepOperation outgoing, incoming;
  size_t sent = 0;  // of the request that is being sent

  // --- while it is made ---
  std::chrono::steady_clock::time_point deadline = std::chrono::steady_clock::time_point::max();
  net::ProxyChain proxies = {};
  size_t hop = 0;  // the proxy that is spoken to; after the last one: the server
  net::ProxyTarget proxyTarget = {};
  net::ProxyStep proxyStep = {};
  std::string proxyRequest = {};

  // --- received bytes: `cut` of them are done with, the buffer is longer than what came ---
  std::string_view received() const { return {buffer.data() + cut, filled - cut}; }

  // Moves what is left to the front and makes room after it. The buffer grows with what really came, whatever
  // length a packet claims, and is its usual size again afterwards.
  void makeRoom(size_t packetLength) {
    constexpr size_t kUsual = 64 * 1024;
    const std::string_view left = received();
    const size_t size = std::max(kUsual, std::min(packetLength, left.size() * 2));
    if (size == buffer.size()) {
      std::memmove(buffer.data(), left.data(), left.size());
    } else {
      std::string next(left);
      next.resize(size);
      buffer.swap(next);
    }
    filled -= cut;
    cut = 0;
  }

  std::string buffer = {};
  size_t filled = 0, cut = 0;
  size_t packetLength = 0;  // of the packet that isn't complete yet; 0: there is none
  std::chrono::steady_clock::time_point packetBegan = {};
};

// The peer's lock. When the last of a thread's holds ends, the reports that are due by then go to the peer's thread.
class CSkepPeer::Locked {
 public:
  explicit Locked(CSkepPeer& peer) : peer_(std::static_pointer_cast<CSkepPeer>(peer.shared_from_this())) {
    peer_->lock_.lock();
    ++peer_->depth_;
  }
  ~Locked() {
    const bool deliver = --peer_->depth_ == 0 && !peer_->due_.empty() && !peer_->delivering_;
    if (deliver) peer_->delivering_ = true;
    const std::shared_ptr<CSkepCliModel> model = deliver ? peer_->model_ : nullptr;
    peer_->lock_.unlock();
    if (model)
      model->PostPeerEvent(peer_, peer_->number_);
    else if (deliver)
      peer_->DeliverReports();
  }
  Locked(const Locked&) = delete;
  Locked& operator=(const Locked&) = delete;

 private:
  const std::shared_ptr<CSkepPeer> peer_;
};
