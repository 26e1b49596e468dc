// A trade as the user reads it, in the panel and in the window of all trades alike.
#pragma once

#include <QString>

#include "marketdata/trades.h"
#include "ui/quotes/panels/shown_security.h"

struct TradeTexts {
  QString time{}, price{}, volume{};
  QString mark{};  // "B", "S", "P" for after hours, or what a futures trade did to positions; empty for an index
  Direction priceTone = Direction::level, markTone = Direction::level;
  bool isLarge = false;  // 500 lots or more on the mainland

  friend bool operator==(const TradeTexts&, const TradeTexts&) = default;
};

TradeTexts tradeTexts(const TickInfo& trade, const ShownSecurity& security);

// Futures and options: their trades open and close positions.
bool tradesPositions(const ShownSecurity& security);

QString getTimeFromSecond(std::int64_t second);       // "09:30"
QString GetQHTickDescription(const TickInfo& trade);  // "多开"
