// What the K-line chart asks of the market and the kind of its security.
#pragma once

#include <QString>

#include "securities/security_kinds.h"

struct KlineSecurity {
  int market = 0;
  QString code{};  // empty: none
  securities::Kind kind = securities::Kind::NONE;
  float volumeUnit = 1;  // shares in one unit of the volume scale; at least 1
};

// The chart's own groups of markets, which differ from `securities::marketGroup` abroad.
enum class KlineMarketType { mainland = 100, hongKong, futures, foreignShares, currencies, globalIndexes };
KlineMarketType getMarketTypeFromSetCode(const KlineSecurity& security);

bool isMainlandShare(securities::Kind kind);
bool IsQhflag(securities::Kind kind);      // futures
bool IsQqflag(securities::Kind kind);      // options
bool IsHkflag(securities::Kind kind);      // of Hong Kong
bool IsJjzqflag(securities::Kind kind);    // funds, bonds and repurchases
bool IsVolInStock(securities::Kind kind);  // its bars carry the open interest in place of the turnover

// Whether its prices can be adjusted. `netValues`: the chart shows the net values of an exchange fund.
bool hasAdjustedPrices(const KlineSecurity& security, bool netValues);
// It has one value a day, and is drawn as a line of dots.
bool IsDotLine(const KlineSecurity& security, bool netValues);
