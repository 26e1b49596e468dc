// Everything that a trend chart knows: its mode, its security and what the server has sent of it. Geometry, ranges
// and texts are functions of this state; only the intake (model/minute_intake.h) and the chart's commands change it.
#pragma once

#include <QString>
#include <cstdint>
#include <optional>
#include <vector>

#include "securities/security_kinds.h"
#include "securities/trading_hours.h"
#include "ui/charts/intraday/chart_mode.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/charts/records/quote_snapshot.h"
#include "ui/charts/records/trend_point.h"

// Both charts group the markets alike.
using TrendMarket = KlineMarketType;

struct TrendSecurity {
  int market = 0;
  QString code{}, name{};  // no code: no security
  securities::Kind kind = securities::Kind::NONE;
  securities::TradingHours hours{};

  TrendMarket marketKind() const { return getMarketTypeFromSetCode({.market = market, .code = code}); }
  securities::Kind bondKind() const;
  bool is(int otherMarket, const QString& otherCode) const { return market == otherMarket && code == otherCode; }
};

struct TrendDate {
  int date = 0;  // YYYYMMDD
  float previousClose = 0;
};

// An index whose day is laid over the prices, at the same changes in percent.
struct TrendOverlay {
  EVyrSinHqInfo quote{};
  std::vector<Minute_Unit> minutes{};
};

// Dropped as a whole when the security, the number of days or the past day changes.
struct TrendSeries {
  std::optional<EVyrSinHqInfo> quote{};  // none until the first answer
  std::vector<Minute_Unit> minutes{};    // in rising time, the oldest day first
  std::vector<TrendDate> days{};         // the days of `minutes`
  int minutesADay = 240;                 // of several days only
  std::vector<Jhjj_Unit> auction{};
  bool auctionIsOver = false;  // no further points will come
  int auctionFailures = 0;     // consecutive failed requests for the auction
  std::optional<TrendOverlay> overlay{};
  std::vector<Signal_Unit> moves{};  // of the market
};

struct TrendState {
  TrendMode mode{};
  TrendOptions options{};
  TrendSecurity security{};
  TrendSeries series{};
  // Today's quote, from the quote panel. It has what a trend answer lacks: the limits, the best bid, the phase.
  std::optional<EVyrSinHqInfo> baseQuote{};
  bool hasSidePanel = false;  // the owner's order book

  float previousClose() const { return series.quote ? series.quote->closeP : 0; }
  bool isIndex() const { return series.quote && series.quote->zsflag; }
  // The volume that a minute tells; of most indexes it counts hundreds of money, and this is the money.
  double tradedIn(const Minute_Unit& minute) const;
  // The day that a minute belongs to; zeros without data.
  TrendDate dayOfMinute(int index) const;

  bool offersAuction() const;  // the switch is there, whether the area shows or not
  bool showsAuction() const { return offersAuction() && options.showsAuction; }
  bool needsAuctionPoints() const;
  bool IsRightLay2() const;  // an index may be overlaid on this security
  bool IsRightLay() const;   // an index is overlaid on it now
  float overlaidPrice(float indexValue) const;
  bool offersAfterHours() const;
  bool tradesLonger() const;  // half an hour past the close
  // Only the price pane is left, and the room of a legend isn't needed.
  bool hidesLowerPanes() const { return mode.hidesLowerPanes || options.lowerPanes == 0; }
};

// Prices below this aren't known.
inline constexpr float kLeastTrendPrice = 0.00001f;
