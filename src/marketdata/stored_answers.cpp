#include "marketdata/stored_answers.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"

namespace marketdata {
namespace {

enum Block : std::uint8_t { quote, extended, moneyFlow, finance, more, levels, head, none };

constexpr std::size_t storedHeadSize = 96, storedLevelSize = 20, rowsOffset = 26, valuesOffset = 94;

// The blocks of an order book in its bytes; those it lacks are empty.
struct BookBytes {
  std::array<std::string_view, 7> blocks;
  bool index = false;
  bool whole = false;
};

BookBytes cutBook(std::string_view orderBook) {
  constexpr std::size_t sizes[] = {120, 80, 240, 240, 240};
  BookBytes book;
  foundation::ByteReader reader(orderBook);
  const std::string_view start = reader.bytes(storedHeadSize);
  if (!reader.ok()) return book;
  book.blocks[head] = start;
  book.index = start[86] != 0;
  for (std::size_t block = 0; block < std::size(sizes); ++block)
    if (start[block] != 0) book.blocks[block] = reader.bytes(sizes[block]);
  const int count = std::max<int>(static_cast<signed char>(start[5]), 0);
  book.blocks[levels] = reader.bytes(storedLevelSize * static_cast<std::size_t>(count));
  book.whole = reader.ok();
  return book;
}

// Where an order book has the value of a field. `moves`: it changes during the day.
struct Source {
  Block block = none;
  std::uint8_t offset = 0;
  bool moves = false;
};

constexpr std::array<Source, 64> sources{{
    {quote, 12, true},     // previous close
    {quote, 16, true},     // open
    {quote, 20, true},     // high
    {quote, 24, true},     // low
    {quote, 28, true},     // last
    {quote, 36, true},     // volume
    {quote, 86, true},     // volume ratio
    {quote, 40, true},     // amount
    {quote, 44, true},     // sold at the bid
    {quote, 48, true},     // bought at the ask
    {finance, 4},          // total capital
    {finance, 0},          // float capital
    {extended, 16},        // earnings per share
    {extended, 20},        // net assets per share
    {quote, 32, true},     // lead
    {extended, 28, true},  // total value
    {extended, 32, true},  // price-earnings ratio
    {levels, 0, true},     // bid
    {levels, 10, true},    // ask
    {quote, 0},            // date
    {quote, 4, true},      // time
    {quote, 70},           // previous open interest
    {quote, 74},           // open interest; new issues of the day stand only in quote lists
    {quote, 78, true},     // settlement
    {levels, 4, true},     // bid volume
    {levels, 14, true},    // ask volume
    {more, 24, true},      // volume of the last trade
    {quote, 90, true},     // turnover rate
    {extended, 38},        // industry
    {extended, 42, true},  // change of the industry
    {more, 32},            // flags
    {head, 76},            // decimals

    {extended, 0},       // upper limit
    {extended, 4},       // lower limit
    {head, 89},          // delay in minutes
    {extended, 46},      // notices
    {quote, 58, true},   // interest
    {more, 28, true},    // rise speed
    {quote, 94, true},   // average
    {quote, 66, true},   // indicative fund value
    {more, 48, true},    // net inflow
    {finance, 110},      //
    {finance, 70},       //
    {more, 36},          // special type
    {more, 40},          // special status
    {extended, 67},      //
    {quote, 114, true},  // after-hours volume
    {quote, 102, true},  // average ask
    {more, 72, true},    // static price-earnings ratio
    {more, 76, true},    // trailing price-earnings ratio
    {more, 88},          // strike
    {more, 92},          // expiry
    {more, 96},          // underlying
    {more, 80},          //
    {more, 84},          //
    {more, 68, true},    // price-to-book ratio
    {more, 52, true},    // net inflow ratio
    {more, 56, true},    // order imbalance
    {head, 94, true},    // phase
    {more, 60, true},    // change over 20 days
    {more, 64, true},    // change this year
    {more, 44, true},    //
    {},
    {},
}};

// Decimals and phase are single bytes in an order book.
bool isByte(const Source& source) { return source.block == head && source.offset != 89; }

std::optional<std::uint32_t> valueOf(const BookBytes& book, const Source& source) {
  if (source.block == none || book.blocks[source.block].empty()) return std::nullopt;
  foundation::ByteReader reader(book.blocks[source.block]);
  reader.seek(source.offset);
  return isByte(source) ? reader.u8() : reader.u32();
}

struct Copy {
  std::size_t push, quote, size;
};

constexpr Copy pushedValues[] = {
    {35, 4, 4},    // time
    {39, 8, 4},    // snapshot
    {43, 12, 16},  // previous close, open, high, low
    {63, 32, 4},   // lead
    {67, 36, 4},   // volume
    {71, 54, 4},   // odd shares
    {75, 40, 4},   // amount
    {79, 74, 4},   // open interest
    {83, 66, 4},   // fund value
    {87, 52, 2},   // side and the byte after it
    {89, 118, 1},  //
    {90, 114, 4},  // after-hours volume
};

}  // namespace

void applyPush(std::string& orderBook, std::string_view push) {
  constexpr std::size_t pushSize = 99;
  const BookBytes book = cutBook(orderBook);
  if (!book.whole || book.blocks[quote].empty() || push.size() < pushSize) return;

  char* const block = orderBook.data() + storedHeadSize;
  for (const Copy& copy : pushedValues) std::memcpy(block + copy.quote, push.data() + copy.push, copy.size);
  foundation::ByteReader last(push.substr(59, 4));
  if (last.f32() > 0.00009f) std::memcpy(block + 28, push.data() + 59, 4);  // a push before the first trade has none

  if (book.index) return;
  const std::size_t pushed =
      std::min<std::size_t>(static_cast<unsigned char>(push[24]), (push.size() - pushSize) / storedLevelSize);
  const std::size_t size = std::min(pushed * storedLevelSize, book.blocks[levels].size());
  std::memcpy(orderBook.data() + (book.blocks[levels].data() - orderBook.data()), push.data() + pushSize, size);
}

void refreshBaseQuote(std::string& baseQuote, std::string_view orderBook) {
  const BookBytes book = cutBook(orderBook);
  foundation::ByteReader masks(baseQuote);
  const std::uint32_t first = masks.u32(), second = masks.u32();
  const QuoteFields fields(first, second);
  if (!book.whole || baseQuote.size() < valuesOffset + 4 * fields.size()) return;
  std::size_t offset = valuesOffset;
  for (std::size_t bit = 0; bit < sources.size(); ++bit) {
    if (!fields.has(static_cast<QuoteField>(bit))) continue;
    const std::optional<std::uint32_t> value = sources[bit].moves ? valueOf(book, sources[bit]) : std::nullopt;
    if (value) std::memcpy(baseQuote.data() + offset, &*value, sizeof *value);
    offset += 4;
  }
}

std::string baseQuoteFrom(std::string_view orderBook, QuoteFields fields) {
  const BookBytes book = cutBook(orderBook);
  if (!book.whole) return {};
  foundation::ByteWriter answer;
  answer.u32(fields.first());
  answer.u32(fields.second());
  answer.zeros(12);
  answer.u32(1);  // of the whole list
  answer.u16(1);
  answer.append(book.blocks[head].substr(8, valuesOffset - rowsOffset));  // market, code and name
  for (std::size_t bit = 0; bit < sources.size(); ++bit)
    if (fields.has(static_cast<QuoteField>(bit))) answer.u32(valueOf(book, sources[bit]).value_or(0));
  return answer.take();
}

}  // namespace marketdata
