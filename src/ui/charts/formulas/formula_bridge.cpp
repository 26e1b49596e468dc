#include "ui/charts/formulas/formula_bridge.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

#include "bridge/core_text.h"
#include "formula/engine/function_table.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/engine/storage/source_protection.h"
#include "formula/functions/families.h"
#include "formula/functions/frame/numbered_items.h"
#include "formula/functions/help_texts.h"
#include "foundation/text/gbk.h"
#include "platform/base/values.h"
#include "settings/default_indicators.h"
#include "ui/charts/formulas/formula_choices.h"
#include "ui/charts/indicators/indicator_runner.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/user_formulas.h"
#include "ui/shell/core/web_navigation.h"

namespace {

constexpr int kEditedKind = 0;  // indicators
constexpr int kOverPrices = 1, kInOwnPane = 2;
constexpr int kLongestFormulaName = 14, kLongestCaption = 50, kLongestParameterName = 16, kLongestEditedText = 1 << 20;

CMainCalcInterface& editedStore() { return VyrCore::sharedInstance().GetKRumb(); }

QVariantMap editorResult(const QString& refusal) { return {{"result", int(refusal.isEmpty())}, {"msg", refusal}}; }

// Sets `field` to the text. Returns the reason if the text doesn't fit, else an empty string.
QString takeEditedText(TClibStr& field, const QString& text, int mostBytes, const QString& what) {
  const std::string utf8 = text.toStdString();
  const auto gbk = foundation::utf8ToGbkExactly(utf8);
  if (!gbk) return what + "含有不支持的字符: " + QString::fromStdString(std::string(foundation::firstOutsideGbk(utf8)));
  if (gbk->GetLength() > mostBytes)
    return QStringLiteral("%1过长,最多%2个字母或%3个汉字").arg(what).arg(mostBytes).arg(mostBytes / 2);
  field = *gbk;
  return {};
}

// Pages know whole numbers only. An imported fraction stays as long as the user leaves its field alone.
void takeEditedNumber(float& field, const QVariant& typed) {
  if (std::round(field) != float(intOf(typed))) field = float(intOf(typed));
}

QString takeEditedParameters(std::vector<tag_ParaInfo>& parameters, int count, const QVariantList& typed) {
  if (count < 0 || count > tag_INDEXINFO::kMostParameters) return "参数最多16个";
  parameters.resize(std::size_t(count));
  for (int index = 0; index < std::min<int>(count, typed.size()); ++index) {
    const QVariantMap row = typed[index].toMap();
    tag_ParaInfo& parameter = parameters[std::size_t(index)];
    const QString name = textOf(row["acParaName"]);
    if (name != screenText(parameter.acParaName)) parameter = {};
    if (QString refusal = takeEditedText(parameter.acParaName, name, kLongestParameterName, "参数名");
        !refusal.isEmpty())
      return refusal;
    takeEditedNumber(parameter.nMin, row["nMin"]);
    takeEditedNumber(parameter.nMax, row["nMax"]);
    takeEditedNumber(parameter.nStep, row["nStep"]);
    takeEditedNumber(parameter.nDefault, row["nDefault"]);
  }
  return {};
}

// Without parentheses the name would mean the parameter. The source of a saved formula may count on that.
QString refusalOfParameters(const tag_INDEXINFO& formula) {
  const tag_INDEXINFO* saved = editedStore().GetFormula(kEditedKind, formula.nIndexNo);
  for (const tag_ParaInfo& parameter : formula.aPara) {
    const QString name = screenText(parameter.acParaName);
    const bool isSaved = saved && std::ranges::count(saved->aPara, parameter.acParaName, &tag_ParaInfo::acParaName) > 0;
    if (!isSaved && formula::functionTable().find(name.toStdString())) return "参数名 " + name + " 和系统关键字重名";
  }
  return {};
}

QVariantList languageHelp() {
  const auto text = [](std::string_view utf8) { return QString::fromUtf8(utf8.data(), qsizetype(utf8.size())); };
  QVariantList entries;
  for (const formula::FunctionFamily family : formula::allFamilies())
    for (const formula::Function& function : family) {
      if (!text(function.name).front().isLetter()) continue;  // an operator
      const QString alias = function.alias.empty() ? QString() : " (也可写作 " + text(function.alias) + ")";
      entries << QVariant(QVariantList{text(function.name), formula::factsOf(function.shape).arguments,
                                       text(function.caption) + alias, text(formula::helpText(function.name))});
    }
  for (const auto& [name, items] :
       {std::pair("FINANCE", formula::financeCaptions()), std::pair("DYNAINFO", formula::liveQuoteCaptions())})
    for (const formula::ItemCaption& item : items) {
      const QString call = QString::asprintf("%s(%d)", name, item.number);
      entries << QVariant(QVariantList{call, 0, text(item.caption), text(formula::helpText(call.toStdString()))});
    }
  return entries;
}

}  // namespace

