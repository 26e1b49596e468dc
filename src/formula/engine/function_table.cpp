/*
 * Resolves the names in formulas to functions and tells how many arguments and lines each shape
 * has. The table is an index of pointers and views into the families' own arrays, which must
 * therefore outlive it. It is built at the first call of functionTable and not changed afterwards.
 */
#include "formula/engine/function_table.h"

#include <array>

#include "formula/functions/families.h"
#include "foundation/text/ascii.h"

namespace formula {
namespace {

constexpr std::size_t kLongestName = 32;

// Drawings and signals in the order of `Shape`, from `drawKLine` on.
constexpr ShapeFacts drawingFacts[] = {{4, 1, 4},  {5, 2, 5},  {3, 3, 3},  {3, 4, 3},  {5, 7, 5},  {4, 5, 4},
                                       {3, 9, 3},  {6, 10, 6}, {5, 11, 5}, {3, 6, 3},  {5, 8, 5},  {2, 12, 2},
                                       {2, 13, 2}, {2, 14, 2}, {2, 15, 2}, {2, 16, 2}, {2, 17, 2}, {2, 18, 2},
                                       {2, 19, 2}, {5, 20, 5}, {5, 21, 5}, {3, 22, 3}};
static_assert(std::size(drawingFacts) == int(Shape::partLine) - int(Shape::drawKLine) + 1);

}  // namespace

ShapeFacts factsOf(Shape shape) {
  // Plain shapes encode their count: Shape::two is 5, less 3 for none gives 2 arguments.
  if (shape <= Shape::six) return {int(shape) - int(Shape::none), 0, 1};
  if (shape == Shape::skip) return {1, 0, 1};
  if (shape >= Shape::operation) return {2, 0, 1};
  return drawingFacts[int(shape) - int(Shape::drawKLine)];
}

FunctionTable::FunctionTable(std::span<const FunctionFamily> families) {
  // emplace keeps the earlier entry, so of two functions with one name the first counts.
  for (const FunctionFamily& family : families)
    for (const Function& function : family)
      for (const std::string_view name : {function.name, function.alias})
        if (!name.empty()) byName_.emplace(name, &function);
}

const Function* FunctionTable::find(std::string_view name) const {
  // The word is raised to upper case in a fixed buffer, without allocating; one of more than 32
  // characters can't be found.
  std::array<char, kLongestName> letters;
  if (name.size() > letters.size()) return nullptr;
  for (std::size_t i = 0; i < name.size(); ++i) letters[i] = ascii::toUpper(name[i]);
  const auto found = byName_.find(std::string_view(letters.data(), name.size()));
  return found == byName_.end() ? nullptr : found->second;
}

const FunctionTable& functionTable() {
  static const FunctionTable table(allFamilies());
  return table;
}

}  // namespace formula
