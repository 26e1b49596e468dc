#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "foundation/threads/thread_register.h"

TEST(Events, CountTheirSignals) {
  CSingleEvent event;
  event.SetEvent();
  event.SetEvent(false, -5);  // one signal all the same
  EXPECT_TRUE(event.Wait(0));
  EXPECT_TRUE(event.Wait(0));
  EXPECT_FALSE(event.Wait(0));

  CMultiEvent events(100);
  EXPECT_TRUE(events.SetEvent(62));
  EXPECT_FALSE(events.SetEvent(63));
  EXPECT_EQ(events.WaitAny(0), 62);
  for (const int index : {2, 5, 2, 5}) events.SetEvent(index);
  const int wanted[] = {5, 99, 2};
  EXPECT_EQ(events.WaitAny(0), 2);
  EXPECT_EQ(events.WaitForEvents(wanted, 0), 5);
  EXPECT_EQ(events.WaitForEvents(wanted, 0), 5);
  EXPECT_EQ(events.WaitForEvents(wanted, 0), 2);
  EXPECT_EQ(events.WaitForEvents(wanted, 0), -1);
  EXPECT_EQ(CMultiEvent(0).WaitAny(-1), -1);
}

TEST(Events, EverySignalOfASetReachesItsOwnWaiter) {
  CMultiEvent events(2);
  std::atomic<int> got = 0;
  std::thread first([&] { got += events.WaitForEvents(std::array{0}, -1) == 0; });
  std::thread second([&] { got += events.WaitForEvents(std::array{1}, -1) == 1; });
  events.SetEvent(1);
  events.SetEvent(0);
  first.join();
  second.join();
  EXPECT_EQ(got, 2);
}

TEST(Threads, StartAndStopAThousandTimes) {
  CSysRSManager manager;
  std::atomic<int> rounds = 0;
  CLiteThread worker(ThreadKind::io, "worker");
  for (int i = 0; i < 1000; ++i) {
    ASSERT_TRUE(worker.Start(manager, [&](CThdCtx& context) {
      manager.BeginActivity(context, 1, "work");
      ++rounds;
      manager.EndActivity(context);
      while (context.sleep(-1)) {
      }
    }));
    EXPECT_FALSE(worker.Start(manager, [](CThdCtx&) {})) << "runs already";
    if (i % 3 == 0) ASSERT_TRUE(manager.StartDaemon());
    worker.Wake();
    EXPECT_TRUE(worker.Stop(manager, i % 2 ? 60 : 0));
    manager.StopDaemon();
  }
  EXPECT_EQ(rounds, 1000);
  EXPECT_TRUE(worker.Stop(manager)) << "not running";
  EXPECT_TRUE(manager.GetThreads().empty());
}

TEST(Threads, ALateThreadEndsWithTheManagerAndUsesOnlyWhatLives) {
  CSingleEvent answer;
  std::atomic<bool> ended = false;
  {
    CSysRSManager manager;
    {
      CLiteThread late(ThreadKind::service, "late");
      ASSERT_TRUE(late.Start(manager, [&](CThdCtx& context) {
        answer.Wait(-1);
        ended = !context.sleep(-1);
      }));
      EXPECT_FALSE(late.Stop(manager, 1));
    }
    EXPECT_TRUE(manager.GetThreads().empty());
    answer.SetEvent();
  }
  EXPECT_TRUE(ended);
}

TEST(Threads, APausedThreadWaitsAndStillStops) {
  CSysRSManager manager;
  CSingleEvent begun;
  CLiteThread worker(ThreadKind::io, "worker");
  std::atomic<std::thread::id> id;
  ASSERT_TRUE(worker.Start(manager, [&](CThdCtx& context) {
    id = std::this_thread::get_id();
    begun.SetEvent();
    while (context.sleep(-1)) manager.BeginActivity(context, 7, "after the pause"), manager.EndActivity(context);
  }));
  ASSERT_TRUE(begun.Wait(-1));
  const auto info = manager.GetThreads().at(0);
  manager.PauseThread(id);
  EXPECT_TRUE(info->paused);
  worker.Wake();
  EXPECT_EQ(info->activity().code, 0);
  EXPECT_TRUE(worker.Stop(manager));
}

TEST(Threads, IndicatorsCountBusyThreads) {
  CSysRSManager manager("/");
  EXPECT_EQ(manager.GetIndicators().size(), 17u);
  auto* const all = dynamic_cast<INDIC_LV*>(manager.GetIndicator("core:threads"));
  auto* const io = dynamic_cast<INDIC_LV*>(manager.GetIndicator("CORE:RThreads"));
  ASSERT_TRUE(all && io);

  THDINFO parent, first, second;
  first.kind = second.kind = ThreadKind::io;
  first.parent = std::shared_ptr<THDINFO>(&parent, [](THDINFO*) {});
  CThdCtx one{manager, first}, two{manager, second};
  manager.BeginActivity(one, 1, "");
  manager.BeginActivity(two, 2, "");
  EXPECT_EQ(all->current, 2u);
  EXPECT_EQ(io->current, 2u);
  EXPECT_EQ(parent.busyChildren, 1u);
  manager.EndActivity(one);
  manager.EndActivity(two);
  EXPECT_EQ(parent.busyChildren, 0u);
  manager.OnDaemonTick(1000);
  EXPECT_EQ(io->delta, 2u);
  manager.OnDaemonTick(2000);
  EXPECT_EQ(io->delta, 0u);
  EXPECT_EQ(io->mostDelta, 2u);
  EXPECT_EQ(io->peak, 2u);
  EXPECT_EQ(io->current, 0u);
  EXPECT_GT(manager.GetSystemSample().physicalKB, 0u);
  EXPECT_GT(manager.GetSystemSample().diskTotalMB, 0u);

  INDIC_PROGRESS progress("jobs");
  manager.RegisterIndicator(progress);
  manager.RegisterIndicator(progress);
  EXPECT_EQ(manager.GetIndicators().size(), 18u);
  progress.input = 5;
  manager.OnDaemonTick(3000);
  EXPECT_TRUE(progress.stalled);
  EXPECT_EQ(progress.changeTime, 3000);
  progress.output = 1;
  manager.OnDaemonTick(4000);
  EXPECT_FALSE(progress.stalled);
  manager.UnregisterIndicator(progress);
}

TEST(Threads, HooksSeeEveryThread) {
  CSysRSManager manager;
  std::atomic<int> started = 0, ended = 0;
  EXPECT_TRUE(manager.RegisterThreadHook(
      "Hook", [&] { ++started; }, [&] { ++ended; }));
  EXPECT_FALSE(manager.RegisterThreadHook("hOOK", {}, {}));
  CLiteThread worker(ThreadKind::timer, "worker");
  worker.Start(manager, [](CThdCtx&) {});
  worker.Stop(manager);
  EXPECT_TRUE(manager.UnregisterThreadHook("HOOK"));
  worker.Start(manager, [](CThdCtx&) {});
  worker.Stop(manager);
  EXPECT_EQ(started, 1);
  EXPECT_EQ(ended, 1);
}
