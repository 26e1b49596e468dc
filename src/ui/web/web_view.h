// One embedded web page, and the rules for what it may load and call.
//
//   page                                      may load                          may call the program
//   local: a file below webApp/ or skin/      such files, http and https        yes
//   local, after one here has asked a server  the same                          while `m_bremoteflag` is set, as remote
//   remote, its host in "Web"/"BridgeHosts"   http and https                    while `m_bremoteflag` is set
//   any other                                 http and https                    no
//
// A server may answer with a redirection to a call, which looks like one of the page that asked it.
//
// Nothing of a page reaches the disk. The web engine starts with the first view: make none before it is needed.
#pragma once

#include <QElapsedTimer>
#include <QStringList>
#include <functional>
#include <optional>

#include "platform/view.h"

class QUrl;
class QWebEngineLoadingInfo;

struct WebLogin {
  QString user{}, password{};
};

struct VyrWebViewDelegate {
  // Asked for each navigation, which false refuses, and told of each call that the page may make.
  virtual bool urlCall(const QString& /*url*/) { return true; }
  virtual void OnNavFinished(bool /*loaded*/) {}
  virtual void OnAlert(const QString& text);
  virtual bool OnConfirm(const QString& text);
  virtual std::optional<WebLogin> OnHttpAuth(const QString& /*host*/) { return std::nullopt; }

 protected:
  ~VyrWebViewDelegate() = default;
};

// Takes the name of a function of the page, and its arguments.
using PageAnswer = Callback<const QString&, const QStringList&>;

bool isRemoteAddress(const QString& address);  // http or https
bool isBridgeHost(const QString& host);

class VyrWebView : public View {
 public:
  // Runs before the application object is made.
  static void InitWebPages();
  static void ClearAllData();  // cache and cookies of every view
  // The real path of a file below `folder`; empty when there is none, or when the path or a link leads outside.
  static QString WebFile(const QString& path, const QString& folder);

  VyrWebView();
  ~VyrWebView() override;

  void setDelegate(Weak<VyrWebViewDelegate> delegate) { m_delegate = delegate; }
  bool m_bremoteflag = false;

  // `path` may end in "?" and a query. False, and nothing happens, for what no page may load.
  bool LoadFile(const QString& path);
  bool LoadUrl(const QString& address);
  void Clear();
  bool showsLocalPage() const;

  void Evaluate(const QString& script);
  void Evaluate(const QString& script, Callback<const QVariant&> result);
  // Nothing happens unless `function` is a name; the texts arrive as they are.
  void CallPage(const QString& function, const QStringList& texts);

  // While the delegate is told of a call: whose it is, and where its answer goes. An answer that comes after the page
  // was left is dropped.
  bool isCallRemote() const { return m_isCallRemote; }
  PageAnswer answerToCall();

  QString userAgent() const;
  void setUserAgent(const QString& text);
  void setPageBackground(const QColor& color);
  void setFrame(const QRectF& frame) override;

 private:
  class GuardedPage;

  void load(const QUrl& url);
  void beginLoad();
  bool ask(const QUrl& origin, const QString& text, const std::function<bool(const QString&)>& question);
  bool mayNavigate(const QUrl& url, bool isMainFrame);
  void OnLoading(const QWebEngineLoadingInfo& info);
  void OnCall(const QString& link, const QUrl& origin);
  void OnAnswer(const QString& function, const QStringList& texts, int loadNumber);

  QWidget* m_engineView = nullptr;
  GuardedPage* m_page = nullptr;  // a child of `m_engineView`
  Weak<VyrWebViewDelegate> m_delegate;
  int m_loadNumber = 0;
  bool m_isLoading = false;
  bool m_hasCalled = false;       // since the load began
  bool m_hasAskedServer = false;  // a local page; for good, since the answer may come when that is gone
  bool m_isCallRemote = false;
  int m_questionsInARow = 0;
  QElapsedTimer m_sinceQuestion;
};
