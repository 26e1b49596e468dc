// The trend chart: the price, the average price and the volume of one trading day or of up to five, with the opening
// auction before them and indicator panes below. It asks for nothing itself: its host (trend_host.h) hands the
// server's answers in.
//
// Whatever changes the state only asks for a redraw. `prepare` then computes geometry, scales, indicators and texts
// once, and the painters read them. The cross-hair, its box and the legends lie above that picture.
//
//   trend_chart.cpp            security, answers, the refresh chain, painting
//   input/pointer.cpp          mouse, arrow keys, cross-hair
//   input/chart_commands.cpp   menu, buttons, maximising
//   input/owner_controls.cpp   periods, and what only some owners ask for
#pragma once

#include <array>
#include <optional>

#include "marketdata/trend_day.h"
#include "platform/view.h"
#include "ui/charts/formulas/pane_chooser.h"
#include "ui/charts/indicators/indicator_panes.h"
#include "ui/charts/indicators/trade_marks.h"
#include "ui/charts/intraday/painting/move_marks.h"
#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/intraday/trend_delegate.h"
#include "ui/charts/kline/controls/period_choice.h"
#include "ui/charts/parts/chart_labels.h"
#include "ui/charts/parts/pane_maximising.h"
#include "ui/charts/parts/period_tabs.h"
#include "ui/charts/parts/security_wheel.h"
#include "ui/services/chart_keys.h"
#include "ui/shell/page/page_message.h"

class DataDetailComponent;
class EVyrCrossView;
struct Notice;

// The position of the cross-hair, in units that stay valid when the size or the scale changes.
struct TrendCursor {
  double minute = 0;              // from the first one on, with a fraction under the mouse
  std::optional<double> depth{};  // of the mouse in the price pane, 0 to 1; without it the line lies on the price
};

class EVyrZstView : public View, public CheckViewDelegate, public GgZstDelegate {
 public:
  explicit EVyrZstView(const QRectF& frame = {}, bool onStockPage = false);

  // --- what it shows ---
  // Another security empties the chart; for the same security only the name is updated.
  void ReInitInfo(const QString& code, const QString& name, int market);
  // Another number of days, or a change to or from a past day, empties the chart.
  void setMode(const TrendMode& mode);
  void HideFtFlag(bool hidden);  // the lower panes; also ends the maximising of one
  void CleanScreen();
  void ReinitWithBackColor();  // the colour scheme has changed
  void RefreshNow();           // a setting or a formula has changed

  // --- answers; one that the mode doesn't show is dropped ---
  void showMinute(const marketdata::TrendDayAnswer& answer) { showHisMinute(answer, 0); }
  void showHisMinute(const marketdata::TrendDayAnswer& answer, int date);
  void show5Minute(const marketdata::TrendDaysAnswer& answer);
  void showJhjj(const marketdata::CallAuctionAnswer& answer);
  void showMinute_LayZs(const marketdata::TrendDayAnswer& answer, const QString& name);  // of an overlaid index
  void showPzxh(std::vector<Signal_Unit> moves);  // of the market, in place of those before
  // Updates the last minute between two answers. False when minutes are missing: the owner must then request the day.
  bool refreshMinute(const EVyrSinHqInfo& quote, int hour, int minute);
  void UpdateHqInfo(const EVyrSinHqInfo& quote);  // for caption and scales; the minutes stay
  void noteAuctionFailure() { ++m_state.series.auctionFailures; }
  bool IsNeedQueryJhjj();

  // --- commands ---
  void OnclickJhjj();                                  // shows or hides the auction, in all charts
  void ResetFtNum(int lowerPanes);                     // the user's choice for the stock page, which is stored
  void handleLongPressGestures(const QPointF& point);  // a double click: maximises that pane, or restores all
  void ResetZqTitle(bool hasFiveDayTab);
  void runPeriodCommand(const EVyrSegDict1& entry);  // of a tab, of the list, or one of the owner's own
  void OnL2Expand(bool isExpanded);

