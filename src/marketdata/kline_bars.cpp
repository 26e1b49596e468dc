#include "marketdata/kline_bars.h"

#include "marketdata/layouts/bar_layout.h"
#include "marketdata/layouts/quote_blocks_layout.h"

namespace marketdata {

void layout(auto& body, Like<BarsRequest> auto& request) {
  const auto record = body.record(48);
  record.function(request.function);
  record.security(2, request.security);
  record.u16(26, request.period);
  record.u16(28, request.multiple);
  record.i32(30, request.skip);
  record.u16(34, request.wanted);
  record.u16(36, request.adjustment);
  record.u8(38, request.trailer);
  record.u8(39, request.floatVolumes);
  record.u8(40, request.adjustVolumes);
  record.u8(41, request.floatCapital);
}

void layout(auto& body, Like<BarsAnswer> auto& answer) {
  auto count = body.count(answer.bars);
  bool trailer = body.has(answer.trailer);
  const auto head = body.record(33);
  head.security(0, answer.security);
  head.u16(24, answer.period);
  head.u8(26, trailer);
  head.i16(27, count);
  head.i32(29, answer.offset);
  body.list(count, answer.bars, barSize);
  body.block(trailer, answer.trailer, trailerSize);
}

template std::optional<std::string> write(const BarsRequest&);
template std::optional<BarsRequest> read(std::string_view);
template std::optional<std::string> write(const BarsAnswer&);
template std::optional<BarsAnswer> read(std::string_view);

}  // namespace marketdata
