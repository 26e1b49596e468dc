#include "foundation/config/json/json_parser.h"

#include <utility>

#include "foundation/system/files.h"
#include "foundation/text/ascii.h"
#include "foundation/text/escapes.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"

using namespace foundation;

namespace {

constexpr int kDeepest = 256;
constexpr std::string_view kBlanks = "\t\r\n ";

struct Token {
  std::string_view raw;  // between the quotes, with its escapes
  bool isQuoted = false;
};

bool isTokenByte(char c) { return ascii::isAlphanumeric(c) || c == '-' || c == '.'; }

TClibStr textOf(const Token& token) {
  return token.isQuoted && token.raw.find('\\') != kNotFound ? clibJsonUnescape(token.raw) : TClibStr(token.raw);
}

// Quoted names don't count the blanks at their ends.
TClibStr nameOf(const Token& token) { return textOf({clibTrim(trimLeft(token.raw, kBlanks)), token.isQuoted}); }

JsonType typeOf(const Token& token) {
  if (token.isQuoted) return JT_STRING;
  if (equalsIgnoringCase(token.raw, "null")) return JT_NULL;
  return equalsIgnoringCase(token.raw, "true") || equalsIgnoringCase(token.raw, "false") ? JT_BOOL : JT_NUMBER;
}

JsonHandle valueOf(const Token& token) {
  const JsonHandle value = std::make_shared<clibJsonValue>();
  value->type = typeOf(token);
  value->text = textOf(token);
  return value;
}

class Parser {
 public:
  explicit Parser(std::string_view gbk) : text_(gbk) {}

  // The value that is the whole text, or null.
  JsonHandle document() {
    skipBlanks();
    JsonHandle root;
    if (next() == '{' || next() == '[')
      root = container(1);
    else if (const auto token = readToken())
      root = valueOf(*token);
    skipBlanks();
    return isAtEnd() ? root : nullptr;
  }

 private:
  bool isAtEnd() const { return at_ == text_.size(); }
  char next() const { return isAtEnd() ? '\0' : text_[at_]; }
  bool isNext(std::string_view characters) const { return isAtEnd() || characters.find(text_[at_]) != kNotFound; }

  void skipBlanks() {
    while (!isAtEnd() && kBlanks.find(text_[at_]) != kNotFound) ++at_;
  }

  bool take(char character) {
    if (next() != character || isAtEnd()) return false;
    ++at_;
    skipBlanks();
    return true;
  }

  // An object or array from its opening to its closing bracket.
  JsonHandle container(int depth) {
    if (depth > kDeepest) return nullptr;
    const bool isObject = next() == '{';
    const JsonHandle result = clibJsonNewChild(nullptr, {}, isObject ? JT_OBJECT : JT_ARRAY);
    take(text_[at_]);
    while (!isNext("]}"))
      if (!entry(result, depth)) return nullptr;
    return take(isObject ? '}' : ']') ? result : nullptr;
  }

  // One entry and the comma after it. In an array a single token is the value, not the name.
  bool entry(const JsonHandle& parent, int depth) {
    std::optional<Token> name;
    if (!isNext(",:[{") && !(name = readToken())) return false;
    skipBlanks();
    take(':');
    JsonHandle value;
    if (isNext(",]}")) {
      value = name && parent->type == JT_ARRAY ? valueOf(*std::exchange(name, {})) : std::make_shared<clibJsonValue>();
    } else if (next() == '[' || next() == '{') {
      value = container(depth + 1);
    } else if (const auto token = readToken()) {
      value = valueOf(*token);
    }
    if (!value) return false;
    if (name) value->key = nameOf(*name);
    clibJsonAddChild(parent, value);
    skipBlanks();
    return !take(',') || !isNext("]}");
  }

  std::optional<Token> readToken() {
    if (next() == '"' || next() == '\'') return readQuoted();
    const size_t begin = at_;
    while (!isAtEnd() && (isTokenByte(text_[at_]) || isExponentSign(begin))) ++at_;
    if (at_ == begin) return std::nullopt;
    return Token{text_.substr(begin, at_ - begin)};
  }

  // The plus of 1e+05.
  bool isExponentSign(size_t begin) const {
    return text_[at_] == '+' && at_ > begin && (text_[at_ - 1] == 'e' || text_[at_ - 1] == 'E');
  }

  std::optional<Token> readQuoted() {
    const char quote = text_[at_];
    const size_t begin = ++at_;
    while (!isAtEnd() && text_[at_] != quote) {
      if (text_[at_] == '\\') {
        ++at_;
        skipBlanks();  // the escaped character may stand after blanks
        if (isAtEnd()) return std::nullopt;
      }
      at_ += gbkCharacterSize(text_, at_);
    }
    if (isAtEnd()) return std::nullopt;
    return Token{text_.substr(begin, at_++ - begin), true};
  }

  std::string_view text_;
  size_t at_ = 0;
};

struct Mark {
  std::string_view bytes;
  int codePage;
};
constexpr Mark kMarks[] = {{"\xEF\xBB\xBF", kUtf8Page}, {"\xFF\xFE", kUtf16Page}, {"\xFE\xFF", kUtf16BigEndianPage}};

JsonHandle parseGbk(std::string_view text) { return Parser(text.substr(0, text.find('\0'))).document(); }

}  // namespace

CJson::CJson(JsonType rootType) : root(clibJsonNewChild(nullptr, {}, rootType)) {}

void CJson::EnsureRoot() {
  if (!root) root = clibJsonNewChild(nullptr, {}, JT_OBJECT);
}

bool CJson::Parse(std::string_view bytes, int sourceCodePage) {
  root = clibJsonParseText(bytes, sourceCodePage);
  return root != nullptr;
}

bool CJson::ReadFile(const std::string& path, int sourceCodePage) {
  const std::optional<std::string> bytes = readFile(path);
  return Parse(bytes.value_or(""), sourceCodePage);
}

std::optional<std::string> CJson::Write(JsonLayout layout, int targetCodePage) const {
  std::string text;
  clibJsonPrint(text, root, layout);
  return isGbkPage(targetCodePage) ? std::optional(std::move(text)) : clibConvertText(text, kGbkPage, targetCodePage);
}

JsonHandle clibJsonParseText(std::string_view bytes, int sourceCodePage) {
  for (const Mark& mark : kMarks)
    if (bytes.starts_with(mark.bytes)) {
      bytes.remove_prefix(mark.bytes.size());
      sourceCodePage = mark.codePage;
      break;
    }
  const bool isUnicode =
      sourceCodePage == kUtf8Page || sourceCodePage == kUtf16Page || sourceCodePage == kUtf16BigEndianPage;
  return isUnicode ? parseGbk(*clibConvertText(bytes, sourceCodePage, kGbkPage)) : parseGbk(bytes);
}
