/*
 * Translates the user's settings into the options of one trend chart, according to its mode. The
 * result depends on the arguments alone and isn't kept here, so it has to be derived again after
 * either the settings or the mode change.
 */
#include "ui/charts/intraday/chart_mode.h"

#include <algorithm>

#include "settings/user_settings.h"
#include "ui/charts/indicators/pane_formula.h"
#include "ui/shell/page/page_message.h"

namespace {

constexpr int kLimitPriceCoordinates = 1;

bool formOffersAuction(const CustomSetting& settings, const TrendMode& mode) {
  if (mode.showsSeveralDays() || mode.showsPastDay() || mode.form == TrendForm::small || mode.showsMovesOnly)
    return false;
  // The landscape form has a switch of its own; the other forms that get this far share the second
  // one.
  return mode.form == TrendForm::landscape ? settings.bJhjj_gnflag_heri : settings.bJhjj_gnflag_vert;
}

}  // namespace

TrendOptions trendOptionsOf(const CustomSetting& settings, const TrendMode& mode, bool isLightSkin) {
  const bool isOfToday = !mode.showsSeveralDays() && !mode.showsPastDay(), isStack = mode.form == TrendForm::stockPage;
  // Only a chart of today can be collapsed, so several days or a past day keep all their lower
  // panes.
  const bool isCollapsed = mode.offersExpanding && !mode.isExpanded && isOfToday;
  // Forms without indicator panes get an overlay only if `bvobeflag` is set.
  const bool mayOverlay =
      mode.allowsOverlay && isOfToday && !mode.showsMovesOnly && (mode.showsIndicators() || settings.bvobeflag);
  const int lowerPanes = mode.onStockPage ? settings.nftnum_ggzst : settings.nftnum_zst;
  // Only the stock page form takes its number of panes from the settings: a 3 shrinks to 1 while
  // collapsed, but a 0 stays 0. The auction share is at least 2, which limits the auction to half
  // the width. `showsOverlay` doesn't look at `blayzs_gnflag`, so an overlay may show without
  // being offered. Fields not named here keep their defaults.
  return {
      .lowerPanes = isStack ? std::clamp(lowerPanes, 0, isCollapsed ? 1 : kPaneCount - 1) : 1,
      .offersAuction = formOffersAuction(settings, mode),
      .showsAuction = settings.bJhjj_showflag,
      .auctionShare = std::max(settings.njhjjrate, 2),
      .keepsAskingAuction = settings.bJhjj_gnflag_ph,
      .scalesToLimits = settings.m_nzst_cordsys == kLimitPriceCoordinates && !mode.showsSeveralDays(),
      .timesAtBottom = settings.m_bzst_bottime || (settings.bvobeflag && !mode.showsPastDay()),
      .timeLinesInAllPanes = settings.b3zstfxtflag,
      .bondsTradeLonger = settings.m_bzqhg_plustime,
      .showsMainIndicator = !settings.bvobeflag && (isStack || !mode.showsMovesOnly),
      .hasPastDayCaption = settings.bvobeflag || settings.m_bfxtls_textflag || mode.namesPastDay || mode.hasKlineButton,
      .framesButtons = settings.bvobeflag || settings.m_bZstFxtBtn_Frame,
      .brokerEdition = settings.bvobeflag,
      .isLightSkin = isLightSkin,
      .hasSideArrows = mode.wantsSideArrows && mode.form == TrendForm::stockPage && settings.m_bshowlrflag,
      .showsLeftPane = LeftPane(settings.nzstlrflag2) != LeftPane::hidden,
      .showsRightPane = RightPane(settings.nzstlrflag) != RightPane::hidden,
      .hasExpandButton = mode.offersExpanding && isStack && !settings.m_bhideZSTExpandButton,
      .hasSeatsButton = mode.hasSeats && isStack && isOfToday && settings.bggjjxwflag,
      .offersOverlay = mayOverlay && settings.blayzs_gnflag,
      .showsOverlay = mayOverlay && settings.m_nautolayType_zst > 0};
}
