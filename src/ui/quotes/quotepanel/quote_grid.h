// The figures of the quote panel with their captions: beside the price, in the extra columns, in the grid.
#pragma once

#include "ui/quotes/quotepanel/panel_layout.h"
#include "ui/quotes/quotepanel/panel_picture.h"

class ColourInfo;

struct PanelTheme {
  const ColourInfo& colours;
  const PositionInfo& sizes;
};

// The panel's top is a column for the price and what stands beside it.
struct PanelColumns {
  PanelColumns(const PanelState& panel, const PositionInfo& sizes);

  double left, top;
  int priceWidth, besideWidth;
  double besideLeft;
};

void addFigures(PanelPicture& picture, const PanelState& panel, const PanelTheme& theme);

// With a plus when it is a number above zero.
QString withPlusSign(const QString& figure);
