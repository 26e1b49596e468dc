// `VyrTradeLoginWindowController`: the window 交易登录, and with it the only way into trading. At the start it is the
// program's first window, and 独立行情 skips the login; later it lies above the main window and blocks it.
//
// The application owns it for as long as the trading core: it also keeps the sessions logged in.
#pragma once

#include <functional>
#include <memory>

#include "platform/owned.h"
#include "platform/window.h"
#include "ui/trading/login/broker_choice.h"
#include "ui/trading/login/login_chain.h"

class CalmothEx;
class LoginForm;
class QuoteHostLogin;

// What the login asks of the application.
struct LoginHost {
  std::function<void()> showMainWindow{};
  std::function<void(bool restarts)> endProgram{};
  std::function<void(int sessionId)> quitAccount{};
  std::function<void()> settings{}, speedTest{};  // their buttons are shown when they are given
};

class VyrTradeLoginWindowController final : public Receiver, public WindowDelegate, private LoginChainDelegate {
 public:
  enum class Mode { later = 0, atStart = 1 };

  VyrTradeLoginWindowController(VyrJyCoreV2& core, LoginHost host);
  ~VyrTradeLoginWindowController();

  // Returns at once; screens hear of a login by `notice::kTradeLoggedIn`. An open window only comes to the front.
  // `side` is what the login is wanted for.
  void present(Mode mode, QWidget* mainWindow = nullptr, HostType side = HostType::both);
  // In place of the form: connects to the extended quotes, and closes when they come.
  void LoginSfHq(QWidget* mainWindow);
  // 独立行情 or 取消: stops a login that runs, and goes on without it.
  void leave();

  CalmothEx& window() const { return *m_window; }
  bool IsJyLogin() const { return !m_core.GetAllClientInfo().isEmpty(); }
  void ResetLoginflag();
  void changeScheme();

 private:
  void makeForm();
  void chooseBroker();
  void stop();
  void willClose(Window*) override;

  void OnLoginProgress(const QString& text) override;
  void OnLoginFailed(const QString& text) override;
  void OnLoginSucceeded(HostType side) override;

  VyrJyCoreV2& m_core;
  const LoginHost m_host;
  Mode m_mode = Mode::atStart;
  HostType m_side = HostType::both;
  bool m_wasShown = false;
  SessionKeeper m_keeper;
  LoginChain m_chain;
  const std::unique_ptr<CalmothEx> m_window;
  Owned<LoginForm> m_form;
  Owned<QuoteHostLogin> m_quoteLogin;
  BrokerChoice m_brokerChoice;
};
