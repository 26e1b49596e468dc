// The rows of a list of securities, and their refresh. It knows no widget.
//
// By itself it is a list of given securities that it sorts: a subclass names them with `setStocks` in its `reloadData`.
// What `array` holds changes only together with a call of `m_changed`, never in the middle of a refresh, so that the
// row that the user sees is the row that a command gets.
#pragma once

#include <QHash>
#include <vector>

#include "ui/quotes/lists/column_set.h"
#include "ui/quotes/lists/quote_round.h"
#include "ui/quotes/lists/stock_row.h"

class StockSource : public Receiver {
 public:
  // `atOnce` securities go into one request.
  explicit StockSource(ColumnSet columns, int atOnce = marketdata::BaseQuoteRequest::mostSecurities);
  virtual ~StockSource() = default;

  const std::vector<ZXGColumn>& columnArray() const { return m_columns; }
  const std::vector<StockRow>& array() const { return m_shown; }         // as they are shown
  const std::vector<StockRow>& originArray() const { return m_origin; }  // in the list's own order
  QList<StockKey> stocks() const;                                        // the securities of `originArray`
  int IndexOf(const StockKey& stock) const;                              // in `array`, or -1
  virtual int GetStart() const { return 0; }                             // how many rows stand before the first one
  Callback<> m_changed;                                                  // set by the table

  // Reads the securities again. Rows that stay keep their quotes.
  virtual void reloadData() {}
  // Asks for all quotes, also while an earlier refresh is under way. `done` comes once, also after an error.
  void FetchInfo(Callback<> done = {});
  bool isFetching() const { return m_round.isRunning(); }

  int getSortColID() const { return m_sortColumn; }
  SortType getSortType() const { return m_sortType; }
  virtual bool sortsBy(int colid) const { return isSortableColumn(colid); }
  virtual void SetSortColID(int colid, SortType type);

  // Puts a security before the row `before` of the list's own order, or at the end. False when nothing has moved.
  bool moveStock(const StockKey& stock, int before);

 protected:
  void setStocks(const QList<StockKey>& stocks);
  // A row is new, or has a new quote: the place for the values that only a subclass knows.
  virtual void completeRow(StockRow& /*row*/) {}
  // A refresh has ended, and its rows are shown next.
  virtual void willShowQuotes(bool /*areWhole*/) {}

  // For lists that the server makes.
  virtual std::vector<QuoteRound::Request> startRequests();
  virtual void takeQuotes(const marketdata::BaseQuoteAnswer& answer, int place);
  virtual std::vector<StockRow> rowsToShow() const { return sortedRows(m_origin, m_sortColumn, m_sortType); }
  void setRows(std::vector<StockRow> rows);

 private:
  void showRows();
  void OnRoundEnded(bool isWhole);

  const std::vector<ZXGColumn> m_columns;
  const int m_atOnce;
  int m_sortColumn;
  SortType m_sortType = SortType::none;
  std::vector<StockRow> m_origin, m_shown;
  QHash<StockKey, size_t> m_places;  // in `m_origin`
  QuoteRound m_round;
  std::vector<Callback<>> m_waiting;
};
