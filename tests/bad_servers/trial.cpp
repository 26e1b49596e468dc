/*
 * Plays a scene once with sound answers and then once for each fault in each kind of answer, and
 * expects the program to come back to the sound look. play() takes kinds and look from
 * playSoundly() and hands them to tryFault(), which lets actSpoilt() set the fault and act, checks
 * what the user was told and saw, and has recovers() ask again. All waiting goes through the event
 * loop, where a timer answers the alerts and takes snapshots meanwhile. begin() has to succeed
 * first, because it launches the application that the other methods use.
 */
#include "bad_servers/trial.h"

#include <QElapsedTimer>
#include <QStyleHints>

#include "bridge/session_manager.h"
#include "sessions/session.h"
#include "support/request_kinds.h"
#include "ui/trading/account/password_view.h"
#include "ui/trading/bank/transfer_view.h"

namespace {

constexpr int kPatienceSeconds = 40;  // a lost connection may be tried again only after 30

std::vector<std::string> faultsFor(const std::string& kind, int timeOut) {
  // FAULT in the environment leaves this one alone, and then play() adds no other either.
  if (const char* only = std::getenv("FAULT")) return {only};
  // The last delay passes the program's own time-out by 1200 ms, so that the answer comes when it
  // is no longer awaited.
  std::vector<std::string> faults{// the connection breaks
                                  "cut 0", "cut 7", "cut 50%", "cut -1", "reset 50%",
                                  // sound packets with less or more in them
                                  "shorten body 0", "shorten body 3", "shorten body 25%", "shorten body 60%",
                                  "shorten body -1", "lengthen body 1", "lengthen body 100%",
                                  // doubled and late
                                  "twice", "late", "delay 300", "delay " + std::to_string(timeOut + 1200)};
  // Only trading functions get the record and row faults; a kind without a function, such as
  // role=trading command=3001, keeps to the general ones.
  if (kind.find("role=trading") != kind.npos && kind.find("function=") != kind.npos)
    faults.insert(faults.end(), {"shorten record 0", "shorten record 2", "shorten record 60%", "shorten record -4",
                                 "shorten rows 50%", "shorten rows+ 50%", "lengthen record 100%"});
  return faults;
}

bool isHeartbeat(const market::Seen& request) { return request.command == 9905 || request.command == 3001; }

template <class Form>
bool anyWaits() {
  return !std::ranges::all_of(visibleParts<Form>(), &Form::IsCanQueryOther);
}

void say(const std::string& line) {
  std::puts(line.c_str());
  std::fflush(stdout);
}

}  // namespace

Trial::Trial(market::Role role, const market::Options& options) : OrderFixture(options), m_role(role) {
  // Has to precede the launch, so that what the program keeps in the home directory stays in the
  // test's folder.
  qputenv("HOME", folders.root().c_str());
  QApplication::setQuitOnLastWindowClosed(false);
  // A blinking cursor would make two pictures of the same screen differ.
  QGuiApplication::styleHints()->setCursorFlashTime(0);
  QObject::connect(&m_user, &QTimer::timeout, [this] { answerAlerts(); });
  // Message boxes run a loop of their own, in which this timer goes on, so that a scene caught in
  // one gets out again.
  m_user.start(10);
}

Trial::~Trial() {
  m_confirmations.audit();
  mark();
  for (const std::string& kind : m_asked) say("asked " + kind);
  application.reset();
}

bool Trial::begin(const QString& account, const QString& way, int heartbeatSeconds) {
  const QString timeOut = QString::number(kTimeOut);
  folders.write("config/ulmex.xml", QString::fromStdString(market.serverList())
                                        .replace("JobTimeout=\"15000\"", "JobTimeout=\"" + timeOut + '"')
                                        .replace("TimeSpan=\"20\"", QString("TimeSpan=\"%1\"").arg(heartbeatSeconds))
                                        .toStdString());
  m_account = account, m_way = way;
  // The settings exist only after a first launch. They are read from it, changed, and put among
  // the updates, for the second launch to take them over.
  if (!launch()) return false;  // which unpacks the shipped tree
  application.reset();
  const QString settings = QString::fromStdString(folders.read(folders.root() + "/data/home/syscfg.json"));
  folders.write("data/updates/syscfg.json",
                QString(settings).replace("\"HQJobTimeOut\": 8000", "\"HQJobTimeOut\": " + timeOut).toStdString());
  if (!launch()) return false;
  application->tradeLogin().leave();
  window().resize(1366, 768);
  showAndSettle(window());
  prepare({});
  return isLoggedIn();
}

