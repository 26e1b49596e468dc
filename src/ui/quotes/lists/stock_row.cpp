/*
 * Turns quote answers into the values of a list row, finds a row's number for a given column, and
 * sorts rows by one column. A row begins in `StockRow::of` with its name and kind, and `takeQuote`
 * then overwrites its quote values with each answer. Sorting, and the question whether a column
 * can be sorted, both go through `columnValue`, so what a column shows and what it sorts by can't
 * drift apart. The only state outside the rows is the cache of names, which `takeQuote` also
 * updates.
 */
#include "ui/quotes/lists/stock_row.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "securities/name_marks.h"
#include "settings/screen_texts.h"
#include "settings/security_names.h"
#include "ui/quotes/lists/column_set.h"

namespace {

// Prices are floating-point numbers, so one below this margin counts as absent instead of being
// compared with 0 exactly.
constexpr double kNoPrice = 0.00001;

// An entry here makes a column both readable and sortable. A column that shows change and percent
// together can sort by only one of them, and that is the percentage.
constexpr std::pair<int, double StockRow::*> kColumnValues[] = {
    {ColumnId::changeAndPercent, &StockRow::percent},
    {ColumnId::previousClose, &StockRow::close},
    {ColumnId::open, &StockRow::open},
    {ColumnId::high, &StockRow::high},
    {ColumnId::low, &StockRow::low},
    {ColumnId::last, &StockRow::last},
    {ColumnId::volume, &StockRow::volume},
    {ColumnId::amount, &StockRow::amount},
    {ColumnId::lastVolume, &StockRow::lastVolume},
    {ColumnId::change, &StockRow::change},
    {ColumnId::percent, &StockRow::percent},
    {ColumnId::amplitude, &StockRow::amplitude},
    {ColumnId::priceEarnings, &StockRow::priceEarnings},
    {ColumnId::volumeRatio, &StockRow::volumeRatio},
    {ColumnId::turnoverRate, &StockRow::turnoverRate},
    {ColumnId::floatCapital, &StockRow::floatCapital},
    {ColumnId::floatValue, &StockRow::floatValue},
    {ColumnId::totalValue, &StockRow::totalValue},
    {ColumnId::riseSpeed, &StockRow::riseSpeed},
    {ColumnId::totalCapital, &StockRow::totalCapital},
    {ColumnId::earningsPerShare, &StockRow::earningsPerShare},
    {ColumnId::netAssetsPerShare, &StockRow::netAssetsPerShare},
    {ColumnId::priceToBook, &StockRow::priceToBook},
    {ColumnId::addedPrice, &StockRow::addedPrice},
};

// Codes of digits by their value, and before all others.
bool isLowerCode(const QString& a, const QString& b) {
  // The kind decides before the value does, which keeps the order consistent for mixed lists:
  // "000002" comes before "600000" as 2 < 600000, and both come before any code with letters.
  const bool isNumberA = VyrUtil::isPhoneNum(a), isNumberB = VyrUtil::isPhoneNum(b);
  if (isNumberA != isNumberB) return isNumberA;
  return isNumberA ? a.toLongLong() < b.toLongLong() : a < b;
}

}  // namespace

StockKey keyOf(const marketdata::SecurityKey& security) {
  return {security.market, QString::fromStdString(security.code)};
}

// `isIndex` is set here and not by `takeQuote`, which relies on it. All numbers stay 0 and
// `hasQuote` false until the first quote.
StockRow StockRow::of(const StockKey& stock) {
  return {.stock = stock,
          .name = ZQNameCache::sharedInstance().GetZQName(stock.code, unsigned(stock.setcode)),
          .isIndex = VyrZXGManager::isZsStock(stock.setcode, stock.code)};
}

