#include "formula/engine/storage/formula_store.h"

#include <algorithm>

#include "formula/engine/compiler.h"
#include "formula/engine/function_table.h"
#include "formula/engine/program.h"
#include "formula/engine/storage/source_protection.h"
#include "formula/functions/frame/security_class.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"

using namespace formula;

namespace {

constexpr std::size_t kDeepestReference = 8;  // a run goes no deeper

bool isOfUser(const tag_INDEXINFO& record) { return record.nType == tag_INDEXINFO::kUserGroup; }

bool isSameText(std::string_view a, std::string_view b) { return a == b; }

// The record as the store keeps a formula of the user's.
tag_INDEXINFO ofUser(tag_INDEXINFO record) {
  record.nType = tag_INDEXINFO::kUserGroup;
  record.nDelStatus |= tag_INDEXINFO::kUserFormula;
  protectSource(record);
  makeStorable(record);
  return record;
}

}  // namespace

// --- loading and writing ---

bool CMainCalcInterface::Init(const std::string& homeFolder, const std::string& userFolder) {
  files_.setFolders(homeFolder, userFolder);
  if (auto builtIn = files_.loadBuiltIn())
    for (tag_INDEXINFO& record : builtIn->formulas) append(std::move(record));
  if (auto own = files_.loadOrRecoverUserFormulas())
    for (tag_INDEXINFO& record : own->formulas) append(ofUser(std::move(record)));
  compileAll();
  const auto present = presentFormulas();
  files_.loadParameterValues(present);
  return !present.empty();
}

CMainCalcInterface::~CMainCalcInterface() {
  if (isUnsaved_) SaveUserFormulas();
  const auto present = presentFormulas();
  files_.saveParameterValues(std::vector<const tag_INDEXINFO*>(present.begin(), present.end()));
}

std::vector<tag_INDEXINFO*> CMainCalcInterface::presentFormulas() const {
  std::vector<tag_INDEXINFO*> present;
  for (const Record& record : formulas_)
    if (record) present.push_back(record.get());
  return present;
}

std::vector<const tag_INDEXINFO*> CMainCalcInterface::userFormulas() const {
  std::vector<const tag_INDEXINFO*> own;
  for (const Record& record : formulas_)
    if (record && isOfUser(*record)) own.push_back(record.get());
  return own;
}

bool CMainCalcInterface::SaveUserFormulas() {
  if (!files_.saveUserFormulas(userFormulas())) return false;
  isUnsaved_ = false;
  return true;
}

bool CMainCalcInterface::ReloadUserFormulas() {
  auto loaded = files_.loadUserFormulas();
  if (!loaded) return false;
  std::vector<const tag_INDEXINFO*> old = userFormulas();
  for (tag_INDEXINFO& each : loaded->formulas) {
    tag_INDEXINFO record = ofUser(std::move(each));
    const auto same =
        std::ranges::find_if(old, [&](const tag_INDEXINFO* other) { return isSameText(other->acCode, record.acCode); });
    put(std::move(record), same == old.end() ? nullptr : *same);
    if (same != old.end()) old.erase(same);
  }
  for (const tag_INDEXINFO* gone : old) remove(formulas_[std::size_t(gone->nIndexNo)]);
  compileAll();
  ++revision_;
  isUnsaved_ = false;
  return !loaded->formulas.empty();
}

void CMainCalcInterface::append(tag_INDEXINFO record) {
  record.nIndexNo = int(formulas_.size());
  formulas_.push_back(std::make_unique<tag_INDEXINFO>(std::move(record)));
}

// In place of the former one, whose number it gets, or as a new one.
void CMainCalcInterface::put(tag_INDEXINFO record, const tag_INDEXINFO* former) {
  if (!former) return append(std::move(record));
  record.nIndexNo = former->nIndexNo;
  *formulas_[std::size_t(record.nIndexNo)] = std::move(record);
}

// One that doesn't compile stays without lines, so that the user can mend it.
void CMainCalcInterface::compileAll() {
  for (const Record& record : formulas_)
    if (record && !record->program) CompileFormula(*record);
}

// --- finding ---

int CMainCalcInterface::GetFormulaCount(int kind) const { return kind == 0 ? int(formulas_.size()) : 0; }

tag_INDEXINFO* CMainCalcInterface::GetFormula(int kind, int number) {
  return number >= 0 && number < GetFormulaCount(kind) ? formulas_[std::size_t(number)].get() : nullptr;
}

tag_INDEXINFO* CMainCalcInterface::find(std::string_view name, bool (*isSame)(std::string_view, std::string_view)) {
  const auto found =
      std::ranges::find_if(formulas_, [&](const Record& record) { return record && isSame(record->acCode, name); });
  return found == formulas_.end() ? nullptr : found->get();
}

