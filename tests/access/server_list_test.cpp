#include <gtest/gtest.h>

#include "access/client/route_information.h"
#include "access/clusters/cluster.h"
#include "access/clusters/redirect_query.h"
#include "access/engine/engine_settings.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/config/xml/xml_profile.h"
#include "tests/access/engine_fixture.h"

using namespace std::chrono_literals;
using namespace vyr::ulmex;

namespace {

// The element TAEngine around `content`.
class ServerList {
 public:
  explicit ServerList(const std::string& content) {
    EXPECT_TRUE(document_.LoadFromBuffer("<Optional><TAEngine>" + content + "</TAEngine></Optional>"));
  }
  CXMLProfileSection engine() { return CXMLProfileSection::ByName(profile_, "TAEngine"); }

 private:
  CXMLPro document_{"Optional"};
  CXMLProfile profile_{document_, CXMLProfile::Mode::reading};
};

std::string cluster(const std::string& attributes, const std::string& hosts) {
  return "<ClusterGroup><Cluster " + attributes + ">" + hosts + "</Cluster></ClusterGroup>";
}

}  // namespace

TEST(ServerList, KeepsTheFirstOfRepeatedClustersAndHosts) {
  ServerList list(
      "<ClusterGroup><Cluster ID='0x64' Name='first' Balance='yes' SiteFlags='0X10'>"
      "<Host ID='3' Addr='a' Port='7709' WeightFactor='12800'/><Host ID='3' Addr='b'/><Host Addr='c'/>"
      "</Cluster><Cluster ID='100' Name='second'/><Cluster Name='none'/></ClusterGroup>");
  Clusters clusters;
  clusters.load(list.engine(), false);
  ASSERT_EQ(clusters.all().size(), 1u);
  const auto found = clusters.find(100);
  ASSERT_TRUE(found && found->hosts.size() == 1);
  EXPECT_EQ(found->name, "first");
  EXPECT_TRUE(found->balance);
  EXPECT_EQ(found->hosts[0].address, "a");
  EXPECT_EQ(found->hosts[0].weightFactor, 12800u);
  EXPECT_EQ(found->hosts[0].siteFlags, 16u);
  EXPECT_EQ(clusters.findOrFirst(5), found);
}

TEST(ServerList, ReplacesClustersWhileOldOnesStayInUse) {
  ServerList old(cluster("ID='100'", "<Host ID='1' Addr='old'/>")),
      fresh(cluster("ID='100'", "<Host ID='1' Addr='new'/>"));
  Clusters clusters;
  clusters.load(old.engine(), false);
  const auto held = clusters.find(100);
  ASSERT_TRUE(clusters.setSiteFilter(100, [](const CTAHost&) { return false; }));
  clusters.load(fresh.engine(), true);
  EXPECT_EQ(held->hosts[0].address, "old");
  EXPECT_EQ(clusters.find(100)->hosts[0].address, "new");
  EXPECT_TRUE(clusters.find(100)->siteFilter);
  EXPECT_FALSE(clusters.setSiteFilter(7, {}));
}

TEST(ServerList, GivesTheEngineItsSettings) {
  ServerList list(
      "<CoreThread ThreadNum='0'/><Balance TimeLimit='500' JustNet='1'/><Proxy Type='4' Server='p' Port='1'/>"
      "<HeartBeat TimeSpan='5'/><CertRoot><Root Path='cert/'/></CertRoot>");
  const EngineSettings settings = EngineSettings::read(list.engine());
  EXPECT_EQ(settings.ioThreads, 1u);
  EXPECT_EQ(settings.balance.timeLimit, 500ms);
  EXPECT_TRUE(settings.balance.firstWins);
  EXPECT_EQ(settings.heartbeat.span, 5s);
  EXPECT_EQ(settings.jobTimeout, 15s);
  EXPECT_EQ(settings.peerOptions.proxies.hops[0].type, net::ProxyType::socks5);
  ASSERT_EQ(settings.certificates.size(), 1u);
  EXPECT_EQ(settings.certificates[0].folder, "cert/");
}

