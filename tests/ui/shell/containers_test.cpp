/*
 * Drives the tab, column and split containers with mouse clicks and direct calls, and checks what
 * happens to the pages inside them. A test builds a page tree from an XML item with make(), lays
 * it out with show(), acts on it, and then compares either the places of the pages or news(), the
 * journal that the probe pages write. Reading news() also empties it, so a bare call discards
 * whatever came before. Where messages leaving the tree matter, the fixture makes itself the
 * delegate of the outermost page.
 */
#include <QApplication>

#include "probe_page.h"
#include "ui/shell/containers/scroll_page.h"
#include "ui/shell/containers/split_page.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/choice_menu.h"
#include "ui/widgets/segment_bar.h"

namespace {

struct ContainersTest : testing::Test, ProbeFixture, Receiver, VyrVCProtocol {
  // The page is owned by `top`, so the returned reference lasts only until the next make(). If the
  // factory picks a class other than Container, the cast throws and the test ends there.
  template <class Container = VyrTabViewController>
  Container& make(const QByteArray& item, const QSizeF& size = {600, 400}) {
    top = CreateViewController(frameItem(item));
    top->view()->setFrame({{}, size});
    return dynamic_cast<Container&>(*top);
  }
  void show() { showAndSettle(*top->view()); }
  static void click(const VyrTabViewController& tabs, int segment) {
    QTest::mouseClick(tabs.segmentBar(), Qt::LeftButton, {},
                      tabs.segmentBar()->segmentRect(segment).center().toPoint());
    settle();
  }
  // Positions are relative to `top`, which lets pages at different depths be compared directly.
  // The title must belong to a page that has already been made, because the looked-up pointer is
  // used unchecked.
  QRect placeOf(const QString& title) {
    const View* view = made.value(title)->view();
    return {view->mapTo(top->view(), QPoint()), view->size()};
  }

  // Notes the wish for a right, left and lower pane as three digits.
  void OnPushVC(const PageMessage& message) override {
    const SidePanes got = sidePanesOf(message);
    panes << QString::asprintf("%d%d%d", int(got.right), int(got.left), int(got.lower));
  }

  QStringList panes;
  std::unique_ptr<Page> top;
};

// The inner Tab asks for a bar of its own at the top, but as a child of another Tab it is expected
// to show none: its pages are reached through a menu on the outer segment "boards".
const QByteArray kNestedLists = R"(
  <Item Template="Tab" RunTag="bottom,2,0">
    <Item Type="HQMG" Title="all" Zones="z0"/>
    <Item ID="TAB" Template="Tab" Title="boards" RunTag="top,3">
      <Item Type="HQMG" Title="one" Zones="z1"/><Item Type="HQMG" Title="two" Zones="z2"/>
    </Item>
  </Item>)";

}  // namespace

TEST_F(ContainersTest, SecurityClimbsToTheTopAndReachesEveryPageOnce) {
  auto& split = make<VyrViewLayoutViewController>(R"(
    <Item Template="ViewLayout">
      <Item Template="VScroll"><Item Type="HQMG" Title="a"/><Item Type="ZXG" Title="b"/></Item>
      <Item Template="Tab"><Item Type="HQMG" Title="c"/><Item Type="HQMG" Title="d"/></Item>
    </Item>)");
  show();
  news();
  // A message without a security is dropped on the way and reaches no page.
  send(made["a"]->vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage({}));
  EXPECT_EQ(news(), "");
  send(made["a"]->vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage({.code = "830799", .setcode = 2}));
  // The number after the slash is not the setcode: 2 is reported as 0, and further down 31 as 1.
  // Page d is absent because it has not been shown; it takes the security on the click below,
  // before it appears.
  EXPECT_EQ(news(), "a takes 830799/0, b hears GGVIEW, c takes 830799/0");

  auto& tabs = dynamic_cast<VyrTabViewController&>(*split.childPages()[1]);
  click(tabs, 1);
  EXPECT_EQ(news(), "d takes 830799/0, c leaves, d appears");
  tabs.InitWithGGInfos({.code = "00001", .setcode = 31});
  click(tabs, 0);
  EXPECT_EQ(news(), "d takes 00001/1, c takes 00001/1, d leaves, c appears");
  // The new scheme must also reach d, which is hidden by now, or it would come back in the old
  // colours.
  top->changeScheme();
  EXPECT_EQ(news(), "a recolours, b recolours, c recolours, d recolours");
}

