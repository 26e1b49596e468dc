// `LoginSDXWindowController`: the window 风险测评 with the page of the questionnaire. It is modal, and closes only when
// the page reports completion or the user, asked, gives up.
//
// The page works in the user's trading session, so nothing but the program's own pages is ever shown in it: web links
// go to the system's browser.
#pragma once

#include "platform/window.h"
#include "ui/trading/suitability/assessment_calls.h"

class CalmothEx;

class LoginSDXWindowController final : public Receiver, public WindowDelegate, public VyrWebViewDelegate {
 public:
  // Empty when the home tree has no questionnaire.
  static QString pageFile();

  // Shows the window. `ended` hears once, from the event loop, whether the assessment was completed.
  LoginSDXWindowController(ClientInfoPtr session, Callback<bool> ended);
  ~LoginSDXWindowController();

 private:
  bool urlCall(const QString& url) override;
  bool shouldClose(Window*) override;
  void finish(bool isCompleted);

  AssessmentCalls m_calls;
  Callback<bool> m_ended;
  const std::unique_ptr<CalmothEx> m_window;
  VyrWebView* const m_webView;
  bool m_isAsking = false;
};
