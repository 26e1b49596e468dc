// Scrolling without giving up room: thin scrollers lie over the right and lower edge of the content, and show while the
// pointer is over the view.
//
//   auto* scroll = new SorvelScrollView("SCGrid");
//   scroll->setDocumentView(table);
//
// The colour class names a section of the colour set with "BackColor" and "ScrollBarColor", or is "clear".
#pragma once

#include <QPointer>
#include <QScrollBar>

#include "platform/view.h"

class QAbstractScrollArea;

// Only a rounded knob.
class SorvelScroller : public QScrollBar {
 public:
  // A scroller `onPanel` has the colour of the lists' background.
  SorvelScroller(Qt::Orientation orientation, const QString& colorClass, bool onPanel = false);

  const QColor& gridcolor() const { return m_color; }
  void changescheme();
  QRectF GetMyScrollerRect() const;  // the knob

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  double along(const QPointF& point) const { return orientation() == Qt::Horizontal ? point.x() : point.y(); }
  double track() const { return along(QPointF(width(), height())); }
  double knobLength() const;

  const QString m_colorClass;
  const bool m_isOnPanel;
  QColor m_color;
  double m_grip = 0;  // where the knob is held
};

class SorvelScrollView : public View {
 public:
  enum class Scrollers { both, vertical, horizontal, none };
  explicit SorvelScrollView(const QString& colorClass, Scrollers scrollers = Scrollers::both);

  // The content belongs to the view from now on. A table or another widget that scrolls by itself fills the view, and
  // the vertical scroller begins below a table's header. Any other widget keeps the size that its owner gives it.
  void setDocumentView(QWidget* content);
  QWidget* documentView() const { return m_content; }
  QRectF documentVisibleRect() const;
  void scrollTo(const QPointF& offset);

  SorvelScroller* horizontalScroller() const { return m_horizontal; }  // nullptr without one
  SorvelScroller* verticalScroller() const { return m_vertical; }
  int headerOffset() const;
  void AutohidesSc(bool hides);
  void changescheme();

  // Remembers how far the content is scrolled sideways.
  void UpdateOffset() { m_left = documentVisibleRect().x(); }
  double GetHscLeft() const { return m_left; }

  void setFrame(const QRectF& frame) override;

 protected:
  void enterEvent(QEnterEvent*) override { AutohidesSc(false); }
  void leaveEvent(QEvent*) override { AutohidesSc(true); }

 private:
  SorvelScroller* addScroller(Qt::Orientation orientation);
  void follow(SorvelScroller* scroller, QScrollBar* bar);
  void tile();

  const QString m_colorClass;
  SorvelScroller* m_horizontal = nullptr;
  SorvelScroller* m_vertical = nullptr;
  QPointer<QAbstractScrollArea> m_area;
  QPointer<QWidget> m_content;
  bool m_hidesScrollers = true;
  double m_left = 0;
};
