// Flat buttons: one with two sets of colours, for off and on, and one that only opens its menu.
//
//   auto* tab = new MirfelButton({0, 0, 80, 24});
//   tab->setTitle("自选股");
//   tab->setColors(offColors, onColors);
//   tab->setAction(this, &GroupTabs::OnTab);   // void OnTab(Element* sender)
//
// A press turns the button on or off, the release performs its action. Leaving with the button held takes both back.
#pragma once

#include <QMenu>
#include <QPointer>
#include <QPushButton>

#include "platform/view.h"

class QVariantAnimation;

struct FlatButtonColors {
  QColor border{}, background{}, image{}, title{};  // an image without a colour keeps its own
  bool operator==(const FlatButtonColors&) const = default;
};

// The image's shape in one colour; as it is without a colour.
QPixmap tintedImage(QPixmap image, const QColor& color);

enum class ImagePosition { none, only, left, right, below, above, overlaps };

// Where image and title stand in a button. They keep together in its middle when they `hug`, else at its edges.
struct FlatButtonLayout {
  QPointF image, title;
};
FlatButtonLayout flatButtonLayout(const QSizeF& button, const QSizeF& image, const QSizeF& title,
                                  ImagePosition position, double spacing, bool hug);

class MirfelButton : public View {
 public:
  explicit MirfelButton(const QRectF& frame = {}) : View(frame) {}

  const QString& title() const { return m_title; }
  void setTitle(const QString& title);
  void setImage(const QPixmap& image, ImagePosition position = ImagePosition::left, double spacing = 0,
                bool hugsTitle = true);
  void setColors(const FlatButtonColors& normal, const FlatButtonColors& highlight);
  void setBorderWidth(double width);

  bool state() const { return m_isOn; }
  void setState(bool isOn);
  void ResetState() { setState(false); }
  bool momentary = false;  // the release turns it back
  // The seconds in which the colours pass over to those of that state.
  double onAnimateDuration = 0, offAnimateDuration = 0;
  const FlatButtonColors& shownColors() const { return m_shown; }

  template <class T, class Operation>
  void setAction(T* receiver, Operation operation) {
    m_action = Action(receiver, std::move(operation));
  }
  // Opens on a right click, and with `m_bmenuflag` on any press. It stays the owner's.
  void setMenu(QMenu* menu) { m_menu = menu; }
  bool m_bmenuflag = false;

  QString strgroupname;  // for the owner

 protected:
  void draw(Canvas& canvas) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void changeEvent(QEvent* event) override;

 private:
  void animateColorWithState();
  void showColors(const FlatButtonColors& colors);

  QString m_title;
  QPixmap m_image;
  ImagePosition m_position = ImagePosition::none;
  double m_spacing = 0;
  bool m_hugsTitle = true;
  FlatButtonColors m_normal, m_highlight, m_shown;
  QVariantAnimation* m_animation = nullptr;  // of the last change, when it takes time
  double m_outline = 0;
  bool m_isOn = false;
  bool m_isHeld = false;
  Action m_action;
  QPointer<QMenu> m_menu;
};

// Looks like Qt's own button. A press opens the menu while `m_bmenuflag` is set, and does nothing else.
class MyNsButton : public Placed<QPushButton> {
 public:
  bool m_bmenuflag = false;

 protected:
  void mousePressEvent(QMouseEvent* event) override;
};
