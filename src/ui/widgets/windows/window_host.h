// Shows a screen's view in one of the shared secondary windows, modally or beside the main window.
//
//   auto& host = VyrWindowController::sharedInstance();
//   host.SetWindowTitle("公式管理");
//   host.SetWindowFrame({0, 0, 640, 480});   // with the title bar
//   host.setM_delegate(this);                // hears OnCloseWindowController once
//   host.RunFeModal(m_page.view());          // the view stays yours
//
// The three classes have a window each, so that three of them can be open at the same time.
#pragma once

#include <QObject>
#include <QPointer>
#include <memory>

#include "ui/widgets/windows/title_bar_window.h"

struct VyrWndDelegate {
  virtual void OnCloseWindowController() {}  // the window has closed, or shows somebody else's view

 protected:
  ~VyrWndDelegate() = default;
};

class VyrWindowController : public QObject, public Receiver, public WindowDelegate {
 public:
  static VyrWindowController& sharedInstance();
  static VyrWindowController& sharedInstance_PopUp();
  // A host of one's own, for an alert.
  explicit VyrWindowController(QObject* parent = nullptr);
  ~VyrWindowController() override;

  CalmothEx& myWindow() { return *m_window; }
  void SetWindowTitle(const QString& title) { m_window->SetWindowTitle(title); }
  void SetWindowFrame(const QRectF& frame);
  // The former owner is told that the window isn't its own any more.
  void setM_delegate(Weak<VyrWndDelegate> owner);

  void RunModal(Element* view);  // returns when the window has closed
  // These stay above the main window, also when that is clicked, and close when the `opener` leaves the screen.
  void RunFeModal(Element* view, QWidget* opener = nullptr) { runFloating(view, true, opener); }
  void RunFeModal_NoCenter(Element* view, QWidget* opener = nullptr) { runFloating(view, false, opener); }
  void BringToFront();
  void CloseWindow();
  void OnChangeScheme() { m_window->changeScheme(); }

 protected:
  bool eventFilter(QObject* opener, QEvent* event) override;

 private:
  void runFloating(Element* view, bool centered, QWidget* opener);
  void take(Element* view, bool centered, QWidget* opener = nullptr);
  void center();
  void willClose(Window*) override;
  void tellClosed();

  const std::unique_ptr<CalmothEx> m_window;
  Weak<VyrWndDelegate> m_owner;
  Weak<VyrWndDelegate> m_closedOwner;  // the former owner, until it has been notified
  QPointer<QObject> m_opener;          // hides once more while it is destroyed, when it is no view any more
};

class VyrWindowController2 : public VyrWindowController {
 public:
  static VyrWindowController& sharedInstance();
};

class VyrWindowController3 : public VyrWindowController {
 public:
  static VyrWindowController& sharedInstance();
};
