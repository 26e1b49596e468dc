// The forms in which the trend chart occurs, and what the user's settings say about it.
#pragma once

#include <optional>

class CustomSetting;

// The numbers are those that configuration files and plug-ins use.
enum class TrendForm {
  small = 0,      // side panels and grids: price and volume, no cross-hair
  stockPage = 1,  // the price pane and up to five indicator panes; the volume is an indicator
  landscape = 2,  // a caption, the price pane, one indicator pane and a bar of periods
  trendPage = 4,  // price and volume above the day tabs
  pastDay = 5,    // price and volume of one day of the K-line chart
  classic = 6,    // price and volume, each under a strip of figures, with the scales in the right margin
};

inline constexpr int kMostTrendDays = 5;

// What the page and the user have made of one chart.
struct TrendMode {
  TrendForm form = TrendForm::trendPage;
  int days = 1;  // 1 to `kMostTrendDays`
  bool onStockPage = false;
  bool hidesLowerPanes = false;
  // Pane 0 takes the room of all other panes; a lower pane takes that of all lower panes.
  std::optional<int> maximisedPane{};
  bool isTile = false;            // a cell of a grid page, which is notified of every mouse press
  bool leadsToStockPage = false;  // its menu offers the page of the security
  bool wantsSideArrows = false;   // its page folds side panels away
  bool marksHolding = false;      // the user holds the security

  // Options for other hosts; none of this program's pages sets them.
  bool hidesTabs = false;        // the landscape form has no periods, no name and no close button
  bool hasShortCaption = false;  // nor amount and volume
  bool hasSmallCaption = false;  // the small form has the caption of the landscape one
  bool hasFiveDayTab = true, hasUnderlyingTab = false;
  bool namesPastDay = false;    // a title with the security and the date
  bool hasKlineButton = false;  // in the classic form, and above a past day
  bool offersFullScreen = false;
  bool offersExpanding = false;  // a button; until it is pressed there is one lower pane only
  bool isExpanded = false;
  bool hasSeats = false;  // level 2 of Hong Kong: a button leads to the brokers' queues
  bool allowsOverlay = false;
  bool showsMovesOnly = false;  // moves of the market, in place of average line and lead bars; fixed heights
  bool isCompact = false;       // bare lines with three times: no shading, no middle price, no figures of volumes
  bool hidesTimes = false, hidesScales = false;
  bool ignoresClicks = false;  // other than on its buttons

  bool showsSeveralDays() const { return days > 1; }
  bool showsPastDay() const { return form == TrendForm::pastDay; }
  bool showsSameDaysAs(const TrendMode& other) const {
    return days == other.days && showsPastDay() == other.showsPastDay();
  }
  // In panes with legends.
  bool showsIndicators() const { return form == TrendForm::stockPage || form == TrendForm::landscape; }
  // The other charts paint their volume bars themselves.
  bool runsFormulas() const { return showsIndicators() || showsMovesOnly; }
  bool followsPointer() const {
    return form != TrendForm::small && !showsPastDay() && !hidesLowerPanes && !hidesTabs && !ignoresClicks &&
           !showsMovesOnly;
  }
  bool hasDayTabs() const { return !hidesTabs && (form == TrendForm::trendPage || form == TrendForm::landscape); }

  friend bool operator==(const TrendMode&, const TrendMode&) = default;
};

// The heights of a chart that shows the moves of the market, from the top down.
struct MoveChartHeights {
  double above = 0, prices = 0, gap = 0, lowerPane = 0, times = 0;
};

// The settings as they apply to a chart in its mode.
struct TrendOptions {
  int lowerPanes = 1;          // 0 to 5
  bool offersAuction = false;  // for securities that have an opening auction
  bool showsAuction = true;
  int auctionShare = 4;             // the auction takes one part in so many of the width
  bool keepsAskingAuction = false;  // in Shenzhen, keep requesting the auction after the opening too
  bool scalesToLimits = false;      // the price pane spans limit down to limit up
  bool timesAtBottom = false;       // instead of right below the price pane
  bool timeLinesInAllPanes = true;  // instead of in the first two only
  bool bondsTradeLonger = false;    // until 15:30
  bool showsMainIndicator = true;   // a formula over the prices
  bool hasPastDayCaption = false;
  bool framesButtons = false;  // instead of filling them
  bool brokerEdition = false;  // thin lines, fewer times, tighter rows
  bool isLightSkin = false;
  bool hasSideArrows = false;
  bool showsLeftPane = false, showsRightPane = true;  // of the page, which the arrows fold away
  bool hasExpandButton = false, hasSeatsButton = false;
  bool offersOverlay = false, showsOverlay = false;
  double sidePanelShare = 0.2;  // of the width
  MoveChartHeights moveHeights{};
};

TrendOptions trendOptionsOf(const CustomSetting& settings, const TrendMode& mode, bool isLightSkin);
