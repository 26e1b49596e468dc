/*
 * Makes pages from the rows of a frame item and lays them out as a grid. Loading fills two arrays
 * that belong together, the shapes of the rows and the pages row by row. layOut turns the shapes
 * into frames and pairs them with the pages by index alone.
 */
#include "ui/quotes/pages/page_grid.h"

#include <algorithm>

#include "platform/base/values.h"
#include "ui/services/app_services.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/shell_notices.h"

// In 300 by 200, two equal rows of two cells run from 1 to 100 and from 101 to 199, their cells
// from 1 to 150 and from 151 to 299. The last row and the last cell end at the edge less one,
// whatever the shares add up to.
std::vector<QRectF> pageGridFrames(const std::vector<GridRowShape>& rows, const QSizeF& size) {
  std::vector<QRectF> frames;
  double top = 1;
  for (const GridRowShape& row : rows) {
    const double share = row.heightShare > 0 ? row.heightShare : 1.0 / double(rows.size());
    const double bottom = &row == &rows.back() ? size.height() - 1 : top + size.height() * share - 1;
    // Needs at least one cell in the row; addRow keeps no row without one.
    const double step = size.width() / row.cells;
    for (int cell = 0; cell < row.cells; ++cell) {
      const double right = cell == row.cells - 1 ? size.width() - 1 : (cell + 1) * step;
      frames.emplace_back(QPointF(cell * step + 1, top), QPointF(right, bottom));
    }
    top = bottom + 1;
  }
  return frames;
}

void VyrQjkpComboController::viewDidLoad() {
  for (const VyrItemInfo& row : m_item.childItems)
    if (row.itemID == "ROW") addRow(row);
}

// Items without a page take no room.
void VyrQjkpComboController::addRow(const VyrItemInfo& row) {
  GridRowShape shape{.heightShare = doubleOf(row.runTagField(0))};
  for (const VyrItemInfo& item : row.childItems) {
    Page* cell = addPart(CreateViewController(item));
    if (!cell) continue;
    if (dynamic_cast<VyrTabViewController*>(cell)) {
      cell->vcdelegate = this;
      cell->m_bzhsortflag = intOf(row.runTagField(1)) == 1;
    }
    m_viewarr.push_back(cell);
    // Counted only together with an entry in m_viewarr, since layOut relies on equal numbers of
    // frames and pages.
    ++shape.cells;
  }
  if (shape.cells > 0) m_rows.push_back(shape);
}

void VyrQjkpComboController::layOut(const QSizeF& size) {
  const std::vector<QRectF> frames = pageGridFrames(m_rows, size);
  for (size_t cell = 0; cell < frames.size(); ++cell) place(m_viewarr[cell], frames[cell]);
}

void VyrQjkpComboController::viewDidAppear() {
  // In a ranking window the page leaves the title alone.
  if (isInRankingWindow()) return;
  UpdateGgTitlex();
  postPageTitle(isRanking() ? "综合排名 - " + m_item.title : m_item.title, true);
}

void VyrQjkpComboController::UpdateGgTitlex() {
  if (!isInRankingWindow()) appServices().setM_fGgtitlex(0);
}

bool VyrQjkpComboController::IsRightZhSort(const QString& noticeName) const {
  using namespace notice;
  const std::pair<QString, QString> markets[] = {{kRankingShanghai, "上证A股"}, {kRankingShenzhen, "深证A股"},
                                                 {kRankingAll, "全部A股"},      {kRankingBeijing, "北证A股"},
                                                 {kRankingChiNext, "创业板"},   {kRankingStar, "科创板"}};
  // Name and title must come from the same pair: kRankingStar with the title "创业板" gives false.
  return isRanking() && std::ranges::count(markets, std::pair(noticeName, m_item.title)) > 0;
}
