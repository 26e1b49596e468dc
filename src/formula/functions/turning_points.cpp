// Where prices turn: the zigzag line with its peaks and troughs, parabolic stop-and-reverse, and the lock factor.
//
// The zigzag knows the future: a turning point shows only by what comes after it, and the last stretch of the line
// moves with every new bar.
#include <algorithm>
#include <optional>

#include "formula/engine/calculation_context.h"
#include "formula/functions/families.h"
#include "formula/functions/frame/security_class.h"
#include "formula/functions/frame/sliding_window.h"
#include "formula/functions/frame/straight_line.h"

namespace formula {
namespace {

// By more than the tolerance.
constexpr bool liesAbove(float a, float b) { return a - tolerance(a) >= b; }
constexpr bool liesBelow(float a, float b) { return b >= a + tolerance(a); }

// --- zigzag ---

// How far a price must go for the line to turn: a part of it, or an amount.
struct Reversal {
  float size;
  bool isPercent;

  float needed(float price) const { return isPercent ? size * std::abs(price) : size; }
  float way(float from, float to) const { return isPercent ? (to - from) * 100 : to - from; }
};

// Draws the line over prices without gaps, from the first bar that has one.
class Zigzag {
 public:
  Zigzag(Series price, std::size_t first, Reversal reversal, Line out)
      : price_(price), reversal_(reversal), out_(out), anchor_(first), candidate_(first) {}

  void draw() {
    const std::size_t last = price_.size() - 1;
    const float start = price_[anchor_];
    std::size_t bar = anchor_ + 1;
    while (bar < last && std::abs(reversal_.way(start, price_[bar])) < reversal_.needed(start)) ++bar;
    if (bar < last) {
      candidate_ = bar;
      isRising_ = price_[bar] > start;
      while (++bar < last) look(bar);
      const float end = price_[last], extreme = price_[candidate_];
      if (candidate_ == last - 1 && (isRising_ ? end + tolerance(end) > extreme : extreme > end - tolerance(end)))
        candidate_ = last;
    }
    lineTo(candidate_);
    lineTo(last);
  }

 private:
  // A local peak or trough goes on with the present move or, when it is far enough away, ends it.
  void look(std::size_t bar) {
    const float price = price_[bar], margin = tolerance(price);
    const auto [lower, higher] = std::minmax(price_[bar - 1], price_[bar + 1]);
    const bool isPeak = price + margin > higher;
    if (!isPeak && !(lower > price - margin)) return;
    const float extreme = price_[candidate_];
    if (isPeak == isRising_) {
      if (isRising_ ? liesAbove(price, extreme) : liesBelow(price, extreme)) candidate_ = bar;
      return;
    }
    const float way = isRising_ ? reversal_.way(price, extreme) : reversal_.way(extreme, price);
    if (!(reversal_.needed(extreme) < way + tolerance(way))) return;
    lineTo(candidate_);
    candidate_ = bar;
    isRising_ = !isRising_;
  }

  void lineTo(std::size_t bar) {
    const StraightLine line{{anchor_, price_[anchor_]}, {bar, price_[bar]}};
    for (; anchor_ < bar; ++anchor_) out_[anchor_] = line.at(anchor_);
    out_[bar] = price_[bar];
  }

