// The forms that a K-line chart takes, and the switches that they consist of.
#pragma once

// Plug-ins and configuration files know the numbers.
enum class KlineForm {
  twoPanes = 0,       // fixed: prices and one pane, without titles
  stockPage = 1,      // prices over up to five panes, the scale at the right
  landscape = 2,      // prices and one pane, with a period bar
  tradeAnalysis = 3,  // likewise, without the bar and the security's name
  unchanged = 4,
  small = 5,  // as on the stock page, for tiles and side panels: no dragging, no gaps, no adjustment
};

// Where the buttons of a classic chart stand (layout/label_places.h); 0 for those that it doesn't have.
struct KlineButtonSlots {
  int trend = 0, formula = 0, period = 0, history = 0;

  bool operator==(const KlineButtonSlots&) const = default;
};

struct KlineMode {
  // What the form decides.
  bool dynamic = false;       // panes stand under title rows and follow the pointer
  bool vertical = false;      // with `dynamic`: a stack of panes
  bool scaleAtRight = false;  // in a column beside the panes instead of inside them
  bool twoPanes = false;
  bool landscape = false;
  bool tradeAnalysis = true;
  bool adjustable = true;
  bool allowsOverlay = false;
  bool hasTitles = false;
  bool marksGaps = false;
  bool drags = false;

  // What the owner decides.
  bool onStockPage = false;  // it gets the keys, has studies and chips
  bool isTile = false;       // one of a grid of charts
  bool showsNetValues = false;
  bool fillsWidth = false;  // two fixed panes leave no margins
  bool classic = false;     // a dynamic chart keeps the fixed panes, and may have buttons above them
  KlineButtonSlots buttons{};
  bool hasFiveDayTab = true, hasUnderlyingTab = false;  // in its own period bar
  bool hasSideArrows = false;
  bool hidesLeftArrow = false, hidesRightArrow = false;
  bool offersFullScreen = false;  // by a button
  bool offersSidePanel = false;   // also by a button
  bool isExpanded = false;        // the side panel is open
  bool reportsDrags = false;      // to the page, as "DRAG_KLINE"
  bool reportsFirstBars = false;  // the next bars are reported to the page, as "INIT_KLINE"

  bool hasFixedPanes() const { return !dynamic || classic; }

  bool operator==(const KlineMode&) const = default;
};

KlineMode withForm(KlineMode mode, KlineForm form);
