// The index that a chart may lay over the prices of a security: that of its exchange.
#pragma once

#include "securities/market_numbers.h"
#include "ui/shell/page/security_info.h"

// Empty for a market outside the mainland.
inline SecurityInfo exchangeIndexOf(int market) {
  switch (market) {
    case securities::kShanghai: return {.code = "999999", .setcode = market, .name = "上证指数"};
    case securities::kShenzhen: return {.code = "399001", .setcode = market, .name = "深证成指"};
    case securities::kBeijing: return {.code = "899050", .setcode = market, .name = "北证50"};
    default: return {};
  }
}