// --- the user ---

// Agrees to everything.
void Trial::answerAlerts() {
  m_watchdog.feed();
  m_figures.lookSometimes();
  auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
  if (!box) return;
  m_told << (box->text() + '|' + box->informativeText()).simplified();
  box->defaultButton()->click();
}

bool Trial::click(const QString& title) {
  // Guarded pointers, since a click may delete the other buttons found. Spaces in a button's title
  // don't count: "刷 新" is found as 刷新.
  std::vector<QPointer<QAbstractButton>> buttons;
  for (QAbstractButton* button : visibleParts<QAbstractButton>())
    if (button->text().remove(' ') == title) buttons.emplace_back(button);
  for (QAbstractButton* button : buttons)
    if (button) button->click();
  return !buttons.empty();
}

bool Trial::isLoggedIn() {
  const auto sessions = VyrJyCoreV2::sharedInstance().GetAllClientInfo();
  // all_of is true for an empty list, so the check for sessions comes first.
  return !sessions.isEmpty() && std::ranges::all_of(sessions, [this](const ClientInfoPtr& each) {
    const auto line = application->sessions().session(each->sessionid);
    return each->m_bconlogflag && line && line->IsConnected();
  });
}

// The screens hear of a new connection a turn after the core.
bool Trial::comesBack() {
  int turns = 0;
  return within(kPatienceSeconds, [&] { return (turns = isLoggedIn() ? turns + 1 : 0) == 3; });
}

void Trial::typeLogin() {
  application->PopTradeLoginWindow2();
  LoginTyping{application->tradeLogin()}.logIn(m_account, "123456", m_way);
  rest();
}

// --- waiting ---

bool Trial::within(int seconds, const std::function<bool()>& condition) {
  for (const QDeadlineTimer end(std::chrono::seconds{seconds}); !end.hasExpired(); QTest::qWait(20))
    if (condition()) return true;
  return condition();
}

bool Trial::isBusy() {
  const LoginTyping login{application->tradeLogin()};
  return application->sessions().replies().size() > 0 ||
         qobject_cast<QMessageBox*>(QApplication::activeModalWidget()) ||
         (login.login.window().isVisible() && !login.field(LoginForm::accountTag)->isEnabled()) ||
         std::ranges::any_of(visibleParts<TradeGrid>(), &TradeGrid::isBusy) || anyWaits<ETradeBankView>() ||
         anyWaits<ETradePasswordView>();
}

bool Trial::rest() {
  int calmTurns = 0;
  // An answer may lead to the next request a turn later, so one calm turn isn't enough; any busy
  // one sets the count back to 0.
  const bool rests = within(kPatienceSeconds, [&] { return (calmTurns = isBusy() ? 0 : calmTurns + 1) == 3; });
  EXPECT_TRUE(rests) << "busy for ever; answers awaited: " << application->sessions().replies().size();
  // While the watch runs, the picture at rest is kept even if less than 150 ms have gone since the
  // last.
  m_figures.look();
  return rests;
}

// --- the market's log ---

std::size_t Trial::mark() {
  for (const market::Seen& request : market.seenAfter(m_lastSeen)) {
    m_asked.insert(kindOf(request));
    m_lastSeen = request.number;
  }
  return m_lastSeen;
}

int Trial::countSince(std::size_t mark, int function) {
  return function ? int(std::ranges::count(market.seenAfter(mark), function, &market::Seen::function)) : 0;
}

// --- scenes ---

Trial::Look Trial::look(const Scene& scene) {
  // Digits, dots and hyphens go, because order numbers and amounts differ from run to run: "No.
  // 17" and "No. 18" both become "No ".
  if (scene.deed) return {.told = m_told.join('\n').remove(QRegularExpression("[0-9.-]"))};
  if (!QApplication::activeWindow()) window().activateWindow(), settle();  // as a desktop does when a window closes
  Look now;
  // An empty look stands for sound, and the text makes it differ from that.
  if (scene.isSound) return scene.isSound() ? now : Look{.told = "not sound"};
  if (QWidget* focus = QApplication::focusWidget(); focus && m_role == market::Role::trading) focus->clearFocus();
  QWidgetList windows = QApplication::topLevelWidgets();
  // Qt gives the windows in no fixed order, so they are sorted by width to compare the same ones.
  std::ranges::sort(windows, {}, [](const QWidget* each) { return -each->width(); });
  for (QWidget* each : windows)
    if (each->isVisible()) now.pictures << each->grab().toImage();
  return now;
}

