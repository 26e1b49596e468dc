// Which shareholder accounts a ticket offers, which of them a security calls for, and what they hold.
#pragma once

#include "trading/answer_parser.h"
#include "trading/market_structures.h"
#include "trading/ordering/ticket_kind.h"
#include "trading/ordering/ticket_security.h"
#include "trading/trading_session.h"

// The market of a code by its digits; `hint` is a market, or -1.
int GetDomainFromCode(const MarketStructures& structures, const QString& code, int hint);
// The category of the account that trades a code; -1 when the digits don't tell.
int GetScNoZS_FromCode(const MarketStructures& structures, const TicketKind& kind, const QString& code, int hint);

// Lists are rebuilt at each login: an account is known by its code, category and side.
bool isSameShareholder(const GDInfo& one, const GDInfo& other);
// Whether orders on this market can go through the account.
bool servesMarket(const TicketKind& kind, const GDInfo& account, int market);
// "沪A A123456789", in the words of the ticket's board.
QString GetGdDesc(const TicketKind& kind, const TicketSecurity& security, const GDInfo& account);

// A short-lived view: it holds references to the ticket's values.
struct AccountChoice {
  const TicketKind& kind;
  const TicketSecurity& security;
  const VyrTC50ClientInfo& session;
  const MarketStructures& structures;
  int sureMarket = -1;  // negative while the security's market is only a guess

  QList<GDInfo> GetMMGdInfos() const;
  // The best of those offered; `current` stays when nothing speaks against it. Nothing only for an empty list.
  std::optional<GDInfo> AutoResetGd(const std::optional<GDInfo>& current) const;
  // The one of the security's category; nothing when the session has none.
  std::optional<GDInfo> AutoChangeGddm(const std::optional<GDInfo>& current) const;
  // `AutoChangeGddm`, and `AutoResetGd` when that finds none.
  std::optional<GDInfo> forSecurity(const std::optional<GDInfo>& current) const;
  // The account under which the positions list shares of the security that can be sold; `current` before all others.
  std::optional<GDInfo> holder(const ParseRecv& positions, const std::optional<GDInfo>& current) const;
};

// --- the answer of the positions query ---

// The shareholder code that has some of the security to sell, by preference `preferred`; empty when none has.
QString GetGfGddm(const ParseRecv& positions, const QString& code, const QString& preferred);
// What can be sold of one holding. A seat or a funds account that either side doesn't name fits any.
qint64 GetKmsl(const ParseRecv& positions, const QString& code, const GDInfo& account, const QString& seat);

// --- the ordinary side of a collateral transfer ---

// One broker offers only those of the credit account's category.
QList<GDInfo> offeredOrdinaryAccounts(const TicketKind& kind, const QList<GDInfo>& ordinary,
                                      const std::optional<GDInfo>& creditAccount);
// The first of the credit account's category: it is chosen whenever the security's market is known.
std::optional<GDInfo> ordinaryAccountFor(const QList<GDInfo>& ordinary, const std::optional<GDInfo>& creditAccount);
