// An investor who keeps the program open from 09:10 to 15:35 and over several nights, and never stays on a page for
// long. See `run`. It passes when the process doesn't grow after the first hours, and when every page shows the
// market's prices whenever the clock is stopped.
#include <QElapsedTimer>
#include <QProcess>
#include <QTimer>
#include <random>

#include "bridge/session_bridge.h"
#include "day/fast_time.h"
#include "day/footprint.h"
#include "day/shown_prices.h"
#include "day/tour.h"
#include "platform/base/activity.h"
#include "support/ticket_typing.h"
#include "support/watchdog.h"
#include "ui/charts/intraday/trend_host.h"
#include "ui/charts/kline/kline_host.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/shell_notices.h"
#include "ui/trading/screens/lock_screen.h"

namespace {

using Stop = Tour::Stop;
const Stop kOneChart{"个股", "分时K线"}, kBothCharts{"个股", "K线分时同屏"}, kWatchList{"自选", "自选股"},
    kManyCharts{"自选", "多股同列"}, kAllShares{"行情", "全部A股"}, kTicket{"普通交易", "买入"};
const QList<Stop> kStops{kOneChart,
                         kBothCharts,
                         {"个股", "F10资料"},
                         kWatchList,
                         kManyCharts,
                         kAllShares,
                         {"行情", "创业板"},
                         {"行情", "行业板块"},
                         {"行情", "港股"},
                         {"行情", "图表同列"},
                         {"资讯", "市场总览"},
                         kTicket,
                         {"普通交易", "卖出"},
                         {"普通交易", "撤单"},
                         {"普通交易", "持仓"},
                         {"普通交易", "查询"}};
const QList<GroupStock> kWatched{{1, "600000"}, {0, "000001"}, {0, "300001"}, {1, "688001"}, {1, "510050"},
                                 {2, "830799"}, {1, "113001"}, {31, "00001"}, {1, "999999"}, {1, "600010"}};
constexpr int kPeriods[] = {7, 0, 1, 2, 3, 4, 5, 6, 10, 11};
// On the first day, samples from before this time are printed but not kept, as caches and pages
// are still filling up then.
const QTime kWarmedUp(11, 0);
constexpr int kPatience = 35'000;  // the core turns the minutes of a sleepy security by real seconds

// Pages for which an empty price display counts as a fault. On the others it is no fault if no
// price can be found.
bool showsQuotes(const Stop& stop) {
  return stop.tab == "自选" || stop.tab == "行情" || (stop.tab == "个股" && stop.segment != "F10资料");
}

// Gives an empty string for an index that doesn't exist. It reads from the application object,
// which has to exist first.
QString argument(int index) { return QCoreApplication::arguments().value(index); }

// In a process of its own, so that its memory doesn't count.
class MarketProcess {
 public:
  MarketProcess(const QString& seed, const QString& serverList) {
    m_process.start(QString::fromStdString(buildFolder()) + "/market/vyr_market",
                    {"--driven", "--port", "0", "--day", "20260305", "--at", "09:10:00", "--seed", seed,
                     "--server-list", serverList});
    // The market writes one line when it has started. It has to be taken here, or each answer
    // would be read one command too late.
    readLine();
    setMachineClock();
  }
  // Closing the channel is the market's sign to end. Without the wait, the destructor of
  // `QProcess` would kill a process that is still running.
  ~MarketProcess() { m_process.closeWriteChannel(), m_process.waitForFinished(); }

  // One command gives exactly one line, and both have to stay in step. The comma drops the result
  // of `write` and returns the answer.
  QString run(const QString& command) { return m_process.write(command.toUtf8() + '\n'), readLine(); }
  // For commands that change the market's time. After a plain `run` with such a command, this
  // process would go on with the old time.
  void move(const QString& command) { run(command), setMachineClock(); }
  QTime time() const { return m_now.time(); }
  QString moment() const { return m_now.toString("MMdd-HHmm"); }

