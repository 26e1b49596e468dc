/*
 * Turns symbol searches and their answers into bytes and back. One layout serves the request in
 * both directions: the record it gets either reads or writes, and an overload of searchFlags
 * handles the part that differs by direction. The answer's texts vary in length, so its write and
 * read are spelled out by hand and must mirror each other field by field.
 */
#include "marketdata/symbol_search.h"

#include <array>

#include "foundation/bytes/byte_writer.h"
#include "marketdata/layouts/record_layout.h"

namespace marketdata {
namespace {

// The order here is the order of the bits, so moving an entry changes the bytes. The defaults set
// bits 2 to 6, which gives 4 + 8 + 16 + 32 + 64 = 124.
auto flagsOf(auto& request) {
  return std::array{&request.restricted, &request.byClass,      &request.mainland, &request.hongKong,
                    &request.futures,    &request.unitedStates, &request.others,   &request.reserved};
}

void searchFlags(const RecordReader& record, SymbolSearchRequest& request) {
  unsigned flags = 0, hasMarket = 0;
  record.u8(56, flags);
  for (bool* flag : flagsOf(request)) {
    *flag = flags & 1;
    flags >>= 1;
  }
  record.u8(58, hasMarket);
  // The market byte counts only when bit 0 of byte 58 is set, which keeps market 0 apart from no
  // market at all.
  if (hasMarket & 1) record.u8(57, request.market.emplace());
}
void searchFlags(const RecordWriter& record, const SymbolSearchRequest& request) {
  unsigned flags = 0, bit = 1;
  for (const bool* flag : flagsOf(request)) {
    flags |= *flag ? bit : 0;
    bit <<= 1;
  }
  record.u8(56, flags);
  record.u8(57, request.market.value_or(0));
  record.u8(58, request.market.has_value());
}

}  // namespace

void layout(auto& body, Like<SymbolSearchRequest> auto& request) {
  const auto record = body.record(107);
  record.text(0, 51, request.text);
  record.i32(51, request.offset);
  record.u8(55, request.wanted);
  searchFlags(record, request);
  std::uint8_t first = request.hongKongFirst ? 3 : 0;
  record.u8(62, first);
  // When reading, any value but 0 counts as true, not just 3.
  if constexpr (!std::is_const_v<std::remove_reference_t<decltype(request)>>) request.hongKongFirst = first != 0;
  record.always(66, std::uint8_t{0x20});
}

template std::optional<std::string> write(const SymbolSearchRequest&);
template std::optional<SymbolSearchRequest> read(std::string_view);

template <>
std::optional<std::string> write(const SymbolSearchAnswer& answer) {
  foundation::ByteWriter symbols;
  std::uint8_t count = 0;
  for (const SymbolSearchAnswer::Symbol& symbol : answer.symbols) {
    symbols.u8(static_cast<std::uint8_t>(symbol.security.market));
    for (const std::string* text : {&symbol.security.code, &symbol.name, &symbol.initials}) {
      const std::optional<std::string> gbk = toGbk(*text);
      // One text that can't be converted or stored gives up the whole answer, not just its symbol.
      if (!gbk || !symbols.zeroText(*gbk)) return {};
    }
    symbols.zeros(4);
    // The count is a single byte; stopping at 255 keeps it from wrapping to 0. Later symbols are
    // left out.
    if (++count == 255) break;
  }
  if (symbols.size() > 0xFFFF) return {};
  foundation::ByteWriter body;
  body.u8(count);
  body.u8(0);
  body.u16(static_cast<std::uint16_t>(symbols.size()));
  body.append(symbols.bytes());
  return body.take();
}

template <>
std::optional<SymbolSearchAnswer> read(std::string_view bytes) {
  foundation::ByteReader body(bytes);
  const std::size_t count = body.u8();
  body.skip(1);
  const std::size_t length = body.u16();
  if (!body.ok()) return std::nullopt;
  // Fewer bytes than announced still yield the symbols that arrived, with the answer marked as
  // cut.
  SymbolSearchAnswer answer{.symbols = {}, .cut = body.left() < length};
  foundation::ByteReader area(body.bytes(std::min(body.left(), length)));
  while (answer.symbols.size() < count && area.left() > 0) {
    const int market = area.u8();
    const std::string_view code = area.zeroText(), name = area.zeroText(), initials = area.zeroText();
    area.skip(4);
    // A symbol that breaks off halfway is dropped, while those before it stay.
    if (!area.ok()) break;
    answer.symbols.push_back({{market, fromGbk(code)}, fromGbk(name), fromGbk(initials)});
  }
  // Too few symbols also mark a cut, but a count of 3 with length 0 reads as an empty answer that
  // isn't cut.
  answer.cut |= length > 0 && answer.symbols.size() < count;
  return answer;
}

}  // namespace marketdata