FormulaBridge::FormulaBridge(int number, bool isForPricePane) : m_isForPricePane(isForPricePane) {
  const tag_INDEXINFO* opened = editedStore().GetFormula(kEditedKind, number);
  if (!opened || opened->nType != tag_INDEXINFO::kUserGroup) {
    m_record.nDrawMode = isForPricePane ? kOverPrices : kInOwnPane;
  } else {
    m_record = *opened;
    m_record.program.reset();
    DecryptFormulaSource(m_record);
    m_straccode = screenText(m_record.acCode);
  }
  m_saved = description();
}

EditorOutcome FormulaBridge::urlCall(const QString& link) {
  using Next = EditorOutcome::Next;
  const QStringList fields = fieldsOfLink(link, "vyr-frame");
  if (fields.size() < 5 || fields[0] != "WebCall" || decodedField(fields[2]) != "vyrBjzb") return {};
  const QVariantMap request = QJsonDocument::fromJson(decodedField(fields[3]).toUtf8()).object().toVariantMap();
  const QString command = textOf(request["zbFunc"]);
  const auto answer = [&](const QVariant& value) {
    return EditorOutcome{decodedField(fields[4]), compactJson(QJsonDocument::fromVariant(value))};
  };

  if (command == "getZbInfo") {
    QVariantMap formula = description();
    formula["isUnsaved"] = isUnsaved();
    return answer(formula);
  }
  if (command == "getFunctions") return answer(languageHelp());
  if (command == "checkAcCode") return answer(editorResult(refusalOfName(textOf(request["acCode"]))));
  if (command == "resetAcCode") {
    const QString name = textOf(request["newAcCode"]);
    if (refusalOfName(name).isEmpty() && UpdateGsInfo(request).isEmpty())
      m_record.acCode = clibUtf8ToMultiByte(name.toStdString());
    return {};
  }
  const bool goesOn = command == "setParam" && intOf(request["result"]) != 0;
  if (!goesOn && !QStringList{"explainZb", "compileZb", "saveZb", "changeZb"}.contains(command)) return {};

  QString refusal = UpdateGsInfo(request);
  if (refusal.isEmpty() && goesOn) refusal = refusalOfName(screenText(m_record.acCode));
  if (refusal.isEmpty() && goesOn) refusal = refusalOfParameters(m_record);
  if (refusal.isEmpty() && goesOn) return {.next = Next::editSource};
  if (!refusal.isEmpty() || command == "explainZb") return answer(editorResult(refusal));
  if (command == "compileZb") {
    tag_INDEXINFO trial = m_record;
    return answer(editedStore().CompileFormula(trial) ? QVariantMap{{"result", 1}, {"msg", "编译成功"}}
                                                      : compileError());
  }
  if (const QString cost = costOfChange(); !cost.isEmpty() && !std::exchange(m_mayCost, false))
    return {.next = Next::askBeforeSaving, .told = cost};
  const QVariantMap failure = save();
  if (!failure.isEmpty()) return answer(failure);
  // The picker lists what suits its pane.
  const bool isOverPrices = placeOf(m_record) != FormulaPlace::ownPane;
  const QString place = isOverPrices ? "已保存到主图指标" : "已保存到副图指标";
  return {.next = Next::close, .told = isOverPrices == m_isForPricePane ? QString() : place};
}

// --- between page and record ---

QString FormulaBridge::refusalOfName(const QString& name) const {
  static const QRegularExpression separators(QStringLiteral(R"([\s,])"));  // of the lists of usual formulas
  if (!m_straccode.isEmpty() && name.compare(m_straccode, Qt::CaseInsensitive) == 0) return {};
  if (name.contains(separators)) return "公式名称不能含有空格或逗号,请重新命名!";
  TClibStr gbk;
  if (QString refusal = takeEditedText(gbk, name, kLongestFormulaName, "公式名称"); !refusal.isEmpty()) return refusal;
  char reason[200] = {};
  return editedStore().CheckNewFormulaName(gbk, reason) ? QString() : screenText(reason);
}

// The number, the group and the flags are the engine's: no page changes them.
QString FormulaBridge::UpdateGsInfo(const QVariantMap& request) {
  static const struct {
    QString key, what;
    TClibStr tag_INDEXINFO::*member;
    int mostBytes;
  } texts[] = {{"acCode", "公式名称", &tag_INDEXINFO::acCode, kLongestFormulaName},
               {"acName", "公式描述", &tag_INDEXINFO::acName, kLongestCaption},
               {"lpszDefTxt", "公式", &tag_INDEXINFO::lpszDefTxt, kLongestEditedText},
               {"lpszHelp", "用法说明", &tag_INDEXINFO::lpszHelp, kLongestEditedText}};
  QVariantMap typed = request["zbInfo"].toMap();
  if (typed.contains("lpszDefTxt")) typed["lpszDefTxt"] = textOf(typed["lpszDefTxt"]).replace("<br>", "\n");
  tag_INDEXINFO record = m_record;
  QString refusal;
  for (const auto& text : texts)
    if (refusal.isEmpty() && typed.contains(text.key))
      refusal = takeEditedText(record.*text.member, textOf(typed[text.key]), text.mostBytes, text.what);
  if (refusal.isEmpty() && typed.contains("nParaNum"))
    refusal = takeEditedParameters(record.aPara, intOf(typed["nParaNum"]), typed["aPara"].toList());
  if (typed.contains("nDrawMode")) record.nDrawMode = std::int16_t(intOf(typed["nDrawMode"]));
  if (refusal.isEmpty()) m_record = std::move(record);
  return refusal;
}

