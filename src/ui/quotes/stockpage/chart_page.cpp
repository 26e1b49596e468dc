/*
 * Shows one security with a title, a bar of tabs and one of two charts, and keeps these in step. A
 * tab click becomes a chart choice; show() stores it, makes the chart's host if need be, hands it
 * the security and stops the other chart from asking. A new security goes through take(), which
 * passes it to the title and the shown host. Options are kept as fields that applyLook() copies to
 * the widgets, so they can be set before there is a view. Search panel, border and pinned security
 * serve the page's use as a tile.
 */
#include "ui/quotes/stockpage/chart_page.h"

#include <algorithm>

#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "ui/charts/intraday/trend_host.h"
#include "ui/charts/kline/kline_host.h"
#include "ui/quotes/lists/list_messages.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/shell_notices.h"

namespace {

constexpr double kPeriodBarHeight = 26;
constexpr int kRoomyTab = 36, kWidestTab = 40, kWidestStockPageTab = 45;

}  // namespace

VyrFxZstViewController::VyrFxZstViewController(const VyrItemInfo& item, const QVariantMap& param)
    : ComposedPage(item, param) {
  // Observing starts with construction, so these handlers can run before the view exists and have
  // to allow for null widgets.
  for (const QString& name : {kKlinePeriodsChanged, kTrendPeriodsChanged})
    NotificationCenter::shared().observe(this, name, &VyrFxZstViewController::OnActionHqZqChange);
  NotificationCenter::shared().observe(this, notice::kPickedForWindow, &VyrFxZstViewController::OnDwkp);
}

// Defined here because the header only forward-declares the class of the search panel that
// m_keyguy owns.
VyrFxZstViewController::~VyrFxZstViewController() = default;

// --- building ---

void VyrFxZstViewController::viewDidLoad() {
  m_tabs = makeTabs();
  m_titleview = new VyrGpTitleView;
  m_titleview->m_wantsSearch = {this, [this](bool wanted) { wanted ? OnKeyGuy() : CloseKeyguy(); }};
  m_titleview->InitWithGGInfos(currentSecurity());
  m_fxzsSeg = new EFxtSegment(titlesOf(m_tabs), &VyrCore::sharedInstance().GetFxtColorData());
  m_fxzsSeg->m_delegate = this;
  m_fxzsSeg->setBfillresetflag(m_bsegfillresetflag);
  view()->addSubview(m_titleview);
  view()->addSubview(m_fxzsSeg);

  // A choice may have been stored before the view was made, by OnAutoClick() for instance. When no
  // tab has a chart of its kind, nearestTab() gives -1 and the first tab is taken.
  const int first = std::max(0, nearestTab(m_tabs, m_choice));
  m_fxzsSeg->SelSegment(first);
  // Title and bar have to exist by now: show() makes the host, and makeHost() calls applyLook(),
  // which uses both without a null check.
  show(m_tabs.value(first).choice.value_or(m_choice));
  ResetBorderflag(m_hasBorder);
  applyLook();
}

// Tabs set by the owner win over the user's periods, and the built-in ones are the fallback.
ChartTabs VyrFxZstViewController::makeTabs() const {
  if (!m_segstrarr.isEmpty()) return ownChartTabs(m_segstrarr, m_segindexarr);
  if (followsUserPeriods()) return userChartTabs(LoadZstZq(), LoadFxtZq());
  return builtInChartTabs(VyrCore::sharedInstance().GetCustomSetting().m_qsjc == edition::VEPU);
}

// The current chart is kept if the new period lists still have it.
void VyrFxZstViewController::OnActionHqZqChange() {
  if (!isViewLoaded() || !followsUserPeriods() || !m_segstrarr.isEmpty()) return;
  m_tabs = makeTabs();
  const int nearest = nearestTab(m_tabs, m_choice);
  const bool isKept = m_tabs.value(nearest).choice == m_choice;
  m_fxzsSeg->ResetTitle(titlesOf(m_tabs), isKept ? nearest : 0);
  // userChartTabs() puts a trend first, from the user's list or the built-in tabs, so the first
  // tab has a choice to unwrap. With nearest at -1, value() gives a tab without a choice, which
  // equals no chart and so counts as not kept.
  if (!isKept) show(m_tabs.first().choice.value());
}

