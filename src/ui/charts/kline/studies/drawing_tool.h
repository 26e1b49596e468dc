// The line studies of a K-line chart on the stock page, and what the pointer does with them.
//
//   with a tool from the palette   a press sets the first anchor and its release the second, which ends the mode;
//                                  parallels take one more click
//   without one                    a click selects a study, which the context menu then offers to delete
#pragma once

#include "ui/charts/kline/input/pointer_taker.h"
#include "ui/charts/kline/studies/drawing_store.h"
#include "ui/charts/kline/studies/study_geometry.h"

class Canvas;
class EVyrFxtView;
struct ChartColours;

class DrawingTool final : public PointerTaker, public Receiver {
 public:
  explicit DrawingTool(EVyrFxtView& chart);

  // The chart has dropped its bars, for another security, period or adjustment.
  void restart();

  std::span<const VyrDrawTool_Data> studies() const { return m_store.studies(); }
  std::optional<size_t> selected() const { return m_selected; }
  bool needsOlderBars() const;
  void moveSelectionTo(const QPointF& point);  // when one is selected and another lies there
  void OnDelDTLine();                          // deletes the selected one

  // Those of the chart's period, and over them the one that is being placed.
  void DrawLineTool(Canvas& canvas, const ChartColours& colours) const;

 private:
  bool takesPress(const QPointF& point) override;
  void onDrag(const QPointF& point) override;
  void onRelease(const QPointF& point) override;
  Qt::CursorShape onHover(const QPointF& point) override;

  bool selectAt(const QPointF& point);
  void placeAt(const QPointF& point);
  void moveAnchor(const QPointF& point, AnchorState placed);
  bool awaitsThirdAnchor() const;
  void complete();

  void OnStartDrawToolMode();
  void OnEndDrawToolMode();
  void OnDelDrawToolMode();
  void OnStudiesChanged();
  void dropUnfinished();
  void takeFocus();

  EVyrFxtView& m_chart;
  const KlineState& m_state;
  DrawingStore m_store;
  std::pair<int, QString> m_security;  // market and code of the store
  std::optional<VyrDrawTool_Data> m_current;
  std::optional<size_t> m_selected;
};
