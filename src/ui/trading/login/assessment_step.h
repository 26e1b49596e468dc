// The last step of a login at brokers who want the investor's risk assessment before trading. It lasts as long as this
// object: the window, and the service session for the page's file transfers.
#pragma once

#include <memory>

#include "trading/trading_core.h"

class LoginSDXWindowController;

class AssessmentStep : public Receiver {
 public:
  // The settings ask for it, and there is a page.
  static bool isWanted(const CustomSetting& settings);

  // `ended` hears once, from the event loop, whether the assessment was completed.
  AssessmentStep(VyrJyCoreV2& core, const ClientInfoPtr& session, Callback<bool> ended);
  ~AssessmentStep();

 private:
  SessionMgrBridge& m_bridge;
  bool m_ownsServiceLogin = false;  // a service login that existed before is left open
  std::unique_ptr<LoginSDXWindowController> m_window;
};
