// What requests, connections and stored values hand to the core.
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QObject>

#include "marketdata/trades.h"
#include "support/fakes/fake_core.h"
#include "support/test_folders.h"

using namespace vyr::test;
using vyr::Values;
namespace type = SessionType;

namespace {

// The fixture shared by the request tests. Its members are built in this order and destroyed in
// reverse, so the folders exist before the bridge starts and until it is gone.
struct RequestTest : testing::Test {
  // Gives the newest job handed to the session. There must be one, since back() on an empty list
  // is undefined. A refused call adds no job, so the one before it is still the last.
  const FakeJob& last(int session) { return *fake.session(session).submitted.back(); }
  std::string text(int session, const char* key) { return vyr::textAt(last(session).Get(key), 0); }

  TestFolders folders;
  FakeBridge fake;
  SessionMgrBridge& bridge = fake.bridge;
};

// Builds a 42-byte request that is zero except for the market at byte 2 and the number of levels
// at byte 31, the two values that decide and show what the level 1 option does to the record.
QByteArray orderBookRequest(char market, char levels) {
  QByteArray record(42, '\0');
  record[2] = market;
  record[31] = levels;
  return record;
}

}  // namespace

TEST_F(RequestTest, PackedRecordsCarryTheirPage) {
  fake.connect(type::quotes);
  const HQCacheReqParam page{.pageID = 7, .viewID = 9, .batchID = 8};
  EXPECT_TRUE(bridge.CallRedirectJob(4651, 1, 2, "record", page, true, type::quotes, {}));
  // The whole map is compared, so a surplus parameter fails as well. The JSON is compared as text,
  // which fixes its key order and the mix of quoted page and view numbers with a bare batch
  // number.
  EXPECT_EQ(last(type::quotes).parameters,
            (std::map<std::string, Values>{
                {"ReqNo", {4651}},
                {"Target", {1}},
                {"UseBridge", {2}},
                {"Body", {"record"}},
                {"JobDataString", {R"({"PageID":"7","BatchID":8,"ViewID":"9","GetCache":"1"})"}}}));
  // An empty body leaves out the Body parameter altogether instead of sending an empty one. The
  // false flag turns GetCache into "0", and the extra text is added as OperType.
  bridge.CallRedirectJob(4651, 1, 2, "", page, false, "ZST", type::quotes, {});
  EXPECT_EQ(text(type::quotes, "JobDataString"),
            R"({"PageID":"7","BatchID":8,"ViewID":"9","GetCache":"0","OperType":"ZST"})");
  EXPECT_FALSE(last(type::quotes).parameters.contains("Body"));
  // Without a page, the trailing false alone brings in JobDataString. When it is left out, as in
  // the next call, there is nothing to say and the parameter is missing.
  bridge.CallRedirectJob(4651, 1, 2, "x", type::quotes, {}, false);
  EXPECT_EQ(text(type::quotes, "JobDataString"), R"({"NoUpdate":"1"})");
  bridge.CallRedirectJob(4651, 1, 2, "x", type::quotes, {});
  EXPECT_FALSE(last(type::quotes).parameters.contains("JobDataString"));
}

TEST_F(RequestTest, Level1TakesThePlaceOfLevel2) {
  fake.connect(type::quotes);
  // Sends one record and returns what the job really carries: the target and the level byte, both
  // of which the bridge may have rewritten on the way.
  const auto sent = [&](quint64 function, quint64 target, char market, char levels) {
    bridge.CallRedirectJob(function, target, 0, orderBookRequest(market, levels), type::quotes, {});
    return std::pair(vyr::numberAt(last(type::quotes).Get("Target"), 0), int(text(type::quotes, "Body")[31]));
  };
  EXPECT_EQ(sent(4650, 4, 1, 10), std::pair(4L, 10));
  bridge.SetOption({{"MSGTYPE", "SETFORCETARGETL1"}});
  // With the option on, function 4650 to target 4 for market 1 is rewritten twice: target 4
  // becomes 0 and 10 levels become 5.
  EXPECT_EQ(sent(4650, 4, 1, 10), std::pair(0L, 5));
  // Market 2 still moves from target 4 to 0 but keeps its 10 levels, so the two changes have
  // separate conditions.
  EXPECT_EQ(sent(4650, 4, 2, 10), std::pair(0L, 10));
  // Another target is left alone, body included.
  EXPECT_EQ(sent(4650, 3, 1, 10), std::pair(3L, 10));
  // Function 4651 is redirected too, but its body isn't touched, because byte 31 counts levels
  // only in the records of 4650.
  EXPECT_EQ(sent(4651, 4, 1, 10), std::pair(0L, 10));
  bridge.SetOption({{"MSGTYPE", "UNSETFORCETARGETL1"}});
  EXPECT_EQ(sent(4650, 4, 1, 10), std::pair(4L, 10));
}

