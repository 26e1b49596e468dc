// One bar of a chart. A series is a `std::vector` of them, oldest first.
#pragma once

#include <vector>

struct Analyse_Unit {
  int date = 0;  // 20240229
  int time = 0;  // seconds since midnight at which a bar of minutes ends; 0 for days and longer
  float openp = 0, highp = 0, lowp = 0, closep = 0;
  float amount = 0;  // money; 0 for kinds that have an open interest
  float volumn = 0;  // shares
  // Averages of the close over 5, 10 and 20 bars, the change as a ratio and as an amount. No server sends them.
  float maFive = 0, maTen = 0, maTwn = 0, zaf = 0, zad = 0;
  float fVolInStock = 0;  // open interest of futures and options
  // Futures: the settlement price. Shares: the float capital in 10,000 shares, negative on an ex-rights day.
  float fSettle = 0;

  bool operator==(const Analyse_Unit&) const = default;
};

// A value of large orders and the rates that belong to it.
struct DDE_Unit {
  float fvalue = 0;
  std::vector<float> wRatearr{};
};
