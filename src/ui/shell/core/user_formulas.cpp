/*
 * Converts between the formula engine's records and dictionaries, and imports, looks up and
 * deletes the user's formulas. Everything works on the one store that the core object owns. A
 * change is made in that store first and then saved by saveFormulasOrTell, and it counts as done
 * only when both steps succeed. Texts go into the engine's encoding through formulaText and come
 * back through screenText. Refusals and file errors are posted as popup notices, while the caller
 * gets just a bool or an empty optional.
 */
#include "ui/shell/core/user_formulas.h"

#include <QFile>
#include <QFileInfo>

#include "bridge/core_text.h"
#include "bridge/notices/popup_notice.h"
#include "formula/engine/storage/export_file.h"
#include "formula/engine/storage/formula_store.h"
#include "foundation/config/keys.h"
#include "foundation/text/gbk.h"
#include "platform/alert.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "platform/owned.h"
#include "settings/default_indicators.h"
#include "settings/screen_texts.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/text_fields.h"

using UserFormulas::showTextOnly;

namespace {

constexpr int kIndicators = 0;  // the engine's kind
// 128 MiB, tested before the file is read into memory.
constexpr qint64 kLongestExportFile = 128 << 20;

CMainCalcInterface& formulaStore() { return VyrCore::sharedInstance().GetKRumb(); }
// Names must pass through here before the store is asked for them, since it keeps its texts in a
// multi-byte encoding.
TClibStr formulaText(const QVariant& text) { return clibUtf8ToMultiByte(textOf(text).toStdString()); }

// The notice is posted here, so callers only pass the result on.
bool saveFormulasOrTell() {
  if (formulaStore().SaveUserFormulas()) return true;
  showTextOnly("用户公式未能保存，请检查磁盘空间和权限。");
  return false;
}

// Empty when the engine has taken the formula.
QString refusalOfImport(tag_INDEXINFO& record) {
  // The error belongs to the store, so it is read right after the refusal, before another formula
  // is tried. If it holds no code, the text names the formula instead, and a refusal is never
  // empty.
  if (formulaStore().AddUserFormula(&record)) return {};
  const QString error = FormatGsCompileError(formulaStore().GetCompileError());
  return error.isEmpty() ? "导入指标失败:" + screenText(record.acCode) : error;
}

// Adds them and says why it refuses any. A formula may read one that stands behind it, so the refused ones are tried
// again while others come in.
QStringList refusalsOfImport(std::vector<tag_INDEXINFO>& formulas) {
  // These point into `formulas`, which must not grow or shrink meanwhile.
  std::vector<tag_INDEXINFO*> waiting;
  for (tag_INDEXINFO& record : formulas) waiting.push_back(&record);
  QStringList refusals;
  std::size_t before = 0;
  // If A reads B and B stands behind it, the first pass refuses A and takes B, and the second
  // takes A. The loop ends when none is waiting or a pass has taken none, so it can't run forever.
  do {
    before = waiting.size();
    // Only the reasons of the last pass count; an earlier refusal may have been cured since.
    refusals.clear();
    // The predicate does the adding itself, once for each waiting formula. What it keeps is
    // exactly what was refused, so there is one text for each formula still waiting.
    std::erase_if(waiting, [&](tag_INDEXINFO* record) {
      const QString refusal = refusalOfImport(*record);
      if (!refusal.isEmpty()) refusals << refusal.trimmed();
      return refusal.isEmpty();
    });
  } while (!waiting.empty() && waiting.size() < before);
  return refusals;
}

// Takes a list of five values or a dictionary with the engine's names; fewer than five values give
// an empty parameter.
tag_ParaInfo importedParameter(const QVariant& entry) {
  const QVariantMap named = entry.toMap();
  const QVariantList values = named.isEmpty() ? entry.toList()
                                              : QVariantList{named["acParaName"], named["nMin"], named["nMax"],
                                                             named["nStep"], named["nDefault"]};
  if (values.size() < 5) return {};
  // Converting a double beyond the range of float is undefined, so 1e300 is first cut to 1e30,
  // which a float can hold.
  const auto number = [&](int index) { return float(std::clamp(doubleOf(values[index]), -1e30, 1e30)); };
  return {formulaText(values[0]), number(1), number(2), number(3), number(4)};
}

// Waits for the user. Cancelling counts as a wrong password.
bool userKnowsPasswordOf(const formula::ExportFile& file) {
  const Owned<CustomSecureTextField> field = new CustomSecureTextField;
  field->setMinimumSize(200, 24);
  field->setPlaceholderText(VyrUtil::F("请输入密码"));
  const int button =
      runAlert({.text = VyrUtil::F("密码保护 - 请输入密码"), .buttons = {"确定", "取消"}, .field = field.get()});
  // Button 0 is "确定". The field is tested again after the wait, before its text is read.
  return button == 0 && field && file.opensWith(field->text().toStdString());
}

// Tells the reason itself, so the caller just stops when it gets nothing.
std::optional<formula::ExportFile> readExportFileOrTell(const QString& path) {
  const auto key = foundation::Keys().find("FormulaExportKey");
  if (!key) return showTextOnly("导入指标失败:缺少公式文件的密钥"), std::nullopt;
  QFile file(path);
  const bool isOpen = file.open(QIODevice::ReadOnly) && file.size() <= kLongestExportFile;
  // A file that won't open, is too long or can't be decoded ends in the same notice.
  auto exported = isOpen ? formula::readExportFile(file.readAll().toStdString(), *key) : std::nullopt;
  if (!exported) showTextOnly("导入指标失败:文件无法读取\n" + QFileInfo(path).fileName());
  return exported;
}

template <class Numbers>
QVariantList listOfNumbers(const Numbers& numbers) {
  QVariantList list;
  // The plus widens small integer types to int, so the QVariant holds a number and not a character
  // type.
  for (const auto number : numbers) list << +number;
  return list;
}

// Keeps "no such formula" apart from an empty dictionary, which GetGsDicts would give for null.
std::optional<QVariantMap> describedIfAny(const tag_INDEXINFO* record) {
  return record ? std::optional(UserFormulas::GetGsDicts(record)) : std::nullopt;
}

}  // namespace

