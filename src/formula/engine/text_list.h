// Texts as numbers: a formula computes with numbers only, so a text travels as its place in this list, from 1 on.
#pragma once

#include <deque>
#include <string_view>
#include <unordered_map>

#include "foundation/text/byte_text.h"

namespace formula {

// The list never shrinks, so that a number means the same text as long as the engine lives. Texts are GB 18030 bytes.
class TextList {
 public:
  static constexpr std::size_t kLongestText = 2509;
  static constexpr std::size_t kMostTexts = 1'000'000;

  // The number of the text, an old one when it was added before; -1 when it is too long or the list is full.
  int AddGlobalFormulaName(std::string_view text);

  // At most 250 bytes of text n, cut between characters, and a zero byte; 0 and an untouched buffer without such a
  // text.
  int GetGlobalFormulaName(char (&buffer)[251], int number) const;

  // The whole text; null when there is none.
  const TClibStr* find(int number) const;

 private:
  std::deque<TClibStr> texts_;  // stay where they are: the index points into them
  std::unordered_map<std::string_view, int> numbers_;
};

}  // namespace formula
