/*
 * Keeps one hosted grid placed, coloured and up to date by passing on appearance, timer ticks and
 * logins. A subclass must call host() before the screen appears, because appearing and
 * disappearing use the grid directly.
 */
#include "ui/trading/screens/grid_screen.h"

#include "ui/theme/colour_set.h"
#include "ui/trading/grid/trade_grid.h"

void GridScreen::host(TradeGrid* grid, const QString& featureId) {
  m_grid = grid;
  grid->menuTitle = m_item.title;
  grid->menuFeatureID = featureId;
  grid->vcdelegate = this;
  view()->addSubview(grid);
  layOutAgain();
}

void GridScreen::layOut(const QSizeF& size) {
  if (m_grid) m_grid->setFrame({{}, size});
}

QColor GridScreen::background() const { return VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor"); }

void GridScreen::changeScheme() {
  TradeScreen::changeScheme();
  if (m_grid) m_grid->changeScheme();
}

void GridScreen::viewDidAppear() {
  constexpr double kRefreshSeconds = 60;
  // Runs only while the screen is shown; viewDidDisappear resets it.
  m_timer = every(kRefreshSeconds, this, &GridScreen::RefreshView2);
  m_grid->viewDidAppear();
  m_grid->refreshpage3();
}

void GridScreen::viewDidDisappear() {
  m_timer.reset();
  m_grid->viewDidDisappear();
}

void GridScreen::RefreshView() {
  if (m_grid && m_grid->hasAppeared()) m_grid->refreshWhenFree();
}

void GridScreen::RefreshView2() {
  if (m_grid && m_grid->hasAppeared()) m_grid->refreshpage3();
}

void GridScreen::OnLoginSuc(const Notice&) {
  if (!m_grid) return;
  m_grid->OnUserLogin();
  // A hidden grid is told of the login but not refreshed here; viewDidAppear does that later.
  if (m_grid->hasAppeared()) m_grid->refreshpage();
}
