// All services with the shipped settings, over the real engine against the market: what they answer is what the market
// answers.
#include <gtest/gtest.h>

#include <condition_variable>

#include "foundation/bytes/compressed.h"
#include "market/market.h"
#include "marketdata/base_quote.h"
#include "marketdata/order_book.h"
#include "marketdata/trades.h"
#include "marketdata/trend_day.h"
#include "sessions/service_jobs.h"
#include "sessions/services/core_services.h"
#include "support/core_fixture.h"

namespace vyr::test {
namespace {

using namespace marketdata;
using namespace std::chrono_literals;
using mobile::MessageKind;

struct Waker : mobile::IMsgNotify {
  void Notify() override { came.notify_all(); }
  std::condition_variable_any came;
};

class ServedMarket {
 public:
  explicit ServedMarket(int at, const std::string& settings = {}) : market({.at = at}) {
    if (!settings.empty()) fixture.folders.write("data/updates/syscfg.json", settings);
    fixture.appInfo.serverList = market.serverList();
    mobile::registerGlobalServices(core);
    core.Init(fixture.appInfo);
    core.OnTimer(now);
    const auto client = core.CreateClient(0, "HQSession");
    client->SetUserInfo("guest", "guest", "1", 999);
    session = client->GetSession();
    session->Set("PushQueueTag", {1});
    session->Set("ClientInfo", {"vyr", "vyr", 39, "1.0", 0, "HQ", "", "", 0});
    session->Open(waker, 16, "100");
    session->Connect();
    logIn();
  }
  void logIn() {
    EXPECT_TRUE(waitFor([](const auto& message) {
      return message.kind == MessageKind::connected || message.kind == MessageKind::connectedAgain;
    }));
    session->OnLoginOK();
  }
  void open(const SecurityKey& security) {
    core.GetService(nullptr, "HQDataMaintainSvr")->Set("SubscribeStock", {security.code, security.market, 0});
  }
  void leave(const SecurityKey& security) {
    core.GetService(nullptr, "HQDataMaintainSvr")->Set("UnSubscribeStock", {security.code, security.market});
  }
  mobile::JobPtr send(const std::string& request, const std::string& jobText = {}) {
    const auto job = mobile::makeQuoteJob(*session, request, 0);
    job->Set("JobDataString", {jobText});
    EXPECT_EQ(session->SubmitJob(job), mobile::SubmitResult::sent);
    return job;
  }
  std::string ask(const std::string& request, const std::string& jobText = {}) {
    const auto job = send(request, jobText);
    EXPECT_TRUE(waitFor([&](const auto& message) { return message.job == job; }));
    return std::string(job->body());
  }
  // Moves the market's clock, and returns when its pushes and the answers that they cause have arrived.
  void pass(int seconds) {
    for (int second = 0; second < seconds; ++second) {
      market.advance(1s);
      settle();
      core.OnTimer(++now);
      settle();
    }
  }
  void settle() {
    for (int trip = 0; trip < 2; ++trip) ask(write(CallAuctionRequest{.security = {1, "600001"}}).value());
  }
  template <class Condition>
  bool waitFor(Condition condition) {
    std::mutex lock;
    std::unique_lock held(lock);
    for (const auto end = std::chrono::steady_clock::now() + 20s; std::chrono::steady_clock::now() < end;) {
      while (const auto message = session->PopMessage())
        if (condition(*message)) return true;
      waker->came.wait_for(held, 1ms);
    }
    return false;
  }

