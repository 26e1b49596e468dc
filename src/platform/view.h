// The element that paints itself, in two steps: `prepare` computes, fills labels and places children,
// `draw` only paints.
//
//   class TrendChart : public View {
//     void prepare() override { m_caption->setText(captionText()); }
//     void draw(Canvas& canvas) override { canvas.line(0, 20, bounds().width(), 20); }
//   };
#pragma once

#include <QColor>
#include <QPixmap>

#include "platform/canvas.h"
#include "platform/element.h"

class QPaintEvent;

class View : public Placed<QWidget> {
 public:
  explicit View(const QRectF& frame = {}, Origin origin = Origin::topLeft);

  void setBackground(const QColor& color);  // an invalid colour is none
  void setBorder(const QColor& color, double width);
  void setCornerRadius(double radius);

  // The content has changed: `prepare` and `draw` come once, after the current event, however often this is called.
  void redraw();

  // Keeps what `draw` painted until the next `redraw` or change of size, so that what moves above a chart or
  // within it doesn't repaint it.
  void keepPicture(bool keep);

 protected:
  // May change anything. Always comes before `draw`; a `redraw` of the view itself is answered by the `draw` that
  // follows.
  virtual void prepare() {}
  // Changes nothing: it may come at any time, and `redraw` from here would never end.
  virtual void draw(Canvas&) {}

  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  void prepareOnce();
  void schedule();
  void paintContent(QPainter& painter);

  QColor m_background;
  QColor m_borderColor;
  double m_borderWidth = 0;
  double m_cornerRadius = 0;
  bool m_isStale = true;
  bool m_isScheduled = false;
  bool m_isPreparing = false;
  bool m_keepsPicture = false;
  QPixmap m_picture;
};
