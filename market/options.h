// How a market starts, and where it listens.
#pragma once

#include <cstdint>
#include <filesystem>
#include <stdexcept>
#include <string>

namespace market {

struct Options {
  std::uint64_t seed = 1;
  int day = 2026'03'02;         // always a trading day
  int at = 10 * 3600;           // seconds after midnight, UTC+8
  double speed = 0;             // seconds of the market in one of the real clock; 0: only `advance` moves it
  std::uint16_t port = 0;       // the first of four, the others follow in steps of 2; 0: four free ones
  std::filesystem::path log{};  // a line for every request; empty: none
};

// All on 127.0.0.1.
struct Ports {
  std::uint16_t quotes = 0, services = 0, trading = 0, web = 0;
};
enum class Role { quotes, services, trading, web };

struct PortTaken : std::runtime_error {
  explicit PortTaken(int port) : std::runtime_error("port " + std::to_string(port) + " of 127.0.0.1 is taken") {}
};

}  // namespace market
