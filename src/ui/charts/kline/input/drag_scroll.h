// Moves the window of a K-line chart. A drag to the side pans, one down or up zooms out or in; the first few points
// decide which. A quick drag continues with inertia as a "run" (an animation of timed steps); the arrow keys zoom by
// such runs too.
//
// It keeps distances, never indexes of bars: older pages may arrive at any moment.
#pragma once

#include <QPointF>
#include <chrono>
#include <optional>
#include <variant>

#include "platform/base/timers.h"
#include "ui/charts/kline/model/visible_window.h"

class EVyrFxtView;

class DragScroll : public Receiver {
 public:
  using Time = std::chrono::milliseconds;  // of the window system's events

  static constexpr double kSlack = 5;  // points that a click may stray, and that make one step of zooming

  explicit DragScroll(EVyrFxtView& chart) : m_chart(chart) {}

  // A drag begins only inside the price pane of a chart that allows it.
  void begin(const QPointF& point, Time time);
  void moveTo(const QPointF& point);
  void end(const QPointF& point, Time time);

  // To twice or half as many bars.
  void startZoom(ZoomWay way);
  bool isRunning() const { return bool(m_timer); }
  // The next step of the run. Its timer calls this, and so do tests.
  void step();

  // Ends drag and run where they are.
  void stop();

 private:
  enum class Axis { undecided, sideways, upright };
  struct Drag {
    QPointF start{}, last{};  // `last`: the point up to which the drag has been applied
    Time time{};
    Axis axis = Axis::undecided;
    bool wentOn = false;  // its last move was to the right, or down
    int steps = 0;
  };
  struct Glide {
    bool toOlder = false;
    double speed = 0;  // points a step
  };
  struct Zoom {
    ZoomWay way = ZoomWay::out;
    int target = 0, span = 1;
  };

  void pan(Drag& drag, double x);
  void zoom(Drag& drag, double y);
  void startRun(std::variant<Glide, Zoom> run);
  // False after the last step.
  bool advance(Glide& glide);
  bool advance(const Zoom& zoom);
  void finish(bool hasZoomed);
  void report();

  EVyrFxtView& m_chart;
  std::optional<Drag> m_drag;
  std::variant<Glide, Zoom> m_run = Glide{};
  Timer m_timer;
};
