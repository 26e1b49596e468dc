/*
 * Places the configured figures of a security and works out how high the quote panel must be.
 * panelItems sorts the configuration into positions once for a kind of security; the result
 * travels in PanelState, where gridRows reads its row count. Heights build on one another:
 * secondValueTop gives gridTop in the older forms, and gridTop with gridRows gives
 * contentHeightOf, so a changed size moves what lies below it.
 */
#include "ui/quotes/quotepanel/panel_layout.h"

#include <QStringList>

#include "platform/base/values.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/theme/layout_metrics.h"

namespace {

constexpr int kMostGridRows = 15;
constexpr double kHeadWithTip = 116, kHeadWithoutTip = 79, kLineHeight = 46, kToggleHeight = 10;

bool mayHaveIndustryBlock(securities::Kind kind) {
  return isMainlandShare(kind) || kind == securities::Kind::BKZS || kind == securities::Kind::HYBKZS;
}

// A piece that isn't "caption:column" is skipped but keeps its place: "x,A:5" fills only column 1.
// Pieces after the second are ignored.
std::map<int, PanelItem> extraColumnsOf(const QString& text) {
  std::map<int, PanelItem> columns;
  const QStringList pieces = text.split(u',');
  for (int place = 0; place < std::min<qsizetype>(pieces.size(), 2); ++place)
    if (const QStringList parts = pieces[place].split(u':'); parts.size() == 2)
      columns[place] = {.column = QuoteColumn{intOf(parts[1])}, .caption = parts[0]};
  return columns;
}

}  // namespace

PanelForm panelFormOf(int tickFlag) {
  const PanelForm form{tickFlag};
  return form >= PanelForm::tradeStrip && form <= PanelForm::line ? form : PanelForm::classic;
}

const PanelItem* PanelItems::at(int position) const {
  const auto found = byPosition.find(position);
  return found == byPosition.end() ? nullptr : &found->second;
}

PanelItems panelItems(securities::Kind kind, const QList<EVyrGgPzxx>& items, const QString& extraColumns) {
  PanelItems result;
  for (const EVyrGgPzxx& item : items) {
    result.byPosition[item.pos] = {.column = QuoteColumn{item.index}, .caption = item.name};
    result.needsUnderlying |= IsQqIndex(QuoteColumn{item.index});
    // Positions 7 to 9 give one row, 10 already gives two; a gap in the numbering still counts as
    // a row.
    if (item.pos >= PanelItems::kFirstInGrid)
      result.rows = std::max(result.rows, (item.pos - PanelItems::kFirstInGrid) / 3 + 1);
  }
  result.industryBlock = mayHaveIndustryBlock(kind) && result.at(PanelItems::kIndustry);
  // With the industry block, `extraColumns` isn't read at all, so even "NOICON" leaves the
  // watch-list button allowed.
  if (result.industryBlock) return result;
  result.extraColumns = extraColumnsOf(extraColumns);
  result.allowsWatchButton = extraColumns != "NOICON" && result.extraColumns.empty();
  return result;
}

int gridRows(const PanelState& panel) {
  const bool isFolded = panel.form == PanelForm::expandable && !panel.isExpanded;
  if (isFolded || panel.isCompact || panel.form == PanelForm::head || panel.form == PanelForm::line) return 0;
  // An expanded panel ignores `forcedRows`.
  return std::min(panel.isExpanded ? panel.items.rows : panel.forcedRows.value_or(panel.items.rows), kMostGridRows);
}

double secondValueTop(const PositionInfo& sizes) {
  return std::trunc(std::trunc(sizes.GGHQ1_SpaceTop) + 2 * (sizes.GGHQ2_FontNameHeight + sizes.GGHQ2_Space1) +
                    sizes.GGHQ2_FontNumHeight + sizes.GGHQ2_Space2);
}

double gridTop(const PanelState& panel, const PositionInfo& sizes) {
  if (IsNewBaseMode(panel.form)) return panel.hasTipRow ? kHeadWithTip : kHeadWithoutTip;
  return std::trunc(secondValueTop(sizes) + sizes.GGHQ2_FontNumHeight + sizes.GGHQ3_SpaceTop);
}

// With a tip row, `head` is 116 - 2 = 114 high, and a folded `expandable` is 116 + 10 - 2 = 124.
double contentHeightOf(const PanelState& panel, const PositionInfo& sizes) {
  if (panel.form == PanelForm::line) return kLineHeight;
  const double bottom =
      gridTop(panel, sizes) + gridRows(panel) * std::trunc(sizes.GGHQ3_FontNameHeight + sizes.GGHQ3_Space1);
  if (!IsNewBaseMode(panel.form)) return bottom;
  if (panel.form == PanelForm::head) return bottom - 2;
  return bottom + kToggleHeight - (panel.isExpanded ? 0 : 2);
}
