#include "ui/trading/suitability/ticket_prompts.h"

#include <QRegularExpression>
#include <deque>

#include "platform/base/activity.h"
#include "trading/ordering/ticket_security.h"
#include "trading/trading_core.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/trading/suitability/risk_panel.h"
#include "ui/trading/trade_alerts.h"

namespace {

class TicketPrompts : public TicketServices, public std::enable_shared_from_this<TicketPrompts> {
 public:
  explicit TicketPrompts(QWidget* ticket) : m_ticket(ticket) {}

  void ask(const TicketQuestion& question, Callback<int> answer) override {
    const auto open = [this, question](const Callback<int>& closed) {
      const bool offersChoice = question.buttons.size() > 1;
      if (offersChoice && isLocked()) return onMainThread(closed, int(question.buttons.size()) - 1);
      static const QRegularExpression kLineEnd("\r\n?");
      const QString text = QString(question.text).replace(kLineEnd, "\n").trimmed();
      Alert alert = offersChoice ? tradeQuestion(text, m_ticket) : tradeAlert(text, m_ticket);
      alert.text = VyrUtil::F(question.title);
      alert.buttons = question.buttons;
      for (QString& button : alert.buttons) button = VyrUtil::F(button).replace("&", "&&");
      openAlert(alert, closed);
    };
    enqueue({open, std::move(answer)});
  }

  void showRiskNotice(const RiskNotice& notice, Callback<int> answer) override {
    const auto open = [this, notice](const Callback<int>& closed) {
      isLocked() ? onMainThread(closed, RiskNotice::kClosed) : openRiskWindow(notice, m_ticket, closed);
    };
    enqueue({open, std::move(answer)});
  }

  void addToWatchList(const TicketSecurity& security) override {
    VyrZXGManager::AddZXG(security.code, security.market, security.name, kDefaultGroup);
  }

 private:
  struct Prompt {
    std::function<void(const Callback<int>&)> open;
    Callback<int> answer;
  };

  static bool isLocked() { return VyrJyCoreV2::exists() && VyrJyCoreV2::sharedInstance().isLocked(); }

  void enqueue(Prompt prompt) {
    m_prompts.push_back(std::move(prompt));
    openFirst();
  }

  void openFirst() {
    if (m_isOpen || m_prompts.empty()) return;
    if (!VyrJyCoreV2::exists()) return m_prompts.clear();  // the program is ending
    m_isOpen = true;
    // From the event loop: a prompt is also answered while the window below it is being destroyed.
    m_prompts.front().open({shared_from_this(), [this](int button) {
                              after(0, shared_from_this(), [this, button] { OnAnswer(button); });
                            }});
  }

  void OnAnswer(int button) {
    const Callback<int> answer = std::move(m_prompts.front().answer);
    m_prompts.pop_front();
    m_isOpen = false;
    stampUserActivity();
    answer(button);
    openFirst();
  }

  QPointer<QWidget> m_ticket;
  std::deque<Prompt> m_prompts;  // the first one may be open
  bool m_isOpen = false;
};

}  // namespace

std::shared_ptr<TicketServices> makeTicketServices(QWidget* ticket) { return std::make_shared<TicketPrompts>(ticket); }
