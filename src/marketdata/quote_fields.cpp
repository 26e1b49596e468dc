/*
 * Holds the names, type and decimals of the quote list fields, one row for each mask bit, and
 * looks them up in two ways: by field, which is a plain index, and by the name that web pages and
 * plug-ins use, which is a search through the rows. Both rest on a row's place being the number of
 * its QuoteField.
 */
#include "marketdata/quote_fields.h"

#include <array>

namespace marketdata {
namespace {

using enum QuoteFieldType;
constexpr int price = QuoteFieldInfo::asPrice;

// A row belongs to the field whose bit equals its place, so rows can't be sorted or left out. Bits
// without a field keep an empty row: 41 and 42 do, which puts SPECTYPE at 43.
constexpr std::array<QuoteFieldInfo, 64> fields{{
    {"CLOSE", "CLOSE", real, price},
    {"OPEN", "OPEN", real, price},
    {"MAX", "MAX", real, price},
    {"MIN", "MIN", real, price},
    {"NOW", "NOW", real, price},
    {"VOL", "VOL", count, 0},
    {"LB", "LB", real, 2},
    {"AMOUNT", "AMOUNT", real, 2},
    {"INSIDE", "INSIDE", count, 0},
    {"OUTSIDE", "OUTSIDE", count, 0},
    {"ZGB", "ZGB", real, 2},
    {"ACTIVECAPITAL", "ACTIVECAPITAL", real, 2},
    {"MGSY", "MGSY", real, 2},
    {"MGJZC", "MGJZC", real, 2},
    {"LEAD", "LEAD", real, price},
    {"ZSZ", "ZSZ", real, 2},
    {"SYL", "SYL", real, 2},
    {"BUYP1", "BUYP1", real, price},
    {"SELLP1", "SELLP1", real, price},
    {"HqDate", "HqDate", count, 0},
    {"HqTime", "HqTime", count, 0},
    {"PreVolInStock", "PreVolInStock", count, 0},
    {"VolInStock", "VolInStock", count, 0},
    {"ClearPrice", "ClearPrice", real, 2},
    {"BUYV1", "BUYV1", count, 0},
    {"SELLV1", "SELLV1", count, 0},
    {"NOWVOL", "NOWVOL", count, 0},
    {"HSL", "HSL", real, 2},
    {"BELONGHY", "BELONGHY", count, 0},
    {"HYZF", "HYZAF", real, 2},
    {"FLAG", "FLAG", count, 0},
    {"XSFLAG", "XSFLAG", number, 0},

    {"ZTPRICE", "ZTPRICE", real, price},
    {"DTPRICE", "DTPRICE", real, price},
    {"DELAYMIN", "DELAYMIN", count, 0},
    {"PREVOL", "PREVOL", count, 0},
    {"YIELD", "YIELD", real, 2},
    {"ZANGSU", "ZANGSU", real, 2},
    {"", "", real, price},  // average price
    {"", "", real, price},  // indicative fund value
    {"INOUT", "INOUT", real, 2},
    {},
    {},
    {"SPECTYPE", "SPECTYPE", count, 0},
    {"", "", count, 0},  // special status
    {},
    {"", "", real, 0},  // after-hours volume
    {},
    {"", "", real, 2},      // static price-earnings ratio
    {"", "", real, 2},      // trailing price-earnings ratio
    {"", "", real, price},  // strike
    {"", "", count, 0},     // expiry
    {"", "", count, 0},     // underlying
    {},
    {},
    {"", "", real, 2},  // price-to-book ratio
    {"INOUTHB", "INOUTHB", real, 2},
    {"WTB", "WTB", real, 2},
    {"", "", number, 0},  // phase
    {"20ZF", "20ZF", real, 2},
    {"THISYEARZF", "THISYEARZF", real, 2},
    {},
    {"ZTSTATUS1", "ZTSTATUS1", number, 0},
    {"ZTSTATUS2", "ZTSTATUS2", number, 0},
}};
// These pin rows 36, 56 and 63: a single row added or dropped before one of them stops the build.
// Two rows swapped elsewhere go unnoticed.
static_assert(fields[static_cast<int>(QuoteField::interest)].requestName == "YIELD");
static_assert(fields[static_cast<int>(QuoteField::netInflowRatio)].requestName == "INOUTHB");
static_assert(fields[static_cast<int>(QuoteField::limitStatus2)].requestName == "ZTSTATUS2");

}  // namespace

// The remainder keeps a value beyond the table inside it: 70 gives row 6.
const QuoteFieldInfo& quoteFieldInfo(QuoteField field) {
  return fields[static_cast<std::size_t>(field) % fields.size()];
}

std::optional<QuoteField> quoteFieldByName(std::string_view requestName) {
  // Fields that can't be asked for have an empty name in the table, so an empty request would
  // otherwise match `average`, the first of them.
  if (requestName.empty()) return std::nullopt;
  if (requestName == "WFSY") return QuoteField::lead;  // funds ask for it under this name
  for (std::size_t bit = 0; bit < fields.size(); ++bit)
    if (fields[bit].requestName == requestName) return static_cast<QuoteField>(bit);
  return std::nullopt;
}

}  // namespace marketdata
