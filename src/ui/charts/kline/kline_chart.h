// `EVyrFxtView`, the K-line chart: candles over panes of indicators. It sends no request; its host hands it pages of
// bars and hears when it needs others.
//
// Every operation changes `KlineState` and asks for a redraw. `prepare` then runs the one refresh chain: layout, pitch,
// price range, formulas and their ranges, texts. The legends lie above the picture, so that the cross-hair changes them
// without repainting the bars.
//
//   kline_chart.cpp             security, period, the refresh chain, painting
//   kline_intake.cpp            pages of bars, scrolling and zooming
//   input/keyboard_cursor.cpp   the cross-hair with its box, and the keys
//   input/pointer_tool.cpp      presses, hovering and the wheel
//   finance_needs.cpp           the figures of reports that its formulas read
//   controls/                   the menu, and the bars and buttons that some owners ask for
//   chips/chip_switch.cpp       opening the chip panel
#pragma once

#include <chrono>

#include "platform/owned.h"
#include "platform/view.h"
#include "ui/charts/formulas/pane_chooser.h"
#include "ui/charts/indicators/finance_table.h"
#include "ui/charts/indicators/indicator_panes.h"
#include "ui/charts/kline/chart_state.h"
#include "ui/charts/kline/controls/ex_rights_marks.h"
#include "ui/charts/kline/controls/period_choice.h"
#include "ui/charts/kline/input/drag_scroll.h"
#include "ui/charts/kline/input/pointer_taker.h"
#include "ui/charts/kline/painting/gap_painter.h"
#include "ui/charts/kline/studies/drawing_tool.h"
#include "ui/charts/parts/chart_labels.h"
#include "ui/charts/parts/crosshair.h"
#include "ui/charts/parts/ex_rights_table.h"
#include "ui/charts/parts/pane_maximising.h"
#include "ui/charts/parts/security_wheel.h"
#include "ui/services/chart_keys.h"
#include "ui/shell/page/page_message.h"
#include "ui/shell/shell_notices.h"

class ColourInfo;
class DataFxtDetailComponent;
class KlinePeriodBar;
class EChipView;
struct Notice;

// What a K-line chart asks of its host.
struct FxtDelegate {
  virtual void changeFXTPara() {}                    // period or adjustment have changed: it needs the newest page
  virtual void getMoreFXTData() {}                   // it needs the page before its oldest bar; called repeatedly
  virtual bool IsRealGgHq() const { return false; }  // quotes of Hong Kong are live

  // The window with the trend of the day under the cross-hair.
  virtual void switchToHisZst2(int /*date*/) {}  // opens it
  virtual void switchToHisZst(int /*date*/) {}   // another day, if it is open
  virtual void HideHisZst() {}

  // For an owner that asks for the chart's own period bar or buttons.
  virtual void switchToZst() {}   // the trend of the day
  virtual void switchToZst2() {}  // of five days
  virtual void switchToFxt3(KlinePeriod /*period*/) {}
  virtual void switchToBdFxt() {}  // the K-lines of an option's underlying
  virtual void SwitchPreFxt() {}   // another security
  virtual void SwitchNextFxt() {}
  virtual void OnFxtSingleClick() {}  // the full screen
  virtual void OnFxtDoubleClick() {}  // leave the full screen
  virtual void OnModifyZb(const QString& /*formula*/) {}
  // To {"MSGTYPE": "GETZDZQDATA"}: further periods, as {"ZDZQDATA": [{"Name", "Action", "Value"}]}.
  virtual QVariantMap GetParms(const QVariantMap& /*question*/) { return {}; }
  virtual void OnFxtL2Expand(bool /*isExpanded*/) {}
  virtual void OnSelLayGp() {}  // the user wants to choose an overlaid index
  virtual void ClearLayZs() {}
  virtual void OnChipHelp() {}  // of the landscape form's chip panel

 protected:
  ~FxtDelegate() = default;
};

class EVyrFxtView : public View, public CrossDelegate, public GgFxtDelegate {
 public:
  using Clock = std::chrono::steady_clock;

  explicit EVyrFxtView(const QRectF& frame = {}, bool onStockPage = false);

  Weak<FxtDelegate> m_delegate;
  Weak<VyrVCProtocol> vcdelegate;  // the page
  Weak<PointerTaker> m_pointerTaker;

  const KlineState& state() const { return m_state; }
  const IndicatorPanes& panes() const { return m_panes; }
  // What the last picture shows.
  const ChartLabels& labels() const { return m_labels; }
  const ChartMarks& marks() const { return m_marks; }
  const ChartLabels& title() const { return m_title; }
  const ChartLabels& legend(int pane) const { return m_legends.at(size_t(pane)); }

  // --- what it shows; another security, period or adjustment drops the bars and restores the user's zoom ---