 private:
  QString readLine() {
    // Some bytes may arrive without the end of the line, so a single wait isn't enough.
    while (!m_process.canReadLine())
      if (!m_process.waitForReadyRead(60'000)) qFatal("The market doesn't answer.");
    return QString::fromUtf8(m_process.readLine()).trimmed();
  }
  void setMachineClock() {
    const QStringList words = run("time").split(u' ');
    // The time comes as a number without its leading zero: 91000 is filled up to 091000 before it
    // is parsed as HHmmss. Market time is eight hours ahead of UTC, whatever the machine's own
    // zone is.
    m_now = {QDate::fromString(words[1], "yyyyMMdd"), QTime::fromString(words[2].rightJustified(6, u'0'), "HHmmss"),
             Qt::OffsetFromUTC, 8 * 3600};
    fast_time::setNow(m_now.toSecsSinceEpoch());
  }

  QProcess m_process;
  QDateTime m_now;
};

class Day {
 public:
  explicit Day(MarketProcess& market) : m_market(market) {}

  // Lives through one day with a restless user, then through one night for each of six pages. The
  // result is the exit code, 1 if there was any fault. Only a failed start or login ends the run
  // at once.
  int play() {
    if (!m_tour.application.applicationDidFinishLaunching() || !m_tour.logIn("40001")) qFatal("No start or no login.");
    m_tour.window().resize(1366, 768);
    VyrZXGManager::replaceStocks(kDefaultGroup, kWatched);
    std::printf("%-10s", "time");
    for (const Footprint::Figure& figure : Footprint::kFigures) std::printf("%13s", figure.name);
    std::printf("%13s\n", "changes");

    for (const QTime time : {QTime(9, 15, 30), QTime(9, 26), QTime(11, 45), QTime(15, 5), QTime(15, 35)}) {
      // The market's clock stands still between two calls of `liveUntil`, so the pages can be
      // compared with prices that no longer change.
      liveUntil(time, true);
      checkEveryPage();
      // Anybody may clear the cache, also while the program writes there.
      if (std::error_code busy; time.hour() == 11)
        std::filesystem::remove_all(foundation::appDirectories().cache(), busy);
    }
    checkFlatness("by the afternoon");
    for (const Stop& stop : {kBothCharts, kOneChart, kWatchList, kAllShares, kManyCharts, kTicket}) stayOverNight(stop);
    // The samples of the first day are still in the list, so growth over the nights is measured
    // against the same early values.
    checkFlatness("in the nights");
    std::printf("%d changes of security, period or page; %d figures compared; %d faults\n", m_changes, m_figures,
                m_faults);
    return m_faults > 0;
  }

 private:
  void fail(const QString& text) {
    // Counts and goes on, so that one run can show several faults.
    ++m_faults, std::printf("FAULT %s %s\n", qPrintable(m_market.moment()), qPrintable(text));
  }
  // All chance comes from here, so a seed repeats the same draws. `limit` must be above zero.
  int below(qsizetype limit) { return int(m_dice() % quint64(limit)); }

  // --- the user ---

  void open(const Stop& stop) {
    m_watchdog.feed();
    // Opening a page counts as something the user did. `stayOverNight` opens none during its hour
    // of sleep, and `unlock` then expects trading to be locked.
    stampUserActivity();
    if (!m_tour.open(stop)) fail("there is no page " + stop.title());
  }

  void show(const GroupStock& stock) {
    postSecurityOpened(stock.code, stock.setcode);
    m_tour.application.SWitchGg(stock.code, stock.setcode, {});
  }

  void typeIntoTicket(const QString& code) {
    // Does nothing when no order ticket is shown, so callers needn't know which page is open.
    if (auto* ticket = ProgramFixture::shown<OrderTicketBase>()) TicketTyping{*ticket}.type(TicketItem::code, code);
  }

  // Picks one of five groups with equal chance, then uses the security drawn for it. All five are
  // drawn each time, so a call takes six numbers from the dice whatever it returns.
  GroupStock anySecurity() {
    const auto numbered = [&](int first, int count) { return QString::asprintf("%06d", first + below(count)); };
    const GroupStock choices[] = {{1, numbered(600000, 25)},
                                  {0, numbered(1, 30)},
                                  {0, numbered(300001, 20)},
                                  {1, numbered(688001, 24)},
                                  kWatched[below(kWatched.size())]};
    return choices[below(std::size(choices))];
  }

  void changeSomething() {
    ++m_changes;
    // Out of ten, three open a page and four change the security. One asks for a refresh, if a
    // stock page is open; the rest, and that one on other pages, change the period of the charts.
    const int choice = below(10);
    if (choice < 3) return open(kStops[below(kStops.size())]);
    // On the trading pages the security is changed by typing its code into the ticket, elsewhere
    // by switching the whole program.
    if (choice < 7) return m_tour.application.IsJyGnTab() ? typeIntoTicket(anySecurity().code) : show(anySecurity());
    if (choice < 8 && m_tour.application.IsGgGnTab()) return NotificationCenter::shared().post(notice::kActionF5);
    for (VyrFxtView* chart : ProgramFixture::allShown<VyrFxtView>())
      chart->SwitchFxt(kPeriods[below(std::size(kPeriods))], 0);
    if (auto* trend = ProgramFixture::shown<VyrZstView>(); trend && m_tour.application.IsGgGnTab())
      trend->SwitchZst_day(below(2) ? 1 : 5);
  }

  // The clock loses what a loaded machine can't keep up with.
  void liveUntil(QTime end, bool isRestless) {
    // A step is at most about an eighth of a real second: at speed 60 it has 1 to 7 seconds of
    // market time, and 6 of them last 100 ms.
    const int speed = argument(1).toInt(), longestStep = std::max(speed / 8, 1);
    for (QElapsedTimer step; m_market.time() < end;) {
      m_watchdog.feed();
      step.start();
      // The last step is cut to what is left, so the clock stops exactly at `end`.
      const int seconds = std::min(1 + below(longestStep), m_market.time().secsTo(end));
      const int halfHour = m_market.time().minute() / 30;
      m_market.move(QString("advance %1").arg(seconds));
      if (isRestless && below(2)) changeSomething();
      QEventLoop loop;
      // The time already spent in this step is taken off the wait. At least 10 ms remain, so that
      // the program can handle what the market pushed even when it is late.
      QTimer::singleShot(std::max(int(seconds * 1000 / speed - step.elapsed()), 10), &loop, &QEventLoop::quit);
      loop.exec();
      // True when the clock has passed a full or a half hour in this step. Quiet stretches take no
      // samples here; `stayOverNight` takes its own.
      if (isRestless && m_market.time().minute() / 30 != halfHour) sample();
    }
  }

  void stayOverNight(const Stop& stop) {
    // The same security on the chart and in the ticket before each night, so that what is seen in
    // the evening and in the morning can be compared.
    show(kWatched.front());
    open(stop);
    typeIntoTicket(kWatched.front().code);
    check(stop, "evening");
    m_market.move("next-day");
    // Every other night the line breaks, too.
    if (++m_nights % 2 == 0) m_market.run("fault role=quotes times=1 reset 0");
    // Nothing is opened or typed since the evening: the page left open has to come to the new day
    // by itself.
    check(stop, "morning");
    m_market.move("advance 840");
    for (const QTime time : {QTime(9, 20), QTime(9, 33)}) liveUntil(time, false), check(stop, "morning");
    // The machine sleeps for an hour while the market's clock stands still. The page checks that
    // follow open the trading pages again, so trading has to be unlocked first.
    fast_time::sleepFor(std::chrono::hours(1));
    unlock();
    checkEveryPage();
    sample();
    // In one step, the pushes of a whole day would wait in memory at once.
    while (m_market.time() < QTime(15, 35)) m_watchdog.feed(), m_market.move("advance 300"), QTest::qWait(50);
  }

  void unlock() {
    // The lock may come a little after the sleep, so it is waited for. If it doesn't come, that is
    // a fault, but the rest still runs.
    if (!ProgramFixture::reaches([] { return VyrJyCoreV2::sharedInstance().isLocked(); })) fail("trading isn't locked");
    // The lock screen is only looked for once the trading pages are in front and the events have
    // settled.
    m_tour.application.SwitchJy();
    settle();
    if (auto* lock = ProgramFixture::shown<LockScreen>())
      lock->passwordText->setText("123456"), lock->doneButtonClick();
    if (VyrJyCoreV2::sharedInstance().isLocked()) fail("trading stays locked");
  }

  // --- what is seen ---

  void check(const Stop& stop, const QString& picture = {}) {
    QStringList wrong;
    int figures = 0;
    // One attempt: it lets events run, then compares the shown prices with the market's answers.
    // Both results are overwritten each time, so after a timeout they describe the last attempt,
    // and only its figures are added to the total.
    const auto isRight = [&] {
      QTest::qWait(100);
      const ShownPrices prices([this](const QString& command) { return m_market.run(command); });
      figures = prices.figures;
      wrong = prices.wrong;
      if (prices.isBlank && showsQuotes(stop)) wrong << "no price is shown";
      return wrong.isEmpty();
    };
    m_watchdog.feed();
    QTest::qWait(200);
    // A page may take up to `kPatience` to become right; only what is still wrong then is a fault.
    // Six differences are enough for the message.
    if (!QTest::qWaitFor(isRight, kPatience)) fail(stop.title() + ": " + wrong.mid(0, 6).join("; "));
    // An open alert would block the pages that follow, so it is photographed, closed and counted
    // as a fault.
    if (QWidget* alert = QApplication::activeModalWidget())
      fail("an alert is open"), alert->grab().save(argument(3) + "/alert.png"), alert->close();
    m_figures += figures;
    // A picture is taken if the caller named one or if prices stayed wrong.
    if (!picture.isEmpty() || !wrong.isEmpty())
      m_tour.window().grab().save(
          QString("%1/%2-%3-%4.png").arg(argument(3), m_market.moment(), stop.title(), picture));
  }

  void checkEveryPage() {
    // The pages that were hidden come first as they were left, then with another security.
    for (const Stop& stop : kStops) open(stop), check(stop);
    // The restless user may have left any period behind, so the charts are set back to days and to
    // a single day before the pictures.
    for (const Stop& stop : {kBothCharts, kWatchList, kTicket}) {
      show(kWatched.front());
      open(stop);
      for (VyrFxtView* chart : ProgramFixture::allShown<VyrFxtView>()) chart->SwitchFxt(int(BarPeriod::day), 0);
      for (VyrZstView* chart : ProgramFixture::allShown<VyrZstView>()) chart->SwitchZst_day(1);
      typeIntoTicket(kWatched.front().code);
      check(stop, "seen");
    }
  }

  // --- what is held ---

  // Always on the same page and without the kept answers, which fill up to 8 MB all day, so that the samples can be
  // compared.
  void sample() {
    show(kWatched.front());
    open(kBothCharts);
    VyrCore::sharedInstance().GetSessionMgr()->ClearCache();
    const Footprint footprint = Footprint::now();
    // From the first night on, samples count at any hour, also those taken in the morning.
    if (m_nights > 0 || m_market.time() >= kWarmedUp) m_samples.push_back(footprint);
    std::printf("%-10s", qPrintable(m_market.moment()));
    for (const double value : footprint.values) std::printf("%13.1f", value);
    std::printf("%13d\n", m_changes);
  }

  // The least of the last three samples against the most of the first three: single ones jitter.
  void checkFlatness(const char* when) {
    for (std::size_t index = 0; const Footprint::Figure& figure : Footprint::kFigures) {
      // Each figure takes its own column: `at` keeps the index of this round while `index` already
      // moves on.
      const auto value = [at = index++](const Footprint& sample) { return sample.values[at]; };
      // `first(3)` and `last(3)` need at least three samples. The half hours from 11:00 to 15:35
      // give more than that before the first call.
      const double early = value(std::ranges::max(std::span(m_samples).first(3), {}, value));
      const double late = value(std::ranges::min(std::span(m_samples).last(3), {}, value));
      // If the early samples peak at 200 and the leeway is 10, late samples of 215, 208 and 220
      // pass, because the least of them, 208, isn't above 210.
      if (late > early + figure.leeway)
        fail(QString::asprintf("%s grew from %.1f to %.1f %s", figure.name, early, late, when));
    }
  }

  MarketProcess& m_market;
  // Made before the watchdog and the dice and destroyed after them, as the members are built in
  // this order.
  Tour m_tour;
  Watchdog m_watchdog;
  // Reads the seed from the application's arguments, so a `Day` can't be made before the
  // `QApplication`.
  std::mt19937_64 m_dice{argument(2).toULongLong()};
  std::vector<Footprint> m_samples;
  int m_changes = 0, m_figures = 0, m_faults = 0, m_nights = 0;
};

}  // namespace

int main(int argc, char** argv) {
  // A speed that isn't a number reads as 0 and is refused too, which also keeps `liveUntil` from
  // dividing by zero.
  if (argc != 4 || std::atoi(argv[1]) < 1) return std::fputs("usage: day SPEED SEED PICTURE-FOLDER\n", stderr), 2;
  // Writes out each line as it is complete, even into a pipe or file, so the lines before a
  // `qFatal` aren't lost.
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  // The counting of objects and the speed of timers are set up before the application exists, so
  // that its own objects and timers are included.
  Footprint::countObjects();
  fast_time::setTimerSpeed(std::atoi(argv[1]));
  const QApplication application(argc, argv);
  const TestFolders folders;
  std::filesystem::remove_all(folders.root() + "/data/home");  // the start unpacks it
  // Declared last and so destroyed first: the market ends while the folder with its server list
  // and the application are still there.
  MarketProcess market(argument(2), QString::fromStdString(folders.write("config/ulmex.xml", "")));
  return Day(market).play();
}
