/*
 * Keeps the rows twice, in the list's own order and as shown, and moves data from the first to the
 * second at set moments. Quotes go into `m_origin` as answers arrive, found through `m_places`;
 * `showRows` then rebuilds `m_shown` and tells the table. `m_places` must match `m_origin` at all
 * times, so both are replaced together in `setRows`.
 */
#include "ui/quotes/lists/stock_source.h"

#include <QSet>
#include <algorithm>

#include "settings/security_names.h"

StockSource::StockSource(ColumnSet columns, int atOnce)
    : m_columns(std::move(columns.columns)), m_atOnce(atOnce), m_sortColumn(columns.sortColID) {}

QList<StockKey> StockSource::stocks() const {
  QList<StockKey> keys;
  for (const StockRow& row : m_origin) keys.append(row.stock);
  return keys;
}

int StockSource::IndexOf(const StockKey& stock) const {
  const auto found = std::ranges::find(m_shown, stock, &StockRow::stock);
  return found == m_shown.end() ? -1 : int(found - m_shown.begin());
}

void StockSource::setStocks(const QList<StockKey>& stocks) {
  std::vector<StockRow> rows;
  QSet<StockKey> seen;
  for (const StockKey& stock : stocks) {
    if (stock.code.isEmpty() || seen.contains(stock)) continue;
    seen.insert(stock);
    // The old rows are still in place here, which is how a security that stays keeps its quote.
    // `setRows` may run only after this loop.
    const auto known = m_places.constFind(stock);
    completeRow(rows.emplace_back(known == m_places.cend() ? StockRow::of(stock) : m_origin[*known]));
  }
  setRows(std::move(rows));
  showRows();
}

void StockSource::setRows(std::vector<StockRow> rows) {
  m_origin = std::move(rows);
  m_places.clear();
  for (size_t place = 0; place < m_origin.size(); ++place) m_places.insert(m_origin[place].stock, place);
}

void StockSource::showRows() {
  m_shown = rowsToShow();
  m_changed();
}

void StockSource::SetSortColID(int colid, SortType type) {
  m_sortColumn = colid;
  m_sortType = type;
  showRows();
}

bool StockSource::moveStock(const StockKey& stock, int before) {
  QList<StockKey> order = stocks();
  // Taking the row out moves the later ones up by one: row 1 put before row 3 ends at 2. Before
  // row 1 or 2 it would stay where it is.
  const int from = int(order.indexOf(stock)), to = before > from ? before - 1 : before;
  if (from < 0 || to < 0 || to >= order.size() || to == from) return false;
  order.move(from, to);
  setStocks(order);
  return true;
}

void StockSource::FetchInfo(Callback<> done) {
  if (done) m_waiting.push_back(std::move(done));
  m_round.start(startRequests(), {this, &StockSource::takeQuotes}, {this, &StockSource::OnRoundEnded});
}

std::vector<QuoteRound::Request> StockSource::startRequests() {
  return QuoteRound::requestsFor(stocks(), kListFields, m_atOnce);
}

void StockSource::takeQuotes(const marketdata::BaseQuoteAnswer& answer, int /*place*/) {
  for (const marketdata::QuoteRow& quote : answer.rows) {
    // Rows are matched by security, not by position, and one that the list no longer holds is
    // skipped.
    const auto place = m_places.constFind(keyOf(quote.security));
    if (place == m_places.cend()) continue;
    m_origin[*place].takeQuote(quote);
    completeRow(m_origin[*place]);
  }
}

void StockSource::OnRoundEnded(bool isWhole) {
  // Emptied before the callbacks run, so that one which calls `FetchInfo` again waits for the next
  // round. They run after `showRows` and so see the new rows.
  const std::vector<Callback<>> waiting = std::exchange(m_waiting, {});
  willShowQuotes(isWhole);
  ZQNameCache::sharedInstance().flush();
  showRows();
  for (const Callback<>& done : waiting) done();
}
