#include "market/broker/function_table.h"

#include <algorithm>

#include "market/broker/books/demo_accounts.h"
#include "market/broker/functions/handlers.h"

namespace market::broker {
namespace {

std::vector<Function> makeTable() {
  using namespace field;
  using Columns = std::vector<Field>;
  constexpr std::size_t shortPage = 20;
  // clang-format off
  const Columns said{message}, entered{number, message};
  const Columns orders{code, securityName, business, price, shares, filled, fillPrice, state, number, date, time,
                       orderKind, holder, remark, category, market, flag, isCancel, isOddLot};
  const Columns fills{code, securityName, business, fillPrice, filled, amount, date, time, fillNumber, number, holder,
                      category, flag, isCancel};
  const Columns statement{code, securityName, date, time, business, fillPrice, filled, amount, fees, change, balance,
                          currency, number};
  const Columns positions{code, securityName, held, sellable, cost, last, value, profit, profitPercent, profitToday,
                          currency, holder, account, seat, category, market};
  const Columns connectPositions{code, securityName, held, sellable, cost, last, connectValue, connectProfit,
                                 profitPercent, profitToday, currency, holder, account, seat, category, market};
  const Columns funds{currency, balance, available, withdrawable, frozen, inTransit, value, profit, assets, proceedsLeft};
  const Columns connectFunds{currency, balance, available, withdrawable, frozen, inTransit, value, profit, connectAssets};
  const Columns banks{bank, bankName, bankAccount, isMain, currency, account, passwordsIn, passwordsOut, passwordsBalance};
  const Columns transfers{date, time, bankName, bankAccount, business, sum, currency, state, serial};
  const Columns contracts{code, securityName, contractKind, contract, opened, owedShares, owedMoney, interest, to,
                          fillPrice, filled, number, category};
  const Columns eligible{code, securityName, marketName, collateralRate, marginRate, shortRate, category};
  const Columns issues{code, securityName, issuePrice, business, least, most, unit, date, marketName, holder, category};
  const Columns offerings{code, securityName, issuePrice, lowestBid, highestBid, least, most, issueState, date, from, to,
                          marketName, category};
  const Columns security{securityName, available, price, unit, category, sellable, lot, tip, cageTips, blockTip,
                         blockHighest, blockLowest, daysOfUse, riskFlag, title, message};
  const Columns connectSecurity{securityName, available, price, unit, category, sellable, lot, data, exchangeRate,
                                tradingDayText, riskFlag, title, message};
  const Columns mostTradable{sellable, most, available, overdue, interest, lendingFees, blockHighest, blockLowest};
  const Columns creditState{netAssets, debts, freeMargin, ratio, riskState, marginDebt, creditLine, shortValue,
                            marginInterest, shortDebt, interest, proceedsLeft};

  std::vector<Function> table{
      {kLoginFunction, logIn, {customer, account, name, category, orderMethod, message, branch, token, isCredit,
                               branchCode}},
      {112, checkSession, {customer, token}},
      {116, checkSession, {customer, token}},  // logout: the client ends the connection
      {1122, listHolders, {holder, holderName, category, account, seat, isCredit, isMain, marketName}},
      {106, changePassword, {message, token}},
      {108, changeFundsPassword, said},
      {346, storeList, said},
      {348, fetchList, {listName, data, variant}},

      {102, shortQuote, {code, securityName, market, buyTick, bestBid, bestAsk, previousClose, last}},
      {178, boardRules, {code, securityName, market, category, marketName, boardName, tradeKinds, bondKind, decimals,
                         least, most, buyStep, sellStep, buyTick, sellTick, unit, priceType, priceTypeNames, cage,
                         isRegistered, tip, cageTips, marketOrderTips, blockTip, blockHighest, blockLowest, remark}},
      {1124, securityInformation, security},
      {1452, connectInformation, connectSecurity},
      {110, mostShares, mostTradable},
      {1386, mostShares, mostTradable},
      {198, checkSuitability, {riskFlag, message, remark, title}},
      {170, changeSetting, said},

      {202, enterOrder, entered},
      {1384, enterOrCancelStarOrder, entered},
      {1450, enterOrCancelConnectOrder, entered},
      {204, redeemBonds, entered},
      {200, cancelOrder, entered},
      {1128, changeCost, said},

      {1100, openOrders, orders, shortPage},
      {1102, todaysOrders, orders, shortPage},
      {1104, pastOrders, orders, shortPage},
      {1460, openConnectOrders, orders, shortPage},
      {1462, todaysConnectOrders, orders, shortPage},
      {1466, pastConnectOrders, orders, shortPage},
      {1412, openSmallBoardOrders, orders, shortPage},
      {1414, smallBoardOrders, orders, shortPage},
      {1544, starOrdersAtClose, orders, shortPage},
      {1560, chiNextOrdersAtClose, orders, shortPage},
      {3260, collateralTransfers, orders, shortPage},
      {1108, todaysFills, fills, shortPage},
      {1138, todaysFills, fills, shortPage},
      {1110, pastFills, fills, shortPage},
      {1464, todaysConnectFills, fills, shortPage},
      {1468, pastConnectFills, fills, shortPage},
      {1416, smallBoardFills, fills, shortPage},
      {1548, starFillsAtClose, fills, shortPage},
      {1564, chiNextFillsAtClose, fills, shortPage},
      {1118, cashStatement, statement},
      {1120, tradeStatement, statement},

      {1114, listPositions, positions},
      {1230, listPositions, positions},
      {1458, listConnectPositions, connectPositions},
      {104, listFunds, funds},
      {1176, listFunds, funds},
      {1456, listConnectFunds, connectFunds},
      {1472, listConnectFunds, connectFunds},
      {1482, connectRates, {date, marketName, buyRate, sellRate}},
      {1494, connectQuotas, {date, marketName, dailyQuota, quotaLeft, state}},
      {1498, connectNotices, {date, marketName, title, message}},

      {908, listBanks, banks},
      {922, listBanks, banks},
      {900, transferWithBank, {serial, message}},
      {904, askBank, {serial, bankBalance, message, variant}},
      {948, askBank, {fetchedBalance}},
      {132, sweepBanks, said},
      {134, moveBetweenBanks, said},
      {902, listTransfers, transfers},
      {952, listTransfers, transfers},

      {1156, lotteryIssues, issues},
      {1380, lotteryIssues, issues},
      {1340, lotteryQuotas, {marketName, holder, quota, starQuota, date, category}},
      {1370, lotteryApplications, {code, securityName, date, shares, number, state}},
      {1394, inquiries, offerings},
      {1396, prepaidIssues, offerings},

      {3200, creditOverview, {assets, netAssets, value, available, proceeds, proceedsUsable, proceedsUsed, debts,
                              marginDebt, marginInterest, shortDebt, interest, otherFees, overdueInterest, ratio,
                              freeMargin, creditLine, lineLeft}},
      {3218, creditOverview, creditState},
      {3258, creditLines, {freeMargin, principal, lineLeft, marginInterestToday, marginLine, shortLine, proceedsLeft,
                           shortInterestToday}},
      {140, creditEnquiry, {variant, ratio, message}},
      {3204, listContracts, contracts},
      {3318, listContracts, contracts},
      {3326, listContracts, contracts},
      {3274, listMarginContracts, contracts},
      {3276, listShortContracts, contracts},
      {3286, listPriorities, {priority, contract, code, securityName, contractKind, owedMoney, interest, data}},
      {3216, listEligible, eligible},
      {3232, listEligible, eligible},
      {3202, listEligible, eligible},
      {3240, listTransferable, positions}};

  // Business that this broker doesn't have, or didn't have before today: lists without rows.
  const std::pair<const Columns&, std::vector<int>> unused[] = {
      {orders, {122, 946, 1116, 1132, 1174, 1184, 1222, 1372, 1376, 1398, 1404, 1408, 1418, 1448, 1470, 1488, 1492,
                1546, 1562, 1726, 1728, 1730, 3228}},
      {fills, {1126, 1234, 1478, 1550, 1566}},
      {statement, {514, 944, 1508}},
      {positions, {1424, 1426, 1474, 3242, 3244}},
      {contracts, {3206, 3208, 3210, 3212, 3214, 3220, 3226, 3234, 3238, 3246, 3248, 3256, 3262, 3284, 3316, 3324}},
      {said, {180, 182, 1158}}};
  // clang-format on
  for (const auto& [columns, numbers] : unused)
    for (const int function : numbers) table.push_back({function, [](const Call&) { return Result(); }, columns});
  return table;
}

bool isAuthentic(const Customer& customer, const Request& request) {
  const std::string password = request.text(request.has(field::password) ? field::password : field::simplePassword);
  return password.empty() ? customer.tokens.contains(request.text(field::token)) : password == customer.password;
}

// Null when the request names an account of somebody else.
Account* accountOf(Customer& customer, const Request& request) {
  constexpr int collateralFlag = 74;
  const std::string number = request.text(field::account), holder = request.text(field::holder);
  const auto first = [&](auto fits) {
    const auto found = std::ranges::find_if(customer.accounts, fits);
    return found == customer.accounts.end() ? nullptr : &*found;
  };
  const auto isNamed = [&](const Account& account) {
    return number.empty() ? std::ranges::count(account.holders, holder, &Holder::code) > 0 : account.number == number;
  };
  // Asking how much collateral may come in, a client names the ordinary account.
  if (request.number(field::flag) == collateralFlag)
    if (Account* credit = first([&](const Account& own) { return own.credit && isNamed(*own.credit->ordinary); }))
      return credit;
  if (Account* account = first(isNamed); account || !number.empty()) return account;
  Account* account = first([&](const Account& own) { return own.number == request.text(field::customer); });
  return account ? account : &customer.accounts.front();
}

}  // namespace

std::span<const Function> allFunctions() {
  static const std::vector<Function> table = makeTable();
  return table;
}

const Function* findFunction(int number) {
  const auto found = std::ranges::find(allFunctions(), number, &Function::number);
  return found == allFunctions().end() ? nullptr : &*found;
}

Customer* customerOf(Broker& broker, const Request& request) {
  return broker.customer(request.text(request.has(field::customer) ? field::customer : field::simpleCustomer));
}

Result callFunction(Broker& broker, const Function& function, const Request& request) {
  const std::string wrong = "客户号或密码错误";
  Customer* customer = customerOf(broker, request);
  if (!customer)
    return Refusal{.text =
                       wrong + "(演示账号:" + std::string(kDemoAccounts) + ",密码" + std::string(kDemoPassword) + ")"};
  if (!isAuthentic(*customer, request)) return Refusal{.text = wrong};
  Account* account = accountOf(*customer, request);
  if (!account) return Refusal{Refusal::rights, "资金账号不属于该客户"};
  broker.follow();
  return function.answer({broker, *customer, *account, request});
}

}  // namespace market::broker
