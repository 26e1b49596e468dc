/*
 * Sums the trades after the close by the minute of the hour, and answers how far they reach on the
 * time axis. The trades must come in order of time, as the first late one ends the loop.
 */
#include "ui/charts/intraday/model/after_hours_minutes.h"

#include <algorithm>

// Rounds up to whole groups: an endMinute of 10 gives (10 - 4 + 2) / 3 = 2.
int AfterHoursMinutes::groups() const { return std::max((endMinute - kFirstMinute + 2) / 3, 1); }

int AfterHoursMinutes::lastBar() const {
  for (int minute = int(volumes.size()) - 1; minute >= kFirstMinute; --minute)
    if (volumes[std::size_t(minute)] > 0) return minute;
  return 0;
}

AfterHoursMinutes afterHoursMinutesOf(std::span<const TickInfo> trades) {
  constexpr int opening = 5, closing = 30;
  const auto minuteOf = [](const TickInfo& trade) { return int(trade.second % 3600 / 60); };
  AfterHoursMinutes minutes;
  std::array<std::int64_t, closing + 1> sums{};
  for (const TickInfo& trade : trades) {
    int minute = minuteOf(trade);
    if (minute < 0 || minute > closing) break;
    // The first trade moves to minute 4 only if a second one shares minute 5; a lone trade stays
    // there.
    if (minutes.trades == 0 && minute == opening && trades.size() > 1 && minuteOf(trades[1]) == opening)
      minute = AfterHoursMinutes::kFirstMinute;
    sums[std::size_t(minute)] += trade.nowVol;
    minutes.lastPrice = trade.nowPrice;
    minutes.endMinute = std::max(minutes.endMinute, minute + 1);
    ++minutes.trades;
  }
  std::copy_n(sums.begin(), minutes.volumes.size(), minutes.volumes.begin());
  const std::int64_t highest = std::ranges::max(sums);
  // 3 gives 5, 23 gives 30, and no volume gives 0.
  minutes.scale = highest > 0 && highest <= 5 ? 5 : (highest + 9) / 10 * 10;
  return minutes;
}
