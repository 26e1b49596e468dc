// Names of the notices that tell of trading sessions.
#pragma once

#include <QLatin1String>

namespace notice {

// After a login, with "KHH", "Name", "ZJZH" (a list, main account first), "HostType", "AccontType", "SessionID",
// "QSID" and "BranchID". Without user information: an active session has ended, and another may be active now.
inline constexpr QLatin1String kTradeLoggedIn("MSG_LOGIN_OK");
// One account, while it is still listed: the object is its entry, "SessionID" its session, and "CURFLAG" is "1" when it
// was active. All accounts, when they are gone: the object is `kAllAccountsQuit`.
inline constexpr QLatin1String kTradeLoggedOut("MSG_LOGIN_QUIT");
inline constexpr QStringView kAllAccountsQuit = u"退出所有账户";
// A session is logged in again after a broken connection: what couldn't be asked meanwhile can be asked now.
inline constexpr QLatin1String kTradeReconnected("MSG_JY_RECONNECTED");

// Comes again every few seconds while the user is idle.
inline constexpr QLatin1String kTradeLocked("MSG_JY_LOCKED");
// From the lock screen: the password was right; the user gives up all accounts.
inline constexpr QLatin1String kTradeUnlocked("MSG_UNLOCK_OK");
inline constexpr QLatin1String kUnlockQuit("MSG_UNLOCK_QUIT");

// An order was accepted or some were cancelled, or nobody knows whether they were.
inline constexpr QLatin1String kOrderSent("MSG_WT_SEND");
// Money may have moved between a bank and a funds account, or between two of these. "YHDM" is the bank's code,
// "ZJZH" the funds account.
inline constexpr QLatin1String kTransferSent("MSG_YZWT_SEND");

}  // namespace notice
