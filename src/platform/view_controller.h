// A page and its life: the view is made on first use, and the page hears when it comes and goes.
//
//   viewWillAppear, viewDidAppear          added to a shown window, or unhidden with all that it lies in
//   viewWillDisappear, viewDidDisappear    taken out or hidden; an alpha of 0 and a minimised window change nothing
//
// Timers and subscriptions start in viewDidAppear and stop in viewDidDisappear. A page that is destroyed hears
// nothing more, so what must end then is a member that ends by itself.
#pragma once

#include <QObject>
#include <memory>

#include "platform/view.h"

class ViewController : public QObject, public Receiver {
 public:
  ViewController() = default;
  ~ViewController() override;  // deletes its view

  // Makes the view on first use, and again when a parent has deleted it.
  View* view();
  bool isViewLoaded() const { return bool(m_view); }

 protected:
  virtual std::unique_ptr<View> loadView() { return std::make_unique<View>(); }
  virtual void viewDidLoad() {}
  virtual void viewWillAppear() {}
  virtual void viewDidAppear() {}
  virtual void viewWillDisappear() {}
  virtual void viewDidDisappear() {}

 private:
  void followScreen();

  Weak<View> m_view;
  bool m_isOnScreen = false;
};
