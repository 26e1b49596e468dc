/*
 * Keeps the chart's state and derives the picture from it. The setters change `m_state` and end in
 * a redraw; where the bars themselves no longer fit, `restartSeries` empties the series and has
 * the host supply a new page. `prepare` then computes layout, scales, labels and legends into
 * members, which `draw` and `paintEvent` only read. Choices shared between charts live in
 * `m_custom` and enter the state through `readSharedChoices`, at construction and whenever a
 * notice tells of a change.
 */
#include "ui/charts/kline/kline_chart.h"

#include <QPainter>

#include "formula/functions/frame/security_class.h"
#include "platform/base/notifications.h"
#include "ui/charts/kline/bar_details.h"
#include "ui/charts/kline/captions/caption.h"
#include "ui/charts/kline/captions/title_row.h"
#include "ui/charts/kline/chips/chip_panel.h"
#include "ui/charts/kline/controls/period_bar.h"
#include "ui/charts/kline/painting/base_painter.h"
#include "ui/charts/kline/painting/candle_painter.h"
#include "ui/charts/kline/painting/chart_label_set.h"
#include "ui/charts/parts/chart_colour_sets.h"
#include "ui/charts/parts/shared_choices.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"

namespace {

constexpr int kAdjustments = 3;

// A stored number outside 0 to 2 counts as no adjustment.
PriceAdjustment adjustmentOfSetting(int setting) {
  return setting >= 0 && setting < kAdjustments ? PriceAdjustment(setting) : PriceAdjustment::none;
}

}  // namespace

EVyrFxtView::EVyrFxtView(const QRectF& frame, bool onStockPage)
    : View(frame),
      m_custom(VyrCore::sharedInstance().GetCustomSetting()),
      m_cross(new EVyrCrossView(CrossLayout::kline, this)),
      m_details(new DataFxtDetailComponent) {
  // Without tracking, Qt reports moves only while a button is down, and hovering and the
  // cross-hair need the others too.
  setMouseTracking(true);
  // Qt then doesn't erase the background, so the painting must cover the whole chart.
  setAttribute(Qt::WA_OpaquePaintEvent);
  addSubview(m_cross);
  m_cross->addSubview(m_details);
  m_pointerTaker = &m_studies;
  m_state.mode.onStockPage = onStockPage;
  // Set before `HideFtFlag`, which reads the same setting through `setfqFlagx`, finds no change
  // and so doesn't restart the series during construction.
  m_state.adjustment = adjustmentOfSetting(m_custom.m_nfqflag);
  if (m_custom.m_nklinenum == -1) m_custom.m_nklinenum = kUsualVisibleBars;
  ResetDrawNum();
  HideFtFlag(false);
  NotificationCenter::shared().observe(this, kBaseQuoteNotice, &EVyrFxtView::OnHqBaseInfo);
  NotificationCenter::shared().observe(this, notice::kRedrawKline, &EVyrFxtView::OnSelfRefresh);
  NotificationCenter::shared().observe(this, notice::kOwnTradesChanged, [this] { redraw(); });
  observeKeys();
}

// --- what it shows ---

void EVyrFxtView::ReInitInfo(const QString& code, int setcode) {
  if (code == m_state.security.code && setcode == m_state.security.market) return;
  abandonPress();
  m_state.security = {
      .market = setcode,
      .code = code,
      .kind = VyrCore::sharedInstance().kindOf(setcode, code),
      .volumeUnit = code.isEmpty() ? 1 : std::max(1.0f, formula::CalcVolumeUnit(setcode, code.toStdString()))};
  m_state.quote.reset();
  m_state.overlay.clear();
  m_signals = {};
  m_cqcxview.reset();
  m_baseQuote.reset();
  m_state.floatCapital = 0;
  // `pane` advances in step with the substitutes, the first of which belongs to `kFirstLowerPane`.
  for (int pane = kFirstLowerPane; QString & substitute : m_volumeSubstitutes) {
    // Restore VOL, unless the user has chosen another formula since.
    if (!substitute.isEmpty() && m_panes.formulas().name(pane) == substitute) m_panes.formulas().SetInitZb("VOL", pane);
    substitute.clear();
    ++pane;
  }
  m_panes.setSecurity(setcode, code);
  m_breedPeriods = periodsOfKind(QString::fromStdString(std::string(securities::kindWord(m_state.security.kind))));
  // Assigned directly, because `setPeriod` would also send `changeFXTPara` to the host; the bars
  // are dropped below in either case.
  if (m_state.mode.vertical && !m_state.mode.isTile) m_state.period = m_breedPeriods.nearest(m_state.period);
  cleanDataAndZb();
}

