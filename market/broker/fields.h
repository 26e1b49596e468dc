// The numbers of the fields in the records of a trading centre. Their titles stand in dictionary.cpp.
#pragma once

#include <cstdint>

namespace market::broker {

using Field = std::uint16_t;

namespace field {

// clang-format off
// Who asks.
inline constexpr Field orderMethod = 110, customer = 120, account = 121, name = 122, holder = 123, holderName = 124,
    category = 125, password = 134, fundsPassword = 135, newPassword = 136, newFundsPassword = 137,
    secondSecret = 138, seat = 173, isMain = 246, isCredit = 281, branchCode = 299, branch = 1212,
    simpleCustomer = 1237, simplePassword = 1238, simpleSecret = 1239, token = 1248;

// What is asked for.
inline constexpr Field variant = 113, from = 126, to = 127, message = 149, feature = 362, connect = 397,
    position = 1207, remark = 1217, data = 1227, title = 1284;

// Securities.
inline constexpr Field market = 100, marketName = 101, unit = 133, code = 140, securityName = 141,
    priceTypeNames = 194, lot = 187, buyTick = 226, sellTick = 227, tip = 250, cageTips = 251, marketOrderTips = 252,
    blockTip = 253, exchangeRate = 278, productCode = 391, tradeKinds = 598, boardName = 599, blockHighest = 788,
    blockLowest = 789, bestBid = 910, bestAsk = 930, previousClose = 946, last = 949, bondKind = 958, most = 961,
    least = 962, buyStep = 963, sellStep = 964, daysOfUse = 1092, cage = 1098, isRegistered = 1099,
    tradingDayText = 1166, riskFlag = 1223, decimals = 1228;

// Orders and fills.
inline constexpr Field flag = 130, business = 131, date = 142, time = 143, shares = 144, price = 145, number = 146,
    fillNumber = 150, filled = 152, fillPrice = 153, amount = 154, state = 163, priceType = 166, isCancel = 167,
    fees = 206, orderKind = 234, agreement = 241, change = 303, isOddLot = 333;

// Positions and money.
inline constexpr Field currency = 132, frozen = 161, held = 200, sellable = 201, cost = 202, profit = 204,
    value = 205, profitPercent = 230, inTransit = 280, balance = 300, available = 301, withdrawable = 302,
    assets = 310, connectAssets = 350, profitToday = 1094, connectValue = 5846, connectProfit = 5847;

// Banks.
inline constexpr Field source = 228, destination = 229, bank = 1101, bankName = 1102, bankAccount = 1103,
    bankPassword = 1104, serial = 1106, sum = 1107, direction = 1108, bankBalance = 1109, passwordsIn = 1120,
    passwordsOut = 1121, passwordsBalance = 1123, fetchedBalance = 5549;

// Credit.
inline constexpr Field ordinaryPassword = 158, otherFees = 225, ordinaryCustomer = 243, netAssets = 296,
    ordinaryAccount = 298, overdueInterest = 318, opened = 522, proceedsUsed = 628, contract = 759, shortValue = 1066,
    marginInterest = 1150, creditLine = 1153, marginLine = 1154, shortLine = 1155, proceeds = 1160, marginDebt = 1163,
    shortDebt = 1164, interest = 1170, lendingFees = 1171, ratio = 1172, freeMargin = 1173, contractKind = 1177,
    overdue = 1182, riskState = 1189, debts = 1193, lineLeft = 1196, proceedsLeft = 1197, proceedsUsable = 1213,
    priorities = 1285, marginInterestToday = 1310, shortInterestToday = 1311, principal = 5513, owedShares = 5669,
    owedMoney = 5670, priority = 5671, collateralRate = 9001, marginRate = 9002, shortRate = 9003;

// New shares.
inline constexpr Field issueState = 147, issuePrice = 418, lowestBid = 769, highestBid = 770, starQuota = 965,
    quota = 5774;

// Hong Kong connect.
inline constexpr Field buyRate = 9011, sellRate = 9012, dailyQuota = 9013, quotaLeft = 9014;

// Stored lists.
inline constexpr Field listName = 1228;
// clang-format on

}  // namespace field
}  // namespace market::broker
