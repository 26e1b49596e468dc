// Segment bar, choice menu, flat button and verification code: what clicks do.
#include <gtest/gtest.h>

#include <QDateEdit>
#include <QLineEdit>
#include <QListView>
#include <QVariantAnimation>

#include "support/screens.h"
#include "support/test_folders.h"
#include "ui/theme/size_set.h"
#include "ui/widgets/choice_menu.h"
#include "ui/widgets/code_check.h"
#include "ui/widgets/flat_button.h"
#include "ui/widgets/segment_bar.h"

namespace {

// Writes down the calls it gets in order, so a test can compare kind, index and sequence in one
// list. OnAction() belongs to neither delegate; tests hand it over themselves as the target of an
// action.
struct BarOwner final : Receiver, VyrSegmentDelegate, TabrelDelegate {
  void OnSegmentChange(int index) override { told << QString("chosen %1").arg(index); }
  void OnTouchit(int index) override { told << QString("touched %1").arg(index); }
  void OnAction() { told << "action"; }
  QStringList told;
};

}  // namespace

TEST(SegmentLayout, PlacesHitsAndScrollsBack) {
  SegmentLayout layout{SegmentStyle::scrolling, {40, 80, 95, 95}};
  // The scrolling style begins at 9 and leaves 10 between segments, so the third one starts after
  // 9, then 40 + 10, then 80 + 10.
  EXPECT_EQ(layout.startOf(2), 9 + 50 + 90);
  // The widths and the three gaps between them count, 310 + 30, but not the 9 in front.
  EXPECT_EQ(layout.widthFrom(0), 340);
  // The first segment covers 9 to 49 with both ends; 54 lies in the gap, 59 is where the second
  // begins, and 500 is past the last.
  for (const auto& [x, index] : {std::pair{8, -1}, {9, 0}, {49, 0}, {54, -1}, {59, 1}, {500, -1}})
    EXPECT_EQ(layout.indexAt(x), index) << x;
  // Scrolled by two, the third segment stands where the first one stood, at 9.
  layout.first = 2;
  EXPECT_EQ(layout.indexAt(9), 2);
  // From first = 2 the layout goes back only while there is more room than the segments need. From
  // the second on they take 80 + 10 + 95 + 10 + 95 = 290, so 290 stays at 2 and 300 gives 1. All
  // four take 340, so 341 gives 0.
  for (const auto& [room, first] : {std::pair{200, 2}, {290, 2}, {300, 1}, {341, 0}})
    EXPECT_EQ(layout.firstThatFits(room), first) << room;
  EXPECT_EQ((SegmentLayout{SegmentStyle::toolBar, {40}}.indexAt(4)), -1);
}

TEST(SegmentBar, MeasuresItsTitlesWhileItHasNoFrame) {
  TestFolders folders;
  TabrelControl bar({"A", "B"});
  // An empty frame has no width to share out, so the titles decide: short ones get 100, thirty
  // wide letters get more.
  bar.setFrame({});
  EXPECT_EQ(bar.segmentWidth(), 100);
  bar.SetSectionTitles1({"A", QString(30, u'W')});
  EXPECT_GT(bar.segmentWidth(), 100);
}

TEST(SegmentBar, GivesLongTitlesTheRoomOfShortOnes) {
  TestFolders folders;
  BarOwner owner;
  const QStringList titles{"撤单", "直接还款还券", "持仓", "查询"};
  TabrelControl bar(titles);
  bar.m_delegate = &owner;
  const QFont font = VyrSizeSet::sharedInstance().GetBoldFont("GGBAR", "Font");
  // The limit of 1e4 is far wider than these titles, so this is the width on a single line.
  const double longest = textSize(titles[1], font, 1e4).width();
  // Four segments share three times the longest title. An equal share would be 0.75 of it, too
  // little for the second title, which has to get room from the others.
  bar.setFrame({0, 0, longest * 3, 26});
  showAndSettle(bar);
  EXPECT_LT(bar.segmentWidth(), longest);
  // Neighbours in this order differ, so a click that did nothing would show in selectedIndex().
  for (const int index : {3, 1, 2, 0}) {
    EXPECT_GE(bar.segmentRect(index).width(), textSize(titles[index], font, 1e4).width()) << index;
    QTest::mouseClick(&bar, Qt::LeftButton, {}, bar.segmentRect(index).center().toPoint());
    EXPECT_EQ(bar.selectedIndex(), index);
  }
  // What the long title gains, the others lose: the last segment still ends at the edge of the
  // bar.
  EXPECT_NEAR(bar.segmentRect(3).right(), bar.width(), 0.01);
}

