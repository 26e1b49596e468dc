// The numbers of the functions and fields that move money between banks and funds accounts.
#pragma once

namespace BankFunction {

inline constexpr int funds = 104, sweep = 132, betweenAccounts = 134;
inline constexpr int transfer = 900, balance = 904, links = 908, linksOfAllAccounts = 922, balanceResult = 948;
inline constexpr int creditFunds = 3218;

}  // namespace BankFunction

namespace BankField {

inline constexpr int orderMethod = 110;
inline constexpr int step = 113;  // in the answer of a balance, 1: the bank hasn't answered yet
inline constexpr int currency = 132, fundsPassword = 135;
inline constexpr int sourceAccount = 228, targetAccount = 229;
inline constexpr int available = 301, withdrawable = 302, feature = 362;
inline constexpr int bankCode = 1101, bankName = 1102, bankAccount = 1103, bankPassword = 1104;
inline constexpr int serialNumber = 1106, amount = 1107, direction = 1108, balance = 1109;
inline constexpr int passwordsIn = 1120, passwordsOut = 1121, passwordsOfBalance = 1123;
inline constexpr int collateralRatio = 1172, availableMargin = 1173, fundsKind = 1228;
inline constexpr int balanceResult = 5549;

}  // namespace BankField
