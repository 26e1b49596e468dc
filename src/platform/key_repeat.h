// A key that is held down must not count as repeated presses where a press acts, such as placing an order or answering
// an alert.
//
// X11 tells of a held key as releases and presses in turn. Qt marks them as repeats, but not all of them while the
// program is busy. So a release waits for a moment, and one that a press of the same instant follows becomes a repeat.
// And repeats of Return press no buttons.
#pragma once

#include <QKeyEvent>
#include <QObject>
#include <QPointer>
#include <memory>

// For the whole program, from the first call on. Whatever acts on keys calls it before it is shown.
void watchKeyRepeats();

// The event filter that `watchKeyRepeats` installs before all other receivers.
class KeyRepeatFilter : public QObject {
 public:
  explicit KeyRepeatFilter(QObject* parent = nullptr, bool marksRepeats = true)
      : QObject(parent), m_marksRepeats(marksRepeats) {}
  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  bool takes(QObject* window, const QKeyEvent& event);
  void send(QObject* window, const QKeyEvent& event, bool isRepeat);
  void letGo(bool isRepeat);

  const bool m_marksRepeats;
  QPointer<QObject> m_window;
  std::unique_ptr<QKeyEvent> m_release;  // a release that is being held back
  int m_number = 0;                      // of the release
  bool m_isSending = false;
};
