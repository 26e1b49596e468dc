// The whole program with a user who only does what `kills.cpp` asks, one command a line on standard input:
//
//   pages           logs in, and looks whether the main pages show their data
//   names           says "name NAME" for every change that it knows
//   change [NAME]   makes that change, or each that can be made
//   churn           makes changes at random until it is killed
//
// It answers the start and every command with "done", and ends with its input. On the way it says:
//
//   holds KIND DIGEST          after the start
//   will KIND DIGEST NAME      before a change, and "did" after it
//   told TEXT                  what the user has read
//   fault TEXT
#include <QMessageBox>
#include <QTimer>
#include <iostream>

#include "bridge/notices/popup_notice.h"
#include "day/tour.h"
#include "kills/user_work.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/quotes/lists/stock_grid.h"
#include "ui/shell/shell_notices.h"
#include "ui/trading/grid/trade_table.h"

namespace {

void say(const QString& line) { std::cout << line.simplified().toStdString() << std::endl; }

class Reader : public QObject {
 public:
  Reader() {
    qApp->installEventFilter(this);
    NotificationCenter::shared().observe(this, kPopupInfo,
                                         [](const Notice& notice) { say("told " + notice.object.toString()); });
  }

 private:
  bool eventFilter(QObject* object, QEvent* event) override {
    if (auto* box = qobject_cast<QMessageBox*>(object); box && event->type() == QEvent::Show) {
      say("told " + box->text() + ' ' + box->informativeText());
      QTimer::singleShot(0, box, [box] { box->buttons().first()->click(); });
    }
    return false;
  }
};

template <class Widget, class Test>
void expectPage(Tour& tour, const Tour::Stop& stop, Test hasData) {
  if (!tour.open(stop) ||
      !ProgramFixture::reaches([&] { return std::ranges::any_of(ProgramFixture::allShown<Widget>(), hasData); }))
    say("fault no data on " + stop.title());
}

void lookAtPages(Tour& tour) {
  if (!tour.logIn("10001")) return say("fault no login");
  postSecurityOpened("600000", 1);
  tour.application.SWitchGg("600000", 1, {});
  const Tour::Stop charts{"个股", "K线分时同屏"};
  expectPage<EVyrZstView>(tour, charts, [](auto* chart) { return !chart->state().series.minutes.empty(); });
  expectPage<EVyrFxtView>(tour, charts, [](auto* chart) { return !chart->state().series.empty(); });
  expectPage<StockGrid>(tour, {"行情", "全部A股"}, [](auto* list) { return list->stockAt(0) != nullptr; });
  expectPage<myTableView2>(tour, {"普通交易", "持仓"}, [](auto* table) { return table->model()->rowCount() > 0; });
  expectPage<StockGrid>(tour, {"自选", "自选股"}, [](auto*) { return true; });
  tour.window().resize(tour.window().size() + QSize(1, 0));
}

void change(UserWork& work, const std::pair<QString, UserWork::Plan>& plan) {
  const std::optional<UserWork::Change> change = (work.*plan.second)();
  if (!change) return;
  say(QStringList{"will", change->kind, change->outcome, plan.first}.join(u' '));
  change->make();
  say("did");
  for (int turn = 0; turn < 2; ++turn) QCoreApplication::processEvents();
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3) return std::fputs("usage: kills_program SEED BACKUP-FOLDER\n", stderr), 2;
  const QApplication application(argc, argv);
  const Reader reader;
  Tour tour;
  if (!tour.application.applicationDidFinishLaunching()) return 1;
  std::mt19937_64 dice(std::stoull(argv[1]));
  UserWork work(dice(), QString::fromLocal8Bit(argv[2]));
  for (const auto& [kind, digest] : work.digests()) say("holds " + kind + ' ' + digest);

  const auto plans = UserWork::plans();
  for (std::string line; say("done"), std::getline(std::cin, line); settle()) {
    const QStringList words = QString::fromStdString(line).split(u' ');
    if (words[0] == "pages") lookAtPages(tour);
    if (!tour.application.GetMainWindow()) tour.application.tradeLogin().leave(), showAndSettle(tour.window());
    while (words[0] == "churn") change(work, plans[dice() % plans.size()]);
    for (const auto& plan : plans) {
      if (words[0] == "names") say("name " + plan.first);
      if (words[0] == "change" && words.value(1, plan.first) == plan.first) change(work, plan);
    }
  }
  if (tour.application.GetMainWindow()) tour.window().close();
}