  Series price_;
  Reversal reversal_;
  Line out_;
  std::size_t anchor_;     // the last turning point
  std::size_t candidate_;  // the highest bar since then, or the lowest
  bool isRising_ = true;
};

// The number that stands for a price of the bars: 0 open, 1 high, 2 low, 3 close. None when the last values differ.
std::optional<int> priceKind(Series kind) {
  const Series last = kind.last(std::min<std::size_t>(kind.size(), 11));
  for (std::size_t i = 0; i + 1 < last.size(); ++i)
    if (!isValid(last[i]) || !isNearZero(last[i + 1] - last[i])) return std::nullopt;
  return lastWhole(kind);
}

// The prices that the argument means. A bar without one has that of the bar before.
void fillPrices(const CCalcContext& context, Series kind, Line price) {
  const int number = priceKind(kind).value_or(-1);
  for (std::size_t bar = 0; bar < price.size(); ++bar) {
    const tag_BarInfo& record = context.pBars[bar];
    const float value = validOrNothing(number == 0   ? record.open
                                       : number == 1 ? record.high
                                       : number == 2 ? record.low
                                       : number == 3 ? record.close
                                                     : kind[bar]);
    price[bar] = bar > 0 && !isValid(value) ? price[bar - 1] : value;
  }
}

// 0 where there is no line. Gives the first bar that has one; the length of the series when none does.
std::size_t zigzagLine(CCalcContext& context, Arguments in, bool isPercent, Line out) {
  std::ranges::fill(out, 0.0f);
  const Reversal reversal{lastValue(in[1]), isPercent};
  const BlockPointer prices = context.AllocOutputLines();
  if (!prices || !isValid(reversal.size) || reversal.size - tolerance(reversal.size) < 0) return out.size();
  fillPrices(context, in[0], prices->line());
  const std::size_t first = firstValid(prices->line());
  if (first < out.size()) Zigzag(prices->line(), first, reversal, out).draw();
  return first;
}

template <bool isPercent>
void zigzag(CCalcContext& context, Block& out, Arguments in) {
  zigzagLine(context, in, isPercent, out.line());
}

enum class Turn { peak, trough };
enum class TurnFigure { value, bars };

// The M-th last turning point of the zigzag at every bar. Troughs are the peaks of the line upside down.
template <Turn turn, TurnFigure show>
void lastTurn(CCalcContext& context, Block& out, Arguments in) {
  const std::int32_t which = lastWhole(in[2]);
  const BlockPointer zigzag = context.AllocOutputLines();
  if (which < 1 || !zigzag) return;
  const Line line = zigzag->line(), result = out.line();
  const std::size_t first = zigzagLine(context, in, true, line);
  const auto height = [=](std::size_t bar) { return turn == Turn::peak ? line[bar] : -line[bar]; };
  const auto falls = [=](std::size_t bar) { return liesBelow(height(bar), height(bar - 1)); };
  const auto rises = [=](std::size_t bar) { return liesAbove(height(bar), height(bar - 1)); };

  std::size_t bar = first + 1;
  while (bar < line.size() && falls(bar)) ++bar;
  const std::size_t foot = bar - 1;
  while (bar < line.size() && rises(bar)) ++bar;
  const std::size_t top = bar - 1;

  std::vector<std::size_t> peaks;
  if (top > foot) peaks.push_back(top);
  for (bar = top; bar < line.size(); ++bar) {
    if (bar > top && bar + 1 < line.size() && falls(bar + 1) && !falls(bar)) peaks.push_back(bar);
    if (peaks.size() < std::size_t(which)) continue;
    const std::size_t peak = peaks[peaks.size() - std::size_t(which)];
    result[bar] = show == TurnFigure::value ? line[peak] : float(bar - peak);
  }
}

// --- stop-and-reverse ---

// What a price that a bar lacks is here: no comparison holds for it, and it is never the highest nor the lowest.
constexpr float kNoPrice = std::numeric_limits<float>::quiet_NaN();

struct Range {
  float high = kNoPrice, low = kNoPrice;

