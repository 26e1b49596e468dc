// What may be typed, and which keys reach the form: Return in a field places orders.
#include "ui/widgets/text_fields.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>

#include "platform/alert.h"
#include "support/screens.h"
#include "ui/widgets/field_label.h"

// Checks which texts a field accepts, first by asking InputRule directly and then by typing,
// pasting and committing text in live fields, and which keys a field passes on to its form. Form
// is the delegate of the fields put into it and writes each call down with the tag of the field,
// so order and number of calls can be compared as a list. Fields are shown and given focus before
// keys are sent, since focus is itself reported. Single press and release events stand in for
// sequences that a whole click can't express.
TEST(InputRule, RefusesWhatMakesATextWrong) {
  const InputRule digits, price{.maxLength = 9, .showDot = true}, whole{.showDot = true, .ndotnum = 0},
      code{.maxLength = 6, .showalpha = true}, any{.maxLength = 4, .showAll = true}, none{.maxLength = 0};
  const struct {
    const InputRule& rule;
    QString text;
    bool allowed;
  } cases[] = {
      {digits, "0123456789", true},
      {digits, "12.3", false},
      {digits, "１２", false},
      {digits, " 1", false},
      {price, "12.34", true},
      {price, "12.345", false},
      {price, "1.2.3", false},
      {price, ".5a", false},
      {price, "-1", false},
      {price, ".", true},
      {price, "1234567890", false},
      {whole, "5.", true},
      {whole, "5.1", false},
      {code, "AB12cd", true},
      {code, "ABCDEFG", false},
      {code, "测试", false},
      {any, "测试 -", true},
      {any, "12345", false},
      {none, "", true},
      {none, "1", false},
  };
  for (const auto& [rule, text, allowed] : cases) EXPECT_EQ(rule.allows(text), allowed) << text.toStdString();
}

namespace {

struct Form : View, getFocusDelegate {
  void getFocus(int tag) override { told << QString("focus %1").arg(tag); }
  void getEnter(int tag) override { told << QString("enter %1").arg(tag); }
  void getNext(int tag) override { told << QString("next %1").arg(tag); }
  void getPrev(int tag) override { told << QString("previous %1").arg(tag); }
  void getEsc(int tag) override { told << QString("escape %1").arg(tag); }

  template <class Field>
  Field* add(int tag) {
    // The tag places the field as well as naming it in the calls: tag 2 lies at y = 80, so fields
    // with different tags don't overlap.
    auto* field = new Field(QRectF(0, 40 * tag, 200, 30));
    field->setTag(tag);
    field->setFocusDelegate(this);
    addSubview(field);
    return field;
  }
  // Hands the list over and leaves it empty, so each check sees just the calls since the one
  // before.
  QStringList heard() { return std::exchange(told, {}); }
  QStringList told;
};

// A key held down arrives as pairs of release and press marked as repeats, which the last argument
// sets.
void sendKey(QWidget* field, QEvent::Type type, int key, bool repeats = false) {
  QKeyEvent event(type, key, Qt::NoModifier, QString(), repeats);
  QCoreApplication::sendEvent(field, &event);
}

}  // namespace

