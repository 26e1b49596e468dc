/*
 * Reads an `IndicatorLine` at one bar and turns its columns into values and figures. The getters
 * for candles, sticks, bands and the like first check the line's drawing, most of them also a
 * condition or values, and give nothing when a check fails. `reach` condenses the same columns
 * into the span that the pane's scale has to cover. A column or bar that doesn't exist reads as
 * `kInvalid`, so lines without values need no case of their own.
 */
#include "ui/charts/indicators/indicator_series.h"

#include <algorithm>

#include "ui/theme/chart_colours.h"

using formula::isValid;
using formula::kInvalid;

namespace {

constexpr int kIconCount = 42;

// "No value" and numbers below zero are 0.
int naturalOf(float value) { return std::max(formula::truncated(value), 0); }
QColor packedColourOf(float value) { return EVyrGetData::GetNSColor2(std::uint32_t(naturalOf(value))); }

std::pair<float, float> extremesOf(std::initializer_list<float> values) {
  std::pair extremes{kInvalid, kInvalid};
  for (const float value : values) {
    if (!isValid(value)) continue;
    if (!isValid(extremes.first)) extremes = {value, value};
    extremes = {std::min(extremes.first, value), std::max(extremes.second, value)};
  }
  return extremes;
}

}  // namespace

// A condition counts at 1, give or take 0.001: 0.9995 holds, 2 doesn't.
bool zb_Unit::holds() const { return std::abs(double(at(0)) - 1) < 0.001; }

bool zb_Unit::hasValues(std::initializer_list<int> columns) const {
  return std::ranges::all_of(columns, [&](int column) { return isValid(at(column)); });
}

QColor zb_Unit::GetLineColour() const { return packedColourOf(at(1)); }

std::pair<float, float> zb_Unit::reach() const {
  switch (m_line.drawing) {
    case Drawing::value: return m_line.style == LineStyle::hidden ? extremesOf({}) : extremesOf({at(0)});
    case Drawing::candle: return extremesOf({at(0), at(2)});
    case Drawing::stick: return at(0) == 0 ? extremesOf({}) : extremesOf({at(1), at(2)});
    // The previous bar's edges count too. At bar 0 the index -1 turns into a huge `size_t`, which
    // `at` reads as no value.
    case Drawing::band: return extremesOf({at(0), at(2), at(0, m_bar - 1), at(2, m_bar - 1)});
    case Drawing::slope: return extremesOf({at(0)});
    case Drawing::icon:
    case Drawing::image:
    case Drawing::text:
    case Drawing::number: return extremesOf({markValue().value_or(kInvalid)});
    default: return extremesOf({IsBuySellType(m_line.drawing) ? markValue().value_or(kInvalid) : kInvalid});
  }
}

std::optional<zb_Unit::Candle> zb_Unit::GetKValue() const {
  if (m_line.drawing != Drawing::candle || !hasValues({0, 1, 2, 3})) return std::nullopt;
  return Candle{at(0), at(1), at(2), at(3)};
}

std::optional<zb_Unit::Stick> zb_Unit::GetStickValue() const {
  if (m_line.drawing != Drawing::stick || !holds() || !hasValues({1, 2})) return std::nullopt;
  // Width and hollow apply to the whole line and are read at its last bar. Hollow 0 gives a solid
  // stick, -1 a dashed one, 1 a hollow one.
  const float width = at(3, m_line.lastBar), hollow = at(4, m_line.lastBar);
  const Stick::Fill fill = formula::isNearZero(hollow)       ? Stick::Fill::solid
                           : formula::isNearZero(hollow + 1) ? Stick::Fill::dashed
                                                             : Stick::Fill::hollow;
  return Stick{at(1), at(2), isValid(width) ? width : 0, fill};
}

std::optional<zb_Unit::Band> zb_Unit::GetBandValue() const {
  if (m_line.drawing != Drawing::band || !hasValues({0, 2})) return std::nullopt;
  return Band{at(0), at(2), packedColourOf(at(1, m_line.lastBar)), packedColourOf(at(3, m_line.lastBar))};
}

std::optional<zb_Unit::Background> zb_Unit::GetGbkValue() const {
  if ((m_line.drawing != Drawing::background && m_line.drawing != Drawing::stripes) || !holds()) return std::nullopt;
  const auto constant = [&](int column) { return at(column, m_line.firstBar); };
  // Two colours of 0, which missing ones count as too, call for the image.
  const bool isImage = naturalOf(constant(1)) == 0 && naturalOf(constant(2)) == 0;
  return Background{.from = packedColourOf(constant(1)),
                    .to = packedColourOf(constant(2)),
                    .image = isImage ? GetTextString() : QString(),
                    .isStretched = naturalOf(constant(5)) != 0,
                    .isHorizontal = naturalOf(constant(3)) == 1};
}

std::optional<zb_Unit::Rectangle> zb_Unit::GetRectRelValue() const {
  if (m_line.drawing != Drawing::rectangle) return std::nullopt;
  // There is no condition here: each bar gives the same rectangle, read at the first bar, with
  // edges below 0 raised to 0.
  const auto edge = [&](int column) { return std::max(formula::rounded(at(column, m_line.firstBar)), 0); };
  return Rectangle{edge(0), edge(1), edge(2), edge(3), packedColourOf(at(4, m_line.firstBar))};
}

std::optional<zb_Unit::Slope> zb_Unit::GetSLValue() const {
  if (m_line.drawing != Drawing::slope || !hasValues({0, 1, 2}) || std::abs(at(0)) <= 0.0001f) return std::nullopt;
  enum Direction { right, left, both };
  // Direction 0 goes right, 1 left and 2 both ways; at 3 both flags stay false.
  const int direction = formula::truncated(at(3));
  return Slope{at(0), at(1), at(2), direction == right || direction == both, direction == left || direction == both};
}

std::optional<float> zb_Unit::markValue() const {
  return holds() && hasValues({1}) ? std::optional(at(1)) : std::nullopt;
}

std::optional<zb_Unit::FixedPlace> zb_Unit::fixedPlace() const {
  return holds() && hasValues({1, 2}) ? std::optional(FixedPlace{at(1), at(2)}) : std::nullopt;
}

int zb_Unit::GetIconValue_type() const {
  const float icon = at(2, m_line.lastBar);
  // The last bar's icon serves the whole line, and this bar's own only where that is missing. Icon
  // 45 wraps to 45 % 42 = 3.
  return formula::truncated(isValid(icon) ? icon : at(2)) % kIconCount;
}

QString zb_Unit::GetTextString() const {
  // Cuts the number as `textsOf` did when it filled the keys; a number without an entry gives an
  // empty text.
  return m_line.texts.value(formula::truncated(at(textColumnOf(m_line.drawing))));
}

float zb_Unit::GetNum() const { return at(m_line.drawing == Drawing::fixedNumber ? 4 : 2); }

// `ProcessCalc` uses this to decide which texts to fetch, so a drawing left out here gets none.
int zb_Unit::textColumnOf(Drawing drawing) {
  if (drawing == Drawing::text || drawing == Drawing::image) return 2;
  return drawing == Drawing::fixedText || drawing == Drawing::background ? 4 : -1;
}
