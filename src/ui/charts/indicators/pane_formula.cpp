/*
 * Keeps a formula name for each pane of a chart and ties it to what is stored per breed. Names
 * enter a pane in two ways: SetInitZb takes one for this chart alone and falls back on the
 * standard, while OnChangeZb refuses an unsuitable one, and otherwise stores it and posts a
 * notice. Other charts pass that notice to takeChoice. The formula itself is looked up by name
 * whenever it is needed.
 */
#include "ui/charts/indicators/pane_formula.h"

#include "formula/engine/storage/formula_store.h"
#include "platform/base/notifications.h"
#include "securities/market_numbers.h"
#include "settings/default_indicators.h"
#include "ui/charts/indicators/indicator_runner.h"

namespace {

// `read` and `store` of a row must belong to the same setting, or a pane wouldn't get back what
// was stored for it.
struct PaneChoice {
  const char* standard;
  QString (ZbxxInfo::*read)(const QString& breed) const;
  bool (ZbxxInfo::*store)(const QString& name, const QString& breed);
};

// The row number is the pane number, so the order of the rows matters here and in the table below.
constexpr std::array<PaneChoice, kPaneCount> kKlineChoices{{
    {"MA", &ZbxxInfo::GetFxtZtZb_Def, &ZbxxInfo::SetFxtZtZb_Def},
    {"VOL", &ZbxxInfo::GetFxtFt1Zb_Def, &ZbxxInfo::SetFxtFt1Zb_Def},
    {"MACD", &ZbxxInfo::GetFxtFt2Zb_Def, &ZbxxInfo::SetFxtFt2Zb_Def},
    {"KDJ", &ZbxxInfo::GetFxtFt3Zb_Def, &ZbxxInfo::SetFxtFt3Zb_Def},
    {"RSI", &ZbxxInfo::GetFxtFt4Zb_Def, &ZbxxInfo::SetFxtFt4Zb_Def},
    {"BOLL", &ZbxxInfo::GetFxtFt5Zb_Def, &ZbxxInfo::SetFxtFt5Zb_Def},
}};

constexpr std::array<PaneChoice, kPaneCount> kTrendChoices{{
    {"分时图", &ZbxxInfo::GetZstZtZb_Def, &ZbxxInfo::SetZstZtZb_Def},
    {"VOL", &ZbxxInfo::GetZstFt1Zb_Def, &ZbxxInfo::SetZstFt1Zb_Def},
    {"MACD", &ZbxxInfo::GetZstFtZb_Def, &ZbxxInfo::SetZstFtZb_Def},
    {"KDJ", &ZbxxInfo::GetZstFt3Zb_Def, &ZbxxInfo::SetZstFt3Zb_Def},
    {"RSI", &ZbxxInfo::GetZstFt4Zb_Def, &ZbxxInfo::SetZstFt4Zb_Def},
    {"BOLL", &ZbxxInfo::GetZstFt5Zb_Def, &ZbxxInfo::SetZstFt5Zb_Def},
}};

const PaneChoice& choiceOf(ChartKind chart, int pane) {
  // `at` throws for a pane outside 0 to 5, a negative one included.
  return (chart == ChartKind::kline ? kKlineChoices : kTrendChoices).at(std::size_t(pane));
}

}  // namespace

QString GetZBSys_BreedType(const ChartSecurity& security) {
  const int marketClass = securities::marketClass(security.market);
  switch (marketClass) {
    case 2: return "BREED_HK";
    case 3: return "BREED_QH";
    case 4: return "BREED_FE";
    case 5: return "BREED_IDX";
    case 12: return "BREED_QQ";
    default: break;
  }
  // This has to come before the mainland check, which would otherwise claim any index of a
  // mainland market.
  if (security.isMainlandIndex()) return "BREED_ZS";
  if (securities::isMainland(security.market)) return "BREED_SZSH";
  if (marketClass >= 8 && marketClass <= 11) return "BREED_DAYLINE";
  return "BREED_OT";
}

QString storedFormula(const ZbxxInfo& choices, PaneKind pane, const QString& breed) {
  return (choices.*choiceOf(pane.chart, pane.pane).read)(breed);
}

bool storeFormula(ZbxxInfo& choices, PaneKind pane, const QString& breed, const QString& name) {
  // The setters take the name first and the breed second. Both are strings, so the compiler
  // wouldn't notice a swap.
  return (choices.*choiceOf(pane.chart, pane.pane).store)(name, breed);
}

