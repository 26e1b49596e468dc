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

// For a key that comes before what it acts on, such as the Return behind a code that is still being searched. It waits,
// and so does all that is typed into its window behind it. Then each key does what it would have done for a slow
// typist.
class EarlyKeys : public QObject {
 public:
  explicit EarlyKeys(QWidget& widget) : m_widget(widget) {}

  // The key that has just come to the widget.
  void wait(const QKeyEvent& first);
  // Now they act, in their order. Dropped if the user has gone to another window. `this` may be gone afterwards.
  void act();
  void drop();

 protected:
  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  QWidget& m_widget;
  std::vector<std::unique_ptr<QEvent>> m_keys;
};
