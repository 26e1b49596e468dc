// The quote maintenance when the server refuses, is silent, or answers late or with damaged records.
#include "sessions/quotes/quote_maintenance.h"
#include "foundation/bytes/byte_writer.h"
#include "ix/record.h"
#include "marketdata/page_request.h"
#include "marketdata/pushes.h"
#include "sessions/quotes/live_series.h"
#include "sessions/quotes/page_requests.h"
#include "sessions/served_core.h"

namespace vyr::test {
namespace {

using namespace marketdata;
using namespace std::chrono_literals;
using mobile::MessageKind;

const SecurityKey kShare{1, "600000"};
const OrderBookRequest kBook{.security = kShare};
const TradesRequest kTrades{.security = kShare, .trailer = true};
const Quote kQuote{.date = 2026'03'02, .time = 10'00'10, .last = 10, .volume = 100};
const OrderBookAnswer kBookAnswer{.security = kShare, .quote = kQuote, .levels = std::vector<MmpInfo>(5)};

// Runs the maintenance service against a fake engine. sent() lists the jobs of one function that
// are still unanswered, so a helper that answers a job also takes it off that list, and later
// counts start from there.
class Maintenance : public ServedCore {
 protected:
  void registerOwn() override {
    // The clock is read through a lambda at each call, so a test can change the time member after
    // the service has been made.
    core->RegisterService({"CHQDataMaintainSvr", "HQDataMaintainSvr", [this](const auto& owner, auto& ofCore) {
                             return std::make_shared<CHQDataMaintainSvr>(owner, ofCore, [this](auto&) { return time; });
                           }});
  }
  void startWith(int mode) {
    start(R"({"Public":{"UseHQDataMaintain":1},"HQ":{"HQMaintainMode":)" + std::to_string(mode) + "}}");
  }
  // Leaves the service holding a book and a trade list that both stand at volume 100, the base for
  // the volumes pushed later. The subscription is left unanswered: each test decides whether the
  // server accepts it through answerSubscription().
  void open(int mode = 2) {
    startWith(mode);
    service("HQDataMaintainSvr")->Set("SubscribeStock", {kShare.code, kShare.market, 0});
    ask(kBook);
    answerBook();
    ask(kTrades);
    engine->answer(sent(4655).at(0), write(TradesAnswer{.security = kShare, .trailer = trailerOf(kQuote)}).value());
  }
  void answerBook() { engine->answer(sent(4650).at(0), write(kBookAnswer).value()); }
  // Replies to the oldest open subscription. Its request is read first because the reply is built
  // with the same options. On code 0 the service asks for the book once more, and that request is
  // answered here too; on other codes there is none to answer.
  void answerSubscription(int code) {
    CIXCommon asked, answer;
    asked.CreateStructToHostRead("FastHQ.Subscribe", sent("FastHQ.Subscribe").at(0)->body().data());
    answer.CreateStructToHostWrite("FastHQ.Subscribe", 512, asked.GetOptions());
    answer.AddField("Result");
    EXPECT_TRUE(answer.SetReturn(code));
    engine->answer(sent("FastHQ.Subscribe").at(0), answer.GetBuffer());
    if (code == 0) answerBook();
  }
  // Wraps the record as the push body expects it: a 16-bit length, then the record itself. The
  // five levels match the number in kBookAnswer.
  void pushQuote(QuotePush quote) {
    quote.levels.resize(5);
    const std::string record = write(quote).value();
    foundation::ByteWriter body;
    body.u16(std::uint16_t(record.size()));
    body.append(record);
    push(111, body.take());
  }
  // Whether the request is answered without asking the server.
  template <class Request>
  bool isLocal(const Request& request, int target = 0, const std::string& jobText = {}) {
    // A job that went to the server is the last one waiting for its function; if it is not there,
    // it was answered locally. One that did go out is refused at once, so the probe leaves nothing
    // behind in sent() for later checks.
    const Job job = ask(request, target, jobText);
    const auto waiting = sent(Request::function);
    if (waiting.empty() || waiting.back() != job) return true;
    engine->answer(waiting.back(), {}, {7, 1, "not now"});
    return false;
  }
  // "600000 1/3" for each row that was sent: code, OperType, PushType.
  std::vector<std::string> subscriptions() {
    std::vector<std::string> rows;
    for (const auto& job : sent("FastHQ.Subscribe")) {
      CIXCommon record;
      record.CreateStructToHostRead("FastHQ.Subscribe", job->body().data());
      const auto value = [&](const char* key) { return std::string(record.GetItemValueByKey(key)->view()); };
      for (std::size_t row = 1; record.MoveToLine(row); ++row)
        rows.push_back(value("CODE") + ' ' + value("OperType") + '/' + value("PushType"));
      engine->answer(job, {}, {7, 1, "not now"});
    }
    return rows;
  }
  using Rows = std::vector<std::string>;

