// What a ticket has found out about its security: the facts that an order needs, and those that are only shown.
#pragma once

#include <QStringList>
#include <optional>

#include "securities/price_cage.h"
#include "trading/ordering/ticket_security.h"

inline constexpr int kUndecidedMarket = -1;

// The prices of one moment, from the quote server or from the broker; 0 where there is none.
struct TicketQuote {
  double bid = 0, ask = 0, last = 0, previousClose = 0, high = 0, low = 0;
  double fundValue = 0;  // the indicative one
  double interest = 0;   // of a repurchase the days, of a bond what has accrued
  int phase = 0;         // of the day, for which price type and price were proposed
};

struct KnownSecurity : TicketSecurity {
  bool areDecimalsSure = false;      // later answers leave them alone
  bool isReverseRepurchase = false;  // money lent against treasury bonds, on the ordinary sell ticket

  TicketQuote quote{};
  securities::CageSettings cageSettings{};
  std::optional<securities::ProtectivePrices> cage{};  // `cageBound` is the one of the ticket's side

  // --- for the form's labels and lists; empty until the broker has told ---
  QStringList layers{}, tradeKinds{}, tradeKindValues{};  // NEEQ
  QString blockTip{};                                     // the first tip of a block trade
  QString limitsTip{};                    // the third: its price limits, or the note on an issue in Beijing
  QString exchangeRate{}, tradingDays{};  // Hong Kong connect
  QString daysOfUseTip{};                 // "实际占款天数：…"
};
