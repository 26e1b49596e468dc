// `TClibStr`: the text of the core, GBK bytes. UTF-8 stands in std::string, and neither turns into the other
// by itself: say ToUTF8 or FromUTF8.
//
// Searching, splitting, trimming and changing case go by characters, so that 東 (96 7C) doesn't hold a `|`.
// Positions and lengths count bytes. A text may hold zero bytes; comparisons look no further than the first.
#pragma once

#include <compare>
#include <cstdarg>
#include <cstring>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

// Chooses the constructor that formats.
struct STRPLH {};

class TClibStr {
 public:
  TClibStr() = default;
  TClibStr(const char* text) : bytes_(text ? text : "") {}  // a null pointer is the empty text everywhere here
  TClibStr(const char* data, size_t length) : bytes_(data, length) {}
  TClibStr(char character, int count) : bytes_(count > 0 ? size_t(count) : 0, character) {}
  explicit TClibStr(const unsigned char* text) : TClibStr(reinterpret_cast<const char*>(text)) {}
  explicit TClibStr(std::string_view gbk) : bytes_(gbk) {}
  explicit TClibStr(std::string&& gbk) : bytes_(std::move(gbk)) {}
  [[gnu::format(printf, 3, 4)]] TClibStr(STRPLH, const char* format, ...);

  const char* c_str() const { return bytes_.c_str(); }
  int GetLength() const { return int(bytes_.size()); }
  bool IsEmpty() const { return bytes_.empty(); }
  std::string_view view() const { return bytes_; }
  operator std::string_view() const { return bytes_; }
  char operator[](int index) const { return bytes_[size_t(index)]; }

  TClibStr& AssignCopy(int length, const char* data);
  TClibStr& ConcatInPlace(int length, const char* data);
  TClibStr& operator+=(const TClibStr& text) { return bytes_ += text.bytes_, *this; }
  TClibStr& operator+=(const char* text) { return bytes_ += text ? text : "", *this; }
  TClibStr& operator+=(std::string_view gbk) { return bytes_ += gbk, *this; }
  TClibStr& operator+=(char byte) { return bytes_ += byte, *this; }
  void SetAt(int index, char byte) { bytes_[size_t(index)] = byte; }
  void Empty() { bytes_.clear(); }

  // Room for a writer of zero-terminated text: at least `minLength` bytes, until ReleaseBuffer sets the length
  // (-1: up to the first zero byte) and gives it.
  char* GetBuffer(int minLength);
  int ReleaseBuffer(int newLength = -1);

  // printf, the same in every locale.
  [[gnu::format(printf, 2, 3)]] void Format(const char* format, ...);
  [[gnu::format(printf, 2, 0)]] void FormatV(const char* format, va_list arguments);

  // Characters that GBK lacks are left out; text/gbk.h tells when there are any.
  static TClibStr FromUTF8(std::string_view utf8);
  std::string ToUTF8() const;

  // The bytes of a file as they stand. False leaves the text, or the old file, as it was.
  [[nodiscard]] bool LoadFromFile(const char* path);
  [[nodiscard]] bool SaveToFile(const char* path) const;

  // Searches give a position or -1. `start` isn't negative and begins a character.
  int Find(char character, int start = 0) const;
  int Find(const char* part, int start = 0) const;
  int ReverseFind(char character) const;

  // Positions and counts outside the text are clamped to its ends.
  TClibStr Mid(int first, int count) const;
  TClibStr Left(int count) const;
  TClibStr Right(int count) const;

  // Takes the text before the first separator off the front, and the separator with it; false when nothing is left
  // to take. Without a separator the whole text is taken, or, with `requireSeparator`, none: then `token` is empty.
  // Each call moves the rest: long lists are split with splitGbk (text/gbk_steps.h).
  bool ExtractToken(char separator, TClibStr& token, bool requireSeparator = false);
  bool ExtractTokenStr(const char* separator, TClibStr& token, bool requireSeparator = false);

  // Both give the number of replacements. The first changes characters by their first byte.
  int Replace(char oldCharacter, char newCharacter);
  int Replace(const char* oldText, const char* newText);

  void TrimRight(const char* characters = " \t\n\v\f\r");
  void TrimLeft();
  void MakeUpper();
  void MakeLower();

  friend TClibStr operator+(TClibStr left, const TClibStr& right) { return left += right, left; }
  friend bool operator==(const TClibStr& a, const TClibStr& b) { return a == b.c_str(); }
  friend bool operator==(const TClibStr& a, const char* b) { return std::strcmp(a.c_str(), b ? b : "") == 0; }
  friend std::strong_ordering operator<=>(const TClibStr& a, const TClibStr& b) {
    return std::strcmp(a.c_str(), b.c_str()) <=> 0;
  }

 private:
  bool takeToken(size_t end, size_t separatorSize, TClibStr& token, bool requireSeparator);

  std::string bytes_;
};

// The hash of maps whose buckets others know: h = h * 33 + signed byte, up to the first zero byte, shifted right.
unsigned HashKey(const TClibStr& key, unsigned shift = 0);

template <>
struct std::hash<TClibStr> {
  size_t operator()(const TClibStr& text) const { return std::hash<std::string_view>()(text.c_str()); }
};