// Works on the host that m_choice asks for, so m_choice must be set before the call. A new host
// starts hidden, which is how show() knows that it still needs the security, and below its
// siblings, so that it doesn't cover the title, the bar or the search. It has missed earlier
// option changes; applyLook() makes up for them.
void VyrFxZstViewController::makeHost() {
  if (shownHost()) return;
  if (m_choice.isTrend())
    m_ezst = new VyrZstView({}, followsUserPeriods());
  else
    m_efxt = new VyrFxtView({}, followsUserPeriods());
  shownHost()->hide();
  view()->addSubview(shownHost());
  shownHost()->lower();
  applyLook();
}

// Null until makeHost() has made the host for the present choice.
View* VyrFxZstViewController::shownHost() const { return m_choice.isTrend() ? static_cast<View*>(m_ezst) : m_efxt; }

// The hidden chart's host gets the security when it is shown again.
void VyrFxZstViewController::handSecurityToHost() {
  if (!shownHost()) return;
  m_choice.isTrend() ? m_ezst->InitWithGGInfos(m_security) : m_efxt->InitWithGGInfos(m_security);
}

// --- options ---

void VyrFxZstViewController::applyLook() {
  // Changes made before this point aren't lost: they stay in the fields, and viewDidLoad() ends
  // with this call.
  if (!isViewLoaded()) return;
  m_titleview->setTitleMode(m_look.title);
  m_titleview->setTextholder(m_bdwkpflag || m_bdgtlflag ? QString("点击切换股票") : QString());
  m_fxzsSeg->SetCheckMode(m_look.tabs);
  m_fxzsSeg->SetDropDownFlag(m_look.hasDropDown);
  if (m_ezst) {
    m_ezst->SetZstMode(m_look.trend);
    // Only the small form goes without this.
    m_ezst->EnableLayZs(m_look.trend != TrendForm::small);
    m_ezst->SetZstDckFlag(m_bzstdbkflag);
    m_ezst->HideFtflag(m_look.hidesLowerPanes);
    m_ezst->UpdateDgtlflag(m_bdgtlflag);
    m_ezst->setVcdelegate(vcdelegate);
  }
  if (m_efxt) {
    m_efxt->SetFxtMode(m_look.kline);
    m_efxt->HideFtflag(m_look.hidesLowerPanes);
    m_efxt->UpdateDgtlflag(m_bdgtlflag);
    m_efxt->setVcdelegate(vcdelegate);
  }
  layOutAgain();
}

void VyrFxZstViewController::SetZstMode(TrendForm form) { setOption(m_look.trend, form); }
void VyrFxZstViewController::SetFxtMode(KlineForm form) { setOption(m_look.kline, form); }
void VyrFxZstViewController::HideFtflag(bool hidesLowerPanes) { setOption(m_look.hidesLowerPanes, hidesLowerPanes); }
void VyrFxZstViewController::SetZstDckFlag(bool leadsToStockPage) { setOption(m_bzstdbkflag, leadsToStockPage); }
void VyrFxZstViewController::SetTitleMode(TitleMode mode) { setOption(m_look.title, mode); }
void VyrFxZstViewController::SetCheckMode(CheckMode mode) { setOption(m_look.tabs, mode); }
void VyrFxZstViewController::SetDropDownFlag(bool shown) { setOption(m_look.hasDropDown, shown); }
void VyrFxZstViewController::UpdateDwkpflag(bool on) { setOption(m_bdwkpflag, on); }
void VyrFxZstViewController::UpdateDgtlflag(bool isTile) { setOption(m_bdgtlflag, isTile); }

// The title takes the tile form even when isTile is false; only the tile flag follows the
// argument.
void VyrFxZstViewController::UpdateDgtlflag2(bool isTile) {
  SetTitleMode(TitleMode::tile);
  UpdateDgtlflag(isTile);
}

void VyrFxZstViewController::SwitchToHpMode() {
  SetZstMode(TrendForm::landscape);
  SetFxtMode(KlineForm::landscape);
}

// --- layout and colours ---

