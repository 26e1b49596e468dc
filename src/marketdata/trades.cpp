/*
 * Lays out the requests and answers for single trades and for ticks by the second. Each layout is
 * written once and works in both directions, as the body and record passed to it either read or
 * write. An answer's head comes first because it supplies what the rest depends on: the count, the
 * trailer flag and the market. Trades read for some boards get their after-hours mark in a last
 * pass.
 */
#include "marketdata/trades.h"

#include "marketdata/layouts/quote_blocks_layout.h"
#include "marketdata/layouts/trade_layout.h"
#include "securities/market_numbers.h"
#include "securities/security_kinds.h"

namespace marketdata {
namespace {

constexpr int afterHoursSide = 5;
// 903 minutes, which is 15:03.
constexpr int afterHoursMinute = 15 * 60 + 3;

// Only STAR and ChiNext trade at the closing price after the close.
void markAfterHours(TradesAnswer& answer) {
  const securities::Kind kind = securities::kindOf(answer.security.market, answer.security.code);
  if (kind != securities::Kind::KCB && kind != securities::Kind::CYB) return;
  // Either sign is enough: the side, or the time. The division drops the seconds, so 54179
  // (15:02:59) gives 902 and isn't marked, while 54180 (15:03:00) gives 903 and is.
  for (TickInfo& trade : answer.trades)
    trade.nphflag = trade.inOutFlag == afterHoursSide || (trade.second > 0 && trade.second / 60 >= afterHoursMinute);
}
void markAfterHours(const TradesAnswer&) {}  // no field of its own in the bytes

}  // namespace

void layout(auto& body, Like<TradesRequest> auto& request) {
  const auto record = body.record(46);
  record.function(request.function);
  record.security(2, request.security);
  record.i32(26, request.date);
  record.i32(30, request.start);
  record.u16(34, request.wanted);
  record.u8(36, request.trailer);
}

void layout(auto& body, Like<TradesAnswer> auto& answer) {
  // When writing, count and flag come from the answer; when reading, the head below fills them.
  // The list and the trailer therefore have to follow the head.
  auto count = body.count(answer.trades);
  bool trailer = body.has(answer.trailer);
  const auto head = body.record(39);
  head.security(0, answer.security);
  head.i32(24, answer.date);
  head.u8(28, trailer);
  head.i16(29, count);
  head.i32(31, answer.start);
  head.i32(35, answer.all);
  // Known only once the head has been read, and it decides how the last bytes of each trade are
  // divided.
  const bool hongKong = securities::isHongKong(answer.security.market);
  body.list(count, answer.trades, tradeSize,
            [&](const auto& record, auto& trade) { tradeFields(record, trade, hongKong); });
  body.block(trailer, answer.trailer, trailerSize);
  // Comes last because it needs the security and the finished trades. A constant answer, as in
  // writing, picks the overload that does nothing.
  markAfterHours(answer);
}

void layout(auto& body, Like<SecondTicksRequest> auto& request) {
  const auto record = body.record(46);
  record.function(request.function);
  record.security(2, request.security);
  record.u8(26, request.newestFirst);
  record.i32(27, request.start);
  record.u16(31, request.wanted);
}

void layout(const auto& record, Like<SecondTick> auto& tick) {
  record.i32(0, tick.second);
  record.i32(4, tick.price);
  record.i32(8, tick.volume);
  // The side is at 13, not 12: the layout passes over the byte between it and the volume.
  record.i8(13, tick.side);
}

void layout(auto& body, Like<SecondTicksAnswer> auto& answer) {
  auto count = body.count(answer.ticks);
  const auto head = body.record(35);
  head.security(0, answer.security);
  head.i32(24, answer.highestNumber);
  head.i16(33, count);
  body.list(count, answer.ticks, 14);
}

// The layouts are templates defined in this source, so each message is instantiated here in both
// directions for callers elsewhere. A new message needs its own pair.
template std::optional<std::string> write(const TradesRequest&);
template std::optional<TradesRequest> read(std::string_view);
template std::optional<std::string> write(const TradesAnswer&);
template std::optional<TradesAnswer> read(std::string_view);
template std::optional<std::string> write(const SecondTicksRequest&);
template std::optional<SecondTicksRequest> read(std::string_view);
template std::optional<std::string> write(const SecondTicksAnswer&);
template std::optional<SecondTicksAnswer> read(std::string_view);

}  // namespace marketdata