void EVyrFxtView::setPeriod(KlinePeriod period) {
  if (std::exchange(m_state.period, period) != period) restartSeries();
}

void EVyrFxtView::ResetPeriod(const QString& identifier, int multiple) {
  if (const auto period = periodNamed(identifier, multiple)) setPeriod(*period);
}

void EVyrFxtView::ResetPeriod2(const QString& identifier, int multiple) {
  send(m_delegate, &FxtDelegate::switchToFxt3, periodNamed(identifier, multiple).value_or(KlinePeriod()));
}

void EVyrFxtView::setfqFlagx(PriceAdjustment adjustment) {
  // Compares what is shown, not what is chosen: where the choice has no effect on the chart, the
  // bars stay.
  const PriceAdjustment shown = m_state.shownAdjustment();
  m_state.adjustment = adjustment;
  if (m_state.shownAdjustment() != shown) restartSeries();
}

void EVyrFxtView::OnFqClick() {
  // Goes round 0, 1, 2, 0. Only the settings change here; `m_state` follows when
  // `readSharedChoices` reads them back.
  m_custom.nfqflag = m_custom.m_nfqflag = (int(m_state.adjustment) + 1) % kAdjustments;
  saveSharedChoices();
}

void EVyrFxtView::restartSeries() {
  // Comes first, because a host that answers `changeFXTPara` at once would otherwise have its new
  // page dropped.
  cleanDataAndZb();
  send(m_delegate, &FxtDelegate::changeFXTPara);
}

void EVyrFxtView::cleanDataAndZb() {
  abandonPress();
  // Must precede the clearing of the series: closing puts the cursor on the window's last bar and
  // rebuilds the legends from the state, which needs the old bars.
  CloseFxtCrosss();
  m_state.series.clear();
  m_state.window = {};
  m_state.interval.reset();
  m_studies.restart();
  if (m_chips) m_chips->forget();
  ResetDrawNum();
  onBarsChanged();
}

void EVyrFxtView::setMode(const KlineMode& mode) {
  const KlineMode before = std::exchange(m_state.mode, mode);
  if (mode == before) return;
  m_panes.isLandscape = mode.landscape;
  // These two decide which bars the chart needs. Other changes of mode keep the bars and need just
  // a new picture.
  if (mode.showsNetValues != before.showsNetValues || mode.adjustable != before.adjustable) restartSeries();
  redraw();
}

void EVyrFxtView::setPanes(const KlinePaneChoice& panes) {
  m_state.panes = panes;
  redraw();
}

void EVyrFxtView::HideFtFlag(bool hidden) {
  m_state.panes.hidden = hidden;
  m_state.panes.maximised.reset();
  readSharedChoices();
}

void EVyrFxtView::readSharedChoices() {
  const int panes = m_state.mode.onStockPage ? m_custom.nftnum_ggfxt : m_custom.nftnum_fxt;
  // The count stays 0 while the panes are hidden, so a change of settings can't bring them back.
  m_state.panes.count = m_state.panes.hidden ? 0 : panes;
  setfqFlagx(adjustmentOfSetting(m_custom.m_nfqflag));
  redraw();
}

void EVyrFxtView::SetInitZb(const QString& formula, int pane) {
  if (pane < 0 || pane >= kPaneCount) return;
  m_panes.formulas().SetInitZb(formula, pane);
  redraw();
}

void EVyrFxtView::setOverlayBars(std::vector<Analyse_Unit> bars) {
  m_state.overlay = std::move(bars);
  redraw();
}

void EVyrFxtView::markInterval(std::optional<KlineInterval> interval) {
  m_state.interval = interval;
  redraw();
}

