// The list of shareholder accounts, made of what the session knows.
#pragma once

#include "trading/trading_session.h"
#include "ui/trading/grid/trade_rows.h"

TradeColumns shareholderColumns();
TradeRows GetGdInfo(const VyrTC50ClientInfo& session, HostType side, const QString& broker);
// Empty for a category without a name.
QString GetWtTypeStrGDLB(int category);
