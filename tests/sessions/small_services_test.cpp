#include "crypto/cipher/blowfish.h"
#include "crypto/hex.h"
#include "foundation/config/keys.h"
#include "foundation/text/base64.h"
#include "marketdata/base_quote.h"
#include "marketdata/kline_bars.h"
#include "sessions/served_core.h"
#include "sessions/services/error_notices.h"

namespace vyr::test {
namespace {

using marketdata::BarsRequest;
using marketdata::OrderBookAnswer;
using marketdata::OrderBookRequest;
using marketdata::Quote;
using mobile::gbkOf;
using SmallServices = ServedCore;

TEST_F(SmallServices, TheUsersValueHoldsOverTheDefaultAfterARestart) {
  const Values question = {"Public", "AutoSyncPriData", "1", "syscfg.json"};
  start();
  EXPECT_EQ(service("CfgService")->Get("GetUserCfg", question), Values{"1"});
  service("CfgService")->Set("SetUserCfg", {"Public", "AutoSyncPriData", "0", "syscfg.json"});
  start();
  EXPECT_EQ(service("CfgService")->Get("GetUserCfg", question), Values{"0"});
  service("CfgService")->Set("SetUserCfg", {"Public", "AutoSyncPriData", "null", "syscfg.json"});
  EXPECT_EQ(service("CfgService")->Get("GetUserCfg", question), Values{""});
}

TEST_F(SmallServices, ConfigurationCommandsStayInTheProgramsFolders) {
  start(R"({"a":{"b":"shipped"}})");
  const auto run = [&](const std::string& members) {
    return service("CfgService")->Get("CfgData", {R"({"Path":"a","Key":"b","Value":"v",)" + members + "}"});
  };
  const std::string set = R"("OperActive":"Set",)", file = client->GetUserPath() + "x.json";
  EXPECT_EQ(run(set + R"("VYRID":"U1","RelativeName":"x.json","Flush":false)"), Values{0});
  EXPECT_FALSE(std::filesystem::exists(file));
  EXPECT_EQ(run(set + R"("VYRID":"U1","RelativeName":"x.json")"), Values{0});
  EXPECT_EQ(run(R"("CfgHomeType":"user_guest/","RelativeName":"x.json","Reload":true)"), (Values{0, "v"}));
  EXPECT_EQ(run(R"("RelativeName":"syscfg.json")"), (Values{0, "shipped"}));

  for (const std::string& place :
       {std::string(R"("VYRID":"stranger","RelativeName":"y.json")"), std::string(R"("RelativeName":"syscfg.json")"),
        std::string(R"("VYRID":"U1","RelativeName":"../../y.json")"), std::string(R"("RelativeName":"../y.json")"),
        R"("RelativeName":"y.json","CfgHomeType":")" + folders.root() + "/\""})
    EXPECT_EQ(run(set + place), Values{1}) << place;
}

TEST_F(SmallServices, PasswordsAreKeptEncipheredAndTextsEndWithTheirMark) {
  start();
  const auto crypto = service("CryptoSvr");
  for (const char* password : {"first", "a|b\\c"}) crypto->Set("TradeCrypto", {"10001", password});
  EXPECT_EQ(crypto->Get("TradeCrypto", {"10001", 1}), Values{"a|b\\c"});
  EXPECT_GT(textAt(crypto->Get("TradeCrypto", {"10001", 0}), 0).size(), 8u);
  crypto->Set("TradeCrypto", {"10001", ""});
  EXPECT_EQ(crypto->Get("TradeCrypto", {"10001", 1}), Values{});

  std::string bytes = crypto::bytesFromHex(textAt(crypto->Get("BlowfishCrypto", {"abcd", 1}), 0)).value();
  EXPECT_EQ(crypto->Get("BlowfishCrypto", {"abcd", 0}), Values{clibBase64Encode(bytes)});
  ASSERT_TRUE(CBlowfish(foundation::Keys().find("ScreenTextKey").value()).Decrypt(bytes));
  EXPECT_EQ(bytes, "abcd_end" + std::string(8, '\0'));
}

TEST_F(SmallServices, AnErrorIsToldOnceInAWhileAndItsRequestStillEnds) {
  start();
  const auto errors = std::static_pointer_cast<CErrorService>(service("ErrorSvc"));
  for (const std::size_t expected : {2, 1}) {
    const Job job = ask(BarsRequest{});
    engine->answer(sent(4654).at(0), {}, {7, 1, "busy"});
    const auto heard = answers();
    ASSERT_EQ(heard.size(), expected);
    EXPECT_EQ(heard.back(), job);
    EXPECT_EQ(heard.front()->name(), expected == 2 ? "Local:ErrorNotify" : "");
  }
  EXPECT_TRUE(errors->takeTurn("busy", std::chrono::steady_clock::now() + std::chrono::seconds(5)));
}

TEST_F(SmallServices, TheConnectionTestTriesUntilItConnects) {
  start();
  engine->opens = FakeEngine::Opens::fail;
  ASSERT_EQ(client->GetService("TPConTestSvc")->Execute(0, "", 0), 0);
  pass(40);
  EXPECT_TRUE(answers().empty());
  engine->opens = FakeEngine::Opens::succeed;
  pass(12);
  const auto heard = answers();
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0]->name(), "Local:ConnectOk");
  EXPECT_EQ(core->GetSessionManager().GetBestHostID(400), 1);
  core->RemoveClient("HQSession");
  EXPECT_FALSE(core->FindClientBySessionName("TPConTestSvc"));
}

