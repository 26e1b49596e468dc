/*
 * Places and paints the box of minute details. cursorBoxFrame derives the frame from the price
 * pane, the cursor and the number of details; prepare later splits that height into rows again and
 * stores labels, which draw paints. Both ask detailsWithin how many details fit, so the frame and
 * the rows inside it agree.
 */
#include "ui/charts/intraday/input/cursor_box.h"

#include "ui/shell/core/core_object.h"
#include "ui/theme/colour_set.h"

namespace {

constexpr double kCursorBoxWidth = 80, kCursorBoxMargin = 5, kLeastCursorBoxRow = 12;

// Time, price, average and the change always stay.
int detailsWithin(double height, int details) {
  // A detail takes two rows of at least 12, so a height of 173 holds (173 - 5) / 24 = 7 details.
  // Below five the height no longer counts.
  constexpr int fewest = 5;
  return std::min(details, std::max(int((height - kCursorBoxMargin) / (2 * kLeastCursorBoxRow)), fewest));
}

QColor colourOfTone(MinuteDetail::Tone tone, const ColourInfo& theme) {
  switch (tone) {
    case MinuteDetail::Tone::up: return theme.GGK_Up;
    case MinuteDetail::Tone::down: return theme.GGK_Down;
    case MinuteDetail::Tone::level: return theme.GGK_Level;
    case MinuteDetail::Tone::volume: return theme.GGKPanKou_VolumeColor;
    case MinuteDetail::Tone::plain: break;
  }
  return theme.GGHQ2_NumColor;
}

}  // namespace

QRectF cursorBoxFrame(const TrendGeometry& geometry, double cursorX, int details, double priceTagWidth) {
  constexpr double usualRow = 20;
  const QRectF& pane = geometry.pricePane();
  // Counting at least one detail keeps the division by `rows` from being one by zero.
  const double top = pane.top() + 1, rows = 2 * detailsWithin(pane.bottom() - top, std::max(details, 1));
  // With 199 free and 7 details a row is floor(194 / 14) = 13 high and the box 14 * 13 + 5 = 187;
  // from 187 prepare gets 7 details again.
  const double row =
      std::clamp(std::floor((pane.bottom() - top - kCursorBoxMargin) / rows), kLeastCursorBoxRow, usualRow);
  const double x = cursorX < pane.center().x() ? pane.right() - kCursorBoxWidth
                                               : std::max(pane.left(), geometry.left + priceTagWidth + 2);
  return {x, top, kCursorBoxWidth, rows * row + kCursorBoxMargin};
}

void DataDetailComponent::showDetail(std::vector<MinuteDetail> details) {
  // Equal details, as when the cursor moves within one minute, cause no redraw.
  if (details == m_details) return;
  m_details = std::move(details);
  redraw();
}

void DataDetailComponent::prepare() {
  const ColourInfo& theme = VyrCore::sharedInstance().GetColorInfo();
  m_labels.clear();
  if (m_details.empty()) return;
  const int shown = detailsWithin(height(), int(m_details.size()));
  QRectF row(kCursorBoxMargin, kCursorBoxMargin / 2, width() - 2 * kCursorBoxMargin,
             (height() - kCursorBoxMargin) / (2 * shown));
  const int fontSize = row.height() < 14 ? 11 : 12;
  const auto addRow = [&](const QString& text, const QColor& colour, Qt::AlignmentFlag alignment) {
    m_labels.push_back({.text = text,
                        .frame = row,
                        .colour = colour,
                        .fontSize = fittedFontSize(text, row.width(), fontSize, 8),
                        .alignment = alignment});
    row.translate(0, row.height());
  };
  // `shown` can't exceed the number of details, because detailsWithin returns the smaller of the
  // two; first() needs that.
  for (const MinuteDetail& detail : std::span(m_details).first(std::size_t(shown))) {
    addRow(detail.title, theme.GGHQ4_LabTxtColor, Qt::AlignLeft);
    addRow(detail.value, colourOfTone(detail.tone, theme), Qt::AlignRight);
  }
}

void DataDetailComponent::draw(Canvas& canvas) {
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  canvas.setFill(colours.GetColor("TOPBAR", "BackColor"));
  // The view is marked opaque, so Qt clears nothing beneath it and the fill has to cover the whole
  // rectangle.
  canvas.fillRect(rect());
  canvas.setStroke(colours.GetColor("SCGrid", "GGDivideColor"), 0.5);
  canvas.strokeRect(rect());
  paintLabels(canvas, m_labels);
}
