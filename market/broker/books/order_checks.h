// Whether an order may be entered, and how large it may be.
#pragma once

#include "market/broker/books/accounts.h"
#include "market/broker/refusal.h"
#include "market/world/new_issues.h"
#include "market/world/trading_rules.h"

namespace market::broker {

// The first of: time, security, price, price type, number of shares, means, rights.
Objection checkOrder(World& world, const TradeOrder& order);
Objection checkCancel(World& world, const TradeOrder& order);
// Whether it is open and may be cancelled at all: who applies for a lottery stays in it.
bool isCancellable(const TradeOrder& order);

// The worst price at which an order may trade: its own, or for a market order without one the day's limit, or without
// limits a tenth beyond the best price.
Price limitOf(World& world, const TradeOrder& order);
// The most shares, in whole lots, that the account has the means for with this business, security and limit.
std::int64_t mostShares(World& world, const TradeOrder& order);

// New issues too.
LotRule lotsOf(const Security& security);
// Within which investors name their price in an inquiry.
PriceRange inquiryRange(const Security& security);
// For lotteries of new shares: 500 for every 5,000 yuan that the account has held on that exchange since yesterday.
std::int64_t lotteryQuota(const Account& account, Category category);
// The largest application for a lottery: everybody may apply for bonds.
std::int64_t mostInLottery(const Account& account, const NewIssue& issue);

// A security whose risk the buyer has to accept, and one that is too risky for every customer.
bool needsRiskNotice(const Security& security);
bool isUnsuitable(const Security& security);

}  // namespace market::broker
