// Callbacks, delegates, notices and timers: who is told, and what happens when it is gone.
#include <gtest/gtest.h>

#include <QTest>
#include <thread>

#include "platform/base/notifications.h"
#include "platform/base/timers.h"

struct Answer {
  int errType = 0;
};

namespace {

// Notes in `heard` what each handler was told, in the order of the calls, so that a test can
// compare the whole course at once.
struct Panel : Receiver {
  virtual ~Panel() = default;
  void onNothing() { heard << "nothing"; }
  void onText(const QString& text) { heard << text; }
  void onAnswer(const Answer& answer, const QVariant& param) {
    heard << QString::number(answer.errType) + param.toString();
  }
  void onNotice(const Notice& notice) { heard << notice.name + notice.userInfo.value("CODE").toString(); }
  QStringList heard;
};

struct Delegate {
  virtual void onClick() {}
  virtual QString title() const { return "none"; }

 protected:
  // Protected and not virtual, so a host cannot be deleted from outside through this interface,
  // only by its own type.
  ~Delegate() = default;
};
struct Host : QObject, Delegate {
  void onClick() override { ++clicks; }
  QString title() const override { return "host"; }
  int clicks = 0;
};

}  // namespace

TEST(Callback, TakesTheLeadingArgumentsThatItsOperationWants) {
  Panel panel;
  Callback<QString, int>(&panel, &Panel::onText)("a", 1);
  Callback<QString, int>(&panel, &Panel::onNothing)("a", 1);
  // Arguments of the call come before the bound ones: `number` is 2 and `bound` is "b".
  Callback<int>(
      &panel, [&](int number, const QString& bound) { panel.heard << bound + QString::number(number); },
      QString("b"))(2);
  SessionCallParam(&panel, &Panel::onAnswer, QVariant("day"))(Answer{7});
  Callback<>()();
  EXPECT_EQ(panel.heard, QStringList({"a", "nothing", "b2", "7day"}));
}

TEST(Callback, IsDroppedWithItsReceiverUnlessItOwnsIt) {
  auto panel = std::make_shared<Panel>();
  auto object = std::make_unique<QObject>();
  int calls = 0;
  const Callback<> weak(panel.get(), &Panel::onNothing), ofObject(object.get(), [&] { ++calls; });
  Callback<> strong(panel, &Panel::onNothing);
  const std::weak_ptr<Panel> watched = panel;
  // From here the panel lives by `strong` alone, which is why the two calls below both reach it.
  panel.reset();
  weak();
  strong();
  ASSERT_FALSE(watched.expired());
  EXPECT_EQ(watched.lock()->heard.size(), 2);
  strong = {};
  EXPECT_TRUE(watched.expired());
  EXPECT_FALSE(weak);
  ofObject();
  object.reset();
  ofObject();
  EXPECT_EQ(calls, 1);
}

TEST(Callback, SurvivesThatItsReceiverDropsItWhileItIsTold) {
  struct Owner : Receiver {
    Action action;
    // Long enough to lie outside the string object, so a bound copy that died with the owner would
    // be read from freed memory.
    std::string text = "a text that is too long to stand in the object itself";
  };
  auto owner = std::make_unique<Owner>();
  std::string kept;
  owner->action = Action(
      owner.get(),
      [&](Element*, const std::string& bound) {
        // Deletes the action that is just running, together with the owner's text; `bound` must
        // still hold its 53 characters on the next line.
        owner.reset();
        kept = bound;
      },
      owner->text);
  owner->action(nullptr);
  EXPECT_EQ(kept.size(), 53u);
}

TEST(Weak, SendsToLivingDelegatesOnly) {
  auto host = std::make_unique<Host>();
  Delegate* asInterface = host.get();
  // The second one is made from the bare interface, which is no QObject, and still has to notice
  // the host's death.
  const Weak<Delegate> delegate(host.get()), other(asInterface);
  send(delegate, &Delegate::onClick);
  send(other, &Delegate::onClick);
  EXPECT_EQ(host->clicks, 2);
  EXPECT_EQ(send(delegate, &Delegate::title), "host");
  host.reset();
  EXPECT_FALSE(delegate);
  send(other, &Delegate::onClick);
  // With nobody left to ask, the result is an empty value and not the "none" of the interface.
  EXPECT_EQ(send(delegate, &Delegate::title), QString());
}

