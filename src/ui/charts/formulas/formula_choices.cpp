/*
 * Announces that formulas changed, and works out what stands against changing or deleting one. The
 * objections are other formulas that read it, or its place as a default in a pane, and they come
 * back as text for the user. An empty text means there is no objection.
 */
#include "ui/charts/formulas/formula_choices.h"

#include "bridge/core_text.h"
#include "formula/engine/storage/formula_store.h"
#include "platform/base/notifications.h"
#include "settings/default_indicators.h"
#include "settings/screen_texts.h"
#include "ui/charts/indicators/pane_formula.h"
#include "ui/shell/core/core_object.h"

namespace {

struct NamedBreed {
  QLatin1String code;
  const char* name;
};

constexpr NamedBreed kNamedBreeds[] = {
    {QLatin1String("BREED_QH"), "期货"},       {QLatin1String("BREED_QQ"), "期权"},
    {QLatin1String("BREED_HK"), "港股个股"},   {QLatin1String("BREED_IDX"), "指数"},
    {QLatin1String("BREED_FE"), "外汇"},       {QLatin1String("BREED_ZS"), "沪深指数"},
    {QLatin1String("BREED_SZSH"), "沪深个股"}, {QLatin1String("BREED_DAYLINE"), "净值品种"},
    {QLatin1String("BREED_OT"), "其它"}};

constexpr ChartKind kBothCharts[] = {ChartKind::kline, ChartKind::trend};

}  // namespace

void announceChangedFormulas() {
  VyrCore& core = VyrCore::sharedInstance();
  // Must come before the notice: the picker rebuilds its rows from these choices as soon as it
  // hears of the change.
  core.GetZbxxInfo().loadZbxxFromFile(&core.GetKRumb());
  NotificationCenter::shared().post(notice::kFormulasChanged);
}

bool ownsItsName(const tag_INDEXINFO& formula) {
  // Compares addresses, not contents, so pass the record that the core object holds; a copy of it
  // would give false.
  return VyrCore::sharedInstance().GetKRumb().FindFormulaByName(0, formula.acCode) == &formula;
}

QString lossOfReaders(const tag_INDEXINFO& formula, const tag_INDEXINFO* successor) {
  QStringList readers;
  for (const tag_INDEXINFO* reader : VyrCore::sharedInstance().GetKRumb().readersOf(formula, successor))
    readers << screenText(reader->acCode);
  return readers.isEmpty() ? QString() : VyrUtil::F("以下指标引用了它，将不再有数据：") + readers.join("、");
}

// Tries 9 breeds, 2 charts and 3 panes, up to 54 lookups, and reports only the first match. A
// trend chart's second pane under BREED_HK reads "港股个股分时图副图1".
QString IsDefZbFlag(const ZbxxInfo& choices, const QString& name) {
  constexpr const char* panes[] = {"主图", "副图1", "副图2"};
  for (const NamedBreed& breed : kNamedBreeds)
    for (const ChartKind chart : kBothCharts)
      for (int pane = 0; pane < std::ssize(panes); ++pane)
        if (storedFormula(choices, {chart, pane}, breed.code) == name)
          return name + VyrUtil::F(QString::asprintf("已经设定为%s%s%s缺省指标了,不能删除", breed.name,
                                                     chart == ChartKind::kline ? "分析图" : "分时图", panes[pane]));
  return {};
}
