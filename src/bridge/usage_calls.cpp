/*
 * Reports a user's action or login twice: as a notice to the screens and as an entry in the core's
 * log. Both entries hand `logUsage` the same texts in two forms, a map with names for the notice
 * and a bare list for the log. The notice goes out even when there is no user or log service to
 * take the entry.
 */
#include "bridge/usage_calls.h"

#include <algorithm>

#include "bridge/core_text.h"
#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "platform/base/notifications.h"
#include "sessions/core.h"

namespace {

void logUsage(SessionMgr& sessions, QLatin1String notice, const QVariantMap& texts, std::string_view command,
              const vyr::Values& arguments) {
  // Null and empty differ here: `QString()` stops both reports, while `""` passes. An action
  // without a parameter must therefore be given as an empty text.
  if (std::ranges::any_of(texts, [](const QVariant& text) { return text.toString().isNull(); })) return;
  // The second service is assumed without looking whether it has a session; if it has none, the
  // search for its client below finds nobody and the log is skipped.
  const int type = sessions.session(SessionType::service) ? SessionType::service : SessionType::secondService;
  NotificationCenter::shared().post(notice, nullptr, texts);
  const auto user = sessions.core().FindClientBySessionName(sessionName(type));
  const auto log = user ? sessions.service("BehaviorAnalysisSvc") : nullptr;
  if (!log) return;
  // The user must be set before the entry, because the command itself doesn't say whose action it
  // is.
  log->SetCurClient(user);
  log->Set(command, arguments);
}

}  // namespace

void UsageCalls::SetBehaviorAnalysisData(const QString& pageId, const QString& pageName, const QString& functionId,
                                         const QString& functionName, const QString& operation,
                                         const QString& parameter, const QString& otherParameter) {
  // The log gets its values without names, so their order matters, including the fixed numbers
  // between and after the texts. A new text has to be added to both the map and the list.
  logUsage(m_sessions, notice::kUserOperation,
           {{"PageID", pageId},
            {"PageName", pageName},
            {"FuncID", functionId},
            {"FuncName", functionName},
            {"Oper", operation},
            {"Param", parameter},
            {"OtherParam", otherParameter}},
           "ClientOperInfo",
           {coreText(pageId), coreText(pageName), coreText(functionId), coreText(functionName), coreText(operation),
            coreText(parameter), 0, 0, coreText(otherParameter), 1});
}

void UsageCalls::SetBehaviorLogininfo(const QString& functionId, const QString& functionName,
                                      const QString& parameter) {
  logUsage(m_sessions, notice::kUserLogin, {{"FuncID", functionId}, {"FuncName", functionName}, {"Param", parameter}},
           "ClientLoginInfo", {coreText(functionId), coreText(functionName), coreText(parameter)});
}
