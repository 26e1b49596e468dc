// The rules of the market itself, without a wire.
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "market/quotes/quote_fields.h"
#include "market/shipped_files.h"
#include "market/world/trading_rules.h"
#include "market/world/world.h"
#include "securities/price_limits.h"
#include "securities/trading_hours.h"

using namespace market;

namespace {

constexpr int today = 20260302;

Security shareOf(Kind kind, Price close, int decimals = 2) {
  return {.code = "600000", .name = "纸月银行", .kind = kind, .decimals = decimals, .previousClose = close};
}

std::int64_t sharesOf(const OrderBook& book, Side side) {
  std::int64_t shares = 0;
  for (std::size_t i = 0; i < book.depth(side); ++i) shares += book.level(side, i).shares;
  return shares;
}

}  // namespace

TEST(OrderBook, KeepsItsRulesOverRandomOrders) {
  OrderBook book;
  std::mt19937 random(7);
  std::int64_t ordered[2] = {}, traded = 0, cancelled[2] = {};
  std::vector<std::pair<Side, Order>> placed;
  for (std::uint64_t id = 1; id <= 100'000; ++id) {
    const Side side = random() % 2 ? Side::buy : Side::sell;
    if (random() % 4 == 0 && !placed.empty()) {
      const auto& [ownSide, order] = placed[random() % placed.size()];
      if (const auto taken = book.cancel(ownSide, order.price, order.id))
        cancelled[std::size_t(ownSide)] += taken->shares;
      continue;
    }
    const Order order{id, Price(1000 + random() % 40), std::int64_t(100 * (1 + random() % 50))};
    placed.emplace_back(side, order);
    ordered[std::size_t(side)] += order.shares;
    std::vector<Fill> fills;
    book.trade(side, order, fills);
    std::uint64_t lastWaiting = 0;
    Price lastPrice = 0;
    for (const Fill& fill : fills) {
      traded += fill.shares;
      const std::uint64_t waiting = side == Side::buy ? fill.seller : fill.buyer;
      if (fill.price == lastPrice)
        EXPECT_GT(waiting, lastWaiting) << "the earlier order trades first";
      else if (lastPrice)
        EXPECT_TRUE(side == Side::buy ? fill.price > lastPrice : fill.price < lastPrice);
      lastPrice = fill.price;
      lastWaiting = waiting;
    }
    if (book.depth(Side::buy) && book.depth(Side::sell)) ASSERT_LT(book.best(Side::buy), book.best(Side::sell));
  }
  for (const Side side : {Side::buy, Side::sell})
    EXPECT_EQ(ordered[std::size_t(side)], traded + cancelled[std::size_t(side)] + sharesOf(book, side));
  EXPECT_GT(traded, 0);
}

TEST(OrderBook, AuctionHasTheLargestVolume) {
  std::mt19937 random(11);
  for (int round = 0; round < 200; ++round) {
    OrderBook book;
    std::vector<std::pair<Side, Order>> orders;
    for (std::uint64_t id = 1; id <= 30; ++id) {
      orders.emplace_back(random() % 2 ? Side::buy : Side::sell,
                          Order{id, Price(100 + random() % 12), std::int64_t(1 + random() % 9)});
      book.wait(orders.back().first, orders.back().second);
    }
    const auto volumeAt = [&](Price price) {
      std::int64_t bought = 0, sold = 0;
      for (const auto& [side, order] : orders) {
        if (side == Side::buy && order.price >= price) bought += order.shares;
        if (side == Side::sell && order.price <= price) sold += order.shares;
      }
      return std::min(bought, sold);
    };
    const AuctionMatch match = book.match(106);
    for (Price price = 99; price < 113; ++price) EXPECT_LE(volumeAt(price), match.matched);
    EXPECT_EQ(match.matched ? volumeAt(match.price) : 0, match.matched);

    std::vector<Fill> fills;
    book.settle(match, fills);
    std::int64_t traded = 0;
    for (const Fill& fill : fills) traded += fill.shares;
    EXPECT_EQ(traded, match.matched);
    if (book.depth(Side::buy) && book.depth(Side::sell)) EXPECT_LT(book.best(Side::buy), book.best(Side::sell));
  }
}

