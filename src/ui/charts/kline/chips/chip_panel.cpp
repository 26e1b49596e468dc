/*
 * Places the chip panel beside the chart, asks for the distribution that fits the cross-hair and
 * shows it. followLayout and ShowChipInfo pass the bars to the memo, whose result comes later and
 * causes a redraw. prepare derives the scale, the rows and the labels from the chart's state, and
 * draw and the mouse handlers rely on them. The figures are kept apart from the other labels and
 * painted in paintEvent, so a new cross-hair price needs only one row painted again.
 */
#include "ui/charts/kline/chips/chip_panel.h"

#include <QMouseEvent>
#include <QPainter>

#include "ui/charts/kline/chart_state.h"
#include "ui/charts/kline/layout/axis_texts.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/charts/parts/chart_colour_sets.h"
#include "ui/charts/parts/image_buttons.h"
#include "ui/shell/core/core_object.h"

namespace {

constexpr double kChipPanelGap = 5, kHighestChipRow = 30, kLowestChipRow = 9;
constexpr int kChipTypes = 3;
constexpr double kChipButtonRow = 19;  // in landscape form

ChipOptions chipOptionsOf(const KlineState& state, const CustomSetting& settings) {
  const bool isContract = IsVolInStock(state.security.kind);  // no float; its bars carry a settlement price instead
  return {.decimals = state.decimals(),
          .isIndex = state.isIndex(),
          .capital = isContract ? 0 : state.floatCapital,
          .alwaysToday = isContract || settings.bvolTQ,
          .mostLevels = settings.nchip_maxfenb,
          .spread = ChipSpread(settings.nchip_cbmethod),
          .decay = settings.fchip_sjxs};
}

}  // namespace

bool offersChips(const KlineState& state, const CustomSetting& settings) {
  return settings.bmobilechip_gnflag && state.mode.onStockPage && !state.mode.tradeAnalysis;
}

// The order of the selector's titles matters: OnClick takes index 1 for the 70 % range.
EChipView::EChipView(const KlineState& state, Callback<> onClose, Callback<> onHelp)
    : m_state(state),
      m_onClose(std::move(onClose)),
      m_onHelp(std::move(onHelp)),
      m_selector(new EFxtSegment({"90%筹码", "70%筹码"}, &VyrCore::sharedInstance().GetFxtColorData())) {
  // Qt no longer clears the background with this attribute, so draw has to fill the whole panel.
  setAttribute(Qt::WA_OpaquePaintEvent);
  // Without tracking, Qt reports moves only while a button is held, and the cursor wouldn't change
  // over the buttons.
  setMouseTracking(true);
  keepPicture(true);
  addSubview(m_selector);
  m_selector->m_delegate = this;
  m_selector->SetFontSize(11);
  m_selector->setBfillresetflag(true);
  m_memo.onResult = {this, &View::redraw};
}

// The frame starts at y 0 and is as high as the chart's layout, which lets prepare use the chart's
// own y values. In a chart 800 wide with a side panel of 200, it reaches from 605 to 795. Without
// a side panel, left is held at right and the width is 0 instead of negative.
void EChipView::followLayout() {
  const KlineLayout& layout = m_state.layout;
  const double right = layout.size.width() - kChipPanelGap;
  const double left = std::min(layout.size.width() - m_state.panes.sidePanel + kChipPanelGap, right);
  setFrame({left, 0, right - left, layout.bottom()});
  ShowChipInfo();
  redraw();
}