tag_INDEXINFO* CMainCalcInterface::FindFormulaByName(int kind, std::string_view name) {
  return kind == 0 ? find(name, isSameText) : nullptr;
}

tag_INDEXINFO* CMainCalcInterface::findReferenced(std::string_view name) {
  tag_INDEXINFO* exact = find(name, isSameText);
  return exact ? exact : find(name, sameLetters);
}

tag_INDEXINFO* CMainCalcInterface::findUserFormula(std::string_view name) {
  const auto found = std::ranges::find_if(
      formulas_, [&](const Record& record) { return record && isOfUser(*record) && isSameText(record->acCode, name); });
  return found == formulas_.end() ? nullptr : found->get();
}

std::vector<const tag_INDEXINFO*> CMainCalcInterface::readersOf(const tag_INDEXINFO& record,
                                                                const tag_INDEXINFO* successor) {
  std::vector<const tag_INDEXINFO*> found{&record};  // grows while its readers' readers are looked up
  for (std::size_t place = 0; place < found.size(); ++place) {
    const auto loses = [&](const Instruction& instruction) {
      return instruction.kind == Instruction::Kind::formulaOutput &&
             sameLetters(instruction.text, found[place]->acCode) && findReferenced(instruction.text) == found[place] &&
             (place > 0 || !successor || findLine(*successor, instruction.line) < 0);
    };
    for (const tag_INDEXINFO* each : presentFormulas())
      if (each->program && !std::ranges::count(found, each) && std::ranges::any_of(each->program->instructions, loses))
        found.push_back(each);
  }
  found.erase(found.begin());
  return found;
}

void CMainCalcInterface::useParameters(tag_INDEXINFO& record, std::span<const float> values) {
  for (std::size_t i = 0; i < std::min(values.size(), record.aPara.size()); ++i) {
    auto& inUse = record.aPara[i].afValue;
    if (std::ranges::count(inUse, values[i]) == std::ssize(inUse)) continue;
    inUse.fill(values[i]);
    ++revision_;
  }
}

int CMainCalcInterface::CountFormulasInGroup(int kind, int group) const {
  return kind != 0 ? 0 : int(std::ranges::count_if(formulas_, [&](const Record& record) {
    return record && record->nType == group;
  }));
}

tag_INDEXINFO* CMainCalcInterface::GetFormulaInGroup(int kind, int group, int n) {
  if (kind != 0 || n < 0) return nullptr;
  for (const Record& record : formulas_)
    if (record && record->nType == group && n-- == 0) return record.get();
  return nullptr;
}

int CMainCalcInterface::findLine(const tag_INDEXINFO& record, std::string_view name) {
  const TClibStr wanted = lineName(name);
  for (int i = record.nLineNum() - 1; i >= 0; --i)
    if (sameLetters(record.aLine[std::size_t(i)].acLineName, wanted)) return i;
  return -1;
}

float CMainCalcInterface::GetVolumeUnit(int setcode, std::string_view code) const {
  return CalcVolumeUnit(setcode, code);
}

int CMainCalcInterface::GetStockCategory(int setcode, std::string_view code) const {
  return CalcStockCategory(setcode, code);
}

// --- compiling ---

int CMainCalcInterface::CompileFormula(tag_INDEXINFO& record) {
  compiling_.push_back(placeOf(record));
  Compiled compiled =
      compileFormula(record, {texts_, plugIns_, [this](auto name, auto line) { return checkReference(name, line); }});
  compiling_.pop_back();
  error_ = std::move(compiled.error);
  record.program = std::move(compiled.program);
  record.aLine = std::move(compiled.lines);
  if (!record.program) return 0;
  for (tag_ParaInfo& parameter : record.aPara) parameter.afValue.fill(parameter.nDefault);
  return 1;
}

// The stored formula that a record stands for, so that it may not refer to that one. An editor's copy has its number,
// whatever name it got, or only its name.
const tag_INDEXINFO* CMainCalcInterface::placeOf(const tag_INDEXINFO& record) {
  if (const tag_INDEXINFO* stored = GetFormula(0, record.nIndexNo)) return stored;
  const tag_INDEXINFO* replaced = findUserFormula(record.acCode);
  return replaced ? replaced : &record;
}

Fault CMainCalcInterface::checkReference(std::string_view name, std::string_view line) {
  tag_INDEXINFO* record = findReferenced(name);
  if (!record) return Fault::unknownFormula;
  const auto closesCircle = [&](const tag_INDEXINFO* each) {
    return each == record || std::ranges::count(readersOf(*each), record) > 0;
  };
  if (std::ranges::any_of(compiling_, closesCircle)) return Fault::circle;
  if (!record->program) {
    if (compiling_.size() == kDeepestReference) return Fault::tooDeep;
    if (!CompileFormula(*record) && error_.code == int(Fault::circle)) return Fault::circle;
  }
  return findLine(*record, line) < 0 ? Fault::unknownLine : Fault::none;
}

