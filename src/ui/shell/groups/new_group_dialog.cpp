/*
 * Asks for a group's name in an alert with a text field, makes the group and reports it.
 * `AddNewZxgGroup` only checks the limit and opens the alert; the rest happens in `OnAnswer` after
 * a button is pressed.
 */
#include "ui/shell/groups/new_group_dialog.h"

#include <QLineEdit>
#include <memory>

#include "platform/alert.h"
#include "platform/owned.h"

namespace {

void refuseGroupName(GroupRefusal refusal) {
  // `told` matches neither line, so that one failure doesn't open two alerts.
  if (refusal == GroupRefusal::invalid) showAlert({.text = "输入不合规范，添加分组失败!"});
  if (refusal == GroupRefusal::taken) showAlert({.text = "添加失败，已有相同组名或拼音首字母相同!"});
}

// Lives as long as its alert is open.
class GroupNameQuestion {
 public:
  GroupNameQuestion(NewGroup kind, Callback<const StockGroup&> created) : m_kind(kind), m_created(std::move(created)) {
    m_field->setMinimumSize(200, 24);
    m_field->setPlaceholderText("请输入中文或者英文");
  }

  QLineEdit* field() const { return m_field.get(); }

  void OnAnswer(int button) {
    // Button 0 is the first one given to `showAlert`, "确定"; any other answer makes no group.
    if (button != 0 || !m_field) return;
    const QString name = m_field->text();
    // Only this test drops the spaces. A name of spaces alone is refused, while " A" goes on to
    // `createGroup` as it was typed.
    if (QString(name).remove(' ').isEmpty()) return refuseGroupName(GroupRefusal::invalid);
    if (name.startsWith("SYS_")) return showAlert({.text = "SYS_ 前缀是系统内部使用分组，添加分组失败!"});
    GroupRefusal refusal{};
    const std::optional<StockGroup> group = VyrZXGManager::createGroup(name, &refusal);
    if (!group) return refuseGroupName(refusal);
    // The notice goes out before `created` runs, so screens know the group by the time that a
    // security is put into it.
    NotificationCenter::shared().post(m_kind == NewGroup::shown ? GroupNotice::added : GroupNotice::addedQuietly,
                                      group->name, {{GroupNotice::groupKey, group->key}});
    m_created(*group);
  }

 private:
  const NewGroup m_kind;
  const Callback<const StockGroup&> m_created;
  Owned<QLineEdit> m_field = new QLineEdit;
};

}  // namespace

void AddNewZxgGroup(NewGroup kind, Callback<const StockGroup&> created) {
  if (VyrZXGManager::customGroups().size() >= kMostCustomGroups)
    return showAlert({.text = QStringLiteral("目前只支持%1组自定义分组!").arg(kMostCustomGroups)});
  const auto question = std::make_shared<GroupNameQuestion>(kind, std::move(created));
  showAlert({.text = "请输入分组名称", .buttons = {"确定", "取消"}, .field = question->field()}, question,
            &GroupNameQuestion::OnAnswer);
}
