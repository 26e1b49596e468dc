// Clients that connect by themselves, against the market; and the HTTP requests of a secure channel's provider.
#include <gmock/gmock.h>

#include <condition_variable>

#include "foundation/bytes/compressed.h"
#include "foundation/text/gbk.h"
#include "market/market.h"
#include "net/loopback_server.h"
#include "support/centre_bytes.h"
#include "support/test_folders.h"
#include "tradecentre/sitechoice/centre_connect.h"
#include "tradecentre/sitechoice/secure_hooks.h"

using namespace centre_bytes;
using namespace std::chrono_literals;
using namespace tradecentre;
using Type = CTcJob::Type;

namespace {

struct OwnConnection : testing::Test {
  OwnConnection() {
    model->rules.byTimer = false;
    model->centre.eventCallback = [this](CTcClient&, const Event& event) {
      const std::lock_guard guard(lock);
      events.push_back(event);
      changed.notify_all();
    };
    model->centre.logCallback = [this](std::string_view text) {
      const std::lock_guard guard(lock);
      log += text;
    };
  }
  ~OwnConnection() override { model->Stop(); }

  static ServerRecord site(int id, std::uint16_t port, std::uint32_t weights = 0) {
    return {id, "s", "127.0.0.1", port, weights};
  }
  ServerRecord centre(int id, std::uint32_t weights = 0) { return site(id, market.ports().trading, weights); }
  ServerRecord nobody(int id) { return site(id, market.ports().quotes); }  // it ends the connection
  void start(ServerGroup group) {
    model->centre.SetServerGroup(0, std::move(group));
    ASSERT_TRUE(model->Startup());
  }
  std::shared_ptr<CTcDirectJob> run(Type type, std::uint16_t function = 0) {
    const auto job = std::make_shared<CTcDirectJob>(client, type);
    job->work.functionId = function;
    if (type == Type::login) job->work.GetParamSet().SetString(field::account, "10001");
    if (type == Type::login) job->work.GetParamSet().SetString(field::password, "123456", true);
    job->Run();
    EXPECT_TRUE(job->WaitForResult(30'000));
    return job;
  }
  int codeOf(Type type, std::uint16_t function = 0) { return run(type, function)->work.GetResult().code; }
  // Waits for the next event of this kind and gives its numbers.
  std::vector<std::int64_t> next(Event::Code code) {
    std::unique_lock guard(lock);
    const auto find = [&] { return std::ranges::find(events, code, &Event::code); };
    if (!changed.wait_for(guard, 30s, [&] { return find() != events.end(); })) return {-1};
    const std::vector<std::int64_t> numbers = find()->numbers;
    events.erase(find());
    return numbers;
  }
  void breakTheLineWithAnOrder() {
    market.fault({.function = 202, .times = 1}, {market::Fault::cut});
    EXPECT_EQ(run(Type::functionCall, 202)->outcome(), CTcDirectJob::Outcome::unknown);
    next(Event::connectionLost);
  }
  std::string logged() {
    const std::lock_guard guard(lock);
    return log;
  }
  ClientState state() { return client->state(); }

  TestFolders folders;
  market::Market market;
  std::mutex lock;
  std::condition_variable changed;
  std::vector<Event> events;
  std::string log;
  const std::shared_ptr<CTcDirectModel> model = std::make_shared<CTcDirectModel>(MachineFacts(), std::nullopt);
  const CTcDirectModel::Client client = model->CreateClient();
};

// A centre that says this of its load, and nothing else.
LoopbackServer::Conversation loadOf(const std::string& body, bool isPacked = false) {
  return [=](Visitor& visitor) {
    const std::string query = visitor.read(60), sent = isPacked ? foundation::compressed(body) : body;
    visitor.write(zeros(4) + char(isPacked << 4) + query.substr(1, 4) + zeros(1) + query.substr(10, 2) +
                  le16(sent.size()) + le16(body.size()) + sent);
    visitor.read(1);
  };
}

LoopbackServer::Conversation webSite(const std::string& load, const std::string& name) {
  return [=](Visitor& visitor) {
    for (std::string head; !(head = visitor.readUntil("\r\n\r\n")).empty();) {
      const std::string body = head.starts_with("GET /ng/apis/SiteInfo ") ? load : name + head.substr(0, 6);
      visitor.write("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
    }
  };
}

}  // namespace

TEST_F(OwnConnection, FindsTheFastestLogsInCallsBeatsAndLogsOut) {
  const LoopbackServer refusing(loadOf(le32(0) + le32(9) + le32(0) + zeros(77) + le32(-1), true));
  start({.servers = {site(1, refusing.port(), 100), nobody(2), centre(3)}, .searchesFastest = true});
  EXPECT_EQ(codeOf(Type::functionCall, 104), kWrongState);
  const auto login = run(Type::login);
  ASSERT_EQ(login->work.GetResult().code, 0);
  EXPECT_EQ(login->chosenSite(), 3);
  EXPECT_THAT(logged(), testing::ContainsRegex("Connect to peers, DeviceMode=.*Global's TCP.*Group's TCP"));
  EXPECT_EQ(market.seen({.command = 3000}).at(0).body, zeros(40) + le32(2) + le32(1));
  EXPECT_EQ(CXMLProfileSection::ByPath(client->centre.GetClientConfig(), "Qos").GetInt("BestSite"), 3);

  const auto funds = run(Type::functionCall, 104), more = run(Type::functionCall, 104);
  EXPECT_EQ(funds->outcome(), CTcDirectJob::Outcome::answered);
  ASSERT_TRUE(funds->work.MergeResult(more->work));
  EXPECT_EQ(funds->work.GetResultSet().GetRowNum(), 2 * more->work.GetResultSet().GetRowNum());
  EXPECT_EQ(clibMultiByteToUtf8(run(Type::reconnect)->work.GetResult().text), "尚未从服务器注销,当前请求提交失败。");
  EXPECT_EQ(state(), ClientState::loggedOn);

  client->OnHeartBeatTimer(std::chrono::steady_clock::now() + 20s);
  market.waitFor({.command = code::heartbeat});
  EXPECT_EQ(codeOf(Type::logout), 0);
  EXPECT_EQ(state(), ClientState::loggedOff);
  EXPECT_TRUE(market.seen({.function = function::logout}).empty());
}

TEST_F(OwnConnection, ALogoutMayTellTheCentre) {
  model->centre.settings.callsLogout = true;
  start({.servers = {centre(1)}});
  ASSERT_EQ(codeOf(Type::login), 0);
  EXPECT_EQ(codeOf(Type::logout), 0);
  EXPECT_EQ(market.seen({.function = function::logout}).size(), 1u);
  EXPECT_EQ(state(), ClientState::loggedOff);
}

TEST_F(OwnConnection, RacingWaitsForTheBestAndAConnectJobKeepsNothing) {
  model->rules = {.usesSiteFinder = false, .asksBranchLoad = true, .firstWins = false};
  start({.servers = {centre(1), nobody(2), centre(3, 150), centre(4, 100)}});
  client->centre.SetEntryPointId(7);
  EXPECT_EQ(run(Type::connect)->chosenSite(), 3);
  EXPECT_EQ(market.waitFor({.command = 3010}).body, le16(7) + zeros(38) + le32(2) + le32(0));
  EXPECT_EQ(state(), ClientState::notConnected);
}

TEST_F(OwnConnection, SaysWhyItCannotConnect) {
  model->rules.usesSiteFinder = false;
  const auto withChannel = [](int mode) { return le32(0) + le32(9) + zeros(74) + le32(mode) + hex("01 00 00"); };
  const LoopbackServer busy(loadOf(le32(0) + le32(9) + le32(1))), cut(loadOf("short")), secure(loadOf(withChannel(3))),
      odd(loadOf(withChannel(2)));
  const std::pair<std::vector<ServerRecord>, int> cases[] = {{{}, 10003},
                                                             {{nobody(1), nobody(2)}, 10005},
                                                             {{site(1, busy.port())}, 10013},
                                                             {{site(1, cut.port())}, 10006},
                                                             {{site(1, secure.port())}, 10018},
                                                             {{site(1, odd.port())}, 10005}};
  start({});
  for (const auto& [servers, code] : cases) {
    model->centre.SetServerGroup(0, {.servers = servers, .searchesFastest = true});
    EXPECT_EQ(codeOf(Type::login), code);
    EXPECT_EQ(state(), ClientState::loginFailed);
  }
}

TEST_F(OwnConnection, ReconnectsToTheNextServerAndSendsNoOrderAgain) {
  model->rules.reconnects = true;
  model->rules.nextServer = CTcDirectModel::Rules::inTurn;
  model->rules.mostFailures = 1;
  start({.servers = {centre(1)}});
  ASSERT_EQ(codeOf(Type::login), 0);
  breakTheLineWithAnOrder();
  model->centre.SetServerGroup(0, {.servers = {centre(1), nobody(2)}, .defaultSite = 2});
  const auto later = std::chrono::steady_clock::now() + 1h;
  model->CheckReconnect(client, ReconnectKind::byTimer, later);
  EXPECT_EQ(next(Event::reconnectFailed), (std::vector<std::int64_t>{1, true}));
  EXPECT_FALSE(client->CanReconnect(ReconnectKind::byTimer, later + 1h));

  EXPECT_EQ(run(Type::functionCall, 202)->outcome(), CTcDirectJob::Outcome::notSent);
  EXPECT_EQ(next(Event::reconnected), std::vector<std::int64_t>{1});
  EXPECT_EQ(codeOf(Type::functionCall, 104), 0);
  EXPECT_EQ(market.seen({.function = 100}).size(), 2u);
  EXPECT_EQ(market.seen({.function = 202}).size(), 1u);
}

TEST_F(OwnConnection, APasswordIsNotRepeatedUntilTheAccountIsLocked) {
  model->rules.reconnects = true;
  model->rules.mostFailures = 0;
  start({.servers = {centre(1)}});
  const std::pair<market::Fault, int> cases[] = {{{market::Fault::code, -1, "wrong password"}, 1},
                                                 {{market::Fault::cut}, CTcDirectClient::kPasswordTries}};
  for (const auto& [fault, tries] : cases) {
    ASSERT_EQ(codeOf(Type::login), 0);
    breakTheLineWithAnOrder();
    market.fault({.function = 100, .times = tries}, fault);
    const std::size_t logins = market.seen({.function = 100}).size();
    for (int i = 1; i <= tries; ++i) {
      EXPECT_EQ(codeOf(Type::functionCall, 104), kWrongState);
      EXPECT_EQ(next(Event::reconnectFailed), (std::vector<std::int64_t>{i, i == tries}));
    }
    EXPECT_EQ(codeOf(Type::functionCall, 104), kWrongState);
    EXPECT_FALSE(client->CanReconnect(ReconnectKind::byTimer, std::chrono::steady_clock::now() + 1h));
    EXPECT_EQ(state(), ClientState::reconnectFailed);
    EXPECT_EQ(market.seen({.function = 100}).size(), logins + std::size_t(tries));
  }
}

TEST_F(OwnConnection, ReconnectsAfterALossAndNeverTwiceToAServerThatFailed) {
  model->rules.reconnects = model->rules.afterLoss = true;
  start({.servers = {centre(1)}});
  ASSERT_EQ(codeOf(Type::login), 0);
  EXPECT_EQ(codeOf(Type::reconnect), kWrongState);
  EXPECT_EQ(next(Event::reconnectFailed), (std::vector<std::int64_t>{0, false}));
  model->centre.SetServerGroup(0, {.servers = {nobody(1), centre(2), centre(3)}});
  breakTheLineWithAnOrder();
  EXPECT_EQ(next(Event::reconnectFailed), (std::vector<std::int64_t>{1, false}));
  model->CheckReconnect(client, ReconnectKind::byUser, std::chrono::steady_clock::now());
  EXPECT_EQ(next(Event::reconnected), std::vector<std::int64_t>{1});
}

TEST_F(OwnConnection, ALoginThatALogoutOvertookLeavesTheNextOneAlone) {
  model->centre.settings.reportsReruns = true;
  const auto held = std::make_shared<CTcDirectJob>(client, Type::login);
  const auto reruns = std::make_shared<std::atomic<int>>(0);
  model->centre.jobCallback = [first = &held->work, reruns](CTcJob& job, JobEvent event) {
    if (&job == first && event == JobEvent::firstRun) job.Hold();
    *reruns += event == JobEvent::rerun;
  };
  start({.servers = {centre(1)}});
  held->Run();
  EXPECT_EQ(codeOf(Type::logout), 0);
  ASSERT_EQ(codeOf(Type::login), 0);
  held->Run();
  ASSERT_TRUE(held->WaitForResult(30'000));
  EXPECT_EQ(held->work.GetResult().code, kWrongState);
  EXPECT_EQ(*reruns, 1);
  EXPECT_EQ(codeOf(Type::functionCall, 104), 0);
}

TEST_F(OwnConnection, TheInternetAddressIsAskedOnceAndGivenToEveryConnection) {
  const SkepInetAddr seen{clibParseIP("203.0.113.7"), 80};
  int asked = 0;
  model->askAddress = [&](const std::string&) { return ++asked, seen; };
  for (const auto& peer : {model->CreatePeer(), model->CreatePeer()}) {
    model->LookUpInternetAddress(*peer, "host,7709");
    EXPECT_EQ(peer->GetBestInetAddr(), seen);
  }
  EXPECT_EQ(asked, 1);
}

TEST_F(OwnConnection, AnOwnerDecidesAboutReconnects) {
  model->rules = {.reconnects = true, .asksOwner = true};
  const auto allowed = std::make_shared<std::atomic<bool>>(false);
  model->owner.mayReconnect = [allowed](CTcDirectClient&) { return allowed->load(); };
  model->owner.ended = [this](CTcDirectJob&, bool failedBefore, bool) {
    model->centre.eventCallback(client->centre, {Event::serverStatus, {failedBefore}});
  };
  start({.servers = {centre(1)}});
  ASSERT_EQ(codeOf(Type::login), 0);
  breakTheLineWithAnOrder();
  EXPECT_EQ(codeOf(Type::functionCall, 104), kWrongState);
  EXPECT_EQ(state(), ClientState::broken);
  *allowed = true;
  for (auto now = std::chrono::steady_clock::now(); state() == ClientState::broken;) model->OnTimerTick(now += 10s);
  EXPECT_EQ(next(Event::serverStatus), std::vector<std::int64_t>{false});
  EXPECT_EQ(state(), ClientState::loggedOn);
}

TEST_F(OwnConnection, EachAnswerOfTheOwnerMayHoldAReconnectBack) {
  enum Step { stops, drops, skips, goesOn, logsOut };
  const auto wanted = std::make_shared<std::atomic<Step>>(drops);
  const auto done = std::make_shared<std::array<std::atomic<int>, logsOut + 1>>();
  const auto does = [=](Step step) { return *wanted == step && ++(*done)[step]; };
  model->rules = {.reconnects = true, .asksOwner = true};
  model->owner.mayReconnect = [](CTcDirectClient&) { return true; };
  model->owner.stopsAt = [=](const CTcDirectModel::Loss&) { return ++(*done)[stops] > 0; };
  model->owner.dropFromDue = [=](auto& due) { due.resize(does(drops) ? 0 : due.size()); };
  model->owner.skips = [=, this](CTcDirectClient&) {
    if (*wanted == logsOut) run(Type::logout);
    return does(logsOut), does(skips);
  };
  model->owner.started = [](bool) { return true; };
  model->owner.goOn = [=](bool) { does(goesOn); };
  auto now = std::chrono::steady_clock::now();
  const auto tickUntil = [&](Step step) {
    while ((*done)[step] == 0) model->OnTimerTick(now += 10s);
  };

  start({.servers = {centre(1)}});
  ASSERT_EQ(codeOf(Type::login), 0);
  breakTheLineWithAnOrder();
  for (const Step step : {stops, drops}) tickUntil(step);
  EXPECT_EQ(state(), ClientState::broken);
  tickUntil(*wanted = skips);
  EXPECT_EQ(state(), ClientState::broken);
  tickUntil(*wanted = goesOn);
  next(Event::reconnected);

  *wanted = logsOut;
  breakTheLineWithAnOrder();
  tickUntil(logsOut);
  EXPECT_NE(state(), ClientState::reconnecting) << "none begins after a logout that came while the owner was asked";
  EXPECT_EQ(market.seen({.function = 100}).size(), 2u);
}

TEST_F(OwnConnection, NoticesAreFetchedWhileALoginIsHeld) {
  model->centre.settings.loginHooks = true;
  model->centre.jobCallback = [this](CTcJob& job, JobEvent event) {
    if (event != JobEvent::afterLogin) return;
    job.Hold();
    client->centre.Tell({Event::serverStatus});
  };
  start({.servers = {centre(1)}});
  const auto login = std::make_shared<CTcDirectJob>(client, Type::login);
  login->work.GetParamSet().SetString(field::account, "10001");
  login->work.GetParamSet().SetString(field::password, "123456", true);
  login->Run();
  next(Event::serverStatus);
  EXPECT_EQ(run(Type::systemNotice)->work.GetResultSet().GetRawContent(), zeros(4));
  EXPECT_EQ(codeOf(Type::branchNotice), 0);
  EXPECT_EQ(market.waitFor({.command = 3009}).body.size(), 4u);
  login->Run();
  ASSERT_TRUE(login->WaitForResult(30'000));
  EXPECT_EQ(codeOf(Type::systemNotice), kWrongState);
}

TEST_F(OwnConnection, SecureRequestsGoToTheLeastLoadedServerThatTheFilterAccepts) {
  const LoopbackServer full(webSite(R"([{"max":"9","now":"9"}])", "full ")),
      idle(webSite(R"([[0,"",1,"",""],["max","now"],[],["9","1"]])", "idle "));
  start({.servers = {nobody(1), site(2, full.port(), 255 << 8), site(3, idle.port(), 255 << 8)},
         .filter = [](const CTcClient*, const ServerRecord& server) { return server.siteId > 1; }});
  CTcSecureHooks hooks(model->centre);
  EXPECT_EQ(hooks.SSLRequest(nullptr, {}, 10s).error, "连接失败!\r\n错误原因:通讯故障或服务已关闭。");
  EXPECT_FALSE(hooks.GetGroupServerAddress(0, -1));
  hooks.BindSSLConnectForClient(nullptr, 0, client->centre);
  hooks.SetSSLKeepAlive(nullptr, true);
  EXPECT_EQ(hooks.SSLRequest(nullptr, {.path = "/a"}, 10s).body, "idle GET /a");
  EXPECT_EQ(model->centre.GetServerGroup(0)->defaultSite, 3);
  EXPECT_THAT(logged(), testing::ContainsRegex("FindNearSite Launching,GrpId=0,.*Completed,.*Filted=2,Selected=1"));

  const auto rewriting = [](CSSLConnect&, CSSLRequestHookCtx& context) {
    EXPECT_EQ(std::ranges::count(context.terminalText, ';'), 28);
    context.request.replace(0, 3, "PUT");
    return true;
  };
  EXPECT_EQ(hooks.SSLRequest(nullptr, {.path = "/b", .hook = rewriting}, 10s).body, "idle PUT /b");
  const auto refusing = [](CSSLConnect&, CSSLRequestHookCtx& context) { return context.error = "no", false; };
  EXPECT_EQ(hooks.SSLRequest(nullptr, {.hook = refusing}, 10s).error, "no");
  EXPECT_EQ(hooks.SSLRequest(nullptr, {.capacity = 11}, 10s).error, "Bad response pointer or size");
}