TEST_F(RequestTest, TextsAreSentWholeOrNotAtAll) {
  fake.connect(type::tql);
  EXPECT_TRUE(bridge.CallTQLGBK("f", "東方", type::tql, {}));
  // The body is GBK: 96 7C is 東 and B7 BD is 方, so traditional characters get through as well.
  EXPECT_EQ(text(type::tql, "Body"), "\x96\x7C\xB7\xBD");
  // The emoji has no GBK code. The call fails as a whole, since sending the two characters before
  // it would pass on a different text.
  EXPECT_FALSE(bridge.CallTQLGBK("f", "赢了😀", type::tql, {}));
  EXPECT_FALSE(bridge.CallTQL("", "{}", type::tql, {}) || bridge.CallTQL("f", "", type::tql, {}) ||
               bridge.CallTQLData("f", "", type::tql, {}));
  EXPECT_FALSE(bridge.CallTQL("f", "{}", type::futures, {}));  // not open
  // Just the first call has become a job. The refused ones must not leave a half-filled job in the
  // session.
  EXPECT_EQ(fake.session(type::tql).submitted.size(), 1u);
  EXPECT_TRUE(bridge.LoginTQL("f", "中", type::tql, {}));
  EXPECT_EQ(last(type::tql).jobType(), 2);
  // Unlike the GBK call, the login passes its text on as UTF-8.
  EXPECT_EQ(text(type::tql, "Body"), "中");
}

TEST_F(RequestTest, RawCommandsAndFiles) {
  fake.connect(type::quotes);
  fake.connect(type::unifiedTrading);
  bridge.CallRaw(10003, QString(47, 'e'), "", type::quotes, {});
  // The option has 51 bytes: three zeros, up to 47 characters and a closing zero. 3 + 47 + 1 fills
  // it exactly.
  EXPECT_EQ(text(type::quotes, "Option"), std::string(3, '\0') + std::string(47, 'e') + '\0');
  // An empty body is sent as "0".
  EXPECT_EQ(text(type::quotes, "Body"), "0");
  bridge.CallRaw(10003, QString(48, 'e'), "data", type::quotes, {});
  // With 48 characters there is no room for the closing zero, so the option stays all zeros rather
  // than carrying a cut text. The job is still submitted.
  EXPECT_EQ(text(type::quotes, "Option"), std::string(51, '\0'));
  // The session is open, so the refusal is about its type: this one takes no file transfers, while
  // the quotes session does.
  EXPECT_FALSE(bridge.DownLoadFile("/tmp/a", "a", type::unifiedTrading, {}));
  EXPECT_TRUE(bridge.UpLoadFile("/tmp/a", "b", true, type::quotes, {}));
  EXPECT_EQ(last(type::quotes).Get("TFSParam"), (Values{"b", "", 1}));
}

TEST_F(RequestTest, TradesBySecondSpeakJson) {
  auto& quotes = fake.connect(type::quotes);
  QString heard;
  QObject receiver;
  const SessionCallParam callback(&receiver, [&](const Answer& answer) { heard = answer.keyData.toString(); });
  // An unknown function name and JSON that can't be parsed are both refused before anything is
  // sent.
  EXPECT_FALSE(bridge.CallPBJson("other", "{}", type::quotes, callback) ||
               bridge.CallPBJson("HQ.PBZBCJ", "[", type::quotes, callback));
  EXPECT_TRUE(bridge.CallPBJson("HQ.PBZBCJ", R"({"setcode":1,"code":"600000","bReverse":"1","wantNum":2})",
                                type::quotes, callback));
  const auto request = marketdata::read<marketdata::SecondTicksRequest>(text(type::quotes, "Body"));
  ASSERT_TRUE(request);
  // The JSON gives no start, and the request then carries -1.
  EXPECT_EQ(request->start, -1);
  quotes.answer(marketdata::write(marketdata::SecondTicksAnswer{
                                      .security = {1, "600000"}, .highestNumber = 9, .ticks = {{34200, 1012, 5, 1}}})
                    .value());
  // The callback arrives as a posted event, so the answer is heard only once the events have been
  // sent.
  QCoreApplication::sendPostedEvents();
  // A tick of four numbers becomes a row of six: {34200, 1012, 5, 1} turns into
  // [34200,1012,5,0,0,1], with the last number moved to the end behind two zeros.
  EXPECT_TRUE(heard.contains(R"("listItemArray":[[34200,1012,5,0,0,1]])") && heard.contains(R"("maxTic2Seq":9)"))
      << heard.toStdString();
}

