// The numbers of a series: what "no value" is, how two numbers compare, and how they become whole.
//
// A series has one number per bar, the oldest first. A bar without a value holds the invalid number; NaN and infinity
// in an argument count as the same, and no function writes them.
#pragma once

#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <span>

namespace formula {

using Series = std::span<const float>;
using Line = std::span<float>;

// The number whose bytes are F8 F8 F8 F8, about -4.04e34. Charts know it too.
constexpr float kInvalid = std::bit_cast<float>(0xF8F8F8F8u);

// These tests stand in every loop over bars. On the bits they need no branch, as comparisons with NaN would; vector
// instructions compare signed numbers, and know "equal" but not "unequal".
constexpr bool isFinite(float value) { return (std::bit_cast<std::int32_t>(value) & 0x7FFFFFFF) < 0x7F800000; }
constexpr bool isValid(float value) {
  return !(!isFinite(value) | (std::bit_cast<std::uint32_t>(value) == 0xF8F8F8F8u));
}
// For results: NaN, and what is too large for a number, are no value.
constexpr float validOrNothing(float value) { return isFinite(value) ? value : kInvalid; }

// By how much numbers may differ and still be equal; in single precision, as all comparisons of the language.
constexpr float tolerance(float value) { return std::abs(value) * 0.0000001f + 0.00001f; }
constexpr bool isNearZero(float value) { return std::abs(value) < 0.00001f; }
// How a number answers a condition.
constexpr bool isTrue(float value) { return isValid(value) && !isNearZero(value); }

// Drops the fraction. What no int32 can hold, NaN and the invalid number are INT32_MIN, so that a window of that
// many bars is seen to be none. Count further in 64 bits.
constexpr std::int32_t truncated(double value) {
  return value > -2147483649.0 && value < 2147483648.0 ? static_cast<std::int32_t>(value)
                                                       : std::numeric_limits<std::int32_t>::min();
}
// What is added before the fraction is dropped. In single precision: 2.497 is 3 with it.
constexpr double kRounding = 0.503f;
// The nearest whole number of arguments that are meant to be whole, such as dates.
constexpr std::int32_t rounded(double value) { return truncated(value + kRounding); }

// The first bar with a value; the length of the series when there is none.
constexpr std::size_t firstValid(Series series) {
  std::size_t bar = 0;
  while (bar < series.size() && !isValid(series[bar])) ++bar;
  return bar;
}
// The first bar at which all have a value.
constexpr std::size_t firstValid(Series a, Series b) {
  std::size_t bar = 0;
  while (bar < a.size() && !(isValid(a[bar]) && isValid(b[bar]))) ++bar;
  return bar;
}

// Whether an argument that may change from bar to bar is the same number at all of them.
inline bool isSameEverywhere(Series series) {
  return series.empty() || std::memcmp(series.data(), series.data() + 1, series.size_bytes() - sizeof(float)) == 0;
}

// The value at the last bar: how arguments that are numbers are read. Invalid without bars.
constexpr float lastValue(Series series) { return series.empty() ? kInvalid : series.back(); }
constexpr std::int32_t lastWhole(Series series) { return truncated(lastValue(series)); }

}  // namespace formula
