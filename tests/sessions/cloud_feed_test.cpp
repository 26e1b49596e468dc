// Level 2 from a feed outside the core. Its records are read with the readers of the servers' records.
#include "foundation/bytes/byte_reader.h"
#include "marketdata/level_queues.h"
#include "marketdata/pushes.h"
#include "marketdata/trades.h"
#include "marketdata/trend_day.h"
#include "served_core.h"
#include "sessions/messages/calls.h"
#include "sessions/messages/json_object.h"
#include "sessions/quotes/level2/feed_records.h"

namespace vyr::test {
namespace {

using namespace marketdata;
using foundation::ByteReader;

struct CloudFeed : ServedCore {
  void SetUp() override { start(R"({"Public":{"UserSZYL2":1}})"); }

  // The last call to the feed. Answers to other callers go to `told`.
  messages::JsonObject look() {
    // `told` is emptied first, so it holds just what has come since the previous look. Of several
    // calls to the feed the last one wins, and without one the result is an empty object.
    messages::JsonObject call;
    told.clear();
    for (const Job& job : answers())
      if (job->name() == "Local:ProtocolSZSDK2VYRSrc")
        call = messages::JsonObject::parse(messages::Table(*job).value(0, "Content")).value();
      else
        told.push_back(job);
    return call;
  }
  // Answers a call under the JobID and FuncID that it carried. `data` is pasted in as raw JSON, so
  // the caller writes the braces or brackets too. The look at the end gathers the answers that
  // this sets free into `told`.
  void feed(const messages::JsonObject& call, const std::string& data) {
    service("ProtocolSZSDK2VYRSrc")
        ->Set("SetAnsData", {R"({"JobID":")" + call.text("JobID") + R"(","FuncID":)" + call.text("FuncID") +
                             ",\"Data\":" + data + "}"});
    look();
  }
  Job askBook() { return ask(OrderBookRequest{.security = share}, mobile::kLevel2Target); }
  // The server's quote has 9 as its last price, which none of the feed's snapshots use, so a 9 in
  // an answer shows that nothing of the feed went into it.
  void answerBook() {
    OrderBookAnswer book{.security = share, .quote = Quote{.last = 9}};
    book.levels.resize(10);
    engine->answer(sent(4650).at(0), write(book).value());
  }
  static float lastOf(const Job& job) { return read<OrderBookAnswer>(job->body()).value().quote.value().last; }

