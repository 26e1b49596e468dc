// All that a K-line chart knows. Input and answers change the first half and ask for a redraw; `prepare` derives the
// second half from it; painters, captions and tools only read.
#pragma once

#include <QSizeF>
#include <array>
#include <optional>
#include <vector>

#include "ui/charts/indicators/bar_shapes.h"
#include "ui/charts/indicators/pane_grid.h"
#include "ui/charts/kline/chart_mode.h"
#include "ui/charts/kline/layout/pane_layout.h"
#include "ui/charts/kline/model/bar_series.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/charts/kline/model/period.h"
#include "ui/charts/kline/model/visible_window.h"
#include "ui/charts/kline/painting/price_scale.h"
#include "ui/charts/kline/price_range.h"
#include "ui/charts/records/quote_snapshot.h"

class CustomSetting;

// The user's settings that shape the picture.
struct KlineOptions {
  KlineLayoutOptions layout{};
  CandleStyle candles = CandleStyle::hollow;
  bool overlayAsBars = false;
  int mostGaps = 5;
  bool gapTexts = true;
  bool fullFirstDate = true;  // else the first date is as short as the period allows
};

KlineOptions klineOptionsOf(const CustomSetting& settings);

// The cross-hair stands on the window's cursor.
struct KlineCross {
  bool shown = false;
  std::optional<double> y{};  // the pointer's y; without it the line lies on the bar's close
};

// From one x to another, for statistics.
struct KlineInterval {
  double left = 0, right = 0;
};

struct KlineState {
  KlineSecurity security{};
  std::optional<EVyrSinHqInfo> quote{};  // came with the newest bars
  float floatCapital = 0;                // today's, in 10,000 shares; 0 until the base quote has come
  KlinePeriod period{};
  PriceAdjustment adjustment = PriceAdjustment::none;  // the user's choice; see shownAdjustment
  BarSeries series{};                                  // always of this security, period and adjustment
  std::vector<Analyse_Unit> overlay{};                 // bars of an index that is laid over them
  VisibleWindow window{};
  KlineMode mode{};
  KlinePaneChoice panes{};
  KlineCross cross{};
  std::optional<KlineInterval> interval{};
  bool isTouched = false;  // a gesture is under way, and refreshes wait

  // --- derived ---
  KlineOptions options{};
  KlineLayout layout{};
  BarPitch pitch{};
  BarAxis axis{};
  BarExtremes extremes{};
  PriceScale scale{};
  bool showsPrices = true;  // false under a formula that paints bars of its own
  bool showsOverlay = false;

  // Minutes and charts without lower panes don't name the choice.
  bool namesAdjustment() const { return mode.adjustable && !IsMinutePeriod(period.unit) && !panes.hidden; }
  // That of the held bars. Adjusted backward they contradict the quote, unless the chart says so.
  PriceAdjustment shownAdjustment() const {
    const bool contradicts = adjustment == PriceAdjustment::backward && !namesAdjustment();
    return mode.adjustable && !contradicts ? adjustment : PriceAdjustment::none;
  }
  int decimals() const { return quote ? quote->xsflag : 2; }
  bool isIndex() const { return quote && quote->zsflag; }
  // Title and legends follow the quote, and not a bar that the user points at.
  bool showsLatest() const { return mode.dynamic && !mode.vertical && !cross.shown && !isTouched; }
  bool isDotLine() const { return IsDotLine(security, mode.showsNetValues); }
};

// Where the bars of the window stand in `pane`, with the one that a drag uncovers at an edge.
BarAxis barAxisOf(const VisibleWindow& window, int held, BarPitch pitch, const QRectF& pane);

// Whether the user may choose an adjustment now.
bool offersAdjustment(const KlineState& state);
// Whether an index may be laid over these bars.
bool IsLayPeriod(const KlineState& state, const CustomSetting& settings);
