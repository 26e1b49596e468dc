#include "ui/quotes/selfselected/holding_quotes.h"

#include "ui/quotes/selfselected/stock_list.h"

void HoldingQuotes::initGfcxData(const QList<StockKey>& holdings, int batch) {
  m_npch = batch;
  setStocks(holdings);
}

// The previous close stands in for a security that hasn't traded today.
std::vector<QuoteRound::Request> HoldingQuotes::startRequests() {
  using Field = marketdata::QuoteField;
  return QuoteRound::requestsFor(stocks(), {Field::last, Field::previousClose, Field::decimals}, kStocksInRequest);
}