void EChipView::ShowChipInfo() {
  if (m_state.series.empty()) return;
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  const VisibleWindow& window = m_state.window;
  // The bars end with the one under the cursor, so later ones don't count. At least the window's
  // number is taken, up to nmaxchipnum if that is more, but no more than exist. With the cursor at
  // 299, 60 bars in sight and a setting of 250, bars 50 to 299 are passed; with the cursor at 99,
  // bars 0 to 99.
  const int end = window.cursor + 1, count = std::min(std::max(window.count, settings.nmaxchipnum), end);
  m_memo.ask(m_state.series.bars().subspan(size_t(end - count), size_t(count)), chipOptionsOf(m_state, settings));

  const std::optional<double>& y = m_state.cross.y;
  const auto price = y ? std::optional(m_state.scale.priceAt(*y)) : std::nullopt;
  // The exchange comes first so that the price is stored even while another picture is shown, and
  // is right when the user turns back. Only the whole picture has a figure that depends on it, and
  // that stands in row 1.
  if (std::exchange(m_reading.crossPrice, price) == price || m_reading.type != ChipType::whole) return;
  prepareFigures();
  update(chipRow(m_rows, 1).toAlignedRect());
}

void EChipView::forget() {
  m_memo.forget();
  redraw();
}

void EChipView::setChipType(ChipType type) {
  if (std::exchange(m_reading.type, type) != type) redraw();
}

// A result holds both ranges, so switching needs no new computation.
void EChipView::OnClick(int, int index) {
  m_reading.shows70 = index == 1;
  redraw();
}

void EChipView::mousePressEvent(QMouseEvent* event) {
  const ChartLabel* button = labelAt(m_labels, locationOf(event));
  if (button && event->button() == Qt::LeftButton) button->action();
}