void VyrFxZstViewController::layOut(const QSizeF& size) {
  const double inset = m_bdgtlflag || m_hasBorder ? 1 : 0;  // a tile doesn't jump when it is selected
  QRectF rest = QRectF({}, size).adjusted(inset, inset, -inset, -inset);
  // Cuts a strip off the top of what is left, so the calls must come in the order from top to
  // bottom. In a tile of 300 by 200 without a title, the inset leaves 298 by 198 from y = 1; the
  // bar takes 26, and the charts get 298 by 172 from y = 27. A hidden part takes no height.
  const auto row = [&](View* part, bool isShown, double height) {
    part->setVisible(isShown);
    if (!isShown) return;
    part->setFrame({rest.x(), rest.y(), std::max(0.0, rest.width()), height});
    rest.setTop(rest.top() + height);
  };
  row(m_titleview, m_btitleflag, m_titleview->wantedHeight());
  row(m_fxzsSeg, !m_bhidesegflag, kPeriodBarHeight);
  placePeriods(size.width());
  if (rest.isEmpty()) return;
  // Both hosts get the frame, the hidden one too, so that switching charts needs no new layout.
  if (m_ezst) m_ezst->setFrame(rest);
  if (m_efxt) m_efxt->setFrame(rest);
  placeKeyGuy();
}

// Where there is room, all tabs are equally wide. The user's periods have names of any length, so there, and in a
// narrow page, each is as wide as its own.
void VyrFxZstViewController::placePeriods(double pageWidth) {
  const bool areUsers = followsUserPeriods() && m_segstrarr.isEmpty();
  const double room = pageWidth - m_fxzsSeg->GetRightSpace() - 3;
  // With 12 tabs and no right space, a page 400 wide gives int(397 / 12) = 33, below kRoomyTab:
  // each tab gets its own width and the smaller font. At 500 the share is 41, which is cut to 40,
  // or stays 41 where m_bgggnflag allows up to 45.
  const int shared = int(room / double(m_tabs.size()));
  const bool isNarrow = !areUsers && shared < kRoomyTab;
  m_fxzsSeg->SetSegWidth(areUsers || isNarrow ? 0 : std::min(shared, m_bgggnflag ? kWidestStockPageTab : kWidestTab));
  m_fxzsSeg->SetFontSize(isNarrow ? 11 : 13);
}

QColor VyrFxZstViewController::background() const {
  return VyrCore::sharedInstance().GetFxtColorData().colorcfg().HQ_BACKCOLOR;
}

void VyrFxZstViewController::changeScheme() {
  if (!isViewLoaded()) return;
  ComposedPage::changeScheme();
  // Sets the border again with the same flag, because its colour comes from the scheme.
  ResetBorderflag(m_hasBorder);
  m_titleview->changeScheme();
  m_fxzsSeg->changeScheme();
  if (m_ezst) m_ezst->changeScheme();
  if (m_efxt) m_efxt->changeScheme();
  if (m_keyguy) m_keyguy->changeschme();
}

// --- asking ---

void VyrFxZstViewController::viewDidAppear() {
  if (m_askDelay > 0)
    after(m_askDelay, this, &VyrFxZstViewController::startAsking);
  else
    startAsking();
}

void VyrFxZstViewController::viewDidDisappear() {
  // The flag must be cleared before followAsking() reads it. A delayed startAsking() may still be
  // due.
  m_isAsking = false;
  followAsking();
  CloseKeyguy();
}

void VyrFxZstViewController::startAsking() {
  // The page can have left the screen during the delay, so this looks again instead of assuming
  // that it is still shown.
  m_isAsking = view()->isOnScreen();
  followAsking();
}

// The one place that decides who asks: the title while it is shown, and the chart of the present
// choice. It must be called after a change of m_isAsking, m_btitleflag or m_choice, and needs the
// title to exist.
void VyrFxZstViewController::followAsking() {
  m_titleview->ProcessTimer(m_isAsking && m_btitleflag);
  if (m_ezst) m_ezst->ProcessTimer(m_isAsking && m_choice.isTrend());
  if (m_efxt) m_efxt->ProcessTimer(m_isAsking && !m_choice.isTrend());
}

// --- the chart ---

void VyrFxZstViewController::show(const ChartChoice& choice) {
  // Stored even without a view; viewDidLoad() then starts from this choice.
  m_choice = choice;
  if (!isViewLoaded()) return;
  makeHost();
  if (choice.isTrend())
    m_ezst->SwitchZst_day(choice.multiple);
  else
    m_efxt->SwitchFxt(choice.period, choice.multiple);
  // A host that was hidden has missed the changes of security since then, and a new one has none
  // yet. This comes after the period is set and before the host starts asking or becomes visible.
  if (shownHost()->isHidden()) handSecurityToHost();
  followAsking();
  if (m_ezst) m_ezst->setVisible(choice.isTrend());
  if (m_efxt) m_efxt->setVisible(!choice.isTrend());
}

