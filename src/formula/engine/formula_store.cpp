#include "formula/engine/formula_store.h"

#include <algorithm>

CMainCalcInterface::CMainCalcInterface() = default;
CMainCalcInterface::~CMainCalcInterface() = default;

tag_INDEXINFO* CMainCalcInterface::GetFormula(int kind, int number) {
  return kind == 0 && number >= 0 && number < GetFormulaCount(0) ? formulas_[std::size_t(number)].get() : nullptr;
}

tag_INDEXINFO* CMainCalcInterface::FindFormulaByName(int kind, std::string_view name) {
  if (kind != 0) return nullptr;
  const auto found = std::ranges::find_if(formulas_, [&](const auto& record) { return record && record->acCode.view() == name; });
  return found == formulas_.end() ? nullptr : found->get();
}

int CMainCalcInterface::GetFormulaCount(int kind) const { return kind == 0 ? int(formulas_.size()) : 0; }
