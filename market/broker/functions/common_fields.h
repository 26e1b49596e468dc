// What many functions read from their requests, or put into their rows.
#pragma once

#include <optional>
#include <string>

#include "market/broker/function_table.h"

namespace market::broker {

// Values of field 130.
namespace flags {
inline constexpr int buy = 0, sell = 1, convert = 5, putBack = 6, collateralBuy = 15, collateralSell = 16, apply = 58,
                     inquire = 62, repayFees = 66, marketBuy = 67, marketSell = 68, marginBuy = 69, shortSale = 70,
                     buyToReturn = 71, returnShares = 73, collateral = 74, repayCash = 75, sellToRepay = 76,
                     blockBuy = 91, blockSell = 92, extend = 93, lateBlockBuy = 94, lateBlockSell = 95, auctionBuy = 99,
                     auctionSell = 100, atCloseBuy = 102, atCloseSell = 103;
}

// The category of field 125, or of the shareholder code.
std::optional<Category> askedCategory(const Call& call);
// The connect of field 397.
std::optional<Category> askedConnect(const Call& call);
// The security of field 140; where two have the code, the one of the asked market or category. Null for none.
const Security* askedSecurity(const Call& call);
inline const Refusal kUnknownSecurity{Refusal::security, "证券代码不存在"};
// Whether the date lies between fields 126 and 127; a missing or zero bound is none.
bool isInAskedDays(const Call& call, int date);
// The ordinary account behind the credit account, if the request has its number and password. A customer who has
// both accounts under one login needn't name it.
Objection checkOrdinaryAccount(const Call& call);

// The order that flag, price type and price describe, unchecked. Nothing for an unknown flag.
std::optional<TradeOrder> draftOf(const Call& call, const Security* security, int flag, Field priceField);

template <class Number>
std::string digits(Number number) {
  return std::to_string(std::int64_t(number));
}
std::string timeText(int second);
// A part of a whole, as "12.34".
std::string percentText(Money part, Money whole);
// The average in the security's own currency, with three decimals.
std::string averageText(const Security& security, Money amount, std::int64_t shares);
// Code, name, market, and the account's shareholder code for it.
Row securityRow(const Account& account, const Security& security, Category category);
Row joined(Row row, const Row& more);
Result said(std::string message);

inline const std::string kSeat = "00001";

}  // namespace market::broker