TEST(ServerList, CantHideAnInstalledCertificate) {
  const TestFolders folders;
  folders.write("data/home/syscfg/cert/999.pfx", "");
  const auto engine = CTAEngine::CreateInstance("<Optional/>", folders.root() + "/data/home/", folders.root() + "/");
  EXPECT_TRUE(dynamic_cast<CTAEngine&>(*engine).FindRootCert("999"));
}

TEST(ServerList, MayDeclareClientsThatConnectByThemselves) {
  market::Market market;
  std::string list = market.serverList();
  list.insert(list.find("<ClusterGroup"),
              "<INetGroup><Host UniqueName='service' ClusterID='101' EncryptLv='2' AID='888' PSWD='123456' BTYPE='1' "
              "ATYPE='2'/></INetGroup>");
  EngineFixture fixture(list);
  // Asks the engine for the client until it has logged in this many times.
  const auto connected = [&](std::size_t times) {
    std::shared_ptr<IClient> client;
    const bool inTime = eventually([&] {
      client = fixture.engine->QueryClient("service");
      return client && market.seen({.call = "checkacc"}).size() == times;
    });
    return inTime ? client : nullptr;
  };
  const auto client = connected(1);
  ASSERT_TRUE(client);
  EXPECT_EQ(client->connectionState(), ConnectionState::connected);
  EXPECT_EQ(fixture.run(fixture.engine->CreateJob(client, "CTAJob_CloseEx", 0, 0))->error(), JobError{});
  EXPECT_EQ(connected(2), client);
  EXPECT_EQ(fixture.engine->QueryClient("other"), nullptr);
  EXPECT_EQ(fixture.finished->count(), 0u);
}

TEST(RouteInformation, IsSentAgainUntilItLiesUnused) {
  const std::vector<CallRoute> routes = {{.calls = "ZXG:*", .group = "stocks", .expiry = 60s}};
  RouteInformation known;
  RouteInformation::Time now{};
  const auto options = [&](std::string_view call) {
    const JsonHandle document = clibJsonParseText("{}");
    known.apply(routes, call, document, now);
    return std::string(clibJsonToText(document).view());
  };
  EXPECT_EQ(options("ZXG:Down"), R"({"RIR": "1"})");
  known.save(routes, "ZXG:Up", R"({"RI":"server 5"})", now);
  for (int i = 0; i < 5; ++i, now += 50s) EXPECT_EQ(options("ZXG:Down"), R"({"RI": "server 5"})");
  EXPECT_EQ(options("SSO:applysso"), "{}");
  now += 61s;
  EXPECT_EQ(options("ZXG:Down"), R"({"RIR": "1"})");
  known.save(routes, "ZXG:Up", R"({"RI":"6"})", now);
  known.save(routes, "ZXG:Up", {}, now);
  EXPECT_EQ(options("ZXG:Down"), R"({"RIR": "1"})");
}

TEST(RedirectQuery, FindsAHostInConnectCfg) {
  const std::string file = "[HQHOST]\r\nHostNum=2\r\nPrimaryHost=1\r\nIPAddress01=a\r\nIPAddress02=b\r\nPort02=80\r\n";
  const auto first = [](std::uint32_t) { return 0u; };
  EXPECT_EQ(connectCfgHost(file, first), (ServerAddress{"b", 80}));
  EXPECT_EQ(connectCfgHost(file + "[x]\r\n", first), (ServerAddress{"b", 80}));
  EXPECT_EQ(connectCfgHost("[HQHOST]\r\nHostNum=1\r\nPrimaryHost=-1\r\nIPAddress01=a", first),
            (ServerAddress{"a", 7709}));
  EXPECT_EQ(connectCfgHost("[HQHOST]\r\nHostNum=0\r\nIPAddress01=a", first), std::nullopt);
  EXPECT_EQ(parseServerAddress("host:81"), (ServerAddress{"host", 81}));
}
