/*
 * Finds formulas by number, name or reference and compiles them together with those they refer to.
 * CompileFormula hands compileFormula a callback to checkReference, which may call CompileFormula
 * again for a formula that has no program yet. compiling_ is the stack of this recursion; it
 * reveals circles and limits the depth.
 */
#include "formula/engine/formula_store.h"

#include <algorithm>

#include "formula/engine/compiler.h"

using namespace formula;

CMainCalcInterface::CMainCalcInterface() = default;
CMainCalcInterface::~CMainCalcInterface() = default;

// Slots can be null and GetFormulaCount counts them too, so a number in range may still give null.
tag_INDEXINFO* CMainCalcInterface::GetFormula(int kind, int number) {
  return kind == 0 && number >= 0 && number < GetFormulaCount(0) ? formulas_[std::size_t(number)].get() : nullptr;
}

tag_INDEXINFO* CMainCalcInterface::FindFormulaByName(int kind, std::string_view name) {
  if (kind != 0) return nullptr;
  const auto found = std::ranges::find_if(formulas_, [&](const auto& record) { return record && record->acCode.view() == name; });
  return found == formulas_.end() ? nullptr : found->get();
}

int CMainCalcInterface::GetFormulaCount(int kind) const { return kind == 0 ? int(formulas_.size()) : 0; }

// --- compiling ---

namespace {

constexpr std::size_t kDeepestReference = 8;  // a run goes no deeper

}  // namespace

// A record that an editor holds stands for the user's formula of its name: it may not refer to what it replaces.
const tag_INDEXINFO& CMainCalcInterface::placeOf(const tag_INDEXINFO& record) const {
  const auto found = std::ranges::find_if(formulas_, [&](const auto& each) {
    return each && each->nType == tag_INDEXINFO::kUserGroup && each->acCode.view() == record.acCode.view();
  });
  // A stored record is told by its address, not its name, and is its own place.
  const bool isStored = std::ranges::any_of(formulas_, [&](const auto& each) { return each.get() == &record; });
  return isStored || found == formulas_.end() ? record : **found;
}

int CMainCalcInterface::CompileFormula(tag_INDEXINFO& record) {
  // On the stack during the call, so that a reference back to this formula, or to the stored one
  // that an editor's record replaces, is found.
  compiling_.push_back(&placeOf(record));
  Compiled compiled = compileFormula(record, {texts_, plugIns_, [this](auto name, auto line) { return checkReference(name, line); }});
  compiling_.pop_back();
  // Set after compiling, because nested calls leave their own errors here.
  error_ = std::move(compiled.error);
  record.program = std::move(compiled.program);
  record.aLine = std::move(compiled.lines);
  if (!record.program) return 0;
  // Values in use go back to the defaults, so values from a file have to be read after compiling.
  for (tag_ParaInfo& parameter : record.aPara) parameter.afValue.fill(parameter.nDefault);
  return 1;
}

Fault CMainCalcInterface::checkReference(std::string_view name, std::string_view line) {
  tag_INDEXINFO* record = const_cast<tag_INDEXINFO*>(findReferenced(name));
  if (!record) return Fault::unknownFormula;
  if (std::ranges::count(compiling_, record)) return Fault::circle;
  if (!record->program) {
    // With eight formulas on the stack a ninth isn't compiled; one that has its program already
    // doesn't come here.
    if (compiling_.size() == kDeepestReference) return Fault::tooDeep;
    CompileFormula(*record);
    if (error_.code == int(Fault::circle)) return Fault::circle;
  }
  return findLine(*record, line) < 0 ? Fault::unknownLine : Fault::none;
}

const tag_INDEXINFO* CMainCalcInterface::findReferenced(std::string_view name) const {
  const auto find = [&](auto isSame) -> const tag_INDEXINFO* {
    const auto found = std::ranges::find_if(formulas_, [&](const auto& record) { return record && isSame(record->acCode, name); });
    return found == formulas_.end() ? nullptr : found->get();
  };
  // An exact match anywhere wins over an earlier one that only sameLetters accepts.
  const tag_INDEXINFO* exact = find([](std::string_view a, std::string_view b) { return a == b; });
  return exact ? exact : find(sameLetters);
}

int CMainCalcInterface::findLine(const tag_INDEXINFO& record, std::string_view name) {
  const TClibStr wanted = lineName(name);
  for (int i = record.nLineNum() - 1; i >= 0; --i)
    if (sameLetters(record.aLine[std::size_t(i)].acLineName, wanted)) return i;
  return -1;
}
