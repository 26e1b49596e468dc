// The numbers of the functions and fields with which a ticket asks about its security.
#pragma once

#include "trading/answer_parser.h"

namespace LookupFunction {

inline constexpr int shortQuote = 102, maximum = 110, marketInformation = 178, positions = 1114;
inline constexpr int securityInformation = 1124, starMaximum = 1386, connectInformation = 1452;

}  // namespace LookupFunction

namespace LookupField {

inline constexpr int market = 100, marketName = 101, scope = 113, flag = 130, unit = 133, price = 145;
inline constexpr int otherPassword = 158, priceType = 166, lot = 187, priceTypeNames = 194;
inline constexpr int sellable = 201, tradable = 211, queryKind = 213;
inline constexpr int buyTick = 226, sellTick = 227, oddLots = 234, otherSeat = 242, otherShareholder = 244;
// What these four hold depends on the function, the broker and the board.
inline constexpr int text1 = 250, text2 = 251, text3 = 252, text4 = 253;
inline constexpr int exchangeRate = 278, otherFundsAccount = 298, funds = 301, feature = 362, venue = 397;
inline constexpr int transferMark = 514, tradeKinds = 598, board = 599, blockHighest = 788, blockLowest = 789;
inline constexpr int bid = 910, ask = 930, previousClose = 946, last = 949, bondKind = 958;
inline constexpr int most = 961, least = 962, buyStep = 963, sellStep = 964;
inline constexpr int registeredAtVobe = 1036, daysOfUse = 1092, cage = 1098, registered = 1099, tradingDays = 1166;
inline constexpr int remark = 1217, riskFlag = 1223, data = 1227, decimals = 1228, messageTitle = 1284;
inline constexpr int informationForm = 1299, wrongBoardTip = 2930;

}  // namespace LookupField

// Values of `LookupField::venue`.
namespace LookupVenue {

inline constexpr int equitiesMarket = 6, shanghaiConnect = 8, shenzhenConnect = 12;

}  // namespace LookupVenue

// One row of an answer, for as long as the answer lives.
struct LookupRow {
  const ParseRecv& table;
  int row = 0;

  QString text(int field) const { return table.getFieldData(row, field); }
  int number(int field) const;
  qint64 longNumber(int field) const;
  double real(int field) const;
  // "1200股" is 1200.
  qint64 quantity(int field) const;
  // Brokers write the end of a line as the four characters \r\n.
  QString lines(int field) const;
  // Between commas; one may follow the last.
  QStringList items(int field) const;
};
