/*
 * Starts the application core with a fake engine and follows it through its life: starting, making
 * clients and services, passing on jobs and answers, running timers, keeping settings and shutting
 * down. The factory given to a core hands it the engine along with the server list, which the
 * tests read back. Jobs go from a service through a session to the engine, and a test then answers
 * them by hand. Init comes first in nearly every test, and files lie in the fixture's own folders,
 * which a second core can read again.
 */
#include "sessions/core/app_core.h"

#include <set>

#include "access/engine/request_log.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/diagnostics/log_file.h"
#include "ix/record.h"
#include "support/core_fixture.h"
#include "support/fakes/fake_engine.h"

namespace vyr::test {
namespace {

using mobile::CfgKind;
using mobile::IAppCore;
using mobile::IMBClient;
using mobile::MessageKind;
using mobile::SubmitResult;

// The order of the members matters. The fixture's factory uses the engine and the list, so both
// are declared before it, and `core` refers into the fixture.
class Core : public testing::Test {
 protected:
  std::shared_ptr<FakeEngine> engine = std::make_shared<FakeEngine>();
  std::string serverList;
  CoreFixture fixture{[this](std::string_view list, auto&&...) {
    // The text is copied, because a view need not outlive the call.
    serverList = list;
    return engine;
  }};
  CAppCore& core = fixture.core;
};

// A service that notes in `life` when it is made, shut down and destroyed.
std::vector<std::string> life;
// Opens the protected members of the base class, so that a test can send jobs and notices as the
// service itself would.
class Plain : public CDataServiceBase {
 public:
  Plain(const std::shared_ptr<IMBClient>& client, IAppCore& core) : CDataServiceBase(client, core, "Plain", 1) {
    life.push_back("made");
  }
  ~Plain() override { life.push_back("gone"); }
  void Shutdown() override { life.push_back("shut down"); }
  void OnJobSuccess(const ulmex::IJob& job, std::uint64_t context) override {
    answers.emplace_back(std::string(job.body()), context);
  }
  // True means that the service has dealt with the error and the session hears nothing of it.
  // Context 7 stands for that case, all others are passed on.
  bool OnJobError(const ulmex::IJob&, std::uint64_t context) override { return context == 7; }

