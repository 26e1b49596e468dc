// One accepted connection: the bytes that came and those that wait to go. It belongs to the loop's thread.
#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

namespace market {

class Connection {
 public:
  using Time = std::chrono::steady_clock::time_point;

  // What happens once a piece has gone.
  enum class Then { goOn, close, reset };
  struct Piece {
    std::string bytes{};
    Time notBefore{};
    std::size_t perWrite = 0;  // 0: as many as the system takes
    Then then = Then::goOn;
  };

  // Takes over the socket.
  Connection(int socket, int id, std::size_t listener);
  ~Connection();
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;

  int id() const { return id_; }
  std::size_t listener() const { return listener_; }  // which of the loop's ports
  int socket() const { return socket_; }
  // The client's address in 16 bytes, IPv4 in the last four, and its port.
  const std::string& address() const { return address_; }
  std::uint16_t port() const { return port_; }

  // What came and hasn't been taken yet.
  std::string_view input() const { return std::string_view(input_).substr(taken_); }
  void take(std::size_t count) { taken_ += count; }
  // From now on nothing is read.
  void stopReading() { deaf_ = true; }

  void send(Piece piece);
  void send(std::string bytes) { send(Piece{.bytes = std::move(bytes)}); }
  // Lets what waits go out first.
  void closeWhenSent() { send(Piece{.then = Then::close}); }
  void close() { open_ = false; }
  bool isOpen() const { return open_; }

  // For the loop.
  bool wantsToRead() const { return open_ && !deaf_; }
  bool wantsToWrite(Time now) const { return open_ && !output_.empty() && output_.front().notBefore <= now; }
  // When the next piece may go; the latest time when nothing waits.
  Time nextWrite() const { return output_.empty() ? Time::max() : output_.front().notBefore; }
  void read(Time now);
  void write(Time now);
  Time lastRead() const { return lastRead_; }

 private:
  void finish(Then then);

  int socket_;
  int id_;
  std::size_t listener_;
  std::string address_;
  std::uint16_t port_ = 0;
  std::string input_;
  std::size_t taken_ = 0;
  std::deque<Piece> output_;
  std::size_t waiting_ = 0;  // bytes in `output_`
  std::size_t written_ = 0;  // of its first piece
  bool open_ = true;
  bool deaf_ = false;
  Time lastRead_;
};

}  // namespace market
