// A key that is held down never counts as pressed again and again, where a press does something: places an order,
// answers an alert.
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

// What it puts before all other receivers of events.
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
  std::unique_ptr<QKeyEvent> m_release;  // waits
  int m_number = 0;                      // of the release
  bool m_isSending = false;
};
