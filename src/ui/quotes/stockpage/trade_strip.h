// The side panel in the flat form of the trading screens: a line with the quote over the order book, a few figures and
// the trades, and a chart beside them. Its mode only chooses the menu of the order book.
#pragma once

#include "ui/quotes/stockpage/side_panel.h"

class VyrGgInfoComboControllerEx2021 : public VyrGgInfoComboController {
 public:
  using VyrGgInfoComboController::VyrGgInfoComboController;

 protected:
  void buildParts() override;
  SidePanelFrames frames(const QSizeF& size) const override { return tradeStripFrames(size); }
  QColor dividerColor() const override;
  bool isBesideTicket() const override { return true; }
};
