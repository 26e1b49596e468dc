/*
 * Builds binary quote records from a feed's JSON, and lays a snapshot record over the server's
 * quote answers. The builders start from a zeroed record that holds market and code, and write at
 * fixed offsets; those for minutes and ticks take the security and options from the raw request
 * and can append a trailer filled from a server snapshot. The merges and the trailer read
 * snapshots at the places where snapshotRecord writes, so these offsets must change together.
 * Values go through put and copy, which leave out what doesn't fit, so short input leaves zeros or
 * the old bytes.
 */
#include "sessions/quotes/level2/feed_records.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <initializer_list>

#include "foundation/bytes/byte_reader.h"
#include "foundation/text/numbers.h"
#include "securities/index_codes.h"
#include "securities/market_numbers.h"

namespace level2 {
namespace {

constexpr std::size_t kCodeWidth = 22, kLevelsAt = 99, kLevelSize = 20, kEntrySize = 18, kTrailerSize = 120;
// Entry counts are stored in 16 bits. Two queues of 50 two-byte entries take bytes 40 to 239 of
// the 242 in a queues record.
constexpr std::size_t kMostEntries = 65535, kMostQueued = 50;

bool holds(std::string_view bytes, std::size_t at, std::size_t count) { return at + count <= bytes.size(); }

// The type of the argument decides how many bytes are written, which is why callers cast to float,
// uint16_t or int32_t. The bytes are in the machine's own order.
template <class Number>
void put(std::string& record, std::size_t at, Number value) {
  if (holds(record, at, sizeof value)) std::memcpy(record.data() + at, &value, sizeof value);
}

// All or nothing: if either side is too short, the record keeps what it had.
void copy(std::string& record, std::size_t at, std::string_view source, std::size_t from, std::size_t count = 4) {
  if (holds(record, at, count) && holds(source, from, count)) record.replace(at, count, source.substr(from, count));
}

std::uint8_t byteAt(std::string_view bytes, std::size_t at) { return at < bytes.size() ? std::uint8_t(bytes[at]) : 0; }

std::string recordOf(const marketdata::SecurityKey& security, std::size_t size) {
  std::string record(size, '\0');
  put(record, 0, std::uint16_t(security.market));
  // A code longer than its field is cut to 22 bytes; a shorter one is followed by zeros.
  copy(record, 2, security.code, 0, std::min(security.code.size(), kCodeWidth));
  return record;
}

double numberOf(const JsonHandle& object, std::string_view key) {
  return clibJsonGetDouble(clibJsonGetChild(object, key));
}
std::span<const JsonHandle> listOf(const JsonHandle& object, std::string_view key) {
  return clibJsonChildren(clibJsonGetChild(object, key));
}
double numberAt(std::span<const JsonHandle> list, std::size_t index) {
  return index < list.size() ? clibJsonGetDouble(list[index]) : 0;
}
// Drops the fraction. NaN becomes 0 and the rest is clamped first, because converting a double
// that is out of range is undefined.
std::int32_t whole(double number) {
  return std::isnan(number) ? 0 : std::int32_t(std::clamp(number, -2147483648.0, 2147483647.0));
}

// The end of "datetime" as a number: for a text ending in 093015, six digits give 93015. A shorter
// text is used whole.
int lastDigits(const JsonHandle& object, std::size_t count) {
  const TClibStr text = clibJsonGetString(clibJsonGetChild(object, "datetime"));
  return int(clibAtol(text.view().substr(text.view().size() - std::min(count, text.view().size()))));
}

std::string trailer(const marketdata::SecurityKey& security, std::string_view serverSnapshot) {
  std::string record(kTrailerSize, '\0');
  record[44] = char(GetPriceDecimals(security.market, security.code));
  record[45] = securities::isCloudFeedIndex(security.market, security.code);
  // With an empty snapshot both copies do nothing, and these fields stay zero.
  copy(record, 60, serverSnapshot, 35);
  copy(record, 64, serverSnapshot, 43, 28);  // previous close to volume
  return record;
}

}  // namespace

marketdata::SecurityKey securityOfRequest(std::string_view request) {
  foundation::ByteReader in(request);
  in.skip(2);
  const int market = in.u16();
  return {market, std::string(in.text(kCodeWidth))};
}

int GetPriceDecimals(int market, std::string_view code) {
  const auto beginsWith = [&](std::initializer_list<std::string_view> starts) {
    return std::ranges::any_of(starts, [&](std::string_view start) { return code.starts_with(start); });
  };
  if (code.empty()) return 0;
  // This comes before the rules on prefixes, so such an index has two decimals whatever its code
  // begins with.
  if (securities::isCloudFeedIndex(market, code)) return 2;
  if (market == securities::kShenzhen && beginsWith({"131"})) return 3;
  // Shanghai codes from 999000 up miss this rule and end with two decimals below: "900901" gives
  // 3, "999999" gives 2.
  if (market == securities::kShanghai && (beginsWith({"201", "202"}) || (code[0] == '9' && clibAtol(code) <= 998999)))
    return 3;
  return beginsWith({"42", "15", "16", "17", "18", "5", "03", "08"}) ? 3 : 2;
}

std::string snapshotRecord(const marketdata::SecurityKey& security, const JsonHandle& data, int levels, bool isPush) {
  // Ten levels make 99 + 20 * 10 = 299 bytes. The number of levels must not be negative, as it is
  // cast to an unsigned size.
  std::string record = recordOf(security, kLevelsAt + kLevelSize * std::size_t(levels));
  put(record, 35, lastDigits(data, 6));
  constexpr std::pair<std::size_t, std::string_view> kPrices[] = {
      {43, "preClosePrice"}, {47, "openPrice"}, {51, "highPrice"}, {55, "lowPrice"}, {59, "lastPrice"}, {75, "amount"}};
  for (const auto& [at, key] : kPrices) put(record, at, float(numberOf(data, key)));
  put(record, 67, whole(numberOf(data, "volume")));
  put(record, 79, whole(numberOf(data, "openInterest")));
  put(record, 90, float(numberOf(data, "afterHoursVolume") * 100));

  // Bids run towards the best one, asks away from it.
  const auto bids = listOf(data, "buyPrices"), bidVolumes = listOf(data, "buyVolumes");
  const auto asks = listOf(data, "sellPrices"), askVolumes = listOf(data, "sellVolumes");
  const std::size_t filled = bids.empty() ? 0 : std::min(std::max(bids.size(), asks.size()), std::size_t(levels));
  // whole() cuts fractions off, so adding a half rounds to the nearest: 12.7 becomes 13 in an
  // answer, but 12 in a push.
  const double rounding = isPush ? 0 : 0.5;
  record[24] = char(filled);
  for (std::size_t level = 0; level < filled; ++level) {
    // A level holds the bid's price and volume at 0 and 4, the ask's at 10 and 14. With three
    // bids, level 0 reads index 2. The side that has fewer levels stays zero in the remaining
    // ones.
    const std::size_t at = kLevelsAt + kLevelSize * level;
    if (level < bids.size()) {
      put(record, at, float(numberAt(bids, bids.size() - 1 - level)));
      put(record, at + 4, whole(numberAt(bidVolumes, bids.size() - 1 - level) + rounding));
    }
    if (level < asks.size()) {
      put(record, at + 10, float(numberAt(asks, level)));
      put(record, at + 14, whole(numberAt(askVolumes, level) + rounding));
    }
  }
  return record;
}

std::string queuesRecord(const marketdata::SecurityKey& security, const JsonHandle& data, bool isPush,
                         const JsonHandle& prices) {
  std::string record = recordOf(security, 242);
  const auto bidLevels = listOf(data, "buyList"), askLevels = listOf(data, "sellList");
  const auto bids = listOf(bidLevels.empty() ? nullptr : bidLevels.front(), "QUANTITY_");
  const auto asks = listOf(askLevels.empty() ? nullptr : askLevels.back(), "QUANTITY_");
  put(record, 28, float(numberOf(prices, "buyPrice")));
  put(record, 32, float(numberOf(prices, "sellPrice")));
  // A push is counted by the entries it brings; an answer states its own totals, which may exceed
  // the entries written below.
  put(record, 36, std::uint16_t(isPush ? int(bids.size()) : whole(numberOf(data, "buy1Num"))));
  put(record, 38, std::uint16_t(isPush ? int(asks.size()) : whole(numberOf(data, "sell1Num"))));
  std::size_t at = 40;
  // The asks start right where the bids end: after three bids that is 40 + 3 * 2 = 46. Quantities
  // are stored in hundreds, so 12345 becomes 123, and are clamped to what 16 bits hold.
  for (const auto queue : {bids, asks})
    for (std::size_t i = 0; i < std::min(queue.size(), kMostQueued); ++i, at += 2)
      put(record, at, std::uint16_t(std::clamp(whole(numberAt(queue, i)) / 100, 0, 65535)));
  return record;
}

std::string minutesRecord(std::string_view request, const JsonHandle& points, std::string_view serverSnapshot) {
  const marketdata::SecurityKey security = securityOfRequest(request);
  const auto list = clibJsonChildren(points);
  const std::size_t count = std::min(list.size(), kMostEntries);
  // The feed gives thousandths: 12340 becomes 12.34. An index beyond the list gives 0, and the
  // calls with 0 and with count - 1 rely on that when the list is empty, where count - 1 wraps to
  // a huge number.
  const auto price = [&](std::size_t index, std::string_view key) {
    return index < count ? float(numberOf(list[index], key) / 1000) : 0.f;
  };
  std::string record = recordOf(security, 35 + kEntrySize * count);
  copy(record, 24, request, 26);
  copy(record, 28, request, 30, 1);
  put(record, 29, price(0, "reference_price"));
  put(record, 33, std::uint16_t(count));
  for (std::size_t i = 0, at = 35; i < count; ++i, at += kEntrySize) {
    const int time = lastDigits(list[i], 4);
    // Minutes since midnight: 931 becomes 9 * 60 + 31 = 571.
    put(record, at, std::uint16_t(time / 100 * 60 + time % 100));
    put(record, at + 2, price(i, "closePrice"));
    put(record, at + 6, price(i, "averagePrice"));
    put(record, at + 10, whole(numberOf(list[i], "tradeVolume")));
  }
  // Byte 28 was copied from the request and says whether a trailer is wanted.
  if (!record[28]) return record;
  std::string end = trailer(security, serverSnapshot);
  if (!serverSnapshot.empty()) put(end, 112, price(count - 1, "averagePrice"));
  return record + end;
}

std::string ticksRecord(std::string_view request, const JsonHandle& trades, std::string_view serverSnapshot) {
  const marketdata::SecurityKey security = securityOfRequest(request);
  const auto list = clibJsonChildren(trades);
  const std::size_t count = std::min(list.size(), kMostEntries);
  // An empty list has the room of one entry, unless a trailer follows: readers find that by the count.
  const bool hasTrailer = byteAt(request, 36) != 0;
  // No trades and no trailer make 39 + 18 = 57 bytes; with a trailer the entries take none and it
  // starts at byte 39.
  std::string record = recordOf(security, 39 + kEntrySize * (count == 0 && !hasTrailer ? 1 : count));
  copy(record, 28, request, 36, 1);
  put(record, 29, std::uint16_t(count));
  copy(record, 31, request, 30);
  put(record, 35, std::int32_t(count));
  for (std::size_t i = 0, at = 39; i < count; ++i, at += kEntrySize) {
    // The feed's order is reversed. Counting from the back of the whole list means that, beyond
    // 65535 trades, those at its front are left out.
    const JsonHandle& trade = list[list.size() - 1 - i];
    // The last two digits are dropped and the rest is hours, minutes and seconds: 9301500 becomes
    // 93015, stored as 9 * 3600 + 30 * 60 + 15 = 34215 seconds.
    const int time = whole(numberOf(trade, "transactionTime")) / 100;
    const TClibStr side = clibJsonGetString(clibJsonGetChild(trade, "side"));
    put(record, at, time / 10000 * 3600 + time / 100 % 100 * 60 + time % 100);
    put(record, at + 4, float(numberOf(trade, "transactionPrice")));
    put(record, at + 8, whole(numberOf(trade, "singleVolume")));
    // 0 is a buy, 1 a sell, and 65535 any other or missing side.
    put(record, at + 16, std::uint16_t(side.view() == "B" ? 0 : side.view() == "S" ? 1 : 65535));
  }
  return hasTrailer ? record + trailer(security, serverSnapshot) : record;
}

void MergeSnapshotIntoBaseQuote(std::string& baseQuote, std::string_view snapshot, const JsonHandle& data) {
  // Only a base quote whose first byte is 1 is touched.
  if (byteAt(baseQuote, 0) != 1 || snapshot.empty()) return;
  constexpr struct {
    std::size_t at, from, count;
  } kCopied[] = {{108, 43, 28}, {136, 75, 4}, {148, 87, 2}, {150, 71, 4}, {162, 83, 4}, {170, 79, 4}};
  for (const auto& [at, from, count] : kCopied) copy(baseQuote, at, snapshot, from, count);
  if (data) {
    put(baseQuote, 194, float(numberOf(data, "averageBuyPrice")));
    put(baseQuote, 198, float(numberOf(data, "averageSellPrice")));
    put(baseQuote, 202, whole(numberOf(data, "totalBuyVolume")));
    put(baseQuote, 206, whole(numberOf(data, "totalSellVolume")));
  }
  // The book is the end of the base quote, and byte 5 gives its levels: 5 levels are the last 100
  // bytes.
  const std::size_t book = byteAt(baseQuote, 5) * kLevelSize;
  // A snapshot without levels leaves the old book in place, and so does one with fewer levels than
  // the base quote, since copy finds too few bytes. The size is compared first because the
  // subtraction below would wrap.
  if (byteAt(snapshot, 24) != 0 && book <= baseQuote.size())
    copy(baseQuote, baseQuote.size() - book, snapshot, kLevelsAt, book);
}

void MergeSnapshotIntoQuoteFields(std::string& fields, std::string_view snapshot, std::string_view baseQuote) {
  if (byteAt(baseQuote, 0) != 1 || snapshot.empty()) return;
  const std::uint32_t mask = foundation::ByteReader(std::string_view(fields)).u32();
  // Only fields whose bit is set are present, packed in the order of the bits from byte 94. The
  // place is therefore found by counting the lower bits that are set: with bits 0, 2 and 4, the
  // field of bit 4 is the third, at 94 + 4 * 2 = 102.
  const auto take = [&](int bit, std::string_view source, std::size_t from) {
    if (mask >> bit & 1) copy(fields, 94 + 4 * std::size_t(std::popcount(mask & ((1u << bit) - 1))), source, from);
  };
  using Source = std::pair<int, std::size_t>;  // bit, place
  for (const auto& [bit, from] : {Source{0, 43}, {2, 51}, {3, 55}, {4, 59}, {5, 67}, {7, 75}, {20, 35}})
    take(bit, snapshot, from);
  for (const auto& [bit, from] : {Source{6, 182}, {8, 140}, {9, 144}, {27, 186}}) take(bit, baseQuote, from);
  // Bit 29 has a further condition: byte 1 of the base quote must be 1, otherwise the field keeps
  // its value.
  if (byteAt(baseQuote, 1) == 1) take(29, baseQuote, 258);
}

}  // namespace level2
