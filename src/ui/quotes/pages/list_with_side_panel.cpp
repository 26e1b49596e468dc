#include "ui/quotes/pages/list_with_side_panel.h"

#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "securities/market_numbers.h"
#include "ui/quotes/stockpage/side_panel.h"
#include "ui/services/app_services.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/widgets/windows/window_notices.h"

namespace {

// A selection in the user's lists, for the side panel of the quotes; the user information is the page message.
constexpr QLatin1String kOwnListSelection("MSG_HQZXG_PUSHVC");

}  // namespace

int ListWithSidePanel::configuredMode() { return intOf(frameItemOrEmpty("HQGGMODE").runTagField(0)); }

void ListWithSidePanel::addList(std::unique_ptr<Page> list) {
  m_list = addPart(std::move(list));
  m_list->vcdelegate = this;
}

void ListWithSidePanel::addSidePanel() {
  m_gginfovc =
      addPart(std::make_unique<VyrGgInfoComboController>(frameItemOrEmpty("ZXGUNIT"), QVariantMap(), configuredMode()));
  NotificationCenter::shared().observe(this, notice::kSecurityTitle, &ListWithSidePanel::OnQuoteTitle);
}

// The quote knows the present name: a row may have come without one, and a new share changes its own over night.
void ListWithSidePanel::OnQuoteTitle(const Notice& quote) {
  const SecurityInfo named = SecurityInfo::fromMap(quote.userInfo);
  if (named.isEmpty() || !named.isSame(m_gginfovc->currentSecurity())) return;
  m_gginfovc->curname = named.name.trimmed();
  postTitle();
}

QRectF ListWithSidePanel::sideFrame(const QSizeF& size) const {
  if (!m_gginfovc) return {};
  const SidePanelMode mode = m_gginfovc->m_bggmode();
  const double width = mode == SidePanelMode::smallCharts || mode == SidePanelMode::stockPage ? 341 : 350;
  return {size.width() - width, 0, width, size.height()};
}

void ListWithSidePanel::layOut(const QSizeF& size) {
  const QRectF side = sideFrame(size);
  place(m_gginfovc, side);
  place(m_list, {0, 0, m_gginfovc ? side.left() - 1 : size.width(), size.height()});
  if (view()->isOnScreen()) UpdateGgTitlex();
}

void ListWithSidePanel::viewDidAppear() {
  UpdateGgTitlex();
  postTitle();
}

// Most forms of the panel show figures only.
void ListWithSidePanel::postTitle() {
  if (!isViewLoaded() || !view()->isOnScreen()) return;
  const bool isNameless = m_gginfovc && m_gginfovc->m_bggmode() <= SidePanelMode::plain;
  postQuoteTitle(isNameless ? m_gginfovc->currentSecurity() : SecurityInfo());
}

void ListWithSidePanel::UpdateGgTitlex() { appServices().setM_fGgtitlex(sideFrame(view()->bounds().size()).x()); }

void ListWithSidePanel::RefreshView() {
  if (m_list) m_list->RefreshView();
}

void ListWithSidePanel::OnPushVC(const PageMessage& message) {
  if (!m_gginfovc || messageType(message) != MessageType::security) return;
  // Beside an empty list the panel is neither blank nor at a security of the list before.
  const SecurityInfo chosen = securityOf(message);
  m_gginfovc->InitWithGGInfos(chosen.isEmpty() ? SecurityInfo{"999999", securities::kShanghai} : chosen);
  postTitle();
}

// --- the user's lists ---

void VyrZxgComboController::viewDidLoad() {
  addList(createPageOrNotice(frameItemOrEmpty("ZXGUNIT")));
  if (sidePanelMode(configuredMode()) != SidePanelMode::stockPage) addSidePanel();
}

void VyrZxgComboController::OnPushVC(const PageMessage& message) {
  if (!sidePanel() && messageType(message) == MessageType::security)
    NotificationCenter::shared().post(kOwnListSelection, nullptr, message);
  ListWithSidePanel::OnPushVC(message);
}

// --- the quotes ---

void VyrHqComboController::viewDidLoad() {
  addList(std::make_unique<VyrTabViewController>(m_item));
  addSidePanel();
  if (sidePanel()->m_bggmode() == SidePanelMode::stockPage)
    NotificationCenter::shared().observe(this, kOwnListSelection, &VyrHqComboController::OnZxgPushVc);
}

void VyrHqComboController::OnZxgPushVc(const Notice& selection) { OnPushVC(selection.userInfo); }

bool VyrHqComboController::SwithViewWithZoneID(const QString& zoneId) {
  view();
  return listPage()->SwithViewWithZoneID(zoneId);
}

// --- the news ---

void VyrZxComboController::viewDidLoad() {
  m_tabvc = addPart(std::make_unique<VyrTabViewController>(m_item));
  m_tabvc->m_bzixunflag = true;
  m_tabvc->vcdelegate = this;
}

// The bar at the bottom of the tabs lies outside the page: the web pages lead to each other.
void VyrZxComboController::layOut(const QSizeF& size) {
  constexpr double hidden = 40;
  place(m_tabvc, {0, 0, size.width(), size.height() + hidden});
}

void VyrZxComboController::viewDidAppear() {
  appServices().setM_fGgtitlex(0);
  postPageTitle("资讯");
}
