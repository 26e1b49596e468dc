/*
 * Lends shared secondary windows to screens, one view and one owner at a time. take puts in the
 * view, and RunModal or runFloating shows it. A closing window passes its owner from m_owner to
 * m_closedOwner, and tellClosed notifies it from there, so each closing is reported once. The
 * views stay with their screens; the host only takes them out again.
 */
#include "ui/widgets/windows/window_host.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScreen>

#include "platform/base/timers.h"

namespace {

// Escape closes these windows even when they aren't modal, which the base class doesn't do.
class HostWindow : public CalmothEx {
 protected:
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Escape)
      close();
    else
      CalmothEx::keyPressEvent(event);
  }
};

QWidget* mainWindow() {
  for (QWidget* widget : QApplication::topLevelWidgets())
    if (dynamic_cast<Calmoth*>(widget)) return widget;
  return nullptr;
}

// One host for each `Class` and number. It ends with the application, while there still are widgets.
template <class Class, int number = 0>
VyrWindowController& shared() {
  // Each class and number has its own variable. The QPointer turns null when the host is deleted,
  // so the pointer never dangles.
  static QPointer<Class> host;
  if (!host) {
    host = new Class;
    qAddPostRoutine([] { delete host; });
  }
  return *host;
}

}  // namespace

VyrWindowController& VyrWindowController::sharedInstance() { return shared<VyrWindowController>(); }
VyrWindowController& VyrWindowController::sharedInstance_PopUp() { return shared<VyrWindowController, 1>(); }
VyrWindowController& VyrWindowController2::sharedInstance() { return shared<VyrWindowController2>(); }
VyrWindowController& VyrWindowController3::sharedInstance() { return shared<VyrWindowController3>(); }

VyrWindowController::VyrWindowController(QObject* parent) : QObject(parent), m_window(new HostWindow) {
  m_window->setResizable(false);
  m_window->setDelegate(this);
}

// The view belongs to its screen and must be out of the window before m_window is destroyed.
VyrWindowController::~VyrWindowController() { m_window->setContent(nullptr); }

void VyrWindowController::SetWindowFrame(const QRectF& frame) {
  m_window->setFixedSize(frame.size().toSize());
  // RunModal and RunFeModal centre the window afterwards, so this position lasts only with
  // RunFeModal_NoCenter.
  m_window->move(frame.topLeft().toPoint());
}

void VyrWindowController::setM_delegate(Weak<VyrWndDelegate> owner) {
  tellClosed();
  if (m_owner == owner.get()) return;
  // The new owner is in place before the former one hears of it, so a callback that sets a
  // delegate itself finds the current state.
  send(std::exchange(m_owner, owner), &VyrWndDelegate::OnCloseWindowController);
}

// --- showing ---

void VyrWindowController::take(Element* view, bool centered, QWidget* opener) {
  // An owner still waiting from the last closing hears of it before the new view appears; the call
  // queued by willClose then finds nobody.
  tellClosed();
  m_window->setContent(view);  // first: it hides an opener that lay in this window
  if (m_opener) m_opener->removeEventFilter(this);
  m_opener = opener;
  if (m_opener) m_opener->installEventFilter(this);
  if (centered) center();
}

void VyrWindowController::center() {
  const QWidget* active = QApplication::activeWindow();
  const QScreen* screen = active ? active->screen() : m_window->screen();
  QRect frame(QPoint(), m_window->size());
  frame.moveCenter(screen->availableGeometry().center());
  m_window->move(frame.topLeft());
}

void VyrWindowController::RunModal(Element* view) {
  take(view, true);
  // The host may be deleted while the modal loop runs, and then its members must not be touched.
  const Life life(this);
  m_window->runModal();
  // At once, so that the owner has been told before RunModal returns.
  if (life.lasts()) tellClosed();
}

void VyrWindowController::runFloating(Element* view, bool centered, QWidget* opener) {
  take(view, centered, opener);
  if (m_window->isRunningModal()) {  // end the running modal loop
    m_window->hide();
    // Qt applies a change of modality only to a hidden window, so the hide must come first.
    m_window->setWindowModality(Qt::NonModal);
  }
  m_window->keepAbove(mainWindow());
  m_window->bringToFront();
}

void VyrWindowController::BringToFront() {
  center();
  m_window->bringToFront();
}

// --- closing ---

bool VyrWindowController::eventFilter(QObject* opener, QEvent* event) {
  const bool hasLeft = event->type() == QEvent::Hide && !event->spontaneous();  // not with its whole window
  if (hasLeft && m_window->isVisible()) CloseWindow();
  return QObject::eventFilter(opener, event);
}

void VyrWindowController::CloseWindow() {
  m_window->close();
  // Doesn't wait for the event loop: the window is already closed here, so the owner may show its
  // next view.
  tellClosed();
}

// The owner is notified from the event loop: the window is about to hide itself, and would also hide the next view that
// the owner shows.
void VyrWindowController::willClose(Window*) {
  // An earlier owner still waiting would be overwritten by the next line.
  tellClosed();
  m_closedOwner = std::exchange(m_owner, {});
  m_window->setContent(nullptr);
  after(0, this, &VyrWindowController::tellClosed);
}

void VyrWindowController::tellClosed() {
  // Emptied before the call, so an owner that opens or closes a window in its callback isn't
  // notified twice.
  send(std::exchange(m_closedOwner, {}), &VyrWndDelegate::OnCloseWindowController);
}
