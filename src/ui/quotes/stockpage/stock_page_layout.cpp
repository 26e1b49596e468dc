/*
 * Cuts the page from its right and bottom edges inward, so the main part gets what is left. The
 * order counts: the foot shortens the columns above it, web and side narrow the middle, and the
 * lower part comes off last.
 */
#include "ui/quotes/stockpage/stock_page_layout.h"

#include <algorithm>

namespace {

constexpr double kListWidth = 218, kSideWidth = 320, kWebWidth = 219, kLowerHeight = 231;

}  // namespace

StockPageFrames stockPageFrames(const StockPageParts& parts, const StockPagePanes& panes, const QSizeF& size) {
  StockPageFrames frames;
  const bool showsSide = parts.side && panes.showsSide;
  const double left = panes.showsList ? kListWidth + 1 : 1;
  double right = size.width() - 1;
  double bottom = size.height() - (showsSide ? parts.footHeight : 0);

  if (panes.showsList) frames.list = {0, 0, kListWidth, size.height()};
  if (bottom < size.height()) frames.foot = {left, bottom, right - left, parts.footHeight};
  const auto column = [&](double width) {
    // With a page 1000 wide, web takes 780 to 999 and side then 459 to 779.
    right -= width + 1;
    return QRectF(right + 1, 0, width, bottom);
  };
  if (showsSide && parts.web && panes.showsWeb) frames.web = column(kWebWidth);
  if (showsSide) frames.side = column(kSideWidth);

  const double width = std::max(0.0, right - left);
  if (parts.lower) {
    // Closed, the frame keeps its full height and runs on below its visible tabs.
    bottom -= (panes.lowerIsOpen ? kLowerHeight - 1 : parts.tabBarHeight) + 1;
    frames.lower = {left, bottom + 1, width, kLowerHeight};
  }
  frames.main = {left, 0, width, std::max(0.0, bottom)};
  return frames;
}

double footHeight(double pageHeight, double buttonHeight) {
  const double room = pageHeight - 230;
  // The buttons' minimum wins over the share of the room.
  return std::max(std::min(room - 440, room / 3), buttonHeight * 7 + 60);
}
