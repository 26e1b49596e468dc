/*
 * Keeps the state of one trend chart and turns it into a picture. Answers and quotes from outside
 * are merged into the state, handed to the formula panes where these use them, and followed by a
 * redraw. Before painting, the prepare step derives ranges, geometry, scales, marks and labels
 * from that state, each from the ones before it; the draw step then only paints them in layers. A
 * change of security or of the days shown drops the whole series, while other changes of mode keep
 * it. Legends and caption are painted by a layer above, so they can change without repainting the
 * chart.
 */
#include "ui/charts/intraday/trend_chart.h"

#include "platform/base/notifications.h"
#include "ui/charts/intraday/input/cursor_box.h"
#include "ui/charts/intraday/model/minute_intake.h"
#include "ui/charts/intraday/painting/axis_labels.h"
#include "ui/charts/intraday/painting/captions.h"
#include "ui/charts/intraday/painting/controls.h"
#include "ui/charts/intraday/painting/grid_painter.h"
#include "ui/charts/intraday/painting/own_trade_marks.h"
#include "ui/charts/intraday/painting/price_painter.h"
#include "ui/charts/intraday/painting/volume_painter.h"
#include "ui/charts/parts/chart_colour_sets.h"
#include "ui/charts/parts/crosshair.h"
#include "ui/charts/parts/shared_choices.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/shell_notices.h"

namespace {

const EVyrGetData& chartColoursOf(const TrendMode& mode) { return chartColourSet(mode.form == TrendForm::landscape); }

}  // namespace

// The legends follow the cross-hair, so they are painted by a separate view above the cached picture.
class EVyrZstView::LegendLayer : public View {
 public:
  // Mouse events pass through to the chart below, which the layer covers completely.
  explicit LegendLayer(const EVyrZstView& chart) : m_chart(chart) { setAttribute(Qt::WA_TransparentForMouseEvents); }

 private:
  void draw(Canvas& canvas) override {
    for (const ChartLabels& legend : m_chart.m_legends) paintLabels(canvas, legend);
    if (!m_chart.m_caption.empty()) paintLabels(canvas, m_chart.m_caption);
  }

  const EVyrZstView& m_chart;
};

// The day tabs get their colours through mode(), which reads the state; so the state has to be
// initialised before the tabs.
EVyrZstView::EVyrZstView(const QRectF& frame, bool onStockPage)
    : View(frame),
      m_state{.mode = {.onStockPage = onStockPage}},
      m_legendLayer(new LegendLayer(*this)),
      m_dayTabs(new EFxtSegment({"分时", "五日"}, &chartColoursOf(mode()))),
      m_cross(new EVyrCrossView(CrossLayout::trend)),
      m_box(new DataDetailComponent) {
  // Promises Qt that each paint covers the whole widget. The drawing keeps this by filling the
  // full rectangle before it can return.
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMouseTracking(true);
  m_panes.isTrendOfStockPage = onStockPage;
  addSubview(m_legendLayer);
  m_legendLayer->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
  m_dayTabs->m_delegate = this;
  m_dayTabs->SetSegWidth(52);
  m_dayTabs->hide();
  addSubview(m_dayTabs);
  addSubview(m_cross);
  m_cross->addSubview(m_box);
  readOptions();
  NotificationCenter::shared().observe(this, kBaseQuoteNotice, &EVyrZstView::OnHqBaseInfo);
  NotificationCenter::shared().observe(this, notice::kTrendRefresh, &EVyrZstView::RefreshNow);
  // What failed while the line was down says nothing of whether the server knows the auction.
  NotificationCenter::shared().observe(this, notice::kQuotesConnected, [this] {
    // Three failures become one and none stays none, so a reconnect lowers the count without
    // inventing a failure.
    m_state.series.auctionFailures = std::min(m_state.series.auctionFailures, 1);
  });
  NotificationCenter::shared().observe(this, notice::kOwnTradesChanged, [this] { redraw(); });
  NotificationCenter::shared().observe(this, notice::kTrendLeft, [this](const Notice& key) { OnArrowKey(key, -1); });
  NotificationCenter::shared().observe(this, notice::kTrendRight, [this](const Notice& key) { OnArrowKey(key, 1); });
}

