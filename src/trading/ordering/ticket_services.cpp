#include "trading/ordering/ticket_services.h"

#include "trading/trading_core.h"

bool IsCurClient(const TicketKind& kind, const ClientInfoPtr& session) {
  return session && VyrJyCoreV2::exists() && VyrJyCoreV2::sharedInstance().GetActiveClientInfo(kind.host) == session;
}

std::optional<TradeRequest> ticketRequest(const TicketKind& kind, const ClientInfoPtr& session,
                                          const std::optional<GDInfo>& shareholder) {
  if (!IsCurClient(kind, session)) return std::nullopt;
  const GDInfo account = shareholder.value_or(GDInfo{});
  return VyrJyCoreV2::sharedInstance().Create5XCommon5(session->sessionid, kind.host, account.gddm, account.zhlb);
}
