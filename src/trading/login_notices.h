// Names of the notices that tell of trading sessions.
#pragma once

#include <QLatin1String>

namespace notice {

inline constexpr QLatin1String kTradeLoggedIn("MSG_LOGIN_OK");
inline constexpr QLatin1String kTradeLoggedOut("MSG_LOGIN_QUIT");

}  // namespace notice
