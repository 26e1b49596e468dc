#include "ui/quotes/selfselected/stock_list.h"

#include <QDate>

#include "trading/account_records.h"
#include "ui/shell/groups/added_prices.h"

NSZXGArrayDataSource::NSZXGArrayDataSource(const StockGroup& group, bool isCompact)
    : StockSource(watchListColumns(isCompact), kStocksInRequest),
      m_group(group),
      m_additions(AddedPrices::ofGroup(group.key)) {}

void NSZXGArrayDataSource::reloadData() {
  setStocks(VyrZXGManager::stocksOf(m_group.key));
  const int count = int(originArray().size());
  if (std::exchange(m_ntotalnum, count) != count)
    NotificationCenter::shared().post(GroupNotice::counted, nullptr,
                                      {{"TOTALNUM", count}, {"GROUPNAME", m_group.key}, {"TITLE", m_group.name}});
}

// The whole list is written, so it is read first: entries that were added meanwhile must not be lost.
void NSZXGArrayDataSource::reorder(const StockKey& stock, int before) {
  reloadData();
  if (moveStock(stock, before) && !saveData()) reloadData();
}

bool NSZXGArrayDataSource::saveData() { return VyrZXGManager::replaceStocks(m_group.key, stocks()); }

void NSZXGArrayDataSource::takeQuotes(const marketdata::BaseQuoteAnswer& answer, int place) {
  for (const marketdata::QuoteRow& quote : answer.rows) {
    const StockKey stock = keyOf(quote.security);
    // The quote may be for a security that has left the group meanwhile.
    if (m_additions->find(stock) || !VyrZXGManager::isInZXG(stock.code, stock.setcode, m_group.key)) continue;
    StockRow row = StockRow::of(stock);
    row.takeQuote(quote);
    m_additions->note(stock, exchangeDate(), QString::number(row.traded, 'f', row.decimals));
  }
  StockSource::takeQuotes(answer, place);
}

void NSZXGArrayDataSource::completeRow(StockRow& row) {
  const Addition addition = m_additions->find(row.stock).value_or(Addition());
  row.addedDate = addition.date;
  row.addedPrice = addition.price;
}

void NSZXGArrayDataSource::willShowQuotes(bool /*areWhole*/) { m_additions->save(); }
