// What the user types ahead of a window. The window system gives a window the keys only a moment after it was shown, or
// after the alert above it has closed. Until then they come to the old one, and of a quantity only the last digits
// would reach a ticket.
#pragma once

#include <QObject>
#include <QPointer>
#include <memory>
#include <vector>

class QKeyEvent;
class QWidget;

// For a window that is about to become the active one: it then gets all that is typed from now on. What was held until
// now for another window is dropped, for it was meant for that one. Nothing is held back any more when the user clicks
// or another window opens, and what no window has taken after a second is dropped, too.
void holdKeysFor(QWidget& window);

// The window that gets what is typed now: the one that it is held for, or else the active one. It may be null.
QWidget* typingWindow();

// For keys that come before what they act on, such as the Return behind a code that is still being searched. They wait,
// and so does all that is typed into the same window behind them. Then each does what it would have done for a slow
// typist.
class EarlyKeys : public QObject {
 public:
  explicit EarlyKeys(QWidget& widget) : m_widget(widget) {}

  // What is typed from now on waits, behind the key that has just come to the widget. Dropped when that is hidden,
  // and when an alert opens.
  void wait(const QKeyEvent* first = nullptr);
  // Now they act, in their order. Dropped if the user has gone to another window. `this` may be gone afterwards.
  void act();
  void drop();

 protected:
  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  QWidget& m_widget;
  std::vector<std::unique_ptr<QEvent>> m_keys;
};
