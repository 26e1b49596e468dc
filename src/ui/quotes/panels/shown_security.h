// What the order book and the lists of trades know of the security that they show.
#pragma once

#include <QString>

#include "securities/market_numbers.h"
#include "securities/security_kinds.h"
#include "ui/theme/direction.h"

struct SecurityInfo;

struct ShownSecurity {
  int market = 0;
  QString code{}, name{};
  securities::Kind kind = securities::Kind::NONE;
  int decimals = 2;
  float close = 0;  // prices are coloured against it; 0 until it is known
};

// A security of which no quote has come yet.
ShownSecurity shownSecurityOf(const SecurityInfo& security);

// Level while the close isn't known.
Direction toneAgainst(double price, float close);

// `securities::marketGroup` as book and trades are drawn: the futures abroad and of smaller exchanges are futures too,
// and Shenzhen's options go with Shanghai's.
securities::MarketGroup drawnMarketGroup(int market);
