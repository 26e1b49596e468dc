#include "ui/widgets/segment_layout.h"

#include <algorithm>

double SegmentLayout::startOf(int index) const {
  double x = style == SegmentStyle::dropDown || style == SegmentStyle::scrolling ? 9 : 0;
  for (int i = first; i < std::min(index, int(widths.size())); ++i) x += widthOf(i) + kGap;
  return x;
}

double SegmentLayout::widthOf(int index) const {
  return index >= 0 && index < int(widths.size()) ? widths[size_t(index)] : 0;
}

int SegmentLayout::indexAt(double x) const {
  const double margin = style == SegmentStyle::toolBar ? 5 : 0;
  for (int i = first; i < int(widths.size()); ++i) {
    const double start = startOf(i);
    if (x >= start + margin && x <= start + widthOf(i) - margin) return i;
  }
  return -1;
}

double SegmentLayout::widthFrom(int index) const {
  double total = 0;
  for (int i = index; i < int(widths.size()); ++i) total += widthOf(i) + kGap;
  return std::max(0.0, total - kGap);
}

int SegmentLayout::firstThatFits(double room) const {
  int index = first;
  while (index > 0 && widthFrom(index - 1) < room) --index;
  return index;
}
