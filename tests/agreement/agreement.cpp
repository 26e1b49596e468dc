// A user who goes back and forth. After each of his steps (steps.h) all that is in sight must speak of the same
// security, with the same figures and for the same account (claims.h). See `run`.
#include <gtest/gtest.h>

#include "agreement/claims.h"
#include "agreement/steps.h"
#include "support/live_ticket.h"
#include "support/watchdog.h"
#include "ui/shell/groups/stock_groups.h"

namespace {

QString argument(int index) { return QCoreApplication::arguments().value(index); }

// Whoever contradicts the first one that speaks of the same thing.
QStringList contradictions(const std::vector<Claim>& claims) {
  std::map<QString, const Claim*> first;
  QStringList told;
  for (const Claim& claim : claims)
    if (const Claim& other = *first.try_emplace(claim.about, &claim).first->second; other.text != claim.text)
      told
          << QString("%1: %2 in the %3, %4 in the %5").arg(claim.about, other.text, other.part, claim.text, claim.part);
  return told;
}

struct Agreement : testing::Test, ProgramFixture {
  Agreement() : ProgramFixture({.at = 10 * 3600 + 1800}) {
    QApplication::setQuitOnLastWindowClosed(false);
    std::filesystem::current_path(folders.root());  // where exports go
  }

  [[nodiscard]] bool begin() {
    if (!launch() || !logInAtBroker(*this, "20001", "信用资金账号")) return false;
    if (!logInAtBroker(*this, "40001") || !logInAtBroker(*this, "10001")) return false;
    for (const auto& [number, code] : {std::pair(1, "600000"), {0, "000001"}, {1, "510050"}, {1, "999999"}})
      VyrZXGManager::AddZXG(QLatin1String(code), number, {}, kDefaultGroup);
    showAndSettle(window());
    window().activateWindow();
    return true;
  }

  // Those that are left once nothing moves any more, or when every answer must have come.
  QStringList lastingContradictions(const QString& wanted) {
    constexpr int pause = 50, patience = 7000;
    std::vector<Claim> claims;
    QStringList told;
    for (int time = 0, calm = 0; time < patience && calm < 3; time += pause) {
      QTest::qWait(pause);
      const std::vector<Claim> before = std::exchange(claims, claimsIn(mainWindow()));
      if (!wanted.isEmpty()) claims.insert(claims.begin(), {"last step", "the page's code", wanted});
      told = contradictions(claims);
      calm = told.isEmpty() && claims == before ? calm + 1 : 0;
    }
    agreed += claims.size();
    return told;
  }

  std::size_t agreed = 0;  // so many claims
};

}  // namespace

TEST_F(Agreement, LastsWhateverTheUserTurnsTo) {
  const QStringList plan = argument(1).contains(u' ') ? argument(1).split(u';') : QStringList();
  const int count = plan.isEmpty() ? argument(2).toInt() : int(plan.size());
  ASSERT_GT(count, 0) << "usage: agreement SEED STEPS, or agreement 'STEP;STEP'";
  ASSERT_TRUE(begin());
  Steps steps(*this, argument(1).toULongLong());
  Watchdog watchdog;
  for (int number = 0; number < count; ++number) {
    watchdog.feed();
    steps.play(plan.isEmpty() ? steps.choose() : plan[number]);
    const QStringList told = lastingContradictions(steps.wanted());
    const QString last = steps.played().mid(std::max(0, number - 19)).join(u';');
    ASSERT_EQ(told.join(u'\n'), "") << "seed " << argument(1).toULongLong() << ", step " << number + 1
                                    << ": the last of\n"
                                    << last.toStdString();
  }
  std::printf("%d steps, %zu claims\n", count, agreed);
  EXPECT_GT(agreed, 10 * std::size_t(count)) << "such a run proves nothing";
}