// An account that is still there has to log in again by itself.
void Trial::prepare(const Scene& scene) {
  for (int tries = 0; tries < 3 && !application->tradeLogin().IsJyLogin(); ++tries) typeLogin();
  EXPECT_TRUE(comesBack()) << "the account stays without a login";
  if (!window().isActiveWindow()) window().activateWindow(), settle();
  scene.prepare();
  rest();
  if (!QApplication::activeWindow()) window().activateWindow(), settle();  // an alert has taken the keys with it
  // Cleared last, so that alerts from the preparation don't pass for the outcome of the act.
  m_told.clear();
}

void Trial::play(const Scene& scene) {
  SCOPED_TRACE(scene.name);
  if (const char* only = std::getenv("SCENE"); only && scene.name.find(only) == scene.name.npos) return;
  const std::optional<Sound> sound = playSoundly(scene);
  for (const std::string& kind : sound ? sound->kinds : std::vector<std::string>()) {
    if (const char* only = std::getenv("KIND"); only && kind.find(only) == kind.npos) continue;
    std::vector<std::string> faults = faultsFor(kind, kTimeOut);
    // A header that promises more than comes puts the connection out of step, whatever the answer was about, and
    // only several time-outs end that: once in a test.
    if (!std::exchange(m_wasOutOfStep, true) && faults.size() > 1) faults.push_back("length wire +5");
    for (const std::string& fault : faults) tryFault(scene, {kind, fault}, *sound);
  }
}

std::optional<Trial::Sound> Trial::playSoundly(const Scene& scene) {
  prepare(scene);
  const std::size_t start = mark();
  m_figures.begin();
  scene.act();
  rest();
  QTest::qWait(m_role == market::Role::quotes ? 2500 : 400);  // for what timers ask
  rest();
  m_figures.end();
  m_figures.keepAsSound();
  Sound sound{.kinds = scene.kinds};
  // Kinds named by the scene are used as they are. Otherwise each kind from the test's side of the
  // market, trading or quotes, is taken the first time it is seen, heartbeats aside, so that pages
  // that share a request don't have it spoilt again.
  for (const market::Seen& request : market.seenAfter(start))
    if (scene.kinds.empty() && (request.role == market::Role::trading) == (m_role == market::Role::trading) &&
        !isHeartbeat(request) && m_tried.insert(kindOf(request)).second)
      sound.kinds.push_back(kindOf(request));
  // The sound look is taken after the same step that recovers() will repeat, or the two might not
  // match.
  if (scene.askAgain) scene.askAgain(), rest();
  if (scene.isSound && !within(kPatienceSeconds, scene.isSound))
    return ADD_FAILURE() << "without a fault, too, it is never sound", std::nullopt;
  sound.look = look(scene);
  sound.deeds = countSince(start, scene.deed);
  if (scene.deed) say("sound " + scene.name + ": " + lastTold().toStdString());
  if (scene.deed && (sound.deeds == 0 || sound.look.told.contains("失败")))
    return ADD_FAILURE() << "without a fault, too, it isn't done: " << sound.look.told.toStdString(), std::nullopt;
  return sound;
}

void Trial::tryFault(const Scene& scene, const Spoilt& spoilt, const Sound& sound) {
  SCOPED_TRACE(spoilt.kind + ' ' + spoilt.fault);
  QElapsedTimer clock;
  clock.start();
  if (scene.deed) click("刷新"), rest();  // the lists know the last deed
  prepare(scene);
  const std::size_t start = mark();
  m_figures.begin();
  const bool isHit = actSpoilt(scene, spoilt);
  m_figures.end();
  // Read before recovers(), whose preparation clears it.
  const QString told = lastTold();
  // Fewer are allowed, since a fault may end a run of orders early, but more mean that the program
  // repeated a deed by itself.
  EXPECT_LE(countSince(start, scene.deed), sound.deeds) << "sent twice";
  if (!scene.mayFail && spoilt.kind.ends_with("function=" + std::to_string(scene.deed))) checkOutcome(told);

  // What is played again changes the figures once more, so these are compared before.
  if (scene.changesFigures()) checkFigures(scene);
  const bool isSound = recovers(scene, sound.look);
  // wrongFigures() takes the present screen as sound, so this check waits for the recovery.
  if (isSound && !scene.changesFigures()) checkFigures(scene);
  m_confirmations.audit();
  say(std::string(isHit ? "case " : "missed ") + spoilt.kind + ": " + spoilt.fault + " (" + scene.name + ", " +
      std::to_string(clock.elapsed()) + " ms) " + told.toStdString());
  if (!isSound) keepPictures(scene, spoilt, sound.look);
}

