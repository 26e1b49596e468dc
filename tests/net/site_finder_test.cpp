#include <gtest/gtest.h>

#include "net/loopback_server.h"
#include "net/site_finder.h"

using namespace std::chrono_literals;

namespace {

// Chooses by the number that a server answers with.
class Finder : public CWebSiteFinder {
 public:
  int want = 1;

 protected:
  int GetWantAckNum() const override { return want; }
  bool CheckAnswer(const std::string&, const std::string& body, SiteResult& result) override {
    result.most = 100;
    result.current = std::atoi(body.c_str());
    return true;
  }
  uint32_t GetSiteMetric(const Site&, const SiteResult& result) const override { return uint32_t(result.current); }
};

LoopbackServer::Conversation answering(const char* body) {
  return [=](Visitor& visitor) {
    visitor.readUntil("\r\n\r\n");
    visitor.write("HTTP/1.1 200 OK\r\n\r\n");
    visitor.write(body);
  };
}

}  // namespace

TEST(SiteFinder, ChoosesTheBestThatAnswered) {
  LoopbackServer busy(answering("70")), idle(answering("20")), alike(answering("20")), unusable(answering("-1"));
  Finder finder;
  finder.want = 4;
  for (const LoopbackServer* server : {&busy, &unusable, &idle, &alike}) finder.AddSite("127.0.0.1", server->port());
  finder.AddSite("127.0.0.1", busy.port(), 0, Site::kSsl);
  std::string log;
  EXPECT_EQ(finder.FindNearSite(log), 2) << log << finder.DumpSiteTable();
  EXPECT_EQ(finder.results()[4].status, "ssl not support");
  EXPECT_EQ(finder.results()[0].metric, 70u);
  EXPECT_NE(finder.DumpSiteTable().find("  2 00|00|00|00"), std::string::npos) << finder.DumpSiteTable();
}

TEST(SiteFinder, DoesntWaitForTheSilent) {
  LoopbackServer good(answering("5")), silent([](Visitor&visitor) { visitor.read(1 << 20); });
  Finder finder;
  finder.settleTime = 50ms;
  finder.AddSite("127.0.0.1", silent.port());
  finder.AddSite("127.0.0.1", good.port());
  const auto start = std::chrono::steady_clock::now();
  std::string log;
  EXPECT_EQ(finder.FindNearSite(log), 1) << log;
  EXPECT_LT(std::chrono::steady_clock::now() - start, 5s);
  EXPECT_EQ(finder.results()[0].error, direct_error::unfinished);

  Finder nobody;
  nobody.findTimeout = 50ms;
  nobody.AddSite("127.0.0.1", silent.port());
  EXPECT_EQ(nobody.FindNearSite(log), -1);
  nobody.abortText = "not now";
  EXPECT_EQ(nobody.FindNearSite(log), -1);
  EXPECT_EQ(nobody.results()[0].status, "not now");
  EXPECT_EQ(Finder().FindNearSite(log), -1);
}

TEST(SiteFinder, AsksAGoodSiteBehindManySilentOnes) {
  LoopbackServer good(answering("5")), silent([](Visitor&visitor) { visitor.read(1 << 20); });
  Finder finder;
  finder.settleTime = 50ms;
  for (int i = 0; i < 70; ++i) finder.AddSite("127.0.0.1", silent.port());
  finder.AddSite("127.0.0.1", good.port());
  std::string log;
  EXPECT_EQ(finder.FindNearSite(log), 70) << log;
}
