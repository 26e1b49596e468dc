// The listening socket of a small server in a test or a benchmark.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>

#include <cstdint>

// Lets a TCP socket listen on a free port of 127.0.0.1, and gives the port.
inline std::uint16_t listenOnLoopback(int socket) {
  sockaddr_in address = {};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t length = sizeof address;
  ::bind(socket, reinterpret_cast<sockaddr*>(&address), length);
  ::listen(socket, 128);
  ::getsockname(socket, reinterpret_cast<sockaddr*>(&address), &length);
  return ntohs(address.sin_port);
}
