/*
 * Turns the bar under the cursor into rows of caption and text, and places and paints the box that
 * shows them. `barDetails` makes the rows, `detailFrame` sizes the box for their number, and
 * `draw` paints as many as fit. Frame and painting both take the row height from
 * `detailRowHeight`, so they must go on sharing it, or rows would be cut off or leave a gap.
 */
#include "ui/charts/kline/bar_details.h"

#include <cmath>

#include "ui/charts/kline/chart_state.h"
#include "ui/charts/parts/chart_labels.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr double kDetailWidth = 150, kDetailMargin = 5;
constexpr int kLeastDetailRows = 5;  // the time and the four prices

// With 11 rows, a room of 180 gives 175 / 11, rounded down to 15. A room of 300 would give 26 and
// is held at 20, one of 120 would give 10 and is raised to 14, so that some rows no longer fit. No
// rows count as one, to avoid a division by zero.
double detailRowHeight(double room, int rows) {
  constexpr double least = 14, usual = 20;
  return std::clamp(std::floor((room - kDetailMargin) / std::max(rows, 1)), least, usual);
}

// The date is a number such as 20240305, giving "2024/3/5". The time counts seconds from midnight:
// 34260 is 9 hours and 1860 seconds, so "09:31".
QString momentText(const Analyse_Unit& bar, BarPeriod unit) {
  const int year = bar.date / 10000, month = bar.date / 100 % 100, day = bar.date % 100;
  if (!IsMinutePeriod(unit)) return QString::asprintf("%i/%i/%i", year, month, day);
  return QString::asprintf("%i/%i %02i:%02i", month, day, bar.time / 3600, bar.time % 3600 / 60);
}

// "0.35(2.41%)"; adjusted prices can be 0 or less, and nothing is a percentage of those.
QString distanceText(double distance, double reference, int decimals) {
  const QString text = priceText(distance, decimals);
  return reference > 0 ? text + "(" + percentText(distance * 100 / reference, std::clamp(decimals, 2, 3)) + ")" : text;
}

// The result is in units of ten thousand shares, and 0 means unknown. The bar's own figure goes
// first, by its size without the sign, unless the caller wants today's throughout.
float capitalOf(const Analyse_Unit& bar, DetailCapital capital) {
  constexpr float least = 0.00001f;
  if (!capital.alwaysToday && std::abs(bar.fSettle) > least) return std::abs(bar.fSettle);
  return capital.today > least ? capital.today : 0;
}

// What the bar of the cursor is compared with. A share's first day has the issue price, which only the quote knows.
float closeBefore(const KlineState& state) {
  const int cursor = state.window.cursor;
  if (cursor > 0) return state.series[cursor - 1].closep;
  const bool isFirstDay = state.quote && state.period.unit == BarPeriod::day && state.quote->closeP > 0 &&
                          state.series[cursor].date == state.quote->hqdate;
  // The first bar loaded has none before it. Outside the first-day case it is compared with its
  // own close, so its change reads as 0.
  return isFirstDay ? state.quote->closeP : state.series[cursor].closep;
}

QColor detailColour(const BarDetail& row, const ColourInfo& colours) {
  if (row.tone == BarDetail::Tone::caption) return colours.GGHQ2_NumColor;
  if (row.tone == BarDetail::Tone::volume) return colours.GGKPanKou_VolumeColor;
  if (row.direction == Direction::level) return colours.GGK_Level;
  return row.direction == Direction::rise ? colours.GGK_Up : colours.GGK_Down;
}

}  // namespace