  const SecurityKey share{1, "600000"};
  const std::string snapshot = R"({"lastPrice":10.5,"buyPrices":[10.25,10.5],"buyVolumes":[1,2.6],"sellPrices":[11]})";
  std::vector<Job> told;
};

// Both askers share one request to the server, and its answer alone finishes neither: `told` stays
// empty until the feed's snapshot has been merged in.
TEST_F(CloudFeed, TheServersQuoteIsBroughtUpToTheFeedsSnapshot) {
  askBook();
  askBook();
  ASSERT_EQ(sent(4650).size(), 1u);
  answerBook();
  const auto call = look();
  EXPECT_EQ(call.text("Data"), R"({"setcode": 1,"code": "600000","has_bspnum": 10})");
  EXPECT_TRUE(told.empty());

  feed(call, snapshot);
  ASSERT_EQ(told.size(), 2u);
  EXPECT_EQ(lastOf(told[1]), 10.5);
  // The last 200 bytes begin with the best buy level. The snapshot gives 10.25 before 10.5, yet
  // the higher price stands first, and its volume 2.6 is rounded to 3.
  ByteReader best(told[0]->body().substr(told[0]->body().size() - 200));
  EXPECT_TRUE(best.f32() == 10.5 && best.i32() == 3);

  // After 2 the merged book is still fresh enough to answer at once. After 5 the feed is asked
  // again, but the server's part is kept, so no 4650 goes out. After 11 that part is too old as
  // well, and the server is asked anew.
  pass(2);
  EXPECT_EQ(lastOf(askBook()), 10.5);
  pass(3);
  const Job held = askBook();
  feed(look(), R"({"lastPrice":12})");
  EXPECT_EQ(lastOf(held), 12);
  EXPECT_TRUE(sent(4650).empty());
  pass(6);
  askBook();
  EXPECT_EQ(sent(4650).size(), 1u);
}

TEST_F(CloudFeed, NobodyWaitsForEverForAServerOrAFeedThatFails) {
  askBook();
  askBook();
  // An error from the server ends the wait of both askers, although just one request had been sent
  // for them.
  engine->answer(sent(4650).at(0), {}, {ulmex::kEngineError, ulmex::kUnreadableAnswer, "damaged"});
  look();
  ASSERT_EQ(told.size(), 2u);
  EXPECT_TRUE(told[0]->error().failed() && told[1]->error().failed());

  const Job book = askBook(), queues = ask(BestQueuesRequest{share}, mobile::kLevel2Target);
  answerBook();
  // The feed stays silent until the wait runs out. The book can fall back on the server's quote
  // with its 9, while the queues have no such answer to fall back on and end with an error.
  pass(6);
  look();
  EXPECT_EQ(told.size(), 2u);
  EXPECT_EQ(lastOf(book), 9);
  EXPECT_TRUE(queues->error().failed());
}

TEST_F(CloudFeed, TradesAndQueuesComeFromTheFeedAlone) {
  // Neither of these goes to the feed: the first lacks the level 2 target, and the second has it
  // but names another security. Both are seen as requests 4655 to the servers.
  ask(TradesRequest{.security = share, .wanted = 5}, 0);
  ask(TradesRequest{.security = {1, "000001"}, .wanted = 5}, mobile::kLevel2Target);
  EXPECT_EQ(sent(4655).size(), 2u);

  const Job trades = ask(TradesRequest{.security = share, .wanted = 5}, mobile::kLevel2Target);
  // The later trade is given first here, and the answer must turn them round.
  feed(
      look(),
      R"([{"transactionTime":9300150,"transactionPrice":2},{"transactionTime":9300012,"transactionPrice":1.5,"singleVolume":7,"side":"S"}])");
  EXPECT_EQ(read<TradesAnswer>(trades->body()).value().trades.size(), 2u);
  ByteReader first(trades->body().substr(39));
  // The time 9300012 is read as 9:30:00 and 12 hundredths, which gives 9 * 3600 + 30 * 60 = 34200
  // seconds.
  EXPECT_TRUE(first.i32() == 34200 && first.f32() == 1.5 && first.i32() == 7 && first.i32() == 0 && first.u16() == 1);

  const Job queues = ask(BestQueuesRequest{share}, mobile::kLevel2Target);
  feed(look(), R"({"buy1Num":1,"sell1Num":1,"buyList":[{"QUANTITY_":[250]},{}],"sellList":[{},{"QUANTITY_":[300]}]})");
  // Two counts of 1 come first, then the quantities in whole hundreds: 250 becomes 2 and 300
  // becomes 3. The length 8 is passed because the literal holds zero bytes, at which the string
  // would otherwise end.
  EXPECT_EQ(queues->body().substr(36, 8), std::string("\1\0\1\0\2\0\3\0", 8));
}

TEST_F(CloudFeed, PushesReachTheMaintainedBook) {
  // Starts the core a second time, now with the maintained data switched on, in place of the one
  // from SetUp.
  start(R"({"Public":{"UserSZYL2":1,"UseHQDataMaintain":1},"HQ":{"HQMaintainMode":2}})");
  service("HQDataMaintainSvr")->Set("SubscribeStock", {share.code, share.market, 1});
  askBook();
  answerBook();
  feed(look(), snapshot);
  ask(TradesRequest{.security = share, .trailer = true}, mobile::kLevel2Target);  // then it subscribes
  feed(look(), "[]");

  const auto converter = service("ProtocolSZSDK2VYRSrc");
  const std::string pushed = R"({"FuncID":4680,"Data":{"lastPrice":13,"volume":5,"buyPrices":[1,2,3,4,5,6,7,8,9,10]}})";
  // The pushed text names no security itself, so the code has to come beside it. An empty code is
  // refused with 1, and the same text with a code is taken with 0.
  EXPECT_EQ(converter->Set("SetPushData", {pushed, "", 1}), 1);
  EXPECT_EQ(converter->Set("SetPushData", {pushed, share.code, 1}), 0);
  // The pushed price is in the very next answer, without another call to the feed.
  EXPECT_EQ(lastOf(askBook()), 13);

  // This look clears `told`, so that the first entry after the second push is the notice which
  // that push caused.
  look();
  converter->Set("SetPushData", {R"({"FuncID":4671,"Data":{"buyList":[{"QUANTITY_":[250]}]}})", share.code, 1});
  look();
  EXPECT_EQ(told.at(0)->name(), "Local:HQDataNotify");
}

TEST(FeedRecords, TheTrailerOfNoTradesStandsWhereItIsRead) {
  const std::string request = write(TradesRequest{.security = {1, "600000"}, .trailer = true}).value();
  // The trailer of a trades answer is built from the server's own quote record. With no trades
  // before it, any error in the offset would show at once in `last`.
  const std::string ofServer = write(QuotePush{.security = {1, "600000"}, .last = 7}).value();
  const QuoteTrailer trailer = read<TradesAnswer>(level2::ticksRecord(request, {}, ofServer)).value().trailer.value();
  EXPECT_EQ(trailer.last, 7);
  EXPECT_FALSE(trailer.index);
}

TEST(FeedRecords, MinutesAndQuoteFieldsStandWhereServersPutThem) {
  const auto points = messages::JsonObject::parse(R"({"all":[{"datetime":"202601050931","closePrice":1500}]})");
  const std::string minutes =
      level2::minutesRecord(write(TrendDayRequest{.security = {1, "600000"}}).value(), points->get("all"), {});
  ByteReader point(std::string_view(minutes).substr(33));
  // The minute of the day is 9 * 60 + 31 = 571, and the feed's closePrice is in thousandths, so
  // 1500 becomes 1.5.
  EXPECT_TRUE(point.u16() == 1 && point.u16() == 571 && point.f32() == 1.5);

  std::string fields(102, '\0');
  // The first byte flags which fields are present. The last price takes the final four of the 102
  // bytes, which is why it is read at 98 below.
  fields[0] = 0b10010;  // open, last
  const std::string snapshot =
      level2::snapshotRecord({1, "600000"}, messages::JsonObject{{"lastPrice", 7}}.handle(), 0, true);
  level2::MergeSnapshotIntoQuoteFields(fields, snapshot, "\1");
  EXPECT_EQ(ByteReader(std::string_view(fields).substr(98)).f32(), 7);
  EXPECT_EQ(level2::GetPriceDecimals(0, "131810"), 3);
}

}  // namespace
}  // namespace vyr::test
