// What a tab page tells its host and its children: the side panes, the scrolling of its bar, messages.
#include "platform/base/values.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/label.h"
#include "ui/widgets/segment_bar.h"

namespace {

// The numbers are taken as stored, so a zero stays zero here; OnInitPushLr() replaces it for the
// left and right panes.
SidePanes savedPanes() {
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  return {RightPane(settings.nzstlrflag), LeftPane(settings.nzstlrflag2), LowerPane(settings.nzstudflag)};
}

void savePanes(const SidePanes& panes) {
  // Unchanged panes cause no write, so changeSidePanes() may be called freely, as it is at each
  // first building.
  if (panes == savedPanes()) return;
  CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  settings.nzstlrflag = int(panes.right);
  settings.nzstlrflag2 = int(panes.left);
  settings.nzstudflag = int(panes.lower);
  settings.flush();
}

// Company information (F10) needs the room of the side panes.
bool needsRightPane(const VyrItemInfo& item) {
  return item.itemID == "F10" || item.itemID == "TWF10" || (item.itemID == "TAB" && item.title == "相关资讯");
}
bool needsBothPanes(const VyrItemInfo& item) { return item.itemID == "SDF9"; }

// The side panel without a chart follows the security also while it is hidden.
bool followsWhileHidden(const Page& page) {
  return page.className() == "VyrGgInfoComboController" && displayModeOf(page.GetItem()) == 1;
}

// The run tag of a ticket is "kind of order,…,account".
bool sellsHolding(const VyrItemInfo& item, const QVariantMap& holding) {
  constexpr int ordinarySale = 1, shanghaiConnectSale = 32, shenzhenConnectSale = 35;
  static const QStringList tickets{"ComboJY_Sell2", "ComboJY_Sell3", "ComboJY_Sell2022"};
  // The first flag wins if both are set. A holding with only SGTFLAG set and host type 0 fits a
  // ticket whose run tag has 35 in its first field and 0 in its third.
  const int wanted = intOf(holding.value("HGTFLAG"))   ? shanghaiConnectSale
                     : intOf(holding.value("SGTFLAG")) ? shenzhenConnectSale
                                                       : ordinarySale;
  // Two commas mean three fields; a shorter run tag names no account and is refused before its
  // fields are compared.
  return tickets.contains(item.itemID) && item.runTag.count(u',') >= 2 &&
         intOf(item.runTagField(2)) == intOf(holding.value("hosttype")) && intOf(item.runTagField(0)) == wanted;
}

}  // namespace

// --- the side panes ---

// Each arrow points the way that its pane's edge will go.
void VyrTabViewController::sendSidePanes(const SidePanes& panes) {
  if (m_rightArrow) {
    const QString left = "ggleft", right = "ggright";
    m_leftArrow->SetCenterImage(panes.left == LeftPane::hidden ? right : left);
    m_rightArrow->SetCenterImage(panes.right == RightPane::hidden ? left : right);
  }
  send(vcdelegate, &VyrVCProtocol::OnPushVC, sidePanesMessage(panes));
}

void VyrTabViewController::changeSidePanes(const SidePanes& panes) {
  savePanes(panes);
  sendSidePanes(panes);
}

void VyrTabViewController::OnClickLeft() {
  SidePanes panes = savedPanes();
  panes.left = panes.left == LeftPane::shown ? LeftPane::hidden : LeftPane::shown;
  savePanes(panes);
  // While the panes are folded for an information page, the click saves only the left pane's new
  // state. The host is told to keep the right pane hidden and the lower one folded, otherwise the
  // saved panes would come back too early.
  sendSidePanes(m_bautoF10flag ? SidePanes{RightPane::hidden, panes.left, LowerPane::folded} : panes);
}

void VyrTabViewController::OnClickUp() {
  SidePanes panes = savedPanes();
  panes.lower = panes.lower == LowerPane::folded ? LowerPane::unfolded : LowerPane::folded;
  changeSidePanes(panes);
}