void EVyrZstView::ReInitInfo(const QString& code, const QString& name, int market) {
  m_state.security.name = name;
  // The name is taken over before this test, so a new name for the same security is kept without
  // losing the loaded data.
  if (m_state.security.is(market, code)) return;
  const VyrCore& core = VyrCore::sharedInstance();
  m_state.security = {.market = market,
                      .code = code,
                      .name = name,
                      .kind = core.kindOf(market, code),
                      .hours = core.hoursOf(market, code)};
  m_state.baseQuote.reset();
  m_panes.setSecurity(market, code);
  CleanScreen();
}

void EVyrZstView::setMode(const TrendMode& mode) {
  if (mode == m_state.mode) return;
  // The new mode has to be in place before anything below runs, as the options, the panes and the
  // cleaning all read it from the state.
  const TrendMode before = std::exchange(m_state.mode, mode);
  readOptions();
  m_dayTabs->setColours(&chartColoursOf(mode));
  m_panes.isLandscape = mode.form == TrendForm::landscape;
  m_panes.writesRanges = !mode.isCompact;
  // Minutes of other days are useless in the new mode, so the series is dropped. Cleaning also
  // closes the cross-hair, feeds the panes and redraws, which makes the remaining steps needless.
  if (!mode.showsSameDaysAs(before)) return CleanScreen();
  if (!mode.followsPointer()) CloseGgZstCross();
  // The panes receive minutes only while formulas run, so turning formulas on or off means filling
  // or emptying them.
  if (mode.runsFormulas() != before.runsFormulas()) handMinutesToPanes();
  redraw();
}

void EVyrZstView::HideFtFlag(bool hidden) {
  // Works on a copy, because setMode compares with the stored mode and would return at once if
  // that had been changed directly.
  TrendMode changed = mode();
  changed.hidesLowerPanes = hidden;
  changed.maximisedPane.reset();
  setMode(changed);
}

void EVyrZstView::CleanScreen() {
  // The cross-hair goes before the minutes it points at are dropped.
  CloseGgZstCross();
  m_state.series = {};
  handMinutesToPanes();
  redraw();
}

void EVyrZstView::ReinitWithBackColor() {
  m_dayTabs->changeScheme();
  m_box->redraw();
  redraw();
}

void EVyrZstView::RefreshNow() {
  redraw();
  // The check re-reads the options first, so an auction that was just switched on is requested in
  // this same call.
  if (IsNeedQueryJhjj()) send(m_delegate, &ZstDelegate::Refresh);
}

void EVyrZstView::showHisMinute(const marketdata::TrendDayAnswer& answer, int date) {
  // An answer that isn't accepted leaves the panes, the cross-hair and the painted picture alone.
  if (!takeTrendDay(m_state, answer, date)) return;
  m_state.security.hours =  // those of another day may differ
      VyrCore::sharedInstance().hoursOf(m_state.security.market, m_state.security.code);
  if (m_state.series.minutes.empty()) CloseGgZstCross();
  handMinutesToPanes();
  redraw();
}

void EVyrZstView::show5Minute(const marketdata::TrendDaysAnswer& answer) {
  if (!takeTrendDays(m_state, answer)) return;
  handMinutesToPanes();
  redraw();
}

void EVyrZstView::showJhjj(const marketdata::CallAuctionAnswer& answer) {
  // The auction is no input of the formula panes, so they aren't fed again; the same holds for the
  // overlay below.
  if (takeTrendAuction(m_state, answer)) redraw();
}

void EVyrZstView::showMinute_LayZs(const marketdata::TrendDayAnswer& answer, const QString& name) {
  if (takeTrendOverlay(m_state, answer, name)) redraw();
}

