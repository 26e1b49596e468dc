/*
 * Lays out the stream request and the quote record for both directions, and cuts that record out
 * of a push. A push's body goes through `pushedRecord` first; what it returns is what
 * `read<QuotePush>` takes.
 */
#include "marketdata/pushes.h"

#include "marketdata/layouts/quote_blocks_layout.h"

namespace marketdata {

void layout(auto& body, Like<StreamRequest> auto& request) {
  const auto record = body.record(37);
  record.function(request.function);
  record.security(2, request.security);
  record.u8(26, request.levels);
}

void layout(auto& body, Like<QuotePush> auto& push) {
  auto levels = body.count(push.levels);
  // applyPush copies values by these same offsets straight from the bytes, so a field moved here
  // has to move there too.
  const auto record = body.record(99);
  record.security(0, push.security);
  record.u8(24, levels);
  record.i32(35, push.time);
  record.i32(39, push.snapshot);
  record.f32(43, push.previousClose);
  record.f32(47, push.open);
  record.f32(51, push.high);
  record.f32(55, push.low);
  record.f32(59, push.last);
  record.f32(63, push.lead);
  record.u32(67, push.volume);
  record.i32(71, push.oddShares);
  record.f32(75, push.amount);
  record.u32(79, push.openInterest);
  record.f32(83, push.indicativeFundValue);
  record.u8(87, push.side);
  record.f32(90, push.afterHoursVolume);
  body.list(levels, push.levels, levelSize);
}

// The result points into `body`, which must outlive it. With one level the length is 99 + 20 =
// 119.
std::string_view pushedRecord(std::string_view body) {
  foundation::ByteReader reader(body);
  const std::size_t length = reader.u16();
  return reader.bytes(length);
}

template std::optional<std::string> write(const StreamRequest&);
template std::optional<StreamRequest> read(std::string_view);
template std::optional<std::string> write(const QuotePush&);
template std::optional<QuotePush> read(std::string_view);

}  // namespace marketdata
