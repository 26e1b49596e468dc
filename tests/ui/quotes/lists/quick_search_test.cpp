// The quick search: late answers, early Return, commands, marks.
#include "ui/quotes/lists/quick_search.h"

#include <gtest/gtest.h>

#include <QLabel>

#include "marketdata/symbol_search.h"
#include "support/screen_fixture.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/quick_orders.h"
#include "ui/shell/shell_notices.h"

namespace {

// A test answers the searches itself, with find() or quotes.answer(), so it can put keys before,
// between and after the answers. Callbacks are bound to the fixture, which is why it is a Receiver
// too.
struct QuickSearch : testing::Test, ScreenFixture, Receiver {
  QuickSearch() {
    // Closing is only counted. The panel stays on screen after a choice, so a test can go on with
    // the same one.
    panel.m_closed = Callback<>(this, [this] { ++closings; });
    showAndSettle(panel);
    panel.activateWindow();
    // Activation comes through the event loop. Without the wait the first keys could find no
    // widget with the focus.
    EXPECT_TRUE(QTest::qWaitForWindowActive(&panel));
  }
  // The market and the name are the same in every row, so tests tell rows apart by their code.
  // Each call answers one request, the oldest first: after typing "dd" behind "l" the first call
  // is for "LD", the second for "LDD".
  void find(const QStringList& codes) {
    marketdata::SymbolSearchAnswer found;
    for (const QString& code : codes) found.symbols.push_back({{1, code.toStdString()}, "名称"});
    answer(found);
  }
  // For the text of the field, whatever was asked for while it was typed.
  void findLast(const QStringList& codes) {
    // The text is kept before the first answer, because an answer can release held keys that start
    // another search. The loop then stops at once, and the new search stays open for the test.
    const std::string text = lastRequest<marketdata::SymbolSearchRequest>()->text;
    while (panel.isSearching() && lastRequest<marketdata::SymbolSearchRequest>()->text == text) find(codes);
  }
  QStringList column(int column) {
    QStringList texts;
    for (int row = 0; row < panel.table()->model()->rowCount(); ++row)
      texts << panel.table()->model()->index(row, column).data().toString();
    return texts;
  }
  // As the window system gives it.
  void key(Qt::Key key, const QString& text = {}) {
    // The native window gets the key and not the field, so the way through the focus and through
    // held keys is tested as well.
    QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
    QCoreApplication::sendEvent(panel.window()->windowHandle(), &press);
  }
  void type(const QString& text) {
    // Qt's key codes for letters are those of the capitals, while the text keeps its case: "d"
    // becomes Key_D with the text "d".
    for (const QChar letter : text) key(Qt::Key(letter.toUpper().unicode()), letter);
  }

  VyrZXGAddView panel;
  int closings = 0;
};

}  // namespace

// Return comes while "LD" and "LDD" are both unanswered. The row found for "LD" must not open; the
// first row for "LDD", 600000, does.
TEST_F(QuickSearch, TakesAnEarlyReturnForTheLastText) {
  panel.readyinput("l");
  find({"600001"});
  type("dd");
  EXPECT_EQ(lastRequest<marketdata::SymbolSearchRequest>()->text, "LDD");
  key(Qt::Key_Return);
  find({"600002"});  // for "LD"
  EXPECT_TRUE(application.opened.isEmpty());
  find({"600000", "600003"});
  EXPECT_EQ(application.opened.value(0).code, "600000");
  EXPECT_EQ(closings, 1);

  // Hiding the panel gives up the waiting Return, so the late answer leaves the count of opened
  // securities at one.
  panel.readyinput("600004");
  key(Qt::Key_Return);
  panel.hide();
  find({"600004"});
  EXPECT_EQ(application.opened.size(), 1);

  panel.show();
  panel.readyinput("600004");
  key(Qt::Key_Return);
  // An empty start ends the wait as well. Otherwise "6" would be held behind the Return and not
  // reach the field.
  panel.readyinput({});  // by a click
  type("6");
  EXPECT_EQ(panel.field()->text(), "6");
}

