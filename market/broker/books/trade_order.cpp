/*
 * Derives the side and the Chinese display names of an order from its fields. Nothing is stored:
 * the state follows from how the order ended and how much of it is filled.
 */
#include "market/broker/books/trade_order.h"

#include "market/broker/books/accounts.h"
#include "market/world/new_issues.h"

namespace market::broker {

Side TradeOrder::side() const {
  using enum Business;
  // Whatever isn't listed counts as a sale, including lending, although that pays cash out.
  const bool buys = business == buy || business == marginBuy || business == buyToReturn || business == apply ||
                    business == collateralIn;
  return buys ? Side::buy : Side::sell;
}

std::string_view stateName(const TradeOrder& order) {
  // An ending is tested before the fills. An order rejected after 300 of 1,000 shares is therefore
  // 部撤, not 废单.
  if (order.end == OrderEnd::rejected && order.filled == 0) return "废单";
  if (order.end != OrderEnd::none) return order.filled ? "部撤" : "已撤";
  // Also true from the start for a repayment entered with no shares.
  if (order.rest() == 0) return "已成";
  return order.filled ? "部成" : "已报";
}

std::string_view businessName(const TradeOrder& order) {
  const bool credit = order.account->credit.has_value(), block = order.venue == Venue::block;
  switch (order.business) {
    case Business::buy: return credit ? "担保品买入" : block ? "大宗买入" : "买入";
    case Business::sell: return credit ? "担保品卖出" : block ? "大宗卖出" : "卖出";
    case Business::lend: return "融券回购";
    case Business::marginBuy: return "融资买入";
    case Business::shortSale: return "融券卖出";
    case Business::buyToReturn: return "买券还券";
    case Business::sellToRepay: return "卖券还款";
    case Business::apply: {
      // Indexed by the sale type of the issue, so the names must keep the order of that
      // enumeration.
      constexpr std::string_view bySale[] = {"新股配售", "发行申购", "询价委托"};
      return bySale[issueOf(*order.security)->sale];
    }
    case Business::convert: return "转股";
    case Business::putBack: return "回售";
    case Business::collateralIn: return "担保品划入";
    case Business::collateralOut: return "担保品划出";
    case Business::returnShares: return "现券还券";
    case Business::repayCash: return "现金还款";
    case Business::repayFees: return "归还融券费用";
  }
  return {};
}

}  // namespace market::broker
