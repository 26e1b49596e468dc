/*
 * Lays out the requests and answers for unusual movements of single securities and for signals of
 * market sectors, with one template each for writing and reading. An alert has a fixed size of 32
 * bytes, but its type decides how the bytes in the middle are divided, so the type has to be known
 * before the values. Counts pass through the head before their lists are walked, and they are held
 * to the limits that the types state.
 */
#include "marketdata/movement_alerts.h"

#include "marketdata/layouts/record_layout.h"

namespace marketdata {
namespace {

// Minute and second share one number.
void minuteAndSecond(const RecordReader& record, std::size_t offset, Alert& alert) {
  // Hundreds are minutes and the rest seconds: 1530 becomes minute 15, second 30.
  int number = 0;
  record.i16(offset, number);
  alert.minute = number / 100;
  alert.second = number % 100;
}
void minuteAndSecond(const RecordWriter& record, std::size_t offset, const Alert& alert) {
  // The inverse of the reader above. It holds only for seconds below 100; more would run over into
  // the minutes.
  record.i16(offset, alert.minute * 100 + alert.second);
}

// Needs alert.type to be set already. Bytes 16 to 28 are shared by three arrangements, and the
// hour follows at 29, so none of them may grow beyond that.
void alertValues(const auto& record, auto& alert) {
  if (alert.type == Alert::priceLimit) {
    // One byte for the kind comes first and moves both floats to the odd offsets 17 and 21. value3
    // has no place here and is left as it was.
    record.u8(16, alert.limitKind);
    record.f32(17, alert.value1);
    record.f32(21, alert.value2);
    return;
  }
  record.f32(16, alert.value1);
  if (alert.type == Alert::repeatedOrders) {
    record.u8(20, alert.count);
    record.i32(21, alert.firstVolume);
    record.i32(25, alert.step);
    return;
  }
  record.f32(20, alert.value2);
  record.f32(24, alert.value3);
}

}  // namespace

void layout(auto& body, Like<AlertsRequest> auto& request) {
  auto count = body.count(request.securities);
  const auto head = body.record(23);
  head.function(request.function);
  head.u16(2, request.market);
  head.i32(4, request.position);
  head.i32(8, request.wanted);
  head.always(12, std::uint8_t{1});
  head.text(13, 8, request.filterCode);
  head.u16(21, count);
  // Unlike the requests that cut their lists, this one refuses more than 80 securities in both
  // directions.
  if (count > request.mostSecurities) return body.refuse();
  body.list(count, request.securities, 24, [](const auto& record, auto& security) { record.security(0, security); });
  // Without securities one more byte follows the head, so the request has 24 bytes and not 23.
  if (count == 0) body.record(1);
}

void layout(const auto& record, Like<Alert> auto& alert) {
  record.i16(0, alert.security.market);
  record.text(2, 7, alert.security.code);
  record.i16(9, alert.type);
  record.i16(11, alert.id);
  record.u8(15, alert.subKind);
  alertValues(record, alert);
  record.i8(29, alert.hour);
  minuteAndSecond(record, 30, alert);
}

void layout(auto& body, Like<AlertsAnswer> auto& answer) {
  auto count = body.count(answer.alerts);
  body.record(2).i16(0, count);
  body.list(count, answer.alerts, 32);
  // The names have no length of their own: they are all that is left after the 2 + 32 n bytes, and
  // so have to come last.
  body.rest(TailKind::gbk, answer.names);
}

void layout(auto& body, Like<MarketSignalsRequest> auto& request) {
  const auto record = body.record(50);
  // The function is an ordinary field here and may differ from 4677, so it is passed through as a
  // plain number.
  record.u16(0, request.function);
  record.always(2, 1u);
  record.i32(6, request.lastTime);
  record.i32(10, request.position);
  record.i32(14, request.date);
}

void layout(const auto& record, Like<MarketSignal> auto& signal) {
  record.i8(0, signal.type);
  record.i32(1, signal.time);
  record.text(5, 30, signal.name);
  record.text(35, 10, signal.text);
  record.i8(45, signal.blockType);
  record.i32(46, signal.blockIndex);
  record.f32(50, signal.value);
  for (std::size_t i = 0; i < signal.leaders.size(); ++i) {
    // Leaders stand at 54, 78 and 102. Each has its market in a single byte, which puts the code
    // at 1, the rise at 10 and the name at 14.
    const std::size_t offset = 54 + 24 * i;
    auto& leader = signal.leaders[i];
    record.i8(offset, leader.security.market);
    record.text(offset + 1, 9, leader.security.code);
    record.f32(offset + 10, leader.rise);
    record.text(offset + 14, 10, leader.name);
  }
}

void layout(auto& body, Like<MarketSignalsAnswer> auto& answer) {
  auto count = body.count(answer.signals);
  const auto head = body.record(28);
  head.i32(20, answer.all);
  head.i32(24, count);
  // Kept before the range is checked, so a reader can tell an answer that promised 250 signals
  // from an empty one. While writing, the answer is const and the line is left out.
  if constexpr (!std::is_const_v<std::remove_reference_t<decltype(answer)>>) answer.promised = static_cast<int>(count);
  if (count >= 0 && count <= answer.mostSignals) body.list(count, answer.signals, 128);
}

template std::optional<std::string> write(const AlertsRequest&);
template std::optional<AlertsRequest> read(std::string_view);
template std::optional<std::string> write(const AlertsAnswer&);
template std::optional<AlertsAnswer> read(std::string_view);
template std::optional<std::string> write(const MarketSignalsRequest&);
template std::optional<MarketSignalsRequest> read(std::string_view);
template std::optional<std::string> write(const MarketSignalsAnswer&);
template std::optional<MarketSignalsAnswer> read(std::string_view);

}  // namespace marketdata
