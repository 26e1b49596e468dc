// Answers, pushes and connections on their way to the screens, through the real bridge over sessions of a test.
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <thread>

#include "bridge/dispatch_rules.h"
#include "bridge/session_notifier.h"
#include "foundation/config/json/json_parser.h"
#include "platform/base/notifications.h"
#include "support/fakes/fake_core.h"
#include "support/test_folders.h"

using namespace vyr::test;
using vyr::mobile::MessageKind;
namespace type = SessionType;

namespace {

// Handles all posted events.
void settle() {
  // Several rounds, as handling one event may post the next. Timers and sockets are not served, so
  // tests must get by with posted events.
  for (int turn = 0; turn < 5; ++turn) QCoreApplication::sendPostedEvents();
}

// Notes what it is told in one list, so that a comparison covers the order between different kinds
// of news as well.
struct Screen final : Receiver, PushNotifyProtocol, HQCacheNotifyProtocol, UpdateNotifyProtocol {
  QStringList heard;
  std::function<void()> reaction;

  SessionCallParam answer(const QString& name) {
    return SessionCallParam(this, [this, name](const Answer& answer) {
      heard << name + ":" + (answer.failed() ? answer.errInfo : answer.keyData.toString());
      // The reaction is taken out before it runs. One that handles events itself would otherwise
      // be entered again by the next answer that arrives inside it.
      if (reaction) std::exchange(reaction, {})();
    });
  }
  ConnectedCallback connection() {
    return ConnectedCallback(this, [this](const QString& error) {
      heard << (error.isNull() ? "connected" : error);
      if (reaction) std::exchange(reaction, {})();
    });
  }
  void OnPushNotify(const Push& push, const QVariant&) override {
    // Number and view stand together: type 111 for view v7 with the data "view" gives
    // "111v7:view".
    heard << QString::number(push.type) + push.viewId + ":" + push.data.toString();
  }
  void OnHQViewRefresh(const HQCacheReqParam& page, const QVariant&) override {
    heard << "refresh " + QString::number(page.viewID);
  }
  void OnTickUpdate(const QString& code, int setcode, const QVariant&) override {
    heard << "tick " + code + QString::number(setcode);
  }
  void OnUpdateDone(const Answer& answer, const QVariant&) override {
    heard << "updated on " + answer.values["KEY_SESSIONID"].toString();
  }
  QStringList take() { return std::exchange(heard, {}); }
};

// A service of the core that posts notices to the screens.
struct Speaker : CDataServiceBase {
  Speaker(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
      : CDataServiceBase(client, core, "Speaker", 0) {}
  void say(const char* name, const char* content) {
    PostLocalNotify({.content = clibJsonParseText(content), .name = name});
  }
};

// The screen is declared last and so destroyed first, while the bridge still exists.
struct BridgeTest : testing::Test {
  void post(int sessionType, MessageKind kind,
            std::shared_ptr<FakeJob> job = std::make_shared<FakeJob>("CTAJob_Null", 0, 7)) {
    auto& session = fake.session(sessionType);
    session.PostMessage({kind, session.shared_from_this(), job});
  }
  TestFolders folders;
  FakeBridge fake;
  Screen screen;
};

}  // namespace

TEST_F(BridgeTest, AnswersReachWhoAskedInAnyOrder) {
  auto& session = fake.connect(type::tql);
  for (const QString& name : QStringList{"a", "b", "c"})
    EXPECT_TRUE(fake.bridge.CallTQL(name, "{}", type::tql, screen.answer(name)));
  // The requests now wait as c, b, a and are answered from the front: "third" goes to c, the error
  // to b and the empty body to a.
  std::swap(session.submitted[0], session.submitted[2]);
  session.answer("third");
  session.answer("", {4, -5, "\xD5\xCB\xBA\xC5\xB4"});  // 账号 and half a character
  session.answer("");
  // Answering merely posts; no callback runs before the event loop turns.
  EXPECT_EQ(screen.take(), QStringList());
  settle();
  EXPECT_EQ(screen.take(), QStringList({"c:third", "b:账号", "a:"}));
  EXPECT_EQ(fake.sessions.replies().size(), 0u);
}

// A waiting caller hears that the session was closed, a destroyed one hears nothing, and a session that was opened
// under the same number inside the callback gets none of the old answers.
TEST_F(BridgeTest, CallbackMayQuitItsOwnSession) {
  auto& session = fake.connect(type::quotes);
  auto gone = std::make_unique<Screen>();
  fake.bridge.CallRedirectJob(1, 0, 0, "x", type::quotes, screen.answer("first"));
  fake.bridge.CallRedirectJob(2, 0, 0, "x", type::quotes, screen.answer("second"));
  fake.bridge.CallRedirectJob(3, 0, 0, "x", type::quotes, gone->answer("gone"));
  // Runs inside the callback of the first request, when the answer to the second has come but is
  // not yet delivered. Quitting overtakes it: the second caller hears the closing text and not
  // "2".
  screen.reaction = [&] {
    fake.bridge.HQQuit();
    fake.connect(type::quotes, screen.connection());
  };
  session.answer("1");
  session.answer("2");
  // Its request is still open, and the quit must not call into the destroyed object.
  gone.reset();
  settle();
  EXPECT_EQ(screen.take(), QStringList({"first:1", "second:连接已关闭"}));
  post(type::quotes, MessageKind::connected);
  settle();
  EXPECT_EQ(screen.take(), QStringList("connected"));
}

TEST_F(BridgeTest, DialogInsideACallbackHoldsNothingUp) {
  auto& session = fake.connect(type::tql);
  for (const QString& name : QStringList{"a", "b", "c"})
    fake.bridge.CallTQL(name, "{}", type::tql, screen.answer(name));
  // Turns the event loop inside the callback of a, as a modal dialog does. The answers to b and c
  // must come through meanwhile, so they stand before "dialog closed".
  screen.reaction = [&] {
    settle();
    screen.heard << "dialog closed";
  };
  for (const char* body : {"1", "2", "3"}) session.answer(body);
  settle();
  EXPECT_EQ(screen.take(), QStringList({"a:1", "b:2", "c:3", "dialog closed"}));
}

TEST_F(BridgeTest, ConnectionEventsByKindOfSession) {
  const auto refused = std::make_shared<FakeJob>("CTAJob_OpenEx", 0, 3);
  refused->setError({7, 10001, "\xB3\xAC\xCA\xB1"});
  const QStringList told = {"connected", "超时", "连接失败"};
  for (const int session : {type::quotes, type::tql, type::tradingCentre, type::unifiedTrading, type::service,
                            type::secondService, type::futures, type::information, 1000, 2001, 3000, 4000, 5000}) {
    // What is expected is read from the rules themselves, so changing a rule there moves the
    // expectation with it.
    const DispatchRules& rules = dispatchRules(sessionSetup(session)->kind);
    // Cleared so that the check below sees whether the new connection alone logs the session in as
    // a guest.
    fake.connect(session, screen.connection()).loggedIn = false;
    post(session, MessageKind::connectedAgain);
    // A job with an error brings its own text, 超时; the next one, without an error, gets the
    // general 连接失败.
    post(session, MessageKind::connectionLost, refused);
    post(session, MessageKind::connectionLost);
    settle();
    EXPECT_EQ(screen.take(), told) << session;
    EXPECT_EQ(fake.session(session).loggedIn, rules.becomesGuest) << session;
    EXPECT_EQ(fake.core.clients[sessionName(session)]->userId, rules.becomesGuest ? "guest" : "") << session;
    post(session, MessageKind::kickedOut);
    settle();
    EXPECT_EQ(screen.take(), rules.tellsKickOut ? QStringList("E_PKickout") : QStringList()) << session;
  }
}

TEST_F(BridgeTest, FailedLoginIsForgottenBeforeItsAnswer) {
  // The failed login takes the logged-in state from tql, while unifiedTrading keeps what it had
  // before.
  for (const auto& [session, stays] : {std::pair(type::tql, false), {type::unifiedTrading, true}}) {
    auto& open = fake.connect(session);
    fake.bridge.LoginTQL("login", "{}", session, screen.answer("login"));
    open.answer("", {3, 1, ""});
    settle();
    EXPECT_EQ(screen.take(), QStringList("login:未知错误"));
    EXPECT_EQ(open.loggedIn, stays) << session;
  }
}

TEST_F(BridgeTest, PushesComeAsBytesOrText) {
  auto& quotes = fake.connect(type::quotes);
  fake.bridge.SetHQNotify({.notify = &screen});
  fake.bridge.SetTPSerNotify({.notify = &screen});
  Screen stream;
  fake.bridge.SetHQStreamNotify({.notify = &stream});

  // The view's name travels in JobDataString. From the quotes session the first two bytes of such
  // a body are cut off, so "..view" arrives as "view".
  const auto view = std::make_shared<FakeJob>("CTAJob_PushingX7ByRoute", 0, 5);
  view->Set("PushType", {111});
  view->Set("JobDataString", {"v7"});
  view->setBody("..view");
  post(type::quotes, MessageKind::push, view);
  // Type 113 goes to the stream's receiver and not to the other. The push of type 114 has nothing
  // left behind its two bytes and is told to nobody.
  quotes.push(113, "..stream");
  quotes.push(114, "..");
  // Type 5 is text: nothing is cut off, the bytes are converted, and an empty one is told all the
  // same.
  quotes.push(5, "\xB9\xAB\xB8\xE6");
  quotes.push(5, "");
  // The same number from the service session is plain text and goes to that session's receiver
  // uncut.
  fake.connect(type::service).push(113, "text");
  settle();
  EXPECT_EQ(screen.take(), QStringList({"111v7:view", "5:公告", "5:", "113:text"}));
  EXPECT_EQ(stream.take(), QStringList("113:stream"));
}

TEST_F(BridgeTest, ServicesTellThePageThatIsShown) {
  fake.connect(type::quotes);
  Speaker service(fake.core.clients["HQSession"], fake.core);
  // Registered for page 7: the notice for page 8 is dropped, while the one that names no page
  // passes and has view 0.
  fake.bridge.RegHQCacheNotify({{.notify = &screen}, 7});
  fake.bridge.Update({.notify = &screen}, type::quotes);
  int synchronised = 0;
  NotificationCenter::shared().observe(&screen, "MSG_ZXG_SYNC_RESULT", [&] { ++synchronised; });

  service.say("CacheNotify", R"({"OperType":"ViewRefresh","PageID":"7","ViewID":"3"})");
  service.say("CacheNotify", R"({"OperType":"ViewRefresh","PageID":"8","ViewID":"4"})");
  service.say("CacheNotify", R"({"OperType":"ViewRefresh"})");
  service.say("HQDataNotify", R"({"OperType":"TickUpdate","Code":"600000","SetCode":1})");
  service.say("UpgradeService", "{}");
  service.say("SelfStockDS", "{}");
  settle();
  EXPECT_EQ(screen.take(), QStringList({"refresh 3", "refresh 0", "tick 6000001", "updated on 0"}));
  EXPECT_EQ(synchronised, 1);
}

// Pushes come in their order, and the event loop turns between a few of them.
TEST_F(BridgeTest, FloodLetsTheEventLoopTurn) {
  // This clock moves a millisecond whenever it is read, so how much is delivered in a turn depends
  // on the number of readings and not on the speed of the machine.
  std::chrono::steady_clock::time_point now{};
  FakeBridge flooded([&now] { return now += std::chrono::milliseconds(1); });
  auto& session = flooded.connect(type::quotes);
  flooded.bridge.SetHQNotify({.notify = &screen});

  QStringList all, heard;
  for (int i = 0; i < 30; ++i) {
    session.push(i, "");
    all << QString::number(i) + ":";
  }
  for (int turn = 0; turn < 30; ++turn) {
    QCoreApplication::sendPostedEvents();
    EXPECT_LE(screen.heard.size(), 4);
    heard += screen.take();
  }
  EXPECT_EQ(heard, all);
}

TEST_F(BridgeTest, ManyMessagesOfEngineThreadsMakeOneEvent) {
  const auto notifier = std::make_shared<CMsgNotify>(
      Callback<int>(&screen, [this](int session) { screen.heard << QString::number(session); }), 9);
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([&] {
      for (int n = 0; n < 1000; ++n) notifier->Notify();
    });
  // The main thread handles no events until the threads are done, so 4000 calls end in a single
  // undelivered event.
  for (std::thread& thread : threads) thread.join();
  settle();
  EXPECT_EQ(screen.take(), QStringList("9"));
  // Makes the notifier ready for the next event, which the following call posts.
  notifier->drainBegins();
  notifier->Notify();
  settle();
  EXPECT_EQ(screen.take(), QStringList("9"));
}

TEST_F(BridgeTest, EndsInOrder) {
  fake.connect(type::information, screen.connection());
  fake.connect(2000, screen.connection());
  fake.connect(type::quotes, screen.connection());
  post(type::quotes, MessageKind::connected);
  fake.core.journal.clear();
  fake.bridge.shutdown();
  settle();
  // The order isn't that of opening, which was information, 2000, quotes.
  EXPECT_EQ(fake.core.journal,
            (std::vector<std::string>{"quit HQSession", "quit ZXSession", "quit TCMultiJYSession0", "ended"}));
  // The connected message was posted before the end but not yet delivered; after it neither that
  // nor a closing text reaches the screen.
  EXPECT_EQ(screen.take(), QStringList());
}
