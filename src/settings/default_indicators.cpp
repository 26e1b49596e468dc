/*
 * Keeps the user's choices as two maps, each the content of one file, and a list of formula
 * descriptions made from the engine's records. Saved parameters pass through `parametersOf` on
 * their way to the engine, which holds each to the formula's range. A setter changes its map first
 * and then writes the whole of it. So `loadZbxxFromFile` has to come first: before it the maps are
 * empty, and a setter would replace the file with its own entries alone.
 */
#include "settings/default_indicators.h"

#include <algorithm>

#include "formula/engine/storage/formula_store.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

namespace {

struct IndicatorFile {
  const char* name;
  const char* key;

  // The content is a map with one key, under it a list whose first element holds the entries. A
  // missing or misshapen level gives an empty map, not an error.
  QVariantMap entriesOf(const QVariant& content) const {
    return content.toMap().value(QLatin1String(key)).toList().value(0).toMap();
  }
  QVariantMap read() const { return entriesOf(readStateFile(userFile(QLatin1String(name)))); }
  bool write(const QVariantMap& entries) const {
    return writeStateFile(userFile(QLatin1String(name)), QVariantMap{{QLatin1String(key), QVariantList{entries}}});
  }
};

constexpr IndicatorFile kParameterFile{"zbparam.dict", "zbinfo"}, kChoiceFile{"zbtype.dict", "zbtype"};

QString parameterKey(const QString& formula, std::size_t index) {
  return formula + "_PARAM" + QString::number(index + 1);
}

int wholeParameter(const std::vector<float>& values, int index) {
  return index >= 0 && index < std::ssize(values) ? formula::truncated(values[std::size_t(index)]) : 0;
}

}  // namespace

int Zbxxmx::GetParam(int index) const { return wholeParameter(nParamarr, index); }
int Zbxxmx::GetMax(int index) const { return wholeParameter(nMaxarr, index); }
int Zbxxmx::GetMin(int index) const { return wholeParameter(nMinarr, index); }

bool ZbxxInfo::loadZbxxFromFile(CMainCalcInterface* engine) {
  if (!engine || engine->GetFormulaCount(0) == 0) return false;
  m_engine = engine;
  m_parameters = kParameterFile.read();
  m_choices = kChoiceFile.read();
  // The shipped choices stand in for the whole map, not for single keys; the first change then
  // writes them all to the user's file.
  if (m_choices.isEmpty()) m_choices = kChoiceFile.entriesOf(readShippedFile(homeFile("config/zbtype.dict")));
  m_formulas.clear();
  for (int number = 0; number < engine->GetFormulaCount(0); ++number)
    if (tag_INDEXINFO* formula = engine->GetFormula(0, number)) {
      m_formulas.push_back(describe(*formula));
      engine->useParameters(*formula, m_formulas.back().nParamarr);
    }
  return true;
}

Zbxxmx ZbxxInfo::describe(const tag_INDEXINFO& formula) const {
  Zbxxmx description{.nzbType = formula.nIndexNo,
                     .zbName = QString::fromStdString(formula.acCode.ToUTF8()),
                     .nParamarr = parametersOf(formula)};
  for (const tag_ParaInfo& parameter : formula.aPara) {
    description.nMaxarr.push_back(parameter.nMax);
    description.nMinarr.push_back(parameter.nMin);
    description.nDefaultarr.push_back(parameter.nDefault);
  }
  return description;
}

std::vector<float> ZbxxInfo::parametersOf(const tag_INDEXINFO& formula) const {
  const QString name = QString::fromStdString(formula.acCode.ToUTF8());
  // The first key speaks for all: without it every parameter takes its default.
  const bool isSaved = m_parameters.contains(parameterKey(name, 0));
  std::vector<float> values;
  for (const tag_ParaInfo& parameter : formula.aPara) {
    const QVariant saved = isSaved ? m_parameters.value(parameterKey(name, values.size())) : QVariant();
    // The file may be damaged, and the formula's range may have changed since.
    bool isNumber = false;
    const float value = saved.toString().toFloat(&isNumber);
    // A value out of range gives the default, not the nearest bound: with 2 to 200 and default 12,
    // "26" gives 26, while "300" and "abc" give 12.
    values.push_back(isNumber && value >= parameter.nMin && value <= parameter.nMax ? value : parameter.nDefault);
  }
  return values;
}