void VyrFxZstViewController::showWithTab(const ChartChoice& choice) {
  // Called for its effect: it makes the view if there is none, and with it m_tabs and the bar.
  view();
  const int tab = nearestTab(m_tabs, choice);
  if (tab < 0) return;
  // A chart of a kind that the bar offers is shown even if no tab has exactly this one; the bar
  // then gets -1. With the tabs 分时 and 周线, daily bars find 周线 as the nearest, which isn't equal,
  // so the daily bars appear under no tab of their own.
  m_fxzsSeg->SelSegment3(m_tabs[tab].choice == choice ? tab : -1);
  show(choice);
}

void VyrFxZstViewController::OnClick(int, int index) {
  NotificationCenter::shared().post(notice::kEndDrawing);
  // value() gives a tab without a choice for an index out of range, so such a click leaves the
  // chart as it is.
  if (const auto choice = m_tabs.value(index).choice) show(*choice);
}

void VyrFxZstViewController::OnAutoClick(int index) {
  // Before the view is made the tabs are built just to translate the index into a choice;
  // viewDidLoad() builds them again and finds the tab from that choice.
  if (!isViewLoaded()) m_tabs = makeTabs();
  if (!m_tabs.value(index).choice) return;
  if (m_fxzsSeg) m_fxzsSeg->SelSegment(index);
  OnClick(0, index);
}

void VyrFxZstViewController::SWitchGg_F5() {
  showWithTab(m_choice.isTrend() ? ChartChoice::dailyBars() : ChartChoice::trendOf(1));
}

void VyrFxZstViewController::SWitchGg_Zst() {
  if (!m_choice.isTrend()) showWithTab(ChartChoice::trendOf(1));
}

// --- the security ---

void VyrFxZstViewController::InitWithGGInfos(const SecurityInfo& security) {
  // A pinned page refuses what its host sends, and a page whose user chooses accepts it only while
  // it has none. Its own security is still handed on again, as a copy, since take() assigns to
  // m_security.
  const bool keepsItsOwn = m_bselfzqdmflag || (m_bdwkpflag && !m_security.isEmpty());
  take(keepsItsOwn ? SecurityInfo(m_security) : security);
}

void VyrFxZstViewController::take(const SecurityInfo& security) {
  m_security = security;
  setCurrentSecurity(security);
  if (m_titleview) m_titleview->InitWithGGInfos(security);
  handSecurityToHost();
}

void VyrFxZstViewController::showFixedSecurity(const SecurityInfo& security, int titleMode) {
  m_btitleflag = titleMode > 0;
  if (m_btitleflag) m_look.title = TitleMode(titleMode);
  m_look.hidesLowerPanes = true;
  applyLook();
  take(security);
  // From here on InitWithGGInfos() keeps this security. A later call of this method can still
  // replace it, as take() doesn't look at the flag.
  m_bselfzqdmflag = true;
  // The title may just have been shown or hidden, which decides whether it asks.
  if (isViewLoaded()) followAsking();
}

void VyrFxZstViewController::cleanscreen() { take({}); }

SecurityInfo VyrFxZstViewController::security() const {
  SecurityInfo shown = currentSecurity();
  // The title's name goes before the one that came with the security, unless it is empty.
  if (m_titleview && !m_titleview->security().name.isEmpty()) shown.name = m_titleview->security().name;
  return shown;
}

void VyrFxZstViewController::SwitchToGg() {
  const SecurityInfo shown = security();
  if (shown.isEmpty()) return;
  postSecurityOpened(shown.code, shown.setcode);
  appServices().SWitchGg2(shown.code, shown.setcode, shown.name, {});
}

bool VyrFxZstViewController::IsZxgFlag() const {
  return !curcode.isEmpty() && !VyrZXGManager::getZXGGroupName(curcode, cursetcode).isEmpty();
}

void VyrFxZstViewController::AutoChangeZxgFlag() {
  const SecurityInfo shown = security();
  if (shown.isEmpty()) return;
  // A security may be in several groups: one call takes it out of all of them, while adding puts
  // it only into the present group.
  const QStringList groups = VyrZXGManager::getZXGGroupName(shown.code, shown.setcode);
  if (groups.isEmpty())
    VyrZXGManager::AddZXG(shown.code, shown.setcode, shown.name,
                          VyrCore::sharedInstance().GetCustomSetting().m_zxgGroupName);
  else
    VyrZXGManager::deleteZXGFromGroup(groups, shown.code, shown.setcode);
}