// The order of the steps matters, as later values are computed from members set earlier: `traded`
// and `last` need `close`, and the ratios need `traded`. The added date and price aren't touched,
// so they survive each refresh.
void StockRow::takeQuote(const marketdata::QuoteRow& quote) {
  using Field = marketdata::QuoteField;
  // NaN and infinity become 0: they would break the sorting of the rows.
  const auto value = [&](Field field) { return std::isfinite(quote.value(field)) ? quote.value(field) : 0; };
  // An answer without a name keeps the known one. The cache is told only of a name that differs,
  // so an ordinary refresh doesn't write to it.
  if (const QString given = QString::fromStdString(quote.name); !given.isEmpty() && given != name) {
    name = given;
    ZQNameCache::sharedInstance().UpdateZQInfo(stock.code, unsigned(stock.setcode), name);
  }
  hasQuote = true;
  decimals = quote.decimals();
  // Converting NaN to an integer is undefined in C++, so these casts depend on the filter in
  // `value`.
  flags = quint32(value(Field::flags));
  specialType = quint32(value(Field::specialType));
  const std::string_view letters =
      securities::nameMarks(quote.name, stock.setcode, quote.security.code, flags, specialType);
  // A string view need not end in a zero, so its length is passed along.
  marks = QString::fromUtf8(letters.data(), qsizetype(letters.size()));

  close = value(Field::previousClose);
  open = value(Field::open);
  high = value(Field::high);
  low = value(Field::low);
  const double bid = value(Field::bid);
  // With a previous close of 10, no last price, and bid and ask both at 10.5, `last` becomes 10.5
  // and `traded` stays 10. The row then shows a change of 0.5 and 5 percent, though nobody has
  // traded yet.
  const bool isUntraded = std::abs(value(Field::last)) < kNoPrice;
  traded = isUntraded ? close : value(Field::last);
  // Until an opening auction ends, both sides stand at the price at which it would match.
  last = isUntraded && bid > kNoPrice && bid == value(Field::ask) ? bid : traded;
  // Keeps the divisions below from a `close` of 0. A security without trades or an auction price
  // has `last` equal to `close`, and so a change of 0.
  const bool hasPrices = close > 0 && last > 0;
  change = hasPrices ? last - close : 0;
  percent = hasPrices ? change * 100 / close : 0;
  amplitude = hasPrices ? (high - low) * 100 / close : 0;
  riseSpeed = value(Field::riseSpeed);

  volume = value(Field::volume);
  lastVolume = value(Field::lastVolume);
  amount = value(Field::amount);
  volumeRatio = value(Field::volumeRatio);
  turnoverRate = value(Field::turnoverRate);

  priceEarnings = value(Field::priceEarnings);
  earningsPerShare = value(Field::earningsPerShare);
  netAssetsPerShare = value(Field::netAssetsPerShare);
  totalCapital = value(Field::totalCapital);
  floatCapital = value(Field::floatCapital);
  totalValue = value(Field::totalValue);
  // Both values use `traded`, so an auction price that nobody has paid doesn't move them. Net
  // assets of zero or less give 0 instead of a meaningless ratio.
  priceToBook = traded > kNoPrice && netAssetsPerShare > kNoPrice ? traded / netAssetsPerShare : 0;
  floatValue = isIndex ? 0 : traded * floatCapital;
}

std::optional<double> columnValue(const StockRow& row, int colid) {
  // These two aren't members of type double, so the table of members can't hold them. A date that
  // isn't known is returned as 0, not as nothing.
  if (colid == ColumnId::addedDate) return row.addedDate;
  if (colid == ColumnId::addedReturn) return row.addedReturn();
  for (const auto& [id, member] : kColumnValues)
    if (id == colid) return row.*member;
  return std::nullopt;
}

bool isSortableColumn(int colid) {
  // An empty row is enough, since the column alone decides whether there is a value. The test is
  // for presence: a value of 0 still counts as sortable.
  return colid == ColumnId::name || colid == ColumnId::nameAndCode || colid == ColumnId::code || columnValue({}, colid);
}

std::vector<StockRow> sortedRows(const std::vector<StockRow>& rows, int colid, SortType type) {
  if (type == SortType::none || !isSortableColumn(colid)) return rows;
  std::vector<double> values;
  // Each value is read once here rather than in every comparison. Text columns get a 0 that
  // `isLower` never looks at.
  for (const StockRow& row : rows) values.push_back(columnValue(row, colid).value_or(0));
  const auto isLower = [&](size_t a, size_t b) {
    if (colid == ColumnId::code) return isLowerCode(rows[a].stock.code, rows[b].stock.code);
    if (colid == ColumnId::name || colid == ColumnId::nameAndCode) return rows[a].name < rows[b].name;
    return values[a] < values[b];
  };
  std::vector<size_t> order(rows.size());
  std::iota(order.begin(), order.end(), size_t(0));
  // Falling order swaps the arguments instead of reversing the result, so that equal rows keep
  // their order both ways: A 1, B 3, C 3 becomes B, C, A and not C, B, A.
  std::ranges::stable_sort(
      order, [&](size_t a, size_t b) { return type == SortType::ascending ? isLower(a, b) : isLower(b, a); });
  std::vector<StockRow> sorted;
  sorted.reserve(rows.size());
  for (const size_t place : order) sorted.push_back(rows[place]);
  return sorted;
}
