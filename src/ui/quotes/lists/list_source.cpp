/*
 * Looks up zones and column sets, and fills a stock table either with a fixed set of securities or
 * with pages that the server has sorted. For a server's list, paging moves just m_wantedStart;
 * startRequests() cuts that page into requests, takeQuotes() files each answer under its request's
 * place, and willShowQuotes() joins the parts and moves m_start once they are whole. So m_start
 * fits the rows on show, while m_wantedStart may run ahead of it. The other lists leave requests,
 * quotes and sorting to StockSource and get their securities in reloadData().
 */
#include "ui/quotes/lists/list_source.h"

#include <QSet>
#include <algorithm>

#include "settings/security_names.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/page/security_info.h"
#include "ui/shell/shell_notices.h"

namespace {

constexpr int kAllMainlandShares = 6;  // the domain to which Beijing can be added
// Each page turn cancels the previous refresh. Without a limit, a held key would never let a slow answer show.
constexpr int kMostPagesAhead = 4;

struct ListZones {
  const QHash<QString, Zone> byId = readZones("hqzoneinfo2.xml");
};

}  // namespace

std::optional<Zone> GetZone(const QString& zoneId) {
  VyrCore& core = VyrCore::sharedInstance();
  const QHash<QString, Zone>& zones = core.part<ListZones>().byId;
  if (zones.contains(zoneId)) return zones[zoneId];
  const Zone* other = core.GetZoneInfo(zoneId);
  return other ? std::optional(*other) : std::nullopt;
}

ColumnSet GetColumns(const Zone& zone, const QString& setName) {
  // An empty name counts as not found, so that a zone without a coltype falls through to the next
  // choice.
  const auto named = [](const QString& name) { return name.isEmpty() ? nullptr : GetColumnSet(name); };
  if (const ColumnSet* set = named(setName)) return *set;
  ColumnSet own{.sortColID = ColumnId::percent};
  for (const ShowCont& column : zone.ShowContList)
    own.columns.push_back(withUnit({column.name, column.nwidth, column.ncolid}));
  if (!own.columns.empty()) return own;
  for (const QString& name : {zone.coltype, zone.zoneID, QString("HQGG")})
    if (const ColumnSet* set = named(name)) return *set;
  own.columns = {{"代码", 70, ColumnId::code},
                 {"名称", 90, ColumnId::name},
                 {"涨幅%", 70, ColumnId::percent},
                 {"现价", 70, ColumnId::last}};
  return own;
}

ColumnSet rankingColumns(const Zone& zone) {
  ColumnSet set = GetColumns(zone, "HQPM");
  const std::vector<ZXGColumn> all = GetColumns(zone, "HQGG").columns;
  const auto sorted = std::ranges::find(all, zone.nsortcolid, &ZXGColumn::colid);
  // The sort column takes the place of the last one and keeps its width, so the ranking grows no
  // wider: code, name, last becomes code, name, amount for a zone sorted by amount. Nothing
  // changes if the column is there already, isn't found in `all` or is 0.
  if (zone.nsortcolid != 0 && sorted != all.end() && !set.columns.empty() &&
      std::ranges::count(set.columns, zone.nsortcolid, &ZXGColumn::colid) == 0)
    set.columns.back() = {sorted->name, set.columns.back().width, sorted->colid};
  return set;
}

VyrMultiStockDataSource::VyrMultiStockDataSource(Zone zone, ColumnSet columns)
    : StockSource(std::move(columns)), m_zone(std::move(zone)) {
  // The number comes from the zone, so it is cast to SortType only if it is one of the two orders;
  // others mean none.
  const bool isSorted = m_zone.nsorttype == int(SortType::descending) || m_zone.nsorttype == int(SortType::ascending);
  StockSource::SetSortColID(m_zone.nsortcolid != 0 ? m_zone.nsortcolid : getSortColID(),
                            isSorted ? SortType(m_zone.nsorttype) : SortType::none);
  VyrMultiStockDataSource::reloadData();
}

void VyrMultiStockDataSource::reloadData() {
  if (isServerList()) return;
  QList<StockKey> stocks;
  if (isViewedLast()) {
    for (const QVariant& entry : FrameConfigInfo::sharedInstance().getTabPersistents(kHistoryStocks).toList()) {
      const SecurityInfo security = SecurityInfo::fromMap(entry.toMap());
      stocks.append({security.setcode, security.code});
    }
  } else {
    ZQNameCache& names = ZQNameCache::sharedInstance();
    for (const StkInfo& security : m_zone.StkInfoList) {
      stocks.append({security.nsetcode, security.code});
      // The zone's name just fills a gap: one that the cache already has stays.
      if (!security.name.isEmpty() && names.GetZQName(security.code, unsigned(security.nsetcode)).isEmpty())
        names.UpdateZQInfo(security.code, unsigned(security.nsetcode), security.name);
    }
  }
  setStocks(stocks);
}

