// What the indicator picker does for a click on a formula.
#include "bridge/core_text.h"
#include "bridge/notices/popup_notice.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/engine/storage/source_protection.h"
#include "platform/alert.h"
#include "platform/base/notifications.h"
#include "settings/default_indicators.h"
#include "settings/screen_texts.h"
#include "ui/charts/formulas/formula_choices.h"
#include "ui/charts/formulas/indicator_picker.h"
#include "ui/charts/formulas/parameter_form.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/page/page_message.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/text_fields.h"

namespace {

// Position of 确定 in the `buttons` of both alerts below; the answer handlers get the position of
// the pressed button.
constexpr int kConfirmingButton = 0;

CMainCalcInterface& pickerEngine() { return VyrCore::sharedInstance().GetKRumb(); }

QString pickedName(const tag_INDEXINFO& formula) { return screenText(formula.acCode); }

void refuseEditing(const tag_INDEXINFO& formula, const QString& reason) {
  NotificationCenter::shared().post(kPopupInfo, VyrUtil::F(reason).arg(pickedName(formula)));
}

}  // namespace

void EVyrSelFxtZb::onCommand(PickerCommand command, int number) {
  const tag_INDEXINFO* formula = pickerEngine().GetFormula(0, number);
  // The list can be older than the engine's formulas. A number that no longer leads to a formula
  // rebuilds it instead of running the command.
  if (!formula) return Reload();
  // Choosing and the usual list pass on nothing but the name, which would lead to the other
  // formula if two share it. Editing and deleting find theirs by number and stay possible, so that
  // such a clash can be resolved.
  const bool isByName = command != PickerCommand::modify && command != PickerCommand::remove;
  if (isByName && !ownsItsName(*formula))
    return showFormHint(
        VyrUtil::F("已有另一个名为%1的指标，请先在“指标编辑”中为此公式改名。").arg(pickedName(*formula)), this);
  switch (command) {
    case PickerCommand::choose: return OnSelFxtZb(pickedName(*formula));
    case PickerCommand::parameters: return OnClickGsParam(*formula);
    case PickerCommand::modify: return OnModifyGs(*formula);
    case PickerCommand::remove: return OnDelYhzb(*formula);
    case PickerCommand::addToUsual: return OnClickFxtZb(pickedName(*formula), true);
    case PickerCommand::takeOffUsual: return OnClickFxtZb(pickedName(*formula), false);
  }
}

void EVyrSelFxtZb::OnSelFxtZb(const QString& name) {
  // Without a callback there is no pane waiting for a choice, and the window stays open.
  if (!m_chosen) return showFormHint(VyrUtil::F("这里只管理公式。要换指标，请点图中指标名称左边的小三角。"), this);
  VyrWindowController::sharedInstance().CloseWindow();
  m_chosen(name);
}

void EVyrSelFxtZb::OnClickFxtZb(const QString& name, bool adds) {
  ZbxxInfo& choices = VyrCore::sharedInstance().GetZbxxInfo();
  QStringList usual = usualFormulas(choices, m_pane);
  // Removing takes out every occurrence, while adding appends at the end and leaves a name that is
  // already there in its place.
  if (!adds) usual.removeAll(name);
  if (adds && !usual.contains(name)) usual << name;
  if (!setUsualFormulas(choices, m_pane, usual))
    showFormHint(VyrUtil::F("常用指标未能保存，下次启动时将恢复原样。"), this);
  Reload();
}

void EVyrSelFxtZb::OnClickGsParam(const tag_INDEXINFO& formula) {
  auto form = std::make_unique<EVyrZbEditViewController>(formula);
  VyrWindowController& host = VyrWindowController2::sharedInstance();
  host.setM_delegate(this);
  host.SetWindowTitle(VyrUtil::F("参数设置"));
  host.SetWindowFrame({0, 0, 480, 600});
  host.RunFeModal(form.get());
  // The previous form lives until this assignment, so it is destroyed only after the host has been
  // given the new one.
  m_parameters = std::move(form);
}