// The text given to readyinput() decides. Initials need the plain letters, whereas an empty field
// must let an input method compose a name.
TEST_F(QuickSearch, AsksAnInputMethodForNamesAndNotForInitials) {
  panel.readyinput("z");
  EXPECT_FALSE(panel.field()->inputMethodQuery(Qt::ImEnabled).toBool());
  panel.readyinput({});  // by a click
  EXPECT_TRUE(panel.field()->inputMethodQuery(Qt::ImEnabled).toBool());
}

TEST_F(QuickSearch, KeepsTheKeysBehindAnEarlyReturnForWhatItOpens) {
  QLineEdit page;
  showAndSettle(page);
  panel.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&panel));
  // The callback does what a real owner would: it hides the panel, activates the page and names it
  // as the receiver of the held keys. "12" was typed before the answer, so it must appear there
  // and not in the field.
  panel.m_closed = Callback<>(this, [&] {
    panel.hide();
    page.activateWindow();
    holdKeysFor(page);
  });
  panel.readyinput("600000");
  key(Qt::Key_Return);
  type("12");
  EXPECT_EQ(panel.field()->text(), "600000");
  find({"600000"});
  EXPECT_EQ(application.opened.value(0).code, "600000");
  // The page becomes active later, through the event loop, so its text is polled for.
  EXPECT_TRUE(QTest::qWaitFor([&] { return page.text() == "12"; }));
}

// The rows for "L" are still on screen when the arrows are pressed, but the steps count in the
// answer for "LD": from row 0 two Downs lead to row 2, 600003.
TEST_F(QuickSearch, ArrowsBeforeTheAnswerChooseAmongWhatItFinds) {
  panel.readyinput("L");
  find({"600003", "600001"});
  panel.readyinput("LD");
  for (const Qt::Key pressed : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Return}) key(pressed);
  find({"600001", "600002", "600003"});
  EXPECT_EQ(application.opened.value(0).code, "600003");

  // The command takes row 0 as soon as "83" is typed. One Down therefore means the first security
  // found, 830001, although it is not known yet.
  panel.readyinput("8");
  find({"600801", "600802"});
  type("3");  // now the command 83 stands above them
  for (const Qt::Key pressed : {Qt::Key_Down, Qt::Key_Return}) key(pressed);
  find({"830001", "830002"});
  EXPECT_EQ(application.opened.value(1).code, "830001");
}

// In the early pass the new digits wait behind the Return until the empty answer; in the late pass
// the answer is there first. Either way they replace 600099 and are not appended to it.
TEST_F(QuickSearch, ReplacesACodeThatDoesNotExist) {
  for (const bool isEarly : {true, false}) {
    panel.readyinput("600099");
    // Requests from the first pass may still be open here, so findLast() works through those
    // before it gets to this one.
    if (!isEarly) findLast({});
    key(Qt::Key_Return);
    type("600000");
    if (isEarly) findLast({});
    EXPECT_EQ(panel.field()->text(), "600000");
  }
}

// The exact code moves up from the last place, and the others keep the order of the answer.
TEST_F(QuickSearch, PutsTheWholeCodeFirst) {
  panel.readyinput("00001");
  find({"000010", "000011", "00001"});
  EXPECT_EQ(column(0), (QStringList{"00001", "000010", "000011"}));
}

TEST_F(QuickSearch, SearchesWhatAnInputMethodCommits) {
  panel.readyinput({});
  QInputMethodEvent commit;
  commit.setCommitString("银行");
  QCoreApplication::sendEvent(panel.field(), &commit);
  EXPECT_EQ(lastRequest<marketdata::SymbolSearchRequest>()->text, "银行");
  find({"600001", "600002"});
  // Two Downs over two rows end on the last one, 600002, and do not go round to the first.
  for (const Qt::Key pressed : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Return}) key(pressed);
  EXPECT_EQ(application.opened.value(0).code, "600002");
}