bool VyrMultiStockDataSource::sortsBy(int colid) const {
  return StockSource::sortsBy(colid) && !(isServerList() && colid == ColumnId::nameAndCode);
}

void VyrMultiStockDataSource::SetSortColID(int colid, SortType type) {
  // An offset means nothing in another order, so the next request begins at the top. m_start
  // follows with the answer.
  m_wantedStart = 0;
  StockSource::SetSortColID(colid, type);
}

// --- a list of the server ---

bool VyrMultiStockDataSource::SetShowRows(int rows) {
  rows = std::clamp(rows, 1, kMostRows);
  return std::exchange(m_rows, rows) != rows && isServerList();
}

void VyrMultiStockDataSource::PageDown(Callback<> done) {
  // With m_start 60 and 30 rows a page, the wanted start may run up to 180, and further turns do
  // nothing until an answer moves m_start. On the last page the limit is m_start itself, which
  // still lets a PageUp() be taken back.
  if (!isServerList() || m_wantedStart >= m_start + (m_isLastPage ? 0 : kMostPagesAhead * m_rows)) return done();
  m_wantedStart += m_rows;
  FetchInfo(std::move(done));
}

void VyrMultiStockDataSource::PageUp(Callback<> done) {
  if (!isServerList() || m_wantedStart == 0) return done();
  m_wantedStart = std::max(0, m_wantedStart - m_rows);
  FetchInfo(std::move(done));
}

std::vector<QuoteRound::Request> VyrMultiStockDataSource::startRequests() {
  if (!isServerList()) return StockSource::startRequests();
  constexpr int kAtOnce = marketdata::BaseQuoteRequest::mostSecurities;
  const int column = getSortColID() == ColumnId::changeAndPercent ? int(ColumnId::percent) : getSortColID();
  std::vector<QuoteRound::Request> requests;
  // If kAtOnce were 80, a page of 200 rows would make requests for 80, 80 and 40.
  for (int offset = 0; offset < m_rows; offset += kAtOnce)
    requests.push_back(QuoteRound::requestFor({.domain = m_zone.ndomainid,
                                               .subCode = m_zone.subcode.toStdString(),
                                               .sortColumn = getSortType() == SortType::none ? 0 : column,
                                               .start = m_wantedStart + offset,
                                               .wanted = std::min(kAtOnce, m_rows - offset),
                                               .order = int(getSortType()),
                                               .fields = kListFields,
                                               .withBeijing = m_zone.ndomainid == kAllMainlandShares},
                                              m_zone.nhosttype));
  // SetShowRows() may change m_rows while the answers are out, so the count that was asked for is
  // kept for willShowQuotes().
  m_wantedRows = m_rows;
  m_parts.assign(requests.size(), {});
  return requests;
}

void VyrMultiStockDataSource::takeQuotes(const marketdata::BaseQuoteAnswer& answer, int place) {
  if (!isServerList())
    StockSource::takeQuotes(answer, place);
  else if (place != QuoteRound::kLate)
    m_parts[size_t(place)] = answer.rows;
}

void VyrMultiStockDataSource::willShowQuotes(bool areWhole) {
  if (!isServerList()) return;
  std::vector<StockRow> rows;
  QSet<StockKey> seen;  // between two requests a security may have moved from one part into the next
  int count = 0;
  for (const auto& part : std::exchange(m_parts, {}))
    for (const marketdata::QuoteRow& quote : part) {
      const StockKey stock = keyOf(quote.security);
      // Skipped rows count too. If they didn't, a full page of 30 with one duplicate would give 29
      // and pass for the last page.
      if (++count > m_wantedRows || stock.code.isEmpty() || seen.contains(stock)) continue;
      seen.insert(stock);
      rows.emplace_back(StockRow::of(stock)).takeQuote(quote);
    }
  if (!areWhole) return;  // the next refresh asks for the wanted page again
  if (rows.empty() && m_wantedStart > m_start) {
    // Page turns that were faster than the answers may have gone past the end: the last page then lies in between.
    m_wantedStart = std::max(m_start, m_wantedStart - m_wantedRows);
    // Starting from 0 with 30 rows, a list of 50 asked for 120 steps back to 90, 60 and 30, where
    // it finds 20 rows. Back at m_start no request is needed, since its rows are still shown.
    if (m_wantedStart > m_start) FetchInfo();
    return;
  }
  m_start = m_wantedStart;
  m_isLastPage = count < m_wantedRows;
  setRows(std::move(rows));
}

std::vector<StockRow> VyrMultiStockDataSource::rowsToShow() const {
  return isServerList() ? originArray() : StockSource::rowsToShow();
}
