/*
 * Implements the text class on top of a string of GBK bytes. Searches, replacements, tokens and
 * case changes find their places with the GBK functions, which step over whole characters, and
 * then edit the bytes directly. Cutting by position works on plain bytes. Formatting builds its
 * result aside and replaces the text at the end.
 */
#include "foundation/text/byte_text.h"

#include <algorithm>

#include "foundation/diagnostics/bounded_format.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"

using foundation::findGbk;
using foundation::gbkCharacterSize;
using foundation::kNotFound;

namespace {

int positionOf(size_t found) { return found == kNotFound ? -1 : int(found); }

// Changes the single bytes from `first` to `last` by `distance`, and no half of a character.
void changeCase(std::string& bytes, char first, char last, int distance) {
  // Going on by whole characters leaves second bytes alone: in 81 61 the 61 looks like "a" but
  // belongs to the character. For capitals the distance is -32, so 113 (q) becomes 81 (Q).
  for (size_t i = 0; i < bytes.size(); i += gbkCharacterSize(bytes, i))
    if (bytes[i] >= first && bytes[i] <= last) bytes[i] = char(bytes[i] + distance);
}

}  // namespace

TClibStr::TClibStr(STRPLH, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  FormatV(format, arguments);
  va_end(arguments);
}

TClibStr& TClibStr::AssignCopy(int length, const char* data) {
  bytes_.assign(data, size_t(std::max(length, 0)));
  return *this;
}

TClibStr& TClibStr::ConcatInPlace(int length, const char* data) {
  if (length > 0 && data) bytes_.append(data, size_t(length));
  return *this;
}

char* TClibStr::GetBuffer(int minLength) {
  // The buffer never shrinks here, and added bytes are zero. The pointer holds only until the text
  // changes.
  bytes_.resize(std::max(bytes_.size(), size_t(std::max(minLength, 0))));
  return bytes_.data();
}

int TClibStr::ReleaseBuffer(int newLength) {
  // With a length given, zero bytes before it are kept; a length beyond the buffer adds zeros.
  bytes_.resize(newLength < 0 ? std::strlen(bytes_.c_str()) : size_t(newLength));
  return GetLength();
}

void TClibStr::Format(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  FormatV(format, arguments);
  va_end(arguments);
}

void TClibStr::FormatV(const char* format, va_list arguments) {
  std::string text(256, '\0');
  for (;;) {
    // Formatting uses up an argument list, so each attempt needs its own copy.
    va_list again;
    va_copy(again, arguments);
    const size_t length = size_t(clibVsnprintf(text.data(), int(text.size()), format, again));
    va_end(again);
    // A length that fills the buffer may mean a cut text, so 256 bytes accept at most 254
    // characters. A text of 600 is tried with 256, 512 and 1024.
    if (length + 1 < text.size()) break;
    text.resize(2 * text.size());  // it may have been cut
  }
  // Assigned only now, so that the arguments may point into this very text. The copy ends at the
  // first zero byte.
  bytes_ = text.c_str();
}

TClibStr TClibStr::FromUTF8(std::string_view utf8) { return clibUtf8ToMultiByte(utf8); }
std::string TClibStr::ToUTF8() const { return clibMultiByteToUtf8(bytes_); }

bool TClibStr::LoadFromFile(const char* path) {
  std::optional<std::string> content = foundation::readFile(path ? path : "");
  if (content) bytes_ = std::move(*content);
  return content.has_value();
}

bool TClibStr::SaveToFile(const char* path) const {
  return path && foundation::replaceFile(path, view()) == foundation::ReplaceResult::done;
}

// In the bytes 96 7C 7C a search for "|" gives 2, as the first 7C is half of a character.
int TClibStr::Find(char character, int start) const { return positionOf(findGbk(bytes_, character, size_t(start))); }
int TClibStr::Find(const char* part, int start) const { return positionOf(findGbk(bytes_, part, size_t(start))); }
int TClibStr::ReverseFind(char character) const { return positionOf(foundation::findLastGbk(bytes_, character)); }

