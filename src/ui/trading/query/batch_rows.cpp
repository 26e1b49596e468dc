// The two lists of extensions in bulk, whose rows are edited, saved and deleted one by one. Only the list itself keeps
// the changes: the catalogue has no request for either.
#include <QMenu>

#include "platform/base/values.h"
#include "ui/trading/query/query_list.h"

namespace {

constexpr int kEditOrSaveColumn = -4, kDeleteOrCancelColumn = -5;
constexpr size_t kChoicePlace = 3, kValuePlace = 4;
constexpr int kMostAutomaticDays = 182;

void showBatchMode(TradeRow& row, bool isEditing) {
  row.set(kEditOrSaveColumn, isEditing ? QString("保存") : "编辑");
  row.set(kDeleteOrCancelColumn, isEditing ? QString("取消") : "删除");
  row.edits.clear();
}

}  // namespace

void ETradeUserInfoView::addBatchActions(TradeColumns& columns, const TradeRows& rows) const {
  if (columns.empty()) return;
  if (kind() == QueryKind::automaticExtensions && columns.size() > kValuePlace) {
    columns[kChoicePlace].minimumWidth = 200;
    columns[kValuePlace].minimumWidth = 100;
  }
  columns.push_back({.ncolid = kEditOrSaveColumn, .title = " 操作", .alignment = Qt::AlignHCenter, .isEditable = true});
  columns.push_back({.ncolid = kDeleteOrCancelColumn, .alignment = Qt::AlignHCenter, .isEditable = true});
  for (const TradeRowPtr& row : rows) showBatchMode(*row, false);
}

void ETradeUserInfoView::OperClickbut(const TradeRowPtr& row, int field) {
  const bool isEditing = row->text(kEditOrSaveColumn) == "保存", isAutomatic = kind() == QueryKind::automaticExtensions;
  const auto isAt = [&](size_t place) {
    return isEditing && place < columns().size() && columns()[place].ncolid == field;
  };

  if (field == kDeleteOrCancelColumn && !isEditing) {
    TradeRows rest = rawDataArray();
    std::erase(rest, row);
    showRows(TradeColumns(columns()), rest);
  } else if (field == kEditOrSaveColumn || field == kDeleteOrCancelColumn) {
    if (field == kEditOrSaveColumn)
      for (const auto [edited, text] : row->edits.asKeyValueRange()) row->set(edited, text);
    showBatchMode(*row, !isEditing);
    rowsChanged();
  } else if (isAt(kValuePlace)) {
    editCell(row, field, {.maxLength = isAutomatic ? 3 : 8},
             {this, [=, this](const TradeRowPtr& edited, const QString& text) {
                const bool isOutOfRange = isAutomatic && (intOf(text) < 1 || intOf(text) > kMostAutomaticDays);
                keepEdit(edited, isOutOfRange ? QString::number(kMostAutomaticDays) : text, field);
              }});
  } else if (isAt(kChoicePlace) && isAutomatic) {
    static const QStringList m_zqbzArr = {"不自动展期", "自动展期(原期限模式)", "自动展期(自动补足模式)"};
    auto* menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const QString& choice : m_zqbzArr) menu->addAction(choice, this, [=, this] { keepEdit(row, choice, field); });
    menu->popup(QCursor::pos());
  }
}
