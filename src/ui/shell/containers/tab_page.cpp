/*
 * Builds a bar of segments with the chosen child's page beside it, then keeps both placed and
 * coloured. The constructor only sorts the children into those with and without a segment; the
 * bar, the arrows and the first page are made when the view first appears, so methods that can run
 * earlier check m_segment. Commands and page slots count the frame item's children, while the bar
 * counts its own segments, and m_offered translates between the two. The slots obtain a child's
 * page through CreateMasterVC() and keep it for later visits.
 */
#include "ui/shell/containers/tab_page.h"

#include "foundation/diagnostics/log_file.h"
#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/shell_notices.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/label.h"
#include "ui/widgets/segment_bar.h"

namespace {

// Two extra styles of a tab page; the bar draws both as `equal`.
constexpr auto kWithoutBar = SegmentStyle(3), kSoftChoice = SegmentStyle(4);

constexpr double kSideArrowWidth = 24, kScrollArrowWidth = 15, kWidestSegment = 95;

// Numbers other than 1 and 2 give `none`, so a run tag can't put an undeclared value into the
// enum.
VyrTabViewController::SideArrows sideArrowsOf(int number) {
  using enum VyrTabViewController::SideArrows;
  return number == int(leftAndRight) ? leftAndRight : number == int(lower) ? lower : none;
}

bool hasSubMenu(const VyrItemInfo& child) {
  // A child whose entries are all among these helpers gets no menu mark, and neither does a child
  // without entries, since any_of() is false for an empty list. One entry with another ID is
  // enough for a mark.
  static const QStringList helpers{"HQGGMODE", "HQGGINFO", "HQDRAWTOOL"};
  return std::ranges::any_of(child.childItems, [](const VyrItemInfo& item) { return !helpers.contains(item.itemID); });
}

// The place of the recently opened securities among the lists of the stock page.
int historyIndex() {
  const VyrItemInfo* lists = FrameConfigInfo::sharedInstance().GetFrameItem("ZXZJLL");
  // Zero stands for the first list here and also when no list matches; firstIndex() still checks
  // that this index has a segment.
  if (!lists) return 0;
  const auto history = std::ranges::find_if(lists->childItems, [](const VyrItemInfo& item) {
    return item.type == "HQMG" && item.zones.value(0) == "bk_history";
  });
  return history == lists->childItems.end() ? 0 : int(history - lists->childItems.begin());
}

}  // namespace

// The run tag "bottom,2,1", for example, puts the bar below the page, gives it style 2 and adds
// arrows at both ends. These three choices are const, so the layout kind can't change during the
// object's life.
VyrTabViewController::VyrTabViewController(const VyrItemInfo& item, const QVariantMap& param)
    : Page(item, param),
      m_bbottomflag(item.runTagField(0) == "bottom"),
      m_style(SegmentStyle(intOf(item.runTagField(1)))),
      m_sideArrows(sideArrowsOf(intOf(item.runTagField(2)))),
      m_slots(int(item.childItems.size()), [this](int index) { return CreateMasterVC(index); }) {
  // A refused child keeps its index, so m_offered may have gaps: with three children of which the
  // second is refused it holds {0, 2}, and child 2 is segment 1.
  for (int index = 0; index < m_slots.count(); ++index) {
    const VyrItemInfo& child = item.childItems[std::size_t(index)];
    if (isOffered(child))
      m_offered.push_back(index);
    else
      XLog::shared().write(2, "no segment for the frame item " + child.title.toStdString());
  }
  NotificationCenter::shared().observe(this, notice::kHoldingPicked, &VyrTabViewController::OnNotifyChangeZqdm1);
  NotificationCenter::shared().observe(this, notice::kSegmentMenu, &VyrTabViewController::OnSegMenuChange);
}

bool VyrTabViewController::scrolls() const {
  return m_style == SegmentStyle::dropDown || m_style == SegmentStyle::scrolling;
}

// Rounded down, so 24.5 becomes 24. The bar, its arrows and the area below or above it all derive
// from this one value and therefore stay aligned.
double VyrTabViewController::tabbarHeight() const {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  return std::floor(scrolls() ? sizes.GGBAR_Height2 : sizes.GGBAR_Height);
}

// --- building ---

std::unique_ptr<View> VyrTabViewController::loadView() {
  auto view = std::make_unique<VyrNSView>();
  view->m_delegate = this;
  view->setBackground(VyrColorSet::sharedInstance().GetColor("TOPBAR", "SpanColor"));  // the lines between its parts
  return view;
}

