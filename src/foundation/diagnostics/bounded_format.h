// printf into a buffer of the caller that always ends with a zero byte. Numbers look the same in every locale.
//
// For fields of a fixed size. Where a std::string can grow, build one.
#pragma once

#include <cstdarg>

// Gives the length that stands in the buffer; `size` counts the zero byte. Below 1 nothing is touched.
[[gnu::format(printf, 3, 4)]] int clibSnprintf(char* buffer, int size, const char* format, ...);
[[gnu::format(printf, 3, 0)]] int clibVsnprintf(char* buffer, int size, const char* format, va_list arguments);
// Appends to the text in the buffer and gives the number of characters appended.
[[gnu::format(printf, 3, 4)]] int clibSnprintfCat(char* buffer, int size, const char* format, ...);
