// `EChipView`, the chip panel beside the K-line chart. It shows the chips as of the bar under the cross-hair, else of
// the last one in sight. Its top is the chart's top, so a price has the same y in both.
//
//   whole | older | recent | close      in the row of the chart's legend
//   histogram                           beside the prices
//   six rows of figures                 beside the lower panes
//
// In landscape form it can't be closed from within. There it has a title with a button for help, except in the broker's
// profile.
#pragma once

#include "platform/view.h"
#include "ui/charts/kline/chips/chip_memo.h"
#include "ui/charts/kline/chips/chip_painter.h"
#include "ui/charts/parts/period_tabs.h"

class CustomSetting;
struct KlineState;

// Whether the user may open the panel in this chart.
bool offersChips(const KlineState& state, const CustomSetting& settings);

class EChipView : public View, public CheckViewDelegate {
 public:
  // `state` is that of the chart, which owns the panel.
  EChipView(const KlineState& state, Callback<> onClose, Callback<> onHelp = {});

  void followLayout();  // the chart has been prepared anew
  void ShowChipInfo();  // its cross-hair has moved
  void forget();        // the chart has dropped its bars

  void setChipType(ChipType type);
  bool isBusy() const { return m_memo.isBusy(); }
  const ChartLabels& figures() const { return m_figures; }
  const ChartLabels& labels() const { return m_labels; }  // buttons and prices

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent*) override {}

 private:
  void OnClick(int tag, int index) override;
  const ChartColours& chipColours() const;
  void prepareButtons();
  void preparePrices();
  void prepareFigures();

  const KlineState& m_state;
  const Callback<> m_onClose, m_onHelp;
  EFxtSegment* const m_selector;
  ChipMemo m_memo;
  ChipReading m_reading;

  PriceScale m_scale;
  QRectF m_rows;  // null without room for them
  ChartLabels m_labels;
  ChartLabels m_figures;  // drawn above the picture, which isn't repainted while only the cross-hair's price changes
};
