/*
 * Feeds key events with chosen time stamps through a KeyRepeatFilter and checks what widgets are
 * told. The filter turns unmarked repeats of a held key into marked ones and keeps repeats from
 * pressing a button.
 */
#include "platform/key_repeat.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QPushButton>
#include <QWindow>

#include "support/qt_printers.h"
#include "support/screens.h"

namespace {

struct Field : QWidget {
  void keyPressEvent(QKeyEvent* event) override {
    told << (event->isAutoRepeat() ? QString("again") : QString("press"));
  }
  void keyReleaseEvent(QKeyEvent* event) override {
    told << (event->isAutoRepeat() ? QString("still") : QString("release"));
  }
  QStringList told;
};

void sendKey(QWidget& window, QEvent::Type type, quint64 time, bool repeats = false) {
  QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier, QString(), repeats);
  event.setTimestamp(time);
  // Goes to the window and not to the widget, the way real keys arrive from the platform.
  QCoreApplication::sendEvent(window.windowHandle(), &event);
}

}  // namespace

TEST(KeyRepeat, FindsTheRepeatsThatWerentMarked) {
  KeyRepeatFilter filter;
  qApp->installEventFilter(&filter);
  Field field;
  showAndSettle(field);
  sendKey(field, QEvent::KeyPress, 1000);
  // The press follows with the same stamp, so both are told as repeats; the 70 ms after 1580 make
  // that one a real release.
  sendKey(field, QEvent::KeyRelease, 1500);  // repeats of a held key
  sendKey(field, QEvent::KeyPress, 1500);
  sendKey(field, QEvent::KeyRelease, 1540, true);
  sendKey(field, QEvent::KeyPress, 1540, true);
  sendKey(field, QEvent::KeyRelease, 1580);  // let go, and pressed once more
  sendKey(field, QEvent::KeyPress, 1650);
  sendKey(field, QEvent::KeyRelease, 1700);
  // The release of 1700 is still held back here, as a press might follow; it is told once events
  // have run.
  EXPECT_EQ(field.told, (QStringList{"press", "still", "again", "still", "again", "release", "press"}));
  settle();
  EXPECT_EQ(field.told.last(), "release");
}

TEST(KeyRepeat, HeldReturnPressesNoButton) {
  KeyRepeatFilter filter;
  qApp->installEventFilter(&filter);
  QPushButton button;
  // Makes Return click the button.
  button.setAutoDefault(true);
  int clicks = 0;
  QObject::connect(&button, &QPushButton::clicked, [&] { ++clicks; });
  showAndSettle(button);
  sendKey(button, QEvent::KeyPress, 1000, true);
  EXPECT_EQ(clicks, 0);
  sendKey(button, QEvent::KeyPress, 2000);
  EXPECT_EQ(clicks, 1);
}