TEST_F(ContainersTest, ColumnAndSplitFollowTheirRunParameters) {
  make<VyrScrollViewController>(R"(<Item Template="VScroll">
    <Item Type="ZXG" Title="a" RunParam="Height:300"/><Item Type="ZXG" Title="b"/><Item Type="ZXG" Title="c" RunParam="Height:-5"/>
  </Item>)");
  show();
  // Page a gets its 300 pixels. Neither a missing nor a negative height counts, so b and c get 500
  // each and the column grows beyond the 400 pixels of the view.
  EXPECT_EQ(placeOf("b"), QRect(0, 300, 600, 500));
  EXPECT_EQ(placeOf("c"), QRect(0, 800, 600, 500));

  make<VyrViewLayoutViewController>(R"(<Item Template="ViewLayout" RunParam="Vertical:1">
    <Item Type="ZXG" Title="a" RunParam="ViewMaxScale:0.3"/><Item Type="ZXG" Title="b"/></Item>)");
  show();
  // 0.3 of 600 is 180. One pixel then separates the halves, so b starts at 181 and keeps 600 - 181
  // = 419.
  EXPECT_EQ(placeOf("a"), QRect(0, 0, 180, 400));
  EXPECT_EQ(placeOf("b"), QRect(181, 0, 419, 400));
}

TEST_F(ContainersTest, DamagedItemSaysSoAndAMissingClassGetsNoSegment) {
  auto& tabs = make(R"(<Item Template="Tab">
    <Item Type="NetURL" Title="web"/><Item Type="Nonsense" Title="坏"/><Item Type="ZXG" Title="own"/></Item>)");
  show();
  // An item whose type is unknown keeps its segment and shows a message in place of the page,
  // while NetURL, for which there is no class here, is left out of the bar.
  EXPECT_EQ(tabs.segmentBar()->sectionTitles(), (QStringList{"坏", "own"}));
  EXPECT_TRUE(tabs.currentPage()->view()->accessibleName().startsWith("无法显示页面“坏”"));
  // SelectIndex() counts the configured items, not the segments: -1 and 3 are out of range, 0 is
  // the omitted "web", and 2 is "own", which sits in segment 1. Choosing it again refreshes it.
  for (const int index : {-1, 0, 3, 2, 2}) tabs.SelectIndex(index);
  EXPECT_EQ(news(), "own appears, own refreshes");
  EXPECT_EQ(tabs.segmentBar()->selectedIndex(), 1);
}

TEST_F(ContainersTest, SecondClickOpensTheMenuWhoseEntryMovesTheNestedPage) {
  auto& tabs = make(kNestedLists);
  show();
  EXPECT_EQ(placeOf("all"), QRect(0, 0, 600, 400 - int(tabs.tabbarHeight()) - 1));
  click(tabs, 1);
  // The first click only changes to the nested page. The menu needs a second click on the segment
  // that is already selected.
  EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
  EXPECT_EQ(placeOf("one"), placeOf("all"));
  news();

  click(tabs, 1);
  auto* menu = dynamic_cast<ChoiceMenu*>(QApplication::activePopupWidget());
  // Stops here if no menu has opened, since the pointer is used below.
  ASSERT_TRUE(menu);
  EXPECT_EQ(news(), "");
  QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(menu->actions().at(1)).center());
  settle();
  EXPECT_EQ(news(), "one leaves, two appears");
  EXPECT_EQ(tabs.segmentBar()->shownTitle(1), "two");
}

TEST_F(ContainersTest, ZoneIsFoundInANestedPageThatWasNeverShown) {
  auto& tabs = make(kNestedLists);
  show();
  news();
  // A zone that no page has must leave the current page alone, which the journal below confirms by
  // naming only the move to "two".
  EXPECT_FALSE(tabs.SwithViewWithZoneID("z9"));
  EXPECT_TRUE(tabs.SwithViewWithZoneID("z2"));
  settle();
  // Both levels switch in one go: "one", the first page of the nested Tab, must not appear in
  // between.
  EXPECT_EQ(news(), "all leaves, two appears");
  EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
}

