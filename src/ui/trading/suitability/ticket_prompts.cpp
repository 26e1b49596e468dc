#include "ui/trading/suitability/ticket_prompts.h"

#include <deque>

#include "trading/ordering/ticket_security.h"
#include "trading/trading_core.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/trading/forms/ticket_colours.h"
#include "ui/trading/outcomes.h"
#include "ui/trading/suitability/risk_panel.h"
#include "ui/trading/trade_alerts.h"

namespace {

// Only the open prompt holds the queue. The answers hold their orders, and those their `TicketPrompts`: if that held
// the queue, an answer that never comes, at the program's end, would leave all three behind.
class PromptQueue : public std::enable_shared_from_this<PromptQueue> {
 public:
  struct Prompt {
    std::function<void(const Callback<int>&)> open;
    Callback<int> answer;
  };

  void add(Prompt prompt) {
    m_prompts.push_back(std::move(prompt));
    openFirst();
  }

 private:
  void openFirst() {
    if (m_isOpen || m_prompts.empty()) return;
    if (!VyrJyCoreV2::exists()) return m_prompts.clear();  // the program is ending
    m_isOpen = true;
    // Heard at once: what is typed next may belong to the next order.
    m_prompts.front().open({shared_from_this(), &PromptQueue::OnAnswer});
  }

  void OnAnswer(int button) {
    const Callback<int> answer = std::move(m_prompts.front().answer);
    m_prompts.pop_front();
    m_isOpen = false;
    answer(button);
    openFirst();
  }

  std::deque<Prompt> m_prompts;  // the first one may be open
  bool m_isOpen = false;
};

class TicketPrompts : public TicketServices {
 public:
  explicit TicketPrompts(QWidget* ticket) : m_ticket(ticket) {}

  void ask(const TicketQuestion& question, Callback<int> answer) override {
    const auto open = [ticket = m_ticket, question](const Callback<int>& closed) {
      const bool offersChoice = question.buttons.size() > 1;
      if (offersChoice && isTradingLocked()) return onMainThread(closed, int(question.buttons.size()) - 1);
      Alert alert = offersChoice ? tradeQuestion(question.text, ticket) : tradeAlert(question.text, ticket);
      alert.text = VyrUtil::F(question.title);
      const TicketColours colours = TicketColours::now();
      if (question.buys) alert.accent = colours.fillOf(*question.buys ? TicketTone::buy : TicketTone::sell);
      if (!question.isTrade) alert.accent = colours.neutralFill;
      alert.press = question.press;
      alert.mustBeRead = question.mustBeRead;
      alert.buttons = question.buttons;
      for (QString& button : alert.buttons) button = VyrUtil::F(button).replace("&", "&&");
      openAlert(alert, closed);
    };
    enqueue({open, std::move(answer)});
  }

  void showRiskNotice(const RiskNotice& notice, Callback<int> answer) override {
    const auto open = [ticket = m_ticket, notice](const Callback<int>& closed) {
      isTradingLocked() ? onMainThread(closed, RiskNotice::kClosed) : openRiskWindow(notice, ticket, closed);
    };
    enqueue({open, std::move(answer)});
  }

  void report(TradeReport outcome) override { tellOutcome(outcome); }

  void addToWatchList(const TicketSecurity& security) override {
    VyrZXGManager::AddZXG(security.code, security.market, security.name, kDefaultGroup);
  }

 private:
  void enqueue(PromptQueue::Prompt prompt) {
    std::shared_ptr<PromptQueue> queue = m_queue.lock();
    if (!queue) m_queue = queue = std::make_shared<PromptQueue>();
    queue->add(std::move(prompt));
  }

  QPointer<QWidget> m_ticket;
  std::weak_ptr<PromptQueue> m_queue;
};

}  // namespace

std::shared_ptr<TicketServices> makeTicketServices(QWidget* ticket) { return std::make_shared<TicketPrompts>(ticket); }
