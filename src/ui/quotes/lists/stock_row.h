// One row of a list of securities: the security, its quote, and the values derived from them.
#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "marketdata/base_quote.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/widgets/grid_header.h"

using StockKey = GroupStock;

// What all lists ask the server for: all that `takeQuote` reads.
inline constexpr marketdata::QuoteFields kListFields = [] {
  using enum marketdata::QuoteField;
  return marketdata::QuoteFields{previousClose,
                                 open,
                                 high,
                                 low,
                                 last,
                                 volume,
                                 volumeRatio,
                                 amount,
                                 totalCapital,
                                 floatCapital,
                                 earningsPerShare,
                                 netAssetsPerShare,
                                 totalValue,
                                 priceEarnings,
                                 bid,
                                 ask,
                                 lastVolume,
                                 turnoverRate,
                                 flags,
                                 decimals,
                                 riseSpeed,
                                 specialType};
}();

struct StockRow {
  StockKey stock{};
  QString name{};   // empty while it isn't known
  QString marks{};  // the letters after the name

  bool hasQuote = false;
  bool isIndex = false;
  int decimals = 2;
  quint32 flags = 0, specialType = 0;
  double close = 0, open = 0, high = 0, low = 0;
  double last = 0;    // before the first trade the opening auction's match price, else the previous close
  double traded = 0;  // the latest price that somebody paid: the last one, or the previous close
  double change = 0, percent = 0, amplitude = 0, riseSpeed = 0;
  double volume = 0, lastVolume = 0, amount = 0, volumeRatio = 0, turnoverRate = 0;
  double priceEarnings = 0, priceToBook = 0, earningsPerShare = 0, netAssetsPerShare = 0;
  double totalCapital = 0, floatCapital = 0, floatValue = 0;  // in 万
  double totalValue = 0;                                      // in yuan

  // In the user's groups: when the security came in (YYYYMMDD, 0 when that isn't known), and at what price.
  int addedDate = 0;
  double addedPrice = 0;
  double addedReturn() const { return addedPrice > 0.00001 ? (last - addedPrice) * 100 / addedPrice : 0; }

  // A row without a quote, named as the cache of names knows it.
  static StockRow of(const StockKey& stock);
  // Tells the cache of a new name, too.
  void takeQuote(const marketdata::QuoteRow& quote);
};

StockKey keyOf(const marketdata::SecurityKey& security);

// The number that a column shows; nothing for texts and for columns without a value.
std::optional<double> columnValue(const StockRow& row, int colid);
bool isSortableColumn(int colid);
// Rows that are equal in the column keep their order.
std::vector<StockRow> sortedRows(const std::vector<StockRow>& rows, int colid, SortType type);