TEST_F(SmallServices, OnlyPushesThatAskForItGetAReceipt) {
  start();
  for (const char* body : {R"({"recv_type":0,"content":"1"})", "[", R"({"recv_type":1,"content":{"id":7}})"})
    push(105, body);
  EXPECT_EQ(answers(mobile::MessageKind::push).size(), 3u);
  ASSERT_EQ(sent("CMS.1040").size(), 1u);
  EXPECT_EQ(sent("CMS.1040")[0]->body(), R"([{"msg_id": "{\"id\": 7}"}])");
  engine->answer(sent("CMS.1040")[0], {}, {7, 1, "refused"});
  EXPECT_TRUE(answers().empty());
}

TEST_F(SmallServices, RightsRefuseMarketsListsAndOtherCountries) {
  folders.write("data/user/datacache.json", R"({"Region":{"country":"us"}})");
  start(R"({"HQRightCtrl":{"TargetRight":{"0":{"Right":"A"}},"RightToSetCode":[
      {"Right":"B","Target":0,"SetCodes":"1","UnCodes":"600001,600002","TipInfo":"no"},
      {"Right":"B","Target":0,"SetCodes":"0","TipInfo":"second of its kind"},
      {"Right":"A","Target":0,"SetCodes":"2","Range":"CN","TipInfo":"far"},
      {"Right":"AB","Target":0,"SetCodes":"3","Range":"US"},
      {"Right":"7","Target":4,"SetCodes":"1","TipInfo":"two"},
      {"Right":"C","Target":1,"DoMains":"9","TipInfo":"list"}]}})");
  const auto refusal = [&](int market, const char* code, int target = 0) {
    return ask(BarsRequest{.security = {market, code}}, target)->error();
  };
  EXPECT_EQ(refusal(1, "600000"), (ulmex::JobError{101, 200001, "no[600000_1]"}));
  EXPECT_EQ(refusal(2, "830799").info, gbkOf("far:区域错误[830799_2]"));
  EXPECT_EQ(ask(marketdata::QuoteListRequest{.domain = 9}, 1)->error().info, "list[9_1]");
  EXPECT_EQ(answers().size(), 3u);
  EXPECT_EQ(appInfo.shown, (std::vector<std::string>{"no[600000_1]", "list[9_1]"}));

  for (const auto& passed :
       {refusal(1, "600002"), refusal(0, "000001"), refusal(3, "X"), refusal(1, "600000", 4), refusal(1, "600000", 5)})
    EXPECT_FALSE(passed.failed()) << passed.info;
  EXPECT_EQ(engine->waiting().size(), 5u);
  service("HQRightCtrl")->Set("SetHQRight", {7});
  EXPECT_EQ(refusal(1, "600000", 4).info, "two[600000_1]");
}

TEST_F(SmallServices, RatesAreAskedEveryHalfHourAndOutliveTheRun) {
  keepsRateRequests = true;
  const auto rate = [&] { return textAt(service("ExchangeRateSvc")->Get("GetHK2RMBRate"), 0); };
  const auto answerNext = [&](const Quote& quote) {
    const auto job = sent(4650).at(0);
    const auto asked = marketdata::read<OrderBookRequest>(job->body()).value().security;
    engine->answer(job, write(OrderBookAnswer{.security = asked, .quote = quote}).value());
  };
  start();
  answerNext({.previousClose = 7.1f});
  EXPECT_EQ(rate(), "0.8763");
  answerNext({.previousClose = 7, .last = 7.8f});
  EXPECT_EQ(rate(), "0.9103");
  EXPECT_TRUE(answers().empty());

  start();
  EXPECT_EQ(askedAtLogin, 0u);
  EXPECT_EQ(rate(), "0.9103");

  stop();
  folders.write("data/user/datacache.json", "{}");
  start(R"({"Public":{"UserRMBHKExchange":1}})");
  EXPECT_EQ(askedAtLogin, 1u);
  answerNext({.last = 0.95f});
  EXPECT_EQ(rate(), "0.95");
}

}  // namespace
}  // namespace vyr::test
