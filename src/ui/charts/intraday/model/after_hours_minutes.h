// The trades at the closing price, 15:05 to 15:30, summed up by the minute.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "marketdata/trades.h"

struct AfterHoursMinutes {
  // The trade that opens the session matches all orders that waited for it. It has a bar of its own, before 15:05.
  static constexpr int kFirstMinute = 4;

  std::array<std::int64_t, 30> volumes{};  // by the minute of the hour
  std::int64_t scale = 0;                  // a round volume that no minute exceeds
  float lastPrice = 0;
  int trades = 0;
  int endMinute = 0;  // after the last one with a trade

  int groups() const;   // of three minutes on the time axis; 1 at least
  int lastBar() const;  // its minute; 0 when there is none
};

// Trades after the half hour end the list.
AfterHoursMinutes afterHoursMinutesOf(std::span<const TickInfo> trades);
