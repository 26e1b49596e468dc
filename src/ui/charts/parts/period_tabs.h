// A strip of tabs in the colours of the charts, for periods and for the modes of the chip panel. One tab is current.
//
//   m_periods = new EFxtSegment({"分时", "五日", "日线"}, &chartColours);
//   m_periods->m_delegate = this;        // hears OnClick(tag, index), also for a click on the current tab
//   m_periods->SetSegWidth(45);
//
// Tabs that don't fit scroll with the wheel, and the current one is brought into view.
#pragma once

#include <QStringList>
#include <vector>

#include "platform/view.h"

class EVyrGetData;

struct CheckViewDelegate {
  // The strip may be changed or destroyed from here.
  virtual void OnClick(int /*tag*/, int /*index*/) {}

 protected:
  ~CheckViewDelegate() = default;
};

// How the current tab is marked.
enum class CheckMode { filled = 0, chip = 1, underlined = 2, tinted = 3 };

// One tab of the strip.
struct EFxtCheckView {
  QString title{};
  QRectF frame{};    // before scrolling
  int fontSize = 0;  // at which the title fits
};

class EFxtSegment : public View {
 public:
  enum class Direction { row, column, columnWithLineBelow };

  // `colours` outlive the strip; without them it is black.
  EFxtSegment(const QStringList& titles, const EVyrGetData* colours, int index = 0, int tag = 1,
              Direction direction = Direction::row);

  // --- tabs ---
  void ResetTitle(const QStringList& titles, int index);  // an index that no tab has chooses the first
  int GetSegNum() const { return int(m_cells.size()); }
  QString GetTitle(int index) const;
  QRectF tabFrame(int index) const;  // as it is seen; empty for an index that no tab has

  // --- the current one; none of these tells the delegate ---
  int ncurindex() const { return m_current; }
  void SelSegment(int index);
  void SelSegment3(int index);  // also when it is current already: scrolls to it
  void clearAllCheckView() { SelSegment3(-1); }

  // --- look ---
  // Of every tab. With 0, as at first, each is as long as its title; they move together when that makes all fit.
  void SetSegWidth(int length);
  void SetFontSize(int size);
  void SetCheckMode(CheckMode mode);
  void SetDropDownFlag(bool shown);               // an arrow after the last tab
  void setBfillresetflag(bool stretches);         // the last tab reaches the end of the strip
  void setBackgroundColors(const QColor& color);  // until the scheme changes
  double GetRightSpace() const;                   // what the arrow takes
  double GetCheckViewTotalWidth() const;
  void setColours(const EVyrGetData* colours);
  void changeScheme();
  void Redraw() { redraw(); }

  void setFrame(const QRectF& frame) override;

  bool bscrollflag = true;  // a tab that becomes current is scrolled into view
  Weak<CheckViewDelegate> m_delegate;

 protected:
  void draw(Canvas& canvas) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;

 private:
  bool isColumn() const { return m_direction != Direction::row; }
  double lengthOf(const EFxtCheckView& cell) const;
  double visibleLength() const;
  int tabAt(const QPointF& point) const;
  void fitPadding();
  void layOut();
  void scrollTo(double offset);
  void setNear(int index);
  void drawTab(Canvas& canvas, int index) const;

  const EVyrGetData* m_colours;
  const int m_nviewtag;
  const Direction m_direction;
  std::vector<EFxtCheckView> m_cells;
  int m_current = -1;
  int m_pressed = -1;
  int m_near = -1;  // the tab under the pointer
  int m_fixedLength = 0;
  double m_padding = 0;  // of a title within its tab
  int m_fontSize = 13;
  CheckMode m_mode = CheckMode::filled;
  bool m_hasArrow = false;
  bool m_stretchesLast = false;
  double m_scrolled = 0;
};