QStringList usualFormulas(const ZbxxInfo& choices, PaneKind pane) {
  const QString names = pane.pane == kPricePane          ? choices.GetFxtZtCyZb()
                        : pane.chart == ChartKind::trend ? choices.GetZstFtCyZb()
                                                         : choices.GetFxtFtCyZb();
  // An empty setting gives an empty list, not a list with one empty name.
  return names.split(',', Qt::SkipEmptyParts);
}

bool setUsualFormulas(ZbxxInfo& choices, PaneKind pane, const QStringList& names) {
  const QString joined = names.join(',');
  if (pane.pane == kPricePane) return choices.SetFxtZtCyZb(joined);
  return pane.chart == ChartKind::trend ? choices.SetZstFtCyZb(joined) : choices.SetFxtFtCyZb(joined);
}

PaneFormulas::PaneFormulas(ChartKind chart, CMainCalcInterface& engine, ZbxxInfo& choices)
    : m_chart(chart), m_engine(engine), m_choices(choices) {
  // `m_breed` is still empty here, so this call goes through and gives every pane its first name.
  setBreed("BREED_SZSH");
}

void PaneFormulas::setBreed(const QString& breed) {
  if (breed == m_breed) return;
  m_breed = breed;
  DoAfterChangeZbParam(false);
}

void PaneFormulas::DoAfterChangeZbParam(bool keepsToUsual) {
  for (int pane = 0; pane < kPaneCount; ++pane) {
    const QString stored = storedFormula(m_choices, {m_chart, pane}, m_breed);
    // This comes first so that the pane has a usable formula even if OnChangeZb refuses `next`.
    SetInitZb(stored, pane);
    if (const QString next = keepsToUsual ? GetNextCyzb(stored, pane) : stored; next != stored) OnChangeZb(next, pane);
  }
  // Only now, because GetNextCyzb compares with the old list during the loop.
  m_usualBefore = usualFor(kFirstLowerPane);
}

void PaneFormulas::replaceLostFormulas() {
  for (int pane = 0; pane < kPaneCount; ++pane)
    if (!record(pane)) SetInitZb(storedFormula(m_choices, {m_chart, pane}, m_breed), pane);
}

QString PaneFormulas::GetNextCyzb(const QString& name, int pane) const {
  const QStringList usual = usualFor(pane);
  if (pane == kPricePane || usual.isEmpty() || usual.contains(name)) return name;
  // With MACD, KDJ, RSI before and MACD, BOLL, RSI now, KDJ had position 1 and gives BOLL. A name
  // that wasn't in the old list, or a position past the new end, gives the last one.
  return usual.value(m_usualBefore.lastIndexOf(name), usual.last());
}

tag_INDEXINFO* PaneFormulas::suitable(const QString& name, int pane) const {
  tag_INDEXINFO* formula = m_engine.FindFormulaByName(0, TClibStr::FromUTF8(name.toStdString()));
  return formula && (placeOf(*formula) != FormulaPlace::ownPane) == (pane == kPricePane) ? formula : nullptr;
}

void PaneFormulas::SetInitZb(const QString& name, int pane) {
  // The standard name isn't checked itself, so `record` can still be null afterwards.
  m_names.at(std::size_t(pane)) = suitable(name, pane) ? name : QString::fromUtf8(choiceOf(m_chart, pane).standard);
}

bool PaneFormulas::OnChangeZb(const QString& name, int pane) {
  if (!suitable(name, pane)) return false;
  m_names.at(std::size_t(pane)) = name;
  storeFormula(m_choices, {m_chart, pane}, m_breed, name);
  NotificationCenter::shared().post(notice::kFormulaChosen, m_breed,
                                    {{"CHART", int(m_chart)}, {"PANE", pane}, {"NAME", name}});
  return true;
}

bool PaneFormulas::takeChoice(const Notice& choice) {
  if (choice.object != m_breed || choice.userInfo["CHART"] != int(m_chart)) return false;
  // Neither stores nor posts, so a notice can't set off another one.
  SetInitZb(choice.userInfo["NAME"].toString(), choice.userInfo["PANE"].toInt());
  return true;
}

bool PaneFormulas::OnSwitchNextCyzb(int pane) {
  const QStringList usual = usualFor(pane);
  const qsizetype own = usual.indexOf(name(pane));
  // Starts after the pane's own place and wraps around: from the last of three it tries 0, then 1.
  // Names that OnChangeZb refuses are passed over.
  for (qsizetype step = 1; own >= 0 && step < usual.size(); ++step) {
    const QString& next = usual[(own + step) % usual.size()];
    if (next != name(pane) && OnChangeZb(next, pane)) return true;
  }
  return false;
}
