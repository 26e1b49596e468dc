// A window of the program. Closing doesn't destroy it, so it can be reused for one content after another.
#pragma once

#include <QWidget>

#include "platform/element.h"

class QEventLoop;
class Window;

// The window's owner, who can refuse its closing and is told when it closes.
struct WindowDelegate {
  virtual bool shouldClose(Window*) { return true; }
  virtual void willClose(Window*) {}

 protected:
  ~WindowDelegate() = default;
};

class Window : public QWidget, public Receiver {
 public:
  explicit Window(const QString& title = {}, QWidget* owner = nullptr);
  ~Window() override;

  // Fills the window. The earlier content is taken out and stays with whoever holds it; nullptr takes it out only.
  void setContent(Element* content);
  Element* content() const { return m_content.get(); }

  void setDelegate(Weak<WindowDelegate> delegate) { m_delegate = delegate; }

  // The desktop keeps the window above `other`, also when that is clicked; nullptr: they are equals again.
  // To be called before the window is shown.
  void keepAbove(QWidget* other);

  // Shows the window, above the others and with the keyboard focus, also when the user had minimised it.
  void bringToFront();

  // Shows the window above the active one and waits until it has closed; no other window takes input meanwhile.
  // The caller may be gone afterwards: keep a QPointer to what is still needed. If the window is already modal for
  // another caller, that run is ended, and its call returns after this one.
  void runModal();
  bool isRunningModal() const { return m_loop != nullptr; }

 protected:
  // These ask and tell the delegate. close() and the user's closing come through here, hide() doesn't.
  virtual bool shouldClose();
  virtual void willClose();
  // Where the content lies; a window that paints its own title leaves room for it.
  virtual QRectF contentFrame() const { return rect(); }
  // Comes for every new content, size and type.
  virtual void placeContent();

  void changeEvent(QEvent* event) override;
  void enterEvent(QEnterEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void hideEvent(QHideEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;

 private:
  static void showAnew(QWidget& widget);

  Weak<Element> m_content;
  Weak<WindowDelegate> m_delegate;
  QEventLoop* m_loop = nullptr;
  bool m_isBehind = false;  // it was the active window, and is no more or was minimised
};
