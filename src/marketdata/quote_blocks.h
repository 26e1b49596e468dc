// Blocks that several answers share.
#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <string>

// The same level on both sides of the order book; 20 bytes. A price of 0 means that the side is empty.
struct MmpInfo {
  float buyp = 0;
  std::uint64_t buyv = 0;
  int buyseatnum = 0;  // orders
  float sellp = 0;
  std::uint64_t sellv = 0;
  int sellseatnum = 0;
};

namespace marketdata {

// The quote of one security; 120 bytes. Volumes are in lots.
struct Quote {
  int date = 0;  // YYYYMMDD
  int time = 0;  // HHMMSS
  int snapshot = 0;
  float previousClose = 0, open = 0, high = 0, low = 0, last = 0;
  float lead = 0;  // indexes: the unweighted index; funds: the net value
  std::int64_t volume = 0;
  float amount = 0;
  std::int64_t soldAtBid = 0, boughtAtAsk = 0;
  int side = 0;        // of the last trade: 0 bought, 1 sold, 2 neither
  int oddShares = 0;   // beyond whole lots
  float interest = 0;  // repurchase: days; bond: accrued interest
  float indicativeFundValue = 0;
  std::int64_t previousOpenInterest = 0, openInterest = 0;
  float settlement = 0;
  int trades = 0;
  float volumeRatio = 0, turnoverRate = 0;
  float average = 0;
  float averageBid = 0;  // in an auction its match price
  float averageAsk = 0;  // in Hong Kong's closing auction the lowest price allowed
  std::int32_t allBids = 0, allAsks = 0;
  float afterHoursVolume = 0;  // in shares

  // The price that colours the others: before the first trade of a new share there is no previous close.
  float reference() const { return previousClose >= 0.00001f ? previousClose : last >= 0.00001f ? last : 0; }

  // In Hong Kong's closing auction the two totals hold prices and volumes as floats.
  float auctionHighest() const { return std::bit_cast<float>(allBids); }
  float auctionImbalance() const { return std::bit_cast<float>(allAsks); }
};

// 80 bytes.
struct ExtendedQuote {
  float upperLimit = 0, lowerLimit = 0;
  float totalCapital = 0, floatCapital = 0;  // in 10,000 shares
  float earningsPerShare = 0, netAssetsPerShare = 0, dividendPerShare = 0;
  float totalValue = 0, priceEarnings = 0;
  int region = 0, industry = 0;
  float industryChange = 0;  // percent
  int notices = 0;
};

// Money by size of order, four groups of four; 240 bytes.
struct MoneyFlow {
  struct Period {
    float amount = 0;
    std::array<std::int16_t, 16> shares{};
    float change = 0, turnoverRate = 0;
  };
  Period today{}, fiveDays{};
};

// 240 bytes.
struct Finance {
  float floatCapital = 0, totalCapital = 0;
  int region = 0, industry = 0;
  int reportDate = 0, listingDate = 0;
  float bShares = 0, hShares = 0;
  float earningsPerShare = 0;
  float totalAssets = 0, currentAssets = 0, fixedAssets = 0, intangibles = 0, holders = 0, currentDebts = 0,
        longDebts = 0, reserve = 0, netAssets = 0, revenue = 0, cost = 0, receivables = 0, operatingProfit = 0,
        investmentIncome = 0, operatingCashFlow = 0, cashFlow = 0, stock = 0, totalProfit = 0, profitAfterTax = 0,
        netProfit = 0, undistributedProfit = 0, netAssetsPerShare = 0;
};

// The fifth block of an order book; 240 bytes.
struct MoreFigures {
  int lastVolume = 0;
  float riseSpeed = 0;
  std::uint32_t flags = 0, specialType = 0, specialStatus = 0;
  float netInflow = 0, netInflowRatio = 0, orderImbalance = 0;
  float change20Days = 0, changeThisYear = 0;
  float priceToBook = 0, staticPriceEarnings = 0, trailingPriceEarnings = 0;
  float strike = 0;
  std::uint32_t expiry = 0, underlying = 0;
};

// The quote after charts and trades; 120 bytes.
struct QuoteTrailer {
  std::string name{};
  int decimals = 2;
  bool index = false;
  int date = 0, time = 0;
  float previousClose = 0, open = 0, high = 0, low = 0, last = 0, lead = 0;
  std::int64_t volume = 0;
  float amount = 0;
  std::int64_t previousOpenInterest = 0, openInterest = 0;
  float settlement = 0, turnoverRate = 0, average = 0;
  int industry = 0;
};

// What a quote gives to its trailer: all but name, decimals, index and industry.
inline QuoteTrailer trailerOf(const Quote& quote) {
  return {.date = quote.date,
          .time = quote.time,
          .previousClose = quote.previousClose,
          .open = quote.open,
          .high = quote.high,
          .low = quote.low,
          .last = quote.last,
          .lead = quote.lead,
          .volume = quote.volume,
          .amount = quote.amount,
          .previousOpenInterest = quote.previousOpenInterest,
          .openInterest = quote.openInterest,
          .settlement = quote.settlement,
          .turnoverRate = quote.turnoverRate,
          .average = quote.average};
}

}  // namespace marketdata
