#include "ui/web/web_view.h"

#include <unistd.h>

#include <QApplication>
#include <QAuthenticator>
#include <QDir>
#include <QFileInfo>
#include <QLoggingCategory>
#include <QMenu>
#include <QQuickWidget>
#include <QWebEngineContextMenuRequest>
#include <QWebEngineCookieStore>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineView>

#include "platform/alert.h"
#include "platform/base/timers.h"
#include "platform/web/web_page.h"
#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "settings/screen_texts.h"

namespace {

const QString kEmptyPage = QStringLiteral("about:blank");

bool isBridgeLink(const QUrl& url) { return url.scheme() == "vyr-frame" || url.scheme() == "js-frame"; }
bool isRemoteUrl(const QUrl& url) { return url.scheme() == "http" || url.scheme() == "https"; }

bool isPageFile(const QString& path) {
  // The shipped pages too: one may be open while a package installs newer ones.
  const QString folders[] = {QFileInfo(VyrUtil::GetWebPath()).path(), VyrUtil::GetHomePath() + "webApp",
                             VyrUtil::GetSkinPath()};
  return std::ranges::any_of(folders, [&](const QString& one) { return !VyrWebView::WebFile(path, one).isEmpty(); });
}

struct UsualAnswers final : VyrWebViewDelegate {};

// Of the browser's menus only that of a text field stays.
class PageView final : public QWebEngineView {
 public:
  using QWebEngineView::QWebEngineView;

 protected:
  // The engine's widget is white until the first picture of the page arrives, unless it is told before it is shown.
  void childEvent(QChildEvent* event) override {
    QWebEngineView::childEvent(event);
    if (auto* picture = event->polished() ? qobject_cast<QQuickWidget*>(event->child()) : nullptr)
      picture->setClearColor(page()->backgroundColor());
  }
  void contextMenuEvent(QContextMenuEvent* event) override {
    using Request = QWebEngineContextMenuRequest;
    const Request* request = lastContextMenuRequest();
    if (!request || !request->isContentEditable()) return;
    auto* menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const auto add = [&](const QString& title, QWebEnginePage::WebAction action, Request::EditFlag flag) {
      menu->addAction(VyrUtil::F(title), this, [=, this] { triggerPageAction(action); })
          ->setEnabled(request->editFlags().testFlag(flag));
    };
    add("剪切", QWebEnginePage::Cut, Request::CanCut);
    add("复制", QWebEnginePage::Copy, Request::CanCopy);
    add("粘贴", QWebEnginePage::Paste, Request::CanPaste);
    add("全选", QWebEnginePage::SelectAll, Request::CanSelectAll);
    menu->popup(event->globalPos());
  }
};

}  // namespace

void VyrWebViewDelegate::OnAlert(const QString& text) { runAlert({.title = VyrUtil::F("提示"), .text = text}); }

bool VyrWebViewDelegate::OnConfirm(const QString& text) {
  return runAlert({.title = VyrUtil::F("提示"), .text = text, .buttons = {"确定", "取消"}}) == 0;
}

bool isRemoteAddress(const QString& address) {
  return address.startsWith("http://", Qt::CaseInsensitive) || address.startsWith("https://", Qt::CaseInsensitive);
}

bool isBridgeHost(const QString& host) {
  const QStringList listed = VyrQsCfg::sharedInstance().GetValue("Web", "BridgeHosts").split(u',');
  return !host.isEmpty() && std::ranges::any_of(listed, [&](const QString& each) {
    return each.trimmed().compare(host, Qt::CaseInsensitive) == 0;
  });
}

class VyrWebView::GuardedPage : public WebPage {
 public:
  GuardedPage(VyrWebView& view, QObject* parent) : WebPage(parent), m_view(view) {
    settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    connect(this, &QWebEnginePage::loadingChanged, &view,
            [&view](const QWebEngineLoadingInfo& info) { view.OnLoading(info); });
    connect(
        this, &QWebEnginePage::renderProcessTerminated, &view,
        [&view] { send(view.m_delegate, &VyrWebViewDelegate::OnNavFinished, false); }, Qt::QueuedConnection);
    connect(this, &QWebEnginePage::featurePermissionRequested, this, [this](const QUrl& origin, Feature feature) {
      setFeaturePermission(origin, feature, PermissionDeniedByUser);
    });
    connect(this, &QWebEnginePage::newWindowRequested, this, &GuardedPage::openHere);
    connect(this, &QWebEnginePage::authenticationRequired, this, &GuardedPage::logIn);
  }

