// A client of the market that knows nothing but bytes: it writes packets by hand and reads what comes back.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace market::test {

// A packet of the quotes' family as it came.
struct Received {
  std::uint8_t coding = 0;  // compression and cipher, still in it
  std::uint32_t serial = 0;
  std::size_t plainLength = 0;
  std::uint16_t command = 0;
  int type = 0, mark = 0;
  std::string body{};  // as it travelled
};

class WireClient {
 public:
  // On 127.0.0.1, unless the last number is another; throws std::runtime_error.
  explicit WireClient(std::uint16_t port, int lastNumber = 1);
  ~WireClient();
  WireClient(const WireClient&) = delete;
  WireClient& operator=(const WireClient&) = delete;

  void sendBytes(std::string_view bytes);
  // A plain packet; gives its serial.
  std::uint32_t send(std::uint16_t command, std::string_view body, std::string_view option = {});
  // The bytes of such a packet.
  static std::string packet(std::uint16_t command, std::string_view body, std::string_view option = {},
                            std::uint32_t serial = 1, std::uint8_t coding = 0,
                            std::optional<std::size_t> plainLength = {});

  // The next packet; nothing when the connection ends, or nothing comes for some seconds.
  std::optional<Received> receive();
  std::string receiveBytes(std::size_t count);
  bool isClosed();  // waits for the end

  // The plain body of the answer, unpacked; empty when there is none.
  std::string ask(std::uint16_t command, std::string_view body, std::string_view option = {});
  std::string quote(const std::string& record);                    // 9908, its function from the record
  std::string call(std::string_view name, std::string_view body);  // 9803

 private:
  int socket_;
  std::uint32_t serial_ = 0;
};

std::string unpacked(const Received& packet);

}  // namespace market::test
