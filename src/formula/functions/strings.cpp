// Texts: measured, cut, compared, joined, and made from numbers. Lengths and positions count bytes, so a Chinese
// character counts 2. All but `VARCAT` and `VAR2STR` take their arguments at the last bar.
#include <charconv>

#include "formula/functions/families.h"
#include "formula/functions/frame/formula_texts.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"

namespace formula {
namespace {

void leadingNumber(CCalcContext& context, Block& out, Arguments in) {
  writeEverywhere(out, clibAtof(textOfNumber(context, lastValue(in[0])).value_or("")));
}

void textLength(CCalcContext& context, Block& out, Arguments in) {
  writeEverywhere(out, double(textOfNumber(context, lastValue(in[0])).value_or("").size()));
}

void partOfText(CCalcContext& context, Block& out, Arguments in) {
  writeEverywhere(out, 0);
  const auto text = textOfNumber(context, lastValue(in[0]));
  if (!text) return;
  const int start = std::clamp(lastWhole(in[1]), 1, std::max(int(text->size()), 1));
  const float number =
      numberOfText(context, text->substr(std::size_t(start - 1), std::size_t(std::max(lastWhole(in[2]), 0))));
  if (isValid(number)) writeEverywhere(out, number);
}

bool holdsText(std::string_view a, std::string_view b) { return foundation::findGbk(a, b) != foundation::kNotFound; }
bool isSameText(std::string_view a, std::string_view b) { return a == b; }

template <auto test>
void compareTexts(CCalcContext& context, Block& out, Arguments in) {
  if (lastWhole(in[0]) <= 0 || lastWhole(in[1]) <= 0) return writeEverywhere(out, 0);
  const auto a = textOfNumber(context, lastValue(in[0])), b = textOfNumber(context, lastValue(in[1]));
  if (a && b) writeEverywhere(out, test(*a, *b));
}

// What is no text passes as a whole number.
void passFirst(Block& out, Arguments in) {
  if (isValid(lastValue(in[0]))) writeEverywhere(out, std::trunc(lastValue(in[0])));
}

void joinTexts(CCalcContext& context, Block& out, Arguments in) {
  if (lastWhole(in[0]) <= 0 || lastWhole(in[1]) <= 0) return passFirst(out, in);
  const auto a = textOfNumber(context, lastValue(in[0])), b = textOfNumber(context, lastValue(in[1]));
  if (a && b) writeEverywhere(out, numberOfText(context, *a + *b));
}

void appendSpace(CCalcContext& context, Block& out, Arguments in) {
  if (lastWhole(in[0]) <= 0) return passFirst(out, in);
  if (const auto text = textOfNumber(context, lastValue(in[0])))
    writeEverywhere(out, numberOfText(context, *text + ' '));
}

void joinTextsByBar(CCalcContext& context, Block& out, Arguments in) {
  for (std::size_t bar = 0; bar < out.bars(); ++bar)
    out.line()[bar] = numberOfText(
        context, textOfNumber(context, in[0][bar]).value_or("") + textOfNumber(context, in[1][bar]).value_or(""));
}

float numberAsText(CCalcContext& context, float value, Series decimals) {
  if (!isValid(value)) return numberOfText(context, "-");
  char digits[64];
  const auto end = std::to_chars(digits, std::end(digits), double(value), std::chars_format::fixed,
                                 std::clamp(lastWhole(decimals), 0, 4));
  return numberOfText(context, {digits, end.ptr});
}

void lastValueAsText(CCalcContext& context, Block& out, Arguments in) {
  writeEverywhere(out, numberAsText(context, lastValue(in[0]), in[1]));
}

void valuesAsTexts(CCalcContext& context, Block& out, Arguments in) {
  for (std::size_t bar = 0; bar < out.bars(); ++bar) out.line()[bar] = numberAsText(context, in[0][bar], in[1]);
}

constexpr Function stringFunctions[] = {
    takingTexts(0b1, {"STR2CON", "", 0, Shape::one, "字符串转为数字", leadingNumber}),
    takingTexts(0b1, {"STRLEN", "", 0, Shape::one, "得到字符串的长度", textLength}),
    takingTexts(0b1, {"SUBSTR", "", 0, Shape::three, "字符串中取一部分", partOfText}),
    takingTexts(0b11, {"FINDSTR", "", 0, Shape::two, "字符串查找", compareTexts<holdsText>}),
    takingTexts(0b11, {"STRCMP", "", 0, Shape::two, "字符串比较", compareTexts<isSameText>}),
    takingTexts(0b11, {"STRCAT", "", 0, Shape::two, "字符串相加", joinTexts}),
    takingTexts(0b1, {"STRSPACE", "", 0, Shape::one, "字符串加一空格", appendSpace}),
    takingTexts(0b11, {"VARCAT", "", 0, Shape::two, "字符串相加(序列)", joinTextsByBar}),
    {"CON2STR", "", 0, Shape::two, "取值转为字符串", lastValueAsText},
    {"VAR2STR", "", 0, Shape::two, "取值转为字符串(序列)", valuesAsTexts},
};

}  // namespace

FunctionFamily strings() { return stringFunctions; }

}  // namespace formula
