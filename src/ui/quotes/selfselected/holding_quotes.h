// The latest prices of the securities that an account holds, for the trading tables. For plug-ins and editions; nothing
// here uses it.
//
//   m_prices.initGfcxData(holdings, batch);
//   m_prices.FetchInfo({this, &HoldingsTable::OnPrices});   // there: name, `last` and `decimals` of each of `array()`
#pragma once

#include "ui/quotes/lists/stock_source.h"

class HoldingQuotes : public StockSource {
 public:
  HoldingQuotes() : StockSource({}) {}

  // The batch number tells the caller to which list of holdings the prices belong.
  void initGfcxData(const QList<StockKey>& holdings, int batch);
  int GetPch() const { return m_npch; }

 private:
  std::vector<QuoteRound::Request> startRequests() override;

  int m_npch = 0;
};
