// Calls on behalf of other users, their channel and their pushes; chains of jobs; the host finder.
#include <gtest/gtest.h>

#include "access/connect/nearest_host.h"
#include "access/engine_fixture.h"
#include "access/rpc/rpc_client.h"
#include "support/signed_libraries.h"

using namespace std::string_literals;
using namespace vyr::ulmex;

namespace {

std::string le(std::uint32_t number, std::size_t bytes) { return std::string(reinterpret_cast<char*>(&number), bytes); }
std::string section(const std::string& bytes) { return le(std::uint32_t(bytes.size()), 2) + bytes; }

struct Rpc : testing::Test {
  Rpc() {
    std::string list = servers.serverList();
    list.replace(list.find("WeightFactor"), 0, R"(CN="2" )");
    list.replace(
        list.find("</TAEngine>"), 0,
        R"(<RPCGroup RelationModule="/tmp/any.so"><Host UniqueName="rpc" ClusterID="100" Device="pc" ServerID="5"
                    Username="u" Password="p" Domain="D" Partition="2" BalanceMode="1"/></RPCGroup>)");
    fixture.emplace(list);
    core().SetClientNotify([this](IEngine*, int, const char* event, void*) { events.push_back(event); });
    user = core().CreateRpcUser({.device = "d", .buildName = "b", .clientType = 9, .server = 5, .session = 300});
  }
  CTAEngine& core() { return fixture->core(); }
  std::shared_ptr<IJob> invoke(int number, const std::string& name = "A:b") {
    EXPECT_TRUE(eventually([&] { return (fixture->client = core().QueryClient("rpc")) != nullptr; }));
    const auto job = fixture->job("CTAJob_RPCInvoke");
    job->Set("Body", {number, "CT_TJS"s, name, "question"s});
    return job;
  }

  market::Market servers;
  std::vector<std::string> events;
  std::optional<EngineFixture> fixture;
  RpcUsers::User user;
};

}  // namespace

TEST_F(Rpc, AChannelShakesHandsAndCallsForItsUser) {
  user->Set("UOrgID", {7});
  const auto call = fixture->run(invoke(300));
  ASSERT_EQ(call->error(), JobError());
  EXPECT_EQ(call->body(), "question");
  const market::Seen touch = servers.waitFor({.command = 4561, .from = 2});
  EXPECT_EQ(touch.body.size(), 61u);
  EXPECT_EQ(touch.body.substr(54, 2), le(120, 2));
  EXPECT_EQ(servers.waitFor({.command = 4562}).body, std::string(12, '\0') + "\x7F\0\0\1\0"s);

  const market::Seen seen = servers.waitFor({.command = 4565});
  EXPECT_EQ(seen.option, section("D\0A:b\0\0\0\0"s + le(7, 4)));
  const std::string record = "d\0"s + std::string(22, '\0') + "b\0"s + le(9, 2) + std::string(7, '\0') + le(7, 4) +
                             std::string(27, '\0') + le(5, 4) + le(300, 4) + le(300, 4);
  EXPECT_EQ(seen.body, section(record) +
                           section("\1D\0"s + "00050000012C" + "\0\4\2\0A:b\0"s + le(936, 4) + std::string(9, '\0')) +
                           section("question"));
  EXPECT_EQ(fixture->run(invoke(301))->error().info, "RPC check Vritual user");
  const auto tooLong = invoke(300, std::string(127, 'n'));
  fixture->client->Set("Domain", {std::string(117, 'd')});
  EXPECT_EQ(fixture->run(tooLong)->error().code, 10018);
}

TEST_F(Rpc, ACallCountsAsLoadUntilItEndsHoweverItDoes) {
  servers.fault({.command = 4565}, {market::Fault::silence});
  const auto call = invoke(300);
  const auto busy = std::static_pointer_cast<CTAClientRPC>(fixture->client);
  call->Execute();
  const std::uint32_t serial = servers.waitFor({.command = 4565}).serial;
  EXPECT_EQ(core().FindTransUser(serial), user);
  EXPECT_TRUE(eventually([&] { return core().QueryClient("rpc") != busy; }));
  call->Cancel();
  fixture->finished->next();
  EXPECT_EQ(busy->GetLoad(), 0);
  EXPECT_EQ(core().FindTransUser(serial), nullptr);
}