// --- the user's formulas ---

int CMainCalcInterface::CheckNewFormulaName(std::string_view name, std::span<char> refusal) {
  std::string_view reason;
  if (name.find_first_not_of("0123456789") == std::string_view::npos)
    reason = "您新建的公式,名称为数字,不符合命名标准,请重新命名!";
  else if (functionTable().find(name) || periodOfKeyword(name))
    reason = "您新建的公式,名称和系统关键字重名,不符合命名标准,请重新命名!";
  else if (find(name, sameLetters))
    reason = "您新建的公式，名称与已有的公式名称重名,请重新命名!";
  if (reason.empty()) return 1;
  if (refusal.empty()) return 0;
  const TClibStr text = clibUtf8ToMultiByte(reason);
  *std::ranges::copy(foundation::leftGbk(text, refusal.size() - 1), refusal.begin()).out = '\0';
  return 0;
}

int CMainCalcInterface::refuse(Fault fault, const tag_INDEXINFO& record) {
  error_ = {.code = int(fault), .formula = record.acCode, .detail = describeFault(fault, record.acCode)};
  return 0;
}

Fault CMainCalcInterface::whyNotAdded(const tag_INDEXINFO& record) const {
  if (record.nDelStatus & tag_INDEXINFO::kNotToBeAdded) return Fault::notToBeAdded;
  const std::size_t present = formulas_.size() - deleted_.size(), most = std::numeric_limits<std::int16_t>::max();
  if (present >= kMostFormulas || formulas_.size() > most) return Fault::tooManyFormulas;
  if (userFormulas().size() >= kMostUserFormulas) return Fault::tooManyUserFormulas;
  if (record.acCode.IsEmpty()) return Fault::noName;
  if (record.aPara.size() > tag_INDEXINFO::kMostParameters) return Fault::tooManyParameters;
  if (record.nDelStatus & tag_INDEXINFO::kNoSource && sourceOf(record).IsEmpty()) return Fault::sealedForGood;
  return Fault::none;
}

// A formula that was waiting for this one's lines has values again.
void CMainCalcInterface::takeChange() {
  compileAll();
  error_ = {};
  ++revision_;
  isUnsaved_ = true;
}

int CMainCalcInterface::AddUserFormula(tag_INDEXINFO* record) {
  error_ = {};
  if (!record) return 0;
  if (const Fault fault = whyNotAdded(*record); fault != Fault::none) return refuse(fault, *record);
  record->nDelStatus |= tag_INDEXINFO::kUserFormula;
  record->nType = tag_INDEXINFO::kUserGroup;
  tag_INDEXINFO copy = ofUser(*record);
  copy.nIndexNo = -1;
  if (!CompileFormula(copy)) return 0;
  record->program = copy.program;
  record->aLine = copy.aLine;
  append(std::move(copy));
  takeChange();
  return 1;
}

int CMainCalcInterface::ChangeUserFormula(const tag_INDEXINFO& record) {
  const tag_INDEXINFO* place = findUserFormula(record.acCode);
  return ChangeUserFormula(place ? place->nIndexNo : -1, record);
}

int CMainCalcInterface::ChangeUserFormula(int number, const tag_INDEXINFO& record) {
  tag_INDEXINFO* place = GetFormula(0, number);
  if (!place || !isOfUser(*place)) return refuse(Fault::unknownFormula, record);
  tag_INDEXINFO copy = ofUser(record);
  copy.nIndexNo = place->nIndexNo;
  if (!CompileFormula(copy)) return 0;
  *place = std::move(copy);
  takeChange();
  return 1;
}

void CMainCalcInterface::remove(Record& record) { deleted_.push_back(std::move(record)); }

bool CMainCalcInterface::DeleteFormulaByIndex(int kind, int number) {
  const tag_INDEXINFO* record = GetFormula(kind, number);
  if (!record || !isOfUser(*record)) return false;
  remove(formulas_[std::size_t(number)]);
  ++revision_;
  isUnsaved_ = true;
  return true;
}

int CMainCalcInterface::DeleteFormulaByName(int kind, std::string_view name) {
  if (kind != 0) return 0;
  int last = -1;
  for (const tag_INDEXINFO* record : userFormulas())
    if (isSameText(record->acCode, name)) last = record->nIndexNo;
  return DeleteFormulaByIndex(kind, last);
}