TEST(SegmentBar, TellsClicksAsItsStyleSays) {
  TestFolders folders;
  // Expected calls for clicks on 0, 1 and 1 again. The first two styles tell a change as "chosen"
  // and a click on the selected segment as "touched"; a tool bar tells each click as "chosen".
  const struct {
    SegmentStyle style;
    QStringList told;
  } cases[] = {
      {SegmentStyle::equal, {"touched 0", "chosen 1", "touched 1"}},
      {SegmentStyle::scrolling, {"touched 0", "chosen 1", "touched 1"}},
      {SegmentStyle::dropDown, {"touched 0", "chosen 1", "chosen 1"}},  // the second segment has a menu
      {SegmentStyle::toolBar, {"chosen 0", "chosen 1", "chosen 1"}},
  };
  for (const auto& [style, told] : cases) {
    BarOwner owner;
    TabrelControl bar({"分时", "更多"});
    bar.setStyle(style);
    // Flags go by position, and the "1" belongs to the second segment. All styles get the same
    // flags, but only dropDown ends with an open menu.
    bar.SetSectionTitles_Subflag1({"0", "1"});
    bar.AutoFitMaxWidth();
    bar.setFrame({0, 0, 300, 26});
    bar.m_delegate = &owner;
    bar.m_hdelegate = &owner;
    showAndSettle(bar);
    for (const int index : {0, 1, 1})
      QTest::mouseClick(&bar, Qt::LeftButton, {}, bar.segmentRect(index).center().toPoint());
    EXPECT_EQ(owner.told, told) << int(style);
    EXPECT_EQ(bar.isMenuOpen(), style == SegmentStyle::dropDown);
  }
}

TEST(SegmentBar, TakesTheKeysFromFieldsButNotFromLists) {
  TestFolders folders;
  View page;
  page.setFrame({0, 0, 300, 200});
  auto* bar = new TabrelControl({"银证转账"});
  page.addSubview(bar);
  bar->setFrame({0, 0, 300, 26});
  auto* line = new QLineEdit(&page);
  auto* date = new QDateEdit(&page);
  auto* list = new QListView(&page);
  showAndSettle(page);
  for (QWidget* each : std::initializer_list<QWidget*>{line, date, list}) {
    // Set anew in each round, because the click of the round before may have moved the focus to
    // the bar.
    each->setFocus();
    QTest::mouseClick(bar, Qt::LeftButton, {}, bar->segmentRect(0).center().toPoint());
    EXPECT_EQ(page.focusWidget() == each, each == list);
  }
}

TEST(SegmentBar, PerformsItsActionLaterAndShowsTitlesByPlace) {
  TestFolders folders;
  BarOwner owner;
  View page;
  auto* bar = new TabrelControl({"更多", "更多"});
  page.addSubview(bar);
  bar->setStyle(SegmentStyle::scrolling);
  bar->setAction(&owner, &BarOwner::OnAction);
  // Selecting by code reports too, but only once the event loop runs: nothing is told here, one
  // action after settle().
  bar->setSelectedIndex(1);
  EXPECT_TRUE(owner.told.isEmpty());
  settle();
  EXPECT_EQ(owner.told, QStringList{"action"});
  // Both titles read the same, so only the position can tell which segment shows the new text: the
  // selected one grows, and segment 0 keeps its title.
  bar->SetSegShowStr("一百二十分钟");
  EXPECT_EQ(bar->shownTitle(0), "更多");
  EXPECT_GT(bar->GetWidthX(1), bar->GetWidthX(0));
}

TEST(ChoiceMenu, HasOneChosenRowAndTellsTheChoiceAfterClosing) {
  TestFolders folders;
  BarOwner owner;
  View page({0, 0, 300, 200});
  showAndSettle(page);
  // The QPointer turns null when the menu is deleted, which shows below that it doesn't outlive a
  // choice. Row 1 is the current one; the first callback takes the chosen index, the second tells
  // of the closing.
  const QPointer<ChoiceMenu> menu =
      ChoiceMenu::open(&page, {10, 10}, {"日线", "周线", "月线"}, 1, {&owner, &BarOwner::OnSegmentChange},
                       {&owner, &BarOwner::OnAction});
  settle();
  const QList<QAction*> rows = menu->actions();
  // Takes the highlight away, so row 1 looks chosen only because it is the current choice.
  menu->setActiveAction(nullptr);
  EXPECT_TRUE(menu->looksChosen(rows[1]));
  QTest::keyClick(menu, Qt::Key_Down);
  EXPECT_TRUE(menu->looksChosen(rows[2])) << "the arrow keys go on from the current choice";
  QTest::mouseMove(menu->windowHandle(), menu->actionGeometry(rows[2]).center());
  QTest::mouseClick(menu->windowHandle(), Qt::LeftButton, {}, menu->actionGeometry(rows[2]).center());
  settle();
  EXPECT_EQ(owner.told, (QStringList{"action", "chosen 2"}));
  EXPECT_FALSE(menu);

  // Return takes the current row without an arrow key before it. There is no settle() ahead of the
  // next key: the choice must have arrived by the time that key is handled.
  QTest::keyClick(ChoiceMenu::open(&page, {10, 10}, {"日线", "周线"}, 1, {&owner, &BarOwner::OnSegmentChange}),
                  Qt::Key_Return);
  QTest::keyClick(page.windowHandle(), Qt::Key_1);
  EXPECT_EQ(owner.told.last(), "chosen 1") << "the next key doesn't overtake it";

  owner.told.clear();
  const QPointer<ChoiceMenu> left =
      ChoiceMenu::open(&page, {10, 10}, {"日线", "周线"}, 1, {&owner, &BarOwner::OnSegmentChange});
  QTest::keyClick(left, Qt::Key_Tab);
  settle();
  EXPECT_FALSE(left);
  EXPECT_TRUE(owner.told.isEmpty()) << "Tab leaves it as it was";
}

