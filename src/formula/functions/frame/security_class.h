// What the functions need to know of a security's kind, and its shares at each bar.
#pragma once

#include <string_view>
#include <vector>

class CCalcContext;

namespace formula {

// 0 to 22 by setcode and code, such as 0 for Shenzhen's main board and 12 for Shanghai's warrants. Formulas have a
// classification of their own: it differs from the charts' (securities/price_limits.h) for bonds.
int CalcStockCategory(int setcode, std::string_view code);

// The shares of a lot, with the exceptions that formulas know.
float CalcVolumeUnit(int setcode, std::string_view code);
// By what `VOL` divides volumes: that unit, but bonds trade in lots of ten and formulas count each piece.
float volumeDivisorOf(int setcode, std::string_view code);
// By what `AMOUNT` divides the money of the bars: those of some markets hold it in millions.
float amountDivisorOf(int setcode);

// Shares; 0 where the chart doesn't know them.
struct BarCapital {
  float total = 0, flow = 0;
};

// One a bar.
std::vector<BarCapital> FetchBarCapital(const CCalcContext& context);

}  // namespace formula