  using CDataServiceBase::answersAsRecord;
  using CDataServiceBase::client;
  using CDataServiceBase::LocalAnswer;
  using CDataServiceBase::PostLocalNotify;
  using CDataServiceBase::SubmitJob;
  // The bodies are copies, since the job that owns them may be gone when a test looks.
  std::vector<std::pair<std::string, std::uint64_t>> answers;
};

TEST_F(Core, StartsWithTheServicesThatThereAreInTheirOrder) {
  std::vector<std::string> made;
  // Registered in an order that differs from the expected one, to show that the core follows its
  // own. The last two names are registered too, but starting doesn't make them.
  for (const char* name : {"MoreLinkSvc", "DataCache", "PushMsgBackSvc", "HQRightCtrl", "CacheUserInfo"})
    core.RegisterService({std::string("C") + name, name, [&made, name](const auto& client, IAppCore& c) {
                            made.push_back(name);
                            return std::make_shared<Plain>(client, c);
                          }});
  ASSERT_EQ(core.Init(fixture.appInfo), 0);
  EXPECT_EQ(made, (std::vector<std::string>{"PushMsgBackSvc", "DataCache", "MoreLinkSvc"}));
  // The limit is 64 MiB: 64 * 1024 * 1024 = 67108864.
  EXPECT_NE(serverList.find("MaxSize=\"67108864\""), std::string::npos);
  EXPECT_EQ(core.GetQSID(), 999);
  EXPECT_EQ(core.GetDeviceName(), "Linux");
  EXPECT_EQ(core.GetHQCfgPath(), core.GetHomePath() + "hqcfg/");
  EXPECT_EQ(core.NextSequence(), 1);
  EXPECT_EQ(core.NextSequence(), 2);
}

TEST(CoreLog, LiesInTheLogFolder) {
  CoreFixture fixture;
  ASSERT_EQ(fixture.core.Init(fixture.appInfo), 0);
  // The level has to be raised before the line is written. It is lowered again before the file is
  // read.
  fixture.core.SetV("SetLogLevel", {3});
  UlmexLog(1, "a step");
  fixture.core.SetV("SetLogLevel", {0});
  EXPECT_NE(TestFolders::read(fixture.appInfo.GetLogPath() + "ulmex.log").find("a step"), std::string::npos);
}

// The codes keep two cases apart: 11 when the engine exists but doesn't start, in which case it is
// also stopped, and 10 when there is no engine at all. Without one the core makes no clients
// either.
TEST_F(Core, TellsWhyItDoesNotStart) {
  engine->starts = false;
  EXPECT_EQ(core.Init(fixture.appInfo), 11);
  EXPECT_TRUE(engine->stopped);
  engine.reset();
  CAppCore other([](auto&&...) { return nullptr; });
  EXPECT_EQ(other.Init(fixture.appInfo), 10);
  EXPECT_EQ(other.CreateClient(0, "HQSession"), nullptr);
}

// A file in the config folder wins over the shipped list, recognised here by cluster 7. When its
// XML breaks off, the shipped list with cluster 100 is used and the start still succeeds.
TEST_F(Core, AListOfThisMachineHoldsOverTheShippedOneUnlessItIsDamaged) {
  fixture.folders.write("config/ulmex.xml",
                        "<Optional><TAEngine><ClusterGroup><Cluster ID=\"7\"/></ClusterGroup></TAEngine></Optional>");
  ASSERT_EQ(core.Init(fixture.appInfo), 0);
  EXPECT_NE(serverList.find("ID=\"7\""), std::string::npos);

  fixture.folders.write("config/ulmex.xml", "<Optional");
  CAppCore other([this](std::string_view list, auto&&...) {
    serverList = list;
    return engine;
  });
  ASSERT_EQ(other.Init(fixture.appInfo), 0);
  EXPECT_NE(serverList.find("ID=\"100\""), std::string::npos);
}

TEST_F(Core, EachNameAndContextHasItsOwnService) {
  core.RegisterService(mobile::serviceClass<Plain>("CPlain", "Plain"));
  ASSERT_EQ(core.Init(fixture.appInfo), 0);
  // The notes are global and outlast a test, so what came before has to go.
  life.clear();
  const auto client = core.CreateClient(0, "HQSession");
  EXPECT_EQ(core.CreateClient(0, "HQSession"), client);
  // The class name and the service name lead to separate instances, even though both come from one
  // registration, and so does the client.
  const std::set<std::shared_ptr<mobile::IDataService>> services = {
      core.GetService(nullptr, "Plain"), core.GetService(nullptr, "CPlain"), core.GetService(client, "Plain")};
  EXPECT_EQ(services.size(), 3u);
  EXPECT_TRUE(services.contains(client->GetService("Plain")));
  EXPECT_EQ(core.GetService(client, "Nobody"), nullptr);
  EXPECT_EQ(core.GetServiceBySession(*client->GetSession(), "Plain"), client->GetService("Plain"));
  core.RemoveClient("HQSession");
  // Removing the client shuts down its own service alone. Nothing is noted as gone, because the
  // set above still holds all three.
  EXPECT_EQ(life, (std::vector<std::string>{"made", "made", "made", "shut down"}));
  EXPECT_TRUE(core.GetClients().empty());
}

TEST_F(Core, AServiceGetsItsAnswersAndSpeaksLikeAServer) {
  core.RegisterService(mobile::serviceClass<Plain>("CPlain", "Plain"));
  ASSERT_EQ(core.Init(fixture.appInfo), 0);
  const auto client = core.CreateClient(0, "HQSession");
  client->SetUserInfo("1", "A", "1", 999);
  const auto session = client->GetSession();
  session->Set("PushQueueTag", {1});
  session->Open({}, 16, "100");
  const auto service = std::static_pointer_cast<Plain>(core.GetService(nullptr, "Plain"));
  // Makes a new job for each call, so no job is submitted twice.
  const auto makeJob = [&] { return session->CreateJob("CTAJob_InetTQL", 0, 5); };
  EXPECT_EQ(service->SubmitJob(makeJob(), 1), SubmitResult::refused);  // it works for nobody yet
  service->SetCurClient(client);
  // A connection is not enough: jobs are turned away until the login has succeeded.
  session->Connect();
  EXPECT_EQ(service->SubmitJob(makeJob(), 1), SubmitResult::notLoggedIn);
  session->OnLoginOK();
  // Empties the queue of what connecting and logging in have left, so that later messages can only
  // come from the service.
  while (session->PopMessage()) {
  }

  // The context comes back with the answer and tells which request it belongs to. Here 5 succeeds,
  // 6 fails unhandled and 7 fails but is handled.
  for (const std::uint64_t context : {5, 6, 7}) EXPECT_EQ(service->SubmitJob(makeJob(), context), SubmitResult::sent);
  const auto sent = engine->waiting();
  engine->answer(sent[0], "rows");
  engine->answer(sent[2], {}, {3, 30, "no"});  // the service deals with it
  EXPECT_EQ(service->answers, (std::vector<std::pair<std::string, std::uint64_t>>{{"rows", 5}}));
  EXPECT_FALSE(session->PopMessage());
  engine->answer(sent[1], {}, {3, 30, "no"});
  const auto failure = session->PopMessage();
  ASSERT_TRUE(failure);
  EXPECT_EQ(failure->job->name(), "Local:Plain");
  // The error's second number is not passed on as it was: 30 has become 3, while the first number
  // and the text stay.
  EXPECT_EQ(failure->job->error(), (ulmex::JobError{3, 3, "no"}));
  CIXCommon record;
  const std::string_view body = failure->job->body();
  ASSERT_TRUE(record.CreateStructToNodeRead("Local:Plain", std::string(body.substr(0, body.size() - 1))));
  EXPECT_EQ(record.GetReturnNo(), 3);
  // An error without content still has a line, and it holds an empty object.
  ASSERT_TRUE(record.MoveToLine(1));
  EXPECT_EQ(record.GetItemValueByKey("Content"), "{}");

  // A notice of an error may have content.
  service->PostLocalNotify({.content = clibJsonParseText("[2]"), .error = {0, -1, "no"}});
  const auto told = session->PopMessage();
  ASSERT_TRUE(told);
  EXPECT_FALSE(told->job->error().failed());
  EXPECT_NE(told->job->body().find("[2]"), std::string_view::npos);

  // From here notices are JSON and not records. A notice with a name of its own is called
  // Local:Notice instead of Local:Plain, and its content is a text inside the JSON.
  service->answersAsRecord = false;
  service->PostLocalNotify({.content = clibJsonParseText("[1]"), .contentType = "4", .name = "Notice"});
  const auto notice = session->PopMessage();
  ASSERT_TRUE(notice);
  EXPECT_EQ(notice->job->name(), "Local:Notice");
  EXPECT_EQ(clibJsonGetString(clibJsonGetChild(clibJsonParseText(notice->job->body().data()), "Content")), "[1]");

  // An answer still reaches the service when its user context has changed since the request.
  service->SubmitJob(makeJob(), 8);
  service->SetCurClient(nullptr);
  engine->answer(engine->waiting().at(0), "late");
  EXPECT_EQ(service->answers.back().second, 8u);
  EXPECT_FALSE(session->PopMessage());
  EXPECT_FALSE(service->client());

  service->SetCurClient(client);
  core.RemoveClient("HQSession");
  EXPECT_TRUE(service->client());  // we still hold the context
}

TEST_F(Core, TimersFireWhenMoreThanTheirSecondsHavePassed) {
  ASSERT_EQ(core.Init(fixture.appInfo), 0);
  // Can kill one timer and start another from within its own callback, while the core is still
  // going through its timers.
  struct Timer : mobile::IMBTimer {
    explicit Timer(CAppCore& c) : core(c) {}
    void OnTimer(std::uint32_t id) override {
      fired.push_back(id);
      if (kills) core.KillTimer(kills);
      if (adds) core.SetTimer(1, self);
    }
    CAppCore& core;
    std::vector<std::uint32_t> fired;
    std::uint32_t kills = 0;
    bool adds = false;
    // A weak pointer, because a shared one would keep the timer alive through itself.
    std::weak_ptr<IMBTimer> self;
  };
  const auto timer = std::make_shared<Timer>(core);
  timer->self = timer;
  // Gives the core a current time before the timers are set. They start at 100, so at 101 just one
  // second has passed, which is not yet more than one.
  core.OnTimer(100);
  const auto first = core.SetTimer(1, timer), second = core.SetTimer(1, timer);
  core.OnTimer(101);
  EXPECT_TRUE(timer->fired.empty());
  timer->kills = second;
  timer->adds = true;
  core.OnTimer(102);
  // The second timer was due at the same moment, but the first had killed it. The one added in the
  // callback doesn't fire in the same pass.
  EXPECT_EQ(timer->fired, std::vector{first});
}

TEST_F(Core, RemembersTheHostsThatTheUserChose) {
  ASSERT_EQ(core.Init(fixture.appInfo), 0);
  const auto session = core.CreateClient(0, "HQSession")->GetSession();
  session->Open({}, 16, "100");
  core.SelectHost("100", "9", false);  // there is no such host
  EXPECT_EQ(core.GetSelectedHost("100"), std::nullopt);
  core.SelectHost("100", "1", false);
  // The choice reaches a session that is already open, not just later ones.
  EXPECT_EQ(session->Get("HostID"), "1");
  core.SelectHost("12345", "4", false);  // a cluster that the list doesn't know
  EXPECT_EQ(core.GetSelectedHost("12345")->hostId, "4");
  // The first core ends before the next one starts from the same folders.
  core.Exit();

  CAppCore next([](auto&&...) { return std::make_shared<FakeEngine>(); });
  ASSERT_EQ(next.Init(fixture.appInfo), 0);
  // The choice for a listed cluster survives the restart, while the one for a cluster that the
  // list lacks does not.
  EXPECT_EQ(next.GetSelectedHost("100")->hostId, "1");
  EXPECT_EQ(next.GetSelectedHost("12345"), std::nullopt);
  // Clearing the cache must leave the chosen host alone, although it is stored in the settings of
  // the data cache.
  next.ClearCache();
  EXPECT_EQ(next.GetDataCacheCfg()->GetString("UlmexSet/HostSet/100", "DefHost"), "1");
}

TEST_F(Core, UsersHaveFoldersOfTheirOwn) {
  ASSERT_EQ(core.Init(fixture.appInfo), 0);
  const auto client = core.CreateClient(0, "HQSession");
  const std::string users = foundation::appDirectories().user() + "/";
  EXPECT_EQ(client->GetUserPath(), users + "user_guest/");
  // The slash in ../x is written as %2F, so the key stays a single folder name and can't lead out
  // of the users' folder.
  for (const auto& [key, folder] : {std::pair("1000001", "user_1000001/"), std::pair("../x", "user_..%2Fx/")}) {
    client->SetUserInfo(key, "A", "1", 999);
    EXPECT_EQ(client->GetUserPath(), users + folder);
    EXPECT_FALSE(std::filesystem::exists(users + folder)) << "its name tells the account";
    // The first write makes the folder; asking for its path did not.
    client->GetUserSetCfg()->SetInt("a", "b", 1, mobile::ILocalCfg::kNoIndex, true);
    EXPECT_TRUE(std::filesystem::exists(users + folder + "userset.json"));
    EXPECT_EQ(core.GetCurrentClient(), client);
  }
  EXPECT_EQ(client->GetUserSetCfg()->GetPath(), client->GetUserPath() + "userset.json");

  const auto file = core.GetLocalCfg("a.json", CfgKind::json, users);
  // The path alone identifies an open file, so asking for it as another kind gives the same
  // object.
  EXPECT_EQ(core.GetLocalCfg("a.json", CfgKind::ini, users), file);
  struct Hook : mobile::ICfgHook {
    void OnValueChanged(mobile::ILocalCfg&, std::string_view, std::string_view key, std::string_view) override {
      changed += key;
    }
    std::string changed;
  };
  const auto hook = std::make_shared<Hook>();
  core.AddCfgHook(hook);
  file->SetInt("a", "b", 1);
  // The change of c after this must go unheard, which is why b is the only key noted.
  core.RemoveCfgHook(hook.get());
  file->SetInt("a", "c", 1);
  EXPECT_EQ(hook->changed, "b");
  core.ReleaseLocalCfg(file->GetPath());
  EXPECT_EQ(file->GetInt("a", "b"), 1) << "whoever holds the file reads on";
}

TEST_F(Core, TellsSessionsAndEngineOfTheNetwork) {
  ASSERT_EQ(core.Init(fixture.appInfo), 0);
  core.SetV("SetNetworkStatus", {4, "x"});
  // The name comes from the number; the text that was handed in is not kept.
  EXPECT_EQ(core.GetV("GetNetworkStatus"), (Values{4, "ChinaUnicom"}));
  const auto client = core.CreateClient(3, "TPSession");
  client->GetSession()->Open({}, 16, "102");
  // Goes by the name of the session, and an unknown name gives an empty result.
  core.SetV("MachineInfoItem", {"mac", "TPSession"});
  EXPECT_EQ(core.GetV("MachineInfo", {"Nobody"}), Values{});
  EXPECT_EQ(client->GetSession()->GetClient()->Get("MachineInfoItem"), Values{"mac"});
  core.SetV("SetLogLevel", {3});
  // The log level belongs to the process and not to this core, so it is put back for the tests
  // that follow. The engine's option is left at 4, one above the level that was set.
  XLog::SetLogLevel(0);
  EXPECT_EQ(engine->options["LogLv"], Values{4});
}

}  // namespace
}  // namespace vyr::test
