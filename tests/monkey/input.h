// Mouse and keys as the window system gives them, so that modality, menus, grabs and shortcuts work as for a user.
//
// Input is queued and given one step at a time: a step may open a modal loop, in which the next ones then arrive.
#pragma once

#include <QApplication>
#include <QPointer>
#include <QTest>
#include <QWheelEvent>
#include <QWindow>
#include <deque>
#include <functional>

class Input {
 public:
  bool isEmpty() const { return m_steps.empty(); }
  void then(std::function<void()> step) { m_steps.push_back(std::move(step)); }
  void giveNext() {
    const std::function<void()> step = std::move(m_steps.front());
    m_steps.pop_front();
    step();
  }

  // Points are the widget's own.
  void click(QWidget* widget, QPoint at, Qt::MouseButton button = Qt::LeftButton, int times = 1) {
    hover(widget, at);
    for (int each = 0; each < times; ++each) {
      mouse(widget, at, QEvent::MouseButtonPress, button, button);
      mouse(widget, at, QEvent::MouseButtonRelease, button, Qt::NoButton);
    }
  }
  void drag(QWidget* widget, QPoint from, QPoint to) {
    hover(widget, from);
    mouse(widget, from, QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton);
    for (const QPoint at : {(from + to) / 2, to}) mouse(widget, at, QEvent::MouseMove, Qt::NoButton, Qt::LeftButton);
    mouse(widget, to, QEvent::MouseButtonRelease, Qt::LeftButton, Qt::NoButton);
  }
  void hover(QWidget* widget, QPoint at) {
    then([this] { m_time += 1000; });  // no double click with the one before
    mouse(widget, at, QEvent::MouseMove, Qt::NoButton, Qt::NoButton);
  }
  void wheel(QWidget* widget, QPoint at, int notches) {
    then([window = windowOf(widget), global = widget->mapToGlobal(at), notches] {
      if (!window) return;
      QWheelEvent event(window->mapFromGlobal(global), global, {}, {0, 120 * notches}, {}, {}, Qt::NoScrollPhase,
                        false);
      QCoreApplication::sendEvent(window, &event);
    });
  }

  // To the window that has the keys by then.
  void press(int key, Qt::KeyboardModifiers modifiers = {}, const QString& text = {}) {
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
      then([=] {
        if (QWindow* window = QGuiApplication::focusWindow()) qt_handleKeyEvent(window, type, key, modifiers, text);
      });
  }
  void type(const QString& text) {
    for (const QChar character : text) press(character.toUpper().unicode(), {}, character);
  }

 private:
  static QPointer<QWindow> windowOf(QWidget* widget) { return widget->window()->windowHandle(); }

  void mouse(QWidget* widget, QPoint at, QEvent::Type type, Qt::MouseButton button, Qt::MouseButtons held) {
    then([=, this, aimedAt = windowOf(widget), global = widget->mapToGlobal(at)] {
      // A button is let go even when its window has gone.
      const bool isThere = aimedAt && aimedAt->isVisible();
      if (!isThere && type != QEvent::MouseButtonRelease) return;
      if (QWindow* window = isThere ? aimedAt.data() : QGuiApplication::focusWindow())
        qt_handleMouseEvent(window, window->mapFromGlobal(global), global, held, button, type, {}, m_time += 10);
    });
  }

  std::deque<std::function<void()>> m_steps;
  int m_time = 0;  // milliseconds, as the events tell them
};