// The cursor must be on a bar of the series. The order of the rows matters: a low box drops them
// from the end, and the first five are the ones `detailFrame` always makes room for.
std::vector<BarDetail> barDetails(const KlineState& state, DetailCapital capital) {
  using enum BarDetail::Tone;
  const Analyse_Unit& bar = state.series[state.window.cursor];
  const float before = closeBefore(state);
  const int decimals = state.decimals();
  const auto priceRow = [&](const QString& name, float value) {
    return BarDetail{name, priceText(value, decimals), figure, directionOf(value - before)};
  };
  // Futures and options carry the open interest and the settlement price in place of turnover and capital.
  const bool isContract = IsVolInStock(state.security.kind);
  // A volume of 1,500,000 with a capital of 10,000 means 1,500,000 of 100,000,000 shares, a
  // turnover of 1.5%. Without a known capital both rows keep their caption and stay blank.
  const double shares = capitalOf(bar, capital);
  const bool hasShares = !isContract && !state.isIndex() && shares > 0;
  return {
      {"时间", momentText(bar, state.period.unit), caption},
      priceRow("开盘价", bar.openp),
      priceRow("最高价", bar.highp),
      priceRow("最低价", bar.lowp),
      priceRow("收盘价", bar.closep),
      {"成交量", volumeText(bar.volumn / (state.isIndex() ? 1 : state.security.volumeUnit)), volume},
      {"成交额", isContract ? QString() : amountText(bar.amount)},
      {"涨跌", distanceText(double(bar.closep) - before, before, decimals), figure, directionOf(bar.closep - before)},
      {"振幅", distanceText(double(bar.highp) - bar.lowp, before, decimals)},
      {"换手率", hasShares ? percentText(bar.volumn / (shares * 10'000) * 100) : QString()},
      {"流通股", hasShares ? capitalText(shares) : QString()}};
}

// `rowCount` must be at least 5, as `std::clamp` needs ordered limits. A pane 120 high with 11
// rows gets rows of 14, of which 8 fit, and a box of 8 * 14 + 5 = 117. The box lies in the half
// away from the cursor.
QRectF detailFrame(const KlineState& state, double tagWidth, int rowCount) {
  const QRectF& pane = state.layout.prices();
  const double row = detailRowHeight(pane.height(), rowCount);
  const int rows = std::clamp(int((pane.height() - kDetailMargin) / row), kLeastDetailRows, rowCount);
  const bool goesLeft = state.axis.centreOf(state.window.cursor) > pane.center().x();
  // The indent shrinks in a narrow chart, or the box would cover the cursor's bar.
  const double indent = std::clamp(pane.width() / 2 - kDetailWidth, 0.0, tagWidth);
  return {goesLeft ? pane.left() + indent : pane.right() - kDetailWidth, pane.top(), kDetailWidth,
          rows * row + kDetailMargin};
}

void DataFxtDetailComponent::showDetail(std::vector<BarDetail> rows) {
  // The same rows again cause no repaint, so this may be called as often as the cursor is
  // reported.
  if (rows == m_rows) return;
  m_rows = std::move(rows);
  update();
}

void DataFxtDetailComponent::draw(Canvas& canvas) {
  const ColourInfo& colours = VyrCore::sharedInstance().GetColorInfo();
  const VyrColorSet& skin = VyrColorSet::sharedInstance();
  canvas.setFill(skin.GetColor("TOPBAR", "BackColor"));
  canvas.fillRect(rect());
  canvas.setStroke(skin.GetColor("SCGrid", "GGDivideColor"), 0.5);
  canvas.strokeRect(rect());

  ChartLabels labels;
  // The height is worked out again from the box itself. For the box of 117 and 11 rows it is 14
  // once more, and the loop stops before the ninth row, whose bottom would be at 128.5.
  QRectF frame(kDetailMargin, kDetailMargin / 2, width() - 2 * kDetailMargin,
               detailRowHeight(height(), int(m_rows.size())));
  for (const BarDetail& row : m_rows) {
    if (frame.bottom() > height()) break;
    // Caption and text share one frame, at its left and right ends. The text gets what the caption
    // leaves, less a gap of 3, and its font size is fitted to that.
    const double room = frame.width() - labelWidth(row.caption) - 3;
    labels.push_back({.text = row.caption, .frame = frame, .colour = colours.GGHQ4_LabTxtColor});
    labels.push_back({.text = row.text,
                      .frame = frame,
                      .colour = detailColour(row, colours),
                      .fontSize = fittedFontSize(row.text, room, 12, 9),
                      .alignment = Qt::AlignRight});
    frame.translate(0, frame.height());
  }
  paintLabels(canvas, labels);
}
