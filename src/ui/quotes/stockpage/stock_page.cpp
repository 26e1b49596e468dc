#include "ui/quotes/stockpage/stock_page.h"

#include <algorithm>

#include "bridge/session_bridge.h"
#include "ui/quotes/lists/list_messages.h"
#include "ui/quotes/lists/search_commands.h"
#include "ui/quotes/stockpage/chart_page.h"
#include "ui/quotes/stockpage/side_panel.h"
#include "ui/services/app_services.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/quick_orders.h"
#include "ui/shell/shell_notices.h"
#include "ui/theme/size_set.h"

namespace {

bool isConfigured(const QString& id) { return !frameItemOrEmpty(id).itemID.isEmpty(); }

// Among the lists at the left; -1 when there is none.
int placeOfRecentList() {
  const auto& lists = frameItemOrEmpty("ZXZJLL").childItems;
  const auto recent = std::ranges::find_if(
      lists, [](const VyrItemInfo& list) { return list.type == "HQMG" && list.zones.value(0) == "bk_history"; });
  return recent == lists.end() ? -1 : int(recent - lists.begin());
}

}  // namespace

VyrGgComboController::~VyrGgComboController() { subscribe({}); }

// --- building ---

void VyrGgComboController::viewDidLoad() {
  m_lists = addTabs("ZXZJLL");
  m_lists->m_bchangeggflag = m_bchangeggflag;
  m_lists->m_bdwkpflag = isReduced();
  if (isReduced()) {
    m_chart = addPart(std::make_unique<VyrFxZstViewController>(frameItemOrEmpty("ZXZJLL")));
    m_chart->m_btitleflag = true;
    m_chart->UpdateDwkpflag(true);
    return;
  }
  for (const char* name : {kQuickBuyNotice, kQuickSellNotice})
    NotificationCenter::shared().observe(this, QLatin1String(name), &VyrGgComboController::OnQuickSearchOrder);
  NotificationCenter::shared().observe(this, notice::kKeyF1, &VyrGgComboController::OnActionHqF1);
  addRightSide();
  addMiddle();
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  takePanes({RightPane(settings.nzstlrflag), LeftPane(settings.nzstlrflag2), LowerPane(settings.nzstudflag)});
}

VyrTabViewController* VyrGgComboController::addTabs(const QString& id, bool isPartOfStockPage) {
  auto* tabs = addPart(std::make_unique<VyrTabViewController>(frameItemOrEmpty(id)));
  tabs->m_bgggnflag = isPartOfStockPage;
  tabs->vcdelegate = this;
  return tabs;
}

void VyrGgComboController::addRightSide() {
  if (isConfigured("GGINFO5")) {
    m_web = addPart(CreateViewController({.itemID = "ggcbl", .type = "LocalURL3"}));
    if (m_web) m_web->m_bgggnflag = true;
  } else if (isConfigured("GGINFO4")) {
    m_side = addTabs("GGINFO4");
    return;
  }
  m_side = addPart(std::make_unique<VyrGgInfoComboController>(frameItemOrEmpty("ZXZJLL"), QVariantMap(),
                                                              int(SidePanelMode::stockPage)));
  m_side->m_bgggnflag = true;
}

void VyrGgComboController::addMiddle() {
  if (isConfigured("GGINFO")) {
    m_chart = addPart(std::make_unique<VyrFxZstViewController>(frameItemOrEmpty("ZXZJLL")));
    m_chart->m_bgggnflag = true;
    m_foot = addTabs("GGINFO", false);
  } else if (isConfigured("GGINFO3")) {
    m_mainTabs = addTabs("GGINFO3");
    if (!isConfigured("GGINFO6")) return;
    m_lower = addTabs("GGINFO6");
    m_lower->m_bgggnflag_ftmode = true;
  }
}

// --- coming and going ---

void VyrGgComboController::viewWillAppear() { postPageTitle({}); }

void VyrGgComboController::viewDidAppear() {
  const auto left = LeftPane(VyrCore::sharedInstance().GetCustomSetting().nzstlrflag2);
  if (!isReduced() && left == LeftPane::hidden) m_panes.showsList = false;
  layOutAgain();
  subscribe(currentSecurity());
}

void VyrGgComboController::viewDidDisappear() { subscribe({}); }

// The core keeps the security up to date while the page shows it.
void VyrGgComboController::subscribe(const SecurityInfo& security) {
  SessionMgrBridge* bridge = appServices().GetSessionMgr();
  if (!bridge || security.isSame(m_subscribed)) return;
  bridge->HQDataMaintainUnSubscribeStock(m_subscribed.code, m_subscribed.setcode);
  bridge->HQDataMaintainSubscribeStock(security.code, security.setcode);
  m_subscribed = security;
}

// --- the security ---

