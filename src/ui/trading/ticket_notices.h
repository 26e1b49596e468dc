// Names of the notices and page messages between the order tickets and what stands beside them.
#pragma once

#include <QLatin1String>

namespace notice {

// The user has picked a row; the user information is its dictionary (forms/ticket_delegates.h).
inline constexpr QLatin1String kSecurityPicked("NOTIFY_ZQDM_CHANGE");
// Of a collateral transfer: "HZFX" (1: out of the credit account), and of its ordinary side "PTGDDM", "PTZHLB",
// "PTZJZH".
inline constexpr QLatin1String kTransferDirection("NOTIFY_DBP_HZFX_CHANGE");
// A list asks the broker for its rows anew. What else is shown of the account has grown as old.
inline constexpr QLatin1String kListRefreshed("NOTIFY_QUERY_REFRESH");

}  // namespace notice

namespace MessageType {

// The credit contract to repay: "WTBH", "KCRQ", its security, and as "OWED" the money with its interest, or the shares
// to return.
inline constexpr QLatin1String chosenContract("MSG_ZDHYHK");
// For the order book: "PARAM0" holds the ticket's price limits (`VyrMmpViewController::UpdateZdxPrice`).
inline constexpr QLatin1String ticketLimits("MMP_ZDX");

}  // namespace MessageType
