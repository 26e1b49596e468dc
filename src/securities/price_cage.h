// The price cage: how far the price of an order may lie from the best prices of the book.
#pragma once

#include <optional>
#include <string_view>

namespace securities {

// The rules of a board. Tickets take them from the broker's answer, the order book from the code alone.
struct CageBoard {
  bool mainBoard = false, chiNext = false, star = false, beijing = false;
  bool thousandths = false;  // prices move by 0.001, not by 0.01

  bool hasCage() const { return mainBoard || chiNext || star || beijing; }
};
CageBoard cageBoardOf(int market, std::string_view code);

struct CageQuote {
  float bid = 0, ask = 0, last = 0, previousClose = 0;  // 0: there is none
  double upperLimit = 0, lowerLimit = 0;                // 0: there is none
  int phase = 0;                                        // of the quote; 2, 4 and 8 are auctions
};

// What a broker sets in place of the exchanges' numbers.
struct CageSettings {
  std::optional<float> rate;  // 0.02, in Beijing 0.05
  std::optional<int> ticks;   // 10, on all boards but STAR
};

struct ProtectivePrices {
  double highestBuy = 0, lowestSell = 0;  // 0 without a price to start from; -1 in an auction without a band
};

ProtectivePrices protectivePrices(int market, const CageBoard& board, const CageQuote& quote,
                                  const CageSettings& settings = {});

}  // namespace securities
