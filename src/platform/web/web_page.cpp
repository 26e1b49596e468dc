/*
 * Carries messages both ways between a page's scripts and the program. A link of a call scheme
 * reaches the scheme handler, which queues `called` and aborts the request, while other requests
 * go through the interceptor to `allows`. In the other direction `call` builds a script from a
 * checked name and escaped texts. Handler and interceptor refer to the page, so its destructor
 * takes them off the profile before they are destroyed.
 */
#include "platform/web/web_page.h"

#include <QRegularExpression>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInfo>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>

#include "platform/base/timers.h"

static const QByteArray kCallSchemes[] = {"vyr-frame", "js-frame"};

static bool isCall(const QUrl& url) {
  return std::ranges::find(kCallSchemes, url.scheme().toLatin1()) != std::end(kCallSchemes);
}

QString scriptLiteral(const QString& text) {
  QString result = QStringLiteral("\"");
  for (const QChar c : text) {
    if (c == u'"' || c == u'\\' || c == u'<' || c < u' ' || c == QChar(0x2028) || c == QChar(0x2029))
      result += QString::asprintf("\\u%04x", c.unicode());
    else
      result += c;
  }
  return result + u'"';
}

WebPageProfile::WebPageProfile() : m_profile(std::make_unique<QWebEngineProfile>()) {}
WebPageProfile::~WebPageProfile() = default;

// Receives the links. The page may go while it answers one, so it is told from the event loop.
class WebPage::Calls : public QWebEngineUrlSchemeHandler {
 public:
  explicit Calls(WebPage& page) : m_page(page) {}
  void requestStarted(QWebEngineUrlRequestJob* job) override {
    // Link and origin are copied out now, because the job may be gone when the queued call runs.
    const QString link = job->requestUrl().toString(QUrl::FullyEncoded);
    after(0, &m_page, [page = &m_page, link, origin = job->initiator()] { page->called(link, origin); });
    job->fail(QWebEngineUrlRequestJob::RequestAborted);
  }

 private:
  WebPage& m_page;
};

class WebPage::Requests : public QWebEngineUrlRequestInterceptor {
 public:
  explicit Requests(WebPage& page) : m_page(page) {}
  void interceptRequest(QWebEngineUrlRequestInfo& info) override {
    // Calls pass without a question to `allows`, or the handler would never get those that it
    // refuses.
    if (!isCall(info.requestUrl()) && !m_page.allows(info.requestUrl(), info.initiator())) info.block(true);
  }

 private:
  WebPage& m_page;
};

void WebPage::registerSchemes() {
  for (const QByteArray& name : kCallSchemes) {
    QWebEngineUrlScheme scheme(name);
    scheme.setSyntax(QWebEngineUrlScheme::Syntax::Path);
    QWebEngineUrlScheme::registerScheme(scheme);
  }
}

// The base with the profile is listed before QWebEnginePage, so it is built first and destroyed
// last, as the page needs.
WebPage::WebPage(QObject* parent)
    : QWebEnginePage(m_profile.get(), parent),
      m_calls(std::make_unique<Calls>(*this)),
      m_requests(std::make_unique<Requests>(*this)) {
  for (const QByteArray& name : kCallSchemes) m_profile->installUrlSchemeHandler(name, m_calls.get());
  m_profile->setUrlRequestInterceptor(m_requests.get());
  // Without it a local page can't reach the program's schemes either; `allows` decides what it loads.
  settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, true);
}

WebPage::~WebPage() {
  m_profile->setUrlRequestInterceptor(nullptr);
  m_profile->removeAllUrlSchemeHandlers();
}

bool WebPage::call(const QString& function, const QStringList& texts) {
  // The name goes into the script unescaped, so its form is checked here: "app.onAnswer" passes,
  // "a..b" and "f()" don't. \z is used because $ would also match before a final line break.
  static const QRegularExpression name(QStringLiteral("^[A-Za-z_$][\\w$]*(\\.[A-Za-z_$][\\w$]*)*\\z"));
  if (function.size() > 64 || !name.match(function).hasMatch()) return false;
  QStringList arguments;
  for (const QString& text : texts) arguments += scriptLiteral(text);
  // The page that asked may have been replaced by another one, whose scripts aren't loaded yet.
  runJavaScript("if (typeof " + function.section(u'.', 0, 0) + " !== 'undefined') " + function + u'(' +
                arguments.join(u',') + u')');
  return true;
}

bool WebPage::acceptNavigationRequest(const QUrl& url, NavigationType, bool) { return isCall(url) || allows(url, {}); }
