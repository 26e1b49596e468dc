// One of several segments with an image each, chosen by dragging a knob over it. A click beside the knob changes
// nothing. For plug-ins and editions; nothing here uses it.
#pragma once

#include <QVariantAnimation>
#include <vector>

#include "platform/view.h"

class DravikSelectOneSegmentedControl : public View {
 public:
  struct Segment {
    QPixmap image{};
    bool isEnabled = true;
  };
  explicit DravikSelectOneSegmentedControl(std::vector<Segment> segments, const QRectF& frame = {});

  double roundedCornerRadius = 3;
  double animationDuration = 0.25;  // seconds; the slide doesn't hold the program up

  int selectedSegment() const { return m_selected; }  // -1: none
  void setSelectedSegment(int segment, bool animated = true);
  double knobXPosition() const { return m_knobX; }
  // Nothing happens beyond the first and the last segment.
  void setKnobXPosition(double x, bool animated = false);

  double xPositionForSegment(int segment) const { return segment == 0 ? 0 : segmentWidth() * segment + 0.5; }
  int segmentForXPosition(double x) const { return segmentWidth() > 0 ? int(x / segmentWidth() + 0.5) : 0; }

  void setFrame(const QRectF& frame) override;

 protected:
  void draw(Canvas& canvas) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  int count() const { return int(m_segments.size()); }
  double segmentWidth() const { return bounds().width() / std::max(count(), 1); }
  void drawImageForSegment(QPainter& painter, int segment, const QRectF& frame, bool inKnob) const;

  const std::vector<Segment> m_segments;
  int m_selected = 0;
  double m_knobX = 0;
  std::optional<double> m_dragX;  // where the pointer was last, while it holds the knob
  QVariantAnimation m_slide;
};