TEST(TextFields, RefuseKeystrokesAndPastedTexts) {
  CustonTextField field({0, 0, 200, 30});
  field.setFormatter({.maxLength = 9, .showDot = true, .ndotnum = 2});
  showAndSettle(field);
  // Characters are judged one by one: "a", "x" and the second dot are refused, "4" is the second
  // decimal, and "5" and "6" would be too many.
  QTest::keyClicks(&field, "1a2.3x.456");
  EXPECT_EQ(field.text(), "12.34");
  field.setCursorPosition(1);
  QTest::keyClicks(&field, " ,9");
  EXPECT_EQ(field.text(), "192.34") << "a refused key doesn't move the cursor";
  // A pasted text is cleaned first and judged afterwards: " 1,000.50\n" has 10 characters, over
  // the limit of 9, but 7 once blanks and commas are gone. Full-width digits become plain ones.
  // What still breaks the rule is refused whole, not cut to fit.
  for (const auto& [copied, text] : {std::pair<QString, QString>{" 1,000.50\n", "1000.50"},
                                     {"１２.５", "12.5"},
                                     {"1234567890", ""},  // else the old text would pass for the new one
                                     {"浦发", ""}}) {
    QGuiApplication::clipboard()->setText(copied);
    field.setText("12.34");
    field.selectAll();
    field.paste();  // as the menu does
    EXPECT_EQ(field.text(), text);
    // The old text is put back so that the shortcut is tested by itself and can't pass on the
    // result of the menu's paste.
    field.setText("12.34");
    field.selectAll();
    QTest::keyClick(&field, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(field.text(), text);
  }
  // A security with fewer decimals: the old price stays until it is changed, and nothing wrong may be added to it.
  field.setFormatter({.maxLength = 9, .showDot = true, .ndotnum = 1});
  field.setText("56.78");
  QTest::keyClicks(&field, "9x");
  EXPECT_EQ(field.text(), "56.78");
  // Deleting has to work although "56.7" is reached from a text that the rule would refuse.
  // Otherwise the old price could not be corrected.
  QTest::keyClick(&field, Qt::Key_Backspace);
  EXPECT_EQ(field.text(), "56.7");
}

TEST(TextFields, TellTheFormWhatHappensInThem) {
  Form form;
  form.setFrame({0, 0, 200, 200});
  auto* code = form.add<CustonTextField>(1);
  auto* password = form.add<CustomSecureTextField>(2);
  auto* label = form.add<NSLabel>(3);
  label->setEditable(true);
  showAndSettle(form);
  code->setFocus();
  EXPECT_EQ(form.heard(), QStringList{"focus 1"});
  // Six keys give five calls: a digit is text for the field and no news for the form. Both Return
  // keys count as enter.
  for (const int key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Down, Qt::Key_Up, Qt::Key_Escape, Qt::Key_5})
    QTest::keyClick(code, Qt::Key(key));
  EXPECT_EQ(form.heard(), (QStringList{"enter 1", "enter 1", "next 1", "previous 1", "escape 1"}));
  password->setFocus();
  // The password field doesn't report Escape, so no "escape 2" is expected below.
  QTest::keyClick(password, Qt::Key_Escape);
  QTest::keyClick(password, Qt::Key_Return);
  // The label hands its focus to the field inside it, which takes the keys but reports under the
  // label's own tag.
  label->setFocus();
  QTest::keyClick(label->field(), Qt::Key_Return);
  EXPECT_EQ(form.heard(), (QStringList{"focus 2", "enter 2", "focus 3", "enter 3"}));
}

TEST(TextFields, APasswordTypedAfterAClickReplacesTheFormerOne) {
  CustomSecureTextField field({0, 0, 200, 24});
  field.setText("123456");
  // A click that merely placed the cursor would let the new digits join the old ones. It has to
  // select the whole password, so that the first digit typed replaces it.
  QTest::mouseClick(&field, Qt::LeftButton, {}, {150, 12});
  QTest::keyClicks(&field, "654321");
  EXPECT_EQ(field.text(), "654321");
}

