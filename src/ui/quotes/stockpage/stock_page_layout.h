// Where the parts of the page of one security stand, for every state of its folding panes.
//
//   | list | main              | side | web |
//   |      | lower             |      |     |     `lower` goes with a main container of tabs,
//   |      | foot                           |     `foot` with a chart page
#pragma once

#include <QRectF>

struct StockPagePanes {
  bool showsList = true, showsSide = true;
  bool showsWeb = true;     // beside the side panel
  bool lowerIsOpen = true;  // else only its tabs are seen
};

struct StockPageParts {
  bool side = false, web = false, lower = false;
  double footHeight = 0;    // 0: there is no foot
  double tabBarHeight = 0;  // what stays of the lower container
};

// A part that isn't seen has an empty frame.
struct StockPageFrames {
  QRectF list{}, main{}, lower{}, foot{}, side{}, web{};
};

// Between the parts lie gaps of one point, through which the page shows as dividing lines.
StockPageFrames stockPageFrames(const StockPageParts& parts, const StockPagePanes& panes, const QSizeF& size);

// Of the foot, in a main window whose pages are so high; `buttonHeight` is that of an order ticket's buttons.
double footHeight(double pageHeight, double buttonHeight);
