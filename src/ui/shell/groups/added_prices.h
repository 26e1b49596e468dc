// When each security entered a group, and at what price: the property list "<key>.blkdict" beside the group's list.
//
//   "1600000"   "20240105|10.00"     markets 0 to 2: the digit, then the code
//   "31#00700"  "20240108|292.20"    every other market
//
// All users of a group share one object, so that none overwrites another's change with stale data.
#pragma once

#include <QDate>
#include <QString>
#include <QVariantMap>
#include <memory>
#include <optional>

#include "ui/shell/groups/stock_groups.h"

struct Addition {
  int date = 0;  // YYYYMMDD
  float price = 0;
};

class AddedPrices {
 public:
  // For a key that can't name a file the object keeps nothing on the disk.
  static std::shared_ptr<AddedPrices> ofGroup(const QString& group);
  // All objects read their files again.
  static void reloadAll();

  explicit AddedPrices(QString path);

  // Nothing without an entry, and for one without a price.
  std::optional<Addition> find(const GroupStock& stock) const;
  // Only the first addition that has a price is kept.
  void note(const GroupStock& stock, const QDate& date, const QString& price);
  void remove(const GroupStock& stock);
  void keepOnly(const QList<GroupStock>& stocks);

  // Writes the file when something has changed. After a failure the next call tries again.
  void save();
  void removeFile();

 private:
  void load();

  const QString m_path;
  QVariantMap m_entries;
  bool m_isChanged = false;
};