  market::Market market;
  std::shared_ptr<Waker> waker = std::make_shared<Waker>();
  CoreFixture fixture;
  CAppCore& core = fixture.core;
  std::shared_ptr<mobile::ISession> session;
  std::int64_t now = 1;
};

std::vector<std::string> requestsOfPage(const SecurityKey& security) {
  return {write(OrderBookRequest{.security = security}).value(),
          write(BaseQuoteRequest{.securities = {security}}).value(),
          write(TrendDayRequest{.security = security}).value(),
          write(TradesRequest{.security = security, .wanted = 50, .trailer = true}).value()};
}

// Fields that change without a push, and may be ten seconds old.
constexpr QuoteField kMoveAlone[] = {QuoteField::time, QuoteField::industryChange, QuoteField::riseSpeed};

// What screens show of an answer, line by line.
std::string shownOf(std::size_t kind, const std::string& bytes) {
  std::ostringstream out;
  const auto quote = [&](const auto& q) {
    out << q.last << ' ' << q.high << ' ' << q.low << ' ' << q.volume << ' ' << q.average << '\n';
  };
  if (kind == 0) {
    const OrderBookAnswer book = read<OrderBookAnswer>(bytes).value();
    quote(book.quote.value());
    out << book.phase << ' ' << book.quote->soldAtBid << ' ' << book.extended.has_value() << '\n';
    for (const MmpInfo& level : book.levels)
      out << level.buyp << ' ' << level.buyv << ' ' << level.sellp << ' ' << level.sellv << '\n';
  } else if (kind == 1) {
    const QuoteRow row = read<BaseQuoteAnswer>(bytes).value().rows.at(0);
    for (int field = 0; field < 64; ++field)
      if (std::ranges::count(kMoveAlone, QuoteField(field)) == 0)
        out << field << ": " << row.value(QuoteField(field)) << '\n';
  } else if (kind == 2) {
    TrendDayAnswer day = read<TrendDayAnswer>(bytes).value();
    // A minute without trades begins by the client's clock.
    if (!day.minutes.empty() && day.minutes.back().volume == 0 && day.minutes.back().minute == 602)
      day.minutes.pop_back();
    quote(day.trailer.value());
    out << day.previousClose << '\n';
    for (const TrendMinute& m : day.minutes)
      out << m.minute << ' ' << m.price << ' ' << m.average << ' ' << m.volume << ' ' << m.lead << '\n';
  } else {
    const TradesAnswer trades = read<TradesAnswer>(bytes).value();
    quote(trades.trailer.value());
    const int unit = trades.trailer->index ? 1'000'000 : 1;  // its volumes are differences of rounded amounts
    for (const TickInfo& t : trades.trades)
      out << t.second << ' ' << t.nowPrice << ' ' << t.nowVol / unit << ' ' << t.inOutFlag << '\n';
  }
  return out.str();
}

void expectEqualAnswers(ServedMarket& served, const SecurityKey& security) {
  const auto requests = requestsOfPage(security);
  for (std::size_t kind = 0; kind < requests.size(); ++kind) {
    const std::string own = served.ask(requests[kind]);
    EXPECT_EQ(shownOf(kind, own), shownOf(kind, served.ask(requests[kind], R"({"NoUpdate":"1"})"))) << "kind " << kind;
  }
}

constexpr int clockOf(int hour, int minute, int second) { return hour * 3600 + minute * 60 + second; }

TEST(ServicesOnMarket, AnswerAsTheMarketDoesThroughTheDay) {
  const SecurityKey securities[] = {
      {1, "600000"}, {1, "999999"}, {1, "510050"}, {1, "600005"}};  // the last is suspended
  for (const int start : {clockOf(9, 14, 45), clockOf(9, 24, 45), clockOf(9, 29, 45), clockOf(10, 0, 45),
                          clockOf(11, 29, 45), clockOf(12, 59, 45), clockOf(14, 59, 45)}) {
    for (const SecurityKey& security : securities) {
      ServedMarket served(start);
      served.open(security);
      expectEqualAnswers(served, security);  // out of the page
      for (int step = 0; step < 8; ++step, served.pass(3)) {
        SCOPED_TRACE(testing::Message() << security.code << " from " << start << ", step " << step);
        expectEqualAnswers(served, security);
      }
    }
  }
}

TEST(ServicesOnMarket, SpareTheServerAndRecoverFromJumpsAndLostConnections) {
  const SecurityKey share{1, "600000"};
  ServedMarket served(clockOf(10, 0, 0));
  const auto asked = [&](int function) { return served.market.seen({.function = function}).size(); };
  served.open(share);
  for (int step = 0; step < 2; ++step, served.pass(3)) expectEqualAnswers(served, share);
  const std::size_t before = asked(4653) + asked(4651);
  served.market.run("price 600000 17.50");
  served.settle();
  for (const std::string& request : requestsOfPage(share)) served.ask(request);
  EXPECT_EQ(asked(4653) + asked(4651), before);
  EXPECT_EQ(read<TradesAnswer>(served.ask(requestsOfPage(share)[3]))->trades.back().nowPrice, 17.5f);

  served.market.advance(600s);
  served.settle();
  expectEqualAnswers(served, share);

  served.market.fault({.function = 4669, .times = 1}, {market::Fault::reset});
  served.send(write(CallAuctionRequest{.security = share}).value());
  served.logIn();
  for (int step = 0; step < 3; ++step) {
    served.pass(3);
    expectEqualAnswers(served, share);
  }
  EXPECT_EQ(served.market.seen({.call = "FastHQ.Subscribe"}).size(), 2u);
  served.leave(share);
  served.settle();
  EXPECT_EQ(served.market.seen({.call = "FastHQ.Subscribe"}).size(), 3u);
}

TEST(ServicesOnMarket, AShortLinkCarriesTheRequestsOfASlowNetwork) {
  ServedMarket served(clockOf(10, 0, 0), R"({"HQ":{"UseHQShortLink":1,"ShortLink":{"OneReqMaxUseTime":1}}})");
  const std::string request = write(TrendDayRequest{.security = {1, "600000"}}).value();
  served.market.fault({.function = 4653, .times = 1}, {market::Fault::delay, 40});
  const std::string direct = served.ask(request);
  EXPECT_EQ(served.ask(request), direct);
  const auto seen = served.market.seen({.function = 4653});
  ASSERT_EQ(seen.size(), 2u);
  EXPECT_EQ(seen[1].command, 9918) << "a link asks without a touch";
}

TEST(ServicesOnMarket, ReceiptsAndTheLogOfUseReachTheServer) {
  ServedMarket served(clockOf(10, 0, 0), R"({"Public":{"BehaviorAnalysisSync":1}})");
  served.market.run(R"(push 105 {"recv_type":1,"content":"17"})");
  EXPECT_EQ(served.market.waitFor({.call = "CMS.1040"}).body, R"([{"msg_id": "17"}])");

  const auto log = served.core.GetService(nullptr, "BehaviorAnalysisSvc");
  log->SetCurClient(served.core.FindClientBySessionName("HQSession"));
  log->Set("RecentBrowsing", {R"([[1,"600000","a","09:31",5]])"});
  const std::string packed = served.market.waitFor({.call = "UBA:client_op_info"}).body;
  EXPECT_NE(foundation::uncompressed(packed, 1 << 16).value().find("1#600000#a"), std::string::npos);
}

TEST(ServicesOnMarket, FastStepsAnswerEveryRequestOnceWithItsOwnSecurity) {
  for (const int start : {clockOf(9, 10, 0), clockOf(10, 0, 0)}) {
    ServedMarket served(start);
    std::map<mobile::JobPtr, std::string> waiting;
    for (int i = 0; i < 200; ++i) {
      const SecurityKey security{1, std::to_string(600000 + i % 20)};
      served.open(security);
      for (int twice = 0; twice < 2; ++twice)
        for (const std::string& request : requestsOfPage(security)) waiting[served.send(request)] = security.code;
      if (i % 10 == 0) served.market.advance(3s), served.core.OnTimer(++served.now);
      served.leave(security);
    }
    EXPECT_TRUE(served.waitFor([&](const auto& message) {
      if (message.job->kind() != ulmex::JobKind::redirect) return false;
      const auto entry = waiting.extract(message.job);
      EXPECT_TRUE(entry && (message.job->error().code == mobile::kWithdrawn ||
                            message.job->body().find(entry.mapped()) != std::string::npos));
      return waiting.empty();
    })) << waiting.size();
  }
}

}  // namespace
}  // namespace vyr::test