void EChipView::mouseMoveEvent(QMouseEvent* event) {
  View::mouseMoveEvent(event);
  setCursor(labelAt(m_labels, locationOf(event)) ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

// --- the picture ---

const ChartColours& EChipView::chipColours() const { return chartColourSet(m_state.mode.landscape).colorcfg(); }

// The order matters: the buttons need the scale's pane, the figures need the rows and the reading,
// and the selector's visibility depends on the figures.
void EChipView::prepare() {
  const QRectF& prices = m_state.layout.prices();
  m_scale = {{1, prices.top(), width() - 2.0, prices.height()}, m_state.scale.range};
  // What is left below the prices is shared among the rows. With a height of 400 and prices ending
  // at 276, (400 - 276 - 4) / 6 gives rows of 20. Rows are at most 30 high; below 9 there are
  // none, and the figures and the selector disappear.
  const double row = std::min(kHighestChipRow, (height() - prices.bottom() - 4) / kChipRows);
  m_rows = row < kLowestChipRow ? QRectF() : QRectF(1, height() - 1 - kChipRows * row, width() - 2, kChipRows * row);
  m_reading.decimals = m_state.decimals();
  m_reading.highestInSight = m_state.extremes.prices.max;
  m_reading.namesDate = m_state.mode.landscape && !m_state.options.layout.brokerProfile;

  // The two methods that follow only append, so labels of the last picture have to go first.
  m_labels.clear();
  prepareButtons();
  if (!m_state.series.empty()) preparePrices();
  prepareFigures();

  const QRectF place = chipRow(m_rows, kChipSelectorRow);
  const double high = std::min(place.height(), labelHeight() + 4);
  m_selector->setFrame({place.x() + 1, place.center().y() - high / 2, 2 * labelWidth("90%筹码") + 30, high});
  m_selector->setVisible(m_reading.type == ChipType::whole && !m_figures.empty());
  m_selector->setColours(&chartColourSet(m_state.mode.landscape));
  m_selector->changeScheme();
}

void EChipView::prepareButtons() {
  const bool isLandscape = m_state.mode.landscape;
  // In portrait form a fourth cell holds the close button. The types' numeric values serve as
  // places here and, plus one, in the names of the images.
  const double cell = double(width()) / (isLandscape ? kChipTypes : kChipTypes + 1), bottom = m_scale.pane.top();
  const double top = isLandscape ? bottom - kChipButtonRow : 0;
  const auto cellAt = [&](int place) { return QRectF(place * cell, top, cell, bottom - top); };
  const auto addButton = [&](const QRectF& area, const QString& name, Callback<> action) {
    m_labels.push_back(imageButtonIn(area, chartImage(name, isLandscape), std::move(action)));
    m_labels.back().frame.translate(0, -1);
  };
  for (const ChipType type : {ChipType::whole, ChipType::older, ChipType::recent})
    addButton(cellAt(int(type)), QString("ChipView%1_Normal").arg(int(type) + 1),
              {this, &EChipView::setChipType, type});
  if (!isLandscape) addButton(cellAt(kChipTypes), "chip_close", m_onClose);
  if (isLandscape && !m_state.options.layout.brokerProfile) {
    const QString title = "筹码分布";
    const QRectF frame(1, 0, labelWidth(title), top);
    m_labels.push_back({.text = title, .frame = frame, .colour = chipColours().CMFB_TitleTxtColor});
    addButton({frame.right(), 1, 26, top}, "ChipView_Help", m_onHelp);
  }

  // The mark under the chosen button is 24 wide and centred in its cell: with cells of 50, type 1
  // has its middle at 75 and the mark reaches from 63 to 87.
  const double middle = (int(m_reading.type) + 0.5) * cell;
  m_labels.push_back({.frame = {middle - 12, bottom - 2, 24, 2}, .background = chipColours().CMFB_BtnBorder_Sel});
}

void EChipView::preparePrices() {
  constexpr int steps = 4;
  const QRectF& pane = m_scale.pane;
  const double high = labelHeight();
  // Five prices need the height of six labels. This also keeps the limits of the clamp below in
  // order, as std::clamp requires.
  if (pane.height() < (steps + 2) * high) return;
  for (int step = 0; step <= steps; ++step) {
    const float share = float(step) / steps;
    // Prices fall from top to bottom: a range of 10 to 12 gives 12, 11.5, 11, 10.5 and 10. The
    // first and the last label are moved inwards so that they don't cross the pane's edges.
    const QString text = GetMainAxis(m_state.decimals(), std::lerp(m_scale.range.max, m_scale.range.min, share));
    const double top =
        std::clamp(pane.top() + share * pane.height() - high / 2, pane.top() + 1, pane.bottom() - high - 1);
    m_labels.push_back({.text = text,
                        .frame = {pane.right() - 2 - labelWidth(text), top, labelWidth(text), high},
                        .colour = chipColours().HQ_TIMECOLOR,
                        .background = EVyrGetData::GetNSColor3(chipColours().CMFB_BackColor, 0.7)});
  }
}

// Also called from ShowChipInfo without a new prepare, so it uses the rows and the reading as they
// stand. The figures stay empty without room or before there is a result.
void EChipView::prepareFigures() {
  const ChipDistribution& chips = m_memo.result();
  const bool hasFigures = !m_rows.isNull() && !chips.volumes.empty();
  m_figures = hasFigures ? chipFigures(chips, m_reading, m_rows, chipColours()) : ChartLabels();
}

void EChipView::draw(Canvas& canvas) {
  const ChartColours& colours = chipColours();
  const QRectF& pane = m_scale.pane;
  canvas.setFill(colours.CMFB_BackColor);
  canvas.fillRect(rect());
  canvas.setStroke(colours.CMFB_AxisColor, 0.5);
  canvas.strokeRect({0, pane.top(), double(width()), height() - pane.top()});
  canvas.line(0, pane.bottom() - canvas.pixel(), width(), pane.bottom() - canvas.pixel());
  DrawChip(canvas, m_memo.result(), m_reading.type, m_scale, colours);
  // Comes last because the prices lie over the long lines of the histogram.
  paintLabels(canvas, m_labels);
}

void EChipView::paintEvent(QPaintEvent* event) {
  // The base has to paint first, or its picture would cover the figures.
  View::paintEvent(event);
  QPainter painter(this);
  Canvas canvas(painter, size(), origin());
  paintLabels(canvas, m_figures);
}
