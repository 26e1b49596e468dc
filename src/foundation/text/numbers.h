// Numbers, booleans and versions out of texts and back, the same in every locale. Reading never fails: a text
// that begins with no number is 0.
#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/text/byte_text.h"

// The number that the text begins with, after white space. Larger ones become the largest.
int64_t clibAtol(std::string_view text);
double clibAtof(std::string_view text);

// These two also read hexadecimal numbers, "0x1F".
int clibStrToInt(std::string_view text);
// Signed or unsigned: 18446744073709551615 is -1, and so are "-1" and "1-".
int64_t clibStrToLong(std::string_view text);
inline int64_t clibStrToInt64(std::string_view text) { return clibStrToLong(text); }

// `plus` puts a sign before positive numbers too.
TClibStr clibIntToString(int value, bool plus = false);
TClibStr clibInt64ToString(int64_t value, bool plus = false);
TClibStr clibUInt64ToString(uint64_t value);

// True for "YES", "TRUE" (any case) and "1".
bool clibStrToBool(std::string_view text);
inline const char* clibBoolToString(bool value) { return value ? "YES" : "NO"; }

// A version is major * 256 + minor, the minor in hundredths: "6.25" and "6.2" are 6 * 256 + 25 and + 20.
// The long form has the build in its upper 16 bits.
uint16_t clibParseVersion(std::string_view text, uint16_t* build = nullptr);
uint32_t clibParseVersionDword(std::string_view text);
uint16_t clibVersionFromFloat(float version);
TClibStr clibFormatVersion(uint16_t version, int build);  // "6.25.3"
TClibStr clibFormatVersionDword(uint32_t version);
