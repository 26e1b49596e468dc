#include "ui/shell/window/main_window.h"

#include <QScreen>

#include "ui/services/app_services.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/groups/recent_stocks.h"
#include "ui/shell/shell_notices.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/windows/window_host.h"
#include "ui/widgets/windows/window_notices.h"

namespace {

constexpr double kTitleBarHeight = 36, kStatusBarHeight = 19;
constexpr QSize kSmallestWindow(960, 640);  // half of a usual screen; all tabs and a ticket fit in
constexpr int kMostRecentSecurities = 40;

}  // namespace

VyrAppMainWindowController::VyrAppMainWindowController(TradingOffer offer, Callback<> closed)
    : m_closed(std::move(closed)),
      m_slots(int(FrameConfigInfo::sharedInstance().frameItems.size()),
              [this](int index) { return CreateMasterVC(index); }),
      m_saveHistory([] { FrameConfigInfo::sharedInstance().flushPersistents(); }) {
  m_window.setTitleBarHeight(kTitleBarHeight, false);
  m_window.setBottomBarHeight(kStatusBarHeight);
  m_window.setMinimumSize(kSmallestWindow.boundedTo(m_window.screen()->availableSize()));
  m_window.setDelegate(this);
  buildContent(offer);
  NotificationCenter::shared().observe(this, notice::kOperSystem, &VyrAppMainWindowController::OnSysMsg);
  m_nlasttabindex = m_tabbar->selecteIndex();
  OnTabChanged(m_nlasttabindex);
}

VyrAppMainWindowController::~VyrAppMainWindowController() {
  m_window.hide();  // the pages are told that they disappear, and save their state
  endLife();
}

// The content shows through as the line between the tabs and the page; the two bars have lines of their own.
void VyrAppMainWindowController::buildContent(TradingOffer offer) {
  m_tabbar = new VyrMacTabBar(functionTabs(FrameConfigInfo::sharedInstance().frameItems, offer));
  m_tabbar->delegate = this;
  m_content->addSubview(m_tabbar);
  m_content->addSubview(m_pageArea);
  m_tabbar->setPins({.left = 0, .top = 0, .bottom = 0, .width = VyrMacTabBar::kWidth});
  m_pageArea->setPins({.left = rightOf(m_tabbar, 1), .top = 0, .right = 0, .bottom = 0});
  colourContent();
  m_window.setContent(m_content);
}

void VyrAppMainWindowController::colourContent() {
  m_content->setBackground(VyrColorSet::sharedInstance().GetColor("TOPBAR", "SpanColor"));
  m_pageArea->setBackground(VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor"));
}

void VyrAppMainWindowController::OnChangeScheme() {
  colourContent();
  m_tabbar->OnChangeScheme();
  for (Page* page : m_slots.pages()) page->changeScheme();
  m_window.changeScheme();
}

QRectF VyrAppMainWindowController::GetMainViewFrame() const {
  return QRectF(m_window.geometry()).adjusted(0, m_window.titleBarHeight(), 0, -m_window.bottomBarHeight());
}

// --- pages ---

std::unique_ptr<Page> VyrAppMainWindowController::CreateMasterVC(int index) {
  std::unique_ptr<Page> page = createPageOrNotice(FrameConfigInfo::sharedInstance().frameItems[std::size_t(index)]);
  if (auto* tabs = dynamic_cast<VyrTabViewController*>(page.get())) tabs->m_bzxgsegflag = IsZiXuanGnTab();
  return page;
}

void VyrAppMainWindowController::OnTabChanged(int index) {
  const bool opensSecurity = std::exchange(m_btabchangeggflag, false);
  if (!m_slots.has(index)) return;
  appServices().CloseKeyGuy();
  m_slots.made(index)->m_bchangeggflag = opensSecurity;
  m_slots.show(index, *m_pageArea);
  if (!IsGgGnTab()) return;
  const bool isBlank = m_security.isEmpty();
  if (isBlank) m_security = {.code = "999999", .setcode = 1, .name = "上证指数"};
  if (isBlank || opensSecurity) deliverSecurity();
}

void VyrAppMainWindowController::UpdateGgTitlex() {
  if (IsJyGnTab()) return appServices().setM_fGgtitlex(0);
  const bool placesTitle = IsGgGnTab() || IsZiXuanGnTab() || selectedItem().itemID == "HQCOMBO";
  if (placesTitle && currentPage()) currentPage()->UpdateGgTitlex();
}

// --- other windows ---

void VyrAppMainWindowController::CloseOtherWindow() {
  VyrWindowController2::sharedInstance().CloseWindow();
  VyrWindowController::sharedInstance().CloseWindow();
  VyrWindowController3::sharedInstance().CloseWindow();
}

bool VyrAppMainWindowController::shouldClose(Window*) { return appServices().mayEnd(); }

void VyrAppMainWindowController::willClose(Window*) {
  appServices().CloseOtherWindow();
  m_closed();
}

// --- recently opened securities ---

void VyrAppMainWindowController::OnSysMsg(const Notice& notice) {
  const QString code = notice.userInfo.value("ZQCODE").toString(),
                market = notice.userInfo.value("ZQSETCODE").toString();
  if (messageType(notice.userInfo) != kSecurityOpened || code.isEmpty() || market.isEmpty()) return;
  const QVariantMap entry{{"ZQCODE", code}, {"ZQSETCODE", market}};
  VyrCore::sharedInstance().GetLastReviewProtocol().Review(entry);
  FrameConfigInfo& config = FrameConfigInfo::sharedInstance();
  QVariantList history = config.getTabPersistents(kHistoryStocks).toList();
  if (history.value(0) == entry) return;
  history.removeAll(entry);
  history.prepend(entry);
  config.setTabPersistents(kHistoryStocks, history.mid(0, kMostRecentSecurities));
  m_saveHistory.ask();
}
