// The bank accounts that are linked to a session's funds accounts: how they are asked for, read and named.
#pragma once

#include "trading/trade_request.h"

// Asks for the links of this side. `featureId` may be empty.
void QueryYhxx(const ClientInfoPtr& session, HostType side, const QString& featureId, const TradeReply& receiver);
QList<Yhxxmx> getYHXXInfo(const ParseRecv& answer);

// "8001  示范银行"; `withRank`, "(主)示范银行10001". Links that would read alike also get the end of their bank account
// and their currency, so that no two titles are equal.
QStringList FormatYhmc(const QList<Yhxxmx>& links, bool withRank);