TEST_F(Rpc, PushesReachTheirUserAndTheRelationModule) {
  invoke(300);
  auto& client = static_cast<CTAClientRPC&>(*fixture->client);
  core().NewTransID(44, 300);
  const auto chained = [&](std::uint32_t type, const std::string& fields) {
    const std::string route = section(section("\0"s) + "why\0"s + le(1, 4));
    return client.RoutePush(
        readPush(JobKind::pushingByChain, le(44, 4) + le(type, 4) + le(0, 4) + route + fields, true));
  };
  const auto other = core().CreateRpcUser({.device = "other"});
  EXPECT_EQ(chained(601, other->SerializeUserW()), 300u);
  EXPECT_EQ(user->record().device, "other");
  chained(605, le(6, 4) + le(0, 4) + le(1, 4));
  chained(605, le(6, 4) + le(0, 4) + le(1, 4) + le(2, 4));
  EXPECT_EQ(user->Get("Flags"), vyr::Values{6});
  for (const char* from : {"00060000012C", "00050000012D", "00050000012C"}) chained(102, from + std::string(25, '\0'));

  other->Set("UName", {"Li"s});
  const std::string route = section("00050000012C\0"s + section('\0' + other->SerializeUserW()) + '\0' + le(1, 4));
  client.RoutePush(readPush(JobKind::pushingByRoute, le(108, 4) + le(0, 4) + route, true));
  EXPECT_EQ(user->Get("UName"), vyr::Values{"Li"s});
  core().RemoveRpcUser(300);
  fixture.reset();
  EXPECT_EQ(events, (std::vector<std::string>{"UserManage", "SSManage", "KickOut", "CreateUser", "ShutDown"}));
}

TEST_F(Rpc, UsersGetFreeNumbersAndUnsignedModulesAreRefused) {
  EXPECT_EQ(core().CreateRpcUser({})->record().number, 1u);
  EXPECT_EQ(core().CreateRpcUser({})->record().number, 2u);
  EXPECT_EQ(core().CreateRpcUser({.session = 2}), nullptr);
  core().RemoveRpcUser(1);
  EXPECT_EQ(core().CreateRpcUser({})->record().number, 3u);
  EXPECT_FALSE(user->SerializeUserR("cut\0"s));
  EXPECT_EQ(user->record().device, "d");
  EXPECT_EQ(&user->GetEngine(), fixture->engine.get());
  EXPECT_FALSE(core().LoadRelationModule("../libz"));
}

TEST_F(Rpc, OnlyASignedRelationModuleHearsOfEvents) {
  invoke(300);  // the channel has read its keys
  SignedInstallation installation(fixture->folders, "sample_relations");
  installation.trustSigner();
  EXPECT_FALSE(core().LoadRelationModule("extra"));
  installation.sign(installation.library);
  ASSERT_TRUE(core().LoadRelationModule("extra"));
  int heard = 0;
  core().NotifyRelationModule("Count", &heard);
  EXPECT_EQ(heard, 1);
}

TEST_F(Rpc, ALostConnectionPassesTheCheckPointAndIsMadeAgain) {
  const auto lost = std::make_shared<FinishedJobs>();
  core().SetCheckPoint([lost](const std::shared_ptr<IJob>& job) { lost->add(job); });
  servers.fault({.command = 4565}, {market::Fault::cut});
  const auto call = fixture->run(invoke(300));
  EXPECT_EQ(lost->next()->client(), call->client());
  EXPECT_TRUE(eventually([&] { return std::static_pointer_cast<CTAClient>(call->client())->IsReady(); }));
  EXPECT_EQ(servers.seen({.command = 4565}).size(), 1u);
}

TEST(JobFilter, AChainEndsInTheJobThatBeganIt) {
  EngineFixture fixture;
  fixture.client = fixture.engine->CreateClient("CT_RPC", EngineFixture::kQuotes);
  fixture.client->Set("JobFilter", {"CTAJob_Open"s});
  static_cast<CTAClient&>(*fixture.client).SetJobFilterProc([&](const std::shared_ptr<IJob>& done) {
    const char* next = done->kind() == JobKind::open ? "CTAJob_RPCTouch" : "CTAJob_RPCLogin";
    return JobFilter::Step{.next = done->kind() == JobKind::rpcLogin ? nullptr : fixture.job(next)};
  });
  fixture.market.fault({.command = 4563}, {market::Fault::code, -3, "no"});
  const auto delivered = fixture.run(fixture.job("CTAJob_Open"));
  EXPECT_EQ(delivered->kind(), JobKind::open);
  EXPECT_EQ(delivered->error(), (JobError{4, -3, "no"}));
  EXPECT_EQ(fixture.finished->count(), 0u);
}

TEST(HostFinder, ProbesInTheClientsFamily) {
  EngineFixture fixture;
  const auto find = [&](const char* kind, int cluster) {
    CTAHostFinder finder;
    finder.PrepareForClient(std::static_pointer_cast<CTAClient>(fixture.engine->CreateClient(kind, cluster)));
    std::string log;
    const int site = finder.FindNearSite(log);
    return std::tuple(site < 0 ? 0 : finder.hostIdOf(0), finder.results().at(0).status, finder.results().at(0).most);
  };
  fixture.market.fault({.command = 9900, .times = 1}, {market::Fault::packed});
  EXPECT_EQ(find("CT_INET", 100), std::tuple(1, "查找最快完成"s, 1000));
  EXPECT_EQ(fixture.market.waitFor({.command = 9900}).body.size(), 30u);
  EXPECT_EQ(find("CT_5X", 102), std::tuple(1, "查找最快完成"s, 1000));
  EXPECT_EQ(find("CT_5XH", 100), std::tuple(0, "协议不支持"s, -1));
  fixture.market.fault({.command = 3000}, {market::Fault::code, -1, "a long enough refusal"});
  EXPECT_EQ(find("CT_5X", 102), std::tuple(0, "协议不支持"s, -1));
}
