/*
 * Carries out the commands that change the tab, and hands opened securities to the stock page. A
 * command looks its tab up among the frame items, whose order is also that of the tabs and the
 * page slots, and selectTab then moves the tab bar there. Calls to the new page come after that,
 * since currentPage is the right one only then. An opened security is first stored in m_security,
 * and the page gets it from there after the press.
 */
#include "platform/presses.h"
#include "ui/services/app_services.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/window/main_window.h"

namespace {

// -1 when there is none, or when the program lacks its page.
int indexOfFirstTab(const std::function<bool(const VyrItemInfo&)>& matches) {
  const FrameItems& tabs = FrameConfigInfo::sharedInstance().frameItems;
  const auto tab = std::ranges::find_if(tabs, matches);
  // Just the first match counts: if it isn't offered, the result is -1 even when a later item
  // would match too.
  return tab != tabs.end() && isOffered(*tab) ? int(tab - tabs.begin()) : -1;
}

bool isSelfSelectedTab(const VyrItemInfo& item) { return item.itemID == "TAB" && item.subtitle == "ZXG"; }

}  // namespace

// --- finding tabs ---

const VyrItemInfo& VyrAppMainWindowController::selectedItem() const {
  // Gives the reference something to point to when the selected index has no slot.
  static const VyrItemInfo none;
  const int index = m_tabbar->selecteIndex();
  return m_slots.has(index) ? FrameConfigInfo::sharedInstance().frameItems[std::size_t(index)] : none;
}

int VyrAppMainWindowController::indexOfTab(const QString& id) const {
  return indexOfFirstTab([&](const VyrItemInfo& item) { return item.itemID == id; });
}

bool VyrAppMainWindowController::selectTab(int index) {
  if (!m_slots.has(index)) return false;
  // Being there already is a success, so callers go on to use currentPage.
  if (index == m_tabbar->selecteIndex()) return true;
  // Read before the bar moves: from tab 2 to the stock page it becomes 2, and SwitchToLastTabBar
  // leads back there.
  if (index == indexOfTab("GGCOMBO")) m_nlasttabindex = m_tabbar->selecteIndex();
  m_tabbar->setSelecteIndex(index);
  return true;
}

bool VyrAppMainWindowController::IsJyGnTab() const {
  const QString& id = selectedItem().itemID;
  return id == "PTJYCOMBO" || id == "XYJYCOMBO" || id == "GGTJYCOMBO" || id == "ZXCOMBO";
}

bool VyrAppMainWindowController::IsGgGnTab() const { return selectedItem().itemID == "GGCOMBO"; }
bool VyrAppMainWindowController::IsZiXuanGnTab() const { return isSelfSelectedTab(selectedItem()); }
bool VyrAppMainWindowController::hasSelfSelectedTab() const { return indexOfFirstTab(isSelfSelectedTab) >= 0; }

// --- lists ---

void VyrAppMainWindowController::SwitchHq_Zfb(const QString& zoneId) {
  if (selectTab(indexOfTab("HQCOMBO"))) currentPage()->SwithViewWithZoneID(zoneId);
}

void VyrAppMainWindowController::SWitchZxg() {
  if (selectTab(indexOfFirstTab(isSelfSelectedTab))) afterPress({currentPage(), &Page::SWitchZxg});
}

void VyrAppMainWindowController::SwitchToLastTabBar() {
  CloseOtherWindow();
  if (m_nlasttabindex != indexOfTab("GGCOMBO")) selectTab(m_nlasttabindex);
}

// --- the stock page ---

void VyrAppMainWindowController::SWitchGg(const QString& code, int setcode, const QString& name) {
  const int index = indexOfTab("GGCOMBO");
  if (index < 0) return;
  m_security = {.code = code, .setcode = setcode, .name = name, .extras = m_security.extras};
  // selectTab would change nothing here, so the security has to be delivered directly.
  if (index == m_tabbar->selecteIndex()) return deliverSecurity();
  // Set before the selection, so that it already holds while the tab changes.
  m_btabchangeggflag = true;
  selectTab(index);
}

void VyrAppMainWindowController::SWitchGg3(const QString& code, int setcode, const QString& name,
                                           const QVariantList& relations) {
  if (!relations.isEmpty()) m_security.extras.insert("RELATIONS", relations);
  SWitchGg(code, setcode, name);
}

// The list that has opened it may go with the change, and the next key is for the new security.
void VyrAppMainWindowController::deliverSecurity() {
  // m_security is read when this runs, not when it is queued: of two securities opened in one
  // press, the later arrives.
  afterPress({this, [this] { m_slots.made(indexOfTab("GGCOMBO"))->OnSwitchGg(m_security); }});
}

void VyrAppMainWindowController::tellStockPage(void (Page::*command)()) {
  if (selectTab(indexOfTab("GGCOMBO"))) (currentPage()->*command)();
}

void VyrAppMainWindowController::SWitchGg_Zst() {
  if (IsGgGnTab()) currentPage()->SWitchGg_Zst();
}
