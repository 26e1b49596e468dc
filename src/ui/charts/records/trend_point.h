// The points of a trend chart: minutes of trading, moments of the call auction, and signals.
#pragma once

#include <QString>
#include <cstdint>

#include "ui/charts/records/kline_bar.h"

struct Minute_Unit {
  std::int16_t minute = 0;   // since midnight, at which the minute ends: the first one after 9:30 is 571
  float now = 0;             // last price of the minute
  float average = 0;         // of the day so far
  std::uint32_t nowvol = 0;  // see `minuteVolume`
  int volinstock = 0;        // open interest; 0 on the mainland's exchanges
  float lead = 0;            // lead indicator; only there
  float zaf = 0;             // no server sends these two
  std::uint32_t activeCapital = 0;

  bool operator==(const Minute_Unit&) const = default;
};

// Servers send a correction as a negative volume, which reads as a huge one. It counts as none.
constexpr std::uint32_t minuteVolume(std::int64_t sent) {
  return sent >= 0 && sent < 4'000'000'000 ? std::uint32_t(sent) : 0;
}

// A minute as formulas see it.
constexpr Analyse_Unit barOf(const Minute_Unit& point, int date) {
  return {.date = date,
          .time = point.minute * 60,
          .openp = point.now,
          .highp = point.now,
          .lowp = point.now,
          .closep = point.now,
          .volumn = float(minuteVolume(point.nowvol))};
}

struct Jhjj_Unit {
  int Second = 0;      // since midnight
  float fPrice = 0;    // at which orders would match
  int dwVolume = 0;    // matched
  int dwLeaveQty = 0;  // unmatched; the sign tells the side

  bool operator==(const Jhjj_Unit&) const = default;
};

// A move of the market that a trend chart marks, with up to three securities that took part in it.
struct Signal_Unit {
  std::int8_t SignalType = 0;
  std::int8_t SetCode1 = 0, SetCode2 = 0, SetCode3 = 0;
  std::int8_t bktype = 0;  // kind of the sector `bkcode`
  int SignalTime = 0;      // 1430
  float Data = 0;
  float Zaf1 = 0, Zaf2 = 0, Zaf3 = 0;  // changes of the three
  QString name{};                      // label of the mark
  QString Code1{}, Code2{}, Code3{};
  QString Name1{}, Name2{}, Name3{};
  QString desc{};
  QString bkcode{};

  bool isFalling() const { return SignalType == 3 || SignalType == 5 || SignalType == 7; }
};
