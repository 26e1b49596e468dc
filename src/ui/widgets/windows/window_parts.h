// What windows and dialogs get in place of the desktop's frame: an outline by which they are resized, and buttons.
#pragma once

#include <array>

class Element;
class QWidget;

constexpr int kWindowEdge = 4;  // as wide as the handles

using WindowEdges = std::array<QWidget*, 8>;

// They are children of the window.
WindowEdges addWindowEdges(QWidget& window);
// For every new size and content. A window that fills the screen has none.
void placeWindowEdges(const WindowEdges& edges, bool resizes);

// Close, minimise and zoom, at the left end of a title bar.
void placeWindowButtons(const std::array<Element*, 3>& buttons, double barHeight);