bool EVyrZstView::refreshMinute(const EVyrSinHqInfo& quote, int hour, int minute) {
  // A quote of 10:20 goes in as minute 620, with a lag of 15 for Hong Kong unless the level-two
  // flag is set. The panes and the picture are renewed even if the minute doesn't fit; the caller
  // learns of that from the result.
  const bool lags =
      m_state.security.marketKind() == TrendMarket::hongKong && !VyrCore::sharedInstance().GetGgL2Hqflag();
  const bool fits = takeQuoteAsMinute(m_state, quote, hour * 60 + minute, lags ? 15 : 0);
  handMinutesToPanes();
  redraw();
  return fits;
}

void EVyrZstView::UpdateHqInfo(const EVyrSinHqInfo& quote) {
  // A live quote must not replace the one that belongs to a past day, nor may another security's
  // quote get in.
  if (mode().showsPastDay() || !m_state.security.is(quote.setcode, quote.gpcode)) return;
  m_state.series.quote = quote;
  handMinutesToPanes();
  redraw();
}

void EVyrZstView::showPzxh(std::vector<Signal_Unit> moves) {
  if (mode().showsSeveralDays()) return;
  m_state.series.moves = std::move(moves);
  redraw();
}

bool EVyrZstView::IsNeedQueryJhjj() {
  // Not a mere question: it renews the options, which may also reopen the auction for requests.
  readOptions();
  return m_state.needsAuctionPoints();
}

void EVyrZstView::OnHqBaseInfo(const Notice& notice) {
  const std::optional<EVyrSinHqInfo> quote = baseQuoteOf(notice);
  if (!quote || !m_state.security.is(quote->setcode, quote->gpcode)) return;
  // A repeated quote is dropped here, which saves a repaint for each notice that brings nothing
  // new.
  if (quote == m_state.baseQuote || mode().showsPastDay()) return;
  m_state.baseQuote = quote;
  m_panes.setBaseQuote(*quote);
  redraw();
}

bool EVyrZstView::IsNowZstGn() const { return mode().onStockPage && mode().showsIndicators() && isVisible(); }

void EVyrZstView::showEvent(QShowEvent*) {
  if (IsNowZstGn()) appServices().setM_ggzstDelegate(this);
}

// While the auction was hidden, its data wasn't requested either.
void EVyrZstView::readOptions() {
  // Has to be read before the options are replaced, or the change from hidden to shown could not
  // be noticed below.
  const bool showedAuction = m_state.showsAuction();
  const bool isLightSkin = chartColoursOf(mode()).m_nstyle == 0;
  m_state.options = trendOptionsOf(VyrCore::sharedInstance().GetCustomSetting(), mode(), isLightSkin);
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  // A share outside 0 to 1, or exactly at either end, is ignored, and the value from the options
  // above stands.
  if (sizes.HP_Width1 > 0 && sizes.HP_Width1 < 1) m_state.options.sidePanelShare = sizes.HP_Width1;
  m_state.options.moveHeights = {sizes.HQDPZSTSZ_Span1, sizes.HQDPZSTSZ_ChartHeight, sizes.HQDPZSTSZ_Span2,
                                 sizes.HQDPZSTSZ_IndexHeight, sizes.HQDPZSTSZ_TimeHeight};
  // Cleared only at the moment the auction appears. This method runs before each paint, so
  // clearing it every time would keep forgetting that the auction has ended.
  if (m_state.showsAuction() && !showedAuction) m_state.series.auctionIsOver = false;
}

void EVyrZstView::handMinutesToPanes() {
  const TrendSeries& series = m_state.series;
  m_keepsArrow = false;
  // Without a quote or formulas the panes are given an empty set, so they don't go on showing the
  // minutes of an earlier state.
  if (!series.quote || !mode().runsFormulas()) return m_panes.setMinutes({});
  // Stays empty for a single day; only a chart of several days passes the dates along.
  std::vector<int> dates;
  if (mode().showsSeveralDays())
    for (const TrendDate& day : series.days) dates.push_back(day.date);
  m_panes.closeBefore = m_state.dayOfMinute(0).previousClose;
  m_panes.setQuote(*series.quote);
  m_panes.setMinutes(series.minutes, dates, series.minutesADay);
}

