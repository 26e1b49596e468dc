// The formula engine's interface: keeps the formulas, compiles them, and gives charts what they calculate with.
//
// Everything runs on the main thread. All state belongs to the object, so that a test makes its own engine. Texts are
// GBK bytes, names are compared byte for byte unless said otherwise. A record's address stays valid as long as the
// engine lives, and a number is never given to another formula: charts, legends and editors hold both.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "formula/engine/chart_calculation.h"
#include "formula/engine/chart_facts.h"
#include "formula/engine/compile_error.h"
#include "formula/engine/plug_ins.h"
#include "formula/engine/storage/formula_files.h"
#include "formula/engine/storage/formula_record.h"
#include "formula/engine/syntax.h"
#include "formula/engine/text_list.h"

class CMainCalcInterface {
 public:
  static constexpr int kKinds = 5;  // kind 0 holds the technical indicators, the others nothing
  static constexpr int kMostFormulas = 5000, kMostUserFormulas = 500;

  CMainCalcInterface() = default;  // without formulas
  ~CMainCalcInterface();           // writes what changed
  CMainCalcInterface(const CMainCalcInterface&) = delete;

  // Loads the built-in formulas of `homeFolder` ("index.dat"), the user's ("PriGS.dat") and the parameters in use
  // ("PriCS.dat") of `userFolder`, and compiles them. True when there is a formula.
  bool Init(const std::string& homeFolder, const std::string& userFolder);
  bool hasFoundDamagedFile() const { return files_.hasFoundDamage(); }  // the user's, in `Init`

  // --- finding ---

  // One more than the highest number given so far.
  int GetFormulaCount(int kind) const;
  // Null for a number that was never given or whose formula was deleted.
  tag_INDEXINFO* GetFormula(int kind, int number);
  // The first of that name.
  tag_INDEXINFO* FindFormulaByName(int kind, std::string_view name);
  // The formulas that read lines of this one, also through others: they lose them when it goes or gets another name.
  // With a `successor`, those that read a line which that one lacks.
  std::vector<const tag_INDEXINFO*> readersOf(const tag_INDEXINFO& record, const tag_INDEXINFO* successor = nullptr);
  int CountFormulasInGroup(int kind, int group) const;
  // The n-th of a group, from 0 on; null after the last.
  tag_INDEXINFO* GetFormulaInGroup(int kind, int group, int n);
  // Grows with every formula that was added, changed, deleted or loaded anew, or got other parameters.
  int GetRevision() const { return revision_; }
  // The parameters with which a formula runs from now on, in every period, also where others read its lines.
  void useParameters(tag_INDEXINFO& record, std::span<const float> values);

  // --- compiling ---

  // 1, and the record has its lines and is ready to run, with the default parameters; or 0, and `GetCompileError`
  // tells why.
  int CompileFormula(tag_INDEXINFO& record);
  const SuperAnaly& GetCompileError() const { return error_; }
  // A stub: formulas have no explanations.
  const char* ExplainFormula(const tag_INDEXINFO&) const { return nullptr; }

  // --- the user's formulas ---

  // 1 when a new formula may have this name; or 0 and the reason, for the user.
  int CheckNewFormulaName(std::string_view name, std::span<char> refusal);
  // Marks the record as the user's, compiles it and keeps a copy; 0, with `GetCompileError`, when it isn't accepted.
  // The name may exist: look-ups find the first.
  int AddUserFormula(tag_INDEXINFO* record);
  // Compiles the record and puts a copy in place of the user's formula of its name; 0 changes nothing.
  int ChangeUserFormula(const tag_INDEXINFO& record);
  // The same in place of the user's formula with this number, which may so get another name.
  int ChangeUserFormula(int number, const tag_INDEXINFO& record);
  // The built-in ones stay.
  bool DeleteFormulaByIndex(int kind, int number);
  // Deletes the last of that name.
  int DeleteFormulaByName(int kind, std::string_view name);
  bool SaveUserFormulas();
  // Takes over what another device or a backup has put into the file. False, and nothing changes, when it can't be
  // read; also when it holds no formula.
  bool ReloadUserFormulas();

  // --- what calculations need ---

  // Replaces all four.
  void SetDataCallbacks(formula::DataCallback data, formula::MessageCallback message, formula::RequestCallback request,
                        formula::TradingCallback trading) {
    facts_ = {std::move(data), std::move(message), std::move(request), std::move(trading)};
  }
  const formula::ChartFacts& facts() const { return facts_; }

  // For calculations over the bars of one pane.
  std::unique_ptr<CIndexCalc> NewIndexCalc() { return std::make_unique<CIndexCalc>(*this); }
  void DeleteIndexCalc(std::unique_ptr<CIndexCalc>& calculation) { calculation.reset(); }
  formula::LineBuffers& lineBuffers() { return lineBuffers_; }
  formula::BlockPool& blocks() { return blocks_; }

  formula::TextList& texts() { return texts_; }
  // Text n of that list.
  int GetFormulaListName(char (&buffer)[251], int n) const { return texts_.GetGlobalFormulaName(buffer, n); }
  formula::PlugInSlots& plugIns() { return plugIns_; }

  // By what formulas divide the volume of a security, and its kind, 0 to 22.
  float GetVolumeUnit(int setcode, std::string_view code) const;
  int GetStockCategory(int setcode, std::string_view code) const;

  // The formula that another one means by this name; null when there is none.
  tag_INDEXINFO* findReferenced(std::string_view name);
  // The number of an output line; -1 when there is none. Of lines with one name the last counts.
  static int findLine(const tag_INDEXINFO& record, std::string_view name);

 private:
  using Record = std::unique_ptr<tag_INDEXINFO>;

  const tag_INDEXINFO* placeOf(const tag_INDEXINFO& record);
  formula::Fault checkReference(std::string_view name, std::string_view line);
  formula::Fault whyNotAdded(const tag_INDEXINFO& record) const;
  int refuse(formula::Fault fault, const tag_INDEXINFO& record);
  void append(tag_INDEXINFO record);
  void put(tag_INDEXINFO record, const tag_INDEXINFO* former);
  tag_INDEXINFO* find(std::string_view name, bool (*isSame)(std::string_view, std::string_view));
  tag_INDEXINFO* findUserFormula(std::string_view name);
  std::vector<tag_INDEXINFO*> presentFormulas() const;
  std::vector<const tag_INDEXINFO*> userFormulas() const;
  void remove(Record& record);
  void takeChange();
  void compileAll();

  std::vector<Record> formulas_;  // by number; null where one was deleted
  std::vector<Record> deleted_;
  int revision_ = 0;
  std::vector<const tag_INDEXINFO*> compiling_;
  SuperAnaly error_;
  formula::FormulaFiles files_;
  bool isUnsaved_ = false;
  formula::ChartFacts facts_;
  formula::TextList texts_;
  formula::PlugInSlots plugIns_;
  formula::LineBuffers lineBuffers_;
  formula::BlockPool blocks_;
};
