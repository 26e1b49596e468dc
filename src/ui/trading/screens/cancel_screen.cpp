#include "ui/trading/screens/cancel_screen.h"

#include "settings/user_settings.h"
#include "trading/trading_core.h"
#include "ui/trading/cancel/cancel_grid.h"

void VyrCancelController::viewDidLoad() {
  CancelMode mode = CancelMode::ofFrameId(m_item.itemID);
  mode.WTtag = runTagNumber(0);
  mode.m_nhostype = hostTypeAt(1);
  mode.m_bdrwtcxex = m_item.menuFeatureID == "HKStock.drwtcxEX";
  mode.broker = VyrJyCoreV2::sharedInstance().settings().m_qsjc;
  host(new ETradeWTCancelView(mode), featureId());
}
