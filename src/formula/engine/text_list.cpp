#include "formula/engine/text_list.h"

#include <algorithm>

#include "foundation/text/gbk_steps.h"

namespace formula {

int TextList::AddGlobalFormulaName(std::string_view text) {
  if (text.size() > kLongestText) return -1;
  if (const auto known = numbers_.find(text); known != numbers_.end()) return known->second;
  if (texts_.size() >= kMostTexts) return -1;
  const int number = int(texts_.size()) + 1;
  numbers_.emplace(texts_.emplace_back(text).view(), number);
  return number;
}

int TextList::GetGlobalFormulaName(char (&buffer)[251], int number) const {
  const TClibStr* text = find(number);
  if (!text) return 0;
  const std::string_view part = foundation::leftGbk(*text, sizeof buffer - 1);
  *std::ranges::copy(part, buffer).out = '\0';
  return 1;
}

const TClibStr* TextList::find(int number) const {
  return number >= 1 && std::size_t(number) <= texts_.size() ? &texts_[std::size_t(number) - 1] : nullptr;
}

}  // namespace formula
