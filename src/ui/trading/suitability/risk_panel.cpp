#include "ui/trading/suitability/risk_panel.h"

#include <QApplication>
#include <QDesktopServices>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QUrl>

#include "platform/alert.h"
#include "platform/base/notifications.h"
#include "platform/base/timers.h"
#include "platform/canvas.h"
#include "settings/screen_texts.h"
#include "trading/login_notices.h"
#include "ui/trading/forms/ticket_colours.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

constexpr QSize kRiskWindowSize(514, 320);
constexpr int kRiskMargin = 20, kRiskBottomMargin = 14;  // as in an alert

QLabel* riskLinkLine(const RiskNotice& notice) {
  constexpr int kLargest = 23, kSmallest = 12;
  QFont font = systemFont(kLargest);
  for (int size = kLargest; size >= kSmallest; --size) {
    font = systemFont(size);
    if (textSize(notice.linkText, font).width() <= kRiskWindowSize.width() - 2 * kRiskMargin) break;
  }
  auto* line = new QLabel("<a href=\"link\">" + notice.linkText.toHtmlEscaped() + "</a>");
  line->setFont(font);
  line->setAlignment(Qt::AlignCenter);
  line->setWordWrap(true);
  QObject::connect(line, &QLabel::linkActivated, line, [address = QUrl(notice.linkAddress)] {
    if (address.scheme() == "http" || address.scheme() == "https") QDesktopServices::openUrl(address);
  });
  return line;
}

QPlainTextEdit* riskContent(const RiskNotice& notice) {
  auto* content = new QPlainTextEdit(VyrUtil::F(QString(notice.content).replace("<br>", "\n")));
  content->setReadOnly(true);
  content->setFrameShape(QFrame::NoFrame);
  content->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  content->document()->setDocumentMargin(0);
  content->setFont(formFont());
  QPalette palette = content->palette();
  palette.setColor(QPalette::Base, TicketColours::now().background);
  palette.setColor(QPalette::Text, TicketColours::now().text);
  content->setPalette(palette);
  return content;
}

class RiskWindow : public CalmothEx {
 public:
  RiskWindow(const RiskNotice& notice, QWidget* owner, Callback<int> answer)
      : CalmothEx(owner), m_answer(std::move(answer)) {
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_QuitOnClose, false);
    setWindowModality(Qt::ApplicationModal);
    SetWindowTitle(VyrUtil::F(notice.title));
    setResizable(false);
    setFixedSize(kRiskWindowSize);
    setContent(new ETWltpview(notice, {this, &RiskWindow::choose}));
    NotificationCenter::shared().observe(this, notice::kTradeLocked, [this] { close(); });
  }
  ~RiskWindow() override { onMainThread(std::exchange(m_answer, {}), RiskNotice::kClosed); }

 protected:
  void willClose() override { tell(RiskNotice::kClosed); }
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Escape) close();
  }

 private:
  // Closes first: what the answer opens must not lie above this window, and go with it.
  void choose(int button) {
    const Callback<int> answer = std::exchange(m_answer, {});
    close();
    answer(button);
  }
  void tell(int button) { std::exchange(m_answer, {})(button); }

  Callback<int> m_answer;
};

}  // namespace

ETWltpview::ETWltpview(const RiskNotice& notice, Callback<int> chosen) {
  auto* rows = new QVBoxLayout(this);
  rows->setContentsMargins(kRiskMargin, kRiskMargin, kRiskMargin, kRiskBottomMargin);
  if (!notice.linkText.isEmpty()) rows->addWidget(riskLinkLine(notice));
  QPlainTextEdit* content = riskContent(notice);
  rows->addWidget(content, 1);
  setFocusProxy(content);

  auto* buttons = new QHBoxLayout;
  rows->addLayout(buttons);
  buttons->setSpacing(10);
  buttons->addStretch();
  for (int index = 0; index < notice.buttons.size(); ++index) {
    auto* button = new QPushButton(VyrUtil::F(notice.buttons[index]).replace("&", "&&"));
    button->setFont(formFont());
    connect(button, &QPushButton::clicked, this, [chosen, index] { chosen(index); });
    buttons->addWidget(button);
  }
}

void ETWltpview::draw(Canvas& canvas) { canvas.painter().fillRect(rect(), TicketColours::now().background); }

void openRiskWindow(const RiskNotice& notice, QWidget* above, Callback<int> answer) {
  QWidget* owner = above && above->window()->isVisible() ? above->window() : QApplication::activeWindow();
  auto* window = new RiskWindow(notice, owner, std::move(answer));
  if (owner) {
    window->keepAbove(owner);
    window->move(owner->geometry().center() - window->rect().center());
  }
  NotificationCenter::shared().post(kAlertOpens);
  window->show();
  window->activateWindow();
}
