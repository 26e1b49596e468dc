/*
 * Builds the menu entries that put one security into a group. Each entry carries a copy of its
 * group and hands it to a callback, and a group newly made in the dialog goes to the same
 * callback. `appendGroupMenu` supplies one that adds the security, while `appendGroupChoices`
 * takes the caller's.
 */
#include "ui/shell/groups/group_menu.h"

#include <QCoreApplication>
#include <QMenu>

#include "ui/services/app_services.h"
#include "ui/shell/groups/new_group_dialog.h"

namespace {

void appendGroupEntry(QMenu& menu, QString title, const StockGroup& group, const GroupStock& stock,
                      const Callback<const StockGroup&>& chosen) {
  // Qt reads a single "&" as the mark of a shortcut: a group "A&B" would be shown without it.
  QAction* entry = menu.addAction(title.replace("&", "&&"));
  const bool isMember = VyrZXGManager::isInZXG(stock.code, stock.setcode, group.key);
  // Entries of other groups get no empty box. A ticked entry can still be chosen, and `chosen`
  // then runs as for any other.
  entry->setCheckable(isMember);
  entry->setChecked(isMember);
  QObject::connect(entry, &QAction::triggered, entry, [chosen, group] { chosen(group); });
}

}  // namespace

void appendGroupChoices(QMenu& menu, const QList<StockGroup>& groups, const GroupStock& stock,
                        const Callback<const StockGroup&>& chosen) {
  for (const StockGroup& group : groups) appendGroupEntry(menu, group.name, group, stock, chosen);
  // The limit counts all of the user's groups, not `groups`, which may be only some of them.
  if (VyrZXGManager::customGroups().size() >= kMostCustomGroups) return;
  if (!groups.isEmpty()) menu.addSeparator();
  QObject::connect(menu.addAction("新建分组"), &QAction::triggered, &menu,
                   [chosen] { AddNewZxgGroup(NewGroup::quiet, chosen); });
}

void appendGroupMenu(QMenu& menu, const QString& code, int setcode) {
  // The menu is destroyed by the time the user has named a new group.
  const Callback<const StockGroup&> add(QCoreApplication::instance(), [code, setcode](const StockGroup& group) {
    // A synchronisation may delete a group while the menu is open.
    if (!VyrZXGManager::allGroups().contains(group))
      return appServices().popAlertInfo("分组\"" + group.name + "\"已不存在,添加失败!");
    VyrZXGManager::AddZXG(code, setcode, {}, group.key);
  });
  const GroupStock stock{setcode, code};
  appendGroupEntry(menu, "添加到自选股", {kDefaultGroup, kDefaultGroupName}, stock, add);
  appendGroupChoices(*menu.addMenu("添加到分组"), VyrZXGManager::customGroups(), stock, add);
}
