/*
 * Walks through the user's groups, the present one first, and gathers their securities into one
 * list without repeats, adding the names from the name cache.
 */
#include "ui/quotes/multichart/watched_securities.h"

#include <QSet>

#include "settings/security_names.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/stock_groups.h"

QList<SecurityInfo> watchedSecurities(int most) {
  QStringList groups{VyrCore::sharedInstance().GetCustomSetting().m_zxgGroupName};
  for (const StockGroup& group : VyrZXGManager::allGroups())
    if (!groups.contains(group.key)) groups << group.key;

  QList<SecurityInfo> securities;
  QSet<GroupStock> listed;
  for (const QString& group : groups)
    for (const GroupStock& stock : VyrZXGManager::stocksOf(group)) {
      // Tested before adding, so a limit of 0 gives an empty list.
      if (securities.size() == most) return securities;
      if (listed.contains(stock)) continue;
      listed.insert(stock);
      securities.append(
          {stock.code, stock.setcode, ZQNameCache::sharedInstance().GetZQName(stock.code, unsigned(stock.setcode))});
    }
  return securities;
}
