// Finds room for icons above or below their points, clear of each other and of the lines of a pane.
#pragma once

#include <QRectF>
#include <vector>

// Rectangles up to 4 points apart count as crossing.
bool IsRectCross(const QRectF& one, const QRectF& other);

class LabelPlacer {
 public:
  // `lines` are the points of all lines to keep clear of, from left to right.
  LabelPlacer(const QRectF& pane, std::vector<QPointF> lines) : m_pane(pane), m_lines(std::move(lines)) {}

  // The nearest free place on the wanted side, else on the other. In a crowded pane it may cover earlier icons, and as
  // a last resort the lines. Always inside the pane.
  QRectF place(const QPointF& point, const QSizeF& size, bool wantsBelow);
  // With its left edge at the point, else with its right edge; null where it would cover anything.
  QRectF placeBeside(const QPointF& point, const QSizeF& size, bool wantsBelow);

 private:
  bool slideToFreePlace(QRectF& icon, double y, bool downwards, bool avoidsIcons) const;

  QRectF m_pane;
  std::vector<QPointF> m_lines;
  std::vector<QRectF> m_placed;
};

// The icon moved into the pane, 2 points off its edges.
QRectF keptInsidePane(QRectF icon, const QRectF& pane);
