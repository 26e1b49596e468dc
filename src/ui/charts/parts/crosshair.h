// The cross-hair of both charts: lines through the cursor, a price tag at the left edge, the time under a trend chart,
// and the link to the trend of a past day under a K-line chart. It only paints; the chart computes.
//
//   m_cross = new EVyrCrossView(CrossLayout::kline, this);
//   addSubview(m_cross);                          // it covers the chart by itself
//   m_cross->topRect = pricePane;  m_cross->lowerRects = {volumePane, macdPane};
//   m_cross->xPos = x;  m_cross->yPos = y;  m_cross->m_fyprice = price;  m_cross->showFlag = true;
//   m_cross->refreshShow();
//
// All coordinates are the chart's own. The pointer goes through to the chart, except for clicks on the history link.
// Children, such as a detail box, show and hide with the cross-hair.
#pragma once

#include <QRegion>
#include <optional>
#include <vector>

#include "platform/view.h"

enum class CrossLayout {
  classicTrend,  // a vertical line only
  fixedKLine,    // likewise
  kline,
  trend,
};

// What a K-line chart offers for the bar under the cursor.
enum class HistoryLink {
  none = 0,
  opens = 4,        // a click opens the trend of that day
  toggles = 1004,   // a click opens it, the next one closes it
  dateOnly = 1005,  // the bar is no day
};

struct CrossDelegate {
  virtual HistoryLink GetPeriod() const { return HistoryLink::none; }
  virtual void OnHisZst() {}  // show the trend of the day `nhisdate`
  virtual void OnHideHisZst() {}
  virtual bool IsFtMaxFlag() const { return false; }  // one pane fills the chart

 protected:
  ~CrossDelegate() = default;
};

// What the chart sets before `refreshShow`.
struct CrossState {
  CrossLayout typeFlag = CrossLayout::kline;
  bool showFlag = false;
  double xPos = 0, yPos = 0;
  QRectF topRect{};                    // the price pane; in a trend chart with the auction
  std::vector<QRectF> lowerRects{};    // the panes below it; those without height are absent
  double m_fyprice = 0;                // the price at `yPos`
  int nxsflag = 2;                     // its decimals
  int nhisdate = -1;                   // K-line: the day of the bar, 20240229
  QString m_strtime{};                 // trend: the time at `xPos`, shown in the row of the times
  std::optional<double> timeRowTop{};  // where that isn't right below the price pane
};

class EVyrCrossView : public View, public CrossState {
 public:
  // Where the tags stand; empty for those that aren't shown.
  struct Tag {
    QRectF frame{};
    QString text{};
  };
  struct Tags {
    Tag price{}, time{}, volume{}, history{};
  };

  explicit EVyrCrossView(CrossLayout layout, Weak<CrossDelegate> chart = {});

  // Shows the state as it is now, and repaints only where lines and tags stood and stand. Hiding the cross-hair closes
  // the trend of a past day.
  void refreshShow();
  const Tags& tags() const { return m_tags; }

  // A text beside the vertical line in the first lower pane of a trend chart.
  void SetVol(const QString& text) { m_volume = text; }
  void setvolColor(const QColor& color) { m_volumeColor = color; }
  // The chart is a landscape one, which stays dark unless the user wants it to follow the scheme.
  void SetHeriflag(bool landscape) { m_bheriflag = landscape; }

  // --- the trend of a past day ---
  void OnHisZst();   // as a click on the link
  void OnHisZst2();  // only opens
  void CloseHisZst();
  bool m_bhiszstflag = false;  // it is open; the chart clears this when the user closes that window

  double GetFxtZbBottom() const;  // of the lowest pane

  Weak<CrossDelegate> m_crossdelegate;

 protected:
  void draw(Canvas& canvas) override;
  bool event(QEvent* event) override;
  bool eventFilter(QObject* chart, QEvent* event) override;

 private:
  bool isTrend() const { return typeFlag == CrossLayout::trend || typeFlag == CrossLayout::classicTrend; }
  HistoryLink historyLink() const;
  QColor color(QAnyStringView section, QAnyStringView name) const;
  Tag priceTag() const;
  Tag timeTag() const;
  Tag volumeTag() const;
  Tag historyTag() const;
  QRegion coveredRegion() const;
  void drawLines(Canvas& canvas) const;
  void drawTag(Canvas& canvas, const Tag& tag) const;
  void drawHistoryLink(Canvas& canvas) const;

  Tags m_tags;
  QRegion m_covered;
  QString m_volume;
  QColor m_volumeColor;
  bool m_bheriflag = false;
  bool m_linkPressed = false;
};