// --- choosing another security ---

void VyrFxZstViewController::PopUpKeyGuy() {
  if (m_bdgtlflag && m_look.title == TitleMode::tile) OnKeyGuy();
}

void VyrFxZstViewController::OnKeyGuy() {
  if (!m_bdwkpflag && !m_bdgtlflag) return;
  if (!m_keyguy) {
    m_keyguy.reset(new VyrZXGAddView);
    m_keyguy->m_chosen = {this, &VyrFxZstViewController::OnSecurityChosen};
    m_keyguy->m_closed = {this, &VyrFxZstViewController::CloseKeyguy};
  }
  (view()->superview() ? view()->superview() : view())->addSubview(m_keyguy.get());
  // Needs the panel's superview, so it must follow addSubview(). The panel is kept between uses
  // and added anew each time, to the page's present surroundings.
  placeKeyGuy();
  m_keyguy->setBorder(VyrCore::sharedInstance().GetColorInfo().SCGrid_MenuBackColor_Sel, 1);
  m_keyguy->show();
  m_keyguy->readyinput(curcode);
  m_keyguy->field()->selectAll();
}

// The search panel is placed in the surrounding page, since a tile may be too small for it.
void VyrFxZstViewController::placeKeyGuy() {
  const Element* around = m_keyguy ? m_keyguy->superview() : nullptr;
  if (!around) return;
  const QSizeF room = around->bounds().size(), size = QSizeF(380, 300).boundedTo(room);
  // The panel goes under the tile's title and is shifted left or up to stay inside. In a room of
  // 1000 by 600, a tile at (800, 100) with a title 30 high puts it at (620, 130), as 800 + 380
  // would pass the right edge.
  const QPointF corner = around == view() ? QPointF() : view()->frame().topLeft();
  m_keyguy->setFrame({QPointF(std::min(corner.x(), room.width() - size.width()),
                              std::min(corner.y() + m_titleview->wantedHeight(), room.height() - size.height())),
                      size});
}

// A list has picked a security for the page beside it.
void VyrFxZstViewController::OnDwkp(const Notice& choice) {
  if (m_bdwkpflag && flagOf(choice.userInfo["DWKPFLAG"])) OnSecurityChosen(SecurityInfo::fromMap(choice.userInfo));
}

void VyrFxZstViewController::OnSecurityChosen(const SecurityInfo& security) {
  CloseKeyguy();
  // Choosing the same security only closes the search; nothing is loaded again and no notice goes
  // out.
  if (security.isSame(m_security)) return;
  take(security);
  if (!m_bdgtlflag) return;
  // A grid stores the choice in its list; a tile outside a grid stores it itself.
  m_bselfzqdmflag = !security.isEmpty() && m_look.title != TitleMode::tile;
  if (m_hasBorder) NotificationCenter::shared().post(kTileSecurityChanged, this, security.toMap());
}

void VyrFxZstViewController::CloseKeyguy() {
  if (!m_keyguy) return;
  m_keyguy->field()->clearFocus();  // a page without any other field would leave the keys to the hidden one
  m_keyguy->hide();
}

// --- as a tile ---

void VyrFxZstViewController::ResetBorderflag(bool isSelected) {
  m_hasBorder = isSelected;
  if (!isViewLoaded()) return;
  view()->setBorder(VyrCore::sharedInstance().GetColorInfo().SCGrid_MenuBackColor_Sel, isSelected ? 1 : 0);
  // In a grid the search closes when its tile loses the selection.
  if (!isSelected && m_look.title == TitleMode::tile) CloseKeyguy();
  layOutAgain();
}

void VyrFxZstViewController::UpdateBorderFlag(const Notice& press) {
  if (!m_bdgtlflag || !isViewLoaded()) return;
  // findChildren() searches at all depths, so a press deep inside a chart selects this tile, and
  // one that comes from elsewhere takes the border off.
  ResetBorderflag(
      std::ranges::any_of(view()->findChildren<QWidget*>(), [&](const QWidget* part) { return press.isFrom(part); }));
}