void VyrTabViewController::OnClickRight() {
  using enum RightPane;
  const bool hasWebPanel = FrameConfigInfo::sharedInstance().GetFrameItem("GGINFO5");
  SidePanes panes = savedPanes();
  // The first click after an automatic folding only brings the saved panes back; the saved choice
  // itself doesn't move on.
  if (std::exchange(m_bautoF10flag, false) && panes.right != hidden) return sendSidePanes(panes);  // folded for F10
  // With a web panel the clicks go from shown to shownWithoutWebPanel, to hidden and back to
  // shown. Without one they alternate between shown and hidden, and a saved shownWithoutWebPanel
  // goes to shown.
  if (panes.right == shown)
    panes.right = hasWebPanel ? shownWithoutWebPanel : hidden;
  else
    panes.right = hasWebPanel && panes.right == shownWithoutWebPanel ? hidden : shown;
  changeSidePanes(panes);
}

void VyrTabViewController::OnInitPushLr() {
  const bool mayHide = VyrCore::sharedInstance().GetCustomSetting().m_bshowlrflag;
  SidePanes panes = savedPanes();
  // A right pane without a saved choice counts as hidden, and the next line turns that into shown
  // if starting hidden is not allowed. The order of these two lines matters. The left pane begins
  // shown in the same case, and the lower one passes unchanged.
  if (panes.right == RightPane{}) panes.right = RightPane::hidden;
  if (panes.right == RightPane::hidden && !mayHide) panes.right = RightPane::shown;
  if (panes.left == LeftPane{} || (panes.left == LeftPane::hidden && !mayHide)) panes.left = LeftPane::shown;
  changeSidePanes(panes);
}

// Hides panes for a page of texts without touching the settings, and brings them back with the next other page.
void VyrTabViewController::followInformationPage(const VyrItemInfo& child) {
  const SidePanes saved = savedPanes();
  const bool isInformation = needsRightPane(child) || needsBothPanes(child);
  // The flag is cleared only when an ordinary page follows. Going from one information page to
  // another keeps the debt, so the panes still return later.
  const bool owesPanes = !isInformation && std::exchange(m_bautoF10flag, false);
  // With the right pane hidden by the user there is nothing to fold or restore. This comes after
  // the flag has been cleared, so no old debt remains.
  if (saved.right == RightPane::hidden) return;
  if (owesPanes) sendSidePanes(saved);
  if (!isInformation) return;
  m_bautoF10flag = true;
  sendSidePanes({RightPane::hidden, needsBothPanes(child) ? LeftPane::hidden : saved.left, LowerPane::folded});
}

// --- scrolling the bar ---

void VyrTabViewController::OnSysWidthChange() {
  if (!scrolls()) return;
  m_segment->TryToMoveFirst();
  revealSegment();
}

void VyrTabViewController::OnSegNavi_left() {
  m_segment->ResetStartseg(false);
  ResetSegNavi();
}

void VyrTabViewController::OnSegNavi_right() {
  // True moves the first visible segment forward and false moves it back; at the end there is
  // nothing further to bring in.
  if (!m_segment->IsEndSeg()) m_segment->ResetStartseg(true);
  ResetSegNavi();
}

// A command may choose a segment that is scrolled away, and a window that gets smaller leaves less room.
void VyrTabViewController::revealSegment() {
  // Bars with side arrows and bars that don't scroll have no scroll arrows and need no correction.
  if (!m_backArrow) return;
  const int segment = m_segment->selectedIndex();
  while (m_segment->firstVisibleSegment() > segment) m_segment->ResetStartseg(false);
  // Moves on until the segment's right edge fits: at 260 in a bar 200 wide, one step of 80 is
  // enough. The first condition ends the loop when the chosen segment is itself the first visible
  // one, even if it is wider than the bar.
  while (m_segment->firstVisibleSegment() < segment && m_segment->segmentRect(segment).right() > m_segment->width())
    m_segment->ResetStartseg(true);
  ResetSegNavi();
}