TEST_F(RequestTest, RefusedConnectionLeavesNothingBehind) {
  fake.core.makesClients = false;
  // When the core can't make a client, the call fails and no session may remain, or a later
  // connect would find a dead one.
  EXPECT_FALSE(bridge.ConnectSession(type::quotes, {}));
  EXPECT_FALSE(bridge.HasHQ2Session());
  fake.core.makesClients = true;
  EXPECT_FALSE(bridge.ConnectSession(type::service, {}) || bridge.ConnectSession(1, {}));
  // Connecting an open session again also succeeds, but it reuses the connection, which is why
  // connects is still 1 below.
  EXPECT_TRUE(bridge.ConnectSession(type::quotes, {}) && bridge.ConnectSession(type::quotes, {}));
  const FakeSession& quotes = fake.session(type::quotes);
  EXPECT_EQ(quotes.connects, 1);
  EXPECT_EQ(quotes.Get("ClusterID"), "100");
  EXPECT_EQ(quotes.options.at("OpenJobName"), Values{"CTAJob_OpenEx"});
  EXPECT_EQ(quotes.options.at("ClientInfo"), (Values{"iMac", "iMac", 39, "1.00", 0, "HQ", "", "", 0}));
  fake.connect(3001);
  EXPECT_EQ(fake.core.clients["TPSer2MultiSession1"]->GetKind(), 64);
  EXPECT_EQ(fake.session(3001).options.at("UseJobCache"), Values{1});
  fake.connect(2000);
  EXPECT_EQ(fake.session(2000).options.at("ClassName"), Values{"CT_5X"});
}

TEST_F(RequestTest, PasswordsAreKeptWholeOrNotAtAll) {
  const auto store = fake.core.services["CryptoSvr"] = std::make_shared<FakeService>();
  bridge.SavePassword("A1", "12😀34");
  // A password with a character that can't be stored is dropped entirely. A shortened one would
  // look valid and fail at the next login.
  EXPECT_TRUE(store->commands.empty());
  bridge.SavePassword("A1", "1234");
  EXPECT_EQ(store->commands.back().second, (Values{"A1", "1234"}));
}

TEST_F(RequestTest, OptionsByName) {
  // A parameter that is left out is still in the map, as an invalid QVariant.
  const auto ask = [&](const char* what, const QVariant& first = {}, const QVariant& second = {}) {
    return bridge.GetOption({{"MSGTYPE", what}, {"PARAM0", first}, {"PARAM1", second}});
  };
  EXPECT_EQ(ask("GETSCJC", 74), (QVariantMap{{"SCJC", "US"}}));
  EXPECT_EQ(ask("GETSCJC", 200), (QVariantMap{{"SCJC", "NONE"}}));
  EXPECT_EQ(ask("GETBREEDTYPESTR", 0, "000001"), (QVariantMap{{"TYPE", "ABGG"}}));
  EXPECT_EQ(ask("GETTOKENBYPHONE", "13800000000").value("TOKEN").toString().size() % 16, 0);
  EXPECT_EQ(ask("GETLASTSUBSCRIBESTOCK"), QVariantMap());
  // The subscription is remembered by the bridge itself, so the question before it gives an empty
  // map and the one after it gives this stock.
  bridge.HQDataMaintainSubscribeStockEx("600000", 1, 0, {});
  EXPECT_EQ(ask("GETLASTSUBSCRIBESTOCK"), (QVariantMap{{"ZQCODE", "600000"}, {"ZQSETCODE", 1LL}}));
  EXPECT_EQ(ask("GETALLCLUSTERID").value("CLUSTERID").toList().first(), 100LL);
  EXPECT_EQ(ask("GETIFLOGINED", 0), (QVariantMap{{"RESULT", false}}));
  fake.connect(type::quotes);
  EXPECT_EQ(ask("GETIFLOGINED", 0), (QVariantMap{{"RESULT", true}}));
  // An unknown name is answered with an empty map, not with an error.
  EXPECT_EQ(ask("?"), QVariantMap());
}

TEST_F(RequestTest, ServicesGetTheirCommands) {
  // One fake stands behind both services, so the commands to either end up in a single list whose
  // order can be compared.
  const auto service = fake.core.services["CloudSvc"] = fake.core.services["HQDataMaintainSvr"] =
      std::make_shared<FakeService>();
  bridge.DownCloudZXG(false);  // nobody has logged in
  EXPECT_TRUE(service->commands.empty());
  fake.connect(type::service);
  bridge.UpDownAllCloud(false, 0, false);
  bridge.DownCloudZXG(false);
  bridge.HQDataMaintainSubscribeStock("600000", 1);
  bridge.HQDataMaintainMoreSubscribeStock("600000", {1, "a"});
  using Commands = std::vector<std::pair<std::string, Values>>;
  // The call made before the login isn't in the list. The short subscription is filled up with a
  // 0, and the list argument travels as JSON text.
  EXPECT_EQ(service->commands, (Commands{{"DownAllData", {0, 1, "0,"}},
                                         {"DownAllData", {1, 0, "2,3,"}},
                                         {"SubscribeStock", {"600000", 1, 0}},
                                         {"MoreSubscribeStock", {"600000", R"([1,"a"])"}}}));
  // No rate service is registered yet, and the result is a formatted zero instead of an empty
  // text. Once there is one, 0.91 is padded to four decimals.
  EXPECT_EQ(bridge.GetHK2RMBRate(), "0.0000");
  fake.core.services["ExchangeRateSvc"] = service;
  service->answers["GetHK2RMBRate"] = {"0.91"};
  EXPECT_EQ(bridge.GetHK2RMBRate(), "0.9100");
}

