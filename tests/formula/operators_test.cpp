/*
 * Runs single operator bodies on short series through Calculation and compares whole results
 * exactly, to pin down what comes out where a bar has no value, a NaN or a zero divisor.
 */
#include <gtest/gtest.h>

#include <limits>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

TEST(Operators, KnowBarsWithoutValue) {
  const float nan = std::numeric_limits<float>::quiet_NaN();
  const Values a = {none, 0, 3, 3, 3, nan, 1};
  // 3 and 3.000005 count as equal, 3 and 3.0001 do not. Dividing by the 0 at bar 4 repeats the
  // quotient of bar 3.
  const Values b = {none, none, 3.000005f, 3.0001f, 0, 1, 1};
  const std::pair<const char*, Values> cases[] = {
      {"+", {none, none, 6.000005f, 6.0001f, 3, none, 2}},
      {"<", {none, none, 0, 1, 0, none, 0}},
      {">=", {none, none, 1, 0, 1, none, 1}},
      {"=", {1, 0, 1, 0, 0, 0, 1}},
      {"<>", {0, 1, 0, 1, 1, 1, 0}},
      {"AND", {none, 0, 1, 1, 0, none, 1}},
      {"OR", {none, 0, 1, 1, 1, 1, 1}},
      {"/", {none, none, 3 / 3.000005f, 3 / 3.0001f, 3 / 3.0001f, none, 1}},
  };
  Calculation calculation(Values(a.size()));
  for (const auto& [name, expected] : cases) EXPECT_EQ(calculation.call(name, {a, b}), expected) << name;
}

TEST(Operators, GiveNoNumberThatIsNone) {
  const float infinite = std::numeric_limits<float>::infinity();
  // Infinity minus infinity is NaN, which has to come out as none.
  EXPECT_EQ(Calculation(Values{0}).call("-", {Values{infinite}, Values{infinite}}), Values({none}));
}
