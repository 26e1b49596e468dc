// A quote server that does nothing but push.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <string>

#include "foundation/bytes/byte_writer.h"

#include "tests/support/loopback_listener.h"

// Listens on a loopback port, takes one visitor and writes ready-made packets to it, without
// reading what the visitor sends. The port is known once the constructor is done, so `serverList`
// can be given to a client at once; `accept` has to follow before the first `push`. `packets`
// builds the bytes apart from the sending, so that a caller can push the same string again and
// again.
class PushingServer {
 public:
  PushingServer() : listening_(::socket(AF_INET, SOCK_STREAM, 0)) { port_ = listenOnLoopback(listening_); }
  ~PushingServer() {
    ::close(visitor_);
    ::close(listening_);
  }
  PushingServer(const PushingServer&) = delete;
  PushingServer& operator=(const PushingServer&) = delete;

  // Its address, as cluster 100.
  std::string serverList() const {
    return "<Optional><TAEngine><ClusterGroup><Cluster ID='100'><Host ID='1' Addr='127.0.0.1' Port='" +
           std::to_string(port_) + "'/></Cluster></ClusterGroup></TAEngine></Optional>";
  }

  // A client that connected already is accepted as well.
  void accept() { visitor_ = ::accept(listening_, nullptr, nullptr); }

  void push(const std::string& packets) const {
    // A send may take only a part, so the next one starts at the first byte not yet taken.
    for (std::size_t sent = 0; sent < packets.size();)
      sent += std::size_t(std::max<ssize_t>(::send(visitor_, &packets[sent], packets.size() - sent, 0), 0));
  }

  // Quotes with five levels.
  static std::string packets(std::int64_t count) {
    constexpr std::uint16_t kBody = 200;
    foundation::ByteWriter out;
    for (; count > 0; --count) {
      out.u8(11);
      out.zeros(5);
      out.u16(kBody);
      out.u16(kBody);
      out.u16(200);
      out.u8(2);
      out.u8(100);
      out.u32(111);
      // The four bytes of the number above belong to the body: 4 + 196 = 200. With the 14 bytes
      // before it a packet has 214, so 1000 packets make 214,000 bytes.
      out.zeros(kBody - 4);
    }
    return out.take();
  }

 private:
  int listening_, visitor_ = -1;
  std::uint16_t port_ = 0;
};
