// The operators of the language, and the signs and words that only the compiler reads.
//
// Comparisons allow for a tolerance. An operand without a value gives none, except that 0 AND, equality and OR know
// their answer without it.
#include <algorithm>

#include "formula/engine/calculation_context.h"
#include "formula/functions/families.h"

namespace formula {
namespace {

// Enough for operations that give no number for NaN and infinity anyway.
constexpr bool isGiven(float value) { return value != kInvalid; }

// Bar by bar where both operands have a value.
template <auto operation, auto hasValue = isValid>
void whereBothValid(CCalcContext&, Block& out, Arguments in) {
  const Series a = in[0], b = in[1];
  const Line result = out.line();
  for (std::size_t bar = 0; bar < result.size(); ++bar) {
    const float x = a[bar], y = b[bar], value = validOrNothing(operation(x, y));
    result[bar] = hasValue(x) & hasValue(y) ? value : kInvalid;
  }
}

// Bar by bar, whatever the operands are.
template <auto operation>
void always(CCalcContext&, Block& out, Arguments in) {
  const Series a = in[0], b = in[1];
  const Line result = out.line();
  for (std::size_t bar = 0; bar < result.size(); ++bar) result[bar] = operation(a[bar], b[bar]);
}

constexpr float sum(float a, float b) { return a + b; }
constexpr float difference(float a, float b) { return a - b; }
constexpr float product(float a, float b) { return a * b; }
constexpr float ratio(float a, float b) { return a / b; }
constexpr float isLess(float a, float b) { return b >= a + tolerance(a); }
constexpr float isAtMost(float a, float b) { return b > a - tolerance(a); }
constexpr float isGreater(float a, float b) { return b <= a - tolerance(a); }
constexpr float isAtLeast(float a, float b) { return b < a + tolerance(a); }
// Two bars without a value are equal.
constexpr float isEqual(float a, float b) { return isNearZero(a - b); }
constexpr float isUnequal(float a, float b) { return !isNearZero(a - b); }
constexpr float conjunction(float a, float b) { return a == 0 || b == 0 ? 0 : isValid(a) && isValid(b) ? 1 : kInvalid; }

// Division by zero repeats the quotient of the bar before.
void quotient(CCalcContext& context, Block& out, Arguments in) {
  whereBothValid<ratio>(context, out, in);
  const Series a = in[0], b = in[1];
  if (std::ranges::none_of(b, isNearZero)) return;
  const Line result = out.line();
  for (std::size_t bar = 0; bar < result.size(); ++bar)
    if (isNearZero(b[bar]) && isValid(a[bar])) result[bar] = bar > 0 ? result[bar - 1] : kInvalid;
}

// Known from the bar on at which one operand has its first value.
void disjunction(CCalcContext&, Block& out, Arguments in) {
  const Series a = in[0], b = in[1];
  const Line result = out.line();
  const std::size_t first = std::min(firstValid(a), firstValid(b));
  std::ranges::fill(result.first(first), kInvalid);
  for (std::size_t bar = first; bar < result.size(); ++bar) result[bar] = isTrue(a[bar]) || isTrue(b[bar]);
}

// 000014$CLOSE: the price functions read their own security's bars again.
void endOfReference(CCalcContext& context, Block& out, Arguments in) {
  std::ranges::transform(in[0], out.line().begin(), validOrNothing);
  context.bOther = false;
}

constexpr Function table[] = {
    {"+", "", 43, Shape::drawingOperation, "加", whereBothValid<sum, isGiven>},
    {"-", "", 45, Shape::drawingOperation, "减", whereBothValid<difference, isGiven>},
    {"*", "", 42, Shape::drawingOperation, "乘", whereBothValid<product, isGiven>},
    {"/", "", 47, Shape::operation, "除", quotient},
    {"<", "", 60, Shape::drawingOperation, "小于", whereBothValid<isLess>},
    {">", "", 62, Shape::drawingOperation, "大于", whereBothValid<isGreater>},
    {"<=", "", 120, Shape::drawingOperation, "小于等于", whereBothValid<isAtMost>},
    {">=", "", 100, Shape::drawingOperation, "大于等于", whereBothValid<isAtLeast>},
    takingTexts(0b11, {"=", "==", 61, Shape::operation, "等于", always<isEqual>}),
    takingTexts(0b11, {"!=", "<>", 110, Shape::operation, "不等于", always<isUnequal>}),
    {"AND", "&&", 38, Shape::drawingOperation, "并且", always<conjunction>},
    {"OR", "||", 124, Shape::operation, "或者", disjunction},
    {"$", "", 36, Shape::one, "引用特定数据", endOfReference},
    // Without a body: the compiler's own.
    {":", "", 58, Shape::operation, "输出"},
    {":=", "", 108, Shape::operation, "赋值"},
    {"#", "", 35, Shape::operation, "跨周期引用符号"},
    {"MIN1", "", 35, Shape::none, "引用1分钟线"},
    {"MIN5", "", 35, Shape::none, "引用5分钟线"},
    {"MIN15", "", 35, Shape::none, "引用15分钟线"},
    {"MIN30", "", 35, Shape::none, "引用30分钟线"},
    {"MIN60", "", 35, Shape::none, "引用60分钟线"},
    {"WEEK", "", 35, Shape::none, "引用周线"},
    {"SEASON", "", 35, Shape::none, "引用季线"},
    {"{", "", 123, Shape::none, "注释符号"},
    {"(", "", 40, Shape::none, "括号"},
    {")", "", 41, Shape::none, "反括号"},
    {",", "", 44, Shape::none, "逗号"},
    {"\"", "", 34, Shape::none, "双引号"},
    {".", "", 46, Shape::none, "引用指标输出"},
    {";", "", 35, Shape::none, "分号"},
};

}  // namespace

FunctionFamily operators() { return table; }

}  // namespace formula