void VyrGgComboController::OnSwitchGg(const SecurityInfo& security) {
  if (security.isEmpty()) return;
  view();
  showSecurity(security);
  const int recent = placeOfRecentList();
  if (recent < 0) return;
  NotificationCenter::shared().post(notice::kStockPageSwitched, nullptr, security.toMap());
  m_lists->SelectIndex(recent);
}

void VyrGgComboController::OnPushVC(const PageMessage& message) {
  const QString type = messageType(message);
  if (type == MessageType::sidePanes) return takePanes(sidePanesOf(message));
  if (type != MessageType::security) return;
  SecurityInfo security = securityOf(message);
  security.extras.insert("ZOOMFLAG", "0");  // the arrows of the tabs fold the panes: the charts need none
  if (!security.isEmpty()) showSecurity(security);
}

void VyrGgComboController::showSecurity(const SecurityInfo& security) {
  if (security.isSame(currentSecurity())) return;
  setCurrentSecurity(security);
  appServices().CenterSetObject(security.toMap(), kStockPageSecurity);
  if (view()->isOnScreen()) subscribe(security);
  for (Page* part : std::initializer_list<Page*>{m_chart, m_side, m_mainTabs, m_foot, m_lower, m_web})
    if (part) part->InitWithGGInfos(security);
  m_allTrades.InitWithGGInfos(security);
  if (m_web) layOutAgain();
  postTitle();
}

// The side panel names the security, as long as it shows.
void VyrGgComboController::postTitle() {
  if (!isReduced() && view()->isOnScreen()) postQuoteTitle(m_panes.showsSide ? SecurityInfo() : currentSecurity());
}

void VyrGgComboController::OnQuickSearchOrder(const Notice& notice) {
  if (view()->isOnScreen()) answerFlashOrder(notice, currentSecurity());
}

void VyrGgComboController::OnActionHqF1() {
  if (view()->isOnScreen()) m_allTrades.open(view());
}

bool VyrGgComboController::IsHaveCbl() const {
  using enum securities::Kind;
  constexpr securities::Kind known[] = {AGG, BZAG, KCB, JYSZS, BKZS, HYBKZS, CYB, SBGG, HKGG, HKZS};
  return !curcode.isEmpty() && std::ranges::count(known, VyrCore::sharedInstance().kindOf(cursetcode, curcode)) > 0;
}

// --- keys ---

void VyrGgComboController::SWitchGg_F5() {
  if (m_mainTabs) m_mainTabs->SWitchGg_F5();
}

void VyrGgComboController::SWitchGg_F9() {
  if (m_mainTabs) m_mainTabs->SWitchGg_F9();
}

void VyrGgComboController::SWitchGg_F10() {
  if (m_mainTabs) m_mainTabs->SWitchGg_F10();
}

void VyrGgComboController::SWitchGg_Zst() {
  if (m_chart) m_chart->SWitchGg_Zst();
  if (m_mainTabs) m_mainTabs->SWitchGg_Zst();
}

// --- layout ---

void VyrGgComboController::takePanes(const SidePanes& panes) {
  if (panes.right < RightPane::shown || panes.right > RightPane::shownWithoutWebPanel) return;
  m_panes.showsSide = panes.right != RightPane::hidden;
  m_panes.showsWeb = panes.right == RightPane::shown;
  if (panes.left >= LeftPane{} && panes.left <= LeftPane::hidden) {
    m_panes.showsList = panes.left != LeftPane::hidden;
    m_panes.lowerIsOpen = panes.lower != LowerPane{} && panes.lower != LowerPane::folded;
  }
  layOutAgain();
}

StockPageFrames VyrGgComboController::framesFor(StockPagePanes panes) const {
  const double buttonHeight = VyrSizeSet::sharedInstance().GetSize("TradeComponent", "ConfirmHeight");
  return stockPageFrames({.side = m_side != nullptr,
                          .web = m_web && IsHaveCbl(),
                          .lower = m_lower != nullptr,
                          .footHeight = m_foot ? footHeight(m_size.height(), buttonHeight) : 0,
                          .tabBarHeight = VyrCore::sharedInstance().GetPosInfo().GGBAR_Height},
                         panes, m_size);
}

void VyrGgComboController::layOut(const QSizeF& size) {
  m_size = size;
  // A folded list stays on screen with alpha 0, so that the wheel and the arrow keys still step through it.
  place(m_lists, framesFor({.showsList = true}).list);
  m_lists->view()->setAlpha(m_panes.showsList ? 1 : 0);
  // Tabs that come on screen may fold a pane at once, so each frame is read just before it is used.
  place(m_chart, frames().main);
  place(m_mainTabs, frames().main);
  place(m_lower, frames().lower);
  place(m_foot, frames().foot);
  place(m_side, frames().side);
  place(m_web, frames().web);
  if (view()->isOnScreen()) UpdateGgTitlex();
  postTitle();
}

void VyrGgComboController::UpdateGgTitlex() {
  appServices().setM_fGgtitlex(framesFor({.showsSide = true, .showsWeb = m_panes.showsWeb}).side.x());
}
