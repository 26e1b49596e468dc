#include "ui/trading/suitability/assessment_window.h"

#include <QApplication>
#include <QDesktopServices>
#include <QScreen>
#include <QShortcut>
#include <QUrl>

#include "platform/base/timers.h"
#include "settings/home_paths.h"
#include "settings/user_settings.h"
#include "trading/trading_core.h"
#include "ui/trading/trade_alerts.h"
#include "ui/widgets/windows/title_bar_window.h"

QString LoginSDXWindowController::pageFile() { return VyrWebView::WebFile("sdx/fxcp.html", VyrUtil::GetWebPath()); }

LoginSDXWindowController::LoginSDXWindowController(ClientInfoPtr session, Callback<bool> ended)
    : m_calls(std::move(session), {this, &LoginSDXWindowController::finish, true}),
      m_ended(std::move(ended)),
      m_window(std::make_unique<CalmothEx>()),
      m_webView(new VyrWebView) {
  m_webView->setDelegate(this);
  m_webView->setUserAgent(m_webView->userAgent() + " VyrIOS/1.00  VyrMacOS/1.00");
  m_webView->LoadFile(pageFile() + "?color=" + VyrJyCoreV2::sharedInstance().settings().skin_foldername);

  m_window->SetWindowTitle(VyrUtil::F("风险测评"));
  m_window->setResizable(false);
  m_window->setFixedSize(750, 600 + int(m_window->titleBarHeight()));
  m_window->setContent(m_webView);
  m_window->setDelegate(this);
  m_window->setWindowModality(Qt::ApplicationModal);
  // The page has the focus and keeps the keys, so the window wouldn't hear of Escape.
  new QShortcut(Qt::Key_Escape, m_window.get(), [this] { m_window->close(); });
  m_window->keepAbove(QApplication::activeWindow());
  m_window->move(m_window->screen()->availableGeometry().center() - m_window->rect().center());
  m_window->show();
  m_window->activateWindow();
}

LoginSDXWindowController::~LoginSDXWindowController() { endLife(); }

bool LoginSDXWindowController::urlCall(const QString& url) {
  if (const QUrl address(url); address.isLocalFile())
    return !VyrWebView::WebFile(address.toLocalFile(), VyrUtil::GetWebPath()).isEmpty();
  if (isRemoteAddress(url))
    QDesktopServices::openUrl(QUrl(url));
  else
    m_calls.run(url, m_webView->answerToCall());
  return false;
}

bool LoginSDXWindowController::shouldClose(Window*) {
  if (std::exchange(m_isAsking, true)) return false;
  Alert question = tradeAlert("是否关闭适当性评测窗口？", m_window.get());
  question.buttons = {VyrUtil::F("继续评测"), VyrUtil::F("关闭")};
  question.harmless = 0;
  showAlert(question, this, [this](int button) {
    m_isAsking = false;
    if (button != 0) finish(false);
  });
  return false;
}

void LoginSDXWindowController::finish(bool isCompleted) {
  m_window->hide();
  onMainThread(std::exchange(m_ended, {}), isCompleted);
}
