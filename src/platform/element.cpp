/*
 * Gives a QWidget a frame in points, which may count from the parent's lower edge, and adds pins,
 * tags and alpha. Control runs both ways: setFrame stores the frame and moves the widget, while
 * beforeEvent takes over geometry that came from elsewhere. Both stop when nothing differs, which
 * ends the echo between them. A changed frame goes down to the children and up to the parent,
 * whose pinned children may refer to it. An alpha of 0 hides the widget, and what show() and
 * hide() asked for meanwhile is remembered apart.
 */
#include "platform/element.h"

#include <QEvent>
#include <QGraphicsOpacityEffect>
#include <QPointerEvent>

// Null for plain widgets, and for null.
static Element* elementOf(QObject* object) { return dynamic_cast<Element*>(object); }

// hide() was called, in contrast to a widget that nobody has shown yet.
static bool isHiddenOnPurpose(const QWidget& widget) {
  // Qt sets this attribute when visibility is asked for; a new child is hidden without it.
  return widget.isHidden() && widget.testAttribute(Qt::WA_WState_ExplicitShowHide);
}

Edge::Edge(Element* sibling, Side side, double distance) : sibling(sibling), side(side), distance(distance) {}
Edge leftOf(Element* sibling, double distance) { return {sibling, Edge::Side::left, distance}; }
Edge topOf(Element* sibling, double distance) { return {sibling, Edge::Side::top, distance}; }
Edge rightOf(Element* sibling, double distance) { return {sibling, Edge::Side::right, distance}; }
Edge bottomOf(Element* sibling, double distance) { return {sibling, Edge::Side::bottom, distance}; }

Element::~Element() = default;

// Only the direct parent, whose coordinates the frame is in; superview() also looks past plain
// widgets.
Element* Element::parentElement() const { return m_widget.isWindow() ? nullptr : elementOf(m_widget.parentWidget()); }

Origin Element::parentOrigin() const {
  const Element* parent = parentElement();
  return parent ? parent->m_origin : Origin::topLeft;
}

// --- frames ---

void Element::setFrame(const QRectF& frame) {
  if (frame == m_frame) return;
  const bool resized = frame.size() != m_frame.size();
  const QSize pixels = m_widget.size();
  // Stored before place(), because moving the widget can send events that compare its geometry
  // with this frame.
  m_frame = frame;
  place();
  // A mere move changes nothing for the children, whose positions are relative. The pixels are
  // compared too, since rounding can change them on their own.
  if (resized || m_widget.size() != pixels) placeChildren();
  if (Element* parent = parentElement(); parent && parent->m_hasPinnedChildren) parent->followPins();
}

void Element::place() {
  const QWidget* parent = m_widget.isWindow() ? nullptr : m_widget.parentWidget();
  // Counting from below needs the parent's height, so the parent must have its new size before its
  // children are placed.
  m_widget.setGeometry(pixelsOf(m_frame, parentOrigin(), parent ? parent->height() : 0));
}

void Element::placeChildren() {
  // When a parent grows from 100 to 150, a child 20 high at y = 10 from below keeps its frame, but
  // its upper edge moves from pixel 70 to 120.
  if (m_origin == Origin::bottomLeft)
    for (Element* child : subviews()) child->place();
  if (m_hasPinnedChildren) followPins();
}

// A widget that a layout, a splitter or its window has moved takes its frame from its new geometry.
void Element::followWidget() {
  const QRect pixels = m_widget.geometry();
  if (m_widget.isWindow()) {
    // Windows take over only their size; the position in the frame stays as it was set.
    if (pixels.size() != pixelsOf(m_frame, Origin::topLeft, 0).size())
      setFrame(QRectF(m_frame.topLeft(), pixels.size()));
    return;
  }
  const int height = m_widget.parentWidget()->height();
  // Keeps fractions: a frame that merely was rounded to these pixels must not be replaced by whole
  // numbers.
  if (pixels == pixelsOf(m_frame, parentOrigin(), height)) return;
  setFrame(parentOrigin() == Origin::bottomLeft ? turnedOver(pixels, height) : QRectF(pixels));
}

// --- pins ---

void Element::setPins(const Pins& pins) {
  m_pins = pins;
  // Without a parent the pins just wait until addSubview applies them.
  if (Element* parent = parentElement()) {
    parent->m_hasPinnedChildren = true;
    parent->followPins();
  }
}

