// The formula engine's face: keeps the formulas, compiles them, and gives charts what they calculate with.
//
// Everything runs on the main thread. All state belongs to the object, so that a test makes its own engine. Texts are
// GBK bytes. A record's address stays valid as long as the engine: charts, legends and editors hold pointers.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "formula/engine/chart_calculation.h"
#include "formula/engine/chart_facts.h"
#include "formula/engine/compile_error.h"
#include "formula/engine/formula_record.h"
#include "formula/engine/plug_ins.h"
#include "formula/engine/syntax.h"
#include "formula/engine/text_list.h"

class CMainCalcInterface {
 public:
  static constexpr int kKinds = 5;  // kind 0 holds the technical indicators, the others nothing
  static constexpr int kMostFormulas = 5000, kMostUserFormulas = 500;

  CMainCalcInterface();
  ~CMainCalcInterface();
  CMainCalcInterface(const CMainCalcInterface&) = delete;

  // Null for a number that was never given or whose formula was deleted.
  tag_INDEXINFO* GetFormula(int kind, int number);
  // The first of that name.
  tag_INDEXINFO* FindFormulaByName(int kind, std::string_view name);
  // One more than the highest number given so far.
  int GetFormulaCount(int kind) const;

  // 1, and the record has its lines and is ready to run; or 0, and `GetCompileError` tells why.
  int CompileFormula(tag_INDEXINFO& record);
  const SuperAnaly& GetCompileError() const { return error_; }

  // Replaces all four.
  void SetDataCallbacks(formula::DataCallback data, formula::MessageCallback message, formula::RequestCallback request,
                        formula::TradingCallback trading) {
    facts_ = {std::move(data), std::move(message), std::move(request), std::move(trading)};
  }
  const formula::ChartFacts& facts() const { return facts_; }

  formula::TextList& texts() { return texts_; }
  formula::PlugInSlots& plugIns() { return plugIns_; }

  // For calculations over the bars of one pane.
  std::unique_ptr<CIndexCalc> NewIndexCalc() { return std::make_unique<CIndexCalc>(*this); }
  void DeleteIndexCalc(std::unique_ptr<CIndexCalc>& calculation) { calculation.reset(); }
  formula::LineBuffers& lineBuffers() { return lineBuffers_; }

  // The formula that another one means by this name; null when there is none.
  const tag_INDEXINFO* findReferenced(std::string_view name) const;
  // The number of an output line; -1 when there is none. Of lines with one name the last counts.
  static int findLine(const tag_INDEXINFO& record, std::string_view name);

 private:
  const tag_INDEXINFO& placeOf(const tag_INDEXINFO& record) const;
  formula::Fault checkReference(std::string_view name, std::string_view line);

  std::vector<std::unique_ptr<tag_INDEXINFO>> formulas_;
  std::vector<const tag_INDEXINFO*> compiling_;
  SuperAnaly error_;
  formula::ChartFacts facts_;
  formula::TextList texts_;
  formula::PlugInSlots plugIns_;
  formula::LineBuffers lineBuffers_;
};