TEST_F(QuickSearch, RunsACommandOnlyWhenItIsConfirmed) {
  int rankings = 0;
  NotificationCenter::shared().observe(this, notice::kRankingChiNext, [&] { ++rankings; });
  // None of these searches is answered, so the rows are the commands alone. "8" lists none, "81"
  // lists itself and the longer ones, and "8120" fits none.
  for (const auto& [text, codes] : {std::pair<QString, QStringList>{"8", {}},
                                    {"81", {"81", "812", "818"}},
                                    {"8120", {}},
                                    {"sd", {}},
                                    {"812", {"812"}}}) {
    panel.readyinput(text);
    EXPECT_EQ(column(0), codes);
  }
  EXPECT_EQ(rankings, 0);
  key(Qt::Key_Return);
  EXPECT_EQ(rankings, 1);
}

TEST_F(QuickSearch, OrdersWhatWasTypedBeforeAndNotWhatIsStillOnScreen) {
  QObject desk, page;
  application.CenterSetObject(&desk, kQuickOrderDesk);
  QStringList ordered;
  NotificationCenter::shared().observe(&page, kQuickBuyNotice, [&](const Notice& notice) {
    const auto order = quickOrderOf(notice);
    // An order with an empty code and a notice without any order are different things, so they are
    // written down differently.
    ordered << (order ? order->code : "on screen");
  });
  // Early, the command and its own Return are held behind the first Return. The result must be the
  // same as when the empty answer came first: an order without a code, never one for the security
  // on screen.
  for (const bool isEarly : {true, false}) {
    panel.readyinput("600099");
    if (!isEarly) findLast({});
    key(Qt::Key_Return);
    type("sdmr");
    key(Qt::Key_Return);
    if (isEarly) findLast({});
  }
  EXPECT_EQ(ordered, (QStringList{"", ""})) << "there is no such code";
  // readyinput() begins afresh, so no code was typed before the command and the notice carries no
  // order.
  panel.readyinput("sdmr");
  key(Qt::Key_Return);
  EXPECT_EQ(ordered.value(2), "on screen");
}

TEST_F(QuickSearch, AddsAndRemovesWithItsMarks) {
  panel.readyinput("6000");
  find({"600000", "600001"});
  GridTable* table = panel.table();
  // Column 2 holds the marks. The place is in viewport coordinates, as mouseClick() needs it, and
  // serves for both clicks because a mark doesn't move its row.
  const QPoint mark = table->visualRect(table->model()->index(1, 2)).center();
  QTest::mouseClick(table->viewport(), Qt::LeftButton, {}, mark);
  EXPECT_EQ(column(2), (QStringList{"+", "✓"}));
  EXPECT_EQ(VyrZXGManager::stocksOf(kDefaultGroup), (QList<GroupStock>{{1, "600001"}}));
  QTest::mouseClick(table->viewport(), Qt::LeftButton, {}, mark);
  EXPECT_TRUE(VyrZXGManager::stocksOf(kDefaultGroup).isEmpty());
  EXPECT_EQ(closings, 0);
}

// Return adds here and opens nothing. New entries go to the top, and adding 600001 a second time
// leaves it there once.
TEST_F(QuickSearch, FillsAListWithReturn) {
  panel.setAdds(true);
  for (const QString& code : QStringList{"600000", "600001", "600001"}) {
    panel.readyinput(code);
    find({code});
    key(Qt::Key_Return);
  }
  // The key after a Return starts a new text: the field shows "6" and not "6000016".
  type("6");
  EXPECT_EQ(panel.field()->text(), "6");
  EXPECT_EQ(VyrZXGManager::stocksOf(kDefaultGroup), (QList<GroupStock>{{1, "600001"}, {1, "600000"}}));
  EXPECT_TRUE(application.opened.isEmpty());
  EXPECT_EQ(closings, 0);
}

