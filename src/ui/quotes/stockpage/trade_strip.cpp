/*
 * Assembles the flat side panel from the base class's building blocks.
 */
#include "ui/quotes/stockpage/trade_strip.h"

#include "ui/quotes/panels/base_quote_panel.h"
#include "ui/quotes/panels/order_book_panel.h"
#include "ui/quotes/quotepanel/panel_layout.h"
#include "ui/theme/colour_set.h"

void VyrGgInfoComboControllerEx2021::buildParts() {
  addQuotePanel(PanelForm::line);
  m_baseinfo->vcdelegate = vcdelegate;
  m_baseinfo->SetBaseLine(0);
  // The few figures are a small view made by the quote panel itself, so that panel is added first.
  m_figures = m_baseinfo->GenMiniView();
  addBookAndTrades(BookLayout::withCage);
  addDockedChart();
}

QColor VyrGgInfoComboControllerEx2021::dividerColor() const {
  return VyrColorSet::sharedInstance().GetColor("SCGrid", "DivideColor");
}
