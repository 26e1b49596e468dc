// The top of the quote panel in each of its forms: name, price and change, marks, tips and buttons.
#pragma once

#include "ui/quotes/quotepanel/quote_grid.h"

void addPanelTop(PanelPicture& picture, const PanelState& panel, const PanelTheme& theme);
