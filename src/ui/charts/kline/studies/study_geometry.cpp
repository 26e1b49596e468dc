/*
 * Turns a stored study into lines, texts and an area in the coordinates of the pane. studyShape
 * lets only drawable studies through, on charts that show them; StudyShaper then places the
 * anchors with placeAnchor, chooses the pieces by kind and has partInside cut them to the pane.
 * anchorAt goes the other way and makes an anchor from a pointer position. The series must hold at
 * least one bar, which showsStudies checks for the shaper and for needsOlderBars.
 */
#include "ui/charts/kline/studies/study_geometry.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "ui/charts/kline/chart_state.h"
#include "ui/widgets/number_texts.h"

namespace {

using PieceRole = StudyPiece::Role;

constexpr double kEndless = std::numeric_limits<double>::infinity();
constexpr double kArrowLeg = 10, kArrowDegrees = 40.56;
constexpr std::pair<float, const char*> kGoldenLevels[] = {
    {0.236f, "23.6"},  {0.382f, "38.2"},  {0.5f, "50"},  {0.618f, "61.8"},  {0.809f, "80.9"},
    {1.382f, "138.2"}, {1.618f, "161.8"}, {2.0f, "200"}, {2.382f, "238.2"}, {2.618f, "261.8"}};

// These kinds need the exact bars of their anchors; for the others it is enough to know on which side they lie.
bool countsBars(StudyKind kind) {
  using enum StudyKind;
  return std::ranges::count(std::array{segment, straightLine, arrow, ray, uprightLine, parallels, timeLines}, kind) > 0;
}

struct PlacedAnchor {
  QPointF point{};
  int bar = 0;           // -1 before the held bars, their count after them
  bool isOnBar = false;  // false: `bar` is only the next bar after the anchor
};

// The bar is looked up by date and time, then corrected to -1 or the count when the anchor lies
// outside the held bars. For isOnBar a minute chart needs the same date and time, a day chart the
// same date, and for longer units the found bar is enough.
PlacedAnchor placeAnchor(const StudyAnchor& anchor, const KlineState& state) {
  const BarSeries& series = state.series;
  const BarPeriod unit = state.period.unit;
  PlacedAnchor placed{.bar = series.indexOf({anchor.date, anchor.time})};
  const Analyse_Unit& bar = series[placed.bar];
  if (anchor.date < series[0].date && !(series.isComplete() && isCalendarPeriod(unit)))
    placed.bar = -1;
  else if (anchor.date > bar.date)
    placed.bar = series.size();
  else if (IsMinutePeriod(unit))
    placed.isOnBar = bar.date == anchor.date && bar.time == anchor.time;
  else  // a bar of several days has the date of its last one, which changes while it runs
    placed.isOnBar = bar.date == anchor.date || unit != BarPeriod::day;
  // An anchor before the held bars is put at least one point left of the pane, so that its study
  // can't seem to begin inside: with the pane's left edge at 50, x is at most 49.
  const double x =
      placed.bar < 0 ? std::min(state.axis.centreOf(-1), state.scale.pane.left() - 1) : state.axis.centreOf(placed.bar);
  placed.point = {x, state.scale.yOf(anchor.price)};
  return placed;
}

// What lies inside `box` of the points `line.pointAt(t)` with t between `from` and `to`.
std::optional<QLineF> partInside(const QRectF& box, const QLineF& line, double from, double to) {
  // Narrows the range of t to where one coordinate lies inside the box. A line from x 0 to 10 in a
  // box from 2 to 6 gives t from 0.2 to 0.6. Without change there is nothing to divide by, and the
  // coordinate is inside for every t or for none.
  const auto narrow = [&](double start, double change, double least, double most) {
    if (change == 0) return start >= least && start <= most;
    const double first = (least - start) / change, second = (most - start) / change;
    from = std::max(from, std::min(first, second));
    to = std::min(to, std::max(first, second));
    return from <= to;
  };
  if (!std::isfinite(line.length()) || !narrow(line.x1(), line.dx(), box.left(), box.right()) ||
      !narrow(line.y1(), line.dy(), box.top(), box.bottom()))
    return std::nullopt;
  // Infinite bounds have become finite by now only if the line has a length, so callers that pass
  // kEndless must replace a null line by some direction first, as addRay and addStraight do.
  return QLineF(line.pointAt(from), line.pointAt(to));
}

class StudyShaper {
 public:
  StudyShaper(const VyrDrawTool_Data& study, const KlineState& state)
      : m_study(study), m_state(state), m_pane(state.scale.pane) {
    // Only real anchors are placed, not a placing marker; parallels may still lack their third.
    for (size_t index = 0; index < anchorCount(kindOf(study)); ++index)
      if (index < study.pointsarr.size()) m_anchors.push_back(placeAnchor(study.pointsarr[index], state));
    m_shape.isProvisional = std::ranges::count(study.pointsarr, int(kAnchorMoving), &StudyAnchor::state) > 0;
  }

