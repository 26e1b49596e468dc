// Views and images that answer clicks without being buttons.
//
//   icon->setImage(VyrUtil::GetVyrSkinImg2("VyrSetting", "sysstatus"));
//   icon->setUserInteractionEnabled(true);
//   icon->setAction(this, &StatusBar::OnClickStatusView);   // void OnClickStatusView() or (Element* sender)
//
// A click is the left button pressed and released on the view. Its action comes once the click has been handled.
// Without interaction clicks go on to what lies below. Labels and images that answer clicks show a plate under the
// pointer.
#pragma once

#include <QPixmap>
#include <utility>

#include "platform/view.h"
#include "platform/view_controller.h"

// All views count from their top-left corner unless they are made otherwise.
using FlippedView = View;
using FlippedViewController = ViewController;

class ClickableView : public View {
 public:
  using View::View;

  bool userInteractionEnabled() const { return m_interactive; }
  void setUserInteractionEnabled(bool enabled);

  void setAction(Action action) { m_action = std::move(action); }
  template <class T, class Operation>
  void setAction(T* receiver, Operation operation) {
    setAction(Action(receiver, std::move(operation)));
  }
  virtual void OnAction();  // as after a click

 protected:
  void mouseReleaseEvent(QMouseEvent* event) override;
  // Whether the event ends a click on this view.
  bool isClick(const QMouseEvent& event) const;
  void performLater(const Action& action);
  void drawPlateUnderPointer(Canvas& canvas) const;

 private:
  bool m_interactive = false;
  Action m_action;
};

struct VyrNSViewDelegate {
  virtual void ResetFrame2(const QRectF& /*frame*/) {}  // the view has this frame now

 protected:
  ~VyrNSViewDelegate() = default;
};

// A container whose owner lays it out again for every frame.
class VyrNSView : public ClickableView {
 public:
  using ClickableView::ClickableView;
  void setFrame(const QRectF& frame) override;

  Weak<VyrNSViewDelegate> m_delegate;
  int ntag = 0;
};

// An image in the middle of the view, made smaller where it doesn't fit.
class VyrNSImageView : public ClickableView {
 public:
  using ClickableView::ClickableView;
  const QPixmap& image() const { return m_image; }
  void setImage(const QPixmap& image);

 protected:
  void draw(Canvas& canvas) override;

 private:
  QPixmap m_image;
};

struct VyrAlphaDelegate {
  virtual void OnClickAlpha2() {}

 protected:
  ~VyrAlphaDelegate() = default;
};

// Lies unseen over a view while a panel is open: a click anywhere reaches the owner, who closes the panel.
class VyrAlphaView : public View {
 public:
  using View::View;
  Weak<VyrAlphaDelegate> m_delegate;

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
};
