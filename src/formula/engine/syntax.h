// The words of the formula language.
//
//   MA5:MA(C,5),COLORRED;   {a comment {inside another}}   买点:=CROSS(C,"MACD.DEA") AND 000014$CLOSE#WEEK>'ST';
//
// The source is GBK. Names hold letters, digits, underscores and Chinese characters and may begin with a digit;
// letters count without regard to case.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace formula {

// Why a formula isn't accepted. The numbers reach pages and plug-ins.
enum class Fault : int {
  none = 0,
  noSource = 1,
  noLine = 2,
  unknownCharacter = 3,
  wideSign = 4,
  openComment = 5,
  openText = 6,
  openReference = 7,
  wrongNumber = 8,
  noExpression = 9,
  openParenthesis = 10,
  surplus = 11,
  unknownName = 12,
  unknownFunction = 13,
  wrongArguments = 14,
  unknownAttribute = 15,
  unknownPeriod = 16,
  unknownFormula = 17,
  unknownLine = 18,
  circle = 19,
  formulaOfOtherSecurity = 20,
  tooManyLines = 21,
  tooDeep = 22,
  tooLong = 23,
  tooManyParameters = 24,
  noSemicolon = 25,
  textForNumber = 26,
  foreignComment = 27,
  noName = 31,
  tooManyFormulas = 32,
  tooManyUserFormulas = 33,
  notToBeAdded = 34,
  sealedForGood = 35,
};

struct Word {
  enum class Kind {
    end,
    name,       // of a variable, parameter, function, security, attribute ...
    number,     // `number`; before `$` it is a security
    text,       // 'without its quotes'
    reference,  // "without its quotes"
    sign,       // an operator, AND and OR among them, or punctuation
  };

  Kind kind = Kind::end;
  std::string_view text = {};
  std::size_t start = 0, length = 0;  // in the source, quotes included
  float number = 0;
  Fault fault = Fault::none;  // why it is no word

  bool isSign(std::string_view sign) const { return kind == Kind::sign && text == sign; }
};

// Reads a source word by word. A wrong word ends it.
class WordReader {
 public:
  explicit WordReader(std::string_view source) : source_(source) {}

  Word next();

 private:
  std::optional<Word> skipBlanks();
  Word nameOrNumber();
  Word quoted(char quote, Word::Kind kind, Fault unclosed);
  Word sign();
  Word word(Word::Kind kind, std::size_t end);
  Word wrong(Fault fault, std::size_t length);

  std::string_view source_;
  std::size_t position_ = 0;
  bool behindName_ = false;  // where a point leads to a line of another formula: MACD.DIF
};

// Whether the text is one name or number.
bool isWord(std::string_view text);

bool sameLetters(std::string_view a, std::string_view b);  // without regard to the case of A to Z
std::string upperCase(std::string_view name);

// The code of the period after `#`, such as WEEK; nothing for other words.
std::optional<int> periodOfKeyword(std::string_view word);

}  // namespace formula