  StudyShape shape() && {
    // A kind with one anchor gets it twice, so the line below is then a mere point whose
    // coordinates the cases use.
    const PlacedAnchor &first = m_anchors[0], &second = m_anchors[std::min<size_t>(1, m_anchors.size() - 1)];
    if (countsBars(kindOf(m_study)) && !(first.isOnBar && second.isOnBar)) return {};
    const QLineF line(first.point, second.point);
    switch (kindOf(m_study)) {
      case StudyKind::segment: add(line, PieceRole::sloped); break;
      case StudyKind::straightLine: addStraight(line, line.p2()); break;
      case StudyKind::arrow: addArrow(line); break;
      case StudyKind::ray: addRay(line); break;
      case StudyKind::levelLine: addLevel(line.y1(), m_pane.left(), m_pane.right()); break;
      case StudyKind::levelRay: addLevelRay(line.p1(), runsForward(first, second)); break;
      case StudyKind::levelSpan: addSpan(line); break;
      case StudyKind::uprightLine: addUpright(line.x1(), PieceRole::ruled); break;
      case StudyKind::priceRay: addPriceRay(line.p1()); break;
      case StudyKind::parallels: addParallels(line); break;
      case StudyKind::rectangle: addRectangle(QRectF(line.p1(), line.p2()).normalized()); break;
      case StudyKind::timeLines: addTimeLines(first); break;
      case StudyKind::goldenSection: addGoldenSection(); break;
    }
    if (m_shape.isProvisional) m_shape.texts.clear();
    return std::move(m_shape);
  }

 private:
  // Falls back on dates when an anchor is off the bars, because two different dates before the
  // held bars both have bar -1. Two anchors on one bar give false, and the ray runs to the left.
  bool runsForward(const PlacedAnchor& first, const PlacedAnchor& second) const {
    if (first.isOnBar && second.isOnBar) return second.bar > first.bar;
    const StudyAnchor &from = m_study.pointsarr[0], &to = m_study.pointsarr[1];
    return std::pair(to.date, to.time) > std::pair(from.date, from.time);
  }

  bool add(const QLineF& line, PieceRole role, double from = 0, double to = 1) {
    const std::optional<QLineF> part = partInside(m_pane, line, from, to);
    if (part) m_shape.pieces.push_back({*part, role});
    return part.has_value();
  }
  bool addLevel(double y, double x1, double x2, PieceRole role = PieceRole::ruled) { return add({x1, y, x2, y}, role); }
  bool addUpright(double x, PieceRole role) { return add({x, m_pane.top(), x, m_pane.bottom()}, role); }
  void addGuide(double x) {
    if (m_shape.isProvisional) addUpright(x, PieceRole::guide);
  }

  // Two anchors on one bar give a level line.
  void addStraight(const QLineF& along, const QPointF& through) {
    const QPointF direction = along.dx() == 0 ? QPointF(1, 0) : along.p2() - along.p1();
    add({through, through + direction}, PieceRole::sloped, -kEndless, kEndless);
  }

  void addParallels(const QLineF& line) {
    addStraight(line, line.p2());
    if (m_anchors.size() > 2 && m_anchors[2].isOnBar) addStraight(line, m_anchors[2].point);
  }

  void addArrow(const QLineF& line) {
    add(line, PieceRole::sloped);
    if (line.isNull() || !m_pane.contains(line.p2())) return;
    // The legs point back from the tip: for an arrow to the right, at angle 0, they run at 220.56
    // and 139.44 degrees.
    for (const double turn : {kArrowDegrees, -kArrowDegrees})
      add(QLineF::fromPolar(kArrowLeg, line.angle() + 180 + turn).translated(line.p2()), PieceRole::tip);
  }

  void addRay(const QLineF& line) {
    add(line.isNull() ? QLineF(line.p1(), line.p1() - QPointF(0, 1)) : line, PieceRole::sloped, 0, kEndless);
  }

  void addLevelRay(const QPointF& start, bool forward) {
    if (add({start, start + QPointF(forward ? 1 : -1, 0)}, PieceRole::ruled, 0, kEndless)) addGuide(start.x());
  }

  void addPriceRay(const QPointF& start) {
    if (add({start, start + QPointF(1, 0)}, PieceRole::ruled, 0, kEndless))
      m_shape.texts.push_back({priceText(m_study.pointsarr[0].price, m_state.decimals()),
                               {std::max(start.x(), m_pane.left() + 2), start.y()}});
  }

  // At the price of the earlier anchor.
  void addSpan(const QLineF& line) {
    // With anchors at x 80 and 30, dx is -50 and the second anchor is the earlier one, so its y is
    // taken.
    if (!addLevel(line.dx() < 0 ? line.y2() : line.y1(), line.x1(), line.x2())) return;
    addGuide(line.x1());
    addGuide(line.x2());
  }