TEST_F(QuickSearch, FillsAListFasterThanTheServerAnswers) {
  panel.setAdds(true);
  panel.readyinput("00001");
  for (const QString& next : QStringList{"900901", "600000"}) {
    key(Qt::Key_Return);
    type(next);
  }
  key(Qt::Key_Return);
  // Escape waits in the same queue as the codes. If it overtook them, the panel would close before
  // the last two were added.
  key(Qt::Key_Escape);
  // Each answer settles one Return and lets the next code through. The first one lists 000010
  // ahead, yet the whole code 00001 is added.
  for (const QStringList& found : {QStringList{"000010", "00001"}, {"900901"}, {"600000"}}) {
    EXPECT_EQ(closings, 0);
    findLast(found);
  }
  EXPECT_EQ(closings, 1);
  EXPECT_EQ(VyrZXGManager::stocksOf(kDefaultGroup), (QList<GroupStock>{{1, "600000"}, {1, "900901"}, {1, "00001"}}));
}

TEST_F(QuickSearch, LooksIntoItsDictionaryWithoutAServer) {
  folders.write("data/updates/syscfg/hspy.dat", "1|600000|LDDZ\r\n0|000001|ZYYH\r\n");
  panel.readyinput("zy");
  // The server fails, and the row comes from the file alone: "zy" fits the beginning of ZYYH
  // whatever its case.
  quotes.answer("", {1, 1, "broken"});
  settle();
  EXPECT_EQ(column(0), QStringList{"000001"});

  const auto tip = [this] { return panel.findChild<QLabel*>()->text(); };
  // Nothing in the dictionary fits, so the message is all there is to see. A failure asks to try
  // later; only an empty answer says that nothing was found.
  panel.readyinput("xx");
  quotes.answer("", {1, 1, "broken"});
  settle();
  EXPECT_EQ(tip(), "搜索失败,请稍后再试");
  panel.readyinput("xxx");
  find({});
  EXPECT_EQ(tip(), "没有找到相关证券");
}

TEST_F(QuickSearch, RepeatsASearchThatFailed) {
  const auto fail = [this] {
    quotes.answer("", {1, 1, "broken"});
    settle();
  };
  panel.readyinput("600000");
  key(Qt::Key_Return);
  fail();  // the Return asks once more
  fail();
  // The second failure has used up the Return. The new connection repeats the search, but its
  // answer only fills the list until Return is pressed again.
  NotificationCenter::shared().post(notice::kQuotesConnected);
  find({"600000"});
  EXPECT_TRUE(application.opened.isEmpty());
  key(Qt::Key_Return);
  EXPECT_EQ(application.opened.value(0).code, "600000");
  // The three are the first search, the repeat for the Return and the repeat after the connection.
  // The last Return takes the row that is already there.
  EXPECT_EQ(requests<marketdata::SymbolSearchRequest>().size(), 3u);
}

TEST_F(QuickSearch, OnlyPicksForAChart) {
  QStringList picked;
  panel.m_chosen = Callback<const SecurityInfo&>(this, [&](const SecurityInfo& security) { picked << security.code; });
  // With m_chosen set a choice goes to the callback. An empty answer picks a security without a
  // code, so the receiver learns that there is none.
  for (const QStringList& found : {QStringList{"870001"}, QStringList()}) {
    panel.readyinput("87");
    find(found);
    key(Qt::Key_Return);
  }
  panel.readyinput("87");
  key(Qt::Key_Return);
  quotes.answer("", {1, 1, "broken"});
  settle();
  EXPECT_EQ(picked, (QStringList{"870001", ""})) << "only an answer says that there is none";
  panel.readyinput("600000");
  // Digits typed behind the whole code 600000 replace it; the field doesn't become 60000030.
  type("30");
  EXPECT_EQ(panel.field()->text(), "30");
  EXPECT_TRUE(application.opened.isEmpty());
}
