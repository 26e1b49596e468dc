/*
 * Decides which times are written below a trend chart and where its upright lines stand. For one
 * day, trendTimeAxisOf joins the sessions, lets dayLayoutOf choose marks and a line step by
 * market, and turns both into positions through the geometry. The common measure is the offset:
 * trading minutes since the opening, with breaks left out. Clock times have to pass through
 * offsetOfTime to become offsets. Charts of several days skip the layouts and write dates instead,
 * but share placeMarks, which drops labels that don't fit.
 */
#include "ui/charts/intraday/model/time_axis.h"

#include <algorithm>
#include <optional>

namespace {

using securities::TradingSession;
using Sessions = std::vector<TradingSession>;

constexpr int kMinutesOfDay = 24 * 60;
// Minutes since midnight, so 9:30 is 570. Sessions that run past midnight count on above 1440.
constexpr int clockTime(int hour, int minute = 0) { return hour * 60 + minute; }

// A time to be written, so many trading minutes after the opening.
struct TimeMark {
  // The offset alone decides the position; the text is only written there.
  int offset = 0;
  QString text{};
  Qt::AlignmentFlag alignment = Qt::AlignHCenter;
  bool needsWideChart = false;
};

// A time of day that a layout wants to name.
struct WantedTime {
  // A clock time, which offsetOfTime also looks for on the following day.
  int time = 0;
  Qt::AlignmentFlag alignment = Qt::AlignHCenter;
  bool needsWideChart = false;
};

// Marks and lines are independent: a line needs no time below it.
struct DayLayout {
  std::vector<TimeMark> marks{};
  int lineStep = 60;  // minutes between the lines inside a session
};

// The file of trading hours splits a long session at noon or midnight, without a real break. This joins the halves.
Sessions withoutEmptyBreaks(const Sessions& sessions) {
  Sessions joined;
  for (const TradingSession& session : sessions) {
    // Sessions 540 to 720 and 720 to 1020 become 540 to 1020. Left apart, they would get a line at
    // 720 as if there were a break.
    if (!joined.empty() && joined.back().close == session.open)
      joined.back().close = session.close;
    else
      joined.push_back(session);
  }
  return joined;
}

// With sessions 570 to 690 and 780 to 900, 14:00 (840) gives 120 + 60 = 180. Both ends of a
// session count, so 11:30 and 13:00 both give 120.
std::optional<int> offsetOfTime(const Sessions& sessions, int time) {
  int before = 0;
  for (const TradingSession& session : sessions) {
    // The second candidate finds times after midnight: 01:00 is 60, but in a session from 1260 to
    // 1590 it lies at 1500, offset 240.
    for (const int candidate : {time, time + kMinutesOfDay})
      if (candidate >= session.open && candidate <= session.close) return before + candidate - session.open;
    before += session.close - session.open;
  }
  return std::nullopt;
}

// Times at which the market doesn't trade are left out.
std::vector<TimeMark> marksAtTimes(const Sessions& sessions, const std::vector<WantedTime>& times) {
  std::vector<TimeMark> marks;
  for (const WantedTime& wanted : times)
    if (const std::optional<int> offset = offsetOfTime(sessions, wanted.time))
      marks.push_back({*offset, minuteOfDayText(wanted.time), wanted.alignment, wanted.needsWideChart});
  return marks;
}

// Goes the opposite way to offsetOfTime, from an offset to the clock.
TimeMark markAtOffset(const securities::TradingHours& hours, int offset) {
  return {offset, minuteOfDayText(hours.endOfPeriod(0, offset))};
}

// The opening, and then a time after every `step` minutes up to `last`.
std::vector<TimeMark> marksInSteps(const securities::TradingHours& hours, int step, int last = kMinutesOfDay) {
  std::vector<TimeMark> marks;
  // `last` itself may get a mark, but the close never does. The step must be positive or the loop
  // wouldn't end.
  for (int offset = 0; offset < hours.minutes() && offset <= last; offset += step)
    marks.push_back(markAtOffset(hours, offset));
  return marks;
}

DayLayout steppedDay(const securities::TradingHours& hours) {
  // Up to 6 hours of trading give a time every hour and a line every half hour; up to 12 hours,
  // every 2 hours and every hour; beyond that, every 4 and every 2.
  const int unit = hours.minutes() <= 360 ? 15 : hours.minutes() <= 720 ? 30 : 60;
  return {marksInSteps(hours, 4 * unit), 2 * unit};
}

// The offsets are fixed, so this fits only a day of 240 minutes from 09:30, which dayLayoutOf
// checks.
DayLayout mainlandDay(const TrendState& state) {
  const bool isTerse = state.options.brokerEdition || state.mode.isCompact;
  const bool namesBothSides = state.mode.isCompact || (isTerse && state.mode.showsIndicators());
  // Offset 120 is both the end of the morning and the start of the afternoon, so one label can
  // name both.
  std::vector<TimeMark> marks{{0, "09:30"}, {120, QString::fromLatin1(namesBothSides ? "11:30/13:00" : "11:30")}};
  if (!isTerse) marks.insert(marks.end(), {{60, "10:30"}, {180, "14:00"}});
  // Right-aligned, so that the text ends at the close instead of running past the plot.
  marks.push_back({240, "15:00", Qt::AlignRight});
  return {marks};
}

DayLayout hongKongDay(const Sessions& sessions) {
  // On a narrow plot 10:30 and 13:00 go. Sessions that end early lose the later times through
  // marksAtTimes.
  return {marksAtTimes(sessions, {{clockTime(9, 30)},
                                  {.time = clockTime(10, 30), .needsWideChart = true},
                                  {clockTime(11, 30)},
                                  {.time = clockTime(13), .needsWideChart = true},
                                  {clockTime(14)},
                                  {clockTime(15)},
                                  {clockTime(16)}})};
}

// The close of the night session decides the choice of times. Their order here doesn't matter, for
// placeMarks sorts the marks by offset.
std::vector<WantedTime> nightAndDayTimes(const TradingSession& night) {
  std::vector<WantedTime> times{{night.open}, {clockTime(10)}, {clockTime(13, 30)}, {clockTime(14, 30)}};
  if (night.close == clockTime(23) || night.close == clockTime(23, 30)) {
    times.insert(times.end(), {{clockTime(22)}, {clockTime(9), Qt::AlignLeft}});
    if (night.close > clockTime(23)) times.push_back({clockTime(23)});
    return times;
  }
  // Whole hours: a night from 21:00 to 02:00 or 02:30 counts as 5, and gets 01:30 as well, while
  // 09:00 then needs a wide plot. One that ends at 01:00 gives 4 and doesn't.
  const bool endsLate = (night.close - night.open) / 60 == 5;
  times.insert(times.end(), {{clockTime(23)}, {clockTime(0)}, {.time = clockTime(9), .needsWideChart = endsLate}});
  if (endsLate) times.push_back({clockTime(1, 30)});
  return times;
}

// The commodity exchanges of the mainland, and its gold exchange.
DayLayout commodityDay(const Sessions& sessions, bool isGold) {
  const int lineStep = sessions.size() < 4 ? 30 : 60;
  // A first session from 20:00 on is a night session; otherwise the openings of all sessions are
  // named.
  if (sessions.front().open >= clockTime(20)) return {marksAtTimes(sessions, nightAndDayTimes(sessions[0])), lineStep};
  std::vector<WantedTime> times;
  for (const TradingSession& session : sessions) times.push_back({session.open});
  if (isGold)
    times.insert(times.end(),
                 {{.time = clockTime(10, 30), .needsWideChart = true}, {clockTime(14)}, {sessions.back().close}});
  else
    times.insert(times.end(), {{clockTime(10), Qt::AlignRight, true}, {clockTime(14, 30)}});
  return {marksAtTimes(sessions, times), lineStep};
}

DayLayout futuresDay(int market, const securities::TradingHours& hours) {
  const Sessions& sessions = hours.sessions;
  const int open = sessions.front().open;
  // Times every 4 hours up to `last`, lines every 2, and one extra time if the day is long enough.
  // 960 and 1140 give 0, 240, 480, 720, 960 and 1140.
  const auto inSteps = [&](int last, std::optional<int> extra) {
    DayLayout layout{marksInSteps(hours, 240, last), 120};
    // Unlike marksInSteps, this admits a mark exactly at the close.
    if (extra && *extra <= hours.minutes()) layout.marks.push_back(markAtOffset(hours, *extra));
    return layout;
  };
  switch (market) {
    case 28:
    case 29:
    case 30:
    case 42:
    case 60: return commodityDay(sessions, false);
    case 46: return commodityDay(sessions, true);
    case 47:
      return {marksAtTimes(sessions, {{open, Qt::AlignLeft},
                                      {clockTime(10, 30)},
                                      {sessions.back().open},
                                      {clockTime(14)},
                                      {clockTime(15), Qt::AlignRight}})};
    case 50:
      // The sums may pass 1440: an opening at 21:00 plus 360 is 1620, found as it is and written
      // as 03:00.
      return {marksAtTimes(
          sessions,
          {{open}, {open + 120}, {open + 240}, {open + 360}, {clockTime(9)}, {clockTime(11)}, {clockTime(15, 30)}})};
    case 19: return {marksInSteps(hours, 120, 600), 120};
    case 14: return inSteps(960, 1140);
    case 20: return inSteps(960, 1080);
    case 18: return inSteps(1200, std::nullopt);
    // Numbers up to 20 without a case of their own share one long layout; the others depend on the
    // day's length.
    default: return market <= 20 ? inSteps(1200, 1320) : steppedDay(hours);
  }
}

// Needs at least one session, which trendTimeAxisOf checks beforehand.
DayLayout dayLayoutOf(const TrendState& state, const securities::TradingHours& hours) {
  const bool opensAtHalfPastNine = hours.sessions.front().open == clockTime(9, 30);
  switch (state.security.marketKind()) {
    case TrendMarket::mainland:
      // Options on commodities count as mainland too, and trade at night.
      return opensAtHalfPastNine && hours.minutes() == 240 ? mainlandDay(state) : steppedDay(hours);
    case TrendMarket::hongKong: return opensAtHalfPastNine ? hongKongDay(hours.sessions) : steppedDay(hours);
    case TrendMarket::futures: return futuresDay(state.security.market, hours);
    // Keeps the stepped times but always draws hourly lines.
    case TrendMarket::foreignShares: return {steppedDay(hours).marks, 60};
    case TrendMarket::currencies: return {marksInSteps(hours, 240, 1200), 120};
    case TrendMarket::globalIndexes: return steppedDay(hours);
  }
  return {};
}

// Inside the sessions and between them, and at the close when the plot goes on past it.
std::vector<int> lineOffsets(const Sessions& sessions, int step, int minutesShown) {
  std::vector<int> offsets;
  int start = 0;
  for (const TradingSession& session : sessions) {
    const int end = start + session.close - session.open;
    // The steps start afresh at each opening. Two sessions of 120 minutes with a step of 60 and
    // 240 shown give 60, 120 and 180, where 120 comes from the break.
    for (int offset = start + step; offset < end; offset += step) offsets.push_back(offset);
    if (end < minutesShown) offsets.push_back(end);
    start = end;
  }
  return offsets;
}

// Where two labels would touch, the later one is dropped; but the last one stays, for it tells where the day ends.
std::vector<TrendTimeLabel> placeMarks(std::vector<TimeMark> marks, const TrendGeometry& geometry) {
  constexpr double characterWidth = 6, leastGap = 5, widePlot = 330;
  if (geometry.right - geometry.left <= widePlot)
    std::erase_if(marks, [](const TimeMark& m) { return m.needsWideChart; });
  // Stable, so that of two marks at one offset the one listed first wins, unless the other is the
  // last mark of all.
  std::ranges::stable_sort(marks, {}, &TimeMark::offset);

  std::vector<TrendTimeLabel> labels;
  for (const TimeMark& mark : marks) {
    // The width is an estimate from the number of characters: "09:30" counts as 30.
    const double width = characterWidth * double(mark.text.size()), x = geometry.xOfOffset(mark.offset);
    Qt::AlignmentFlag side = mark.alignment;
    // With the right edge at 500, a centred label of width 30 at 490 would reach 505, so it ends
    // at 490 instead.
    if (side == Qt::AlignHCenter && x + width / 2 > geometry.right) side = Qt::AlignRight;
    // Comes last because it overrides every other alignment: the opening's text must not reach
    // left of its own line.
    if (mark.offset == 0) side = Qt::AlignLeft;
    const double left = side == Qt::AlignLeft ? x : side == Qt::AlignRight ? x - width : x - width / 2;
    const auto touches = [&] { return !labels.empty() && labels.back().left + labels.back().width + leastGap > left; };
    // Compares addresses, so the loop has to go by reference. The first label is never removed; if
    // the last mark still touches it, the last mark isn't written.
    if (&mark == &marks.back())
      while (labels.size() > 1 && touches()) labels.pop_back();
    // The half unit absorbs rounding when a right-aligned text ends exactly on the edge.
    const bool isInside = left >= geometry.left && left + width <= geometry.right + 0.5;
    if (isInside && !touches()) labels.push_back({mark.text, left, width, side});
  }
  return labels;
}

// Every day gets a slot of `minutesADay`, even an unfinished one, so at 240 minutes the third day
// starts at offset 480. The days must be stored oldest first, as takeTrendDays leaves them.
TrendTimeAxis axisOfDays(const TrendState& state, const TrendGeometry& geometry) {
  TrendTimeAxis axis;
  const int length = state.series.minutesADay;
  // Lines follow the number of days asked for, labels the days that came, so missing days leave
  // empty slots.
  for (int day = 1; day < state.mode.days; ++day) axis.lines.push_back(geometry.xOfOffset(day * length));
  std::vector<TimeMark> marks;
  for (int day = 0; day < int(state.series.days.size()); ++day)
    if (const QString text = monthAndDayText(state.series.days[std::size_t(day)].date); !text.isEmpty())
      marks.push_back({day * length, text, Qt::AlignLeft});
  axis.labels = placeMarks(std::move(marks), geometry);
  return axis;
}

}  // namespace