void EVyrSelFxtZb::OnYzb() {
  constexpr QLatin1String shareIndicators("GG_ZB_SHARE");
  send(vcdelegate, &VyrVCProtocol::OnPushVC, PageMessage{{"MSGTYPE", shareIndicators}});
}

// --- editing ---

void EVyrSelFxtZb::OnModifyGs(const tag_INDEXINFO& formula) {
  if (formula.nDelStatus & tag_INDEXINFO::kNoSource) return refuseEditing(formula, "公式 %1 已完全加密，不能修改!");
  if (formula.lpszPassword.view().empty()) return openEditor(formula.nIndexNo, "修改公式");
  // The alert gets a bare pointer. The field is owned here because it has to last until
  // onPassword() reads it.
  m_password = std::make_unique<CustomSecureTextField>(QRectF(0, 0, 200, 24));
  m_password->setPlaceholderText(VyrUtil::F("请输入密码"));
  showAlert({.text = VyrUtil::F("密码保护 - 请输入公式密码"),
             .buttons = {VyrUtil::F("确定"), VyrUtil::F("取消")},
             .field = m_password.get(),
             .window = window()},
            this, &EVyrSelFxtZb::onPassword, int(formula.nIndexNo));
}

void EVyrSelFxtZb::onPassword(int button, int number) {
  // Copied and cleared ahead of every return, so the password doesn't remain in the field whatever
  // the answer was.
  const std::string entered = m_password->text().toStdString();
  m_password->clear();
  // The alert carried only the number, so the formula is looked up afresh: it may have gone while
  // the question was open.
  const tag_INDEXINFO* formula = pickerEngine().GetFormula(0, number);
  if (!formula) return;
  if (button == kConfirmingButton && !entered.empty() && CheckFormulaPassword(*formula, entered))
    return openEditor(number, "修改公式");
  refuseEditing(*formula, "公式 %1 密码输入错误!");
}

void EVyrSelFxtZb::openEditor(int number, const QString& title) {
  // Does nothing as long as no editor is connected.
  if (editor().open) editor().open({number, servesPricePane(), VyrUtil::F(title), window()->size()});
}

// --- deleting ---

void EVyrSelFxtZb::OnDelYhzb(const tag_INDEXINFO& formula) {
  const QString name = pickedName(formula);
  const QString refusal = IsDefZbFlag(VyrCore::sharedInstance().GetZbxxInfo(), name);
  // The refusal goes by name, so it counts only for the formula that the name leads to. A namesake
  // may be deleted even if the name itself is refused.
  if (!refusal.isEmpty() && ownsItsName(formula)) return showFormHint(refusal, this);
  showAlert({.title = VyrUtil::F("提示"),
             .text = VyrUtil::F("你确定要删除%1指标吗?").arg(name),
             .detail = lossOfReaders(formula),
             .buttons = {VyrUtil::F("确定"), VyrUtil::F("取消")},
             .window = window()},
            this, &EVyrSelFxtZb::onDeleteAnswer, int(formula.nIndexNo));
}

void EVyrSelFxtZb::onDeleteAnswer(int button, int number) {
  const tag_INDEXINFO* formula = pickerEngine().GetFormula(0, number);
  if (button != kConfirmingButton || !formula) return;
  // Name and ownership are read before the deletion; afterwards the pointer must not be used, and
  // the name may lead to another formula.
  const QString name = pickedName(*formula);
  const bool isInChoices = ownsItsName(*formula);
  if (!pickerEngine().DeleteFormulaByIndex(0, number)) return showFormHint(VyrUtil::F("该指标不能删除。"), this);
  const bool isSaved = pickerEngine().SaveUserFormulas();
  // Choices stored under the name are dropped only if the deleted formula owned it, as they
  // otherwise belong to its namesake. This is tried even if saving the formulas failed.
  const bool isForgotten = !isInChoices || VyrCore::sharedInstance().GetZbxxInfo().removeFormula(name);
  // Announced after a failed write too, since the engine has already dropped the formula.
  announceChangedFormulas();
  if (!isSaved || !isForgotten) showFormHint(VyrUtil::F("删除未能保存，下次启动时该指标可能恢复。"), this);
}