TEST(TextFields, ReturnCountsOnceWhenItIsPressed) {
  Form form;
  form.setFrame({0, 0, 200, 200});
  auto* price = form.add<CustonTextField>(1);
  auto* quantity = form.add<CustonTextField>(2);
  showAndSettle(form);
  quantity->setFocus();
  form.heard();

  // Return is held down.
  sendKey(quantity, QEvent::KeyPress, Qt::Key_Return);
  // Five repeats follow the first press, and still one enter is expected. Counting repeats would
  // place an order for each of them.
  for (int i = 0; i < 5; ++i) {
    sendKey(quantity, QEvent::KeyRelease, Qt::Key_Return, true);
    sendKey(quantity, QEvent::KeyPress, Qt::Key_Return, true);
  }
  sendKey(quantity, QEvent::KeyRelease, Qt::Key_Return);
  EXPECT_EQ(form.heard(), QStringList{"enter 2"});

  // Return is pressed in an alert, closes it, and is released in the field.
  showAlert({.text = "委托已提交"});
  settle();
  QWidget* alert = QApplication::activeModalWidget();
  ASSERT_TRUE(alert);
  QTest::keyClick(alert, Qt::Key_Return);
  settle();
  EXPECT_FALSE(QApplication::activeModalWidget());
  // The focus that comes back with the window isn't reported either: the list checked below is
  // empty, without a "focus 2".
  form.activateWindow();
  settle();
  EXPECT_TRUE(quantity->hasFocus());
  sendKey(quantity, QEvent::KeyRelease, Qt::Key_Return);
  EXPECT_EQ(form.heard(), QStringList{});

  // Fast typists press a key before they have let the last one go.
  sendKey(quantity, QEvent::KeyPress, Qt::Key_5);
  // Enter is told on the press. Waiting for the release, or being put off by the release of the 5
  // in between, would lose it.
  sendKey(quantity, QEvent::KeyPress, Qt::Key_Return);
  sendKey(quantity, QEvent::KeyRelease, Qt::Key_5);
  EXPECT_EQ(form.heard(), QStringList{"enter 2"});
  price->setFocus();
  // The press went to the other field, so this release alone must not give an "enter 1".
  sendKey(price, QEvent::KeyRelease, Qt::Key_Return);
  quantity->setFocus();
  EXPECT_EQ(form.heard(), (QStringList{"focus 1", "focus 2"}));

  // Return belongs to an input method that is composing a text.
  QInputMethodEvent composing("ce", {});
  QCoreApplication::sendEvent(quantity, &composing);
  sendKey(quantity, QEvent::KeyPress, Qt::Key_Return);
  sendKey(quantity, QEvent::KeyRelease, Qt::Key_Return);
  EXPECT_EQ(form.heard(), QStringList{});
}

TEST(TextFields, AnInputMethodCommitsPlainDigitsOrIsNotAsked) {
  CustonTextField field({0, 0, 200, 30});
  field.setFormatter({.maxLength = 6});
  showAndSettle(field);
  // The full-width digits are turned into 600, the Chinese character leaves nothing behind, and
  // 004 fills the field to exactly its six characters.
  for (const char* text : {"６００", "测", "004"}) {
    QInputMethodEvent committed;
    committed.setCommitString(QString::fromUtf8(text));
    QCoreApplication::sendEvent(&field, &committed);
  }
  EXPECT_EQ(field.text(), "600004");

  field.setAttribute(Qt::WA_InputMethodEnabled, false);
  QInputMethodQueryEvent question(Qt::ImEnabled);
  QCoreApplication::sendEvent(&field, &question);
  EXPECT_FALSE(question.value(Qt::ImEnabled).toBool());
}

TEST(TextFields, ArrowsOfAComboBoxChooseInIt) {
  Form form;
  form.setFrame({0, 0, 200, 200});
  auto* account = form.add<CustonComboBox>(1);
  account->addItems({"A123456789", "0123456789"});
  showAndSettle(form);
  account->setFocus();
  // Down moves the choice from the first account to the second and is not told as "next 1", unlike
  // in a text field. Return is still passed on.
  QTest::keyClick(account, Qt::Key_Down);
  EXPECT_EQ(account->currentIndex(), 1);
  QTest::keyClick(account, Qt::Key_Return);
  EXPECT_EQ(form.heard(), (QStringList{"focus 1", "enter 1"}));
}

TEST(TextFields, TextAreaMarksWhatWasSelected) {
  CustonTextView area({0, 0, 300, 100});
  area.setPlainText("0123456789");
  QTextCursor cursor = area.textCursor();
  // Positions lie between characters. 1 to 3 and 2 to 5 overlap and merge into 1 to 5, "1234"; 7
  // to 8 stands apart; the empty selection at 0 adds no mark.
  for (const auto& [from, to] : {std::pair(1, 3), {2, 5}, {7, 8}, {0, 0}}) {
    cursor.setPosition(from);
    cursor.setPosition(to, QTextCursor::KeepAnchor);
    area.setTextCursor(cursor);
  }
  const auto marks = area.extraSelections();
  ASSERT_EQ(marks.size(), 2);
  EXPECT_EQ(marks[0].cursor.selectedText(), "1234");
  EXPECT_EQ(marks[1].cursor.selectedText(), "7");
}
