#include "ui/trading/outcomes.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QPointer>

#include "platform/base/activity.h"
#include "platform/base/timers.h"
#include "platform/presses.h"
#include "trading/ordering/order_in_flight.h"
#include "trading/trading_core.h"
#include "ui/trading/trade_alerts.h"

namespace {

constexpr double kCheckSeconds = 0.1;
constexpr qint64 kPauseAfterOrder = 1200;     // ms; who types one after the other has begun the next by then
constexpr qint64 kPauseBetweenOrders = 2000;  // those within an order are mostly shorter
constexpr qint64 kLongestSilence = 10000;     // about a failure

class Outcomes : public QObject {
 public:
  using QObject::QObject;

  void add(const TradeReport& report) {
    m_reports.push_back(report);
    if (!report.isDone) m_latest = std::min(m_latest, QDeadlineTimer(kLongestSilence));
    m_awaited = VyrJyCoreV2::sharedInstance().awaitOutcome();
    m_timer = every(kCheckSeconds, this, &Outcomes::tell);
    tell();
  }

 private:
  bool isUserFree() const {
    if (QApplication::activeModalWidget() || QApplication::activePopupWidget() || OrderFlow::awaitsQuestion())
      return false;
    const PressWatch& presses = PressWatch::start();
    const qint64 pause = m_reports.back().press == lastPress() ? kPauseAfterOrder : kPauseBetweenOrders;
    return m_latest.hasExpired() || presses.now() - presses.time() >= pause;
  }

  void tell() {
    if (!isUserFree()) return;
    const int press = m_reports.back().press;
    std::ranges::stable_partition(m_reports, std::not_fn(&TradeReport::isDone));
    AlertText text;
    for (const TradeReport& each : m_reports) {
      const QString told = outcomeOfAccount(each.text, each.fundsAccount);
      each.isDone ? text.add(told) : text.warn(told);
    }
    Alert alert = tradeAlert(text);
    alert.press = press;
    alert.mustBeRead = !m_reports.front().isDone;
    m_reports.clear();
    m_latest = QDeadlineTimer::Forever;
    m_awaited.reset();
    m_timer.reset();
    showAlert(alert);
  }

  std::vector<TradeReport> m_reports;  // that wait
  QDeadlineTimer m_latest = QDeadlineTimer::Forever;
  std::shared_ptr<const void> m_awaited;
  Timer m_timer;
};

}  // namespace

void tellOutcome(const TradeReport& report) {
  static QPointer<Outcomes> outcomes;
  if (!VyrJyCoreV2::exists()) return;  // the program is ending
  if (!outcomes) outcomes = new Outcomes(qApp);
  outcomes->add(report);
}