  void ReInitInfo(const QString& code, int setcode);  // an empty code: none
  void setPeriod(KlinePeriod period);
  // By the identifier of a command. An unknown identifier changes nothing and never counts as the current period.
  void ResetPeriod(const QString& identifier, int multiple = 1);
  // Only asks the owner to change the period; an unknown one means days.
  void ResetPeriod2(const QString& identifier, int multiple = 1);
  bool IsRightPeriod(const QString& identifier) const {
    return periodNamed(identifier, m_state.period.multiple) == m_state.period;
  }
  void setfqFlagx(PriceAdjustment adjustment);
  void OnFqClick();  // switches all charts to the next adjustment
  void cleanDataAndZb();

  void setMode(const KlineMode& mode);
  void setPanes(const KlinePaneChoice& panes);
  void HideFtFlag(bool hidden);     // hides all lower panes; showing them restores the number in the settings
  void ResetFtNum(int lowerPanes);  // the user's choice for all charts of the stock page, which is stored
  void SetInitZb(const QString& formula, int pane);
  void setOverlayBars(std::vector<Analyse_Unit> bars);  // of an index
  void setSignals(KlineSignals advice);                 // of the security that it shows now
  void markInterval(std::optional<KlineInterval> interval);
  void ShowQkFlag(bool marksGaps);
  void changeScheme();

  QString GetHyName() const { return m_baseQuote ? m_baseQuote->hyname : QString(); }
  QString GetZsName() const { return m_state.quote ? m_state.quote->zsname_fxt : QString(); }
  bool IsRightLay() const;               // an index may be laid over it, and isn't the security itself
  bool wantsOverlay() const;             // and the user has laid it over these bars
  double GetKLineHeight() const;         // the bottom of the price pane; half of it while that pane fills the chart
  QString GetAxisPrice(int line) const;  // the price at `line` eighths of the pane's height from the top

  // What the formulas on screen read of reports and statistics; only for shares, in periods shorter than a day.
  std::vector<FinanceNeed> NeedDownFin();
  std::vector<MissingFinance> DownZbFinanceData();  // those that the chart lacks

  // --- controls ---

  void choosePeriod(KlinePeriod period);  // as a click on the period bar: it asks anew even for the present one
  void SetVertFullMode(bool vertical);    // the vertical form then has a button for the full screen
  void OnL2Expand(bool isExpanded);
  // The states of the arrows that fold the panes beside the chart; 0 takes one away.
  void ShowLeftRightIcon3(int right, int left);
  void ShowLeftRightIcon(int right);
  void ShowLeftRightIcon2(int left);
  // The figures of the bars between two x, or two places of the window (model/interval_statistics.h); empty for none.
  QVariantMap SetMatchZone(bool movesBand, double left, double right);
  QVariantMap SetMatchZone2(bool movesBand, int first, int last);

  // --- bars ---

  // The newest page. A refresh is dropped during a gesture, and within the time that `nfxt_autorefreshtime` sets after
  // the last one. It never moves a window that shows the past.
  void showAnalyse(std::span<const Analyse_Unit> bars, const EVyrSinHqInfo& quote,
                   Clock::time_point now = Clock::now());
  // The page before the oldest bar, as it was asked for in that generation of the series. An empty one ends the series.
  void updateKLine2(std::span<const Analyse_Unit> bars, int generation);

  // --- the window; it asks for older bars before it reaches them ---

  void scrollTo(int firstBar, double offset = 0);
  bool zoom(const ZoomStep& step);  // false at a limit
  // To about twice and half as many bars.
  void OnSubView2() { zoom(kZoomOutButton); }
  void OnAddView2() { zoom(kZoomInButton); }
  // Zoom steps of a gesture (by one bar, or at `rate` in the broker's profile) and of an animation (by `span` bars).
  // The step with `ends` set saves the bar count in the settings.
  void OnSubView3(float rate, bool ends) { zoomInGesture(ZoomWay::out, rate, ends); }
  void OnAddView3(float rate, bool ends) { zoomInGesture(ZoomWay::in, rate, ends); }
  void OnSubView4(bool ends, int span) { zoomInRun({ZoomWay::out, ends ? 0 : std::max(span, 1)}); }
  void OnAddView4(bool ends, int span) { zoomInRun({ZoomWay::in, ends ? 0 : std::max(span, 1)}); }
  void setVisibleCount(int bars);
  void ResetDrawNum();        // to the user's zoom
  void CenterDate(int date);  // and selects its signal
  // Refreshes are ignored during a gesture, and for a while after it.
  void setTouched(bool isTouched, Clock::time_point now = Clock::now());

  // --- the cross-hair; without bars it doesn't show ---

  void showFxtCross(std::optional<double> y = {});  // on the cursor's bar; without `y` at its close
  void OnMoveCursor(const QPointF& point);          // to the visible bar nearest to that point
  bool MoveCursor(bool earlier);                    // by one bar; false at the window's edge
  void OnKLeft() { MoveCursor(true); }
  void OnKRight() { MoveCursor(false); }
  int GetMidCursor2(double x) const;  // the place in the window of the visible bar nearest to x
  void CloseFxtCrosss();
  void OnHistoryClosed();  // the user has closed the window with the past day's trend