void VyrTabViewController::ResetSegNavi() {
  if (!m_backArrow) return;
  const bool atStart = m_segment->IsFirstSeg(), atEnd = m_segment->IsEndSeg();
  // If everything fits, both arrows lose their image. At the start of a longer bar the back arrow
  // gets "menu_left_off" and the forward arrow "menu_right_on".
  const auto show = [fits = atStart && atEnd](NSLabelEx* arrow, const QString& name, bool leadsOn) {
    arrow->SetCenterImage(fits ? QString() : leadsOn ? name + "_on" : name + "_off");
  };
  show(m_backArrow, "menu_left", !atStart);
  show(m_forwardArrow, "menu_right", !atEnd);
}

// --- messages ---

void VyrTabViewController::OnPushVC(const PageMessage& message) {
  const QString type = messageType(message);
  // Requests about the host's own layout go straight up and never reach the children.
  if (type == MessageType::resizeWeb || type == MessageType::sidePanes)
    return send(vcdelegate, &VyrVCProtocol::OnPushVC, message);
  if (ConvergeMsg(this, vcdelegate, message)) return;

  const bool bringsSecurity = type == MessageType::security;
  const SecurityInfo security = securityOf(message);
  if (bringsSecurity) {
    if (security.isEmpty()) return;
    // Recorded before the pages are told, since a hidden page takes its security from here when
    // OnAutoSelView() shows it.
    setCurrentSecurity(security);
    m_bzsflag = false;
    if (!m_isBuilt) m_wantedSecurity = security;
  }
  for (Page* page : m_slots.pages()) {
    // The shown page is initialised directly if it is of the kind that takes a security; the other
    // pages that exist get the plain message.
    if (bringsSecurity && page == currentPage() && IsVyrMacGGViewController(*page))
      page->InitWithGGInfos(security);
    else
      DeliverMsg(page, message);
  }
}

void VyrTabViewController::InitWithGGInfos(const SecurityInfo& security) {
  if (security.isEmpty()) return;
  // Before building, only the last security is kept; build() calls this method again with it.
  if (!m_isBuilt) {
    m_wantedSecurity = security;
    return;
  }
  setCurrentSecurity(security);
  m_bzsflag = false;
  for (Page* page : m_slots.pages())
    if (IsVyrMacGGViewController(*page) && (page == currentPage() || followsWhileHidden(*page)))
      page->InitWithGGInfos(security);
}

void VyrTabViewController::OnNotifyChangeZqdm1(const Notice& notice) {
  if (!m_segment || view()->alpha() == 0) return;
  for (const int index : m_offered) {
    if (!sellsHolding(m_item.childItems[std::size_t(index)], notice.userInfo)) continue;
    // Must be asked before SelectIndex(), which makes the page. A new page gets the holding
    // through a second notice with the same contents.
    const bool isNew = !m_slots.existing(index);  // a page that is made now has missed this notice
    SelectIndex(index);
    if (isNew) NotificationCenter::shared().post(notice::kHoldingForNewTicket, nullptr, notice.userInfo);
    // Only the first matching ticket is chosen, even if several would fit.
    return;
  }
}

void VyrTabViewController::RefreshView() {
  if (currentPage()) currentPage()->RefreshView();
}

void VyrTabViewController::RefreshView2() {
  if (currentPage()) currentPage()->RefreshView2();
}

void VyrTabViewController::UpdateGgTitlex() {
  Page* page = currentPage();
  if (page && (page->className() == "VyrZxgComboController" || page->className() == "VyrDgtlController"))
    page->UpdateGgTitlex();
}

View* VyrTabViewController::GetFirstTabView() const {
  // Zero is the first child, whether or not it has a segment. Its page is not made for this, so
  // the result is null until something else has created it.
  return m_slots.existing(0) ? m_slots.existing(0)->GetQueryView() : nullptr;
}

// Compares addresses, so it is true only for a page that this object has already made, shown or
// hidden.
bool VyrTabViewController::IsSameTradeQueryView(const Page* page) const {
  return std::ranges::count(m_slots.pages(), page) > 0;
}
