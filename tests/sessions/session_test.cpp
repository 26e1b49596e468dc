#include "sessions/link/server_session.h"

#include "support/core_fixture.h"
#include "support/fakes/fake_engine.h"

namespace vyr::test {
namespace {

using mobile::HookResult;
using mobile::ISession;
using mobile::MessageKind;
using mobile::SessionMessage;
using mobile::SessionState;
using mobile::SubmitResult;
using Opens = FakeEngine::Opens;

class Notifier : public mobile::IMsgNotify {
 public:
  void Notify() override { ++count; }
  std::atomic<int> count = 0;
};

// One session over the fake engine.
class Session : public testing::Test {
 protected:
  Session() {
    EXPECT_EQ(fixture.core.Init(fixture.appInfo), 0);
    context = fixture.core.CreateClient(0, "HQSession");
    context->SetUserInfo("1000001", "A1", "1", 999);
    session = context->GetSession();
    session->Set("PushQueueTag", {1});
    EXPECT_TRUE(session->Open(notifier, 16, "100"));
  }
  void logIn() {
    session->Connect();
    session->OnLoginOK();
    ASSERT_EQ(session->GetState(), SessionState::working);
    kinds();
  }
  std::shared_ptr<ulmex::IJob> request(std::int32_t type = 5) { return session->CreateJob("CTAJob_Redirect", 1, type); }
  SubmitResult send(std::int32_t type = 5) { return session->SubmitJob(request(type)); }
  std::vector<SessionMessage> messages() {
    std::vector<SessionMessage> all;
    while (auto message = session->PopMessage()) all.push_back(*message);
    return all;
  }
  std::vector<int> kinds() {
    std::vector<int> all;
    for (const auto& message : messages()) all.push_back(int(message.kind));
    return all;
  }
  void pass(int seconds) {
    for (int i = 0; i < seconds; ++i) fixture.core.OnTimer(++now);
  }

