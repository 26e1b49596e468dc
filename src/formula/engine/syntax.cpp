#include "formula/engine/syntax.h"

#include <algorithm>
#include <charconv>

#include "formula/engine/dates_and_periods.h"
#include "foundation/text/ascii.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"

namespace formula {
namespace {

constexpr std::string_view kWideBlank = "\xA1\xA1";
constexpr std::string_view kSigns[] = {":=", "==", "<>", "!=", "<=", ">=", "&&", "||", ":", ";", ",", "(",
                                       ")",  "+",  "-",  "*",  "/",  "=",  "<",  ">",  "#", "$", "."};

// Signs as a Chinese keyboard writes them. They look right and aren't.
bool isWideSign(std::string_view character) {
  static const TClibStr signs = clibUtf8ToMultiByte("，；：（）＋－＊／＝＜＞＄＃＆｜｛｝“”‘’");
  return character.size() == 2 && foundation::findGbk(signs, character) != foundation::kNotFound;
}

std::string_view characterAt(std::string_view text, std::size_t position) {
  return text.substr(position, foundation::gbkCharacterSize(text, position));
}

// Every character outside ASCII can stand in a name, those of four bytes too.
bool isOfName(std::string_view character) {
  const char first = character[0];
  if (static_cast<signed char>(first) < 0) return character != kWideBlank && !isWideSign(character);
  return ascii::isDigit(first) || ascii::isLetter(first) || first == '_';
}

std::size_t endOfName(std::string_view text, std::size_t position) {
  while (position < text.size()) {
    const std::string_view character = characterAt(text, position);
    if (!isOfName(character)) break;
    position += character.size();
  }
  return position;
}

bool areDigits(std::string_view text) { return std::ranges::all_of(text, ascii::isDigit); }

}  // namespace

Word WordReader::word(Word::Kind kind, std::size_t end) {
  const Word result{
      .kind = kind, .text = source_.substr(position_, end - position_), .start = position_, .length = end - position_};
  position_ = end;
  return result;
}

Word WordReader::wrong(Fault fault, std::size_t length) {
  Word result = word(Word::Kind::end, position_ + length);
  result.fault = fault;
  return result;
}

// Blanks and comments; the wrong word when a comment has no end.
std::optional<Word> WordReader::skipBlanks() {
  std::size_t opened = 0, depth = 0;
  std::size_t at = position_;
  for (; at < source_.size(); at += characterAt(source_, at).size()) {
    const char byte = source_[at];
    if (byte == '{' && depth++ == 0) opened = at;
    if (depth == 0 && byte != ' ' && byte != '\t' && byte != '\r' && byte != '\n' &&
        characterAt(source_, at) != kWideBlank)
      break;
    if (byte == '}' && depth > 0) --depth;
  }
  if (depth == 0) {
    if (at != position_) behindName_ = false;
    position_ = at;
    return std::nullopt;
  }
  position_ = opened;
  const Word comment = wrong(Fault::openComment, 1);
  position_ = source_.size();  // no word follows
  return comment;
}

Word WordReader::next() {
  if (const auto openComment = skipBlanks()) return *openComment;
  if (position_ == source_.size()) return word(Word::Kind::end, position_);
  const char byte = source_[position_];
  const bool beginsFraction =
      byte == '.' && !behindName_ && position_ + 1 < source_.size() && ascii::isDigit(source_[position_ + 1]);
  behindName_ = false;
  if (byte == '\'') return quoted(byte, Word::Kind::text, Fault::openText);
  if (byte == '"') return quoted(byte, Word::Kind::reference, Fault::openReference);
  if (beginsFraction || isOfName(characterAt(source_, position_))) return nameOrNumber();
  return sign();
}

Word WordReader::nameOrNumber() {
  std::size_t end = endOfName(source_, position_);
  if (!areDigits(source_.substr(position_, end - position_))) {
    Word result = word(Word::Kind::name, end);
    if (sameLetters(result.text, "AND") || sameLetters(result.text, "OR")) result.kind = Word::Kind::sign;
    behindName_ = result.kind == Word::Kind::name;
    return result;
  }
  if (end < source_.size() && source_[end] == '.') end = endOfName(source_, end + 1);
  const std::string_view digits = source_.substr(position_, end - position_);
  float number = 0;
  const auto [stop, error] =
      std::from_chars(digits.data(), digits.data() + digits.size(), number, std::chars_format::fixed);
  if (error != std::errc() || stop != digits.data() + digits.size() || digits.back() == '.')
    return wrong(Fault::wrongNumber, digits.size());
  Word result = word(Word::Kind::number, end);
  result.number = number;
  return result;
}

Word WordReader::quoted(char quote, Word::Kind kind, Fault unclosed) {
  const std::size_t end = source_.find(quote, position_ + 1);  // no second byte looks like a quote
  if (end == std::string_view::npos) return wrong(unclosed, 1);
  Word result = word(kind, end + 1);
  result.text = result.text.substr(1, result.text.size() - 2);
  return result;
}

Word WordReader::sign() {
  const std::string_view rest = source_.substr(position_);
  if (rest.starts_with("//") || rest.starts_with("/*")) return wrong(Fault::foreignComment, 2);
  for (const std::string_view sign : kSigns)
    if (rest.starts_with(sign)) return word(Word::Kind::sign, position_ + sign.size());
  const std::string_view character = characterAt(source_, position_);
  return wrong(character.size() == 2 ? Fault::wideSign : Fault::unknownCharacter, character.size());
}

bool isWord(std::string_view text) { return !text.empty() && endOfName(text, 0) == text.size(); }

std::string upperCase(std::string_view name) {
  std::string result(name);
  for (std::size_t i = 0; i < result.size(); i += foundation::gbkCharacterSize(result, i))
    result[i] = ascii::toUpper(result[i]);
  return result;
}

bool sameLetters(std::string_view a, std::string_view b) {
  return a.size() == b.size() && upperCase(a) == upperCase(b);
}

std::optional<int> periodOfKeyword(std::string_view word) {
  struct Keyword {
    std::string_view name;
    int period;
  };
  constexpr Keyword keywords[] = {{"MIN1", period::minute},     {"MIN5", period::minutes5},
                                  {"MIN15", period::minutes15}, {"MIN30", period::minutes30},
                                  {"MIN60", period::minutes60}, {"DAY", period::day},
                                  {"WEEK", period::week},       {"MONTH", period::month},
                                  {"SEASON", period::season},   {"YEAR", period::year}};
  for (const Keyword& keyword : keywords)
    if (sameLetters(word, keyword.name)) return keyword.period;
  return std::nullopt;
}

}  // namespace formula