  // --- an order book at the right of today's prices; the chart owns the three views ---
  void AddMmpView(View* book, View* tabs, View* trades);
  void RemoveMMP();
  void OnPkSegChange(int index);  // 0 shows the book, any other the trades

  // --- the cross-hair; without minutes it doesn't show ---
  void ShowZstCross(const QPointF& point);  // nothing happens beside the trading day
  void stepCursor(int step);                // -1 or 1; a hidden one appears on the last minute

  // --- for the application's keys; a chart of the stock page registers when it is shown ---
  bool IsNowZstGn() const override;
  bool IsCrossShowFlag() const override { return mode().onStockPage && m_cursor; }
  bool CloseGgZstCross() override;

  const TrendState& state() const { return m_state; }
  const TrendMode& mode() const { return m_state.mode; }
  IndicatorPanes& panes() { return m_panes; }

  // --- as of the last paint ---
  const TrendGeometry& paneGeometry() const { return m_geometry; }
  const TrendScales& scales() const { return m_scales; }
  const ChartLabels& labels() const { return m_labels; }  // scale texts and buttons
  const ChartLabels& legend(int pane) const { return m_legends[std::size_t(pane)]; }
  const ChartLabels& caption() const { return m_caption; }
  const std::vector<MoveMark>& moveMarks() const { return m_moves; }
  const ChartMarks& marks() const { return m_marks; }
  const EVyrCrossView& cross() const { return *m_cross; }
  const DataDetailComponent& detailBox() const { return *m_box; }

  Weak<ZstDelegate> m_delegate;
  Weak<VyrVCProtocol> vcdelegate;  // the page
  Weak<VyrZstFsViewDelegate> m_zstfsviewDelegate;

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void showEvent(QShowEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  class LegendLayer;
  struct SidePanel {
    View *book = nullptr, *tabs = nullptr, *trades = nullptr;
    bool showsTrades = false;
  };

  void OnClick(int tag, int index) override;
  void OnHqBaseInfo(const Notice& notice);
  void OnKcbPhView();
  void OnStepDay(bool earlier);
  void OnSideArrow(Qt::Edge edge);
  void OnArrowKey(const Notice& notice, int step);
  void OnLayNameClick();
  void OnSeatsClick();
  void OnclickHp();
  void OnFullScreen();
  void OnExitFullScreen();

  const ChartLabel* buttonAt(const QPointF& point) const;
  void onClick(const QPointF& point);
  void moveCursorTo(const QPointF& point);
  void setTrendCursor(const std::optional<TrendCursor>& cursor);
  std::optional<int> cursorMinute() const;  // the last minute when the cursor is right of it
  void placeCross();

  void readOptions();
  void handMinutesToPanes();
  TrendRanges layOutPanes(TrendRanges ranges);
  OwnHolding markedHolding() const;
  void writeLabels();
  void writeLegends();
  void writeCaption();
  void addOwnerButtons();
  PeriodChoice periodChoice() const;
  void placeDayTabs();
  void placeSidePanel();
  TrendPicture picture() const;

  TrendState m_state;
  IndicatorPanes m_panes{ChartKind::trend};
  PaneChooser m_chooser{ChartKind::trend, m_panes.formulas(), *this};
  std::optional<TrendCursor> m_cursor;
  bool m_keepsArrow = false;       // the caption keeps its arrow from when the cross-hair hides until the next answer
  std::optional<QPointF> m_click;  // where the button went down, as long as the press may still become a click
  FormulaClick m_formulaClick;
  SecurityWheel m_wheel;

  TrendGeometry m_geometry;
  TrendTimeAxis m_timeAxis;
  TrendScales m_scales;
  ChartLabels m_labels, m_caption;
  std::vector<MoveMark> m_moves;
  ChartMarks m_marks;
  std::array<ChartLabels, kPaneCount> m_legends{};

  LegendLayer* m_legendLayer;
  EFxtSegment* m_dayTabs;
  SidePanel m_sidePanel;
  EVyrCrossView* m_cross;
  DataDetailComponent* m_box;
};
