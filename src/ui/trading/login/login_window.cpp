/*
 * Runs the login window: it shows a form, passes the input to the login chain, and turns the
 * chain's answers into progress, an alert or a switch to the trading page. Each opening builds a
 * new form for the current broker and side, and the frame takes its size from it. Success,
 * failure, leaving and closing all go through stop(), which ends the running login, enables the
 * form and empties the passwords. At the start leaving opens the main window, while closing ends
 * the program.
 */
#include "ui/trading/login/login_window.h"

#include <QKeyEvent>
#include <QLayout>
#include <QScreen>

#include "settings/user_settings.h"
#include "ui/services/app_services.h"
#include "ui/trading/login/login_form.h"
#include "ui/trading/login/quote_host_login.h"
#include "ui/trading/trade_alerts.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

constexpr int kNoBrokerChosen = 999;

// As large as its form, whose rows come and go with the broker and the way to log in.
class LoginFrame : public CalmothEx {
 public:
  explicit LoginFrame(std::function<void()> leave) : m_leave(std::move(leave)) {}

  void fitContent() {
    if (!content()) return;
    QWidget& form = *content()->widget();
    // The width is the one the content sets for itself: 380 for the login form, at least 360 for
    // the extended quotes.
    setFixedSize(form.minimumWidth(), form.sizeHint().height() + pixelOf(titleBarHeight()));
  }

 protected:
  bool event(QEvent* event) override {
    if (event->type() == QEvent::LayoutRequest) fitContent();
    return CalmothEx::event(event);
  }
  // No key reaches the pages behind it.
  void keyPressEvent(QKeyEvent* event) override {
    // A held Escape keeps sending presses marked as repeats; only a fresh one leaves.
    if (event->key() == Qt::Key_Escape && !event->isAutoRepeat()) m_leave();
  }

 private:
  const std::function<void()> m_leave;
};

}  // namespace

// The keeper takes its callback from `m_host`, as the parameter has been moved from, and the chain
// holds on to the keeper. The order of the members in the class has to keep to this.
VyrTradeLoginWindowController::VyrTradeLoginWindowController(VyrJyCoreV2& core, LoginHost host)
    : m_core(core),
      m_host(std::move(host)),
      m_keeper(core, m_host.quitAccount),
      m_chain(core, m_keeper, *this),
      m_window(std::make_unique<LoginFrame>([this] { leave(); })),
      m_brokerChoice(core, {.changed = {this, &VyrTradeLoginWindowController::makeForm},
                            .restart = {this, [this] { m_host.endProgram(true); }}}) {
  m_window->SetWindowTitle(VyrUtil::F("交易登录"));
  m_window->setResizable(false);
  m_window->setDelegate(this);
}

VyrTradeLoginWindowController::~VyrTradeLoginWindowController() {
  endLife();
  stop();
}

void VyrTradeLoginWindowController::present(Mode mode, QWidget* mainWindow, HostType side) {
  if (!m_window->isVisible()) {
    m_mode = mode;
    m_side = side;
    m_window->keepAbove(mainWindow);
    // Mode and side must be set before, as the form reads both, and the window can be centred only
    // afterwards, when it has its size.
    makeForm();
    // The windows of its own buttons stay usable.
    m_window->setWindowModality(mode == Mode::later ? Qt::WindowModal : Qt::NonModal);
    const QRect around = mainWindow ? mainWindow->geometry() : m_window->screen()->availableGeometry();
    m_window->move(around.center() - m_window->rect().center());
  }
  m_window->bringToFront();
  const bool isUndecided = m_core.GetAllQSInfo().size() > 1 && m_core.settings().m_ncurqsid == kNoBrokerChosen;
  // The flag is set even if a broker has been chosen, so the question can come only at the first
  // showing.
  if (!std::exchange(m_wasShown, true) && isUndecided) chooseBroker();
}

void VyrTradeLoginWindowController::LoginSfHq(QWidget* mainWindow) {
  if (m_window->isVisible()) return;
  present(Mode::later, mainWindow);
  m_quoteLogin.reset(new QuoteHostLogin(m_core.bridge(), {this, &VyrTradeLoginWindowController::leave}));
  m_window->setContent(m_quoteLogin.get());
  // Starts last, because the view ignores answers for as long as it isn't visible.
  m_quoteLogin->OnConSfHq();
  static_cast<LoginFrame&>(*m_window).fitContent();
}

void VyrTradeLoginWindowController::makeForm() {
  const LoginForm::Commands commands{.logIn = [this](const LoginInput& input) { m_chain.StartLogin(input, m_side); },
                                     .leave = [this] { leave(); },
                                     .chooseBroker = [this] { chooseBroker(); },
                                     .settings = m_host.settings,
                                     .speedTest = m_host.speedTest};
  m_form.reset(new LoginForm(m_core, m_side, m_mode == Mode::atStart ? QString("独立行情") : "取消", commands));
  m_window->setContent(m_form.get());
  // The style sheet sets the font sizes, and they have to be in force before the form is measured.
  m_form->ensurePolished();
  static_cast<LoginFrame&>(*m_window).fitContent();
  m_form->focusFirstEmptyField();
}

void VyrTradeLoginWindowController::chooseBroker() { m_brokerChoice.open(m_window.get(), m_mode == Mode::later); }

void VyrTradeLoginWindowController::ResetLoginflag() {
  if (m_form) m_form->forgetSecrets();
}

void VyrTradeLoginWindowController::changeScheme() {
  m_window->changeScheme();
  if (m_form) m_form->changeScheme();
}

// --- leaving ---

void VyrTradeLoginWindowController::stop() {
  // The chain comes first, so that no late progress can disable the form again.
  m_chain.logoutsys();
  if (m_form) m_form->setProgress({});
  ResetLoginflag();
}

// The main window comes first, so that the program never stands without a window.
void VyrTradeLoginWindowController::leave() {
  stop();
  if (m_mode == Mode::atStart) m_host.showMainWindow();
  m_window->hide();
}

void VyrTradeLoginWindowController::willClose(Window*) {
  stop();
  if (m_mode == Mode::atStart) m_host.endProgram(false);
}

// --- the login that runs ---

void VyrTradeLoginWindowController::OnLoginProgress(const QString& text) { m_form->setProgress(text); }

void VyrTradeLoginWindowController::OnLoginFailed(const QString& text) {
  // Has to come before the focus is set, since a disabled field can't take it. The passwords are
  // empty by then, so the focus lands on the first of them.
  stop();
  m_window->activateWindow();  // after the assessment has closed, no window has the keyboard focus
  m_form->focusFirstEmptyField();
  if (!text.isEmpty()) showAlert(tradeFault(text, m_window.get()));
}

void VyrTradeLoginWindowController::OnLoginSucceeded(HostType side) {
  // Hides the window before the page changes, so that it no longer blocks the main window.
  leave();
  if (m_mode == Mode::atStart) return;
  side == HostType::credit ? appServices().SwitchXyJy() : appServices().SwitchJy();
}
