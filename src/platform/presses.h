// How the user presses keys and mouse buttons: whether he is typing, and how fast. Each press counts once, as it comes
// into one of the program's windows, and so does a text that an input method has composed.
#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <deque>

#include "platform/base/callback.h"

// Does what a click or a key was for once that has been handled, but before the user's next press. Keys and clicks pile
// up while the program is busy, and those that follow are meant for the page that the first one opens.
void afterPress(Callback<> action);

// For a window that makes way for another by itself, or a form that opens again. If the user has typed on since `press`
// (`lastPress()`), this waits until he pauses: what he types now would be cut in two, and its end would look like a
// whole code or quantity.
void afterTyping(int press, Callback<> action);

class PressWatch : public QObject {
 public:
  // Who has pressed nothing for so many milliseconds isn't typing any more, and has seen what is in front of him.
  static constexpr qint64 kPause = 500;

  // For the whole program, from the first call on.
  static PressWatch& start();

  // Of the last press, whose number is `lastPress()` (platform/base/activity.h).
  bool isText() const { return m_isText; }
  qint64 pauseBefore() const { return m_pause; }  // milliseconds
  qint64 time() const { return m_time; }          // by the events' clock
  // By the same clock.
  qint64 now() const { return m_time + m_sinceLast.elapsed(); }

 protected:
  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  using QObject::QObject;
  friend void afterPress(Callback<> action);
  friend void afterTyping(int press, Callback<> action);

  void finishPresses();

  std::deque<Callback<>> m_pressActions;
  QElapsedTimer m_sinceLast;
  qint64 m_time = 0;
  qint64 m_pause = 0;
  bool m_isText = false;
};