TrendTimeAxis trendTimeAxisOf(const TrendState& state, const TrendGeometry& geometry) {
  if (state.mode.showsSeveralDays()) return axisOfDays(state, geometry);
  // Times, offsets and lines below all use these joined sessions; mixing in the original ones
  // would bring back the false breaks.
  const securities::TradingHours hours{withoutEmptyBreaks(state.security.hours.sessions)};
  if (hours.sessions.empty()) return {};

  TrendTimeAxis axis;
  // Entered first to keep the lines in order from the left: the middle of the auction area, then
  // its right edge.
  if (geometry.auctionWidth > 0) axis.lines = {geometry.left + geometry.auctionWidth / 2, geometry.xOfOffset(0)};
  const DayLayout layout = dayLayoutOf(state, hours);
  // When the plot spans more minutes than the sessions hold, the close gets a line too.
  for (const int offset : lineOffsets(hours.sessions, layout.lineStep, minutesAcross(state)))
    axis.lines.push_back(geometry.xOfOffset(offset));
  axis.labels = placeMarks(layout.marks, geometry);
  return axis;
}

QString minuteOfDayText(int minute) {
  // A negative minute is written as 00:00, and so is 1440.
  const int time = std::max(minute, 0) % kMinutesOfDay;
  return QString::asprintf("%02i:%02i", time / 60, time % 60);
}

QString monthAndDayText(int date) {
  // 20240305 / 100 is 202403, whose last two digits are the month. The day is checked only against
  // 31, whatever the month; a date of 0 gives an empty text, and axisOfDays then writes no label.
  const int month = date / 100 % 100, day = date % 100;
  return month >= 1 && month <= 12 && day >= 1 && day <= 31 ? QString::asprintf("%02i-%02i", month, day) : QString();
}