TEST(TradingRules, LimitsAreRoundedToATick) {
  struct Row {
    Kind kind;
    int decimals;
    Price close, lowest, highest;
  };
  for (const Row& row : {Row{Kind::mainBoard, 2, 1000, 900, 1100},
                         {Kind::mainBoard, 2, 1555, 1400, 1711},
                         {Kind::mainBoard, 2, 333, 300, 366},
                         {Kind::fund, 3, 2345, 2111, 2580},
                         {Kind::star, 2, 1000, 800, 1200},
                         {Kind::beijing, 2, 1000, 700, 1300},
                         {Kind::beijing, 2, 8463, 5925, 11001}}) {
    const PriceRange limits = dayLimits(shareOf(row.kind, row.close, row.decimals));
    EXPECT_EQ(limits.lowest, row.lowest);
    EXPECT_EQ(limits.highest, row.highest);
    EXPECT_TRUE(limits.holds(row.lowest) && limits.holds(row.highest));
    EXPECT_FALSE(limits.holds(row.lowest - 1) || limits.holds(row.highest + 1));
  }
}

TEST(TradingRules, LimitsAreThoseOfTheClient) {
  const World world(1, today);
  std::vector<Security> all(world.securities().begin(), world.securities().end());
  all.push_back({.market = 1, .code = "600001", .name = "S纸船", .kind = Kind::mainBoard, .previousClose = 1555});
  all.push_back({.market = 1, .code = "600001", .name = "S*ST纸船", .kind = Kind::mainBoard, .previousClose = 1555});
  all.push_back({.market = 1, .code = "589000", .kind = Kind::fund, .decimals = 3, .previousClose = 1027});
  for (const Security& security : all) {
    if (security.kind > Kind::repurchase) continue;
    const auto limitOfClient = [&](securities::Limit limit) {
      const float price = securities::priceLimit(limit, security.name, security.market, security.code,
                                                 float(security.money(security.previousClose)), security.decimals);
      return std::lround(price * std::pow(10, security.decimals));
    };
    EXPECT_EQ(limitOfClient(securities::Limit::lower), dayLimits(security).lowest) << security.name << security.code;
    EXPECT_EQ(limitOfClient(securities::Limit::upper), dayLimits(security).highest) << security.name << security.code;
  }
}

TEST(TradingRules, CageIsTwoPercentOrTenTicks) {
  const auto buy = [](Kind kind, Price best) { return priceCage(shareOf(kind, best), Side::buy, best).highest; };
  const auto sell = [](Kind kind, Price best) { return priceCage(shareOf(kind, best), Side::sell, best).lowest; };
  EXPECT_EQ(buy(Kind::mainBoard, 1000), 1020);
  EXPECT_EQ(sell(Kind::mainBoard, 999), 979);
  EXPECT_EQ(buy(Kind::beijing, 1000), 1050);
  EXPECT_EQ(sell(Kind::beijing, 999), 950);
  EXPECT_EQ(buy(Kind::mainBoard, 200), 210);
  EXPECT_EQ(sell(Kind::mainBoard, 199), 189);
}

TEST(World, ListsWhatTheShippedFilesKnow) {
  const World world(1, today);
  std::set<std::string> names, codes;
  int companies = 0;
  for (const Security& security : world.securities()) {
    EXPECT_TRUE(codes.insert(std::to_string(security.market) + security.code).second) << security.code;
    EXPECT_EQ(world.find(security.market, security.code), &security);
    EXPECT_GT(security.previousClose, 0) << security.code;
    if (!isShare(security.kind) || security.kind == Kind::bShare) continue;
    names.insert(security.name);
    ++companies;
  }
  EXPECT_EQ(names.size(), std::size_t(companies));

  const std::string industries = shippedFile("config/breedconst.xml"), pairs = shippedFile("config/ahblock.xml");
  for (const Security& sector : world.securities())
    if (sector.code.starts_with("881"))
      EXPECT_NE(industries.find("Name=\"" + sector.name + "\" BKCode=\"" + sector.code + "\""), std::string::npos)
          << sector.code;
  for (std::size_t at = pairs.find("HKcode=\""); at != std::string::npos; at = pairs.find("HKcode=\"", at + 1)) {
    const Security* hongKong = world.find(31, pairs.substr(at + 8, 5));
    const std::size_t mainland = pairs.find("ABcode=\"", at), market = pairs.find("ABsetcode=\"", at);
    const Security* share = world.find(pairs[market + 11] - '0', pairs.substr(mainland + 8, 6));
    ASSERT_TRUE(hongKong && share);
    EXPECT_EQ(hongKong->name, share->name);
  }
}

