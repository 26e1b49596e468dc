// The request cycle of a panel or a chart that shows one security: it asks at once and then periodically while it is on
// screen, has one request of a kind under way at a time, and hears only the answers that are still wanted.
//
//   PanelLife m_life{Callback<>(this, &BookPanel::FetchMmpInfo)};
//
//   void InitWithGGInfos(const SecurityInfo& security) override {
//     if (m_life.take(security)) clearBook();
//     m_life.askNow();
//   }
//   void viewDidAppear() override { m_life.setOnScreen(true); }
//   void viewDidDisappear() override { m_life.setOnScreen(false); }
//   void FetchMmpInfo() { m_life.send(OrderBookRequest{...}, route.target, {this, &BookPanel::OnHQMmpRecive}); }
#pragma once

#include <QByteArray>
#include <chrono>
#include <functional>
#include <map>

#include "bridge/answer.h"
#include "marketdata/record.h"
#include "platform/base/timers.h"
#include "ui/shell/page/security_info.h"

class PanelLife : public Receiver {
 public:
  using Clock = std::chrono::steady_clock;
  using Interval = std::function<double()>;  // seconds between two rounds; 0: none by the timer
  // Seconds for which an unanswered request blocks others of its kind.
  static constexpr std::chrono::seconds kPatience{15};

  // `ask` sends the owner's requests; it is called only on screen and with a security. Without an `interval` the rounds
  // follow the setting `nGGReflushTime`.
  explicit PanelLife(Callback<> ask, Interval interval = {});
  PanelLife(const PanelLife&) = delete;
  PanelLife& operator=(const PanelLife&) = delete;

  const SecurityInfo& security() const { return m_security; }
  // Returns true when the security has changed; answers to earlier requests are then dropped. Sends no request.
  bool take(const SecurityInfo& security);

  bool isOnScreen() const { return m_isOnScreen; }
  // Coming on screen asks at once, and so does a restored quote connection.
  void setOnScreen(bool isOnScreen);
  void askNow();
  // The timer's round: it asks unless the user has switched refreshing off. Tests call it, too.
  void OnTime(Clock::time_point now = Clock::now());

  // Sends a record to the quote servers. Its `kind` is its function number unless the owner tells several apart. False,
  // and no answer comes, while the last one of that kind is under way or when it can't be sent. A failure is an answer.
  template <class Request>
  bool send(const Request& request, int target, SessionCallParam receiver, int kind = Request::function) {
    return !isWaiting(kind) && send(Request::function, bytesOf(marketdata::write(request)), target, receiver, kind);
  }
  bool send(int function, const QByteArray& record, int target, SessionCallParam receiver, int kind);
  bool isWaiting(int kind) const { return m_underWay.contains(kind); }
  // Drops the answers to pending requests, as after a change of the period.
  void forget(int kind) { m_underWay.erase(kind); }
  void forgetRequests() { m_underWay.clear(); }

 private:
  struct Sent {
    quint64 number;
    Clock::time_point time;
  };
  static QByteArray bytesOf(const std::optional<std::string>& record);
  void followInterval();
  void OnTimer() { OnTime(); }
  void OnAnswer(const Answer& answer, int kind, quint64 number, const SessionCallParam& receiver);

  const Callback<> m_ask;
  const Interval m_interval;
  SecurityInfo m_security;
  bool m_isOnScreen = false;
  Timer m_timer;
  double m_seconds = 0;  // of the running timer
  std::map<int, Sent> m_underWay;
  quint64 m_requests = 0;
};
