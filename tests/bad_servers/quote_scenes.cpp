// The screens of quotes. Most have to ask again by themselves.
#include "bad_servers/trial.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/intraday/trend_host.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/kline/kline_host.h"
#include "ui/charts/parts/ex_rights_table.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/quotes/quotepanel/quote_panel.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/widgets/number_texts.h"

namespace {

// Completed with a function number, as in "role=quotes command=9908 function=4654", and handed to
// the market as the kind of request to spoil.
const std::string kQuote = "role=quotes command=9908 function=";

struct Quotes : Trial {
  explicit Quotes(const market::Options& options = {}) : Trial(market::Role::quotes, options) {}
  void SetUp() override { ASSERT_TRUE(begin("10001")); }

  // Returns the step instead of taking it, with the security copied, since a scene runs it after
  // this call has returned, and more than once.
  Scene::Step opens(const QString& security, int setcode = 1) {
    return [=, this] { application->SWitchGg(security, setcode, {}), settle(); };
  }
  Scene::Step presses(Qt::Key key) {
    return [=, this] { press(key); };
  }
  // The page of a security that comes on screen.
  Scene opening(const std::string& name) { return {.name = name, .prepare = opens("600036"), .act = opens("600000")}; }
  static VyrZstView& largeTrend() { return *std::ranges::max(visibleParts<VyrZstView>(), {}, &QWidget::width); }
  void show(Qt::Key key = {}) {
    opens("600000")();
    if (key) press(key);
    rest();
  }

  // Its parts agree on the price that the market has now.
  bool showsPrice() const {
    QStringList prices;
    for (const EVyrZstView* chart : visibleParts<EVyrZstView>()) {
      const TrendSeries& series = chart->state().series;
      std::int64_t volume = 0;
      for (const Minute_Unit& minute : series.minutes) volume += minute.nowvol;
      // A lost or doubled minute shows in the sum of the volumes, even when the last price is
      // right.
      if (series.minutes.empty() || volume != series.quote->volume) return false;
      prices << priceText(series.minutes.back().now, 2);
    }
    for (const EVyrFxtView* chart : visibleParts<EVyrFxtView>()) {
      // Dates must rise strictly: in 3, 5, 5 the pair of fives is found and the chart isn't sound.
      const auto bars = chart->state().series.bars();
      if (bars.size() < 80 || std::ranges::adjacent_find(bars, std::greater_equal(), &Analyse_Unit::date) != bars.end())
        return false;
      prices << priceText(bars.back().closep, 2);
    }
    // An empty list adds an empty text, which differs from the price of a trade, so it fails the
    // comparison instead of dropping out of it.
    for (const TradeListView* trades : visibleParts<TradeListView>())
      prices << (trades->rows().empty() ? QString() : trades->rows().back().price);
    for (const EVyrBaseInfoView* panel : visibleParts<EVyrBaseInfoView>()) prices << priceText(panel->quote().nowP, 2);
    // Four entries are needed, all with the last price: if a part isn't on screen there are three,
    // and the page isn't sound although they agree.
    return prices == QStringList(4, m_price);
  }
  void trade() {
    // Runs 17.01, 17.02 up to 17.49, then 17.00 and 17.01 again, so that each trade differs from
    // the one before and the previous price can't pass for the new one.
    m_price = priceText(17 + ++m_trades % 50 * 0.01, 2);
    market.advance(std::chrono::seconds(5));
    market.run("price 600000 " + m_price.toStdString());
  }

 private:
  QString m_price;
  int m_trades = 0;
};

struct QuotesAfterHours : Quotes {
  QuotesAfterHours() : Quotes({.at = 15 * 3600 + 20 * 60}) {}
};

struct QuoteConnection : Quotes {
  // The way of login is written out to reach the third argument, a heartbeat every 2 seconds.
  void SetUp() override { ASSERT_TRUE(begin("10001", "普通资金账号", 2)); }
};

}  // namespace

TEST_F(Quotes, Trend) {
  show();
  play(opening("trend"));
}

TEST_F(Quotes, Bars) {
  show(Qt::Key_F5);
  Scene bars = opening("bars");
  bars.kinds = {kQuote + "4654"};
  play(bars);
  // Goes to the oldest bar again and again for up to 5 seconds, since one answer needn't complete
  // the series.
  const auto scrollBack = [this] {
    within(5, [] {
      EVyrFxtView* chart = visibleParts<EVyrFxtView>().front();
      return chart->scrollTo(0), chart->state().series.isComplete();
    });
  };
  play({.name = "older bars",
        .prepare = [this] { opens("600036")(), rest(), show(); },
        .act = scrollBack,
        .askAgain = scrollBack,
        .kinds = bars.kinds,
        .passesFigures = true});
}

TEST_F(Quotes, SeveralDays) {
  show();
  largeTrend().SwitchZst(true);
  Scene days = opening("five days");
  days.kinds = {kQuote + "4670"};
  play(days);
}

TEST_F(Quotes, APageThatFollowsTheMarket) {
  show(Qt::Key_F5);
  QTest::qWait(2500);  // it subscribes once its first answers are in, and only then: no trade makes it ask again
  const auto moves = [this] { trade(); };
  // Each trade changes the price, so the pictures of the sound run can't be matched; showsPrice()
  // compares with the price of the latest trade instead.
  play({.name = "running", .act = moves, .askAgain = moves, .isSound = [this] { return showsPrice(); }});
}

