// The box beside the cross-hair of a trend chart: each detail of a minute as a title with its value below.
#pragma once

#include "platform/view.h"
#include "ui/charts/intraday/input/readouts.h"
#include "ui/charts/intraday/model/chart_geometry.h"
#include "ui/charts/parts/chart_labels.h"

// In the upper corner of the price pane that is away from the cursor, and right of the price tag. In a low pane its
// rows are packed closer, and then the last details are dropped.
QRectF cursorBoxFrame(const TrendGeometry& geometry, double cursorX, int details, double priceTagWidth);

class DataDetailComponent : public View {
 public:
  DataDetailComponent() { setAttribute(Qt::WA_OpaquePaintEvent); }

  void showDetail(std::vector<MinuteDetail> details);
  const std::vector<MinuteDetail>& details() const { return m_details; }

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;

 private:
  std::vector<MinuteDetail> m_details;
  ChartLabels m_labels;
};
