/*
 * Gathers the sticks of one pixel column into a span and paints the spans, grouped by colour, on
 * destruction, so the canvas must outlive this object.
 */
#include "platform/column_spans.h"

#include <algorithm>

#include "platform/canvas.h"

ColumnSpans::ColumnSpans(Canvas& canvas) : m_canvas(canvas), m_pixel(canvas.pixel()) {}

ColumnSpans::~ColumnSpans() {
  endColumn();
  for (const auto& [color, spans] : m_spans) m_canvas.fillRects(spans, color);
}

void ColumnSpans::beginColumn(double x) {
  endColumn();
  // With pixels of 0.5, x = 10.7 belongs to the column from 10.5 to 11.
  m_left = std::floor(x / m_pixel) * m_pixel;
  m_right = m_left + m_pixel;
  m_top = HUGE_VAL;
  m_bottom = -HUGE_VAL;
  // No longer negative, so even a line without length sets the colour.
  m_longest = 0;
}

void ColumnSpans::endColumn() {
  if (m_longest < 0) return;
  auto same = std::ranges::find(m_spans, m_color, [](const auto& spans) { return spans.first; });
  // Inserting may move the vector's contents, so the iterator is taken anew.
  if (same == m_spans.end()) same = m_spans.insert(same, {m_color, {}});
  same->second.emplace_back(m_left, m_top, m_pixel, m_bottom - m_top);
}
