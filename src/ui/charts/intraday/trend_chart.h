// The trend chart: the price, the average price and the volume of one trading day or of up to five, with the opening
// auction before them and indicator panes below. It asks for nothing itself: its host (trend_host.h) hands the
// server's answers in.
//
// Whatever changes the state only asks for a redraw. `prepare` then computes geometry, scales, indicators and texts
// once, and the painters read them.
#pragma once

#include <array>
#include <optional>

#include "marketdata/trend_day.h"
#include "platform/view.h"
#include "ui/charts/indicators/indicator_panes.h"
#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/intraday/trend_delegate.h"
#include "ui/charts/parts/chart_labels.h"
#include "ui/charts/parts/period_tabs.h"
#include "ui/services/chart_keys.h"

struct Notice;

class EVyrZstView : public View, public CheckViewDelegate, public GgZstDelegate {
 public:
  explicit EVyrZstView(const QRectF& frame = {}, bool onStockPage = false);

  // --- what it shows ---
  // Another security empties the chart; of the same one only the name is taken.
  void ReInitInfo(const QString& code, const QString& name, int market);
  // Another number of days, or a change to or from a past day, empties the chart.
  void setMode(const TrendMode& mode);
  void HideFtFlag(bool hidden);  // the lower panes; also ends the maximising of one
  void CleanScreen();
  void ReinitWithBackColor();  // the colour scheme has changed
  void RefreshNow();           // a setting or a formula has

  // --- answers; one that the mode doesn't show is dropped ---
  void showMinute(const marketdata::TrendDayAnswer& answer) { showHisMinute(answer, 0); }
  void showHisMinute(const marketdata::TrendDayAnswer& answer, int date);
  void show5Minute(const marketdata::TrendDaysAnswer& answer);
  void showJhjj(const marketdata::CallAuctionAnswer& answer);
  void noteAuctionFailure() { ++m_state.series.auctionFailures; }
  bool IsNeedQueryJhjj();

  // --- commands ---
  void OnclickJhjj();  // shows or hides the auction, in all charts
  // The minute whose values the legends tell; without one, the latest. Only they are written anew.
  void showLegendsAt(std::optional<int> minute);

  // --- for the application's keys; a chart of the stock page registers when it is shown ---
  bool IsNowZstGn() const override;
  bool IsCrossShowFlag() const override { return false; }
  bool CloseGgZstCross() override { return false; }

  const TrendState& state() const { return m_state; }
  const TrendMode& mode() const { return m_state.mode; }
  IndicatorPanes& panes() { return m_panes; }

  // --- as of the last paint ---
  const TrendGeometry& paneGeometry() const { return m_geometry; }
  const TrendScales& scales() const { return m_scales; }
  const ChartLabels& labels() const { return m_labels; }  // scale texts and buttons
  const ChartLabels& legend(int pane) const { return m_legends[std::size_t(pane)]; }

  Weak<ZstDelegate> m_delegate;

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void showEvent(QShowEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  class LegendLayer;

  void OnClick(int tag, int index) override;
  void OnHqBaseInfo(const Notice& notice);
  void OnKcbPhView();

  void readOptions();
  void handMinutesToPanes();
  TrendRanges layOutPanes(TrendRanges ranges);
  void writeLegends();
  void placeDayTabs();
  TrendPicture picture() const;

  TrendState m_state;
  IndicatorPanes m_panes{ChartKind::trend};
  std::optional<int> m_legendMinute;

  TrendGeometry m_geometry;
  TrendTimeAxis m_timeAxis;
  TrendScales m_scales;
  ChartLabels m_labels;
  std::array<ChartLabels, kPaneCount> m_legends{};

  LegendLayer* m_legendLayer;
  EFxtSegment* m_dayTabs;
};
