// From an answer to the columns and rows of a query list: how it is parsed, which rows are left out, which texts are
// changed, and in which fields the brokers keep what the actions of the rows need. Pure.
#pragma once

#include "trading/account_records.h"
#include "trading/market_structures.h"
#include "ui/trading/grid/trade_rows.h"
#include "ui/trading/query/query_setup.h"

ParseVariant parseVariantOf(const QuerySetup& list, const QString& broker, int answerIndex);

// Field numbers, for one answer of one list.
struct QueryFields {
  int code = 0, name = 0;
  int contract = 0, openDate = 0;  // of a contract that is to be extended
  int serial = 0, owedMoney = 0;   // of one that is to be repaid
  // Of a new share. The quantity is what can be subscribed, and in the list of subscriptions what will be.
  int issuePrice = 0, quantity = 0, leastQuantity = 0, mostQuantity = 0;
  int lowestPrice = 0, highestPrice = 0, issueDate = 0;
  // Of the list of priorities; 0 when the answer has none. The parameter names the contract to the broker.
  int priority = 0, parameter = 0;

  static QueryFields of(const QuerySetup& list, const ParseRecv& answer);
};

TradeColumns queryColumns(const QuerySetup& list, const ParseRecv& answer);

struct RowFilter {
  std::optional<int> currency{};              // the user's choice, where he has one
  const MarketStructures* bondsOf = nullptr;  // only the codes that are bonds by these
};
TradeRows queryRows(const QuerySetup& list, const ParseRecv& answer, const RowFilter& filter = {});

// Replaces the quotas for new shares by those of the answer. Who has none is left out there.
void readQuotas(const ParseRecv& answer, DateSave& quotas);
