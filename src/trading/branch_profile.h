// The switches and texts that a broker gives to the clients of a branch. The login leaves them in the branch's cache
// file (tradecentre/disk_cache.h): a text of sections, with lines ended by CR LF.
//
//   [GZ]          SZGZDW, SHGZDW
//   [WTCONTROL]   ZGHSTIP, GETBJFSFROMTC, GTZZC, ZJCXCZBZ
//   [TOTAL_SDX]   SDX_GN, and so many of SDX_FID_01=feature;mode
//   [XYHYZQ]      POLICY_NUM; above 2 also Policy1 and Policy2, in which "@" breaks the line
//
// A key that its section lacks is taken from a later one.
#pragma once

#include "trading/trading_session.h"

// What the text doesn't say keeps its default.
BranchProfile parseBranchProfile(const QString& text);

// Reads the session's file into the session, unless that was done. A file that isn't there yet is tried again at the
// next call, so that the suitability checks are never skipped for a whole session.
void GetServerTradeCCf(VyrTC50ClientInfo& session);