TEST_F(Quotes, PushesAndThePollsInTheirPlace) {
  show(Qt::Key_F5);
  const auto moves = [this] { trade(); };
  Scene pushes{.name = "pushes", .act = moves, .askAgain = moves, .isSound = [this] { return showsPrice(); }};
  // Copied before kinds and preparation are set, which belong to the pushes alone.
  Scene polls = pushes;
  pushes.kinds = {"role=quotes command=200 function=111", "role=quotes command=200 function=112"};
  pushes.prepare = [this] {  // after a push out of order the page polls for as long as it shows the security
    opens("600036")(), rest(), show();
    QTest::qWait(500);  // it subscribes once its first answers are in
  };
  play(pushes);

  polls.name = "polls";
  polls.kinds = {kQuote + "4680"};
  // Comes after the pushes have been played, as they need the subscription that this refuses.
  market.run("fault call=FastHQ.Subscribe code -1 no");
  opens("600036")(), show();
  play(polls);
}

TEST_F(Quotes, CompanyTexts) {
  show(Qt::Key_F10);
  Scene texts = opening("company");
  texts.askAgain = [this] { press(Qt::Key_F5), press(Qt::Key_F10); };
  texts.kinds = {kQuote + "4611", kQuote + "4612"};
  play(texts);
}

TEST_F(Quotes, FloatingWindows) {
  show();
  const auto closeAll = [this] { application->CloseOtherWindow(), window().activateWindow(), settle(); };
  play({.name = "all trades", .prepare = closeAll, .act = presses(Qt::Key_F1), .kinds = {kQuote + "4655"}});

  closeAll();
  EVyrCqcxView dividends;
  // The security is copied into the step, since the argument may be gone when the step runs; the
  // view is referred to and lives until the test ends.
  const auto lists = [&](const QString& security) {
    return [&dividends, security] { dividends.PopUpCqcx({security, 1, "股票"}, {}); };
  };
  play({.name = "dividends",
        .prepare = lists("600036"),
        .act = lists("600000"),
        .askAgain = lists("600000"),
        .kinds = {kQuote + "4638"},
        .passesFigures = true});  // the rows that came whole, until the next answer
}

TEST_F(QuotesAfterHours, Trades) {
  opens("688001")();
  rest();
  play({.name = "after hours",
        .prepare = [this] { application->CloseOtherWindow(), settle(); },
        .act = [] { static_cast<ZstDelegate&>(largeTrend()).OnKcbPhZst(); },
        .kinds = {kQuote + "4643"},
        .passesFigures = true});  // the scale of a chart without trades
}

TEST_F(Quotes, Lists) {
  ASSERT_TRUE(clickTab("行情"));
  rest();
  play({.name = "ranking",
        .prepare = presses(Qt::Key_PageDown),
        .act = presses(Qt::Key_PageUp),
        .askAgain = presses(Qt::Key_PageUp),
        .kinds = {kQuote + "4652"}});
}

TEST_F(Quotes, WatchList) {
  ASSERT_TRUE(clickTab("自选"));
  const QStringList securities{"600000", "600036", "688001", "510050"};
  for (const QString& each : securities) VyrZXGManager::AddZXG(each, 1, each, kDefaultGroup);
  const auto goesTo = [this](const QString& title) { return [=, this] { (void)open({"自选", title}); }; };
  // The two scenes mirror each other: each prepares with the page that the other opens, so that
  // its own page comes on screen anew.
  play({.name = "watch list", .prepare = goesTo("多股同列"), .act = goesTo("自选股"), .kinds = {kQuote + "4651"}});
  play({.name = "small charts", .prepare = goesTo("自选股"), .act = goesTo("多股同列"), .kinds = {kQuote + "4653"}});
}

TEST_F(Quotes, Search) {
  ASSERT_TRUE(clickTab("自选"));
  const auto closes = [this] { application->CloseKeyGuy(), window().activateWindow(), settle(); };
  const auto asks = [this] { application->PopKeyGuy(false, {}, "60000"), settle(); };
  play({.name = "search",
        .prepare = closes,
        .act = asks,
        .askAgain = [=] { closes(), asks(); },
        .kinds = {"role=quotes command=10003"},
        .passesFigures = true});  // the codes that the program knows itself
}

TEST_F(QuoteConnection, IsMadeAgain) {
  show();
  const auto breaks = [this] {
    // Nothing is asked here: the cut waits for the next 9908 request that the page makes by
    // itself. When a kind is being spoilt, that fault is already set and meets the requests of the
    // new connection. The cut is cleared before the security is opened, so that it doesn't fall on
    // this request.
    const market::FaultId cut = market.fault({.command = 9908, .times = 1}, {market::Fault::cut});
    within(10, [&] { return market.hits(cut) > 0; });
    market.clear(cut);
    opens("600000")();
  };
  play({.name = "connection",
        .prepare = opens("600036"),
        .act = breaks,
        .kinds = {"role=quotes command=9900", "role=quotes command=9901"}});
}