void VyrTabViewController::viewDidAppear() {
  // The flag is set before build() runs, so a later appearance doesn't build again. Without
  // offered children it is set as well, but m_segment and m_area stay null; firstIndex() relies on
  // build() being skipped then.
  if (!std::exchange(m_isBuilt, true) && !m_offered.empty()) build();
}

void VyrTabViewController::build() {
  m_area = new View;
  view()->addSubview(m_area);
  buildBar();
  colourParts();
  const int index = firstIndex();
  m_segment->showSelectedIndex(segmentOf(index));
  // The area gets its size before a page is put into it. Both m_area and m_segment must exist by
  // now.
  placeParts();

  Page& page = *m_slots.made(index);
  page.vcdelegate = this;
  m_slots.show(index, *m_area);
  UpdateQjkpFxZst(page);
  // This settles and sends the saved panes first; followInformationPage() may then hide some for
  // the first page. The other way round, the saved panes would replace that hiding.
  if (m_sideArrows == SideArrows::leftAndRight) OnInitPushLr();
  followInformationPage(page.GetItem());
  // A security that arrived too early is handed on last, when there is a current page to take it.
  // m_isBuilt is already true, so InitWithGGInfos() passes it on and doesn't store it again.
  if (const auto security = std::exchange(m_wantedSecurity, std::nullopt)) InitWithGGInfos(*security);
}

void VyrTabViewController::buildBar() {
  // Both lists are filled in the order of m_offered, because a segment's position is later used as
  // an index into it.
  QStringList titles, marks;
  for (const int index : m_offered) {
    const VyrItemInfo& child = m_item.childItems[std::size_t(index)];
    titles << VyrUtil::F(child.title);
    marks << (hasSubMenu(child) ? "1" : "0");
  }
  m_segment = new TabrelControl(titles);
  m_segment->setStyle(m_style);
  m_segment->m_fmaxwidth = scrolls() || m_style == SegmentStyle::divided ? kWidestSegment : 0;
  if (scrolls()) m_segment->SetSectionTitles_Subflag1(marks);
  m_segment->AutoFitMaxWidth();
  m_segment->setAction(this, &VyrTabViewController::segmentAction);
  view()->addSubview(m_segment);

  // The single arrow uses m_leftArrow and leaves m_rightArrow null, which is how sendSidePanes()
  // tells the two arrangements apart.
  if (m_sideArrows == SideArrows::lower) m_leftArrow = addArrow("ggdown", &VyrTabViewController::OnClickUp);
  if (m_sideArrows == SideArrows::leftAndRight) {
    m_leftArrow = addArrow("ggleft", &VyrTabViewController::OnClickLeft);
    m_rightArrow = addArrow("ggright", &VyrTabViewController::OnClickRight);
  }
  // Side arrows exclude scroll arrows. The latter are made as a pair or not at all, so testing
  // m_backArrow is enough elsewhere; their images come from ResetSegNavi().
  if (m_sideArrows != SideArrows::none || !scrolls()) return;
  m_backArrow = addArrow({}, &VyrTabViewController::OnSegNavi_left);
  m_forwardArrow = addArrow({}, &VyrTabViewController::OnSegNavi_right);
}

NSLabelEx* VyrTabViewController::addArrow(const QString& image, void (VyrTabViewController::*action)()) {
  auto* arrow = new NSLabelEx({0, 0, kSideArrowWidth, tabbarHeight()});
  arrow->SetCenterImage(image);
  arrow->setUserInteractionEnabled(true);
  arrow->setAction(this, action);
  view()->addSubview(arrow);
  return arrow;
}

// A command given before building wins, then the history list if it was asked for, then child 0.
// If that child has no segment, the first offered one is taken: with m_offered {1, 2} and no wish,
// the result is 1. The history request is used up here.
int VyrTabViewController::firstIndex() {
  const bool showsHistory = std::exchange(m_bchangeggflag, false);
  const int wanted = m_wantedIndex.value_or(showsHistory ? historyIndex() : 0);
  return segmentOf(wanted) >= 0 ? wanted : m_offered.front();
}

// --- places and colours ---

void VyrTabViewController::ResetFrame2(const QRectF&) {
  if (m_segment) placeParts();
}

