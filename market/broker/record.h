// What a function of the broker reads and answers, and both as records whose columns the dictionary names:
//
//   request    value|value|...| CR LF NUL                      one for each field of the request structure
//   answer     code|error text|all rows|cookies|next page| CR LF
//              value|value|...| CR LF                          for each row of this page
//
// Texts are GBK and escaped byte by byte. A secure value is base64 of Blowfish over {u16 length, value, zeros}.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "crypto/cipher/blowfish.h"
#include "market/broker/fields.h"
#include "market/broker/refusal.h"

namespace market::broker {

struct Request {
  std::map<Field, std::string> values{};  // GBK, secure ones deciphered; empty ones are left out

  std::string_view bytes(Field field) const;
  std::string text(Field field) const;  // UTF-8
  std::optional<int> number(Field field) const;
  bool has(Field field) const { return values.contains(field); }
};

// Texts are UTF-8. A row may have more fields than its function has columns.
using Row = std::vector<std::pair<Field, std::string>>;

struct Result {
  Result() = default;
  Result(Refusal refused) : refusal(std::move(refused)) {}
  Result(std::vector<Row> rows);

  std::optional<Refusal> refusal{};
  std::size_t count = 0;
  std::function<Row(std::size_t)> row{};  // only the rows of one page are made
};

inline Result oneRow(Row row) { return std::vector<Row>{std::move(row)}; }

template <class Item, class MakeRow>
Result listOf(std::vector<Item> items, MakeRow makeRow) {
  Result result;
  result.count = items.size();
  result.row = [items = std::move(items), makeRow](std::size_t index) { return makeRow(items[index]); };
  return result;
}

struct ReadRecord {
  Request request{};
  std::string masked{};                   // the record with "***" for its secrets
  std::map<int, std::string> readable{};  // its values in UTF-8, secrets masked likewise
};
// Nothing unless the record has one value for each of the fields.
std::optional<ReadRecord> readRecord(std::string_view record, std::span<const Field> fields, int function,
                                     const CBlowfish& secureCipher);

struct Page {
  std::string_view position{};  // "P", "P20": a page from there; "0", "20" or nothing: all that a packet holds
  std::size_t size = 0;
  int wrongCount = 0;  // added to the number of all rows by a fault
};
std::string writeRecord(const Result& result, std::span<const Field> columns, const Page& page);

}  // namespace market::broker
