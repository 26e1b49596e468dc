#include "foundation/diagnostics/bounded_format.h"

#include <locale.h>

#include <cstdio>
#include <cstring>

namespace {

// Qt sets the process locale, and with it the decimal point.
class PlainNumbers {
 public:
  PlainNumbers() : previous_(uselocale(plain())) {}
  ~PlainNumbers() { uselocale(previous_); }
  PlainNumbers(const PlainNumbers&) = delete;
  PlainNumbers& operator=(const PlainNumbers&) = delete;

 private:
  static locale_t plain() {
    static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
  }
  locale_t previous_;
};

}  // namespace

int clibVsnprintf(char* buffer, int size, const char* format, va_list arguments) {
  if (size < 1) return 0;
  const PlainNumbers plainNumbers;
  const int length = std::vsnprintf(buffer, static_cast<std::size_t>(size), format, arguments);
  if (length >= 0 && length < size) return length;
  buffer[size - 1] = '\0';
  return size - 1;
}

int clibSnprintf(char* buffer, int size, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int length = clibVsnprintf(buffer, size, format, arguments);
  va_end(arguments);
  return length;
}

int clibSnprintfCat(char* buffer, int size, const char* format, ...) {
  if (size < 1) return 0;
  const int used = static_cast<int>(strnlen(buffer, static_cast<std::size_t>(size)));
  if (used + 1 >= size) return 0;
  va_list arguments;
  va_start(arguments, format);
  const int length = clibVsnprintf(buffer + used, size - used, format, arguments);
  va_end(arguments);
  return length;
}
