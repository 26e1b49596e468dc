// A web page whose scripts may call the program, by opening a link of the scheme "vyr-frame:" or "js-frame:".
//
//   script of the page          here
//   location = "vyr-frame:…"    called("vyr-frame:…", origin), once for each, in order; the page stays
//   function onAnswer(text)     call("onAnswer", {text})
//
// An aborted link ends in loadFinished(false): react only to the end of a load that you started.
#pragma once

#include <QStringList>
#include <QUrl>
#include <QWebEnginePage>
#include <memory>

class QWebEngineProfile;

// A text as a literal of a script, safe within a page too.
QString scriptLiteral(const QString& text);

// Each page has a profile of its own, kept in memory; it must outlive the page.
class WebPageProfile {
 protected:
  WebPageProfile();
  ~WebPageProfile();
  std::unique_ptr<QWebEngineProfile> m_profile;
};

class WebPage : private WebPageProfile, public QWebEnginePage {
 public:
  // Runs before the application object is made.
  static void registerSchemes();

  explicit WebPage(QObject* parent = nullptr);
  ~WebPage() override;

  // Calls a function of the page. `function` is a name, also one with dots; with any other text nothing happens.
  bool call(const QString& function, const QStringList& texts);

 protected:
  // Asked for every address that the page, a frame of it or the program opens, and for all that belongs to it:
  // scripts, pictures, data. `origin` tells whose script or text wants it; it is empty for the program.
  virtual bool allows(const QUrl& url, const QUrl& origin) = 0;

  // A script calls, in the page or in a frame inside it. `origin` tells whose script it is: its scheme is "file" for a
  // local page; it is empty for one that can't be told. Everything in `link` is outside input.
  virtual void called(const QString& /*link*/, const QUrl& /*origin*/) {}

  bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override;

 private:
  class Calls;
  class Requests;
  std::unique_ptr<Calls> m_calls;
  std::unique_ptr<Requests> m_requests;
};