  securities::ExchangeTime time{kQuote.date, securities::secondOfDay(kQuote.time)};
};

TEST_F(Maintenance, AnswersOnlyWhilePushesKeepItCurrentAndOnlyWhatItHolds) {
  open();
  // Holding the book is not enough: until the server has confirmed the subscription, requests
  // still go out.
  EXPECT_FALSE(isLocal(kBook));
  answerSubscription(0);
  EXPECT_TRUE(isLocal(kBook) && isLocal(kTrades));
  // From here on each request differs in one point from what is held, such as another target,
  // finance data, a later start or more trades, and so has to reach the server.
  EXPECT_FALSE(isLocal(kBook, 4));
  EXPECT_FALSE(isLocal(kBook, 0, R"({"NoUpdate":"1"})"));
  EXPECT_FALSE(isLocal(OrderBookRequest{.security = kShare, .finance = true}));
  EXPECT_FALSE(isLocal(TradesRequest{.security = kShare, .start = 50}));
  EXPECT_FALSE(isLocal(TradesRequest{.security = kShare, .wanted = 100}));

  // Drops what was heard so far, so that the notices below come from the push alone.
  answers();
  pushQuote({.security = kShare, .time = 10'00'13, .last = 10.5f, .volume = 130, .side = 1});
  const auto notices = answers();
  EXPECT_EQ(std::ranges::count_if(notices,
                                  [](const Job& job) { return job->body().find("TickUpdate") != std::string::npos; }),
            1);
  // The trade is worked out from two totals: 130 - 100 gives a volume of 30, and 10:00:13 is
  // second 36013 of the day.
  const TickInfo trade = read<TradesAnswer>(ask(kTrades)->body()).value().trades.at(0);
  EXPECT_EQ(std::tuple(trade.second, trade.nowPrice, trade.nowVol, trade.inOutFlag), std::tuple(36013, 10.5f, 30u, 1));

  // Set before the connection is lost, so that the new one stays pending. The held book must not
  // be served meanwhile; the request fails instead.
  engine->opens = FakeEngine::Opens::wait;
  engine->loseConnection(session->GetClient());
  EXPECT_TRUE(ask(kBook)->error().failed());
}

TEST_F(Maintenance, ARepeatedVolumeIsNoTradeAndAFallenOneAsksTheServerAgain) {
  open();
  answerSubscription(0);
  // The first push gives 400 - 100 = 300; the second adds 0 and must not appear as a trade.
  for (const int volume : {400, 400}) pushQuote({.security = kShare, .time = 10'00'13, .last = 10, .volume = volume});
  const auto trades = read<TradesAnswer>(ask(kTrades)->body()).value().trades;
  ASSERT_EQ(trades.size(), 1u);
  EXPECT_EQ(trades[0].nowVol, 300u);

  const std::size_t asked = sent(4655).size();
  // 350 is below the 400 already seen, so no trade can be derived. The service asks for the trades
  // anew and sends a subscription row with OperType 0 for the share.
  pushQuote({.security = kShare, .time = 10'00'16, .last = 10, .volume = 350});
  EXPECT_EQ(sent(4655).size(), asked + 1);
  EXPECT_EQ(subscriptions(), Rows{"600000 0/3"});
}

TEST_F(Maintenance, PollsWhenPushesAreRefusedStopOrContradictTheBook) {
  // Three ways to lose the pushes: the server refuses the subscription, 11 seconds pass without a
  // push, or a push brings volume 50 although the book already stands at 100.
  const std::function<void()> troubles[] = {
      [&] { answerSubscription(-1); }, [&] { answerSubscription(0), pass(11); },
      [&] { answerSubscription(0), pushQuote({.security = kShare, .last = 9, .volume = 50}); }};
  for (const auto& trouble : troubles) {
    open();
    trouble();
    EXPECT_FALSE(isLocal(kBook));
    pass(2);
    // One poll is open after two seconds, not one for each second.
    ASSERT_EQ(sent(4680).size(), 1u);
    answers();
    engine->answer(
        sent(4680)[0],
        write(QuotePush{.security = kShare, .last = 11, .volume = 101, .levels = kBookAnswer.levels}).value());
    // The poll belongs to the service, so callers hear only the local notice and never the answer
    // itself.
    for (const Job& heard : answers()) EXPECT_EQ(heard->name(), "Local:HQDataNotify");
    EXPECT_EQ(read<OrderBookAnswer>(ask(kBook)->body()).value().quote->last, 11);
    // A polled book is good for a short time only: it is served right after the answer, but one
    // second later the request goes to the server again.
    pass(1);
    EXPECT_FALSE(isLocal(kBook));
  }
  // Mode 1 polls with the plain book request and sends no subscription at all.
  open(1);
  pass(2);
  EXPECT_EQ(sent(4650).size(), 1u);
  EXPECT_EQ(subscriptions(), Rows{});
}

TEST_F(Maintenance, AsksForTheBookEverySecondWhileTheServersMinuteTurns) {
  time.second = securities::secondOfDay(10'04'58);
  open(1);
  // Starting from 10:04:58, the first second brings no request, the next four bring four and the
  // one after that none. The requests stay unanswered, so the counts add up.
  pass(1);
  EXPECT_EQ(sent(4650).size(), 0u);
  pass(4);
  EXPECT_EQ(sent(4650).size(), 4u);
  pass(1);
  EXPECT_EQ(sent(4650).size(), 4u);
}

TEST_F(Maintenance, DamagedAnswersAndPushesReachTheCallerOrChangeNothing) {
  open();
  answerSubscription(0);
  // The explicit length 10 keeps the zero bytes inside the literal, which would otherwise end the
  // string early. Neither the empty body nor the damaged one may alter the held book, whose last
  // price stays 10.
  for (const std::string& body : {std::string(), std::string("\x1e\0\1\0"
                                                             "600000",
                                                             10) +
                                                     std::string(22, '\0')})
    push(111, body);
  EXPECT_EQ(read<OrderBookAnswer>(ask(kBook)->body()).value().quote->last, 10);
  const Job minutes = ask(TrendDayRequest{.security = kShare});
  answers();
  // A damaged answer to a caller's own request is not swallowed: the same job comes back, once,
  // marked as failed.
  engine->answer(sent(4653).at(0), "short");
  EXPECT_EQ(answers(), std::vector{minutes});
  EXPECT_TRUE(minutes->error().failed());
}

TEST_F(Maintenance, ViewsShareSubscriptionsAndGetCopiesOfPushes) {
  startWith(2);
  // Each call replaces the whole list of one view, so an empty list withdraws everything it
  // wanted.
  const auto want = [&](const char* view, const std::string& items) {
    service("HQDataMaintainSvr")->Set("MoreSubscribeStock", {view, "[" + items + "]"});
  };
  const std::string share = R"({"CODE":"600000","SC":"1"})";
  want("A", share);
  // One view's name begins with the other's, so a view must be matched by its full name. The
  // second share has PushFlag 0 and must not appear among the subscriptions; the market number may
  // be text or a number.
  want("AB", share + R"(,{"CODE":"000001","SC":0,"PushFlag":0})");
  // Changes are not sent at once. Nothing leaves in the first second; after two more, both views
  // together cause a single row.
  pass(1);
  EXPECT_EQ(subscriptions(), Rows{});
  pass(2);
  EXPECT_EQ(subscriptions(), Rows{"600000 1/1"});
  // The other view still wants the share, so the server is told nothing.
  want("A", "");
  pass(2);
  EXPECT_EQ(subscriptions(), Rows{});

  pushQuote({.security = kShare});
  pushQuote({.security = {1, "600001"}});
  const auto copies = answers(MessageKind::push);
  // Only one copy is made: view A has left, and no view wants 600001.
  ASSERT_EQ(copies.size(), 1u);
  EXPECT_EQ(copies[0]->Get("JobDataString"), Values{R"({"ViewID": "AB"})"});
  EXPECT_EQ(read<QuotePush>(pushedRecord(copies[0]->body())).value().security, kShare);

  engine->loseConnection(session->GetClient());
  session->OnLoginOK();
  // The new connection knows no subscriptions, so the login sends them again without waiting for a
  // change.
  EXPECT_EQ(subscriptions(), Rows{"600000 1/1"});
  std::string many;
  for (int i = 1; i <= 500; ++i) many += R"({"SC":1,"CODE":")" + std::to_string(600000 + i) + "\"}";
  want("AB", many);
  pass(2);
  const Rows rows = subscriptions();
  // 500 new shares and one row that drops 600000, which is no longer in the list; the dropped
  // share comes last.
  ASSERT_EQ(rows.size(), 501u);
  EXPECT_EQ(rows.back(), "600000 0/1");
}

TEST(LiveSeries, MinutesCrossTheBreakAndTheLastBarGrows) {
  // Minutes since midnight: 9:30 to 11:30 and 13:00 to 15:00.
  const securities::TradingHours hours{{{570, 690}, {780, 900}}};
  TrendDayAnswer day{.minutes = {{.minute = 571, .price = 10, .volume = 5}}};
  // Grows the day from one entry to 121. Entry 119 is minute 571 + 119 = 690, the end of the
  // morning; the next skips the break to 781. Filled minutes have volume 0.
  EXPECT_TRUE(mobile::extendMinutes(day, 121, hours));
  EXPECT_EQ(std::tuple(day.minutes[119].minute, day.minutes[120].minute, day.minutes[120].volume),
            std::tuple(690, 781, 0));

  BarsAnswer days{.bars = {{.date = kQuote.date, .high = 10, .low = 9, .close = 10, .volume = 10'000}},
                  .trailer = trailerOf(kQuote)};
  // The bar counts volume in units a hundred times smaller than the quote: 150 becomes 15,000. The
  // high rises to 11 and the low stays at 9. A quote of the following day is turned away, since it
  // does not belong to this bar.
  ASSERT_TRUE(mobile::follow(days, {.date = kQuote.date, .last = 11, .volume = 150}));
  EXPECT_EQ(std::tuple(days.bars[0].high, days.bars[0].low, days.bars[0].volume), std::tuple(11, 9, 15'000));
  EXPECT_FALSE(mobile::follow(days, {.date = kQuote.date + 1, .last = 11, .volume = 200}));
}

// Checks the service that fetches one page for a stock and holds back single requests which that
// page will answer. Its steady clock stands still unless a test moves it, so freshness does not
// depend on how fast the test runs.
class PageRequests : public ServedCore {
 protected:
  void SetUp() override { start(R"({"HQ":{"UsePageAllHQ":1}})"); }
  void registerOwn() override {
    core->RegisterService({"CPageReqPartitionSvc", "PageReqPartitionSvc", [this](const auto& owner, auto& ofCore) {
                             return std::make_shared<CPageReqPartitionSvc>(owner, ofCore, [this] { return time; });
                           }});
  }
  void open(const char* code, const char* page = "") {
    EXPECT_EQ(service("PageReqPartitionSvc")->Set("OneStockStart", {code, 1, 0, page}), 0);
  }
  const std::string page = write(PageAnswer{.book = kBookAnswer}).value();
  std::chrono::steady_clock::time_point time;
};

TEST_F(PageRequests, ServeWhatThePageHoldsOnceAndOnlyWhileItIsFresh) {
  open("600000");
  const Job book = ask(kBook, 0, R"({"PageID":"7"})");
  ask(kBook, 3), ask(OrderBookRequest{.security = {1, "600001"}}), ask(kTrades), ask(CallAuctionRequest{kShare});
  ask(TrendDayRequest{.security = kShare, .date = 2026'02'27});
  // Six requests and the page request make seven jobs, but only six reach the engine: the plain
  // book is held. The others differ in target, share, kind or date.
  ASSERT_EQ(engine->waiting().size(), 6u);
  engine->answer(sent(4679).at(0), page);
  const auto heard = answers();
  // The page yields two messages: the answer to the held book and a notice that carries the PageID
  // of the request.
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_EQ(read<OrderBookAnswer>(book->body()).value().quote->last, 10);
  EXPECT_NE(heard[1]->body().find(R"("PageID": "7")"), std::string::npos);

  ask(TrendDayRequest{.security = kShare});
  // Today's minutes are still taken from the page, so the count stays at 5. The second book
  // request goes out because the page serves it only once, and the trades go out after 3 seconds
  // because the page is stale by then: 7 in all.
  EXPECT_EQ(engine->waiting().size(), 5u);
  ask(kBook);
  time += 3s;
  ask(TradesRequest{.security = kShare, .wanted = 10});
  EXPECT_EQ(engine->waiting().size(), 7u);

  open("600000", R"({"PageType":2,"fxt_linetype":5,"fxt_floatvolume":1,"fxt_has_ltgb":1})");
  for (const BarPeriod period : {BarPeriod::week, BarPeriod::day})
    ask(BarsRequest{.security = kShare, .period = period, .wanted = 240});
  // With this page the weekly bars are held, so the daily request, though asked second, is the
  // first to arrive.
  EXPECT_EQ(read<BarsRequest>(sent(4654).at(0)->body())->period, BarPeriod::day);
}

TEST_F(PageRequests, HeldRequestsAlwaysEnd) {
  open("600000");
  const Job left = ask(kBook);
  open("600001");
  // Opening another stock ends what was held for the previous one, with an error of its own.
  EXPECT_EQ(left->error().code, 20001);
  const Job next = ask(OrderBookRequest{.security = {1, "600001"}});
  // The late page of the first stock must neither answer the ended job twice nor touch the request
  // held for the second.
  engine->answer(sent(4679).at(0), page);
  EXPECT_TRUE(answers() == std::vector{left});
  // The page of the second stock is now the oldest open one. It cannot be read, and the held
  // request must end with an error rather than wait on.
  engine->answer(sent(4679).at(0), std::string(200, '\0'));
  EXPECT_EQ(next->error().info, mobile::gbkOf("行情主站应答异常"));

  core->GetMemCacheCfg()->SetInt("Network", "WeakNetwork", 1);
  open("600000");
  const Job patient = ask(kBook);
  pass(30);
  // On a weak network the page is asked for again while earlier tries are still open. The held
  // request survives the first two failures and takes its error from the last.
  ASSERT_EQ(sent(4679).size(), 3u);
  for (const auto& job : sent(4679)) {
    EXPECT_FALSE(patient->error().failed());
    engine->answer(job, {}, {7, 10001, "late"});
  }
  EXPECT_EQ(patient->error().code, 10001);
  ask(kBook);
  // Once the page has failed, nothing is held for it any more: the next book request goes straight
  // to the server.
  EXPECT_EQ(sent(4650).size(), 1u);
}

}  // namespace
}  // namespace vyr::test