const Zbxxmx* ZbxxInfo::getZbmxfromZbType(int number) const {
  const auto found = std::ranges::find(m_formulas, number, &Zbxxmx::nzbType);
  return found == m_formulas.end() ? nullptr : &*found;
}

bool ZbxxInfo::SetZbmx(Zbxxmx formula) {
  for (std::size_t i = 0; i < formula.nParamarr.size(); ++i) {
    // Whole numbers, but a default with a fraction stays what it is.
    const bool isDefault = i < formula.nDefaultarr.size() && formula.nParamarr[i] == formula.nDefaultarr[i];
    // A default of 0.5 is saved as "0.5", a chosen 2.7 as "2".
    m_parameters[parameterKey(formula.zbName, i)] =
        isDefault ? QString::number(formula.nDefaultarr[i], 'g', 7) : QString::number(formula.GetParam(int(i)));
  }
  // `parametersOf` reads the map that the loop has just filled, so the loop has to come first.
  if (tag_INDEXINFO* record = m_engine ? m_engine->GetFormula(0, formula.nzbType) : nullptr)
    m_engine->useParameters(*record, parametersOf(*record));
  std::erase_if(m_formulas, [&](const Zbxxmx& old) { return old.nzbType == formula.nzbType; });
  m_formulas.push_back(std::move(formula));
  return kParameterFile.write(m_parameters);
}

bool ZbxxInfo::carryParameters(const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
  // This has to be read before the keys are dropped, or it would be all defaults. Only values that
  // differ from the old default are carried: with 12 left alone and a new default of 10 the
  // parameter becomes 10, while a chosen 20 stays 20.
  const std::vector<float> chosen = parametersOf(before);
  for (const tag_INDEXINFO* formula : {&before, &after})
    dropParameters(QString::fromStdString(formula->acCode.ToUTF8()));
  Zbxxmx carried = describe(after);
  for (std::size_t i = 0; i < after.aPara.size(); ++i)
    for (std::size_t old = 0; old < chosen.size(); ++old)
      if (formula::sameLetters(after.aPara[i].acParaName, before.aPara[old].acParaName) &&
          chosen[old] != before.aPara[old].nDefault)
        carried.nParamarr[i] = chosen[old];
  return SetZbmx(std::move(carried));
}

bool ZbxxInfo::removeFormula(const QString& name) {
  dropParameters(name);
  // Kept in a variable so that the panes and lists are changed even when this write fails.
  const bool isForgotten = kParameterFile.write(m_parameters);
  return replaceFormula(name, "MACD", {}) && isForgotten;
}

bool ZbxxInfo::replaceFormula(const QString& name, const QString& inPanes, const QString& inLists) {
  QVariantMap choices = m_choices;
  for (auto choice = choices.begin(); choice != choices.end(); ++choice) {
    // Keys with this ending hold lists, the others one name. Deleting KDJ turns "VOL,KDJ,MACD"
    // into "VOL,,MACD", and removing empty names leaves "VOL,MACD".
    if (choice.key().endsWith(u"CYZB")) {
      QStringList usual = choice->toString().split(',');
      std::ranges::replace(usual, name, inLists);
      usual.removeAll(QString());
      *choice = usual.join(',');
    } else if (*choice == name) {
      *choice = inPanes;
    }
  }
  if (choices == m_choices) return true;
  m_choices = std::move(choices);
  return kChoiceFile.write(m_choices);
}

void ZbxxInfo::dropParameters(const QString& formula) {
  // Goes up to the limit, as the map may hold more parameters than the formula has now.
  for (std::size_t i = 0; i < tag_INDEXINFO::kMostParameters; ++i) m_parameters.remove(parameterKey(formula, i));
}

bool ZbxxInfo::SetCyZb(const QString& value, const QString& key) {
  m_choices[key] = value;
  return kChoiceFile.write(m_choices);
}
