// The rules of the board on which a security trades: decimals, unit, lots, steps, price cage and price types. They come
// at once from the code and the local market structures, and then from the broker's market information (function 178),
// which has a row for each security with that code.
#pragma once

#include "bridge/records/request_field.h"
#include "trading/market_structures.h"
#include "trading/ordering/lookup/known_security.h"
#include "trading/ordering/lookup/lookup_fields.h"
#include "trading/ordering/ticket_kind.h"
#include "trading/trading_session.h"

// Whether a code is complete: five digits on Hong Kong connect, else six characters.
bool IsRightZqdm(const TicketKind& kind, const QString& code);

// Those outside 0 to 6 are ignored.
void setPriceDecimals(KnownSecurity& security, int decimals);
// Takes the decimals from a tick such as "0.001", unless they are already certain.
void takeDecimalsOfTick(KnownSecurity& security, const QString& tick);
// False for anything but 股, 份, 手 and 张, which leaves the unit as it is.
bool takeUnitWord(KnownSecurity& security, const QString& word);
// For block trades, from the answer that this broker has them in.
void takeBlockLimits(KnownSecurity& security, const TicketKind& kind, const LookupRow& row, BlockLimitSource source);
// The bonds of Shenzhen that are quoted with four decimals and may have nothing but an indicative value.
bool isOtherShenzhenBond(const TicketSecurity& security);

// One of several securities with the same code.
struct SecurityCandidate {
  int market = 0;
  QString name{};

  QString caption() const;  // "深市  名称"
  bool operator==(const SecurityCandidate&) const = default;
};

// A security of the other board was entered into a function of the NEEQ, or of the Beijing exchange.
enum class WrongBoard { notOnNeeq = 1, notInBeijing = 2 };
// What the user is told: the broker's words where the row has some.
QString wrongBoardTip(WrongBoard board, const LookupRow& row);

// A short-lived view: it holds references to the ticket's values.
struct BoardRules {
  const TicketKind& kind;
  const MarketStructures& structures;
  const BranchProfile& profile;
  const Tradeccf& codeLists;

  // Nothing but the code and the function's own board.
  KnownSecurity blank(const QString& code = {}) const;
  // All that follows from the market without asking anybody.
  void takeMarket(KnownSecurity& security, int market) const;

  // --- the market information; `sureMarket` is negative while the market is a guess ---

  RequestFields question(const KnownSecurity& security) const;
  // What the user may choose from, of the first three rows; and the row of a choice in a later answer, or -1.
  QList<SecurityCandidate> candidates(const ParseRecv& answer) const;
  int rowOf(const ParseRecv& answer, const SecurityCandidate& chosen) const;

  std::optional<WrongBoard> wrongBoard(const KnownSecurity& security, const LookupRow& row, int sureMarket) const;
  int marketOf(const KnownSecurity& security, const LookupRow& row, int sureMarket) const;
  // The security has that market by now.
  void takeRow(KnownSecurity& security, const LookupRow& row) const;
  // The broker has refused, or knows nothing.
  void takeFallback(KnownSecurity& security) const;
};