// The formula of the price pane may widen the range of the prices, or replace it.
TrendRanges EVyrZstView::layOutPanes(TrendRanges ranges) {
  // Minutes beyond the axis are cut off: with 240 across and 245 loaded, the panes lay out 241.
  const int minutes = std::min(int(m_state.series.minutes.size()), minutesAcross(m_state) + 1);
  PaneFrames frames{.axis = m_geometry.axisOfMinutes(minutes),
                    .prices = {.min = float(ranges.lowestPrice), .max = float(ranges.highestPrice)},
                    .middlePrice = middlePriceOf(m_state)};
  if (mode().runsFormulas()) frames.rects = m_geometry.panes;
  // Comes after the copy of all frames, which would otherwise bring the price pane's frame back.
  if (!m_state.options.showsMainIndicator) frames.rects[0] = {};
  const ValueRange prices = m_panes.layOut(frames);
  // If the panes leave the range alone, the original is returned, so its limits don't pass through
  // the rounding to float.
  if (prices == frames.prices) return ranges;
  ranges.lowestPrice = prices.min;
  ranges.highestPrice = prices.max;
  return ranges;
}

// Only the main chart of the stock page has marks.
OwnHolding EVyrZstView::markedHolding() const {
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  const bool isMainChart = mode().onStockPage && mode().showsIndicators() && !mode().showsSeveralDays();
  // An empty holding gives neither icons nor a cost line. If both settings are off, the holding
  // isn't even looked up; if one is on, the other's part is removed below.
  if (!isMainChart || !m_state.series.quote || !(settings.m_bjymm_fsbst || settings.m_bjymm_cbx)) return {};
  OwnHolding holding = ownHoldingOf(m_state.security.market, m_state.security.code);
  if (!settings.m_bjymm_fsbst) holding.trades.clear();
  if (!settings.m_bjymm_cbx) holding.cost = 0;
  return holding;
}

void EVyrZstView::writeLabels() {
  // This assignment starts the list afresh and the rest is appended, so it must stay first. The
  // legends later search the finished list for buttons that stand in their rows.
  m_labels = trendAxisLabels(picture());
  const TrendActions actions{.switchAuction = {this, &EVyrZstView::OnclickJhjj},
                             .openAfterHours = {this, &EVyrZstView::OnKcbPhView},
                             .dayBefore = {this, &EVyrZstView::OnStepDay, true},
                             .dayAfter = {this, &EVyrZstView::OnStepDay, false},
                             .foldLeft = {this, &EVyrZstView::OnSideArrow, Qt::LeftEdge},
                             .foldRight = {this, &EVyrZstView::OnSideArrow, Qt::RightEdge}};
  std::ranges::move(trendControls(picture(), actions), std::back_inserter(m_labels));
  addOwnerButtons();
  VyrCore& core = VyrCore::sharedInstance();
  const QString delay = quoteDelayNotice(
      m_state, {.namesProvider = core.GetCustomSetting().m_nggqsflag != 0, .isHongKongLive = core.GetGgL2Hqflag()});
  if (!delay.isEmpty()) m_labels.push_back(delayNoticeLabel(picture(), delay));
}

void EVyrZstView::writeCaption() {
  ChartLabels before = std::exchange(m_caption, drawZsCaption(picture(), cursorMinute(), m_cursor || m_keepsArrow));
  // Both the old and the new frames are refreshed: the old ones to wipe what stood there, the new
  // ones to show the text. The margins take in what reaches beyond a frame.
  for (const ChartLabels* labels : {&before, &m_caption})
    for (const ChartLabel& label : *labels) m_legendLayer->update(label.frame.toAlignedRect().adjusted(-2, -6, 10, 6));
}

