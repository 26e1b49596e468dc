// Names of the notices that the windows post or hear. A notice's name stands in the lowest room that needs it.
#pragma once

#include <QLatin1String>

namespace notice {

inline constexpr QLatin1String kOperSystem("MSG_OPER_SYSTEM");    // a command to the shell, named by "MSGTYPE"
inline constexpr QLatin1String kSystemStatus("MSG_SYS_STATUS");   // asks for the status window
inline constexpr QLatin1String kQuickSearch("MSG_SYS_JPJL");      // asks for the quick search
inline constexpr QLatin1String kSecurityTitle("MSG_GGHQ_TITLE");  // a page of one security comes or goes
inline constexpr QLatin1String kFrameWidthChanged("MSG_FRAMEWIDTH_CHANGE");  // of the main window

}  // namespace notice
