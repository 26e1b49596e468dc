/*
 * Shows one query list, set up from the screen's run tag, with an optional button above it that
 * hides the list. The list's alpha is the only record of whether it is shown: showList writes it
 * and the click handler reads it back. A notice about the transfer direction also reaches the list
 * here.
 */
#include "ui/trading/screens/query_screen.h"

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "ui/trading/bar/bar_controls.h"
#include "ui/trading/query/query_list.h"
#include "ui/trading/ticket_notices.h"

void VyrQueryController::viewDidLoad() {
  constexpr int kListButtonField = 4, kShownAtFirst = 2;
  const QuerySetup setup = QuerySetup::ofRunTag(m_item.runTag);
  m_queryview = new ETradeUserInfoView(setup);
  if (runTagNumber(kListButtonField) > 0) {
    view()->addSubview(m_showhideButton = new BarPushButton({}, false));
    connect(m_showhideButton, &QAbstractButton::clicked, this, &VyrQueryController::OnShowHideClick);
    // Needs m_queryview and the button, so both are made before. Field 4 as 2 shows the list; 1,
    // or another positive number, starts with it hidden.
    showList(runTagNumber(kListButtonField) == kShownAtFirst);
  }
  host(m_queryview, featureId(setup.IsBjsOrXsbFlag()));
  NotificationCenter::shared().observe(this, notice::kTransferDirection, &VyrQueryController::OnDBPHzfxChange);
}

void VyrQueryController::layOut(const QSizeF& size) {
  constexpr double kButtonRow = 27;
  // Without a button the base class lays out the list alone.
  if (!m_showhideButton) return GridScreen::layOut(size);
  m_showhideButton->setFrame({5, 2, 95, kButtonRow - 4});
  // The height is held at zero: a view 20 high would otherwise give 20 - 27 = -7.
  m_queryview->setFrame({0, kButtonRow, size.width(), std::max(0.0, size.height() - kButtonRow)});
}

void VyrQueryController::showList(bool isShown) {
  m_showhideButton->setText(VyrUtil::F(isShown ? QString("隐藏列表") : "显示列表"));
  m_queryview->setAlpha(isShown ? 1 : 0);
}

void VyrQueryController::OnShowHideClick() {
  showList(m_queryview->alpha() == 0);
  RefreshView();
}

View* VyrQueryController::GetQueryView() {
  if (m_queryview) m_queryview->m_bquerydflag = true;
  return m_queryview;
}

// These don't change, or are too many to ask for every minute.
void VyrQueryController::RefreshView2() {
  using namespace QueryKind;
  constexpr int askedOnce[] = {pastOrders, pastFills, fundsFlow, deliveries, marginSecurities, lendableSecurities};
  if (m_queryview && !std::ranges::count(askedOnce, m_queryview->setup().WTtag2)) GridScreen::RefreshView2();
}

void VyrQueryController::OnPushVC(const PageMessage& message) {
  if (messageType(message) == MessageType::chosenContract) send(vcdelegate, &VyrVCProtocol::OnPushVC, message);
}

void VyrQueryController::OnDBPHzfxChange(const Notice& notice) {
  if (!m_queryview->IsDBPHzflag()) return;
  m_queryview->SetHzfx(intOf(notice.userInfo.value("HZFX")));
  // The new direction is stored even while the view is transparent; only the refresh is left out
  // then.
  if (view()->alpha() > 0) RefreshView();
}