void EVyrZstView::writeLegends() {
  // Emptied first, so that panes skipped below don't keep the legend of an earlier layout.
  m_legends = {};
  writeCaption();
  if (!mode().showsIndicators()) return;
  for (int pane = 0; pane < kPaneCount; ++pane) {
    const QRectF rect = m_geometry.withAuction(m_geometry.panes[std::size_t(pane)]);
    if (rect.isEmpty() || (pane == kFirstLowerPane && mode().isCompact)) continue;
    QRectF row(rect.left(), rect.top() - TrendGeometry::kLegendHeight + 2, rect.width(), 15);
    // The legend ends 5 pixels before the leftmost button in its row, whatever the order of the
    // labels. With buttons at 300 and 200 the row ends at 295, then at 195; the other way round
    // the one at 300 is no longer inside. Buttons within 20 pixels of the row's start don't count.
    for (const ChartLabel& button : m_labels)
      if (button.action && row.contains(button.frame.center()) && button.frame.left() > row.left() + 20)
        row.setRight(button.frame.left() - 5);
    m_legends[std::size_t(pane)] =
        m_panes.legend(pane, cursorMinute().value_or(-1),
                       {.row = row, .onTitle = m_chooser.titleActions()[std::size_t(pane)]}, picture().colours);
    m_legendLayer->update(row.toAlignedRect().adjusted(0, -2, 0, 2));
  }
}

// Holds references to the members and not copies, so it is cheap to make and must not outlive the
// chart. A picture made halfway through the preparation shows whatever has been computed by then.
TrendPicture EVyrZstView::picture() const {
  VyrCore& core = VyrCore::sharedInstance();
  return {.state = m_state,
          .geometry = m_geometry,
          .timeAxis = m_timeAxis,
          .scales = m_scales,
          .colours = chartColoursOf(mode()).colorcfg(),
          .theme = chartTheme(mode().form == TrendForm::landscape),
          .metrics = core.GetPosInfo()};
}

// The order matters: geometry needs the ranges, since the classic scale is as wide as its texts;
// the scales need the geometry and the panes' say on the range; the marks, moves and labels need
// the finished scales. Moving a step up would let it work with values of the previous paint.
void EVyrZstView::prepare() {
  readOptions();
  const TrendRanges ranges = trendRangesOf(m_state);
  const double scaleWidth = mode().form == TrendForm::classic ? classicScaleWidth(m_state, ranges) : 0;
  m_geometry = trendGeometryOf(m_state, bounds().size(), scaleWidth);
  m_timeAxis = trendTimeAxisOf(m_state, m_geometry);
  m_scales = TrendScales(m_state, m_geometry, layOutPanes(ranges));
  m_marks = trendTradeMarks(picture(), markedHolding());
  m_moves = moveMarksOf(picture());
  writeLabels();
  writeLegends();
  placeDayTabs();
  placeSidePanel();
  placeCross();
}

void EVyrZstView::draw(Canvas& canvas) {
  const TrendPicture trend = picture();
  // When the formula of the price pane takes over the prices, the area and the lines are left out,
  // but the grid and the auction remain.
  const bool showsPrices = !m_panes.replacesPrices();
  canvas.setFill(trend.colours.HQ_BACKCOLOR);
  canvas.fillRect(rect());
  if (m_geometry.pricePane().isEmpty()) return;

  paintAuctionArea(canvas, trend);
  // The opaque area would hide whatever was painted below it, so the pane's own background and the
  // grid follow it.
  if (showsPrices) paintPriceArea(canvas, trend);
  m_panes.paintBackground(canvas, 0, trend.colours);
  paintTrendGrid(canvas, trend, m_labels);
  paintAuctionPrices(canvas, trend);
  if (showsPrices) paintPriceLines(canvas, trend);
  paintAuctionVolumes(canvas, trend);
  // With formulas running, the lower panes paint their own contents, and the plain volume bars
  // would lie beneath them.
  if (!mode().runsFormulas()) paintMinuteVolumes(canvas, trend);
  for (int pane = 0; pane < kPaneCount; ++pane) m_panes.paint(canvas, pane, trend.colours);
  // Texts and buttons go above all curves; the moves and then the user's own trades come last, so
  // nothing in this picture covers a trade icon.
  paintLabels(canvas, m_labels);
  drawDpyd(canvas, m_moves);
  paintChartMarks(canvas, m_marks, trend.theme);
}
