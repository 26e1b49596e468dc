// The two entries into the core's log of what the user does. Each tells the screens first, and then the log, for the
// user of the service session or else of the second one. With a null text among its arguments it does nothing.
#pragma once

#include <QString>

class SessionMgr;

namespace notice {

// "PageID", "PageName", "FuncID", "FuncName", "Oper", "Param", "OtherParam"
inline constexpr QLatin1String kUserOperation("MSG_BEHAVIOR_ANALYSIS");
inline constexpr QLatin1String kUserLogin("MSG_BEHAVIOR_LOGIN");  // "FuncID", "FuncName", "Param"

}  // namespace notice

class UsageCalls {
 public:
  explicit UsageCalls(SessionMgr& sessions) : m_sessions(sessions) {}

  void SetBehaviorAnalysisData(const QString& pageId, const QString& pageName, const QString& functionId,
                               const QString& functionName, const QString& operation, const QString& parameter,
                               const QString& otherParameter);
  void SetBehaviorLogininfo(const QString& functionId, const QString& functionName, const QString& parameter);

 private:
  SessionMgr& m_sessions;
};
