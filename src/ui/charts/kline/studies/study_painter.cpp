/*
 * Paints the shape that studyShape computes and adds what the shape leaves open: colour, width,
 * dashes and the final places of the texts. The texts come first, so that the lines run over their
 * backgrounds.
 */
#include "ui/charts/kline/studies/study_painter.h"

#include <algorithm>

#include "platform/canvas.h"
#include "ui/charts/kline/painting/chart_label_set.h"
#include "ui/charts/kline/studies/study_geometry.h"
#include "ui/theme/scheme_colours.h"

namespace {

constexpr int kDashedStudy = 2;
constexpr double kStudyDash = 3, kThinnestStudy = 0.5, kThickestStudy = 10;

// The texts stay inside the pane, and one that would cover an earlier one is left out.
ChartLabels studyLabels(const StudyShape& shape, const QColor& colour, const KlineState& state,
                        const ChartColours& colours) {
  constexpr double gap = 2;
  const QRectF& pane = state.scale.pane;
  ChartLabels labels;
  for (const auto& [text, foot] : shape.texts) {
    QRectF frame(0, 0, labelWidth(text), labelHeight());
    // With the pane ending at 500, a text 60 wide whose foot is at 470 moves left to 440.
    frame.moveBottomLeft({std::min(foot.x(), pane.right() - frame.width()), foot.y() - gap});
    // Near the top of the pane the text goes below its line instead.
    if (frame.top() < pane.top()) frame.moveTop(foot.y() + gap);
    // One point is trimmed at top and bottom, so labels that barely touch vertically both stay.
    const auto isCovered = [&](const ChartLabel& label) { return label.frame.adjusted(0, 1, 1, -1).intersects(frame); };
    if (std::ranges::none_of(labels, isCovered))
      labels.push_back({.text = text, .frame = frame, .colour = colour, .background = veilOf(colours)});
  }
  return labels;
}

}  // namespace

void paintStudy(Canvas& canvas, const VyrDrawTool_Data& study, bool isSelected, const KlineState& state,
                const ChartColours& colours) {
  const StudyShape shape = studyShape(study, state);
  const QColor colour = shape.isProvisional ? GetSysYellowColor() : isSelected ? QColor(Qt::red) : study.linecolor;
  // A stored width of 0 is drawn as 0.5, and one of 50 as 10.
  const double width = std::clamp<double>(study.linewidth, kThinnestStudy, kThickestStudy);
  const bool isDashed = study.nlinetype == kDashedStudy && !shape.isProvisional;
  using Role = StudyPiece::Role;
  paintLabels(canvas, studyLabels(shape, colour, state, colours));
  for (const auto& [line, role] : shape.pieces) {
    const bool hasGaps = isDashed && role != Role::base && role != Role::tip;
    canvas.setStroke(colour, width, hasGaps ? QList{kStudyDash, kStudyDash} : QList<double>());
    canvas.line(line.p1(), line.p2());
  }
}
