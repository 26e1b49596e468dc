// Choosing a segment: by a click, from a segment's menu, or by a command.
#include "settings/screen_texts.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/choice_menu.h"
#include "ui/widgets/segment_bar.h"

// Returns -1 for a child without a segment and for numbers outside the children. With m_offered
// {0, 2}, child 2 gives 1 and child 1 gives -1.
int VyrTabViewController::segmentOf(int index) const {
  const auto segment = std::ranges::find(m_offered, index);
  return segment == m_offered.end() ? -1 : int(segment - m_offered.begin());
}

// Only clicks come here, so no command opens a menu.
void VyrTabViewController::segmentAction() {
  const int index = m_offered[std::size_t(m_segment->selectedIndex())];
  // The index comes from m_offered, so select() fails here only if the clicked segment is already
  // shown. The first click switches, and a further one can open the menu.
  if (!select(index) && m_segment->isMenuOpen()) openSubMenu();
}

// False when the page is shown already, or when there is no such segment.
bool VyrTabViewController::select(int index) {
  if (segmentOf(index) < 0 || index == selectedIndex()) return false;
  // Without a bar the wish is only stored for firstIndex(), and the last one wins. True keeps the
  // callers from treating the page as already shown.
  if (!m_segment) {
    m_wantedIndex = index;
    return true;
  }
  // The bar must know its new segment first, because revealSegment() asks the bar which one is
  // selected.
  m_segment->showSelectedIndex(segmentOf(index));
  revealSegment();
  followInformationPage(m_item.childItems[std::size_t(index)]);
  OnAutoSelView(index);
  return true;
}

// The page gets its security while it is still hidden, so that it never requests the one that it showed before.
void VyrTabViewController::OnAutoSelView(int index) {
  Page& page = *m_slots.made(index);
  page.vcdelegate = vcdelegate;
  page.view();
  UpdateQjkpFxZst(page);
  if (IsVyrMacGGViewController(page)) {
    // A copy, so the mark for automatic selection goes to this page only and doesn't stay in the
    // current security.
    SecurityInfo security = currentSecurity();
    security.extras.insert("AUTOSELFLAG", QStringLiteral("1"));
    page.InitWithGGInfos(security);
  }
  m_slots.show(index, *m_area);
}

// --- the menu of a segment ---

void VyrTabViewController::openSubMenu() {
  // Takes the entries unfiltered and in order, so the number that the menu returns is directly an
  // index into childItems.
  QStringList titles;
  for (const VyrItemInfo& entry : currentPage()->GetItem().childItems) titles << entry.title;
  const QPointF corner = m_segment->GetIndexStartPt(m_segment->selectedIndex()) + QPointF(0, m_segment->height());
  ChoiceMenu::open(m_segment, corner, titles, currentPage()->m_nselsubindex,
                   Callback<int>(this, &VyrTabViewController::OnSelSubMenu),
                   Callback<>(m_segment, &TabrelControl::OnCancelDropMenu));
}

void VyrTabViewController::OnSelSubMenu(int entry) {
  Page& page = *currentPage();
  // The cast turns a negative entry into a huge number, so this test refuses that too.
  if (std::size_t(entry) >= page.GetItem().childItems.size()) return;  // a command has switched while the menu was open
  const QString title = page.GetItem().childItems[std::size_t(entry)].title;
  page.m_nselsubindex = entry;
  m_segment->SetSegShowStr(VyrUtil::F(title));
  OnSysWidthChange();
  // The sender is the child's page: if that is itself a tab page, its OnSegMenuChange() recognises
  // itself and switches to the child with this title.
  NotificationCenter::shared().post(notice::kSegmentMenu, &page, {{"MenuTitle", title}});
}

void VyrTabViewController::OnSegMenuChange(const Notice& notice) {
  const QString title = notice.userInfo.value("MenuTitle").toString();
  if (!notice.isFrom(this) || title.isEmpty() || view()->alpha() == 0) return;
  // If no title matches, the index is one past the last child, which has no segment, and select()
  // does nothing. Among equal titles the first child is taken.
  const auto child = std::ranges::find(m_item.childItems, title, &VyrItemInfo::title);
  select(int(child - m_item.childItems.begin()));
}

// --- commands ---

void VyrTabViewController::SelectIndex(int index) {
  // select() is also false for a child without a segment; the second test keeps such a command
  // from refreshing the page on screen.
  if (!select(index) && index == selectedIndex()) RefreshView();
}

void VyrTabViewController::SelectIndex_F5(int index) {
  if (!select(index) && index == selectedIndex() && currentPage()) currentPage()->SWitchGg_F5();
}

void VyrTabViewController::SelectIndex_Zst(int index) {
  select(index);
  if (index == selectedIndex() && currentPage()) currentPage()->SWitchGg_Zst();
}

bool VyrTabViewController::SwithViewWithZoneID(const QString& zoneId) {
  for (const int index : m_offered) {
    const VyrItemInfo& child = m_item.childItems[std::size_t(index)];
    // A nested tab page is asked whatever its own zones are, since the zone may belong to one of
    // its children. Asking makes the page if needed, but it is shown only after it has answered
    // yes.
    const bool mayHaveZone = child.itemID == "TAB" || child.zones.value(0) == zoneId;
    if (!mayHaveZone || !CreateSubTab(index)->SwithViewWithZoneID(zoneId)) continue;
    SelectIndex(index);
    return true;
  }
  return false;
}

// The order of the children decides, not that of the IDs. The result -1 has no segment, so a
// command for an absent page leaves the shown one in place.
int VyrTabViewController::childWithId(std::initializer_list<const char*> ids) const {
  for (const int index : m_offered)
    for (const char* id : ids)
      if (m_item.childItems[std::size_t(index)].itemID == QLatin1String(id)) return index;
  return -1;
}

void VyrTabViewController::SWitchGg_F10() { SelectIndex(childWithId({"F10", "TWF10"})); }
void VyrTabViewController::SWitchGg_F9() { SelectIndex(childWithId({"SDF9"})); }
void VyrTabViewController::SWitchGg_F5() { SelectIndex_F5(childWithId({"FSFX"})); }
void VyrTabViewController::SWitchGg_Zst() { SelectIndex_Zst(childWithId({"FSFX"})); }
void VyrTabViewController::SWitchZxg() { SelectIndex_F5(childWithId({"ZXGCOMBO"})); }
