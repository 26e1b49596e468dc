// The numbers of the functions and fields that orders and suitability checks are made of.
#pragma once

#include "trading/trade_fields.h"

namespace OrderFunction {

inline constexpr int order = 202, conversion = 204, starOrder = 1384, connectOrder = 1450;
inline constexpr int creditFigures = 140, agreement = 170, suitability = 198;

}  // namespace OrderFunction

namespace OrderField {

inline constexpr int variant = 113;
inline constexpr int flag = 130, currency = 132, bondMark = 133;
inline constexpr int quantity = 144, price = 145, priceType = 166;
inline constexpr int contractDate = 142, contractNumber = 146;  // in an answer: the order's number
inline constexpr int otherPassword = 158, otherFundsAccount = 298;
inline constexpr int oddLots = 234;
inline constexpr int agreement = 241, otherSeat = 242, otherShareholder = 244, otherCategory = 245;
inline constexpr int feature = 362, productCode = 391, board = 397, bondBusiness = 578;
inline constexpr int maintenanceRatio = 1172;
inline constexpr int remark = 1217, riskFlag = 1223, parameter = 1227, messageTitle = 1284;
inline constexpr int orderSource = 1302, secondMessage = 1306, riskModel = 1307;
inline constexpr int creditCustomer = 5250, creditMark = 5251, creditMode = 5260, creditSystem = 5265;

}  // namespace OrderField
