// The floating window that shows the trend of a past day beside a K-line chart.
#pragma once

#include <memory>

#include "ui/charts/intraday/trend_delegate.h"
#include "ui/shell/page/security_info.h"
#include "ui/widgets/windows/window_host.h"

class EVyrFxtView;
class VyrZstView;

// Where the window of a bar at `barX` of this screen opens: in the middle, or beside the bar where it would cover it.
QRectF historyFrame(const QRectF& screen, double barX);

class HistoryTrend : public Receiver, public VyrWndDelegate, public ZstDelegate {
 public:
  explicit HistoryTrend(EVyrFxtView& chart);
  virtual ~HistoryTrend();

  bool isOpen() const { return m_isOpen; }
  void open(const SecurityInfo& security, int date);
  void showDay(int date);  // nothing happens while it is closed
  void close();
  void changeScheme();

  void OnCloseWindowController() override;
  void OnExitHisZst() override;
  void dealTheDirection2(bool earlier) override;  // the chart's cross-hair leads to the neighbouring day

 private:
  EVyrFxtView& m_chart;
  std::unique_ptr<VyrZstView> m_trend;  // made on first use
  SecurityInfo m_security;
  int m_date = 0;
  bool m_isOpen = false;
};
