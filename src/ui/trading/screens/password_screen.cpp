/*
 * Hosts one password form over the whole view and calls its cleanscreen when the screen disappears
 * or a login succeeds.
 */
#include "ui/trading/screens/password_screen.h"

#include "ui/trading/account/password_view.h"

void VyrPasswordController::viewDidLoad() {
  view()->addSubview(m_passview = new ETradePasswordView(hostTypeAt(1), featureId()));
  // The form didn't exist during any earlier layout, which layOut skips while m_passview is null,
  // so the layout is asked for again.
  layOutAgain();
}

void VyrPasswordController::layOut(const QSizeF& size) {
  if (m_passview) m_passview->setFrame({{}, size});
}

void VyrPasswordController::changeScheme() {
  TradeScreen::changeScheme();
  if (m_passview) m_passview->changeScheme();
}

// Else a password that is typed at once would go into the quick search.
void VyrPasswordController::viewDidAppear() { m_passview->focusFirstEntry(); }

void VyrPasswordController::viewDidDisappear() { m_passview->cleanscreen(); }

void VyrPasswordController::OnLoginSuc(const Notice&) {
  if (m_passview) m_passview->cleanscreen();
}
