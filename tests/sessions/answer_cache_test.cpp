/*
 * Runs the answer cache and the short links inside a core whose engine is a fake, so that a test
 * decides when and how each request is answered. A request goes through the session to the
 * services, which may join it to an equal one, hold it back, cancel it or let it go to the engine.
 * Answers come back to everyone who waits and are kept in a database file under the temporary
 * folder. Many tests start the core again to see what the file has kept.
 */
#include "sessions/cache/answer_cache.h"

#include <fstream>

#include "marketdata/base_quote.h"
#include "marketdata/kline_bars.h"
#include "sessions/cache/short_links.h"
#include "sessions/served_core.h"

namespace vyr::test {
namespace {

using namespace marketdata;
using namespace std::chrono_literals;
using mobile::Database;

const BarsRequest kBars{.security = {1, "600000"}};

class AnswerCache : public ServedCore {
 protected:
  // Turns on the cache and the upkeep of subscriptions, and adds named requests that match News.*
  // to those that are cached.
  void startCache() { start(R"({"Public":{"UserNewCache":1,"UseHQDataMaintain":1,"NeedCache":"News.*,100"}})"); }
  CDataCache& cache() { return static_cast<CDataCache&>(*service("DataCache")); }
  // Looks an answer up by function and by a key of code, market and one more number, as in
  // 600000,1,0. An empty text means that nothing is kept.
  std::string kept(int function, const char* key) { return textAt(cache().Get("GetHQCacheData", {function, key}), 0); }
  std::string path() const { return appInfo.GetTmpPath() + "CacheData.db"; }
  // Expects the request to reach the engine: if the cache answered it by itself, at(0) would
  // throw.
  void answerBars(const std::string& body) {
    ask(kBars);
    engine->answer(sent(4654).at(0), body);
  }
};

// Feeds the times in by hand, so the result doesn't depend on how fast the test runs.
TEST(RequestBatches, CloseAfterElevenRequestsOrAPauseAndJudgeTheNetwork) {
  mobile::RequestBatches batches(300ms);
  const auto start = std::chrono::steady_clock::time_point() + 1h;
  const std::uint32_t first = batches.join(start);
  // Ten more requests, 150 ms apart, fill the first batch to eleven. The next one opens a new
  // batch although it comes at the same 1500 ms as the last.
  for (int i = 1; i < 11; ++i) EXPECT_EQ(batches.join(start + i * 150ms), first);
  EXPECT_EQ(batches.join(start + 1500ms), first + 1);
  // A second of silence after a batch's only request leaves it open, while 300 ms after its second
  // request the following one starts another.
  EXPECT_EQ(batches.join(start + 2500ms), first + 1);
  EXPECT_EQ(batches.join(start + 2800ms), first + 2);

  // The rows build on each other. The first wait of 251 ms counts as weak, but 300 ms doesn't once
  // 250 ms has cleared the state, so their order matters.
  for (const auto& [wait, isWeak] : {std::pair(251ms, true), {250ms, false}, {300ms, false}, {301ms, true}}) {
    batches.sent(first);
    batches.answered(first, wait);
    EXPECT_EQ(batches.isWeak, isWeak) << wait.count();
  }
}

TEST_F(AnswerCache, EqualRequestsShareOneAnswerOrOneErrorAndNeverGetAnOldOne) {
  startCache();
  // The second round sends again although the first has left an answer in the cache: a kept answer
  // must not stand in for a new one.
  for (const ulmex::JobError& error : {ulmex::JobError{}, ulmex::JobError{7, 10001, "late"}}) {
    // The third request differs in its target alone, and that is enough for it to be sent
    // separately.
    const Job first = ask(kBars), second = ask(kBars), otherTarget = ask(kBars, 1);
    ASSERT_EQ(sent(4654).size(), 2u);
    for (const auto& job : sent(4654)) engine->answer(job, error.failed() ? "" : "bars", error);
    EXPECT_EQ(answers().size(), 3u);
    EXPECT_EQ(second->error(), error);
    EXPECT_EQ(second->body(), error.failed() ? "" : "bars");
  }
  // The error of the second round has not replaced the answer of the first.
  EXPECT_EQ(kept(4654, "600000,1,0"), "bars");

  // Only News:list matches the configured pattern; two orders with the same content must both go
  // out.
  for (const char* name : {"News:list", "News:list", "Order:send", "Order:send"})
    session->SubmitJob(mobile::makeNamedJob(*session, name, "x"));
  EXPECT_EQ(sent("News:list").size(), 1u);
  EXPECT_EQ(sent("Order:send").size(), 2u);
}

// A refused request must not be remembered as under way. Otherwise the equal one after the login
// would wait for an answer that can't come, and nothing would be sent.
TEST_F(AnswerCache, NobodyWaitsForARequestThatTheSessionRefused) {
  start(R"({"Public":{"UserNewCache":1}})", false);
  EXPECT_EQ(session->SubmitJob(mobile::makeQuoteJob(*session, write(kBars).value(), 0)),
            mobile::SubmitResult::notLoggedIn);
  session->OnLoginOK();
  ask(kBars);
  EXPECT_EQ(sent(4654).size(), 1u);
}

TEST_F(AnswerCache, AWholeListIsKeptForEachOfItsSecurities) {
  BaseQuoteAnswer list{.fields = {QuoteField::last}, .rows = std::vector<QuoteRow>(3)};
  for (int i = 0; i < 3; ++i) {
    list.rows[std::size_t(i)].security = {1, std::to_string(600000 + i)};
    list.rows[std::size_t(i)].set(QuoteField::last, 10 + i);
  }
  const std::string whole = write(list).value();
  startCache();
  // The body that lacks its last byte goes first. The check at the start of the next pass then
  // shows that none of its rows were kept.
  for (const std::string& body : {whole.substr(0, whole.size() - 1), whole}) {
    EXPECT_EQ(kept(4651, "600000,1,0"), "");
    ask(QuoteListRequest{});
    engine->answer(sent(4652).at(0), body);
  }
  // Starts again so that the row has to come from the file, cut out of the list as an answer of
  // its own.
  startCache();
  const BaseQuoteAnswer single = read<BaseQuoteAnswer>(kept(4651, "600002,1,0")).value();
  ASSERT_EQ(single.rows.size(), 1u);
  EXPECT_EQ(single.rows[0].value(QuoteField::last), 12);
}

TEST_F(AnswerCache, OldAnswersGoAndClearingTakesEverything) {
  startCache();
  answerBars("bars");
  cache().Set("SetKeyDataCache", {"k'; --", "1", "value"});
  stop();
  // Makes the kept answer eight days old, in milliseconds. The conditions on length and function
  // pick out that one row, and the expected count of 1 proves that it was there.
  Database(path(), [](auto&) {}).post([](Database::Connection& file) {
    EXPECT_EQ(file.run("UPDATE t_defcacheNewEx SET UpdateTime = UpdateTime - 8 * 86400000 WHERE AnsLen = 4 AND "
                       "ReqNo = '4654' AND length(MD5) = 34"),
              1);
  });
  startCache();
  EXPECT_EQ(kept(4654, "600000,1,0"), "");
  // The key contains a quote and comment signs, so it is found again only if it reaches the SQL as
  // a value.
  EXPECT_EQ(cache().Get("GetKeyDataCache", {"k'; --", "1"}), Values{"value"});
  answerBars("bars");
  // Writes the pending answer first, so that clearing has a stored one to remove.
  cache().store().flush();
  core->ClearCache();
  // The second pass looks after a restart, when only the file could bring something back.
  for (int run = 0; run < 2; ++run, startCache()) {
    EXPECT_EQ(kept(4654, "600000,1,0"), "");
    EXPECT_EQ(cache().Get("GetKeyDataCache", {"k'; --", "1"}), Values{});
  }
}

TEST_F(AnswerCache, AFileThatIsGarbledOrDeletedIsMadeAnew) {
  // The path is worked out when a damage is done, not when the list is made.
  const std::function<void()> damages[] = {
      [&] { std::ofstream(path()) << std::string(9000, 'x'); }, [&] { std::filesystem::remove(path()); },
      [&] { std::filesystem::resize_file(path(), 5000); }, [&] { std::filesystem::remove_all(appInfo.GetTmpPath()); }};
  startCache();
  int round = 0;
  for (const auto& damage : damages)
    for (const bool isRunning : {true, false}) {
      // Pending writes have to be in the file before it is damaged, or they could land in it
      // afterwards.
      cache().store().flush();
      if (!isRunning) stop();
      damage();
      if (!isRunning) startCache();
      // Each round stores a different text, so an answer left from an earlier round can't pass for
      // the new one.
      answerBars(std::to_string(++round));
      startCache();
      EXPECT_EQ(kept(4654, "600000,1,0"), std::to_string(round));
    }
}

TEST_F(AnswerCache, AWeakNetworkCarriesNothingForHiddenPages) {
  startCache();
  // The later subscription takes the place of the earlier, which leaves 600000 as the hidden
  // security and 600001 as the shown one.
  for (const char* code : {"600000", "600001"}) service("HQDataMaintainSvr")->Set("SubscribeStock", {code, 1, 0});
  core->GetMemCacheCfg()->SetInt("Network", "WeakNetwork", 1);
  const Job hidden = ask(kBars);
  EXPECT_EQ(hidden->error().code, 200002);
  EXPECT_EQ(hidden->Get("JobDataString"), Values{R"({"CacheFlag": 1})"});
  EXPECT_FALSE(ask(BarsRequest{.security = {1, "600001"}})->error().failed());
  // A view that lists several securities makes 600000 count as shown again.
  service("HQDataMaintainSvr")->Set("MoreSubscribeStock", {"GGVIEW1", R"([{"CODE":"600000","SC":1}])"});
  EXPECT_FALSE(ask(kBars)->error().failed());
}

class ShortLinks : public ServedCore {
 protected:
  void startLinks(const char* mode) {
    start(std::string(R"({"HQ":{")") + mode + R"(":1,"ShortLink":{"DefClusterID":"100"}}})");
  }
  // Registers the link service with a clock that reads `time`, so tests move it forward without
  // waiting.
  void registerOwn() override {
    core->RegisterService({"CMoreLinkSvc", "MoreLinkSvc", [this](const auto& owner, auto& ofCore) {
                             return std::make_shared<CMoreLinkSvc>(owner, ofCore, [this] { return time; });
                           }});
  }
  void answerAfter(std::chrono::milliseconds wait) {
    ask(kBars);
    time += wait;
    engine->answer(sent(4654).at(0), "bars");
  }
  int weak() { return core->GetMemCacheCfg()->GetInt("Network", "WeakNetwork"); }

  std::chrono::steady_clock::time_point time;
};

TEST_F(ShortLinks, FiveRequestsGoAtATimeAndALongQueueIsCancelled) {
  start();
  EXPECT_EQ(service("MoreLinkSvc")->Set("OneStockStart", {"600000", 1}), 1);
  startLinks("UseReqLimit");
  // The sixth request waits for a free place. One answer lets it go, which keeps five on their
  // way.
  for (int i = 0; i < 6; ++i) ask(kBars);
  EXPECT_EQ(sent(4654).size(), 5u);
  engine->answer(sent(4654).at(0));
  EXPECT_EQ(sent(4654).size(), 5u);
  EXPECT_EQ(answers().size(), 1u);
  // Sixteen waiting requests are too many, and all of them are cancelled, not just the newest.
  for (int i = 0; i < 16; ++i) ask(kBars);
  const auto cancelled = answers();
  ASSERT_EQ(cancelled.size(), 16u);
  EXPECT_EQ(cancelled[0]->error().code, 20001);

  ask(kBars);
  // After 31 seconds the unanswered five no longer hold their places. The engine still lists them,
  // so the new request makes six.
  time += 31s;  // the five are lost
  pass(3);
  EXPECT_EQ(sent(4654).size(), 6u);
}

TEST_F(ShortLinks, SlowAnswersMakeTheNetworkWeakAndTheOpenedSecurityGoesFirst) {
  startLinks("UseReqLimit");
  answerAfter(300ms);
  EXPECT_EQ(weak(), 0);
  answerAfter(300ms);
  answerAfter(30ms);
  EXPECT_EQ(weak(), 1);
  // While the network is weak, the request for the opened security overtakes the one that was
  // asked before it. The other follows after three seconds.
  service("MoreLinkSvc")->Set("OneStockStart", {"600001", 1});
  ask(kBars);
  const Job urgent = ask(BarsRequest{.security = {1, "600001"}});
  ASSERT_EQ(sent(4654).size(), 1u);
  EXPECT_EQ(sent(4654)[0], urgent);
  time += 3s;
  pass(3);
  EXPECT_EQ(sent(4654).size(), 2u);
}

TEST_F(ShortLinks, CarryRequestsOfAWeakNetworkAndAlwaysAnswerThem) {
  startLinks("UseHQShortLink");
  answerAfter(400ms);
  // Takes the earlier answer away, so that the comparison below sees just the two new ones.
  answers();
  const Job carried = ask(kBars), level2 = ask(kBars, 4);
  ASSERT_EQ(sent(4654).size(), 2u);
  EXPECT_NE(sent(4654)[0]->client(), session->GetClient());
  EXPECT_EQ(sent(4654)[1], level2);
  for (const auto& job : sent(4654)) engine->answer(job, "bars");
  EXPECT_EQ(answers(), (std::vector{carried, level2}));
  EXPECT_EQ(carried->body(), "bars");

  // The next request uses the link that is already open, so the count of openings stays the same.
  const int openings = engine->openings;
  const Job left = ask(kBars);
  EXPECT_EQ(engine->openings, openings);
  // Leaving the security ends the link and answers the request that still waits on it, with an
  // error in GBK.
  service("MoreLinkSvc")->Set("OneStockEnd");
  EXPECT_EQ(left->error().info, mobile::gbkOf("页面切换,请求撤销"));
  EXPECT_FALSE(core->GetSessionManager().FindSession("XXXXXX_ShortLink_0"));

  engine->opens = FakeEngine::Opens::fail;
  // Each request whose link can't open still gets an error. After these failures the network no
  // longer counts as weak, and five answers have come: the one cancelled and these four.
  for (int i = 0; i < 4; ++i) {
    const Job failed = ask(kBars);
    pass(20);
    EXPECT_EQ(failed->error().code, 20004);
  }
  EXPECT_EQ(weak(), 0);
  EXPECT_EQ(answers().size(), 5u);
}

}  // namespace
}  // namespace vyr::test
