// A page of segments: one for each child of its frame item, and the page of the chosen one beside the bar. Those pages
// are made when they are first shown, and kept.
//
//   auto lists = std::make_unique<VyrTabViewController>(*FrameConfigInfo::sharedInstance().GetFrameItem("ZXZJLL"));
//   lists->m_bgggnflag = true;
//   lists->vcdelegate = this;
//   view()->addSubview(lists->view());   // it builds itself when it first comes on screen
//
// The item's run tag is "place,style,side panes":
//
//   place        "bottom" puts the bar below the page
//   style        of the bar; 2 and 7 scroll and have menus, 3 has no bar
//   side panes   1: arrows at both ends of the bar show and hide the host's left and right panes; 2: one arrow, the
//   lower
//
// Indexes count the item's children, also those that get no segment (`isOffered`).
#pragma once

#include <optional>

#include "platform/base/notifications.h"
#include "ui/shell/page/page_slots.h"
#include "ui/widgets/clickable.h"
#include "ui/widgets/segment_layout.h"

class NSLabelEx;
class TabrelControl;

class VyrTabViewController : public Page, public VyrNSViewDelegate {
 public:
  enum class SideArrows { none = 0, leftAndRight = 1, lower = 2 };
  static constexpr double kRoomForAccounts = 250;  // beside the bar of a trading page

  explicit VyrTabViewController(const VyrItemInfo& item = {}, const QVariantMap& param = {});

  bool m_bzxgsegflag = false;  // the bar of the self-selected tab has a colour of its own
  double m_frightoffset = 10;  // kept for the host

  // These are null until it is built.
  TabrelControl* segmentBar() const { return m_segment; }
  Page* currentPage() const { return m_slots.shown(); }
  int selectedIndex() const { return m_slots.shownIndex(); }
  double tabbarHeight() const;

  // Makes the page of a child without showing it; null outside the children.
  Page* CreateSubTab(int index);

  // --- choosing a segment; before it is built, the one that it begins with ---

  void SelectIndex(int index);                               // the page that is shown already refreshes
  void SelectIndex_F5(int index);                            // the page that is shown already gets `SWitchGg_F5`
  void SelectIndex_Zst(int index);                           // the page gets `SWitchGg_Zst` in any case
  bool SwithViewWithZoneID(const QString& zoneId) override;  // also in nested tab pages
  void SWitchGg_F5() override;
  void SWitchGg_Zst() override;
  void SWitchGg_F9() override;
  void SWitchGg_F10() override;
  void SWitchZxg() override;

  // --- the arrows beside the bar: they change the user's settings and tell the host ---

  void OnClickLeft();
  void OnClickRight();
  void OnClickUp();

  // --- what passes through ---

  void OnPushVC(const PageMessage& message) override;
  void InitWithGGInfos(const SecurityInfo& security) override;  // hidden pages get it when they are shown
  void RefreshView() override;
  void RefreshView2() override;
  void UpdateGgTitlex() override;
  void changeScheme() override;
  void ResetViewSize() {}  // the shown page always fills its place

  View* GetFirstTabView() const;
  bool IsSameTradeQueryView(const Page* page) const;

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override;
  void ResetFrame2(const QRectF& frame) override;

 private:
  // tab_page.cpp
  void build();
  void buildBar();
  NSLabelEx* addArrow(const QString& image, void (VyrTabViewController::*action)());
  void placeParts();
  void colourParts();
  int firstIndex();
  std::unique_ptr<Page> CreateMasterVC(int index);
  void UpdateQjkpFxZst(Page& page);
  bool scrolls() const;

  // tab_page_menu.cpp
  void segmentAction();
  bool select(int index);
  void OnAutoSelView(int index);
  void openSubMenu();
  void OnSelSubMenu(int entry);
  void OnSegMenuChange(const Notice& notice);
  int childWithId(std::initializer_list<const char*> ids) const;
  int segmentOf(int index) const;

  // tab_page_panes.cpp
  void OnInitPushLr();
  void followInformationPage(const VyrItemInfo& child);
  void sendSidePanes(const SidePanes& panes);
  void changeSidePanes(const SidePanes& panes);
  void OnSysWidthChange();
  void OnSegNavi_left();
  void OnSegNavi_right();
  void revealSegment();
  void ResetSegNavi();
  void OnNotifyChangeZqdm1(const Notice& notice);

  const bool m_bbottomflag;
  const SegmentStyle m_style;
  const SideArrows m_sideArrows;
  PageSlots m_slots;
  std::vector<int> m_offered;  // the index of each segment's child

  View* m_area = nullptr;
  TabrelControl* m_segment = nullptr;
  NSLabelEx *m_leftArrow = nullptr, *m_rightArrow = nullptr;    // for the side panes
  NSLabelEx *m_backArrow = nullptr, *m_forwardArrow = nullptr;  // they scroll the bar

  bool m_isBuilt = false;
  std::optional<int> m_wantedIndex;              // until it is built
  std::optional<SecurityInfo> m_wantedSecurity;  // also until it is built
  bool m_bautoF10flag = false;  // it has hidden the right pane automatically, and must restore the user's choice
};