QString FormatGsCompileError(const SuperAnaly& error) {
  constexpr int kLongestLine = 200;
  // refusalOfImport relies on the empty text for code 0.
  if (error.code == 0) return {};
  const auto line = [](const TClibStr& text) { return screenText(text).left(kLongestLine); };
  // All places are filled by one call of arg, so a "%1" in the user's formula stays as it is.
  return QStringLiteral("当前公式 : %1 \r\n错误句 : %2 \r\n详细信息 : %3 \r\n错误起始位置 : %4 ; 长度: %5\r\n")
      .arg(line(error.formula), line(error.statement), line(error.detail), QString::number(error.start),
           QString::number(error.length));
}

void UserFormulas::showTextOnly(const QString& text) {
  // An empty text posts nothing, so callers can hand over a refusal without testing it.
  if (!text.isEmpty()) NotificationCenter::shared().post(kPopupInfo, text);
}

// --- import ---

bool UserFormulas::ImportGs(const QVariantMap& formula) {
  if (formula.isEmpty()) return false;
  QString source = textOf(formula["lpszDefTxt"]);
  // Line ends may come as HTML or with slashes. "/r/n" must go before "/n", or "A/r/nB" would keep
  // a stray "/r".
  for (const QString& lineEnd : QStringList{"<br>", "/r/n", "/n", "\r\n"}) source.replace(lineEnd, "\n");
  tag_INDEXINFO record;
  record.acCode = formulaText(formula["acCode"]);
  record.acName = formulaText(formula["acName"]);
  record.lpszDefTxt = formulaText(source);
  record.lpszHelp = formulaText(formula["lpszHelp"]);
  record.nDelStatus = intOf(formula["nDelStatus"]);
  record.nDrawMode = std::int16_t(intOf(formula["nDrawMode"]));
  record.nSet = std::uint8_t(intOf(formula["nSet"]));
  // One too many is refused later.
  const int count = std::clamp(intOf(formula["nParaNum"]), 0, tag_INDEXINFO::kMostParameters + 1);
  const QVariantList parameters = formula["aPara"].toList();
  // An index past the end of the list yields an empty parameter, so a count of 3 with two entries
  // still gives three.
  for (int index = 0; index < count; ++index) record.aPara.push_back(importedParameter(parameters.value(index)));
  const QString refusal = refusalOfImport(record);
  showTextOnly(refusal);
  return refusal.isEmpty() && saveFormulasOrTell();
}

