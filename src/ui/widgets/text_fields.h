// The fields of forms: they refuse wrong keystrokes and tell their form which of them has the focus and which key
// moves on.
//
//   auto* price = new CustonTextField;
//   price->setTag(3);
//   price->setFormatter({.maxLength = 9, .showDot = true, .ndotnum = 2});
//   price->setFocusDelegate(this);      // getEnter(3) when Return was pressed in it
//
// Forms place orders on Return. So a key counts once, when it goes down: not while it repeats, not while an input
// method composes, and not for the Return that closed an alert and is released here. It doesn't wait for its release,
// since fast typists press the next key before that, and it belongs to the next field.
//
// Numbers may be pasted with the blanks, commas and line ends that they had elsewhere. A pasted text that a field can't
// take leaves it empty, or the old text would pass for the new one.
#pragma once

#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QValidator>
#include <utility>
#include <vector>

#include "platform/element.h"
#include "ui/widgets/input_rule.h"

class QKeyEvent;

// Implemented by forms; `tag` is the field's.
struct getFocusDelegate {
  virtual void getFocus(int /*tag*/) {}
  virtual void getEnter(int /*tag*/) {}  // Return or Enter
  virtual void getNext(int /*tag*/) {}   // the down arrow: on to the next field, never an order
  virtual void getPrev(int /*tag*/) {}   // the up arrow
  virtual void getEsc(int /*tag*/) {}
  virtual void getKeyUp(QKeyEvent* /*event*/) {}  // text areas only: every key

 protected:
  ~getFocusDelegate() = default;
};

// The part that all fields share: which events mean something to the form.
class FormKeys {
 public:
  FormKeys();

  Weak<getFocusDelegate> delegate;

  // The field's last step with a press, since the delegate may end the field. `arrows` and `escape`: whether these
  // count.
  void pressed(const QKeyEvent& event, int tag, bool arrows, bool escape);
  void focusIn(Qt::FocusReason reason, int tag);
  void focusOut(Qt::FocusReason reason);
  void composing(bool isComposing) { m_composing = isComposing; }

 private:
  bool m_composing = false;
  bool m_hasFocus = false;
  bool m_onlyAway = false;  // another window or a menu has the focus for a while
};

// Holds a field to its rule.
class KeystrokeGuard : public QValidator {
 public:
  State validate(QString& text, int& cursor) const override;
  InputRule rule{.maxLength = 32767, .showAll = true};
  // Who changes the text: what the program sets is taken as it is, and a paste never leaves the old text there.
  enum class Source { program, keystroke, paste } source = Source::keystroke;
};

// Without `Qt::WA_InputMethodEnabled` no input method is asked, and keys go straight in. Qt ignores it in a line.
class FlippedTextField : public Placed<QLineEdit> {
 public:
  using Placed::Placed;
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
};

// Moves the focus from the field or the button that has it to `clicked`; a list or a chart keeps it. Tabs call it for
// every click, also on the chosen tab: the next digits may begin a new order.
void endTyping(QWidget& clicked);

// A line to type in.
class CustonTextField : public FlippedTextField {
 public:
  explicit CustonTextField(const QRectF& frame = {});

  void setFormatter(const InputRule& rule) { m_guard.rule = rule; }
  void setFocusDelegate(Weak<getFocusDelegate> delegate) { m_keys.delegate = delegate; }

  void setText(const QString& text);
  void setTextColor(const QColor& color);
  void setBackgroundColor(const QColor& color);
  void SetCellOffset(double left, double right);  // margins beside the text

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;

  bool m_reportsEscape = true;

 private:
  FormKeys m_keys;
  KeystrokeGuard m_guard;
};

// For passwords: typed characters aren't shown, and Escape isn't reported. What is typed after a click replaces all,
// since nobody sees where a part of it would go.
class CustomSecureTextField : public CustonTextField {
 public:
  explicit CustomSecureTextField(const QRectF& frame = {});

 protected:
  void mouseReleaseEvent(QMouseEvent* event) override;
};

// Its arrow keys choose an entry and aren't reported.
class CustonComboBox : public Placed<QComboBox> {
 public:
  explicit CustonComboBox(const QRectF& frame = {});

  void setFormatter(const InputRule& rule);  // of an editable one
  void setFocusDelegate(Weak<getFocusDelegate> delegate) { m_keys.delegate = delegate; }

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;

 private:
  FormKeys m_keys;
  KeystrokeGuard m_guard;
};

// Many lines. What is selected is blue, and what was selected before stays dark yellow.
class CustonTextView : public Placed<QPlainTextEdit> {
 public:
  explicit CustonTextView(const QRectF& frame = {});
  void setFocusDelegate(Weak<getFocusDelegate> delegate) { m_focusDelegate = delegate; }

 protected:
  void keyReleaseEvent(QKeyEvent* event) override;
  void changeEvent(QEvent* event) override;

 private:
  void followSelection();
  void markRead();

  using Range = std::pair<int, int>;  // from, to
  Weak<getFocusDelegate> m_focusDelegate;
  Range m_selected{0, 0};
  std::vector<Range> m_read;  // in order, apart from each other
};