// Until the program has come to rest.
bool Trial::actSpoilt(const Scene& scene, const Spoilt& spoilt) {
  const int times = m_role == market::Role::quotes ? 2 : 1;  // several panels of a page may ask for the same kind
  // Gives, for instance, "fault role=trading command=4000 function=202 from=2 times=1 cut 7"; the
  // reply "ok 12" then means the fault 12.
  const std::string set = market.run("fault " + spoilt.kind + " from=" + std::to_string(scene.from) +
                                     " times=" + std::to_string(times) + ' ' + spoilt.fault);
  if (!set.starts_with("ok ")) return ADD_FAILURE() << set, false;
  const market::FaultId id = std::stoi(set.substr(3));
  scene.act();
  const auto wasHit = [&] { return market.hits(id) > 0; };
  // A trade that came before the page had subscribed isn't pushed.
  if (spoilt.kind.find("command=200 ") != spoilt.kind.npos && !within(5, wasHit)) {
    m_figures.begin();  // what the first trade has brought is sound
    scene.act();
  }
  const bool isHit = within(kPatienceSeconds, wasHit);
  EXPECT_TRUE(isHit) << "the fault was never hit";
  QTest::qWait(50);
  // With times=2 a hit may be left over; it is cleared so that it doesn't fall on the recovery.
  market.clear(id);
  rest();
  return isHit;
}

// Every fault spoils the answer only after the broker has acted.
void Trial::checkOutcome(const QString& told) {
  // Saying that the outcome is unknown is enough. Otherwise the user must be told something, and
  // nothing that speaks of failure.
  if (told.contains(kOutcomeUnknownText)) return;
  EXPECT_TRUE(!told.isEmpty() && !told.contains(QRegularExpression("失败|未发送|未提交")))
      << "it was done, but the user is told: " << told.toStdString();
}

void Trial::checkFigures(const Scene& scene) {
  if (scene.passesFigures) return;
  if (scene.deed) click("刷新"), rest();
  if (scene.isSound && !within(5, scene.isSound)) return;  // only after the next request
  for (const QString& figure : m_figures.wrongFigures(scene.changesFigures()))
    ADD_FAILURE() << "shown without a warning: " << figure.toStdString();
}

void Trial::keepPictures(const Scene& scene, const Spoilt& spoilt, const Look& sound) {
  const Look now = look(scene);
  // The function number, 202 from "function=202", gives names such as batch_202_cut_7-0.png.
  const std::string kind = spoilt.kind.substr(spoilt.kind.rfind('=') + 1);
  const QString name = QString::fromStdString(scene.name + ' ' + kind + ' ' + spoilt.fault).replace(' ', '_');
  for (qsizetype each = 0; each < now.pictures.size(); ++each) {
    now.pictures[each].save(QString("%1-%2.png").arg(name).arg(each));
    sound.pictures.value(each).save(QString("%1-%2-sound.png").arg(name).arg(each));
  }
  ADD_FAILURE() << "not sound again: " << name.toStdString() << ' ' << now.told.toStdString();
}

bool Trial::recovers(const Scene& scene, const Look& sound) {
  const auto isSound = [&] { return look(scene) == sound; };
  if (!scene.deed && !scene.askAgain)
    return within(kPatienceSeconds, [&] { return isSound() || (QTest::qWait(200), false); });
  // The first tries may still meet the late answer, or the time-outs after which a connection is given up.
  for (int tries = 0; tries < 10; ++tries) {
    // A deed needs its form filled again. For askAgain only the login is seen to, since the
    // scene's preparation would leave the screen that is to recover.
    prepare(scene.deed ? scene : Scene());
    scene.deed ? scene.act() : scene.askAgain();
    // Waits up to 1 second in tries 0 to 3, 2 in 4 to 7 and 3 in the last two.
    if (rest() && within(1 + tries / 4, [&] { return isSound() || (QTest::qWait(100), false); })) return true;
  }
  return false;
}
