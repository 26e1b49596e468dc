#include "ui/trading/screens/cancel_screen.h"

#include "settings/user_settings.h"
#include "trading/trading_core.h"
#include "ui/trading/account/password_view.h"
#include "ui/trading/cancel/cancel_grid.h"

void VyrCancelController::viewDidLoad() {
  CancelMode mode = CancelMode::ofFrameId(m_item.itemID);
  mode.WTtag = runTagNumber(0);
  mode.m_nhostype = hostTypeAt(1);
  mode.m_bdrwtcxex = m_item.menuFeatureID == "HKStock.drwtcxEX";
  mode.broker = VyrJyCoreV2::sharedInstance().settings().m_qsjc;
  host(new ETradeWTCancelView(mode), featureId());
}

void VyrPasswordController::viewDidLoad() {
  view()->addSubview(m_passview = new ETradePasswordView(hostTypeAt(1), featureId()));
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
