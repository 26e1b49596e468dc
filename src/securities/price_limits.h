// The highest and the lowest price of a day, from the previous close. Order book, tickets, formulas and the core all
// ask here.
#pragma once

#include <string_view>

namespace securities {

// The board of a code on the exchanges of the mainland, 0 to 22, as charts and formulas know it.
int stockType(int market, std::string_view code);

enum class Limit { lower, upper };

// To `decimals` (2 or 3); 0 without a limit. The board decides how far a price may move from the previous close, also
// for shares under special treatment ("ST"). On the main boards one whose reform isn't done ("S") has 5 %, and a share
// in its first five days ("N", "C") has none. The wider limits of a convertible bond's first day aren't known here.
// Beijing and the equities exchange never go beyond that rate, the others take the nearest price.
float priceLimit(Limit limit, std::string_view name, int market, std::string_view code, float previousClose,
                 int decimals);
// The same for a rate that the caller knows; below 0 for the lower limit.
float priceAfterMove(int market, float previousClose, double rate, int decimals);

}  // namespace securities
