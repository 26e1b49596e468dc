// Files of formulas: what is read is written and read again.
#include <cstdint>
#include <cstdlib>
#include <string_view>
#include <vector>

#include "formula/engine/storage/export_file.h"
#include "formula/engine/storage/formula_files.h"
#include "formula/engine/storage/source_protection.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  std::vector<tag_INDEXINFO> formulas;
  if (auto list = formula::readFormulas(bytes)) formulas = std::move(list->formulas);
  // The same bytes are also tried as the image of one record. One without a code is left out, and
  // the others pass through makeStorable before they join the list to be written.
  if (auto record = formula::ReadRecordImage(bytes); record && !record->acCode.IsEmpty()) {
    formula::makeStorable(*record);
    formulas.push_back(std::move(*record));
  }
  // Both lists point into formulas, which must not grow from here on.
  std::vector<const tag_INDEXINFO*> written;
  std::vector<tag_INDEXINFO*> filled;
  for (tag_INDEXINFO& record : formulas) {
    written.push_back(&record);
    filled.push_back(&record);
  }
  formula::readParameterValues(bytes, filled);
  // This also holds when nothing was read: an empty list has to come back as an empty list.
  const auto again = formula::readFormulas(formula::writeFormulas(written));
  if (!again || again->formulas.size() != formulas.size()) std::abort();
  // Compares by position, so the order has to survive as well as the sources.
  for (std::size_t i = 0; i < formulas.size(); ++i)
    if (formula::sourceOf(again->formulas[i]) != formula::sourceOf(formulas[i])) std::abort();
  return 0;
}
