// What level-2 quotes tell of a day, or of the days of one bar: 184 bytes, little-endian.
#pragma once

#include <cstdint>

#include "formula/engine/chart_facts.h"

namespace formula {

struct MoneyFlowRecord {
  static constexpr int type = data::levelTwoDay;
  // Places among the figures. Volumes and amounts: 4 sizes (extra large to small) of 4 kinds (bought, sold, actively
  // bought, actively sold). Trades: 2 sizes of 2 sides.
  enum Figure {
    allTrades,
    volumes,
    amounts = volumes + 16,
    trades = amounts + 16,
    bidOrders = trades + 4,
    bidCancels,
    offerOrders,
    offerCancels,
    averageBid,
    averageOffer,
    totalBid,
    totalOffer,
    figureCount
  };

  std::int32_t date = 0;  // yyyymmdd
  float figures[figureCount]{};
};
static_assert(sizeof(MoneyFlowRecord) == 184);

}  // namespace formula