TClibStr TClibStr::Mid(int first, int count) const {
  // In a text of 6 bytes, Mid(4, 10) gives the last 2. Mid(-2, 3) starts at 0 and still takes 3.
  // Positions should begin a character, because the cut itself doesn't look for that.
  const size_t begin = std::min(bytes_.size(), size_t(std::max(first, 0)));
  return TClibStr(view().substr(begin, size_t(std::max(count, 0))));
}

TClibStr TClibStr::Left(int count) const { return Mid(0, count); }

TClibStr TClibStr::Right(int count) const {
  // Clamping first keeps the start from getting negative: Right(10) of 6 bytes becomes Mid(0, 6).
  const int size = std::clamp(count, 0, GetLength());
  return Mid(GetLength() - size, size);
}

bool TClibStr::ExtractToken(char separator, TClibStr& token, bool requireSeparator) {
  return takeToken(findGbk(bytes_, separator), 1, token, requireSeparator);
}

bool TClibStr::ExtractTokenStr(const char* separator, TClibStr& token, bool requireSeparator) {
  return takeToken(findGbk(bytes_, separator), std::strlen(separator), token, requireSeparator);
}

// "a|b" gives "a", then "b", then false. "a|" gives "a" and then false, so no empty token follows
// a last separator.
bool TClibStr::takeToken(size_t end, size_t separatorSize, TClibStr& token, bool requireSeparator) {
  if (bytes_.empty()) return false;
  // The text stays and the result is still true, so a loop that requires separators can't rely on
  // the result alone to end.
  if (end == kNotFound && requireSeparator) {
    token.Empty();
  } else if (end == kNotFound) {
    // The exchange leaves this text surely empty, which the next call needs in order to return
    // false.
    token.bytes_ = std::exchange(bytes_, {});
  } else {
    token.bytes_.assign(bytes_, 0, end);
    bytes_.erase(0, end + separatorSize);
  }
  return true;
}

int TClibStr::Replace(char oldCharacter, char newCharacter) {
  // Without this, the search below would find the same place again and again.
  if (oldCharacter == newCharacter) return 0;
  int count = 0;
  for (size_t i = findGbk(bytes_, oldCharacter); i != kNotFound; i = findGbk(bytes_, oldCharacter, i), ++count)
    bytes_[i] = newCharacter;
  return count;
}

int TClibStr::Replace(const char* oldText, const char* newText) {
  const std::string_view from = oldText ? oldText : "", to = newText ? newText : "";
  // An empty part would never move the search forward.
  if (from.empty()) return 0;
  std::string result;
  size_t begin = 0;
  int count = 0;
  // The search goes on behind the found part in the old text, so inserted text isn't searched:
  // replacing "a" by "aa" comes to an end.
  for (size_t found; (found = findGbk(bytes_, from, begin)) != kNotFound; begin = found + from.size(), ++count)
    result.append(bytes_, begin, found - begin).append(to);
  // Adds what follows the last match. Without a match the text isn't touched.
  if (count > 0) bytes_ = result.append(bytes_, begin);
  return count;
}

void TClibStr::TrimRight(const char* characters) { bytes_.resize(foundation::trimRightGbk(bytes_, characters).size()); }

// A text of blanks only is emptied, since `npos` then erases everything. Searching by bytes is
// enough here: a blank can't be the first byte of a longer character.
void TClibStr::TrimLeft() { bytes_.erase(0, bytes_.find_first_not_of(" \t\n\v\f\r")); }

void TClibStr::MakeUpper() { changeCase(bytes_, 'a', 'z', 'A' - 'a'); }
void TClibStr::MakeLower() { changeCase(bytes_, 'A', 'Z', 'a' - 'A'); }

unsigned HashKey(const TClibStr& key, unsigned shift) {
  unsigned hash = 0;
  // "ab" gives 97 * 33 + 98 = 3299. Bytes from 0x80 count as negative: 0x96 adds -106, modulo
  // 2^32.
  for (const char* at = key.c_str(); *at; ++at) hash = hash * 33 + unsigned(static_cast<signed char>(*at));
  // The remainder keeps the shift below the width of the number: 32 shifts by 0.
  return hash >> (shift % 32);
}
