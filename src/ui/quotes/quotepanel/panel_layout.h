// Which figure of the quote panel stands where, and how high the panel is.
//
// config/breedhq.xml gives each kind of security its figures by position:
//
//   0 price, 1 change, 2 change in percent
//   3 to 6 beside the price, two in a row; -5 and -6, industry and its change, take their place
//   7 + 3 * row + column the grid below; in the compact layout 7 and 8 are a third column beside the price
#pragma once

#include <QList>
#include <QString>
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <vector>

#include "settings/page_records.h"
#include "ui/quotes/quotepanel/listing_texts.h"
#include "ui/quotes/quotepanel/quote_figures.h"

class PositionInfo;

// Pages keep these numbers in `m_ntickflag`.
enum class PanelForm {
  classic = 1,       // price, four figures or the industry, grid
  tradeStrip = 99,   // the same beside an order ticket
  head = 100,        // name, price, marks and tip
  expandable = 101,  // the same, with a grid that folds away
  line = 102,        // name and price beside tip and trading phase
};
PanelForm panelFormOf(int tickFlag);  // an unknown number gives `classic`
constexpr bool IsNewBaseMode(PanelForm form) { return form >= PanelForm::head; }

struct PanelItem {
  QuoteColumn column{};
  QString caption{};
};

// The figures of one kind of security.
struct PanelItems {
  static constexpr int kIndustry = -5, kIndustryChange = -6, kFirstBeside = 3, kFirstInGrid = 7;

  std::map<int, PanelItem> byPosition{};
  std::map<int, PanelItem> extraColumns{};  // 0 and 1, at the right edge in place of the watch-list button
  bool industryBlock = false;
  bool allowsWatchButton = true;
  bool needsUnderlying = false;
  int rows = 0;  // of the grid

  const PanelItem* at(int position) const;
};

// `extraColumns` is "caption:column,caption:column", or "NOICON" to go without the watch-list button.
PanelItems panelItems(securities::Kind kind, const QList<EVyrGgPzxx>& items, const QString& extraColumns);

// All that the panel's picture depends on, beside the theme.
struct PanelState {
  PanelForm form = PanelForm::classic;
  bool onStockPage = false;
  double width = 0, height = 0;

  PanelItems items{};
  FigureContext context{};
  EVyrSinHqInfo quote{};
  ListingTip tip{};
  std::vector<StatusMark> marks{};
  bool hasTipRow = true;            // marks or a tip need a row of their own below the price
  std::optional<bool> isWatched{};  // none: no watch-list button

  std::optional<int> forcedRows{};
  bool isExpanded = false;
  bool isCompact = false, isCompactButtonDown = false;
  bool stacksMarks = true;  // in the classic form, left of a centred price; else the price stands at the left

  // The figures are laid out for 320 points at least.
  double layoutWidth() const { return std::trunc(std::max(width, 320.0)); }
};

// The rows of the grid that are shown, and where the first one begins.
int gridRows(const PanelState& panel);
double gridTop(const PanelState& panel, const PositionInfo& sizes);
// Of the values in the second row beside the price.
double secondValueTop(const PositionInfo& sizes);
double contentHeightOf(const PanelState& panel, const PositionInfo& sizes);
