// Arithmetic bar by bar, computed in double precision.
//
// Functions that aren't defined for every number repeat the value of the bar before where they aren't; so they do at
// bars without a value.
#include <algorithm>
#include <chrono>
#include <random>

#include "formula/engine/calculation_context.h"
#include "formula/functions/families.h"

namespace formula {
namespace {

// --- of one number ---

template <auto compute>
void eachValue(CCalcContext&, Block& out, Arguments in) {
  std::ranges::transform(in[0], out.line().begin(), [](float x) {
    return isValid(x) ? validOrNothing(float(compute(x)) + 0.0f) : kInvalid;  // + 0: never -0
  });
}

float absolute(float x) { return std::abs(x); }
double arcTangent(double x) { return std::atan(x); }
double cosine(double x) { return std::cos(x); }
double sine(double x) { return std::sin(x); }

// Numbers within the tolerance of a whole number stay that number. For negative numbers, ceiling and floor aren't
// symmetric.
float ceiling(float x) {
  const float below = x - tolerance(x), whole = std::trunc(x);
  return below >= 0 && below >= whole ? whole + 1 : whole;
}
float floor(float x) {
  const float above = x + tolerance(x), whole = std::trunc(x);
  return above <= 0 && above <= whole ? whole - 1 : whole;
}

double wholePart(float x) { return std::trunc(x - tolerance(x) >= 0 ? x + 0.0001 : x - 0.0001); }
double fraction(float x) { return x - wholePart(x); }
double nearestWhole(double x) { return std::trunc(x >= 0 ? x + kRounding : x - kRounding); }
int sign(float x) { return x >= 0.00001f ? 1 : x <= -0.00001f ? -1 : 0; }

// Unlike `SIGN` it takes a bar without a value for a very small number.
void signOfAll(CCalcContext&, Block& out, Arguments in) {
  std::ranges::transform(in[0], out.line().begin(), [](float x) {
    return !isValid(x) || x < -0.00001f ? -1.0f : x > 0.00001f ? 1.0f : 0.0f;
  });
}

void roundToDecimals(CCalcContext&, Block& out, Arguments in) {
  if (in[1].empty()) return;
  const double scale = std::pow(10, std::clamp(truncated(in[1][0]), 0, 4));
  std::ranges::transform(in[0], out.line().begin(), [&](float x) {
    if (!isValid(x)) return kInvalid;
    const double whole = x >= 0 ? std::floor(x * scale + kRounding) : std::ceil(x * scale - kRounding);
    return validOrNothing(float(whole / scale));
  });
}

// From 1 to the number, another at every call.
void randomWhole(CCalcContext&, Block& out, Arguments in) {
  std::minstd_rand next(std::uint32_t(std::chrono::steady_clock::now().time_since_epoch().count()));
  std::ranges::transform(in[0], out.line().begin(), [&](float most) {
    return most >= 1 && most <= 1'000'000 ? float(next() % std::uint32_t(rounded(most)) + 1) : kInvalid;
  });
}

// --- of one number in a domain ---

template <auto isInDomain, auto compute>
void eachInDomain(CCalcContext&, Block& out, Arguments in) {
  float value = kInvalid;
  for (std::size_t bar = firstValid(in[0]); bar < out.bars(); ++bar) {
    const float x = validOrNothing(in[0][bar]);
    if (isInDomain(x)) value = validOrNothing(float(compute(double(x))));
    out.line()[bar] = value;
  }
}

constexpr bool isSineValue(float x) { return -1 - tolerance(x) < x && x - tolerance(x) < 1; }
constexpr bool isNotNegative(float x) { return x - tolerance(x) >= 0; }
constexpr bool isAboveZero(float x) { return x + tolerance(x) > 0; }
constexpr bool hasPower(float x) { return x + tolerance(x) <= 88; }  // also what has no value: it gives 0
bool hasTangent(float x) { return isValid(x) && std::cos(double(x)) != 0; }

double arcCosine(double x) { return std::acos(std::clamp(x, -1.0, 1.0)); }
double arcSine(double x) { return std::asin(std::clamp(x, -1.0, 1.0)); }
double tangent(double x) { return std::tan(x); }
double powerOfE(double x) { return std::exp(x); }
double naturalLogarithm(double x) { return std::log(x); }
double logarithm(double x) { return std::log10(x); }
double squareRoot(double x) { return std::sqrt(std::max(x, 0.0)); }

// --- of several numbers ---

// Roots of negative numbers and results above 1e38 repeat the power before.
void power(CCalcContext&, Block& out, Arguments in) {
  float value = kInvalid;
  for (std::size_t bar = firstValid(in[0], in[1]); bar < out.bars(); ++bar) {
    const float a = in[0][bar], b = in[1][bar];
    if (isValid(a) && isValid(b)) {
      const double digits = b * std::log10(std::abs(double(a)));
      const bool isDefined = a > 0 || std::trunc(b) == b;
      if (isNearZero(a))
        value = b > 0.00001f ? 0 : value;
      else if (isDefined && digits <= 38 - tolerance(38))
        value = float(std::pow(double(a), double(b)));
    }
    out.line()[bar] = value;
  }
}

// Of the nearest whole numbers, with the sign of `a`.
void remainder(CCalcContext&, Block& out, Arguments in) {
  for (std::size_t bar = 0; bar < out.bars(); ++bar) {
    const float a = in[0][bar], b = in[1][bar];
    const double divisor = std::trunc(b + kRounding);
    if (isValid(a) && isValid(b) && divisor != 0)
      out.line()[bar] = validOrNothing(float(std::fmod(std::trunc(a + kRounding), divisor)) + 0.0f);
  }
}

// From the first bar on at which all have a value. Later a missing one is below all others.
template <auto better>
void best(CCalcContext&, Block& out, Arguments in) {
  const Line result = out.line();
  const auto lacksOne = [&](std::size_t bar) {
    for (std::size_t i = 0; i < in.size(); ++i)
      if (!isValid(in[i][bar])) return true;
    return false;
  };
  std::size_t start = 0;
  while (start < result.size() && lacksOne(start)) ++start;
  std::ranges::transform(in[0].subspan(start), result.subspan(start).begin(), validOrNothing);
  for (std::size_t i = 1; i < in.size(); ++i) {
    const Series x = in[i];
    for (std::size_t bar = start; bar < result.size(); ++bar) result[bar] = better(result[bar], validOrNothing(x[bar]));
  }
}
constexpr float larger(float a, float b) { return a < b ? b : a; }
constexpr float smaller(float a, float b) { return b < a ? b : a; }

constexpr Function passing(Function function) {
  function.passesDrawings = true;
  return function;
}

constexpr Function mathFunctions[] = {
    {"MAX", "", 0, Shape::two, "较大值", best<larger>},
    {"MIN", "", 0, Shape::two, "较小值", best<smaller>},
    {"MAX6", "", 0, Shape::six, "较大值", best<larger>},
    {"MIN6", "", 0, Shape::six, "较小值", best<smaller>},
    {"ACOS", "", 0, Shape::one, "反余弦", eachInDomain<isSineValue, arcCosine>},
    {"ASIN", "", 0, Shape::one, "反正弦", eachInDomain<isSineValue, arcSine>},
    passing({"ATAN", "", 0, Shape::one, "反正切", eachValue<arcTangent>}),
    passing({"COS", "", 0, Shape::one, "余弦", eachValue<cosine>}),
    passing({"SIN", "", 0, Shape::one, "正弦", eachValue<sine>}),
    {"TAN", "", 0, Shape::one, "正切", eachInDomain<hasTangent, tangent>},
    {"EXP", "", 0, Shape::one, "指数", eachInDomain<hasPower, powerOfE>},
    {"LN", "", 0, Shape::one, "自然对数", eachInDomain<isNotNegative, naturalLogarithm>},
    {"LOG", "", 0, Shape::one, "对数", eachInDomain<isNotNegative, logarithm>},
    {"SQRT", "", 0, Shape::one, "开方", eachInDomain<isAboveZero, squareRoot>},
    {"POW", "", 0, Shape::two, "乘幂", power},
    {"ABS", "", 0, Shape::one, "绝对值", eachValue<absolute>},
    {"CEILING", "", 0, Shape::one, "向上舍入", eachValue<ceiling>},
    {"FLOOR", "", 0, Shape::one, "向下舍入", eachValue<floor>},
    {"INTPART", "", 0, Shape::one, "整数部分", eachValue<wholePart>},
    {"FRACPART", "", 0, Shape::one, "小数部分", eachValue<fraction>},
    {"ROUND", "", 0, Shape::one, "四舍五入", eachValue<nearestWhole>},
    {"ROUND2", "", 0, Shape::two, "四舍五入", roundToDecimals},
    {"SIGN", "", 0, Shape::one, "符号", eachValue<sign>},
    {"SGN", "", 0, Shape::one, "求符号值", signOfAll},
    {"MOD", "", 0, Shape::two, "模", remainder},
    {.name = "RAND", .shape = Shape::one, .caption = "随机正整数", .body = randomWhole, .eachCallCounts = true},
};

}  // namespace

FunctionFamily math() { return mathFunctions; }

}  // namespace formula
