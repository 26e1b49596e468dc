// What a chart shall draw at each bar: candles, sticks, icons, texts, colours. Most functions hand their arguments on
// as the lines of the drawing, in their order, and see to it that nothing is drawn where something is missing.
//
// Colours are numbers, 0xBBGGRR. A text arrives as its place in the formula's list of texts, counted from 1, and
// leaves as the place counted from 0.
#include <algorithm>
#include <optional>

#include "formula/functions/families.h"
#include "formula/functions/frame/straight_line.h"

namespace formula {
namespace {

// How the arguments become lines.
struct Layout {
  int needed = 0;    // so many arguments, from the first on, must have a value, or nothing is drawn
  int content = -1;  // the line with what is drawn: it only has a value where something is
  bool contentIsText = false;
  bool hasCondition = true;  // line 0 is 0 where nothing is drawn; without it no line has a value there
};

template <Layout layout>
void draw(CCalcContext&, Block& out, Arguments in) {
  const int lines = int(in.size());
  for (int number = 0; number < lines; ++number) {
    const float shift = number == layout.content && layout.contentIsText ? 1 : 0;
    std::ranges::transform(in[std::size_t(number)], out.line(number).begin(),
                           [=](float value) { return isValid(value) ? validOrNothing(value - shift) : kInvalid; });
  }
  for (std::size_t bar = 0; bar < out.bars(); ++bar) {
    bool isComplete = true;
    for (int number = 0; number < layout.needed; ++number) isComplete &= isValid(in[std::size_t(number)][bar]);
    if (isComplete) continue;
    for (int number = 0; number < lines; ++number)
      if (number == layout.content || !layout.hasCondition) out.line(number)[bar] = kInvalid;
    if (layout.hasCondition) out.line()[bar] = 0;
  }
}

// Lines of a given slope, each from the price at a bar where the condition holds.
void slantedLines(CCalcContext&, Block& out, Arguments in) {
  const Series condition = in[0];
  const float direction = validOrNothing(std::trunc(lastValue(in[4])));
  std::size_t end = condition.size();
  while (end > 0 && !isValid(condition[end - 1])) --end;
  for (std::size_t bar = firstValid(condition); bar < end; ++bar) {
    if (isNearZero(condition[bar])) continue;
    for (int line = 0; line < 3; ++line) out.line(line)[bar] = validOrNothing(in[std::size_t(line) + 1][bar]);
    out.line(3)[bar] = direction;
  }
}

// Through the prices at the bars where the condition is 1. After the last of them the line goes on.
void polyline(CCalcContext&, Block& out, Arguments in) {
  const Series condition = in[0], price = in[1];
  const Line result = out.line();
  std::optional<Point> corner;
  std::optional<StraightLine> line;
  for (std::size_t bar = 0; bar < result.size(); ++bar) {
    if (!isNearZero(condition[bar] - 1) || !isValid(price[bar])) continue;
    result[bar] = validOrNothing(price[bar]);
    if (corner) {
      line = {*corner, {bar, price[bar]}};
      for (std::size_t between = corner->bar + 1; between < bar; ++between) result[between] = line->at(between);
    }
    corner = {bar, price[bar]};
  }
  if (!line) return;
  for (std::size_t bar = line->end.bar + 1; bar < result.size(); ++bar) result[bar] = line->at(bar);
}

// --- line segments ---

float lowestOf(Series a, Series b) {
  float lowest = std::numeric_limits<float>::max();
  for (const Series series : {a, b})
    for (const float value : series)
      if (isValid(value)) lowest = std::min(lowest, value);
  return lowest;
}

// The latest bar before `end` at which the condition holds and there is a price.
std::optional<Point> latestPoint(Series condition, Series price, std::size_t end) {
  while (end-- > 0)
    if (isTrue(condition[end]) && isValid(price[end])) return Point{end, price[end]};
  return std::nullopt;
}

// From each bar with the first condition to the next one with the second, from the latest to the earliest. Lines that
// expand go on until the next line begins, with one bar left free between the two. No line goes below all prices.
void segments(CCalcContext&, Block& out, Arguments in) {
  const Line result = out.line();
  const float lowest = lowestOf(in[1], in[3]), expand = lastValue(in[4]);
  const bool expands = isTrue(expand);
  std::size_t rest = result.size();
  while (const auto end = latestPoint(in[2], in[3], rest)) {
    const auto start = latestPoint(in[0], in[1], end->bar);
    if (!start) break;
    const StraightLine line{*start, *end};
    for (std::size_t bar = start->bar; bar < result.size() && (expands || bar <= end->bar); ++bar) {
      if (expands && isValid(result[bar])) {
        result[bar - 1] = kInvalid;
        break;
      }
      const float value = line.at(bar);
      result[bar] = lowest >= value + tolerance(value) ? kInvalid : value;
    }
    rest = start->bar + 1;
  }
}

void colour(CCalcContext&, Block& out, Arguments in) {
  const auto byte = [](float value) { return truncated(value) & 0xFF; };
  const Line result = out.line();
  for (std::size_t bar = 0; bar < result.size(); ++bar)
    result[bar] = float(byte(in[0][bar]) | byte(in[1][bar]) << 8 | byte(in[2][bar]) << 16);
}

constexpr Layout asGiven, candle{.needed = 4, .hasCondition = false}, stick{.needed = 4}, icon{.needed = 3},
    text{.needed = 3, .content = 2, .contentIsText = true}, number{.needed = 3, .content = 2},
    fixedText{.needed = 5, .content = 4, .contentIsText = true}, fixedNumber{.needed = 5, .content = 4},
    background{.needed = 4, .content = 4, .contentIsText = true};

constexpr Function drawingFunctions[] = {
    {"DRAWKLINE", "", 0, Shape::drawKLine, "K线", draw<candle>},
    {"STICKLINE", "", 0, Shape::stickLine, "柱状线", draw<stick>},
    {"DRAWICON", "", 0, Shape::drawIcon, "图标", draw<icon>},
    takingTexts(0b100, {"DRAWTEXT", "", 0, Shape::drawText, "文字", draw<text>}),
    {"DRAWBAND", "", 0, Shape::drawBand, "画带状线", draw<asGiven>},
    {"DRAWNUMBER", "", 0, Shape::drawNumber, "画数字", draw<number>},
    takingTexts(0b10000, {"DRAWTEXT_FIX", "", 0, Shape::drawTextFixed, "定点文字", draw<fixedText>}),
    {"DRAWNUMBER_FIX", "", 0, Shape::drawNumberFixed, "画定点数字", draw<fixedNumber>},
    takingTexts(0b100, {"DRAWBMP", "", 0, Shape::drawBitmap, "画图片", draw<text>}),
    takingTexts(0b10000, {"DRAWGBK", "", 0, Shape::drawBackground, "填充背景", draw<background>}),
    {"DRAWRECTREL", "", 0, Shape::drawRectangle, "相对位置上画矩形", draw<asGiven>},
    {"DRAWSL", "", 0, Shape::drawSlantedLine, "斜线", slantedLines},
    {"DRAWGBK_DIV", "", 0, Shape::drawDividedBackground, "填充部分背景", draw<asGiven>},
    {"PARTLINE", "", 0, Shape::partLine, "[新]条件颜色线", draw<asGiven>},
    {"DRAWLINE", "", 0, Shape::five, "直线段", segments},
    {"PLOYLINE", "", 0, Shape::two, "折线段", polyline},
    {"RGB", "", 0, Shape::three, "自定色", colour},
};

}  // namespace

FunctionFamily drawing() { return drawingFunctions; }

}  // namespace formula