TEST_F(RequestTest, NoAnswerIsHadWithoutWaiting) {
  fake.connect(type::quotes);
  // This call reports whether the data is at hand. It returns false without submitting a request,
  // even though the session is open.
  EXPECT_FALSE(bridge.GetTQLGBKData("CMS.1040", "[{}]"));
  EXPECT_TRUE(fake.session(type::quotes).submitted.empty());
}

TEST_F(RequestTest, AChangedWatchListIsMarkedOnlyForAServiceUser) {
  const auto cloud = fake.core.services["CloudSvc"] = std::make_shared<FakeService>();
  bridge.SetOption({{"MSGTYPE", "ZXGAUTOSYNC_CHANGE"}});
  fake.connect(type::service);
  bridge.SetOption({{"MSGTYPE", "ZXGAUTOSYNC_CHANGE"}});
  // The option was set twice but gives one command: the change before the service session opened
  // is dropped, not queued.
  EXPECT_EQ(cloud->commands, (decltype(cloud->commands){{"SetPriInfo", {"zxg", 1, 0, "zxg.blk"}}}));
}

TEST_F(RequestTest, TheUsageLogHearsOfWholeEntriesOfAServiceUser) {
  const auto log = fake.core.services["BehaviorAnalysisSvc"] = std::make_shared<FakeService>();
  bridge.SetBehaviorLogininfo("1", "", "");
  fake.connect(type::secondService);
  // The session is open by now, yet the entry is dropped because its last text is null. An empty
  // text, as in the argument before it, is accepted.
  bridge.SetBehaviorAnalysisData("p", "行情", "f", "n", "PageChange", "", QString());
  EXPECT_TRUE(log->commands.empty());
  bridge.SetBehaviorLogininfo("1", "", "");
  bridge.SetBehaviorAnalysisData("p", "行情", "f", "n", "PageChange", "", "s");
  using Commands = std::vector<std::pair<std::string, Values>>;
  // Nothing sent before the login or with a null text appears. Chinese text is converted to GBK,
  // here D0 D0 C7 E9 for 行情.
  EXPECT_EQ(log->commands,
            (Commands{{"ClientLoginInfo", {"1", "", ""}},
                      {"ClientOperInfo", {"p", "\xD0\xD0\xC7\xE9", "f", "n", "PageChange", "", 0, 0, "s", 1}}}));
}

TEST_F(RequestTest, TheKindOfCloudSyncWaitsForTheLogin) {
  const auto service = fake.core.services["CloudSvc"] = std::make_shared<FakeService>();
  bridge.SetCloudSyncType(2);
  fake.connect(type::service);
  bridge.SelectCloudSyncClient();
  // The type was set while nobody was logged in, and it is kept until the client is selected after
  // the login. Type 2 reaches the service as 1.
  EXPECT_EQ(service->commands.back(), (std::pair<std::string, Values>{"AutoSyncPriData", {1}}));
}

TEST(ServerList, KnowsClustersAndHosts) {
  const ServerList list(
      R"(<R><Cluster ID="5"/><G><Cluster ID="7"><Host ID="1" Name="a" Addr="1.2.3.4" Port="9" UseIPV6="YES" AddrIPV6="::2"/>
                             <Host ID="2" Name="" Addr="x" Port="9"/></Cluster></G></R>)");
  EXPECT_EQ(list.clusterIds(), QList<qint64>({5, 7}));
  // Cluster 7 is found although it is nested in a group. Its second host, with an empty name, is
  // left out.
  EXPECT_EQ(list.hosts(7)->size(), 1);
  EXPECT_EQ(list.hosts(7)->first().ip, "1.2.3.4");
  // The list of hosts shows the IPv4 address, while asking for the host itself gives the IPv6 one,
  // as UseIPV6 is YES.
  EXPECT_EQ(list.host(7, 1)->ip, "::2");
  // A known cluster without hosts gives an empty list and an unknown one gives no list, so callers
  // can tell the two apart.
  EXPECT_TRUE(list.hosts(5)->isEmpty() && !list.hosts(6) && !list.host(7, 2));
}
