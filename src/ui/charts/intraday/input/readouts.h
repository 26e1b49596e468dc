// What a trend chart writes of the minute under its cross-hair, and of the age of its quotes.
#pragma once

#include <QString>
#include <vector>

#include "ui/charts/indicators/security_facts.h"
#include "ui/charts/intraday/chart_state.h"

struct MinuteDetail {
  enum class Tone { plain, up, down, level, volume };

  QString title{}, value{};
  Tone tone = Tone::plain;

  bool operator==(const MinuteDetail&) const = default;
};

// `index` is that of a minute that the chart holds.

// Time, price, average, change against the close before the minute's own day, volume and amount. An index has no
// volume.
std::vector<MinuteDetail> minuteDetails(const TrendState& state, const ChartSecurity& security, int index);
// "10:30", and among several days "03-05 10:30".
QString cursorTimeText(const TrendState& state, int index);
// For the forms that have no legend to tell it. Of an index, its amount.
QString cursorVolumeText(const TrendState& state, int index);

// What the broker's edition must say of quotes from abroad.
struct QuoteSourceRules {
  bool namesProvider = false;  // of Hong Kong's quotes
  bool isHongKongLive = false;
};
// Empty when there is nothing to say.
QString quoteDelayNotice(const TrendState& state, const QuoteSourceRules& rules);
