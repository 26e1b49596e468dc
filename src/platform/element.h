// What every element of a screen can do: a frame in its parent's coordinates, edges that follow other
// edges, a tag, an alpha value. `Placed<QLineEdit>` gives it to any Qt widget, `View` (view.h) paints itself.
//
//   auto* list = new Placed<QTableView>;
//   addSubview(list);
//   list->setPins({.left = 0, .top = 0, .bottom = 0, .width = 218});
//   chart->setPins({.left = rightOf(list, 1), .top = 0, .right = -1, .bottom = 0});
#pragma once

#include <QPointF>
#include <QRectF>
#include <QWidget>
#include <optional>
#include <utility>
#include <vector>

#include "platform/base/callback.h"
#include "platform/geometry.h"
#include "platform/weak.h"

class Element;
class QEvent;
class QSinglePointEvent;

// Where an edge lies: a distance from the parent's same edge, or from an edge of a sibling.
// Distances go to the right and downwards, whatever corner the parent counts from.
struct Edge {
  enum class Side { same, left, top, right, bottom };
  Edge(double distance) : distance(distance) {}
  Edge(Element* sibling, Side side, double distance);

  Weak<Element> sibling;
  Side side = Side::same;
  double distance;
};
Edge leftOf(Element* sibling, double distance = 0);
Edge topOf(Element* sibling, double distance = 0);
Edge rightOf(Element* sibling, double distance = 0);
Edge bottomOf(Element* sibling, double distance = 0);

// An edge that is not named follows from width or height, and these stay as they are when not named either.
struct Pins {
  std::optional<Edge> left{};
  std::optional<Edge> top{};
  std::optional<Edge> right{};
  std::optional<Edge> bottom{};
  std::optional<double> width{};
  std::optional<double> height{};
};

class Element : public Receiver {
 public:
  Element(const Element&) = delete;
  Element& operator=(const Element&) = delete;

  QWidget* widget() const { return &m_widget; }

  // In points with fractions; the widget lies on whole pixels.
  QRectF frame() const { return m_frame; }
  QRectF bounds() const { return QRectF(QPointF(), m_frame.size()); }
  // Comes for every change of the size, also by pins, a Qt layout or a window: override it to place children,
  // and call the base first. Frames hold at once, on hidden elements too.
  virtual void setFrame(const QRectF& frame);
  void setPins(const Pins& pins);  // replaces the earlier ones

  // The child belongs to this element from now on and lies on top of its siblings.
  void addSubview(Element* child);
  void removeFromSuperview();  // does not delete
  // The same for a parent that is no element: the element lies in it, on top, and shows unless it was hidden.
  void moveInto(QWidget& parent);
  Element* superview() const;
  std::vector<Element*> subviews() const;  // lowest first

  Element* viewWithTag(int tag);  // this element or one below it
  int tag() const { return m_tag; }
  void setTag(int tag) { m_tag = tag; }

  // At 0 the element is not seen and takes no clicks, but counts as being on screen.
  double alpha() const { return m_alpha; }
  void setAlpha(double alpha);
  bool isOnScreen() const;

  // The corner from which the frames of children, mouse locations and painting count.
  Origin origin() const { return m_origin; }
  QPointF locationOf(const QSinglePointEvent* event) const;

 protected:
  explicit Element(QWidget* widget, Origin origin = Origin::topLeft) : m_widget(*widget), m_origin(origin) {}
  virtual ~Element();

  void beforeEvent(const QEvent& event);
  bool takesVisibility(bool visible);

 private:
  friend class ViewController;
  Element* parentElement() const;
  Origin parentOrigin() const;
  void place();
  void placeChildren();
  void followPins();
  QRectF pinnedFrame() const;
  void followWidget();
  void tellScreen(bool all = false);

  QWidget& m_widget;
  const Origin m_origin;
  QRectF m_frame;
  std::optional<Pins> m_pins;
  bool m_hasPinnedChildren = false;
  bool m_followingPins = false;
  int m_tag = 0;
  double m_alpha = 1;
  bool m_applyingAlpha = false;
  bool m_shownWhenOpaque = true;  // what show() and hide() asked for while alpha is 0
  Callback<> m_screenChanged;
};

// Any Qt widget as an element. `setFrame(bool)` of some widgets is `field->QLineEdit::setFrame(false)` here.
template <class Widget>
class Placed : public Widget, public Element {
 public:
  template <class... Arguments>
  requires std::is_constructible_v<Widget, Arguments...>
  explicit Placed(Arguments&&... arguments)
      : Widget(std::forward<Arguments>(arguments)...), Element(static_cast<QWidget*>(this)) {}

  using Element::setFrame;
  void setVisible(bool visible) override {
    if (takesVisibility(visible)) Widget::setVisible(visible);
  }

 protected:
  explicit Placed(Origin origin) : Element(static_cast<QWidget*>(this), origin) {}
  bool event(QEvent* event) override {
    beforeEvent(*event);
    return Widget::event(event);
  }
};
