// The program, logged in, against servers that spoil one kind of answer after the other in every way. See `run`.
//
// A scene is something that the user does. It is played soundly first, and the market's log then tells which kinds of
// requests it makes. For each of them and each fault it is played again. Afterwards the program has to come to rest,
// must have sent nothing twice, and has to show what it showed the first time. The market's clock stands, so that is
// the same picture, pixel for pixel. Until then figures may be missing, but none may be wrong (figure_watch.h).
#pragma once

#include <QImage>
#include <QTimer>
#include <functional>
#include <optional>
#include <set>

#include "bad_servers/figure_watch.h"
#include "support/confirmations.h"
#include "support/order_fixture.h"
#include "support/watchdog.h"

struct Scene {
  using Step = std::function<void()>;
  static void nothing() {}

  std::string name{};
  Step prepare = nothing;  // takes the scene's data off the screen, while the servers are sound
  Step act = nothing;      // has to bear that answers don't come
  Step askAgain{};         // what the user does for a sound answer; none: the screen has to ask by itself

  std::function<bool()> isSound{};  // in place of the picture
  // The function by which the scene changes something at the broker. Then what the user is told counts in place of the
  // picture, and the whole scene is played for a sound answer.
  int deed = 0;
  std::vector<std::string> kinds{};  // in place of those of the log
  int from = 1;                      // which request of a kind is the first to be spoilt
  bool mayFail = false;              // its deed changes nothing at the broker
  bool passesFigures = false;        // on its way it shows sound ones that aren't there at the end

  bool changesFigures() const { return deed || isSound; }
};

class Trial : public testing::Test, public OrderFixture {
 protected:
  static constexpr int kTimeOut = 3000;  // milliseconds, of the program's requests; a busy machine needs them

  explicit Trial(market::Role role, const market::Options& options = {});
  ~Trial() override;

  // Starts the program; this account is logged in before every scene.
  [[nodiscard]] bool begin(const QString& account, const QString& way = "普通资金账号", int heartbeatSeconds = 20);
  // With the kinds of its role that no earlier scene of this test has had.
  void play(const Scene& scene);
  void leaveOut(const std::string& kind) { m_tried.insert(kind); }

  // Until nothing is under way and no screen is busy.
  bool rest();
  bool within(int seconds, const std::function<bool()>& condition);
  void typeLogin();
  bool isLoggedIn();
  bool comesBack();  // the accounts that are listed have logged in again
  // Every button on screen that has this title; false when there is none.
  static bool click(const QString& title);

 private:
  struct Look {
    QList<QImage> pictures{};
    QString told{};
    bool operator==(const Look&) const = default;
  };

  struct Spoilt {
    std::string kind{}, fault{};
  };

  // How it is when all answers are sound.
  struct Sound {
    Look look{};
    int deeds = 0;
    std::vector<std::string> kinds{};
  };

  std::optional<Sound> playSoundly(const Scene& scene);
  void tryFault(const Scene& scene, const Spoilt& spoilt, const Sound& sound);
  bool actSpoilt(const Scene& scene, const Spoilt& spoilt);
  void checkOutcome(const QString& told);
  bool recovers(const Scene& scene, const Look& sound);
  void keepPictures(const Scene& scene, const Spoilt& spoilt, const Look& sound);
  void prepare(const Scene& scene);
  void answerAlerts();
  bool isBusy();
  Look look(const Scene& scene);
  void checkFigures(const Scene& scene);
  QString lastTold() const { return m_told.value(m_told.size() - 1); }
  std::size_t mark();
  int countSince(std::size_t mark, int function);

  const market::Role m_role;
  Watchdog m_watchdog;
  Confirmations m_confirmations{market};
  FigureWatch m_figures;
  QTimer m_user;
  QString m_account, m_way;
  QStringList m_told;  // the texts of the alerts
  std::set<std::string> m_tried, m_asked;
  std::size_t m_lastSeen = 0;
  bool m_wasOutOfStep = false;
};
