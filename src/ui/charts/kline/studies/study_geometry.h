// Where a line study lies in the price pane. The painter and the picker both work from this one shape.
//
// An anchor is a price at the bar of a date, and that bar has an x outside the window too. So a study keeps its slope
// when its anchors scroll away, and is simply cut at the edges of the pane.
#pragma once

#include <QLineF>
#include <QRectF>
#include <optional>
#include <vector>

#include "ui/charts/records/line_study.h"

struct KlinePeriod;
struct KlineState;

// The numbers are used by the palette and in the files.
enum class StudyKind {
  segment = 1,
  straightLine,
  arrow,
  ray,
  levelLine,
  levelRay,
  levelSpan,
  uprightLine,
  priceRay,
  parallels = 11,
  rectangle,
  timeLines,  // at Fibonacci distances
  goldenSection,
};

// Values of `StudyAnchor::state`.
enum AnchorState { kAnchorPressed, kAnchorReleased, kAnchorMoving, kAnchorClosing };

inline StudyKind kindOf(const VyrDrawTool_Data& study) { return StudyKind(study.ndrawtype); }
// How many anchors a kind is drawn from; 0 for a number that is no kind.
size_t anchorCount(StudyKind kind);
bool isDrawable(const VyrDrawTool_Data& study);
bool isInPeriod(const VyrDrawTool_Data& study, const KlinePeriod& period);
// Whether it can't be drawn before bars have come that are older than the held ones.
bool needsOlderBars(const VyrDrawTool_Data& study, const KlineState& state);

struct StudyPiece {
  enum class Role {
    sloped,  // may have any direction
    tip,     // of an arrow: sloped, and never dashed
    ruled,   // level or upright by its kind
    base,    // ruled, and never dashed
    guide,   // only helps to place the study
  };
  QLineF line{};
  Role role = Role::sloped;
};

struct StudyText {
  QString text{};
  QPointF foot{};  // it begins here, above its line
};

struct StudyShape {
  std::vector<StudyPiece> pieces{};  // inside the pane
  std::vector<StudyText> texts{};
  std::optional<QRectF> area{};  // what a rectangle encloses
  bool isProvisional = false;    // an anchor still follows the pointer
};

// Empty for a study that isn't drawable, and for a chart that shows no studies.
StudyShape studyShape(const VyrDrawTool_Data& study, const KlineState& state);
// Studies need the stock page, and bars that aren't mere dots.
bool showsStudies(const KlineState& state);
// The anchor that a point of the chart stands for: the nearest bar of the window, and a price inside the pane.
StudyAnchor anchorAt(const QPointF& point, AnchorState placed, const KlineState& state);
