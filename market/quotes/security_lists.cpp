// Quotes of named securities, sorted pages of a domain, and the search by code, initials or name.
#include <algorithm>
#include <span>
#include <tuple>

#include "foundation/text/ascii.h"
#include "market/quotes/handlers.h"
#include "market/quotes/quote_fields.h"
#include "marketdata/quote_columns.h"

namespace market {

namespace ColumnId = marketdata::ColumnId;
using marketdata::QuoteField;

namespace {

constexpr int wholeMainland = 6;

// Columns of the client's list by which it sorts; all others mean the change in percent.
struct SortColumn {
  int column;
  QuoteField field;
};
constexpr SortColumn sortColumns[] = {{ColumnId::previousClose, QuoteField::previousClose},
                                      {ColumnId::open, QuoteField::open},
                                      {ColumnId::high, QuoteField::high},
                                      {ColumnId::low, QuoteField::low},
                                      {ColumnId::volume, QuoteField::volume},
                                      {ColumnId::amount, QuoteField::amount},
                                      {ColumnId::lastVolume, QuoteField::lastVolume},
                                      {ColumnId::priceEarnings, QuoteField::priceEarnings},
                                      {ColumnId::volumeRatio, QuoteField::volumeRatio},
                                      {ColumnId::turnoverRate, QuoteField::turnoverRate},
                                      {ColumnId::floatCapital, QuoteField::floatCapital},
                                      {ColumnId::totalValue, QuoteField::totalValue},
                                      {ColumnId::riseSpeed, QuoteField::riseSpeed},
                                      {ColumnId::totalCapital, QuoteField::totalCapital},
                                      {ColumnId::earningsPerShare, QuoteField::earningsPerShare},
                                      {ColumnId::netAssetsPerShare, QuoteField::netAssetsPerShare},
                                      {ColumnId::priceToBook, QuoteField::priceToBook}};

// As the client shows it without a trade: until the opening auction ends, the price at which it would match, which both
// sides show; else the previous close.
double priceOf(World& world, const Security& security) {
  const auto field = [&](QuoteField name) { return fieldOf(world, security, name); };
  if (const double last = field(QuoteField::last); last != 0) return last;
  const double bid = field(QuoteField::bid);
  return bid != 0 && bid == field(QuoteField::ask) ? bid : field(QuoteField::previousClose);
}

double sortValue(World& world, const Security& security, int column) {
  const auto field = [&](QuoteField name) { return fieldOf(world, security, name); };
  const auto sorted = std::ranges::find(sortColumns, column, &SortColumn::column);
  if (sorted != std::end(sortColumns)) return field(sorted->field);
  const double close = field(QuoteField::previousClose), last = field(QuoteField::last);
  if (column == ColumnId::amplitude) return (field(QuoteField::high) - field(QuoteField::low)) / close;
  if (column == ColumnId::floatValue) return (last != 0 ? last : close) * double(security.floatShares);
  const double price = priceOf(world, security);
  if (column == ColumnId::last) return price;
  return column == ColumnId::change ? price - close : price / close - 1;
}

// The sector or index whose members a domain lists: 20000 + n is 880nnn.
const Security* listIndex(const World& world, int domain) {
  struct Base {
    int domain, market;
    std::string_view prefix;
  };
  constexpr Base bases[] = {
      {20'000, 1, "880"}, {21'000, 1, "881"}, {30'000, 0, "399"}, {31'000, 1, "000"}, {32'000, 2, "899"}};
  for (const Base& base : bases) {
    const int number = domain - base.domain;
    if (number < 0 || number > 999) continue;
    std::string code = std::to_string(1000 + number).replace(0, 1, base.prefix);
    if (base.domain == 31'000 && number == 999) code = "999999";
    return world.find(base.market, code);
  }
  return nullptr;
}

bool isIn(int domain, const Security& security, bool withBeijing) {
  const Kind kind = security.kind;
  const bool share = kind <= Kind::star;
  switch (domain) {
    case wholeMainland: return share || (withBeijing && kind == Kind::beijing);
    case 11'001: return share && security.market == 1;
    case 11'002: return share && security.market == 0;
    case 11'003: return kind == Kind::beijing;
    case 11'004: return kind == Kind::index && security.market <= 2;
    case 11'005: return kind == Kind::chiNext;
    case 11'006: return kind == Kind::star;
    case 11'007: return security.market == 0 && security.code.starts_with("002");
    case 11'008: return kind == Kind::sector && security.code.starts_with("881");
    case 11'009: return kind == Kind::sector && security.code.starts_with("880");
    case 11'010: return kind == Kind::hongKong;
    default: return false;
  }
}

std::vector<const Security*> securitiesOf(const World& world, const marketdata::QuoteListRequest& request) {
  if (const Security* index = listIndex(world, request.domain)) return world.members(*index);
  std::vector<const Security*> found;
  for (const Security& security : world.securities())
    if (isIn(request.domain, security, request.withBeijing)) found.push_back(&security);
  return found;
}

bool byCode(const Security* one, const Security* other) {
  return std::tie(one->market, one->code) < std::tie(other->market, other->code);
}

// Equal values go by market and code, so that pages never repeat a row.
void sort(World& world, std::vector<const Security*>& securities, int column, bool descending) {
  std::sort(securities.begin(), securities.end(), byCode);
  if (column == ColumnId::code || column == ColumnId::name) {
    const auto text = [column](const Security* security) {
      return column == ColumnId::name ? security->initials : security->code;
    };
    std::stable_sort(securities.begin(), securities.end(), [&](const Security* one, const Security* other) {
      return descending ? text(other) < text(one) : text(one) < text(other);
    });
    return;
  }
  std::vector<std::pair<double, const Security*>> values;
  for (const Security* security : securities) values.emplace_back(sortValue(world, *security, column), security);
  std::stable_sort(values.begin(), values.end(), [descending](const auto& one, const auto& other) {
    return descending ? other.first < one.first : one.first < other.first;
  });
  std::transform(values.begin(), values.end(), securities.begin(), [](const auto& value) { return value.second; });
}

// `key` is the security as the client named it.
marketdata::QuoteRow rowOf(World& world, const Security& security, const marketdata::SecurityKey& key,
                           marketdata::QuoteFields fields) {
  marketdata::QuoteRow row;
  row.security = key;
  row.name = security.name;
  for (int bit = 0; bit < 64; ++bit)
    if (const auto field = QuoteField(bit); fields.has(field)) row.set(field, fieldOf(world, security, field));
  return row;
}

std::size_t rowsInPacket(marketdata::QuoteFields fields) { return mostEntries(68 + 4 * fields.size()); }

enum class Match { no, name, initials, code };

Match matchOf(const Security& security, const std::string& text) {
  std::string upper = text;
  std::transform(upper.begin(), upper.end(), upper.begin(), ascii::toUpper);
  if (security.code.starts_with(upper)) return Match::code;
  if (security.initials.starts_with(upper)) return Match::initials;
  return security.name.find(text) != std::string::npos ? Match::name : Match::no;
}

bool isSearched(const Security& security, const marketdata::SymbolSearchRequest& search) {
  if (search.market) return *search.market == security.market;
  if (!search.byClass) return true;
  switch (security.kind) {
    case Kind::hongKong:
    case Kind::warrant: return search.hongKong;
    case Kind::future:
    case Kind::indexFuture: return search.futures;
    case Kind::unitedStates: return search.unitedStates;
    case Kind::option:
    case Kind::currency: return search.others;
    default: return security.market == 27 ? search.hongKong : search.mainland;
  }
}

// Shares before funds before the rest.
int orderOf(Kind kind) {
  return isShare(kind) || kind == Kind::hongKong || kind == Kind::unitedStates ? 0 : kind == Kind::fund ? 1 : 2;
}

// Tickets ask for a typed code under -1, anywhere on the mainland, or under -2, in Hong Kong connect.
marketdata::SecurityKey withMarket(const World& world, const marketdata::SecurityKey& key) {
  constexpr int mainland = -1, connect = -2, hongKongConnect = 71;
  if (key.market == connect) return {hongKongConnect, key.code};
  if (key.market == mainland)
    for (const int market : {0, 1, 2})
      if (world.find(market, key.code)) return {market, key.code};
  return key;
}

}  // namespace

marketdata::BaseQuoteAnswer answer(World& world, const marketdata::BaseQuoteRequest& request) {
  marketdata::BaseQuoteAnswer answer{.fields = request.fields};
  for (const marketdata::SecurityKey& asked : request.securities) {
    const marketdata::SecurityKey key = withMarket(world, asked);
    if (const Security* security = find(world, key))
      answer.rows.push_back(rowOf(world, *security, key, request.fields));
  }
  return answer;
}

marketdata::BaseQuoteAnswer answer(World& world, const marketdata::QuoteListRequest& request) {
  std::vector<const Security*> securities = securitiesOf(world, request);
  const bool own = request.order == marketdata::QuoteListRequest::own;
  sort(world, securities, own ? ColumnId::code : request.sortColumn,
       request.order == marketdata::QuoteListRequest::descending);

  marketdata::BaseQuoteAnswer answer{.fields = request.fields};
  const std::size_t start = std::min(std::size_t(std::max(request.start, 0)), securities.size());
  const std::size_t wanted = std::min(std::size_t(std::max(request.wanted, 0)), rowsInPacket(request.fields));
  for (const Security* security : std::span(securities).subspan(start, std::min(wanted, securities.size() - start)))
    answer.rows.push_back(rowOf(world, *security, {security->market, security->code}, request.fields));
  return answer;
}

marketdata::SymbolSearchAnswer answer(World& world, const marketdata::SymbolSearchRequest& request) {
  std::vector<std::pair<int, const Security*>> found;
  for (const Security& security : world.securities()) {
    const Match match = request.text.empty() ? Match::no : matchOf(security, request.text);
    if (match != Match::no && isSearched(security, request))
      found.emplace_back(-int(match) * 10 + orderOf(security.kind), &security);
  }
  std::stable_sort(found.begin(), found.end(), [&](const auto& one, const auto& other) {
    const auto rank = [&](const auto& entry) {
      const bool first = request.hongKongFirst && entry.second->kind == Kind::hongKong;
      return std::pair(!first, entry.first);
    };
    return rank(one) < rank(other);
  });

  marketdata::SymbolSearchAnswer answer;
  const std::size_t start = std::min(std::size_t(std::max(request.offset, 0)), found.size());
  const std::size_t count =
      std::min<std::size_t>(std::size_t(std::clamp(request.wanted, 0, 200)), found.size() - start);
  for (const auto& [rank, security] : std::span(found).subspan(start, count))
    answer.symbols.push_back({{security->market, security->code}, security->name, security->initials});
  return answer;
}

}  // namespace market