void EVyrFxtView::changeScheme() {
  if (m_zqsegment) m_zqsegment->changeScheme();
  redraw();
}

void EVyrFxtView::OnHqBaseInfo(const Notice& notice) {
  const std::optional<EVyrSinHqInfo> quote = baseQuoteOf(notice);
  const KlineSecurity& security = m_state.security;
  // Drops quotes of other securities, and a repeated one, which would cost a refresh for nothing.
  if (!quote || quote->gpcode != security.code || quote->setcode != security.market || quote == m_baseQuote) return;
  m_baseQuote = quote;
  m_state.floatCapital = quote->ActiveCapital;
  m_panes.setBaseQuote(*quote);
  onBarsChanged();  // the latest bar of an index takes counts from the quote
}

void EVyrFxtView::OnSelfRefresh(const Notice& notice) {
  // KLINETYPE concerns every chart, whoever sent it; other notices count only when they come from
  // this chart.
  if (notice.isFrom(this) || notice.userInfo.value("PARA") == "KLINETYPE") readSharedChoices();
}

// --- the refresh chain ---

const ChartColours& EVyrFxtView::chartColours() const { return chartColourSet(m_state.mode.landscape).colorcfg(); }

const ColourInfo& EVyrFxtView::uiColours() const { return chartTheme(m_state.mode.landscape); }

// The steps build on each other: the layout needs the panel's width, the scales need the layout,
// and the legends need `m_legendLimit`, which the switches narrow before. The cross-hair comes
// last, since it takes its place from the new layout, axis and scale.
void EVyrFxtView::prepare() {
  m_state.options = klineOptionsOf(m_custom);
  // Set after the line above, which replaces the options whole.
  m_state.options.layout.hasMiddleBar = !m_breedPeriods.cells.empty();
  m_state.panes.sidePanel = chipPanelWidth();
  m_state.layout = klineLayout(size(), m_state.mode, m_state.panes, m_state.options.layout);
  prepareScales();
  m_gaps = markedGaps(m_state);
  prepareLabels();
  addButtons();
  addSideArrows();
  addHeadButtons();
  prepareMarks();
  prepareLegends();
  placePeriodBar();
  UpdateRightView();
  placeCross();
}

void EVyrFxtView::prepareScales() {
  KlineState& state = m_state;
  const QRectF& pane = state.layout.prices();
  const std::span<const Analyse_Unit> bars = state.series.bars();
  state.pitch = barPitch(pane.width(), state.window.count);
  state.axis = barAxisOf(state.window, state.series.size(), state.pitch, pane);
  state.extremes = extremesOf(bars, state.axis.bars);
  state.showsOverlay = wantsOverlay();

  PaneFrames frames{.rects = state.layout.panes, .axis = state.axis};
  frames.prices = priceRangeOf(state.extremes, bars, state.axis.bars,
                               state.showsOverlay ? state.overlay : std::span<const Analyse_Unit>());
  for (size_t index = 0; index < kPaneCount; ++index) {
    // Fixed panes hold their own legend, and the formula stays below it.
    if (const QRectF& legend = state.layout.legends[index]; state.mode.hasFixedPanes() && !legend.isNull())
      frames.rects[index].setTop(legend.bottom());
    if (state.panes.switchedOff[index] || (index == kPricePane && state.isDotLine())) frames.rects[index] = {};
  }
  // `layOut` returns the final price range. The scale spans the whole price pane, even where the
  // frame for its formulas was cut below the legend.
  state.scale = {pane, m_panes.layOut(frames)};
  state.showsPrices = !m_panes.replacesPrices();
}