  std::shared_ptr<FakeEngine> engine = std::make_shared<FakeEngine>();
  CoreFixture fixture{[this](auto&&...) { return engine; }};
  std::shared_ptr<Notifier> notifier = std::make_shared<Notifier>();
  std::shared_ptr<mobile::IMBClient> context;
  std::shared_ptr<ISession> session;
  std::int64_t now = 1'000'000;
};

TEST_F(Session, ConnectsLogsInAsksAndIsAnswered) {
  EXPECT_EQ(send(), SubmitResult::notLoggedIn);
  EXPECT_EQ(send(2), SubmitResult::connecting);
  EXPECT_EQ(session->GetState(), SessionState::connected);
  EXPECT_EQ(kinds(), std::vector{18});
  EXPECT_EQ(send(2), SubmitResult::sent);
  engine->answer(engine->waiting().at(0), "token");
  session->OnLoginOK();
  EXPECT_EQ(send(), SubmitResult::sent);
  engine->answer(engine->waiting().at(0), "quote");
  engine->push(session->GetClient(), 111, "tick");
  const auto got = messages();
  ASSERT_EQ(got.size(), 3u);
  EXPECT_EQ(got[1].kind, MessageKind::answer);
  EXPECT_EQ(got[1].job->body(), "quote");
  EXPECT_EQ(got[1].session, session);
  EXPECT_EQ(got[2].kind, MessageKind::push);
  EXPECT_EQ(got[2].job->jobType(), 5);
  EXPECT_EQ(notifier->count, 4);
}

TEST_F(Session, AServerThatDiesAnswersEveryRequestOnceAndTheSessionComesBack) {
  logIn();
  for (int round = 0; round < 500; ++round) {
    pass(6);
    for (int i = 0; i < 20; ++i) ASSERT_EQ(send(), SubmitResult::sent);
    engine->loseConnection(session->GetClient());
    ASSERT_EQ(session->GetState(), SessionState::connected);
    auto got = kinds();
    EXPECT_EQ(std::ranges::count(got, 16), 20);
    EXPECT_EQ(got.back(), 19);
    session->OnLoginOK();
    ASSERT_EQ(send(), SubmitResult::sent);
    engine->answer(engine->waiting().at(0));
    EXPECT_EQ(kinds(), std::vector{16});
  }
}

// Every request that counts as sent has one answer, whatever the session is doing.
TEST_F(Session, AnswersOnceInEveryState) {
  logIn();
  engine->opens = Opens::fail;
  engine->loseConnection(session->GetClient());  // the first attempt fails, the second one waits a moment
  EXPECT_EQ(session->GetState(), SessionState::connecting);
  kinds();
  const auto refused = request();
  EXPECT_EQ(session->SubmitJob(refused), SubmitResult::sent);
  EXPECT_EQ(refused->error().code, 20000);
  EXPECT_EQ(TClibStr(std::string_view(refused->error().info)).ToUTF8(), "系统重连中,请稍后!");
  EXPECT_EQ(kinds(), std::vector{16});
  pass(3);
  EXPECT_EQ(session->GetState(), SessionState::waiting);
  EXPECT_EQ(kinds(), std::vector{20});

  session->Set("UseJobCache", {1});
  engine->opens = Opens::wait;
  for (int i = 0; i < 3; ++i) EXPECT_EQ(send(), SubmitResult::sent);
  EXPECT_EQ(kinds(), std::vector<int>{});
  engine->finishOpening(engine->waiting().at(0), true);
  EXPECT_EQ(kinds(), std::vector{19});
  session->OnLoginOK();
  EXPECT_EQ(engine->waiting().size(), 3u);  // they were kept
  for (const auto& job : engine->waiting()) engine->answer(job);
  EXPECT_EQ(kinds(), std::vector(3, 16));

  pass(6);
  engine->opens = Opens::fail;
  engine->loseConnection(session->GetClient());
  for (int i = 0; i < 3; ++i) EXPECT_EQ(send(), SubmitResult::sent);
  pass(3);
  EXPECT_EQ(kinds(), (std::vector{16, 16, 16, 20}));  // kept in vain

  session->Close(false);
  kinds();
  EXPECT_EQ(send(), SubmitResult::sent);
  EXPECT_EQ(kinds(), std::vector{16});
  session->Close(true);
  EXPECT_EQ(send(), SubmitResult::refused);
}

// The connection breaks while the requests that waited for the login are being sent.
TEST_F(Session, RecoversFromALossDuringTheLogin) {
  logIn();
  pass(10);
  session->Set("UseJobCache", {1});
  engine->opens = Opens::wait;
  engine->loseConnection(session->GetClient());
  send();
  engine->finishOpening(engine->waiting().at(0), true);

  class Breaker : public mobile::CEventHookBase {
   public:
    explicit Breaker(FakeEngine& e) : CEventHookBase("breaker", 0), engine(e) {}
    void OnSessionNotify(ISession& s) override { engine.loseConnection(s.GetClient()); }
    FakeEngine& engine;
  };
  const auto breaker = std::make_shared<Breaker>(*engine);
  session->AddEventHook(breaker);
  session->OnLoginOK();
  session->RemoveEventHook(breaker.get());
  EXPECT_EQ(session->GetState(), SessionState::connecting);
  EXPECT_EQ(engine->waiting().size(), 1u);
  EXPECT_EQ(kinds(), (std::vector{19, 16}));
  engine->finishOpening(engine->waiting().at(0), true);
  session->OnLoginOK();
  EXPECT_EQ(session->GetState(), SessionState::working);
}

TEST_F(Session, TriesAgainByItselfAfterHalfAMinute) {
  logIn();
  pass(5);
  engine->opens = Opens::fail;
  engine->loseConnection(session->GetClient());
  pass(10);
  EXPECT_EQ(session->GetState(), SessionState::waiting);
  EXPECT_EQ(engine->openings, 3);  // with the one that succeeded
  engine->opens = Opens::succeed;
  pass(15);
  EXPECT_EQ(session->GetState(), SessionState::waiting);
  pass(15);
  EXPECT_EQ(session->GetState(), SessionState::connected);
  EXPECT_EQ(kinds(), (std::vector{20, 19}));
}

TEST_F(Session, AChoiceOfServersWakesItWhileItWaits) {
  logIn();
  for (const auto& [key, value] : {std::pair("UseBalance", 1), {"HostID", 1}}) {
    engine->opens = Opens::fail;
    engine->loseConnection(session->GetClient());
    pass(10);
    ASSERT_EQ(session->GetState(), SessionState::waiting) << key;
    engine->opens = Opens::succeed;
    session->Set(key, {value});
    EXPECT_EQ(session->GetState(), SessionState::connected) << key;
    session->OnLoginOK();
  }
}

TEST_F(Session, ManySlowAnswersInARowDisconnect) {
  session->Set("MaxTimeOutTimes", {3});
  logIn();
  const auto answer = [&](ulmex::JobError error) {
    send();
    engine->answer(engine->waiting().at(0), {}, std::move(error));
  };
  const ulmex::JobError late{ulmex::kEngineError, ulmex::kTimedOut, "late"};
  answer(late);
  answer(late);
  answer({});
  answer(late);
  answer(late);
  EXPECT_TRUE(session->IsConnected());
  answer(late);
  EXPECT_FALSE(session->IsConnected());
  EXPECT_EQ(session->GetState(), SessionState::waiting);
}

TEST_F(Session, IsKickedOutAndMayComeBack) {
  logIn();
  send();
  engine->push(session->GetClient(), 102);
  EXPECT_EQ(session->GetState(), SessionState::idle);
  EXPECT_EQ(kinds(), (std::vector{17, 16, 20}));
  EXPECT_EQ(send(), SubmitResult::connecting);
  EXPECT_EQ(kinds(), std::vector{19});
  session->OnLoginFail();
  EXPECT_EQ(session->GetState(), SessionState::idle);
  EXPECT_FALSE(session->IsLoggedIn());
}

TEST_F(Session, HooksSeeRequestsFirstAndAnswersLast) {
  struct Hook : mobile::CEventHookBase {
    Hook(std::string name, int kind, std::vector<std::string>& l) : CEventHookBase(name, kind), log(l) {}
    HookResult OnBeforeSubmit(ISession&, const SessionMessage& message) override {
      log.push_back(GetName() + "?");
      if (takes) taken = message;
      return takes ? HookResult::taken : HookResult::pass;
    }
    HookResult OnJobAnswer(ISession&, const SessionMessage&) override {
      log.push_back(GetName() + "!");
      return HookResult::pass;
    }
    std::vector<std::string>& log;
    bool takes = false;
    SessionMessage taken;
  };
  logIn();
  std::vector<std::string> log;
  const auto cache = std::make_shared<Hook>("cache", 2, log), links = std::make_shared<Hook>("links", 2, log),
             rights = std::make_shared<Hook>("rights", 1, log);
  for (const auto& hook : {cache, links, rights, cache}) fixture.core.AddEventHook(hook);
  send();
  engine->answer(engine->waiting().at(0));
  EXPECT_EQ(log, (std::vector<std::string>{"rights?", "cache?", "links?", "links!", "cache!", "rights!"}));

  cache->takes = true;
  EXPECT_EQ(send(), SubmitResult::sent);
  EXPECT_TRUE(engine->waiting().empty());
  kinds();
  cache->taken.kind = MessageKind::answer;
  session->PostMessage(cache->taken);
  EXPECT_EQ(kinds(), std::vector{16});
}

TEST_F(Session, ExitAndCloseEndItOnce) {
  logIn();
  session->Exit();
  EXPECT_EQ(kinds(), std::vector{8});
  session->ExitDone();
  EXPECT_EQ(kinds(), (std::vector{20, 9}));
  EXPECT_TRUE(session->IsClosed());
  session->Close(false);
  EXPECT_EQ(kinds(), std::vector<int>{});
}

TEST_F(Session, AConnectionThatComesAfterTheEndIsClosed) {
  engine->opens = Opens::wait;
  session->Connect();
  fixture.core.RemoveClient("HQSession");
  context.reset();
  EXPECT_EQ(fixture.core.GetSessionManager().FindSession("HQSession"), nullptr);
  const auto client = session->GetClient();
  session.reset();
  engine->finishOpening(engine->waiting().at(0), true);
  EXPECT_EQ(client->connectionState(), ulmex::ConnectionState::idle);
}

TEST_F(Session, NewSettingsConnectAgain) {
  logIn();
  session->Set("HostID", {"1"});  // where it is
  EXPECT_EQ(engine->openings, 1);
  session->Set("HostID", {"2"});
  EXPECT_EQ(engine->openings, 2);
  EXPECT_EQ(kinds(), std::vector{19});
  session->OnLoginOK();

  engine->opens = Opens::wait;
  session->Set("DisConnect");
  session->Set("ClusterID", {"101"});  // waits for the connection that is being made
  EXPECT_EQ(session->Get("ClusterID"), "100");
  engine->finishOpening(engine->waiting().at(0), true);
  EXPECT_EQ(session->Get("ClusterID"), "101");
  EXPECT_EQ(session->GetClient()->clusterId(), 101);
  ASSERT_EQ(engine->waiting().size(), 1u);
  engine->finishOpening(engine->waiting().at(0), true);
  EXPECT_EQ(session->GetState(), SessionState::connected);
}

TEST_F(Session, AServerThatIsChosenWhileAnotherIsTriedComesNext) {
  engine->opens = Opens::wait;
  for (const bool succeeds : {false, true}) {
    session->Set("HostID", {"1"});
    session->Connect();
    session->Set("HostID", {"2"});
    engine->finishOpening(engine->waiting().at(0), succeeds);
    pass(3);
    ASSERT_EQ(engine->waiting().size(), 1u) << succeeds;
    EXPECT_EQ(numberAt(engine->waiting()[0]->Get("HostID"), 0), 2) << succeeds;
    static_cast<FakeEngineClient&>(*session->GetClient()).host = 2;
    engine->finishOpening(engine->waiting()[0], true);
    EXPECT_EQ(kinds(), std::vector{18}) << succeeds;
    session->OnLoginFail();
    static_cast<FakeEngineClient&>(*session->GetClient()).host = 1;
    kinds();
  }
}

TEST_F(Session, IdleOnesDisconnectWhenTheyMay) {
  session->Set("ConnOption", {64});
  session->Set("LazyTimeOut", {10});
  logIn();
  pass(5);
  send();
  engine->answer(engine->waiting().at(0));
  pass(10);
  EXPECT_TRUE(session->IsConnected());
  pass(3);
  EXPECT_FALSE(session->IsConnected());
  pass(60);
  EXPECT_EQ(engine->openings, 1);  // only a request brings it back
  send();
  EXPECT_TRUE(session->IsConnected());
}

TEST_F(Session, ABackgroundSessionFindsTheBestHostAndSaysNothing) {
  session->Set("UseBGBalance", {1});
  const auto background = fixture.core.GetSessionManager().FindSession("HQSession_BG");
  ASSERT_TRUE(background);
  static_cast<FakeEngineClient&>(*background->GetClient()).host = 6;
  background->Connect();
  EXPECT_EQ(background->GetState(), SessionState::idle);
  EXPECT_FALSE(background->IsConnected());
  EXPECT_EQ(notifier->count, 0);
  engine->opens = Opens::wait;
  session->Connect();
  EXPECT_EQ(numberAt(engine->waiting().at(0)->Get("HostID"), 0), 6);
  session->Close(true);
  EXPECT_TRUE(background->IsClosed());
}

TEST_F(Session, WithoutAUserRequestsAreAnsweredWithAnError) {
  const auto other = fixture.core.CreateClient(3, "TPSession")->GetSession();
  other->Set("PushQueueTag", {1});
  other->Open(notifier, 16, "102");
  other->Connect();
  other->OnLoginOK();
  while (other->PopMessage()) {
  }
  const auto job = other->CreateJob("CTAJob_InetTQL", 0, 5);
  EXPECT_EQ(other->SubmitJob(job), SubmitResult::sent);
  const auto answer = other->PopMessage();
  ASSERT_TRUE(answer);
  EXPECT_TRUE(answer->job->error().failed());
}

TEST_F(Session, KeepsTextsAndTellsItsOptions) {
  session->Set("LOGINEDSESSIONNAME", {"x"});
  EXPECT_EQ(session->Get("LOGINEDSESSIONNAME"), "x");
  EXPECT_EQ(session->Get("nothing"), std::nullopt);
  session->Set("LazyTimeOut", {0});
  EXPECT_EQ(session->Get("LazyTimeOut"), "60");
  const auto other = fixture.core.GetSessionManager().CreateSession("other", false);
  other->Set("ClassName", {"CT_CTP"});
  EXPECT_FALSE(other->Open(notifier, 16, "100"));
}

TEST_F(Session, HooksMayComeAndGoWhileTheyAreCalled) {
  struct Changer : mobile::CEventHookBase {
    Changer() : CEventHookBase("changer", 0) {}
    HookResult OnBeforeSubmit(ISession& s, const SessionMessage&) override {
      ++calls;
      s.RemoveEventHook(this);
      return HookResult::pass;
    }
    int calls = 0;
  };
  logIn();
  const auto first = std::make_shared<Changer>(), second = std::make_shared<Changer>();
  for (const auto& hook : {first, second}) session->AddEventHook(hook);
  send();
  send();
  EXPECT_EQ(first->calls, 1);
  EXPECT_EQ(second->calls, 1);
}

TEST_F(Session, ChangesItsClusterAnyNumberOfTimesWhileItConnects) {
  engine->opens = Opens::wait;
  session->Connect();
  for (const char* cluster : {"101", "102", "103"}) {
    session->Set("ClusterID", {cluster});
    engine->finishOpening(engine->waiting().at(0), true);
  }
  engine->finishOpening(engine->waiting().at(0), true);
  EXPECT_EQ(session->GetState(), SessionState::connected);
  EXPECT_EQ(session->GetClient()->clusterId(), 103);
}

TEST_F(Session, JobsThatWaitForALoginEndWithTheirTimeOrTheSessionAndAreNeverSent) {
  logIn();
  session->Set("UseJobCache", {1});
  session->Set("JobTimeOut", {2000});
  engine->loseConnection(session->GetClient());  // it is back at once, but nobody logs in
  kinds();
  const auto late = request(), closed = request();
  session->SubmitJob(late);
  pass(2);
  session->SubmitJob(closed);
  pass(2);
  EXPECT_EQ(kinds(), std::vector{16});
  EXPECT_TRUE(late->error().failed());
  EXPECT_FALSE(closed->error().failed());
  session->Close(false);
  EXPECT_EQ(closed->error().code, 20000) << "refused by the session, not ended on the wire";
}

TEST_F(Session, PausesWhenConnectionsKeepDyingYoung) {
  logIn();
  for (int second = 0; second < 10; ++second, pass(1))
    for (int i = 0; i < 100 && session->IsConnected(); ++i) {
      session->OnLoginOK();
      engine->loseConnection(session->GetClient());
    }
  EXPECT_GE(engine->openings, 5);
  EXPECT_LE(engine->openings, 8);
}

}  // namespace
}  // namespace vyr::test
