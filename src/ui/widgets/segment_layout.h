// Where the segments of a bar lie, and which of them a click hits. Nothing here paints or measures.
#pragma once

#include <vector>

// Configurations and pages name the styles by these numbers; any other one is `equal`.
enum class SegmentStyle {
  equal = 0,      // equal widths, the chosen segment filled
  divided = 1,    // the same with a gap of 1 point after each segment; wide enough for the longest title
  dropDown = 2,   // own widths, a rounded band, drop-down marks; scrolls sideways
  toolBar = 5,    // own widths, an icon before each title, no band
  parted = 6,     // equal widths with a gap of 1 point between them
  scrolling = 7,  // own widths, a rounded band; scrolls sideways
};

constexpr bool hasOwnWidths(SegmentStyle style) {
  return style == SegmentStyle::dropDown || style == SegmentStyle::toolBar || style == SegmentStyle::scrolling;
}

// Segments of their own widths, 10 points apart, from the first visible one on.
struct SegmentLayout {
  static constexpr double kGap = 10;

  SegmentStyle style = SegmentStyle::equal;
  std::vector<double> widths{};
  int first = 0;

  double startOf(int index) const;
  double widthOf(int index) const;  // 0 for a segment that has none
  int indexAt(double x) const;      // -1 in a gap
  double widthFrom(int index) const;
  // The first visible segment once those before it have come back that fit into `room`.
  int firstThatFits(double room) const;
};
