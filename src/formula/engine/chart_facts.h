// What a chart answers while its formula runs: everything that the bars don't carry.
//
// A chart sets its callbacks before each calculation (`CMainCalcInterface::SetDataCallbacks`); an empty one means
// that it doesn't answer. Function bodies ask through functions/frame/host_data.h.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

namespace formula {

// The kinds of data by their number; 0 to 24 are the bars of that period (engine/bar.h). Each comment gives the size of
// one record in bytes.
namespace data {
constexpr int levelTwoDay = 31;      // 184
constexpr int position = 90;         // see functions/positions.cpp
constexpr int tradedSecurity = 91;   // see functions/positions.cpp
constexpr int capital = 101;         // 12, one per bar: it comes with the bar's date and goes back filled
constexpr int fiveLevels = 102;      // 161
constexpr int quote = 104;           // 103
constexpr int finance = 105;         // 201
constexpr int profile = 120;         // 200
constexpr int priceCage = 121;       // 12
constexpr int currentTime = 122;     // 96
constexpr int tradingMinutes = 130;  // see functions/market/live_quote.cpp
constexpr int extendedQuote = 163;   // 512
constexpr int exRights = 164;        // 29
constexpr int extras = 167;          // 512
constexpr int localDays = 168;       // see functions/market/finance.cpp
}  // namespace data

struct DataQuestion {
  std::string_view code;
  int setcode = 0;
  int dataType = 0;
  int count = 0;  // records that have room; -1 with an empty buffer asks how many there are
  // The first and the last bar of the calculation: from the lowest bit on u16 year, u8 month, day, hour, minute,
  // second.
  std::uint64_t from = 0, to = 0;
  int adjustment = 0;  // 0 none, 1 forward, 2 backward
  int last = 0;        // `count`, or the number that a kind of data wants here
};

// Fills whole records from the front and gives their number: 1 for a single record, 0 for "no data". A field that the
// chart doesn't know has all its bits set.
using DataCallback = std::function<int(const DataQuestion&, std::span<std::byte> records)>;
// Shows the user a message, UTF-8.
using MessageCallback = std::function<void(std::string_view text)>;
// Questions about blocks and calculations of the server's; more than 0 when it was answered.
using RequestCallback = std::function<int(int type, std::span<const std::byte> request, std::span<std::byte> answer)>;
// 0 how much can be sold, 1 money available, 2 an order.
using TradingCallback = std::function<int(int question, std::string_view code, int setcode,
                                          std::span<const std::byte> request, std::span<std::byte> answer)>;

struct ChartFacts {
  DataCallback data;
  MessageCallback message;
  RequestCallback request;
  TradingCallback trading;
};

}  // namespace formula