TEST_F(ContainersTest, NarrowBarScrollsToTheChosenSegmentAndBack) {
  QByteArray children;
  for (int i = 0; i < 9; ++i) children += R"(<Item Type="ZXG" Title="一个很长的名字"/>)";
  auto& tabs = make(R"(<Item Template="Tab" RunTag="bottom,2,0">)" + children + "</Item>", {400, 300});
  show();
  tabs.SelectIndex(8);
  const TabrelControl& bar = *tabs.segmentBar();
  EXPECT_TRUE(bar.bounds().contains(bar.segmentRect(8)));
  const int first = bar.firstVisibleSegment();
  // The arrow is found by its position, 6 pixels to the right of the bar, so a change to the bar's
  // layout can make this lookup miss.
  QWidget* leftArrow = top->view()->childAt(bar.geometry().right() + 6, bar.geometry().center().y());
  QTest::mouseClick(leftArrow, Qt::LeftButton);
  settle();
  EXPECT_EQ(bar.firstVisibleSegment(), first - 1);

  top->view()->resize(1600, 300);
  settle();
  // At 1600 pixels the bar starts at its first segment again. Narrowing it afterwards must bring
  // the chosen segment 8 back into view without another SelectIndex().
  EXPECT_TRUE(bar.IsFirstSeg());
  top->view()->resize(400, 300);
  settle();
  EXPECT_TRUE(bar.bounds().contains(bar.segmentRect(8)));
}

TEST_F(ContainersTest, CompanyTextsHideThePaneWithoutTouchingTheSettings) {
  settings.nzstlrflag = 1, settings.nzstlrflag2 = 0, settings.nzstudflag = 2;
  auto& tabs = make(R"(<Item Template="Tab" RunTag="top,4,1">
    <Item ID="FSFX" Type="HQMG" Title="chart"/><Item ID="F10" Type="HQMG"/><Item ID="SDF9" Type="HQMG"/></Item>)");
  tabs.vcdelegate = this;
  show();
  tabs.SWitchGg_F10();
  tabs.SWitchGg_F9();
  // The text pages fold the right pane only for as long as they are shown. The stored flag stays
  // 1, and that is how SWitchGg_F5() can bring back "112".
  EXPECT_EQ(settings.nzstlrflag, 1);
  tabs.SWitchGg_F5();
  EXPECT_EQ(panes, (QStringList{"112", "211", "221", "112"}));
  tabs.SWitchGg_F10();
  tabs.OnClickRight();
  EXPECT_EQ(panes.last(), "112") << "the arrow unfolds what the text has folded";
  tabs.SWitchGg_F5();
  tabs.SWitchGg_F10();
  tabs.OnClickLeft();
  EXPECT_EQ(panes.last(), "221") << "the list's arrow leaves the other panes folded";
  tabs.OnClickLeft();
  tabs.SWitchGg_F5();
  EXPECT_EQ(panes.last(), "112");

  panes.clear();
  tabs.OnClickLeft();
  tabs.OnClickRight();
  tabs.SWitchGg_F10();
  useFrame(R"(<Item ID="GGINFO5"/>)");
  for (int i = 0; i < 3; ++i) tabs.OnClickRight();
  // Six calls give five messages: SWitchGg_F10() sends none because the right pane is folded
  // already. With GGINFO5 in the frame the right arrow goes through three states instead of two,
  // from 2 to 1, 3 and back to 2.
  EXPECT_EQ(panes, (QStringList{"122", "222", "122", "322", "222"}));
  EXPECT_EQ(CustomSetting().nzstlrflag, 2) << "saved";
}

TEST_F(ContainersTest, PickedHoldingSelectsItsSellTicket) {
  auto& tabs = make(R"(<Item Template="Tab"><Item Type="ZXG"/>
    <Item ID="ComboJY_Sell2022" Type="ZXG" RunTag="1,1,0"/><Item ID="ComboJY_Sell2022" Type="ZXG" RunTag="32,32,0"/></Item>)");
  show();
  int repeats = 0;
  NotificationCenter::shared().observe(this, notice::kHoldingForNewTicket, [&] { ++repeats; });
  const auto pick = [&](const QVariantMap& holding) {
    NotificationCenter::shared().post(notice::kHoldingPicked, nullptr, holding);
    return tabs.selectedIndex();
  };
  EXPECT_EQ(pick({{"hosttype", 1}}), 0);
  EXPECT_EQ(pick({{"hosttype", 0}, {"HGTFLAG", 1}}), 2);
  EXPECT_EQ(pick({{"hosttype", 0}}), 1);
  EXPECT_EQ(pick({{"hosttype", 0}, {"HGTFLAG", 1}}), 2);
  // One repeat for each of the two tickets when it is first selected. The last pick returns to a
  // ticket that exists already, so it adds none.
  EXPECT_EQ(repeats, 2);
}
