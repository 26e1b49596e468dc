/*
 * Sorts securities into market groups and answers yes-or-no questions about their kind. The
 * answers are computed from market number, code and kind alone, with nothing stored. Whether
 * prices can be adjusted depends on the market group first and on the kind second.
 */
#include "ui/charts/kline/model/breed.h"

#include "platform/base/one_of.h"
#include "securities/market_numbers.h"

using securities::Kind;

// The order of the tests matters. Market 70 is split by the code's prefix. From 10 to 20 a code
// beginning with 0, 3 or 6 is mainland whatever the number: market 12 with 000300 is mainland,
// with another first character a global index. The remaining markets go by list.
KlineMarketType getMarketTypeFromSetCode(const KlineSecurity& security) {
  const int market = security.market;
  constexpr int mixedShares = 70, firstGlobal = 10, lastCurrency = 11, globalIndexes = 12, lastGlobal = 20;
  if (market == mixedShares)
    return security.code.startsWith("US") ? KlineMarketType::foreignShares : KlineMarketType::hongKong;
  if (market >= firstGlobal && market <= lastGlobal) {
    // An empty code has no first character to read, so it is excluded before the lookup.
    if (!security.code.isEmpty() && QStringView(u"036").contains(security.code[0])) return KlineMarketType::mainland;
    if (market <= lastCurrency) return KlineMarketType::currencies;
    return market == globalIndexes ? KlineMarketType::globalIndexes : KlineMarketType::futures;
  }
  if (isOneOf(market, {0, 1, 2, 4, 5, 6, 7, 8, 9, 33, 34, 38, 44, 56, 57, 58})) return KlineMarketType::mainland;
  if (isOneOf(market, {22, 27, 31, 32, 43, 48, 49, 71})) return KlineMarketType::hongKong;
  if (isOneOf(market, {37, 40, 41, 74, 75, 76})) return KlineMarketType::foreignShares;
  // A market in none of the lists counts as futures, so a new number must be listed above to be
  // treated otherwise.
  return KlineMarketType::futures;
}

bool isMainlandShare(Kind kind) {
  return isOneOf(kind, {Kind::ABGG, Kind::AGG, Kind::BGG, Kind::KCB, Kind::CYB, Kind::BZAG});
}

bool IsQhflag(Kind kind) { return isOneOf(kind, {Kind::QHZS, Kind::MAINQH, Kind::SIMPLEQH, Kind::OTHERQH}); }

bool IsQqflag(Kind kind) { return kind == Kind::QQGG; }

bool IsHkflag(Kind kind) { return isOneOf(kind, {Kind::HKZS, Kind::HKGG, Kind::HKQZ}); }

bool IsJjzqflag(Kind kind) {
  return isOneOf(kind, {Kind::JYSJJ, Kind::ZQHG, Kind::ABOTHER, Kind::FUND, Kind::BFUND, Kind::SMFUND, Kind::QSFUND,
                        Kind::QSBFUND});
}

bool IsVolInStock(Kind kind) { return IsQhflag(kind) || IsQqflag(kind); }

bool hasAdjustedPrices(const KlineSecurity& security, bool netValues) {
  // Currencies, global indexes and futures end here, whatever their kind.
  if (!isOneOf(getMarketTypeFromSetCode(security),
               {KlineMarketType::mainland, KlineMarketType::hongKong, KlineMarketType::foreignShares}))
    return false;
  // This kind alone depends on what is shown: its traded prices can be adjusted, its net values
  // can't.
  if (security.kind == Kind::JYSJJ) return !netValues;
  return isOneOf(security.kind,
                 {Kind::AGG, Kind::BGG, Kind::KCB, Kind::CYB, Kind::BZAG, Kind::HKGG, Kind::SBGG, Kind::FUND,
                  Kind::BFUND, Kind::SMFUND, Kind::QSFUND, Kind::QSBFUND, Kind::MGGG, Kind::SIMPLEMG});
}

// Any one of three reasons is enough: net values, the one Shanghai code, or a listed market. The
// kind isn't consulted.
bool IsDotLine(const KlineSecurity& security, bool netValues) {
  const bool countsRisingShares = security.market == securities::kShanghai && security.code == "880005";
  return netValues || countsRisingShares || isOneOf(security.market, {33, 34, 38, 56, 57, 58});  // funds, statistics
}
