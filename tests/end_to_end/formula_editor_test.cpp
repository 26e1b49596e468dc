// The formula editor with its real pages.
#include "ui/charts/formulas/formula_editor.h"

#include "platform/web/web_page.h"
#include "support/forms.h"
#include "support/program_fixture.h"
#include "support/qt_printers.h"
#include "ui/shell/core/user_formulas.h"

namespace {

// Works the editor's two windows by keys, by buttons and by scripts run in their web pages. The
// first window holds name, caption and parameters, the second the source; open leads to the one
// and goOn from there to the other. Scripts answer later, so run waits for each result, and
// hasFocus also tells that a page is ready to be filled. Drafts outlast a closed window, which is
// why several steps close and reopen the editor.
struct FormulaEditor : testing::Test, ProgramFixture, Receiver {
  static QWidget& firstWindow() { return VyrWindowController2::sharedInstance().myWindow(); }
  static QWidget& sourceWindow() { return VyrWindowController3::sharedInstance().myWindow(); }

  // Runs a script in the web page of a window and gives its result; empty while the window has no page.
  QString run(const QWidget& window, const QString& script) {
    const auto pages = allShown<VyrWebView>();
    const auto page = std::ranges::find(pages, &window, &QWidget::window);
    if (page == pages.end()) return {};
    // Shared with the callback, so that an answer arriving after the wait has given up still finds
    // a place to write to.
    const auto result = std::make_shared<std::optional<QString>>();
    (*page)->Evaluate(script, {this, [result](const QVariant& value) { *result = value.toString(); }});
    EXPECT_TRUE(reaches([&] { return result->has_value(); }));
    return result->value_or(QString());
  }
  QString valueOf(const QWidget& window, const QString& field) { return run(window, field + ".value"); }
  void fill(const QWidget& window, const QString& field, const QString& text) {
    // Setting value from a script raises no input event, so one is sent by hand for the page to
    // notice the text. scriptLiteral keeps quotes and backslashes in the text from breaking the
    // script.
    run(window, field + ".value = " + scriptLiteral(text) + ';' + field +
                    ".dispatchEvent(new Event('input', {bubbles: true}))");
  }
  bool hasFocus(const QWidget& window, const QString& id) {
    // Until isFilled is true the script doesn't yield the id, so the poll goes on even if the
    // right field already has the focus.
    return reaches([&] { return run(window, "isFilled && document.activeElement.id") == id; });
  }
  // Types before the page has loaded.
  bool open(int number, const QString& typed = {}) {
    openFormulaEditor({number, false, "公式", {}});
    // A tab in the text moves on from the name to the caption: "TEST\tA b" puts TEST in the first
    // and "A b" in the second. That is why the field expected to have the focus depends on it.
    for (const QChar letter : typed) QTest::keyClick(QGuiApplication::focusWindow(), letter.toLatin1());
    return hasFocus(firstWindow(), typed.contains('\t') ? QString("caption") : QString("name"));
  }
  bool goOn() {
    clickButton(firstWindow(), "公式编辑");
    return hasFocus(sourceWindow(), "source");
  }
  bool compiles() {
    run(sourceWindow(), "element('compile').click()");
    // The message has no class until there is a result; only then is its text worth reading.
    return reaches([&] { return !run(sourceWindow(), "element('message').className").isEmpty(); }) &&
           run(sourceWindow(), "element('message').textContent") == "编译成功";
  }
};

TEST_F(FormulaEditor, LosesNoCharacterThroughAChangeOfSchemeASaveAndARestart) {
  // Braces, both kinds of quotes, a backslash and a percent sign: characters that scripts or
  // stored files could swallow or change.
  const QString source = R"(X:SUM(C,n)/n;{"a" 'b' \ 100%})", caption = R"("甲" '乙')";
  ASSERT_TRUE(start() && open(-1, "TEST\tA b"));
  EXPECT_EQ(valueOf(firstWindow(), "element('name')") + '|' + valueOf(firstWindow(), "element('caption')"), "TEST|A b");
  run(firstWindow(), "element('add').click()");
  fill(firstWindow(), "rows[0].cells[0].firstChild", "n");
  fill(firstWindow(), "element('caption')", caption);
  ASSERT_TRUE(goOn());
  fill(sourceWindow(), "source", source);
  EXPECT_TRUE(compiles());

  ASSERT_TRUE(chooseFromMenu({"系统", "界面风格", "圣洁白"}));
  EXPECT_FALSE(firstWindow().isVisible() || sourceWindow().isVisible());
  // mayEnd says no at once and leaves its question open, which the next line answers with cancel.
  EXPECT_FALSE(application->mayEnd());
  EXPECT_TRUE(answerAlert("取消").contains("公式尚未保存"));
  // Opened again without typing, the editor must still hold the draft, as this is what gets saved.
  ASSERT_TRUE(open(-1) && goOn());
  run(sourceWindow(), "element('save').click()");
  ASSERT_TRUE(reaches([] { return !firstWindow().isVisible() && !sourceWindow().isVisible(); }));
  ASSERT_TRUE(open(-1));
  EXPECT_EQ(valueOf(firstWindow(), "element('name')"), "") << "what was saved is no draft";
  EXPECT_TRUE(application->mayEnd());

  ASSERT_TRUE(start());
  // The number is looked up by name after the restart; -1 would open a new formula instead of the
  // saved one.
  const int number = UserFormulas::GetUserGsInfo2("TEST").value()["nIndexNo"].toInt();
  ASSERT_TRUE(open(number) && goOn());
  EXPECT_EQ(valueOf(firstWindow(), "element('caption')"), caption);
  EXPECT_EQ(valueOf(sourceWindow(), "source"), source);

  fill(sourceWindow(), "source", "X:MA(C,;");
  EXPECT_FALSE(compiles());
  fill(sourceWindow(), "source", "X:MA(C,n);");
  // Compiles right after the text has changed and, 300 ms later, copies the message into the
  // page's title. A wiped message becomes "-", so the title changes in either case and the wait
  // below ends.
  run(sourceWindow(),
      "element('compile').click();"
      "setTimeout(() => document.title = element('message').textContent || '-', 300)");
  EXPECT_TRUE(reaches([&] { return run(sourceWindow(), "document.title") != "编辑公式"; }));
  EXPECT_EQ(run(sourceWindow(), "document.title"), "编译成功") << "the pause after typing doesn't wipe the result";
  clickButton(firstWindow(), "退 出");
  EXPECT_EQ(answerAlert(), "公式尚未保存，确定要放弃修改吗?");
  EXPECT_FALSE(sourceWindow().isVisible());
  ASSERT_TRUE(open(number) && goOn());
  // Giving up the changes brings back the saved source, not the one compiled last.
  EXPECT_EQ(valueOf(sourceWindow(), "source"), source);
}

TEST_F(FormulaEditor, ClosesADropDownListBeforeItself) {
  ASSERT_TRUE(start() && open(-1));
  run(firstWindow(), "element('pane').focus()");
  QTest::keyClick(QGuiApplication::focusWindow(), Qt::Key_Space);
  ASSERT_TRUE(reaches([] { return QApplication::activePopupWidget(); }));
  // Brings the window to the front while the list is open, so that Escape reaches the window and
  // it has to close the list first. Only the second Escape may close the window itself.
  firstWindow().activateWindow();
  QTest::keyClick(firstWindow().windowHandle(), Qt::Key_Escape);
  EXPECT_TRUE(reaches([] { return !QApplication::activePopupWidget(); }) && firstWindow().isVisible());
  QTest::keyClick(firstWindow().windowHandle(), Qt::Key_Escape);
  EXPECT_FALSE(firstWindow().isVisible());
}

TEST_F(FormulaEditor, LeavesTabToTheButtonsWhenItsPageIsMissing) {
  ASSERT_TRUE(start());
  // An empty file in place of the page leaves no script to take the key, so Tab must reach the
  // window's own buttons.
  folders.write("data/updates/webApp/app/other.html", "");
  openFormulaEditor({-1, false, "公式", {}});
  QTest::keyClick(QGuiApplication::focusWindow(), Qt::Key_Tab);
  EXPECT_TRUE(reaches([] { return qobject_cast<QAbstractButton*>(firstWindow().focusWidget()); }));
}

}  // namespace
