// Answers and states for the tests of the trend chart.
#pragma once

#include <vector>

#include "marketdata/trend_day.h"
#include "ui/charts/intraday/model/minute_intake.h"

// A day of 600000 after a close of 10.00: one minute for each price, with an average of 10.00 and 200 lots.
inline marketdata::TrendDayAnswer trendDayOf(const std::vector<float>& prices) {
  marketdata::TrendDayAnswer day{.security = {1, "600000"}, .date = 20240305, .previousClose = 10};
  day.trailer = marketdata::QuoteTrailer{.date = day.date, .previousClose = 10};
  for (const float price : prices) {
    const int index = int(day.minutes.size());
    day.minutes.push_back({.minute = (index < 120 ? 571 : 661) + index, .price = price, .average = 10, .volume = 200});
    day.trailer->last = price;
    day.trailer->volume += 200;
  }
  return day;
}

// Rises evenly to 11.00 at noon, and falls evenly to 9.00 at the close.
inline marketdata::TrendDayAnswer wholeTrendDay() {
  std::vector<float> prices;
  for (int index = 0; index < 240; ++index)
    prices.push_back(index <= 120 ? 10 + float(index) / 120 : 11 - 2 * float(index - 120) / 119);
  return trendDayOf(prices);
}

// The latest day, the 8th, has `latestMinutes`; each day's price is its day of the month, and 1 above its close.
inline marketdata::TrendDaysAnswer trendDaysOf(int days, int latestMinutes) {
  marketdata::TrendDaysAnswer answer{.security = {1, "600000"}, .dayCount = days, .minutesADay = 240};
  for (int day = 0; day < days; ++day) {
    const auto price = float(8 - day);
    answer.days[std::size_t(day)] = {20240308 - day, price - 1};
    for (int index = 0; index < (day == 0 ? latestMinutes : 240); ++index)
      answer.minutes.push_back(
          {.minute = (index < 120 ? 571 : 661) + index, .price = price, .average = price, .volume = 1});
  }
  answer.trailer = marketdata::QuoteTrailer{.date = 20240308, .previousClose = 7, .last = 8};
  return answer;
}

// 600000 on the stock page, with two lower panes and no auction.
inline TrendState trendStateOf(TrendForm form = TrendForm::stockPage, int days = 1) {
  return {
      .mode = {.form = form, .days = days},
      .options = {.lowerPanes = form == TrendForm::stockPage ? 2 : 1},
      .security = {.market = 1, .code = "600000", .kind = securities::Kind::AGG, .hours = {{{570, 690}, {780, 900}}}}};
}