 protected:
  bool allows(const QUrl& url, const QUrl& origin) override {
    if (isRemoteUrl(url) && origin.isLocalFile()) m_view.m_hasAskedServer = true;
    return !url.isLocalFile() || isPageFile(url.toLocalFile());
  }
  void called(const QString& link, const QUrl& origin) override { m_view.OnCall(link, origin); }
  bool acceptNavigationRequest(const QUrl& url, NavigationType, bool isMainFrame) override {
    return m_view.mayNavigate(url, isMainFrame);
  }
  void javaScriptAlert(const QUrl& origin, const QString& text) override {
    m_view.ask(origin, text, [&](const QString& shown) { return delegate().OnAlert(shown), true; });
  }
  bool javaScriptConfirm(const QUrl& origin, const QString& text) override {
    return m_view.ask(origin, text, [&](const QString& shown) { return delegate().OnConfirm(shown); });
  }
  bool javaScriptPrompt(const QUrl& origin, const QString& text, const QString& usual, QString* answer) override {
    // In a window like the program's own, a foreign page could ask for the password.
    return origin.isLocalFile() && WebPage::javaScriptPrompt(origin, text, usual, answer);
  }
  // No page gets a file of the user. The window that chooses one also takes what is being typed elsewhere.
  QStringList chooseFiles(FileSelectionMode, const QStringList&, const QStringList&) override { return {}; }

 private:
  VyrWebViewDelegate& delegate() { return m_view.m_delegate ? *m_view.m_delegate.get() : m_usualAnswers; }

  void openHere(QWebEngineNewWindowRequest& request) {
    const QUrl target = request.requestedUrl();
    if (isRemoteUrl(target) || (target.isLocalFile() && url().isLocalFile()))
      after(0, &m_view, [this, target] { load(target); });
  }

  void logIn(const QUrl& address, QAuthenticator* authenticator) {
    const std::optional<WebLogin> login = delegate().OnHttpAuth(address.host());
    if (!login) {
      *authenticator = QAuthenticator();
      return;
    }
    authenticator->setUser(login->user);
    authenticator->setPassword(login->password);
  }

  VyrWebView& m_view;
  UsualAnswers m_usualAnswers;
};

void VyrWebView::InitWebPages() {
  // Otherwise the first web view makes Qt recreate the main window for OpenGL, which stays slow without a graphics
  // card.
  qputenv("QT_QUICK_BACKEND", "software");
  // Chromium has no sandbox for root. Unless told to go without, it ends the program at the first page.
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
  // Else the first page would print twenty lines of the engine's settings into the terminal, and every page what it
  // likes.
  QLoggingCategory::setFilterRules(QStringLiteral("qt.webenginecontext.info=false\njs=false"));
  WebPage::registerSchemes();
}

void VyrWebView::ClearAllData() {
  for (QWidget* widget : QApplication::allWidgets()) {
    const auto* view = dynamic_cast<VyrWebView*>(widget);
    if (!view) continue;
    view->m_page->profile()->clearHttpCache();
    view->m_page->profile()->cookieStore()->deleteAllCookies();
  }
}

QString VyrWebView::WebFile(const QString& path, const QString& folder) {
  const QString realFolder = QFileInfo(folder).canonicalFilePath();
  const QFileInfo file(QDir(folder), path);
  const QString real = file.isFile() ? file.canonicalFilePath() : QString();
  return !realFolder.isEmpty() && real.startsWith(realFolder + u'/') ? real : QString();
}

VyrWebView::VyrWebView() {
  auto* engineView = new PageView(this);
  m_engineView = engineView;
  engineView->setPage(m_page = new GuardedPage(*this, engineView));
  engineView->setAcceptDrops(false);  // a dropped link would replace the page
  setFocusProxy(engineView);
}

// Deletes the page first, since it calls back into this object until it is destroyed.
VyrWebView::~VyrWebView() {
  m_delegate = nullptr;
  delete m_engineView;
}

void VyrWebView::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  m_engineView->setGeometry(rect());
}

// --- loading ---

bool VyrWebView::LoadFile(const QString& path) {
  const QString file = path.section(u'?', 0, 0);
  if (!isPageFile(file)) return false;
  QUrl url = QUrl::fromLocalFile(file);
  if (path.contains(u'?')) url.setQuery(path.section(u'?', 1));
  return load(url), true;
}

