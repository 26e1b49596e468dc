#include "sessions/usage/usage_log.h"

#include "foundation/bytes/compressed.h"
#include "foundation/config/json/json_parser.h"
#include "sessions/served_core.h"

namespace vyr::test {
namespace {

class UsageLog : public ServedCore {
 protected:
  void registerOwn() override {
    core->RegisterService({"CBehaviorAnalysisSvc", "BehaviorAnalysisSvc", [this](const auto& owner, auto& ofCore) {
                             return std::make_shared<CBehaviorAnalysisSvc>(owner, ofCore,
                                                                           [this] { return time.load(); });
                           }});
  }
  void startLog(const std::string& switches = R"("BehaviorAnalysisSync":1,"UpGapTime":1,"CountGapTime":60)") {
    start(R"({"Public":{)" + switches + "}}");
    log().SetCurClient(client);
  }
  CBehaviorAnalysisSvc& log() { return static_cast<CBehaviorAnalysisSvc&>(*service("BehaviorAnalysisSvc")); }
  void open(const char* page, const char* type = "PageChange", int joins = 0) {
    log().Set("ClientOperInfo", {page, "name", "f", "", type, "", 0, joins, "", 1});
  }
  // The one upload that is under way, with these members of each record; it is answered.
  std::string upload(std::initializer_list<const char*> keys, const char* answer = "[[0]]") {
    log().flush();
    const auto jobs = sent("UBA:client_op_info");
    if (jobs.size() != 1) return std::to_string(jobs.size()) + " uploads";
    const std::string text = membersOf(foundation::uncompressed(jobs[0]->body(), 1 << 20).value(), keys);
    engine->answer(jobs[0], answer);
    return text;
  }
  static std::string membersOf(const std::string& json, std::initializer_list<const char*> keys) {
    std::string text;
    const JsonHandle records = clibJsonParseText(json);
    for (const JsonHandle& record : clibJsonChildren(records)) {
      for (const char* key : keys) (text += clibJsonGetString(clibJsonGetChild(record, key)).view()) += ' ';
      text.back() = ';';
    }
    return text;
  }

  std::atomic<std::time_t> time = 1'772'416'800;
};

TEST_F(UsageLog, MakesNoFileWhileItIsOff) {
  startLog("");
  open("A");
  EXPECT_EQ(log().Get("QueryPugByTime", {""}), Values{"[]"});
  EXPECT_FALSE(std::filesystem::exists(appInfo.GetTmpPath() + "CacheData2.db"));
}

TEST_F(UsageLog, UploadsFinishedRecordsAndDeletesOnlyThoseThatWereConfirmed) {
  startLog();
  for (const char* page : {"A", "B", "A"}) open(page), time += 10;
  open("save", "CMD");
  pass(3);
  const auto keys = {"op_index", "page_id", "operation", "op_num", "stay_time", "vyrid", "account", "DeviceID"};
  for (const char* refusal : {"[[1]]", "no JSON"}) {
    EXPECT_EQ(upload(keys, refusal), "3 save 2 1 1 guest U1 DEVICE;");
    pass(2);
  }
  log().flush();
  time += 100;
  open("C", "PageChange", 1);  // finishes A while the upload is under way
  EXPECT_EQ(upload(keys), "3 save 2 1 1 guest U1 DEVICE;");
  EXPECT_EQ(upload(keys), "1 A 1 2 120 guest U1 DEVICE;");
  EXPECT_EQ(upload(keys), "0 uploads");
  EXPECT_EQ(membersOf(textAt(log().Get("QueryPugByTime", {""}), 0), {"page_id"}), "A|C;B;");
  EXPECT_TRUE(answers().empty());
}

TEST_F(UsageLog, StatisticsOutliveTheRunButOpenPagesAndDamagedFilesDont) {
  folders.write("cache/CacheData2.db", std::string(5000, 'x'));
  startLog(R"("PugCount":1,"CountGapTime":2)");
  for (const char* page : {"old", "x'1", "x'2", "x'1", "y", "open"}) {
    log().Set("PCClientOperInfo", {std::string(R"({"FuncType":"Main","PageID":")") + page + "\"}"});
    time += page[0] == 'o' ? 3 * 86400 : 1;
    if (page[0] == 'y') time += 86400;
  }
  startLog(R"("PugCount":1,"CountGapTime":1)");
  const auto pages = [&](const char* prefix) {
    return membersOf(textAt(log().Get("QueryPugByOpNum", {prefix}), 0), {"page_id", "all_op_num"});
  };
  EXPECT_EQ(pages("x'"), "x'1 2;x'2 1;");
  EXPECT_EQ(pages("o"), "old 1;");
  pass(3);
  EXPECT_EQ(pages("o"), "");
}

TEST_F(UsageLog, LoginsAndNewBrowsingGoAtOnce) {
  startLog();
  log().Set("ClientLoginInfo", {"1", "", R"({"account":"10001"})"});
  log().flush();
  EXPECT_EQ(membersOf(std::string(sent("UBA:client_login_info").at(0)->body()), {"op_index", "page_id", "account"}),
            "1 login 10001;");

  const auto keys = {"op_param", "op_time", "stay_time"};
  EXPECT_EQ(log().Set("RecentBrowsing", {"[1,"}), 1);
  log().Set("RecentBrowsing", {R"([[1,"600000","a","09:31",5],[0,"000001","b","09:32",7]])"});
  EXPECT_EQ(upload(keys), "1#600000#a 093100 5;0#000001#b 093200 7;");
  startLog();
  log().Set("RecentBrowsing", {R"([[1,"600000","a","09:40",9],[0,"000001","b","09:32",7]])"});
  EXPECT_EQ(upload(keys), "1#600000#a 094000 4;");
}

TEST(RecentBrowsing, GoesInPortionsAndOnlyWithWhatHasGrown) {
  mobile::RecentBrowsing browsing;
  const auto sizes = [&](int count, int seconds) {
    std::string list;
    for (int i = 0; i < count; ++i)
      list += (i ? ",[1," : "[1,") + std::to_string(600000 + i) + R"(,"a","09:31",)" + std::to_string(seconds) + "]";
    std::vector<std::size_t> portions;
    for (const auto& visits : browsing.takeNews(clibJsonParseText("[" + list + "]"))) portions.push_back(visits.size());
    return portions;
  };
  using Sizes = std::vector<std::size_t>;
  EXPECT_EQ(sizes(402, 5), (Sizes{201, 200, 1}));
  EXPECT_EQ(sizes(403, 5), Sizes{1});
  EXPECT_EQ(sizes(401, 6), (Sizes{201, 200}));
}

}  // namespace
}  // namespace vyr::test
