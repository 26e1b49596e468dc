// What a double click on a pane does, in both charts.
#pragma once

#include <QRectF>
#include <optional>
#include <span>
#include <utility>

#include "ui/charts/indicators/pane_formula.h"

// The pane at a point; one that doesn't show is empty.
inline std::optional<int> paneAt(std::span<const QRectF> panes, const QPointF& point) {
  for (int pane = 0; pane < std::ssize(panes); ++pane)
    if (panes[std::size_t(pane)].contains(point)) return pane;
  return std::nullopt;
}

// The clicked pane is maximised or restored. The price pane stays in sight above a maximised lower pane, and is
// maximised in its place when it is clicked.
inline std::optional<int> maximisedAfterClick(std::optional<int> maximised, int clicked) {
  const bool restores = clicked == kPricePane ? maximised == kPricePane : maximised.has_value();
  return restores ? std::nullopt : std::optional(clicked);
}

// A click in a lower pane chooses its next formula at once. When that click turns out to be the first half of a double
// click that maximises or restores the pane, the choice is taken back.
class FormulaClick {
 public:
  // False when the pane keeps its formula.
  bool chooseNext(PaneFormulas& formulas, int pane) {
    const QString before = formulas.name(pane);
    if (!formulas.OnSwitchNextCyzb(pane)) return false;
    m_pane = pane;
    m_before = before;
    return true;
  }
  void takeBack(PaneFormulas& formulas) {
    if (const std::optional<int> pane = std::exchange(m_pane, std::nullopt)) formulas.OnChangeZb(m_before, *pane);
  }
  // Another click begins: the last choice can no longer be undone.
  void keep() { m_pane.reset(); }

 private:
  std::optional<int> m_pane;
  QString m_before;
};
