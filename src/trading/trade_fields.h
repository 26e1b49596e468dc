// The numbers of the functions and fields that the trading core itself sends and reads.
#pragma once

namespace TradeFunction {

inline constexpr int login = 100, shareholders = 1122;

}  // namespace TradeFunction

namespace TradeField {

inline constexpr int market = 100, marketName = 101;
inline constexpr int orderMethod = 110;
inline constexpr int customer = 120, fundsAccount = 121, holderName = 122;
inline constexpr int shareholder = 123, shareholderName = 124;
inline constexpr int category = 125;  // of a shareholder account; in a login, what `customer` names
inline constexpr int buySellFlag = 130, business = 131, currency = 132;  // `business` is the same flag as text
inline constexpr int password = 134, secondPassword = 138;
inline constexpr int code = 140, securityName = 141;
inline constexpr int orderNumber = 146, message = 149;
inline constexpr int filledQuantity = 152, filledPrice = 153, filledAmount = 154;
inline constexpr int seat = 173;
inline constexpr int availableQuantity = 201, costPrice = 202, profit = 204, marketValue = 205;
inline constexpr int profitOfDay = 1094;
inline constexpr int valueInYuan = 5846, profitInYuan = 5847;  // of Hong Kong connect; the broker VUKA has its own
inline constexpr int valueInYuanOfVuka = 10080, profitInYuanOfVuka = 10081;
inline constexpr int subscribedQuantity = 223, subscriptionQuota = 965;
inline constexpr int isMainAccount = 246, creditFlag = 281, counterpart = 299;
inline constexpr int abilities = 361;
inline constexpr int paging = 1207;  // "P": all pages as one answer
inline constexpr int branch = 1212, reserved = 1213;
inline constexpr int engineTerminal = 1235, terminal = 1292;
inline constexpr int nextPage = 1286, totalRows = 1289;

}  // namespace TradeField
