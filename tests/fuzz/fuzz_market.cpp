// What clients send to the market: whatever the bytes, a connection may end, the market goes on.
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <string_view>

#include "market/quotes/request_table.h"
#include "market/server.h"
#include "market/services/call_table.h"

namespace {

// The bytes as a connection brings them. Nobody reads the answers.
void receive(market::Server& server, std::string_view bytes) {
  static int id = 0;
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0) std::abort();
  (void)!write(ends[0], bytes.data(), bytes.size());
  close(ends[0]);
  const auto now = std::chrono::steady_clock::now();
  ++id;
  market::Connection connection(ends[1], id, std::size_t(id) % 4);
  connection.read(now);
  server.received(connection);
  connection.write(now);
  server.closed(connection);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static market::Server server({.at = 9 * 3600 + 20 * 60});
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  receive(server, bytes);

  // After a sound header: records of quotes and of named calls, which begin with what they ask for.
  if (size < 2) return 0;
  market::answerQuote(server.world(), std::uint16_t(data[0] | data[1] << 8), bytes);
  market::Session session{market::BodyCipher("key")};
  market::CallContext context{server.world(), server.identity(), session, server.cloud(), server.files()};
  const std::size_t name = std::min(bytes.find('\0'), size - 1);
  market::answerCall(context, bytes.substr(0, name), bytes.substr(name + 1));
  return 0;
}
