// `AHBlockInfo`: the companies of config/ahblock.xml, which are listed both in Hong Kong and on the mainland.
// For plug-ins and editions; nothing here uses it.
#pragma once

#include <QString>

#include "securities/related_shares.h"

class AHBlockInfo {
 public:
  static AHBlockInfo& sharedInstance();  // owned by the core object
  AHBlockInfo() { initXML(); }

  void initXML();  // a missing or damaged file gives no pairs

  // The share on the other side, by the code alone; null when there is none.
  const securities::ListedCode* GetHStock(const QString& code) const { return m_table.inHongKong(code.toStdString()); }
  const securities::ListedCode* GetABStock(const QString& code) const { return m_table.onMainland(code.toStdString()); }
  const std::vector<securities::RelatedShares>& ahInfo() const { return m_table.pairs(); }

 private:
  securities::RelatedSharesTable m_table;
};