  void stepCross(bool earlier);  // as an arrow key: shows it, or moves it by one bar and scrolls at the edge
  const DataFxtDetailComponent& detailView() const { return *m_details; }

  // --- line studies and chips, on the stock page ---

  const DrawingTool& drawingTool() const { return m_studies; }
  void OnChipClick();  // opens or closes the panel
  void EnableCmfb();   // opens it
  bool IsChipFlag() const;
  EChipView* chipPanel() const { return m_chips; }  // nullptr until it is first opened

  // --- gestures ---

  DragScroll& scroller() { return m_scroll; }
  // Maximises the pane at this point, or gives the others their room back.
  void handleLongPressGestures(const QPointF& point);
  bool isDrawingStudy() const;  // the user has taken a tool from the palette; keys are ignored meanwhile
  void tellPage(const QString& messageType);

  bool IsNowFxtGn() const override { return m_state.mode.onStockPage && isVisible(); }
  bool IsCrossShowFlag() const override { return m_state.mode.onStockPage && m_state.cross.shown; }
  bool CloseGgFxtCross() override;

  HistoryLink GetPeriod() const override;
  void OnHisZst() override;
  void OnHideHisZst() override { send(m_delegate, &FxtDelegate::HideHisZst); }
  bool IsFtMaxFlag() const override { return m_state.panes.showsPricesAlone(); }

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void paintEvent(QPaintEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void hideEvent(QHideEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }

 private:
  struct Press {
    QPointF start{}, last{};
    bool isSecond = false;  // of a double click
    bool isTaken = false;   // by the `PointerTaker`
    bool hasMoved = false;
  };

  const ChartColours& chartColours() const;
  const ColourInfo& uiColours() const;
  void restartSeries();
  void readSharedChoices();
  void OnHqBaseInfo(const Notice& notice);
  void OnSelfRefresh(const Notice& notice);

  void prepareScales();
  void prepareLabels();
  void prepareMarks();
  void prepareLegends();
  void placeCross();
  double chipPanelWidth() const;
  void UpdateRightView();

  bool holdsRefreshBack(Clock::time_point now);
  void onFirstBars();
  void onBarsChanged();
  void onWindowMoved();
  void zoomInGesture(ZoomWay way, float rate, bool ends);
  void zoomInRun(const ZoomStep& step);
  int& savedZoom();  // the charts of the stock page share one, which the settings remember
  void askForOlderBars(bool mayHaveMore = true);
  void onCursorMoved();

  void placePeriodBar();
  void addButtons();
  void addSideArrows();
  void addHeadButtons();
  void ProcessGnBtn();
  void OnExitFullScreen();
  void OnSetView();
  void OnFullScreen();
  void OnHpClick();
  void OnLayNameClick();
  void OnLeftRightFxt(int CustomSetting::*state);
  void PushLrMsg();
  void OnJyClick(int date);
  void PopUpCqcx(int date);

  void observeKeys();
  bool takesKey(const Notice& key) const;
  PointerTaker* pointerTaker() const;
  const ChartLabel* clickableAt(const QPointF& point) const;
  void onClick(const QPointF& point);
  void endPress();
  void abandonPress();

  CustomSetting& m_custom;
  KlineState m_state;
  IndicatorPanes m_panes{ChartKind::kline};
  PaneChooser m_chooser{ChartKind::kline, m_panes.formulas(), *this};
  std::optional<EVyrSinHqInfo> m_baseQuote;
  // What panes 1 and 2 show in place of VOL for a security that is drawn as dots.
  std::array<QString, 2> m_volumeSubstitutes;
  Clock::time_point m_lastRefresh;
  EVyrCrossView* const m_cross;
  DataFxtDetailComponent* const m_details;
  PeriodChoice m_breedPeriods;            // of the security's kind; mostly none
  KlinePeriodBar* m_zqsegment = nullptr;  // made on first use
  DrawingTool m_studies{*this};
  EChipView* m_chips = nullptr;
  bool m_wantsChips = false;
  std::optional<Press> m_press;
  FormulaClick m_formulaClick;
  SecurityWheel m_wheel;
  KlineSignals m_signals;
  VyrConstDataManage m_finance;
  Owned<EVyrCqcxView> m_cqcxview;  // made when it is first wanted
  DragScroll m_scroll{*this};
  int m_ownZoom = kUsualVisibleBars;  // of a chart that isn't on the stock page

  std::vector<PriceGap> m_gaps;
  ChartLabels m_labels, m_title;
  ChartMarks m_marks;
  double m_legendLimit = 0;  // where the top row's labels begin
  std::array<ChartLabels, kPaneCount> m_legends;
};
