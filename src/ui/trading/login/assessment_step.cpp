#include "ui/trading/login/assessment_step.h"

#include "bridge/session_bridge.h"
#include "settings/controller_settings.h"
#include "settings/user_settings.h"
#include "ui/trading/suitability/assessment_window.h"

bool AssessmentStep::isWanted(const CustomSetting& settings) {
  return settings.JyFxcp_gnflag > 0 && !LoginSDXWindowController::pageFile().isEmpty();
}

AssessmentStep::AssessmentStep(VyrJyCoreV2& core, const ClientInfoPtr& session, Callback<bool> ended)
    : m_bridge(core.bridge()) {
  m_bridge.SetVugeFxcpflag(true);
  // A failed login closes its session by itself; the page then reports the file transfers that fail.
  const auto onLogin = [this](const Answer& answer) { m_ownsServiceLogin = answer.errCode == 0; };
  m_ownsServiceLogin =
      m_bridge.TPSerLoginWithDict({{"MMINFO", m_bridge.GetUlmexMacInfo2(session->sessionid)}}, {this, onLogin},
                                  ControllerCustomSetting::sharedInstance().clusterID);
  m_window = std::make_unique<LoginSDXWindowController>(session, std::move(ended));
}

AssessmentStep::~AssessmentStep() {
  if (m_ownsServiceLogin) m_bridge.TPSerQuit();
  m_bridge.SetVugeFxcpflag(false);
}