void EVyrFxtView::prepareLabels() {
  m_labels = klineLabels(m_state, m_panes, chartColours(), uiColours());
  std::ranges::move(gapLabels(m_state, m_gaps, chartColours(), m_labels), std::back_inserter(m_labels));
  if (m_custom.m_nggqsflag == 1 && getMarketTypeFromSetCode(m_state.security) == KlineMarketType::hongKong &&
      send(m_delegate, &FxtDelegate::IsRealGgHq))
    m_labels.push_back(quoteSourceLabel(m_state, chartColours()));

  m_legendLimit = m_state.mode.vertical ? width() - m_state.panes.sidePanel - 5 : m_state.layout.prices().right();
  if (m_custom.bvobeflag && m_state.mode.vertical) return;  // `addButtons` puts its switches before the legend
  int slot = 0;
  // Each switch pulls the legend's limit to 5 points before its own left edge: one at 560 lowers
  // 595 to 555. A missing label takes no slot, so the adjustment gets slot 1 beside the chips and
  // 0 without them.
  const auto addSwitch = [&](std::optional<ChartLabel> label, void (EVyrFxtView::*action)()) {
    if (!label) return;
    label->action = {this, action};
    m_legendLimit = std::min(m_legendLimit, label->frame.left() - 5);
    m_labels.push_back(*label);
    ++slot;
  };
  const bool framed = m_custom.bvobeflag || m_custom.m_bZstFxtBtn_Frame;
  if (offersChips(m_state, m_custom))
    addSwitch(chipLabel(m_state, uiColours(), framed, m_wantsChips), &EVyrFxtView::OnChipClick);
  addSwitch(adjustmentLabel(m_state, uiColours(), framed, slot), &EVyrFxtView::OnFqClick);
}

// Runs in each refresh and also when the cursor moves, so it reads `m_legendLimit` but must not
// narrow it further.
void EVyrFxtView::prepareLegends() {
  const bool choosesFormulas = m_state.mode.vertical || m_state.mode.landscape;
  m_legends = drawCaption(m_state, m_panes, m_legendLimit, chartColours(),
                          choosesFormulas ? m_chooser.titleActions() : KlineTitleActions());
  m_title = klineTitleLabels(
      {m_state, m_panes, m_custom, chartColours(), uiColours(), m_baseQuote ? &*m_baseQuote : nullptr}, m_legendLimit);
}

// --- painting ---

void EVyrFxtView::draw(Canvas& canvas) {
  const ChartColours& colours = chartColours();
  paintKlineBase(canvas, m_state, colours, uiColours());
  if (!m_state.series.empty()) {
    canvas.painter().save();
    // Confines background, gaps and candles to the price pane. The clip must be undone before the
    // loop below, whose lower panes lie outside it.
    canvas.painter().setClipRect(m_state.layout.prices().toAlignedRect(), Qt::IntersectClip);
    m_panes.paintBackground(canvas, kPricePane, colours);
    paintGaps(canvas, m_state, m_gaps, colours.GGK_QK);
    // Outside a dot line, a formula that replaces the prices leaves out both the candles and the
    // overlay.
    if (m_state.isDotLine()) {
      paintDotLine(canvas, m_state, colours.HQ_KPCOLOR);
    } else if (m_state.showsPrices) {
      paintCandles(canvas, m_state, colours);
      if (m_state.showsOverlay)
        paintOverlayCandles(canvas, m_state, uiColours().PZDJSZ_FxtDjColor1, colours.HQ_BACKCOLOR);
    }
    canvas.painter().restore();
    for (int pane = 0; pane < kPaneCount; ++pane) m_panes.paint(canvas, pane, colours);
    m_studies.DrawLineTool(canvas, colours);
  }
  paintLabels(canvas, m_labels);
  paintChartMarks(canvas, m_marks, uiColours());
}

void EVyrFxtView::paintEvent(QPaintEvent* event) {
  View::paintEvent(event);
  // Made only after the base class has painted, since a widget can have just one active painter.
  // The legends and the title go on top here, apart from `draw`, so a cursor move repaints their
  // rows without running it.
  QPainter painter(this);
  Canvas canvas(painter, size(), origin());
  for (const ChartLabels& legend : m_legends) paintLabels(canvas, legend);
  if (!m_title.empty()) paintLabels(canvas, m_title);
}

// --- events ---

void EVyrFxtView::showEvent(QShowEvent* event) {
  View::showEvent(event);
  if (m_state.mode.onStockPage) appServices().setM_ggfxtDelegate(this);
}

void EVyrFxtView::hideEvent(QHideEvent* event) {
  View::hideEvent(event);
  // A hidden chart may never get the release, so the press and any run end here.
  abandonPress();
  if (m_state.mode.onStockPage) NotificationCenter::shared().post(notice::kDrawingChartHidden);
}
