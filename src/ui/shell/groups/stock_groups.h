// `VyrZXGManager`: how every screen reads and changes the user's groups of securities (the watch lists).
//
//   VyrZXGManager::AddZXG("600000", 1, "蓝豆电子", kDefaultGroup);
//
// A group is named by its key. Each change is on the disk when it returns, keeps the dates and prices of additions
// (added_prices.h) in step, and posts its notice (group_notices.h): callers post none. When a change is refused or
// can't be written the result is false, and the user has been told why.
#pragma once

#include <QList>
#include <QString>
#include <QStringList>
#include <optional>

#include "ui/shell/groups/group_notices.h"

inline const QString kDefaultGroup = QStringLiteral("zxg");
inline const QString kDefaultGroupName = QStringLiteral("自选股");

struct StockGroup {
  QString key{};
  QString name{};  // as the user sees it

  bool operator==(const StockGroup&) const = default;
};

struct GroupStock {
  int setcode = 0;
  QString code{};

  bool operator==(const GroupStock&) const = default;
  friend size_t qHash(const GroupStock& stock, size_t seed = 0) {
    return qHash(stock.code, seed + size_t(stock.setcode));
  }
};

enum class GroupRefusal {
  taken,    // the name, or another one with its initials
  invalid,  // too long, or with a character that has no initial
  told,     // a limit or a file error, which the user has already been told of
};

namespace VyrZXGManager {

// --- groups ---

QList<StockGroup> customGroups();
QList<StockGroup> allGroups();  // the default group, then the custom ones
// Posts nothing: see new_group_dialog.h. `refusal` receives the reason when no group is made.
std::optional<StockGroup> createGroup(const QString& name, GroupRefusal* refusal = nullptr);
bool deleteGroup(const StockGroup& group);
// After the files were changed from outside.
void reloadGroups();

// --- securities; an empty key stands for the default group, and the market of the connect for Hong Kong's own ---

QList<GroupStock> stocksOf(const QString& group);
int stockCountOf(const QString& group);
// Cheap enough for every row of a table. The zones 8001 to 8006 stand for the default group, too.
bool isInZXG(const QString& code, int setcode, const QString& group);
// The keys of the groups that hold the security, in the order of `allGroups`.
QStringList getZXGGroupName(const QString& code, int setcode);

// True when the group holds the security afterwards.
bool AddZXG(const QString& code, int setcode, const QString& name, const QString& group);
bool deleteZXGFromGroup(const QStringList& groups, const QString& code, int setcode);
bool deleteAllZXGFromGroup(const QStringList& groups);
// For many changes in a row, which the caller announces once: these two post nothing.
bool AddZXG2(const QString& code, int setcode, const QString& name, const QString& group);
bool deleteAllZXGFromGroup2(const QStringList& groups);
// Gives the group these securities in this order, in one write.
bool replaceStocks(const QString& group, const QList<GroupStock>& stocks);

// --- kinds of markets ---

bool isHuShenStock(qint64 setcode);      // the mainland's exchanges and its funds
bool isOnlyHuShenStock(qint64 setcode);  // the exchanges alone
bool isQiHuoStock(qint64 setcode);       // futures
bool isHKStock(qint64 setcode);
bool isOnlyHKStock(qint64 setcode);  // without the indexes
bool isUSStock(qint64 setcode);
bool isZsStock(int setcode, const QString& code);  // an index

}  // namespace VyrZXGManager
