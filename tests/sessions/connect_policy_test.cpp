/*
 * Checks how a link chooses its next host, when it gives up, and how hosts that worked are
 * remembered. Each policy test passes settings, a situation and a progress to nextAttempt and
 * noteFailure in turn. The progress is the one thing carried from call to call, so the order of
 * the calls decides the outcome. Time, network and remembered hosts come in through the situation,
 * so no real clock or connection takes part. The last test writes hosts through one BestHosts and
 * reads them with another over the same configuration.
 */
#include "sessions/link/connect_policy.h"

namespace vyr::mobile {
namespace {

// Stands for a memory without any host, whatever kind is asked for.
BestHost noHost(bool) { return {}; }

TEST(ConnectPolicy, TriesTwiceThenGivesUpAndBeginsAnew) {
  const ConnectSettings settings;
  const ConnectSituation situation{.bestHost = noHost};
  ConnectProgress progress;
  // The second round passes only because giving up resets the progress: the attempt after it
  // counts as the first again.
  for (int round = 0; round < 2; ++round) {
    EXPECT_FALSE(nextAttempt(settings, progress, situation).giveUp);
    EXPECT_FALSE(noteFailure(settings, progress, situation));
    EXPECT_FALSE(nextAttempt(settings, progress, situation).giveUp);
    EXPECT_TRUE(noteFailure(settings, progress, situation));  // the owner hears it
    EXPECT_TRUE(nextAttempt(settings, progress, situation).giveUp);
  }
}

TEST(ConnectPolicy, GoesBackToItsHostFirst) {
  const ConnectSettings settings;
  const ConnectSituation situation{.hasLoggedIn = true, .bestHost = noHost};
  ConnectProgress progress;
  // Host 7 is tried first and without balancing. One failure is enough to drop it: the next
  // attempt has host 0, which means any host, and asks for balancing.
  noteSuccess(progress, 7);
  const ConnectAttempt back = nextAttempt(settings, progress, situation);
  EXPECT_EQ(back.hostId, 7);
  EXPECT_FALSE(back.balance);
  noteFailure(settings, progress, situation);
  const ConnectAttempt any = nextAttempt(settings, progress, situation);
  EXPECT_EQ(any.hostId, 0);
  EXPECT_TRUE(any.balance);
}

TEST(ConnectPolicy, AShortLinkTriesOnce) {
  const ConnectSettings settings{.isShortLink = true};
  ConnectProgress progress;
  const ConnectAttempt first = nextAttempt(settings, progress, {});
  EXPECT_EQ(first.balanceSeconds, 4);
  EXPECT_EQ(first.timeOut, 4000);
  EXPECT_TRUE(noteFailure(settings, progress, {}));
  EXPECT_TRUE(nextAttempt(settings, progress, {}).giveUp);

  // Once logged in, a short link doesn't connect again by itself: even with fresh progress the
  // first attempt gives up and has the owner told.
  ConnectProgress lost;
  const ConnectAttempt after = nextAttempt(settings, lost, {.hasLoggedIn = true});
  EXPECT_TRUE(after.giveUp && after.tellOwner);
}

TEST(ConnectPolicy, AFixedHostIsLeftOnlyWhenTheUserAllowsIt) {
  for (const bool keeps : {false, true}) {
    const ConnectSettings settings{.fixedHost = true, .keepsFixedHost = keeps};
    ConnectProgress progress{.hostId = 3, .balance = false};
    EXPECT_EQ(nextAttempt(settings, progress, {}).hostId, 3);
    // With keepsFixedHost the first failure is reported and host 3 stays. Without it the failure
    // is not reported yet, and the host is cleared to 0 so that another can be taken.
    EXPECT_EQ(noteFailure(settings, progress, {}), keeps);
    EXPECT_EQ(progress.hostId, keeps ? 3 : 0);
  }
}

TEST(ConnectPolicy, UsesRememberedHostsWithBackgroundBalance) {
  struct Case {
    BestHost best;
    bool hasNetwork, lastSucceeded;
    std::int32_t attempts;
    std::int32_t host;
    bool balance, startBackground;
  };
  // A fresh host is used as it is. An old one, or one from another network, is used too, but a
  // balance in the background is started beside it, provided there is a network.
  const Case cases[] = {
      {{BestHost::fresh, 5}, true, true, 0, 5, false, false},
      {{BestHost::old, 5}, true, true, 0, 5, false, true},
      {{BestHost::otherNetwork, 5}, true, true, 0, 5, false, true},
      {{BestHost::otherNetwork, 5}, false, true, 0, 5, false, false},
      {{BestHost::none, 0}, true, true, 0, 0, true, false},
      {{BestHost::old, 5}, true, true, 1, 0, true, false},  // the second attempt takes any host
      {{BestHost::fresh, 5}, false, true, 1, 5, false, false},
  };
  const ConnectSettings settings{.backgroundBalance = true};
  for (const Case& c : cases) {
    ConnectProgress progress{.attempts = c.attempts, .lastSucceeded = c.lastSucceeded};
    const auto best = [&](bool) { return c.best; };
    const ConnectAttempt attempt =
        nextAttempt(settings, progress, {.hasNetwork = c.hasNetwork, .hasLoggedIn = true, .bestHost = best});
    EXPECT_EQ(attempt.hostId, c.host);
    EXPECT_EQ(attempt.balance, c.balance);
    EXPECT_EQ(attempt.startBackground, c.startBackground);
  }
}

TEST(ConnectPolicy, ARoundWithoutAConnectionEndsAfterHalfAMinute) {
  const ConnectSettings settings{.backgroundBalance = true};
  ConnectProgress progress;
  std::int64_t now = 100;
  // The attempts begin at 100, and a failure at 130 is still within the 30 allowed. The loop
  // leaves `now` at 131, where the next failure ends the round.
  for (; now <= 130; ++now) {
    EXPECT_FALSE(nextAttempt(settings, progress, {.now = now, .bestHost = noHost}).giveUp) << now;
    EXPECT_FALSE(noteFailure(settings, progress, {.now = now})) << now;
  }
  EXPECT_TRUE(noteFailure(settings, progress, {.now = now}));
  const ConnectAttempt last = nextAttempt(settings, progress, {.now = now, .bestHost = noHost});
  EXPECT_TRUE(last.giveUp && last.startBackground);
  // Giving up has cleared the start time as well, or this attempt at the same moment would give up
  // again.
  EXPECT_FALSE(nextAttempt(settings, progress, {.now = now, .bestHost = noHost}).giveUp);
}

TEST(BestHosts, PreferThisNetworkAndOutliveTheProgram) {
  const auto file = openLocalCfg(CfgKind::jsonInMemory, "datacache.json");
  const Network home{1, "home"}, office{1, "office"}, mobile{3, "ChinaMobile"};
  BestHosts hosts;
  hosts.load(file);
  EXPECT_EQ(hosts.find(100, home, true, 1000).source, BestHost::none);
  hosts.remember(100, office, 2, 1000);
  hosts.remember(100, mobile, 3, 1100);
  hosts.remember(101, home, 9, 5000);
  // Nothing is known for home yet, so the host of office, which has the same kind 1, is taken,
  // although the one for mobile is newer.
  EXPECT_EQ(hosts.find(100, home, false, 1200).hostId, 2);  // the same kind of network
  // No entry has kind 4, so the latest entry for 100 is taken: 1100 beats 1000. The later one for
  // 101 doesn't count.
  EXPECT_EQ(hosts.find(100, {4, "x"}, false, 1200).hostId, 3);
  hosts.remember(100, home, 1, 1000);
  hosts.remember(100, home, 4, 2000);

  BestHosts later;
  later.load(file);
  struct Case {
    bool alternative;
    std::int64_t now;
    BestHost::Source source;
    std::int32_t host;
  };
  // Host 4 was remembered at 2000, so it is fresh then and old at 3800. Asking for an alternative
  // to a fresh host gives the latest other one, 3, but once 4 is old it is offered itself.
  for (const Case& c : {Case{false, 2000, BestHost::fresh, 4}, Case{false, 3800, BestHost::old, 4},
                        Case{true, 2000, BestHost::alternative, 3}, Case{true, 3800, BestHost::alternative, 4}}) {
    const BestHost best = later.find(100, home, c.alternative, c.now);
    EXPECT_EQ(best.source, c.source);
    EXPECT_EQ(best.hostId, c.host);
  }
  // Four and not five, because the second entry for 100 at home replaced the first.
  EXPECT_EQ(file->GetItemCount("/", "BestHost"), 4);
}

}  // namespace
}  // namespace vyr::mobile
