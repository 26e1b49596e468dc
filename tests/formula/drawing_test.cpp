#include <gtest/gtest.h>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

const Values threeBars = {1, 2, 3};

}  // namespace

TEST(Drawing, LeavesBarsEmptyWhereSomethingIsMissing) {
  struct Case {
    const char* name;
    std::initializer_list<Values> arguments;
    std::vector<Values> lines;
  };
  const Values gap = {5, none, 5}, on = {1, 1, 1};
  for (const Case& each : {
           Case{"DRAWTEXT", {{1, 1, 0}, gap, {7}}, {{1, 0, 0}, gap, {6, none, 6}}},
           {"DRAWBMP", {on, gap, {7}}, {{1, 0, 1}, gap, {6, none, 6}}},
           {"DRAWNUMBER", {on, {5}, gap}, {{1, 0, 1}, {5, 5, 5}, gap}},
           {"DRAWICON", {on, gap, {2}}, {{1, 0, 1}, gap, {2, 2, 2}}},
           {"DRAWTEXT_FIX", {on, {1}, {2}, gap, {7}}, {{1, 0, 1}, {1, 1, 1}, {2, 2, 2}, gap, {6, none, 6}}},
           {"DRAWNUMBER_FIX", {on, {1}, {2}, {0}, gap}, {{1, 0, 1}, {1, 1, 1}, {2, 2, 2}, {0, 0, 0}, gap}},
           {"STICKLINE", {on, {4}, gap, {1}, {none}}, {{1, 0, 1}, {4, 4, 4}, gap, {1, 1, 1}, {none, none, none}}},
           {"DRAWGBK", {on, gap, {3}, {0}, {7}, {1}}, {{1, 0, 1}, gap, {3, 3, 3}, {0, 0, 0}, {6, none, 6}, {1, 1, 1}}},
           {"DRAWKLINE", {{6}, gap, {4}, {5}}, {{6, none, 6}, gap, {4, none, 4}, {5, none, 5}}},
           {"DRAWBAND", {gap, {1}, {3}, {2}}, {gap, {1, 1, 1}, {3, 3, 3}, {2, 2, 2}}},
           {"DRAWSL",
            {{none, 1, 0}, {5}, {0.5f}, {20}, {1.9f}},
            {{none, 5, none}, {none, 0.5f, none}, {none, 20, none}, {none, 1, none}, {none, none, none}}},
       }) {
    Calculation calculation(threeBars);
    for (int line = 0; line < int(each.lines.size()); ++line)
      EXPECT_EQ(calculation.call(each.name, each.arguments, line), each.lines[std::size_t(line)])
          << each.name << " line " << line;
  }
}

TEST(Drawing, LinesGoThroughTheirPoints) {
  Calculation calculation(Values{1, 2, 3, 4, 5, 6, 7, 8});
  const auto polyline = [&](Values condition) {
    return calculation.call("PLOYLINE", {condition, {1, 2, 3, none, 5, 9, 7, 8}});
  };
  EXPECT_EQ(polyline({0, 1, 0, 1, 0, 1, 0, 0}), Values({none, 2, 3.75f, 5.5f, 7.25f, 9, 10.75f, 12.5f}));
  EXPECT_EQ(polyline({0, 0, 1, 0, 0, 0, 0, 0}), Values({none, none, 3, none, none, none, none, none}));

  const auto segments = [&](float expand) {
    return calculation.call("DRAWLINE", {{1, 0, 0, 0, 1, 0, 0, 0},
                                         {4, 9, 9, 9, 5, 9, 9, 9},
                                         {0, 0, 1, 0, 0, 1, 0, 0},
                                         {9, 9, 5, 9, 9, 4.5f, 9, 9},
                                         {expand}});
  };
  EXPECT_EQ(segments(0), Values({4, 4.5f, 5, none, 5, 4.5f, none, none}));
  EXPECT_EQ(segments(1), Values({4, 4.5f, 5, none, 5, 4.5f, 4, none})) << "one bar apart, and not below all prices";
}

TEST(Drawing, MixesColours) {
  Calculation calculation(threeBars);
  EXPECT_EQ(calculation.call("RGB", {{0, 255, 256}, {0, 1, 2}, {255, 0, -1}}), Values({0xFF0000, 0x1FF, 0xFF0200}));
}