// Pins may refer to siblings in any order: repeat until nothing moves, at most once for each child.
void Element::followPins() {
  // setFrame of a child calls this again; the loop that is already running sees the change through
  // `moved`.
  if (m_followingPins) return;
  m_followingPins = true;
  const auto children = subviews();
  bool moved = true;
  // If A hangs on B and B on C, and they come in this order, C settles in the first round, B in
  // the second and A in the third; one more finds nothing to move. The bound ends pins that refer
  // to each other in a circle.
  for (size_t round = 0; moved && round <= children.size(); ++round) {
    moved = false;
    for (Element* child : children) {
      if (!child->m_pins) continue;
      const QRectF frame = child->pinnedFrame();
      if (frame == child->m_frame) continue;
      child->setFrame(frame);
      moved = true;
    }
  }
  m_followingPins = false;
}

namespace {

// One direction: `begin` and `end` are the positions of the pinned edges.
std::pair<double, double> spanOf(std::optional<double> begin, std::optional<double> end, std::optional<double> size,
                                 double oldBegin, double oldSize) {
  // Two pinned edges outweigh a pinned size. Edges that cross, as 10 and 5, give a length of 0 at
  // 10.
  if (begin && end) return {*begin, std::max(0.0, *end - *begin)};
  const double length = size.value_or(oldSize);
  // With only the end pinned, the size counts back from it: 90 and a size of 20 begin at 70.
  if (end) return {*end - length, length};
  return {begin.value_or(oldBegin), length};
}

}  // namespace

// Needs pins and a parent element, which followPins ensures. It calculates from the top, whatever
// the parent's origin is.
QRectF Element::pinnedFrame() const {
  const Element* parent = parentElement();
  const double height = parent->m_frame.height();
  const auto fromTop = [&](const QRectF& frame) {
    // Turning over twice gives the frame back, so this serves for both directions.
    return parent->m_origin == Origin::bottomLeft ? turnedOver(frame, height) : frame;
  };
  const auto position = [&](const std::optional<Edge>& edge, double parentEdge) -> std::optional<double> {
    if (!edge) return std::nullopt;
    const Element* sibling = edge->sibling.get();
    // Without a sibling, the distance counts from the parent's edge.
    if (!sibling) return parentEdge + edge->distance;
    const QRectF frame = fromTop(sibling->m_frame);
    switch (edge->side) {
      case Edge::Side::left: return frame.left() + edge->distance;
      case Edge::Side::top: return frame.top() + edge->distance;
      case Edge::Side::right: return frame.right() + edge->distance;
      case Edge::Side::bottom: return frame.bottom() + edge->distance;
      case Edge::Side::same: break;
    }
    return parentEdge + edge->distance;
  };
  // A direction that is not pinned keeps its old position and size.
  const QRectF old = fromTop(m_frame);
  // Distances carry their sign: left 10 and right -10 in a parent 100 wide give x = 10 and a width
  // of 80.
  const auto [x, w] = spanOf(position(m_pins->left, 0), position(m_pins->right, parent->m_frame.width()), m_pins->width,
                             old.x(), old.width());
  const auto [y, h] =
      spanOf(position(m_pins->top, 0), position(m_pins->bottom, height), m_pins->height, old.y(), old.height());
  return fromTop(QRectF(x, y, w, h));
}

// --- parents and children ---

void Element::addSubview(Element* child) {
  if (!child || child == this) return;
  child->moveInto(m_widget);
  // Pins that were set before there was a parent take effect now.
  if (child->m_pins) {
    m_hasPinnedChildren = true;
    followPins();
  }
}

void Element::moveInto(QWidget& parent) {
  if (m_widget.isWindow() || m_widget.parentWidget() != &parent) m_widget.setParent(&parent);
  // What is added last lies on top, also when it was a child already.
  m_widget.raise();
  place();
  // A change of parent leaves the widget hidden, so it has to be shown, unless hide() was called.
  if (!isHiddenOnPurpose(m_widget)) m_widget.show();
}

// The widget is not deleted, and no parent will delete it any more.
void Element::removeFromSuperview() { m_widget.setParent(nullptr); }

Element* Element::superview() const {
  // Plain widgets in between are skipped, but the search ends at the window.
  for (QWidget* widget = &m_widget; !widget->isWindow() && widget->parentWidget();) {
    widget = widget->parentWidget();
    if (Element* element = elementOf(widget)) return element;
  }
  return nullptr;
}

