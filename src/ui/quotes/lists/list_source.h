// `VyrMultiStockDataSource`: the rows of one zone of "config/hqzoneinfo2.xml". They are, the first that fits:
//
//   the securities viewed last    the zone "bk_history"
//   the zone's own securities     sorted here
//   one page of a domain          sorted by the server, which doesn't tell how many rows there are
#pragma once

#include "ui/quotes/lists/stock_source.h"
#include "ui/shell/core/zones.h"

inline constexpr QLatin1String kViewedLastZone("bk_history");

// The zone of the lists' file, else that of the core object; nothing for an unknown one.
std::optional<Zone> GetZone(const QString& zoneId);
// The first that exists: the set `setName`, the zone's own columns, the set that it names, the set of its ID, "HQGG".
ColumnSet GetColumns(const Zone& zone, const QString& setName = {});
// Those of a ranking: few, and the sort column among them.
ColumnSet rankingColumns(const Zone& zone);

class VyrMultiStockDataSource : public StockSource {
 public:
  static constexpr int kMostRows = 240;

  VyrMultiStockDataSource(Zone zone, ColumnSet columns);

  const Zone& zone() const { return m_zone; }
  bool isViewedLast() const { return m_zone.zoneID == kViewedLastZone; }
  bool isServerList() const { return !isViewedLast() && m_zone.StkInfoList.isEmpty() && m_zone.ndomainid != 0; }

  // The rows that fit on the screen. True when a server's list wants a refresh for it.
  bool SetShowRows(int rows);
  // A server's list stays on its last and on its first page. `done` comes in any case.
  void PageDown(Callback<> done = {});
  void PageUp(Callback<> done = {});

  int GetStart() const override { return m_start; }
  void reloadData() override;
  bool sortsBy(int colid) const override;
  void SetSortColID(int colid, SortType type) override;

 protected:
  std::vector<QuoteRound::Request> startRequests() override;
  void takeQuotes(const marketdata::BaseQuoteAnswer& answer, int place) override;
  void willShowQuotes(bool areWhole) override;
  std::vector<StockRow> rowsToShow() const override;

 private:
  const Zone m_zone;
  int m_rows = 30;
  int m_start = 0;        // of the page that is shown
  int m_wantedStart = 0;  // of the one that is asked for
  int m_wantedRows = 0;
  bool m_isLastPage = true;
  std::vector<std::vector<marketdata::QuoteRow>> m_parts;  // the answers of the running refresh
};
