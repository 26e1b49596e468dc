// Makes the table of traditional characters from Unicode's list of variants:
//
//   bzcat Unihan_Variants.txt.bz2 | traditional > FT2JT.dat
//
// A line of the table is a traditional character and its simplified one. Each simplified character comes once; only
// characters of GBK are there.
#include <cstdio>
#include <iostream>
#include <sstream>
#include <string>
#include <string_view>

#include "foundation/text/gbk.h"

namespace {

constexpr int kFewestPairs = 2000;

// In the words of a trading program these mean themselves far more often than what else they can stand for: 板块 isn't
// 闆塊, and 面值 isn't 麵值.
constexpr std::string_view kStay =
    "了借克出刮千卜卷只台合同向吁回困奸姜家尸征御志才折旋曲朱朴松板栗沈注漓症秋系累胡致舍蒙蔑表谷辟霉面佣制";

// The usual one of several traditional characters, where Unicode's list begins with another.
struct Pair {
  std::string_view simplified, traditional;
};
constexpr Pair kUsual[] = {{"冲", "衝"}, {"历", "歷"}, {"当", "當"}, {"尽", "盡"}, {"干", "幹"},
                           {"采", "採"}, {"钟", "鐘"}, {"荡", "蕩"}, {"么", "麼"}, {"脏", "髒"}};

// "U+4E07" as UTF-8; empty for anything else, and for characters that GBK can't have.
std::string character(std::string_view codePoint) {
  if (!codePoint.starts_with("U+")) return {};
  const unsigned long code = std::stoul(std::string(codePoint.substr(2)), nullptr, 16);
  return code > 0xFFFF ? std::string() : clibWideToUtf8(std::u16string(1, char16_t(code)));
}

bool isGbk(const std::string& text) { return !text.empty() && foundation::firstOutsideGbk(text).empty(); }

// Empty when the character stays as it is.
std::string traditionalOf(const std::string& simplified, std::istream& variants) {
  if (kStay.find(simplified) != kStay.npos) return {};
  for (const Pair& pair : kUsual)
    if (pair.simplified == simplified) return std::string(pair.traditional);
  for (std::string codePoint; variants >> codePoint;)
    if (const std::string variant = character(codePoint); variant != simplified && isGbk(variant)) return variant;
  return {};
}

}  // namespace

int main() {
  int pairs = 0;
  for (std::string line; std::getline(std::cin, line);) {
    std::istringstream fields(line);
    std::string codePoint, property;
    if (!(fields >> codePoint >> property) || property != "kTraditionalVariant") continue;
    const std::string simplified = character(codePoint);
    const std::string traditional = isGbk(simplified) ? traditionalOf(simplified, fields) : std::string();
    if (traditional.empty()) continue;
    std::cout << traditional << simplified << '\n';
    ++pairs;
  }
  if (pairs >= kFewestPairs && std::cout.flush()) return 0;
  std::fprintf(stderr, "only %d pairs: is this the list of variants?\n", pairs);
  return 1;
}
