// The visible widgets, for tests that ask often: children of hidden pages are skipped.
#pragma once

#include <QApplication>
#include <QWidget>
#include <vector>

// Adds the widget and its visible children, but no other windows.
inline void addVisibleParts(QWidget* widget, std::vector<QWidget*>& found) {
  found.push_back(widget);
  for (QObject* object : widget->children()) {
    auto* child = object->isWidgetType() ? static_cast<QWidget*>(object) : nullptr;
    if (child && child->isVisible() && !child->isWindow() && child->geometry().intersects(widget->rect()))
      addVisibleParts(child, found);
  }
}

// The visible widgets of a class in one window, or in all windows.
template <class Widget = QWidget>
std::vector<Widget*> visibleParts(QWidget* window = nullptr) {
  std::vector<QWidget*> all;
  for (QWidget* top : window ? QWidgetList{window} : QApplication::topLevelWidgets())
    if (top->isVisible()) addVisibleParts(top, all);
  std::vector<Widget*> found;
  for (QWidget* widget : all)
    if (auto* fitting = dynamic_cast<Widget*>(widget)) found.push_back(fitting);
  return found;
}

// Those of one window that don't lie under others.
template <class Widget>
std::vector<Widget*> partsInSight(QWidget* window) {
  std::vector<Widget*> found = visibleParts<Widget>(window);
  std::erase_if(found, [window](const Widget* part) {
    QRect area = window->rect();  // without what its parents cut off
    for (const QWidget* each = part; each != window; each = each->parentWidget())
      area &= QRect(each->mapTo(window, QPoint()), each->size());
    const QWidget* top = window->childAt(area.center());
    return area.isEmpty() || (top != part && !part->isAncestorOf(top));
  });
  return found;
}
