// `NSZXGArrayDataSource`: the rows of one of the user's groups, with the date and the price at which each came in.
#pragma once

#include <memory>

#include "ui/quotes/lists/stock_source.h"

class AddedPrices;

constexpr int kStocksInRequest = 20;  // of a refresh

class NSZXGArrayDataSource : public StockSource {
 public:
  // It has no rows before its first `reloadData`.
  NSZXGArrayDataSource(const StockGroup& group, bool isCompact);

  const StockGroup& group() const { return m_group; }

  void reloadData() override;
  // Moves a security before the row `before` of the group's own order, both in memory and on the disk, or not at all.
  void reorder(const StockKey& stock, int before);

 private:
  // A security that came in without a price gets that of its first quote.
  void takeQuotes(const marketdata::BaseQuoteAnswer& answer, int place) override;
  void completeRow(StockRow& row) override;
  void willShowQuotes(bool areWhole) override;
  bool saveData();

  const StockGroup m_group;
  const std::shared_ptr<AddedPrices> m_additions;
  int m_ntotalnum = 0;  // as last announced
};
