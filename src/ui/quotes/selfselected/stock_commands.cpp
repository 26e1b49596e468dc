// The commands of a group's table. They change the group; the table updates on the resulting notice, like every other
// table.
#include <QMenu>

#include "platform/alert.h"
#include "ui/quotes/selfselected/stock_table.h"
#include "ui/services/app_services.h"
#include "ui/shell/groups/group_menu.h"

namespace {

void addRowCommand(QMenu& menu, const QString& title, const Callback<>& command) {
  QObject::connect(menu.addAction(title), &QAction::triggered, &menu, command);
}

}  // namespace

void VyrZXGTableViewController::fillMenu(QMenu& menu, const StockRow* row) {
  using Self = VyrZXGTableViewController;
  if (row) {
    const StockKey stock = row->stock;
    QList<StockGroup> others = VyrZXGManager::allGroups();
    others.removeIf([this](const StockGroup& group) { return group.key == m_group.key; });
    addRowCommand(menu, "删除", {this, &Self::zxgDelete, stock});
    menu.addSeparator();
    appendGroupChoices(*menu.addMenu("复制到"), others, stock, {this, &Self::copyZXGToGroup, stock});
    appendGroupChoices(*menu.addMenu("移动到"), others, stock, {this, &Self::moveZXGToGroup, stock});
    menu.addSeparator();
    addRowCommand(menu, "移到最前", {this, &Self::moveToTop, stock});
    menu.addSeparator();
  }
  if (!source().array().empty()) addRowCommand(menu, "全部删除", {this, &Self::zxgDeleteAll});
}

void VyrZXGTableViewController::OnAddRowClicked() { appServices().PopKeyGuy(true, m_group.key, {}); }

void VyrZXGTableViewController::OnRowDropped(const StockKey& stock, int before) { zxgItems().reorder(stock, before); }

void VyrZXGTableViewController::zxgDelete(const StockKey& stock) {
  VyrZXGManager::deleteZXGFromGroup({m_group.key}, stock.code, stock.setcode);
}

void VyrZXGTableViewController::copyZXGToGroup(const StockGroup& target, const StockKey& stock) {
  VyrZXGManager::AddZXG(stock.code, stock.setcode, {}, target.key);
}

// A security is removed from this group only after it was added to the other one.
void VyrZXGTableViewController::moveZXGToGroup(const StockGroup& target, const StockKey& stock) {
  copyZXGToGroup(target, stock);
  if (VyrZXGManager::isInZXG(stock.code, stock.setcode, target.key)) zxgDelete(stock);
}

void VyrZXGTableViewController::moveToTop(const StockKey& stock) {
  if (source().getSortType() != SortType::none) return showAlert({.text = "排序模式下不支持【移到最前】功能"});
  zxgItems().reorder(stock, 0);
}

void VyrZXGTableViewController::zxgDeleteAll() {
  showAlert({.text = "提示",
             .detail = "你确定要删除【" + m_group.name + "】分组中的所有自选股吗?",
             .buttons = {"确定", "取消"}},
            this, &VyrZXGTableViewController::OnDeleteAllZxgInGroup);
}

void VyrZXGTableViewController::OnDeleteAllZxgInGroup(int button) {
  if (button == 0) VyrZXGManager::deleteAllZXGFromGroup({m_group.key});
}
