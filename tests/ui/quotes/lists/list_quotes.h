// Quotes for the tests of the lists.
#pragma once

#include <QStringList>

#include "ui/quotes/lists/stock_source.h"

// A share of Shanghai that closed at 10.
inline marketdata::QuoteRow listQuote(const QString& code, double last) {
  marketdata::QuoteRow quote;
  quote.security = {1, code.toStdString()};
  quote.name = "股" + code.toStdString();
  quote.set(marketdata::QuoteField::previousClose, 10);
  quote.set(marketdata::QuoteField::last, last);
  return quote;
}

// So many shares, from the code 600000 + `first` on.
inline marketdata::BaseQuoteAnswer listPage(int first, int count) {
  marketdata::BaseQuoteAnswer answer{.fields = kListFields};
  for (int i = first; i < first + count; ++i) answer.rows.push_back(listQuote(QString::number(600000 + i), 11));
  return answer;
}

inline QStringList shownCodes(const StockSource& source) {
  QStringList codes;
  for (const StockRow& row : source.array()) codes << row.stock.code;
  return codes;
}