TEST(World, TradesInTheHoursOfTheShippedFile) {
  for (const int date : {20260302, 20260701}) {
    const World world(1, date);
    const auto season = date == 20260302 ? securities::Season::winter : securities::Season::summer;
    const securities::TradingHoursTable table(shippedFile("syscfg/timecfg.ini"), season);
    for (const auto& [market, code] :
         {std::pair(1, "600000"), {31, "00001"}, {28, "SR2609"}, {47, "IF2609"}, {74, "MOON"}}) {
      const securities::TradingHours& hours = table.hoursOf(market, code);
      const TradingDay& day = world.dayOf(*world.find(market, code));
      ASSERT_EQ(int(day.minutes()), hours.minutes()) << code;
      EXPECT_EQ(day.wireMinute(0), (hours.sessions.front().open + 1) % 1440) << code;
      EXPECT_EQ(day.wireMinute(day.minutes() - 1), hours.sessions.back().close % 1440) << code;
    }
  }
}

TEST(World, AmountsCountWholeContractsAndAveragesStayPrices) {
  World world(1, today);
  world.setTime(11 * 3600);
  for (const auto& [market, code, size] :
       {std::tuple(1, "600000", 1), {8, "10000001", 10'000}, {28, "SR2609", 10}, {47, "IF2609", 300}}) {
    const Security& security = *world.find(market, code);
    const auto check = [&, size = size](const auto& day) {
      const double average = averageOf(security, day.totals);
      EXPECT_GE(average, security.money(day.low)) << security.code;
      EXPECT_LE(average, security.money(day.high)) << security.code;
      EXPECT_NEAR(day.totals.amount / (average * double(day.totals.shares)), size, 1e-6) << security.code;
    };
    check(world.tape(security));
    check(world.history(security).days(1)[0]);
  }
}

TEST(World, EveryKindTradesAsMuchAsOnPastDays) {
  World world(1, today);
  world.setTime(15 * 3600);
  for (const auto& [market, code] :
       {std::pair(1, "600000"), {1, "204001"}, {1, "019701"}, {8, "10000001"}, {28, "SR2609"}, {47, "IF2609"}}) {
    const Security& security = *world.find(market, code);
    const Tape& tape = world.tape(security);
    double usual = 0;
    for (const DayBar& day : world.history(security).days(20)) usual += double(day.totals.shares) / 20;
    EXPECT_GT(double(tape.totals.shares), usual / 3) << code;
    EXPECT_LT(double(tape.totals.shares), usual * 3) << code;
    const double average = quoteOf(world, security).average;
    EXPECT_TRUE(average > security.money(tape.low) && average < security.money(tape.high)) << code << ' ' << average;
    const DayBar& day = world.history(security).days(1)[0];
    EXPECT_NEAR(day.totals.amount / double(day.totals.shares) * double(tape.totals.shares) / tape.totals.amount, 1, 0.5)
        << code;
    const MinuteBar first = world.history(security).minutes(day)[0];
    if (security.kind != Kind::repurchase)
      EXPECT_NEAR(averageOf(security, first.totals), security.money(first.close), 1e-6) << code;
  }
}

TEST(World, ADayThatWasPlayedJoinsThePast) {
  World world(1, today);
  world.setTime(9 * 3600 + 40 * 60);
  const Security &security = *world.find(1, "600000"), &unseen = *world.find(1, "600036");
  const auto closes = [&](std::size_t from) {
    std::vector<std::pair<int, Price>> closes;
    for (const DayBar& day : world.history(security).days(from + 100).subspan(from))
      closes.emplace_back(day.date, day.close);
    return closes;
  };
  const auto before = closes(0);
  const Tape played = world.tape(unseen);
  world.beginNextDay();
  const DayBar day = world.history(unseen).days(1)[0];
  EXPECT_EQ(std::tuple(day.date, day.open, day.high, day.low, day.close, day.totals.shares),
            std::tuple(today, played.open, played.high, played.low, played.last, played.totals.shares));
  EXPECT_EQ(closes(1), before);
  EXPECT_FALSE(world.find(1, "688020")->isFirstDay());
}

TEST(World, BookNeverCrossesWhileTradingAndLimitsHold) {
  World world(3, today);
  for (int second = 9 * 3600 + 15 * 60; second < 15 * 3600; second += 97) {
    world.setTime(second);
    for (const char* code : {"600000", "688001", "600010", "600011"}) {
      const Security& security = *world.find(1, code);
      const OrderBook& book = *world.book(security);
      const PriceRange limits = dayLimits(security);
      for (const Side side : {Side::buy, Side::sell})
        if (book.depth(side)) ASSERT_TRUE(limits.holds(book.best(side))) << code;
      const bool auction =
          world.stage(security).stage == Stage::openingAuction || world.stage(security).stage == Stage::closingAuction;
      if (!auction && book.depth(Side::buy) && book.depth(Side::sell))
        ASSERT_LT(book.best(Side::buy), book.best(Side::sell)) << code << " " << second;
    }
  }
  EXPECT_EQ(world.tape(*world.find(1, "600010")).last, dayLimits(*world.find(1, "600010")).highest);
  EXPECT_EQ(world.book(*world.find(1, "600010"))->depth(Side::sell), 0u);
  EXPECT_EQ(world.tape(*world.find(1, "600011")).last, dayLimits(*world.find(1, "600011")).lowest);
  EXPECT_TRUE(world.tape(*world.find(1, "600005")).trades().empty());
  EXPECT_TRUE(world.tape(*world.find(2, "830801")).trades().empty());
}

TEST(World, OrdersWaitAtWholeTicksWhereTheTickChanges) {
  World world(1, today);
  world.setTime(10 * 3600);
  const Security& security = *world.find(31, "00012");
  for (const Price boundary : {250, 500, 20'000, 100'000}) {
    world.post(security).movePrice(boundary);
    world.setTime(world.second() + 60);
    for (const Side side : {Side::buy, Side::sell})
      for (std::size_t i = 0; i < world.book(security)->depth(side); ++i) {
        const Price price = world.book(security)->level(side, i).price;
        EXPECT_EQ(price % tickAt(security, price), 0) << price;
      }
  }
}

TEST(World, PastAndPresentFitTogether) {
  World world(1, today);
  for (const Security& security : world.securities()) {
    if (security.market == 31 && security.code > "00005") continue;
    const auto days = world.history(security).days(300);
    Price next = security.previousClose;
    const auto& dividends = world.history(security).dividends();
    int following = today;
    for (const DayBar& day : days) {
      const auto dividend =
          std::find_if(dividends.begin(), dividends.end(), [&](const Dividend& d) { return d.date == following; });
      ASSERT_EQ(dividend == dividends.end() ? day.close : withoutDividend(day.close, *dividend, security.decimals),
                next)
          << security.code;
      ASSERT_TRUE(day.low <= day.open && day.low <= day.close && day.high >= day.open && day.high >= day.close &&
                  day.low > 0);
      ASSERT_TRUE(limitsAround(security, day.previousClose, limitPercent(security)).holds(day.close))
          << security.code << " " << day.date;
      next = day.previousClose;
      following = day.date;
    }
    if (days.empty()) continue;
    Totals totals;
    Price high = 0;
    for (const MinuteBar& minute : world.history(security).minutes(days[0])) {
      totals.shares += minute.totals.shares;
      totals.amount += minute.totals.amount;
      high = std::max(high, minute.high);
    }
    EXPECT_EQ(totals.shares, days[0].totals.shares);
    EXPECT_DOUBLE_EQ(totals.amount, days[0].totals.amount);
    EXPECT_EQ(high, days[0].high);
  }
  EXPECT_EQ(world.history(*world.find(1, "600008")).dividends().back().date, today);
}
