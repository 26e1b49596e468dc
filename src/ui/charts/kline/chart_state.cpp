/*
 * Derives drawing options, bar positions and permissions from the chart's state and the user's
 * settings. The functions read what they are given and return a value, so none depends on another
 * having run.
 */
#include "ui/charts/kline/chart_state.h"

#include <algorithm>

#include "securities/market_numbers.h"
#include "settings/user_settings.h"

KlineOptions klineOptionsOf(const CustomSetting& settings) {
  return {.layout = {.brokerProfile = settings.bvobeflag,
                     .legendsInside = settings.m_bzblaytx,
                     .datesAtBottom = settings.m_bfxt_bottime,
                     .allowsArrows = settings.m_bshowlrflag},
          .candles = candleStyleOf(settings),
          .overlayAsBars = settings.blay_AmeriLine,
          .mostGaps = settings.nmaxqknum,
          .gapTexts = settings.bshowqkdata,
          .fullFirstDate = settings.bvobeflag || settings.nfxtdatemode == 1};
}

BarAxis barAxisOf(const VisibleWindow& window, int held, BarPitch pitch, const QRectF& pane) {
  // A drag to the right uncovers an older bar, if there is one. With step 8 and offset 3 it stands
  // 8 - 3 = 5 left of the place where the window's first bar rests, and that bar 3 right of it.
  const bool uncoversOlder = window.offset > 0 && window.first > 0;
  const bool uncoversBar = uncoversOlder || window.offset < 0;
  const int first = window.first - uncoversOlder;
  // Also the upper limit of halfWidth below, where a step of 1 would give -0.25 and is raised to
  // 0.
  const double halfBody = Get5Rate(pitch.body / 2);
  return {.bars = BarSpan{first, window.count + uncoversBar}.within(held),
          .firstX = pane.x() + double(pitch.step) * (first - window.first) + halfBody + 2 + window.offset,
          .pitch = pitch.step,
          .barWidth = pitch.body,
          // Narrow candles are made thinner so that they don't touch each other.
          .halfWidth = std::clamp((pitch.step - 1.5) / 2, 0.0, halfBody)};
}

bool offersAdjustment(const KlineState& state) {
  return state.namesAdjustment() && !state.isIndex() && hasAdjustedPrices(state.security, state.mode.showsNetValues);
}

// Mainland securities need the first setting and a suitable period; the two neighbour kinds need
// m_bgggzlayflag as well.
bool IsLayPeriod(const KlineState& state, const CustomSetting& settings) {
  const securities::Kind kind = state.security.kind;
  const bool isNeighbour = kind == securities::Kind::HKGG || kind == securities::Kind::SBGG;
  return settings.blayzs_gnflag && takesOverlay(state.period.unit) &&
         (securities::isMainland(state.security.market) || (isNeighbour && settings.m_bgggzlayflag));
}