bool UserFormulas::ImportGsByQV7File(const QString& path) {
  std::optional<formula::ExportFile> file = readExportFileOrTell(path);
  if (!file) return false;
  // The password is settled before any formula reaches the store, so a refusal here changes
  // nothing.
  if (file->passwordCheck && !userKnowsPasswordOf(*file))
    return showTextOnly("导入指标失败:文件已加密，不能导入"), false;

  const QStringList refusals = refusalsOfImport(file->formulas);
  showTextOnly(refusals.join("\n\n"));
  // There is one refusal for each formula not taken: 5 formulas with 2 refusals mean 3 imported.
  const qsizetype count = std::ssize(file->formulas), imported = count - refusals.size();
  // When all were refused there is nothing to save, and the result is false. A file without
  // formulas goes on, is saved and reported with 0.
  if (imported == 0 ? count > 0 : !saveFormulasOrTell()) return false;
  const QString all = QString::number(count), taken = QString::number(imported);
  showTextOnly(all == taken
                   ? QStringLiteral("导入PC版QV7公式 %1成功,共导入了%2个公式").arg(path, taken)
                   : QStringLiteral("导入PC版QV7公式 %1部分成功,总共%2个公式,导入了%3个公式").arg(path, all, taken));
  return true;
}

// --- looking up ---

QVariantMap UserFormulas::GetGsDicts(const tag_INDEXINFO* record) {
  if (!record) return {};
  QVariantList parameters;
  // The same order that importedParameter reads, so "aPara" can be imported again as it is.
  for (const tag_ParaInfo& each : record->aPara)
    parameters << QVariant(QVariantList{screenText(each.acParaName), each.nMin, each.nMax, each.nStep, each.nDefault});
  return {{"acCode", screenText(record->acCode)},
          {"acName", screenText(record->acName)},
          {"nIndexNo", +record->nIndexNo},
          {"nDrawMode", +record->nDrawMode},
          {"nDelStatus", uint(record->nDelStatus)},
          {"nSet", +record->nSet},
          {"nType", +record->nType},
          {"nParaNum", record->nParaNum()},
          {"nAxisType", +record->nAxisType},
          {"nAddXAxisNum", +record->nAddXAxisNum},
          {"nZBXSFlag", +record->nZBXSFlag},
          {"nZBShowXS", +record->nZBShowXS},
          {"aPara", parameters},
          {"afAddXAxis", listOfNumbers(record->afAddXAxis)},
          {"fAxisValue", listOfNumbers(record->fAxisValue)},
          {"nFlag_Ver", listOfNumbers(record->nFlag_Ver)},
          {"lpszPassword", ""},
          {"lpszDefTxt", screenText(record->lpszDefTxt)},
          {"lpszHelp", screenText(record->lpszHelp)}};
}

QVariantList UserFormulas::GetUserGsArr() {
  QVariantList formulas;
  // The length of the list so far is the index of the next formula; the first null ends the group.
  while (const auto* each = formulaStore().GetFormulaInGroup(kIndicators, tag_INDEXINFO::kUserGroup, formulas.size()))
    formulas << QVariantMap{
        {"acCode", screenText(each->acCode)}, {"acName", screenText(each->acName)}, {"nIndexNo", +each->nIndexNo}};
  return formulas;
}

std::optional<QVariantMap> UserFormulas::GetUserGsInfo(int number) {
  return describedIfAny(formulaStore().GetFormula(kIndicators, number));
}

std::optional<QVariantMap> UserFormulas::GetUserGsInfo2(const QString& name) {
  return describedIfAny(formulaStore().FindFormulaByName(kIndicators, formulaText(name)));
}

// An empty name is answered without asking the store.
bool UserFormulas::IsUserGsExist(const QString& name) { return !name.isEmpty() && GetUserGsInfo2(name); }

// --- changing ---

bool UserFormulas::DeleteGs(const QString& name) {
  if (!formulaStore().DeleteFormulaByName(kIndicators, formulaText(name))) return false;
  // What the user chose may go on with another formula of that name.
  const bool isForgotten = IsUserGsExist(name) || VyrCore::sharedInstance().GetZbxxInfo().removeFormula(name);
  // Saving comes first in the condition, so the deletion reaches the file even when the choices
  // couldn't be updated.
  return saveFormulasOrTell() && isForgotten;
}

// When the reload fails, nothing is saved.
bool UserFormulas::ReloadGs() { return formulaStore().ReloadUserFormulas() && saveFormulasOrTell(); }