// As the pages give it back when nothing was typed: an imported formula may have fractions, line ends and numbers of
// places that they don't keep.
QVariantMap FormulaBridge::description() const {
  const auto lines = [](const TClibStr& text) { return screenText(text).remove(u'\r'); };
  QVariantList parameters;
  for (const tag_ParaInfo& each : m_record.aPara)
    parameters << QVariantMap{{"acParaName", screenText(each.acParaName)},
                              {"nMin", std::round(each.nMin)},
                              {"nMax", std::round(each.nMax)},
                              {"nStep", std::round(each.nStep)},
                              {"nDefault", std::round(each.nDefault)}};
  return {{"nIndexNo", +m_record.nIndexNo},
          {"acCode", screenText(m_record.acCode)},
          {"acName", screenText(m_record.acName)},
          {"lpszDefTxt", lines(m_record.lpszDefTxt)},
          {"lpszHelp", lines(m_record.lpszHelp)},
          {"nSet", 0},
          {"nType", tag_INDEXINFO::kUserGroup},
          {"nParaNum", m_record.nParaNum()},
          {"nLineNum", m_record.nLineNum()},
          {"nDrawMode", placeOf(m_record) == FormulaPlace::ownPane ? kInOwnPane : m_record.nDrawMode},
          {"nDelStatus", tag_INDEXINFO::kUserFormula},
          {"aPara", parameters}};
}

QVariantMap FormulaBridge::compileError() const {
  const SuperAnaly& error = editedStore().GetCompileError();
  const auto characters = [&](int bytes) {
    return screenText(m_record.lpszDefTxt.view().substr(0, std::size_t(std::max(bytes, 0)))).size();
  };
  return {{"result", 0},
          {"msg", FormatGsCompileError(error).remove(u'\r')},
          {"start", characters(error.start)},
          {"length", characters(error.start + error.length) - characters(error.start)}};
}

// --- saving; each function returns an empty result on success, else the error answer for the page ---

QString FormulaBridge::costOfChange() const {
  const tag_INDEXINFO* stored =
      m_straccode.isEmpty() ? nullptr : editedStore().GetFormula(kEditedKind, m_record.nIndexNo);
  const QString name = screenText(m_record.acCode);
  tag_INDEXINFO changed = m_record;
  if (!stored || !refusalOfName(name).isEmpty() || !editedStore().CompileFormula(changed)) return {};
  return lossOfReaders(*stored, name.compare(m_straccode, Qt::CaseInsensitive) == 0 ? &changed : nullptr);
}

QVariantMap FormulaBridge::save() {
  CMainCalcInterface& store = editedStore();
  const QString name = screenText(m_record.acCode);
  if (!store.GetFormula(kEditedKind, m_record.nIndexNo)) m_straccode.clear();  // it was deleted meanwhile
  if (const QString refusal = refusalOfName(name); !refusal.isEmpty()) return editorResult(refusal);

  tag_INDEXINFO record = m_record;
  const bool isNew = m_straccode.isEmpty();
  const tag_INDEXINFO* old = isNew ? nullptr : store.GetFormula(kEditedKind, record.nIndexNo);
  const tag_INDEXINFO before = old && ownsItsName(*old) ? *old : tag_INDEXINFO();
  if (!(isNew ? store.AddUserFormula(&record) : store.ChangeUserFormula(record.nIndexNo, record)))
    return compileError();
  if (isNew) m_record.nIndexNo = store.GetFormulaCount(kEditedKind) - 1;

  m_straccode = name;
  bool isWritten = store.SaveUserFormulas();
  ZbxxInfo& choices = VyrCore::sharedInstance().GetZbxxInfo();
  const tag_INDEXINFO& saved = *store.GetFormula(kEditedKind, m_record.nIndexNo);
  if (ownsItsName(saved)) isWritten &= choices.carryParameters(before, saved);
  if (!before.acCode.IsEmpty()) isWritten &= choices.renameFormula(screenText(before.acCode), name);
  announceChangedFormulas();
  if (isWritten) m_saved = description();
  return isWritten ? QVariantMap() : editorResult("公式未能保存，请检查磁盘空间和权限。");
}