TEST(Notifications, ReachObserversInOrderAndOnlyWhileTheyLive) {
  NotificationCenter center;
  Panel first, last;
  auto dying = std::make_unique<Panel>();
  struct Killer : Receiver {
    std::unique_ptr<Panel>* victim;
    void kill() { victim->reset(); }
  } killer;
  killer.victim = &dying;
  center.observe(&first, "MSG", &Panel::onNotice);
  center.observe(&killer, "MSG", &Killer::kill);
  center.observe(dying.get(), "MSG", &Panel::onNotice);
  center.observe(&last, "MSG", &Panel::onNothing);
  // Runs through the observers as they registered: `dying` is deleted by the killer just before
  // its turn and skipped, and the round goes on to `last`.
  center.post("MSG", &first, {{"CODE", "600000"}});
  EXPECT_FALSE(dying);
  EXPECT_EQ(first.heard, QStringList("MSG600000"));
  EXPECT_EQ(last.heard, QStringList("nothing"));
  center.forget(&last, "MSG");
  center.post("MSG");
  EXPECT_EQ(last.heard.size(), 1);
}

TEST(Notifications, TellWhoPostedAndWhat) {
  NotificationCenter center;
  Host host;
  QObject other;
  int own = 0;
  QString text;
  center.observe(&other, "MSG", [&](const Notice& notice) {
    // Asked with the interface pointer, whose address is not that of the QObject part, isFrom must
    // still recognise the host.
    own += notice.isFrom(static_cast<Delegate*>(&host)) && !notice.isFrom(&other);
    text += notice.object.toString();
  });
  center.post("MSG", &host);
  center.post("MSG", nullptr, {{"A", 1}});
  center.post("MSG", "http://localhost", {{"MSGTYPE", "HTTPREQUEST"}});
  EXPECT_EQ(own, 1);
  EXPECT_EQ(text, "http://localhost");
}

TEST(Timers, RunUntilTheyAreResetFromWithinToo) {
  struct Clock : Receiver {
    Timer timer;
    int ticks = 0;
    void tick() {
      // The timer is reset inside its own call; `ticks` is checked once more at the end to see
      // that it stayed silent.
      if (++ticks == 3) timer.reset();
    }
  } clock;
  clock.timer = every(0.001, &clock, &Clock::tick);
  EXPECT_TRUE(QTest::qWaitFor([&] { return !clock.timer; }));
  bool later = false;
  after(0.005, &clock, [&] { later = true; });
  EXPECT_FALSE(later);
  EXPECT_TRUE(QTest::qWaitFor([&] { return later; }));
  EXPECT_EQ(clock.ticks, 3);
}

TEST(MainThread, TakesResultsOfWorkersAndTheLastHoldOnTheReceiver) {
  struct Page : Panel {
    ~Page() override { EXPECT_EQ(QThread::currentThread(), qApp->thread()); }
  };
  auto page = std::make_shared<Page>();
  const std::weak_ptr<Page> watched = page;
  QStringList heard;
  // Takes over the only shared hold, so from here the page lives just as long as this callback and
  // its copies.
  Callback<QString> reply(std::move(page), [&](const QString& text) { heard << text; });
  std::thread worker([reply = std::move(reply)]() mutable {
    onMainThread(reply, QString("result"));
    // Carries the last hold to the main thread; dropped in the worker, it would run ~Page there
    // and fail the check.
    onMainThread([reply = std::move(reply)] {});
    reply = {};
  });
  worker.join();
  // The worker has ended, yet its result waits until the main thread handles events.
  EXPECT_TRUE(heard.isEmpty());
  EXPECT_TRUE(QTest::qWaitFor([&] { return watched.expired(); }));
  EXPECT_EQ(heard, QStringList("result"));
}
