#include "securities/price_cage.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "securities/market_numbers.h"
#include "securities/security_kinds.h"

namespace securities {
namespace {

constexpr double least = 0.00001;      // prices below this count as missing
constexpr double samePrice = 0.00009;  // prices closer than this count as equal

enum Phase { openingAuction = 2, closingAuction = 4, haltAuction = 8 };

float firstPrice(std::initializer_list<float> prices) {
  const auto found = std::find_if(prices.begin(), prices.end(), [](float price) { return price > least; });
  return found == prices.end() ? 0 : *found;
}

// Main-board shares without a limit of the day have a band in auctions.
ProtectivePrices auctionBand(int market, int phase, float base) {
  if (phase == openingAuction) return {9.0 * base, market == kShanghai ? 0.5 * base : 0.01};
  return {1.1 * base, 0.9 * base};
}

struct Grid {
  float scale;   // units of the price
  float rate;    // how far from the reference
  double ticks;  // but at least so many units; 0 without this rule
  bool beijing;  // rounds towards the reference
};

// In single precision 10.09 is slightly below 10.09, so the price would fall outside its own bound.
double onGrid(double price, const Grid& grid) { return std::round(price * grid.scale) / grid.scale; }

// The bound in ticks, unrounded. Whole ticks and hundredths of a percent keep it exact.
double exactBound(float reference, float rate, const Grid& grid) {
  return std::round(double(reference) * grid.scale) * (10000 + std::round(rate * 10000.0)) / 10000;
}

double highestBuy(float reference, const Grid& grid) {
  const double bound = exactBound(reference, grid.rate, grid);
  double price = (grid.beijing ? std::floor(bound) : std::round(bound)) / grid.scale;
  if (price > samePrice && std::abs(price - reference) < samePrice) price += 1 / grid.scale;
  return onGrid(grid.ticks > 0 ? std::max(price, reference + grid.ticks / grid.scale) : price, grid);
}

double lowestSell(float reference, const Grid& grid) {
  const double bound = exactBound(reference, -grid.rate, grid);
  double price = (grid.beijing ? std::ceil(bound) : std::round(bound)) / grid.scale;
  const double unit = 1 / grid.scale;
  if (price > samePrice && std::abs(price - reference) < samePrice) price = std::max(price - unit, unit);
  return onGrid(grid.ticks > 0 ? std::min(price, std::max(reference - grid.ticks / grid.scale, 0.01)) : price, grid);
}

}  // namespace

CageBoard cageBoardOf(int market, std::string_view code) {
  const Kind kind = kindOf(market, code);
  return {.mainBoard = kind == Kind::AGG || kind == Kind::BGG,
          .chiNext = kind == Kind::CYB,
          .star = kind == Kind::KCB,
          .beijing = kind == Kind::BZAG,
          .thousandths = bondKindOf(market, code) == Kind::KZZ || (kind == Kind::BGG && market == kShanghai)};
}

ProtectivePrices protectivePrices(int market, const CageBoard& board, const CageQuote& quote,
                                  const CageSettings& settings) {
  const bool auction = quote.phase == openingAuction || quote.phase == closingAuction;
  if (board.mainBoard && quote.lowerLimit < least && (auction || quote.phase == haltAuction))
    return auctionBand(market, quote.phase, firstPrice({quote.last, quote.previousClose}));
  if (auction) return {-1, -1};

  const bool hasTicks = board.mainBoard || board.chiNext || board.beijing;
  const Grid grid{.scale = board.thousandths ? 1000.0f : 100.0f,
                  .rate = settings.rate.value_or(board.beijing ? 0.05f : 0.02f),
                  .ticks = hasTicks ? settings.ticks.value_or(10) : 0.0,
                  .beijing = board.beijing};
  const float buyReference = firstPrice({quote.ask, quote.bid, quote.last, quote.previousClose});
  const float sellReference = firstPrice({quote.bid, quote.ask, quote.last, quote.previousClose});
  ProtectivePrices prices;
  if (buyReference > 0) prices.highestBuy = highestBuy(buyReference, grid);
  if (quote.upperLimit > samePrice) prices.highestBuy = std::min(prices.highestBuy, quote.upperLimit);
  if (sellReference > 0) prices.lowestSell = lowestSell(sellReference, grid);
  if (quote.lowerLimit > least) prices.lowestSell = std::max(prices.lowestSell, quote.lowerLimit);
  if (prices.highestBuy <= least) prices.highestBuy = 0;
  if (prices.lowestSell <= least) prices.lowestSell = 0;
  return prices;
}

}  // namespace securities