bool VyrWebView::LoadUrl(const QString& address) {
  const QUrl url(address);
  if (!url.isValid() || !isRemoteUrl(url)) return false;
  return load(url), true;
}

void VyrWebView::Clear() {
  beginLoad();
  m_isLoading = false;
  m_page->load(QUrl(kEmptyPage));
}

bool VyrWebView::showsLocalPage() const { return m_page->url().isLocalFile(); }

void VyrWebView::load(const QUrl& url) {
  beginLoad();
  m_page->load(url);
}

void VyrWebView::beginLoad() {
  ++m_loadNumber;
  m_isLoading = true;
  m_hasCalled = false;
}

// A question blocks every window and looks like the program's own. So those of a remote page or frame name its host,
// and after five in a row the user gets time to leave it.
bool VyrWebView::ask(const QUrl& origin, const QString& text, const std::function<bool(const QString&)>& question) {
  constexpr int kMostInARow = 5, kPause = 5'000;
  if (origin.isLocalFile()) return question(text);
  if (!m_sinceQuestion.isValid() || m_sinceQuestion.hasExpired(kPause)) m_questionsInARow = 0;
  if (m_questionsInARow == kMostInARow) return false;
  ++m_questionsInARow;
  const Weak<VyrWebView> view = this;
  const bool answer = question("网页 " + origin.host() + " 的消息:\n" + text);
  if (view) view.get()->m_sinceQuestion.start();
  return answer;
}

bool VyrWebView::mayNavigate(const QUrl& url, bool isMainFrame) {
  if (isBridgeLink(url)) {
    m_hasCalled = true;
    return true;  // its origin is known only when it is received
  }
  if (url == QUrl(kEmptyPage)) return true;
  if (!isRemoteUrl(url) && !(url.isLocalFile() && isPageFile(url.toLocalFile()))) return false;
  if (m_delegate && !send(m_delegate, &VyrWebViewDelegate::urlCall, url.toString(QUrl::FullyEncoded))) return false;
  if (isMainFrame) beginLoad();
  return true;
}

// A load also reports "stopped" when the next load replaces it (loading goes on), and when its own page calls the
// program (the page has loaded then).
void VyrWebView::OnLoading(const QWebEngineLoadingInfo& info) {
  constexpr int kAborted = -3, kUnauthorised = 401;
  if (!m_isLoading || info.status() == QWebEngineLoadingInfo::LoadStartedStatus || info.url() == QUrl(kEmptyPage))
    return;
  const bool isStopped = info.status() == QWebEngineLoadingInfo::LoadStoppedStatus || info.errorCode() == kAborted;
  if (isStopped && !m_hasCalled) return;
  m_isLoading = false;
  const bool isLoaded =
      isStopped || info.status() == QWebEngineLoadingInfo::LoadSucceededStatus || info.errorCode() == kUnauthorised;
  send(m_delegate, &VyrWebViewDelegate::OnNavFinished, isLoaded);
}

// --- calls ---

void VyrWebView::OnCall(const QString& link, const QUrl& origin) {
  const bool isLocal = origin.isLocalFile();
  m_isCallRemote = !isLocal || m_hasAskedServer;
  if (m_isCallRemote && !(m_bremoteflag && (isLocal || (isRemoteUrl(origin) && isBridgeHost(origin.host()))))) return;
  send(m_delegate, &VyrWebViewDelegate::urlCall, link);
}

PageAnswer VyrWebView::answerToCall() { return PageAnswer(this, &VyrWebView::OnAnswer, m_loadNumber); }

void VyrWebView::OnAnswer(const QString& function, const QStringList& texts, int loadNumber) {
  if (loadNumber == m_loadNumber) CallPage(function, texts);
}

void VyrWebView::CallPage(const QString& function, const QStringList& texts) { m_page->call(function, texts); }

void VyrWebView::Evaluate(const QString& script) { m_page->runJavaScript(script); }

// The web engine also calls back while the page is being destroyed. From the event loop, the receiver is either intact
// or gone.
void VyrWebView::Evaluate(const QString& script, Callback<const QVariant&> result) {
  m_page->runJavaScript(script, [result](const QVariant& value) { onMainThread(result, value); });
}

QString VyrWebView::userAgent() const { return m_page->profile()->httpUserAgent(); }
void VyrWebView::setUserAgent(const QString& text) { m_page->profile()->setHttpUserAgent(text); }
void VyrWebView::setPageBackground(const QColor& color) { m_page->setBackgroundColor(color); }