void VyrTabViewController::placeParts() {
  const QRectF page = view()->bounds();
  // One unit stays free between bar and area, where the view's background shows as a line. With a
  // bar of 24 in a page 300 high, the area is 275 high; a bottom bar then starts at 276.
  const double height = m_style == kWithoutBar ? 0 : tabbarHeight(), taken = m_style == kWithoutBar ? 0 : height + 1;
  const double top = m_bbottomflag ? page.height() - height : 0;
  m_area->setFrame({0, m_bbottomflag ? 0 : taken, page.width(), std::max(0.0, page.height() - taken)});

  // These are the limits of what is left for the bar. In a page 400 wide, two side arrows of 24
  // and a line of 1 each leave it the range from 25 to 375.
  double left = 0, right = page.width();
  if (m_leftArrow) {
    m_leftArrow->setFrame({0, top, kSideArrowWidth, height});
    left += kSideArrowWidth + 1;
  }
  if (m_rightArrow) {
    m_rightArrow->setFrame({right - kSideArrowWidth, top, kSideArrowWidth, height});
    right -= kSideArrowWidth + 1;
  }
  if (!m_leftArrow && m_item.itemID.endsWith("JYCOMBO")) right -= kRoomForAccounts;
  // Places are given from the right edge inwards, so the forward arrow comes first: at a width of
  // 400 it starts at 385, the back arrow at 370, and the bar ends there.
  for (NSLabelEx* arrow : {m_forwardArrow, m_backArrow}) {
    if (!arrow) continue;
    right -= kScrollArrowWidth;
    arrow->setFrame({right, top, kScrollArrowWidth, height});
  }
  m_segment->setFrame({left, top, std::max(0.0, right - left), height});
  // Must follow the new frame, since it measures which segments fit into the bar.
  OnSysWidthChange();
}

void VyrTabViewController::colourParts() {
  const ColourInfo& colours = VyrCore::sharedInstance().GetColorInfo();
  const bool isFlat = m_bzhsortflag;  // in a ranking window the bar is only a heading
  m_segment->textColor = isFlat ? colours.GGBAR_BtnTxtColor5 : colours.GGBAR_BtnTxtColor;
  m_segment->selectLableTextColor = isFlat ? colours.GGBAR_BtnTxtColor5 : colours.GGBAR_BtnTxtColor_Sel;
  // The first condition that holds decides, so a ranking window keeps its plain heading even if
  // its bar scrolls or belongs to the self-selected tab.
  m_segment->backgroundColor = isFlat          ? colours.GGBAR_BtnbackColor
                               : m_bzxgsegflag ? colours.GGBAR_BtnbackColor3
                               : scrolls()     ? colours.GGBAR_BtnbackColor2
                                               : colours.GGBAR_BtnbackColor;
  m_segment->selectLableBackgroundColor = isFlat                   ? colours.GGBAR_BtnbackColor
                                          : m_style == kSoftChoice ? colours.GGBAR_BtnbackColor_Sel2
                                                                   : colours.GGBAR_BtnbackColor_Sel;
  m_segment->redraw();
  for (NSLabelEx* arrow : {m_leftArrow, m_rightArrow})
    if (arrow) arrow->setBackgroundColor(colours.GGBAR_BtnbackColor);
  for (NSLabelEx* arrow : {m_backArrow, m_forwardArrow})
    if (arrow) arrow->setBackgroundColor(colours.GGBAR_BtnbackColor2);
  m_area->setBackground(VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor"));
}

void VyrTabViewController::changeScheme() {
  if (isViewLoaded()) view()->setBackground(VyrColorSet::sharedInstance().GetColor("TOPBAR", "SpanColor"));
  if (m_segment) {
    colourParts();
    ResetSegNavi();
  }
  for (Page* page : m_slots.pages()) page->changeScheme();
}

// --- the children's pages ---

std::unique_ptr<Page> VyrTabViewController::CreateMasterVC(int index) {
  std::unique_ptr<Page> page = createPageOrNotice(m_item.childItems[std::size_t(index)]);
  page->m_bdwkpflag = m_bdwkpflag;
  page->m_bzhsortflag = m_bzhsortflag;
  page->m_bzixunflag = m_bzixunflag;
  page->m_bgginfognflag = m_bgginfognflag;
  page->m_bgggnflag = m_bgggnflag;
  page->vcdelegate = vcdelegate;
  page->parentvc = this;
  return page;
}

Page* VyrTabViewController::CreateSubTab(int index) { return m_slots.made(index); }

// A chart whose run tag is "market,code,title mode" keeps that security.
void VyrTabViewController::UpdateQjkpFxZst(Page& page) {
  const VyrItemInfo& item = page.GetItem();
  // The flag set at the end makes this a single step per page, so showing the chart again doesn't
  // reset it.
  if (page.className() != "VyrFxZstViewController" || item.runTag.isEmpty() || page.m_bselfzqdmflag) return;
  page.view();
  page.showFixedSecurity({.code = item.runTagField(1), .setcode = intOf(item.runTagField(0))},
                         intOf(item.runTagField(2)));
  page.m_bselfzqdmflag = true;
}