TEST(FlatButton, TogglesOnThePressAndTakesItBackOutside) {
  BarOwner owner;
  MirfelButton button({0, 0, 80, 24});
  button.setAction(&owner, &BarOwner::OnAction);
  showAndSettle(button);
  QTest::mousePress(&button, Qt::LeftButton);
  EXPECT_TRUE(button.state());
  // x = 120 is outside the button, which is 80 wide, so the state switched on by the press goes
  // back and no action runs.
  QTest::mouseRelease(&button, Qt::LeftButton, {}, QPoint(120, 10));
  settle();
  EXPECT_FALSE(button.state());
  EXPECT_TRUE(owner.told.isEmpty());

  // The button is off here, so a momentary click ends off again and a lasting one ends on. Both
  // run the action, hence the two entries.
  for (const bool momentary : {true, false}) {
    button.momentary = momentary;
    QTest::mouseClick(&button, Qt::LeftButton);
    settle();
    EXPECT_EQ(button.state(), !momentary);
  }
  EXPECT_EQ(owner.told.size(), 2);
}

TEST(FlatButton, PassesOverToItsColoursInTheTimeOfThatState) {
  MirfelButton button;
  button.setColors({.background = Qt::black}, {.background = QColor(200, 0, 0), .title = Qt::white});
  // This is in seconds, while QVariantAnimation counts milliseconds: 250'000 is a quarter of the
  // way, and red is 200 / 4 = 50. With so long a time the real clock hardly moves the colour
  // between these lines.
  button.onAnimateDuration = 1000;
  button.setState(true);
  button.findChild<QVariantAnimation*>()->setCurrentTime(250'000);
  EXPECT_EQ(button.shownColors().background.red(), 50);
  // The first set names no title colour, so there is nothing to blend from and white holds at
  // once.
  EXPECT_EQ(button.shownColors().title, QColor(Qt::white));
  // The duration above doesn't count for this direction: the colours change at once and no
  // animation is left.
  button.setState(false);
  EXPECT_EQ(button.shownColors(), FlatButtonColors{.background = Qt::black});
  EXPECT_FALSE(button.findChild<QVariantAnimation*>());
}

TEST(FlatButton, PlacesImageAndTitle) {
  // With hug, image and title form a group in the middle, 2 * 2 apart: 10 + 4 + 40 = 54 wide, so
  // the image starts at (100 - 54) / 2 = 23 and the title at 37. Without it each goes to its own
  // edge, 2 away: image at 2, title at 100 - 2 - 40 = 58. Across that direction both are centred.
  const struct {
    ImagePosition position;
    bool hug;
    QPointF image, title;
  } cases[] = {
      {ImagePosition::left, true, {23, 25}, {37, 22}},  {ImagePosition::left, false, {2, 25}, {58, 22}},
      {ImagePosition::right, true, {67, 25}, {23, 22}}, {ImagePosition::above, false, {45, 2}, {30, 42}},
      {ImagePosition::below, true, {45, 35}, {30, 15}}, {ImagePosition::overlaps, true, {45, 25}, {30, 22}},
  };
  for (const auto& [position, hug, image, title] : cases) {
    const FlatButtonLayout at = flatButtonLayout({100, 60}, {10, 10}, {40, 16}, position, 2, hug);
    EXPECT_EQ(at.image, image) << int(position);
    EXPECT_EQ(at.title, title) << int(position);
  }
}

TEST(CodeCheck, TakesExactlyWhatItShows) {
  CustomCellBackground view({0, 0, 80, 26});
  view.bshowyzm = true;
  // An empty entry is refused even before the view has been shown.
  EXPECT_FALSE(view.IsValidYzm(""));
  showAndSettle(view);
  const QString code = view.yzmstr();
  EXPECT_EQ(code.size(), 4);
  EXPECT_TRUE(view.IsValidYzm(code));
  EXPECT_FALSE(view.IsValidYzm(code + " "));
  // A new code may happen to equal an earlier one, so eight clicks only have to give more than
  // one.
  QSet<QString> codes;
  for (int click = 0; click < 8; ++click) {
    QTest::mouseClick(&view, Qt::LeftButton);
    codes << view.yzmstr();
  }
  EXPECT_GT(codes.size(), 1);
  // With the code switched off even the right text is refused.
  view.bshowyzm = false;
  EXPECT_FALSE(view.IsValidYzm(view.yzmstr()));
}