  static Range of(const tag_BarInfo& bar) {
    return {isValid(bar.high) ? bar.high : kNoPrice, isValid(bar.low) ? bar.low : kNoPrice};
  }
  friend Range operator+(const Range& a, const Range& b) {
    return {std::fmax(a.high, b.high), std::fmin(a.low, b.low)};
  }
};

// A line below the price that closes in on it, the faster the more new highs there are. Where the price falls through
// the line, the line goes on above it, and the other way round.
void stopAndReverse(const CCalcContext& context, Arguments in, Line out) {
  const std::int32_t start = lastWhole(in[0]);
  const float step = lastValue(in[1]) / 100, limit = lastValue(in[2]) / 100;
  if (start < 1 || start >= context.nBars || !(step >= 0) || !(limit >= 0)) return;
  Range before = Range::of(context.pBars[0]);
  float line = before.low, extreme = before.high, speed = step;
  for (const tag_BarInfo& bar : context.pBars.subspan(1, std::size_t(start) - 1)) {
    before = Range::of(bar);
    line = std::fmin(line, before.low);
  }
  out[std::size_t(start) - 1] = validOrNothing(line);
  bool isRising = true;
  const auto speedUp = [&](float newExtreme) {
    extreme = newExtreme;
    speed = std::min(speed + step, limit);
  };
  for (std::size_t bar = std::size_t(start); bar < out.size(); ++bar) {
    const Range now = Range::of(context.pBars[bar]), both = before + now;
    const bool turns = isRising ? liesBelow(now.low, line) : liesAbove(now.high, line);
    if (turns) {
      // The way down starts from the highest price, the way up from the line.
      line = isRising ? std::fmax(both.high, extreme + (now.low - extreme) * step)
                      : std::fmin(both.low, line + (now.high - extreme) * step);
      extreme = isRising ? now.low : now.high;
      speed = step;
      isRising = !isRising;
    } else {
      if (isRising && liesAbove(now.high, extreme)) speedUp(now.high);
      if (!isRising && liesBelow(now.low, extreme)) speedUp(now.low);
      line += speed * (extreme - line);
      line = isRising ? std::fmin(line, both.low) : std::fmax(line, both.high);
    }
    out[bar] = validOrNothing(line);
    before = now;
  }
}

void parabolic(CCalcContext& context, Block& out, Arguments in) { stopAndReverse(context, in, out.line()); }

// 1 where the close rises through the line, -1 where it falls through it.
void parabolicTurns(CCalcContext& context, Block& out, Arguments in) {
  const Line result = out.line();
  stopAndReverse(context, in, result);
  bool wasBelow = false;
  for (std::size_t first = firstValid(result), bar = first; bar < result.size(); ++bar) {
    const float line = result[bar], close = context.pBars[bar].close;
    const bool below = liesAbove(line, close), above = liesBelow(line, close);
    result[bar] = bar == first ? 0 : above && wasBelow ? 1 : below && !wasBelow ? -1 : 0;
    wasBelow = below;
  }
}

// A line that closes in on each bar's own high or low, without a limit to its speed.
void newParabolic(CCalcContext& context, Block& out, Arguments in) {
  if (context.nBars < 1) return;
  const std::int32_t length = truncated(in[0].front());
  const Series step = in[1];
  if (length < 1 || length > context.nBars || !(step[0] >= 0)) return;
  const std::span bars = context.pBars;
  const Line result = out.line();
  std::vector<Range> windows(bars.size());  // of the last `length` bars
  slideWindow(
      0, bars.size(), std::size_t(length), [=](std::size_t bar) { return Range::of(bars[bar]); },
      [&](std::size_t bar, const Range& window) { windows[bar] = window; });

  std::size_t bar = std::size_t(length) - 1;
  bool isRising = bar == 0 || !liesBelow(bars[bar].close, bars[bar - 1].close), hasGoneOn = false;
  float line = isRising ? windows[bar].low : windows[bar].high, speed = step[0] / 1000;
  result[bar] = validOrNothing(line);
  while (++bar < bars.size()) {
    const Range now = Range::of(bars[bar]), before = Range::of(bars[bar - 1]);
    const bool isNewExtreme = isRising ? liesAbove(now.high, before.high) : liesBelow(now.low, before.low);
    if (hasGoneOn && isNewExtreme && step[bar] > 0) speed += step[bar] / 1000;
    const float next = line + speed * ((isRising ? now.high : now.low) - line);
    if (std::isnan(next)) continue;
    const bool turns = isRising ? liesBelow(bars[bar].close, next) : liesAbove(bars[bar].close, next);
    line = next;
    if (turns) {
      line = isRising ? windows[bar - 1].high : windows[bar - 1].low;
      speed = step[0] / 1000;
      isRising = !isRising;
    }
    hasGoneOn = !turns;
    result[bar] = validOrNothing(line);
  }
}

// --- lock factor ---

// By how many percent a recent average of the turnover lies below one over a longer time.
void lockFactor(CCalcContext& context, Block& out, Arguments) {
  if (IsIndexCode(context.szCode, context.nSetCode)) return;
  const std::vector<BarCapital> capitals = FetchBarCapital(context);
  const Line result = out.line();
  float shares = 0;  // of the latest bar for which they are known
  float fast = 0, slow = 0;
  for (std::size_t bar = 0; bar < result.size(); ++bar) {
    if (liesAbove(capitals[bar].flow, 1)) shares = capitals[bar].flow;
    if (shares == 0) continue;
    const float volume = context.pBars[bar].volume;
    const double turnover = volume > 0 ? std::min(double(volume) / shares, 1.0) : 0;
    fast = float(turnover + (1 - turnover) * 4 / 5 * fast);
    slow = float(turnover + (1 - turnover) * 12 / 13 * slow);
    result[bar] = validOrNothing((1 - fast / slow) * 100);
  }
}

constexpr Function turningFunctions[] = {
    {"PEAK", "", 1183, Shape::three, "波峰值", lastTurn<Turn::peak, TurnFigure::value>},
    {"PEAKBARS", "", 1184, Shape::three, "波峰位置", lastTurn<Turn::peak, TurnFigure::bars>},
    {"SAR", "", 1185, Shape::three, "抛物转向", parabolic},
    {"SARTURN", "", 1186, Shape::three, "抛物转向点", parabolicTurns},
    {"TROUGH", "", 1187, Shape::three, "波谷值", lastTurn<Turn::trough, TurnFigure::value>},
    {"TROUGHBARS", "", 1188, Shape::three, "波谷位置", lastTurn<Turn::trough, TurnFigure::bars>},
    {"ZIG", "", 1194, Shape::two, "之字转向", zigzag<true>},
    {"NEWSAR", "", 1196, Shape::two, "新抛物转向", newParabolic},
    {"LFS", "", 1197, Shape::none, "锁定因子", lockFactor},
    {"ZIGA", "", 1316, Shape::two, "之字转向", zigzag<false>},
};

}  // namespace

FunctionFamily turningPoints() { return turningFunctions; }

}  // namespace formula