std::vector<Element*> Element::subviews() const {
  std::vector<Element*> result;
  // Direct children only. The result is a copy, so callers can go through it while children are
  // raised.
  for (QObject* child : m_widget.children())
    if (Element* element = elementOf(child); element && !element->m_widget.isWindow()) result.push_back(element);
  return result;
}

static Element* findTag(QWidget* widget, int tag) {
  // The widget itself comes first, then its children in depth. If a tag occurs twice, the first
  // one found wins.
  if (Element* element = elementOf(widget); element && element->tag() == tag) return element;
  for (QObject* child : widget->children())
    if (child->isWidgetType())
      if (Element* found = findTag(static_cast<QWidget*>(child), tag)) return found;
  return nullptr;
}

Element* Element::viewWithTag(int tag) { return findTag(&m_widget, tag); }

// --- on screen or not ---

void Element::setAlpha(double alpha) {
  alpha = std::clamp(alpha, 0.0, 1.0);
  if (alpha == m_alpha) return;
  const bool wasOpaque = m_alpha > 0;
  m_alpha = alpha;
  // Only values in between need an effect, which the widget owns. At 0 it is hidden instead, and
  // at 1 it paints directly again.
  if (alpha > 0 && alpha < 1) {
    auto* effect = new QGraphicsOpacityEffect(&m_widget);
    effect->setOpacity(alpha);
    m_widget.setGraphicsEffect(effect);
  } else if (m_widget.graphicsEffect()) {
    m_widget.setGraphicsEffect(nullptr);
  }
  // Going from 0.5 to 0.8 ends here; only a step to or from 0 changes the visibility.
  if (wasOpaque == (alpha > 0)) return;
  // Lets the calls below pass through takesVisibility.
  m_applyingAlpha = true;
  if (wasOpaque) {
    // Must be read before setVisible(false), after which the widget counts as hidden on purpose.
    m_shownWhenOpaque = !isHiddenOnPurpose(m_widget);
    m_widget.setVisible(false);
  } else if (m_shownWhenOpaque) {
    // Without a parent, showing it would open a window of its own. Clearing the attribute lets
    // moveInto show it later.
    if (m_widget.parentWidget())
      m_widget.setVisible(true);
    else
      m_widget.setAttribute(Qt::WA_WState_ExplicitShowHide, false);  // shown when it gets a parent
  }
  m_applyingAlpha = false;
}

// Whether show() and hide() reach the widget; while alpha is 0 they are kept for later.
bool Element::takesVisibility(bool visible) {
  if (m_alpha > 0 || m_applyingAlpha) return true;
  const bool changed = m_shownWhenOpaque != visible;
  m_shownWhenOpaque = visible;
  // The widget itself stays hidden, so no event of Qt reports this change.
  if (changed) tellScreen();
  return false;
}

bool Element::isOnScreen() const {
  for (QWidget* widget = &m_widget; widget; widget = widget->parentWidget()) {
    if (widget->isWindow()) return widget->isVisible();
    const Element* element = elementOf(widget);
    // At an alpha of 0 the remembered wish counts, since the widget is hidden in any case.
    // isHidden() asks about this one widget, while isVisible() would also be false below a
    // transparent parent.
    if (element && element->m_alpha == 0 ? !element->m_shownWhenOpaque : widget->isHidden()) return false;
  }
  return false;
}

// Qt notifies only visible children. Those below an alpha of 0 are notified from here, with `all` set.
void Element::tellScreen(bool all) {
  m_screenChanged();
  // Other children get their own events from Qt and would be told twice.
  for (Element* child : subviews())
    if (all || m_alpha == 0 || child->m_alpha == 0) child->tellScreen(true);
}

void Element::beforeEvent(const QEvent& event) {
  switch (event.type()) {
    case QEvent::Move:
    case QEvent::Resize: return followWidget();
    case QEvent::Show:
    case QEvent::Hide:
      // Spontaneous events come from the window system, as when a window is minimised, and are not
      // passed on.
      if (!event.spontaneous()) tellScreen();
      return;
    case QEvent::ShowToParent:
    case QEvent::HideToParent: return tellScreen(true);  // no other event comes below an alpha of 0
    default: return;
  }
}

QPointF Element::locationOf(const QSinglePointEvent* event) const {
  // Goes by the global position, so the event may have been sent to another widget.
  const QPointF location = m_widget.mapFromGlobal(event->globalPosition());
  // In a view 100 high, 30 from the top is 70 from below.
  return m_origin == Origin::bottomLeft ? QPointF(location.x(), m_frame.height() - location.y()) : location;
}
