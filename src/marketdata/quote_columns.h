// What the columns of quote lists and the figures of the quote panel show, by number. Servers sort by these numbers;
// the files of the configuration, plug-ins and web pages name columns by them.
#pragma once

namespace marketdata::ColumnId {

enum QuoteColumn : int {
  // clang-format off
  name = 1, previousClose = 2, open = 3, high = 4, low = 5, last = 6, volume = 9, amount = 10, lastVolume = 11,
  change = 12, percent = 14, amplitude = 15, average = 16,
  priceEarnings = 17,  // of futures and options: open interest
  orderImbalance = 18, soldAtBid = 19, boughtAtAsk = 20, bidVolume = 23, askVolume = 24, bid = 25, ask = 26,
  volumeRatio = 35, turnoverRate = 36, floatCapital = 37, floatValue = 38, totalValue = 39, riseSpeed = 46,
  totalCapital = 52, limitUp = 53, limitDown = 54, repurchaseDays = 55, repurchaseValue = 56,
  indicativeValue = 57, premium = 58, afterHoursVolume = 61, afterHoursAmount = 62,
  earningsPerShare = 83, netAssetsPerShare = 85, settlement = 89, boardLot = 92, previousSettlement = 100,
  optionKind = 102, exerciseStyle = 103, expiry = 106, openInterestChange = 107, priceToBook = 110,
  fundPrice = 168, fundNetValue = 169, fundTotalValue = 170, fundYield = 171, fundWeeklyYield = 172,
  previousValue = 173, date = 174,
  bondReference = 1000, risingMembers = 1001, fallingMembers = 1002, industry = 1003, industryChange = 1004,
  staticPriceEarnings = 1006, trailingPriceEarnings = 1007,
  strike = 1011, leverage = 1013, intrinsicValue = 1014, timeValue = 1015, breakEven = 1016,
  trailingPriceToBook = 1019, fullPrice = 1033, accruedInterest = 1034,
  // clang-format on
};

// Of lists only.
inline constexpr int changeAndPercent = -3, nameAndCode = -2;  // two lines
inline constexpr int spacer = -1, number = 0;
inline constexpr int addedDate = 9996, addedPrice = 9997, addedReturn = 9998, code = 9999;
inline constexpr int marker = 10002;     // "9" and the row's place from 0
inline constexpr int plainName = 10003;  // without its marks

}  // namespace marketdata::ColumnId
