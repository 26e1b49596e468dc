// The money of an account by currency, in two steps: the positions give market value and profit, the funds the rest.
// Pure; an answer that has failed or has no rows changes nothing.
#pragma once

#include "trading/answer_rows.h"
#include "trading/trading_session.h"

struct AccountSummary {
  const VyrTC50ClientInfo& session;
  HostType side = HostType::ordinary;
  bool isConnect = false;  // the list is one of Hong Kong connect

  // Adds the positions to `sums`; in the total assets they replace those of the answer before.
  void GetGfcxInfo(const ParseRecv& positions, st_zjgfinfo& sums) const;
  // The sums of the positions with the funds.
  st_zjgfinfo getCXInfo(const ParseRecv& funds, st_zjgfinfo sums) const;

  int GetZhlbFromGddm(const QString& shareholder) const;  // 0 for an unknown one
  static int GetBzFromZhlb(int category);
};

// What one broker has to say at the end of each currency's line.
std::array<QString, 3> balanceTexts(const ParseRecv& funds);
st_zjgfinfoex creditFundsOf(const ParseRecv& answer);
