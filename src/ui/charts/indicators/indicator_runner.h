// Runs formulas over the bars of one chart, and again only when something changed that the formula depends on: the
// bars, its parameters, its source, or one of the facts that it asked for.
#pragma once

#include <map>
#include <memory>

#include "ui/charts/indicators/formula_bars.h"
#include "ui/charts/indicators/indicator_series.h"
#include "ui/charts/indicators/security_facts.h"

class CIndexCalc;
class CMainCalcInterface;
struct tag_INDEXINFO;

FormulaPlace placeOf(const tag_INDEXINFO& formula);

class IndicatorRunner {
 public:
  IndicatorRunner(ChartKind chart, CMainCalcInterface& engine);
  ~IndicatorRunner();

  // Drops the bars and the quotes of the previous security.
  void setSecurity(ChartSecurity security);
  SecurityFacts& facts() { return m_facts; }
  const SecurityFacts& facts() const { return m_facts; }

  void setBars(FormulaBars bars);
  const FormulaBars& bars() const { return m_bars; }

  // Returns the cached output while that is up to date. Without bars, and when the formula fails, its lines have no
  // values.
  std::shared_ptr<const IndicatorOutput> calZBFromKrumb(const tag_INDEXINFO& formula);

 private:
  struct Run {
    std::shared_ptr<const IndicatorOutput> output;
    int revision = 0;                    // of the engine's formulas
    std::map<int, std::string> answers;  // the chart's answers to the formula's data queries, by kind
  };

  bool isCurrent(const Run& run) const;
  void calculate(const tag_INDEXINFO& formula, IndicatorOutput& output, Run& run);
  void ProcessCalc(std::span<const float> buffer, IndicatorLine& line) const;

  ChartKind m_chart;
  CMainCalcInterface& m_engine;
  std::unique_ptr<CIndexCalc> m_calculation;  // kept to reuse its buffers
  SecurityFacts m_facts;
  FormulaBars m_bars;
  std::map<int, Run> m_runs;  // by the formula's number
};