  void addRectangle(const QRectF& rect) {
    addLevel(rect.top(), rect.left(), rect.right());
    // A flat rectangle stays a single level line and gets no area to click in.
    if (rect.height() < 0.0001) return;
    addLevel(rect.bottom(), rect.left(), rect.right());
    add({rect.topLeft(), rect.bottomLeft()}, PieceRole::ruled);
    if (rect.width() > 0) add({rect.topRight(), rect.bottomRight()}, PieceRole::ruled);
    // A rectangle that surrounds the whole pane can't be seen, and must not take the clicks.
    if (!m_shape.pieces.empty() && rect.intersects(m_pane)) m_shape.area = rect & m_pane;
  }

  // The anchor's bar counts as 1; the others are bar 2, 3, 5, 8 …
  void addTimeLines(const PlacedAnchor& anchor) {
    // The pair steps through 1 and 2, 2 and 3, 3 and 5. With the anchor on bar 10 the lines stand
    // on bars 10, 11, 12, 14 and 17.
    for (int number = 1, next = 2; anchor.bar + number <= m_state.axis.bars.end();
         number = std::exchange(next, number + next)) {
      const double x = m_state.axis.centreOf(anchor.bar + number - 1);
      if (addUpright(x, PieceRole::ruled))
        m_shape.texts.push_back({QString::number(number), {x + 1, m_state.scale.within(anchor.point.y())}});
    }
  }

  void addGoldenSection() {
    const double base = m_study.pointsarr[0].price, whole = m_study.pointsarr[1].price;
    addNamedLevel("Base", base, PieceRole::base);
    addNamedLevel("100%", whole, PieceRole::base);
    // Levels are measured from the first anchor towards the second, and beyond it for ratios above
    // 1: with prices 10 and 20, 50% is at 15 and 200% at 30. A second price below the first turns
    // them downwards.
    for (const auto& [ratio, name] : kGoldenLevels)
      addNamedLevel(QLatin1String(name) + '%', base + ratio * (whole - base), PieceRole::ruled);
  }

  void addNamedLevel(const QString& name, double price, PieceRole role) {
    // The levels are computed as double and can leave the range of float, where the conversion
    // below would be undefined.
    if (std::abs(price) > std::numeric_limits<float>::max()) return;
    const double y = m_state.scale.yOf(float(price));
    if (addLevel(y, m_pane.left(), m_pane.right(), role))
      m_shape.texts.push_back({name + ' ' + priceText(price, m_state.decimals()), {m_pane.left() + 2, y}});
  }

  const VyrDrawTool_Data& m_study;
  const KlineState& m_state;
  const QRectF m_pane;
  std::vector<PlacedAnchor> m_anchors;
  StudyShape m_shape;
};

}  // namespace

size_t anchorCount(StudyKind kind) {
  using enum StudyKind;
  switch (kind) {
    case levelLine:
    case uprightLine:
    case priceRay:
    case timeLines: return 1;
    case segment:
    case straightLine:
    case arrow:
    case ray:
    case levelRay:
    case levelSpan:
    case rectangle:
    case goldenSection: return 2;
    case parallels: return 3;
  }
  return 0;
}

// Parallels show their first line while they wait for the third anchor.
bool isDrawable(const VyrDrawTool_Data& study) {
  const size_t needed = std::min<size_t>(anchorCount(kindOf(study)), 2);
  return needed > 0 && study.pointsarr.size() >= needed;
}

bool isInPeriod(const VyrDrawTool_Data& study, const KlinePeriod& period) {
  // A stored multiple of 0 fits every multiple of the unit; a stored 5 doesn't fit a chart with
  // 15.
  return study.nperiodIndex == int(period.unit) && (study.nmulnum == 0 || study.nmulnum == period.multiple);
}

bool needsOlderBars(const VyrDrawTool_Data& study, const KlineState& state) {
  if (!showsStudies(state) || !isInPeriod(study, state.period) || !countsBars(kindOf(study))) return false;
  return std::ranges::any_of(study.pointsarr, [&](const StudyAnchor& anchor) {
    // The held bars may begin in the middle of a day: an anchor at 9:35 is still missing when the
    // first bar is of 10:30, though the dates are equal.
    const bool mayLieBefore = anchor.date == state.series[0].date && !placeAnchor(anchor, state).isOnBar;
    return anchor.date > 0 && (anchor.date < state.series[0].date || mayLieBefore);
  });
}

bool showsStudies(const KlineState& state) {
  return state.mode.onStockPage && !state.series.empty() && !state.isDotLine();
}

StudyShape studyShape(const VyrDrawTool_Data& study, const KlineState& state) {
  return showsStudies(state) && isDrawable(study) ? StudyShaper(study, state).shape() : StudyShape();
}

StudyAnchor anchorAt(const QPointF& point, AnchorState placed, const KlineState& state) {
  const VisibleWindow& window = state.window;
  const int slot = slotAt(point.x() - state.layout.prices().x(), state.pitch);
  // A point to the right of the last bar takes that bar: with first 100 and count 50, slot 60
  // becomes 49 and gives bar 149.
  const Analyse_Unit& bar = state.series[window.first + std::min(slot, window.count - 1)];
  return {.price = float(state.scale.priceAt(point.y())), .date = bar.date, .time = bar.time, .state = placed};
}
