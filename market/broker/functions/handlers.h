// The functions of the broker, by the file that has them. function_table.cpp gives them their numbers and columns.
#pragma once

#include <optional>
#include <string>

#include "market/broker/function_table.h"

namespace market::broker {

// customers.cpp
Result logIn(const Call& call);
Result checkSession(const Call& call);
Result listHolders(const Call& call);
Result changePassword(const Call& call);
Result changeFundsPassword(const Call& call);
Result storeList(const Call& call);
Result fetchList(const Call& call);

// security_information.cpp
Result shortQuote(const Call& call);
// Answers one row for each security found under the requested code, so callers have to expect
// several. No match is a refusal, not an empty list.
Result boardRules(const Call& call);
Result securityInformation(const Call& call);
Result connectInformation(const Call& call);
// Hands the call to repaymentFigures when the flag is that of a repayment in cash or of fees. A
// change to the answer of repaymentFigures therefore shows here too.
Result mostShares(const Call& call);

// suitability.cpp
Result checkSuitability(const Call& call);
Result changeSetting(const Call& call);

// trade_orders.cpp
Result enterOrder(const Call& call);
Result enterOrCancelStarOrder(const Call& call);
Result enterOrCancelConnectOrder(const Call& call);
Result redeemBonds(const Call& call);
Result cancelOrder(const Call& call);

// order_lists.cpp
Result openOrders(const Call& call);
// Today is the market's date, taken from the world, so dates in the request have no effect.
Result todaysOrders(const Call& call);
Result pastOrders(const Call& call);
Result openConnectOrders(const Call& call);
Result todaysConnectOrders(const Call& call);
// Lists days before today only. An order entered today is left out even if the requested days
// include it.
Result pastConnectOrders(const Call& call);
Result openSmallBoardOrders(const Call& call);
Result smallBoardOrders(const Call& call);
Result starOrdersAtClose(const Call& call);
Result chiNextOrdersAtClose(const Call& call);
Result collateralTransfers(const Call& call);
Result todaysFills(const Call& call);
Result pastFills(const Call& call);
Result todaysConnectFills(const Call& call);
Result pastConnectFills(const Call& call);
Result smallBoardFills(const Call& call);
Result starFillsAtClose(const Call& call);
Result chiNextFillsAtClose(const Call& call);
// Picks entries that changed the balance, while tradeStatement picks those with shares. An entry
// with both is in both statements.
Result cashStatement(const Call& call);
Result tradeStatement(const Call& call);

// holdings.cpp
Result listPositions(const Call& call);
Result listConnectPositions(const Call& call);
Result listTransferable(const Call& call);
// The one function of holdings.cpp that writes to the account: it replaces the total cost of a
// position, which later profits are measured against. It moves no money.
Result changeCost(const Call& call);
Result listFunds(const Call& call);
Result listConnectFunds(const Call& call);
Result connectRates(const Call& call);
Result connectQuotas(const Call& call);
Result connectNotices(const Call& call);

// bank.cpp
Result listBanks(const Call& call);
Result transferWithBank(const Call& call);
Result askBank(const Call& call);
Result sweepBanks(const Call& call);
Result moveBetweenBanks(const Call& call);
Result listTransfers(const Call& call);

// new_shares.cpp
Result lotteryIssues(const Call& call);
// Gives one row for each of Shenzhen and Shanghai where the account has a holder code, and an
// empty list if it has neither.
Result lotteryQuotas(const Call& call);
Result lotteryApplications(const Call& call);
Result prepaidIssues(const Call& call);
Result inquiries(const Call& call);

// debts.cpp
Result creditOverview(const Call& call);
Result creditLines(const Call& call);
Result creditEnquiry(const Call& call);
Result listContracts(const Call& call);
Result listMarginContracts(const Call& call);
Result listShortContracts(const Call& call);
Result listPriorities(const Call& call);
Result listEligible(const Call& call);
Result changePriorities(const Call& call);
Result extendContract(const Call& call);
// Also reached through mostShares, which passes its call on unchanged.
Result repaymentFigures(const Call& call);

}  // namespace market::broker
