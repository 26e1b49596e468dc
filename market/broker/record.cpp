/*
 * Converts between the broker's records and the requests and results its functions work with.
 * `readRecord` walks the dictionary's fields and the text side by side, undoing the escapes and
 * then the seal of each value, and builds a masked copy for display along the way. `writeRecord`
 * makes the rows first, because the summary line before them has to say where the next page
 * begins. Neither keeps any state between calls.
 */
#include "market/broker/record.h"

#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/text/base64.h"
#include "foundation/text/gbk.h"
#include "ix/value_codec.h"
#include "market/test_controls.h"

namespace market::broker {
namespace {

constexpr std::size_t largestRecord = 60'000;
constexpr std::string_view lineEnd = "\r\n", mask = "***";

// `data` holds a secret in two functions only; elsewhere it is an ordinary value and must not be
// masked or deciphered.
bool isSecure(Field field, int function) {
  constexpr int changePassword = 106, storeList = 346;
  constexpr Field always[] = {
      field::password,         field::fundsPassword, field::newPassword,  field::newFundsPassword, field::secondSecret,
      field::ordinaryPassword, field::destination,   field::bankPassword, field::simplePassword,   field::simpleSecret};
  if (field == field::data) return function == changePassword || function == storeList;
  return std::ranges::find(always, field) != std::end(always);
}

// What isn't sealed is taken as it is: screens send some passwords in the clear, under the session key alone.
std::string unsealed(std::string value, const CBlowfish& cipher) {
  std::string sealed = clibBase64Decode(value);
  // Encoding again must give the same text, or the value was no base64: "123456" has 6 characters,
  // while an encoded text always has a multiple of 4.
  if (sealed.empty() || clibBase64Encode(sealed) != value || !cipher.Decrypt(sealed)) return value;
  foundation::ByteReader in(sealed);
  const std::string_view plain = in.bytes(in.u16());
  // A wrong key or a chance match rarely gives a fitting length with nothing but zeros behind it.
  // For "12345" the plain bytes are the length 5, five characters and one zero.
  const bool padded = in.ok() && in.rest().find_first_not_of('\0') == std::string_view::npos;
  return padded ? std::string(plain) : value;
}

void appendValue(std::string& line, std::string_view text) {
  const bool ascii = std::ranges::all_of(text, [](char byte) { return (byte & 0x80) == 0; });
  // Escaping comes after the conversion, since the second byte of a GBK character may be 0x7C, the
  // "|" that separates values.
  line += ascii ? ix::escape(text) : ix::escape(clibUtf8ToMultiByte(text).view());
  line += '|';
}

std::string summaryLine(int code, std::string_view text, std::int64_t count, std::string_view nextPage) {
  std::string line = std::to_string(code) + "|";
  appendValue(line, text);
  // 45 rows with more to come give "0||45||P20|"; the cookies between count and page stay empty.
  return line + std::to_string(count) + "||" + std::string(nextPage) + "|" + std::string(lineEnd);
}

std::string rowLine(const Row& row, std::span<const Field> columns) {
  std::string line;
  for (const Field column : columns) {
    // A column the row lacks still gets an empty value, or the later ones would move one place to
    // the left.
    const auto cell = std::ranges::find(row, column, &Row::value_type::first);
    appendValue(line, cell == row.end() ? std::string_view() : cell->second);
  }
  return line += lineEnd;
}

}  // namespace

std::string_view Request::bytes(Field field) const {
  const auto found = values.find(field);
  return found == values.end() ? std::string_view() : found->second;
}

std::string Request::text(Field field) const { return clibMultiByteToUtf8(bytes(field)); }

std::optional<int> Request::number(Field field) const { return wholeNumber(bytes(field)); }

Result::Result(std::vector<Row> rows)
    : count(rows.size()), row([rows = std::move(rows)](std::size_t index) { return rows[index]; }) {}

std::optional<ReadRecord> readRecord(std::string_view record, std::span<const Field> fields, int function,
                                     const CBlowfish& secureCipher) {
  ReadRecord read;
  for (const Field field : fields) {
    const std::size_t end = record.find('|');
    if (end == std::string_view::npos) return std::nullopt;
    const std::string_view stored = record.substr(0, end);
    record.remove_prefix(end + 1);
    const bool secure = isSecure(field, function);
    // The token is masked but not deciphered, as it isn't among the secure fields. An empty secret
    // stays visibly empty.
    const bool secret = !stored.empty() && (secure || field == field::token);
    read.masked.append(secret ? mask : stored) += '|';
    // Left out of the request, so that `has` means a value that isn't empty. The same goes for a
    // sealed value that turns out empty.
    if (stored.empty()) continue;

    std::optional<std::string> value = ix::unescape(stored);
    if (!value) return std::nullopt;
    if (secure) value = unsealed(std::move(*value), secureCipher);
    if (value->empty()) continue;
    read.readable[field] = secret ? std::string(mask) : clibMultiByteToUtf8(*value);
    read.request.values[field] = std::move(*value);
  }
  // One value too many is refused here, one too few by the missing "|" above.
  if (!record.starts_with(lineEnd)) return std::nullopt;
  // One byte more than the line end takes in the NUL, if there is one.
  read.masked += record.substr(0, lineEnd.size() + 1);
  return read;
}

std::string writeRecord(const Result& result, std::span<const Field> columns, const Page& page) {
  if (result.refusal) return summaryLine(result.refusal->code, result.refusal->text, 0, {});
  const bool paged = page.position.starts_with('P');
  // "P20" gives 20; "P", an empty position, an unreadable or a negative number give 0.
  const auto first = std::size_t(std::max(wholeNumber(page.position.substr(paged ? 1 : 0)).value_or(0), 0));
  // Of 45 rows in pages of 20, "P20" ends at 40 and names "P40" as next; "P40" ends at 45 and
  // names none.
  const std::size_t end = paged ? std::min(result.count, first + page.size) : result.count;

  std::string rows;
  std::size_t next = first;
  for (; next < end; ++next) {
    const std::string line = rowLine(result.row(next), columns);
    // The first row goes in whatever its size, so that each packet gets further and the client
    // doesn't ask for the same place forever.
    if (next > first && rows.size() + line.size() > largestRecord) break;
    rows += line;
  }
  const std::string nextPage = next < result.count ? "P" + std::to_string(next) : "";
  // The fault falsifies the count alone; the next page still follows from the real one.
  return summaryLine(0, {}, std::int64_t(result.count) + page.wrongCount, nextPage) + rows;
}

}  // namespace market::broker
