// The index that a chart may lay over the prices of a security: that of its exchange.
#pragma once

#include "securities/market_numbers.h"
#include "ui/shell/page/security_info.h"

inline SecurityInfo exchangeIndexOf(const SecurityInfo& security) {
  if (security.setcode == securities::kShanghai)
    return {.code = "999999", .setcode = securities::kShanghai, .name = "上证指数"};
  return {.code = "399001", .setcode = securities::kShenzhen, .name = "深证成指"};
}
