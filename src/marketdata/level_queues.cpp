#include "marketdata/level_queues.h"

#include "marketdata/layouts/record_layout.h"

namespace marketdata {
namespace {

constexpr int mostLots = 50;

void queueLots(const RecordReader& record, std::size_t offset, int orders, std::vector<std::uint16_t>& lots) {
  lots.resize(static_cast<std::size_t>(std::min(orders, mostLots)));
  for (std::uint16_t& lot : lots) {
    record.u16(offset, lot);
    offset += 2;
  }
}
void queueLots(const RecordWriter& record, std::size_t offset, int orders, const std::vector<std::uint16_t>& lots) {
  for (std::size_t i = 0; i < lots.size() && static_cast<int>(i) < std::min(orders, mostLots); ++i)
    record.u16(offset + 2 * i, lots[i]);
}

}  // namespace

void layout(auto& body, Like<PriceLevelsRequest> auto& request) {
  const auto record = body.record(37);
  record.function(request.function);
  record.security(2, request.security);
  record.u16(26, request.wanted);
}

void layout(const auto& record, Like<PriceLevel> auto& level) {
  record.f32(0, level.price);
  record.i32(4, level.volume);
  record.i8(8, level.hasBig);
  record.i16(9, level.orders);
}

void layout(auto& body, Like<PriceLevelsAnswer> auto& answer) {
  auto bids = body.count(answer.bids), asks = body.count(answer.asks);
  const auto head = body.record(36);
  head.security(0, answer.security);
  head.i32(24, answer.highestNumber);
  head.i32(28, answer.highestNumber2);
  head.i16(32, bids);
  head.i16(34, asks);
  body.list(bids, answer.bids, 11);
  body.list(asks, answer.asks, 11);
}

void layout(auto& body, Like<OrderQueueRequest> auto& request) {
  const auto record = body.record(45);
  record.function(request.function);
  record.security(2, request.security);
  record.u8(26, request.buying);
  record.f32(27, request.price);
  record.always(31, 0xFFFFFFFFu);
  record.u16(35, request.wanted);
}

void layout(auto& body, Like<OrderQueueAnswer> auto& answer) {
  auto count = body.count(answer.volumes);
  const auto head = body.record(30);
  head.security(0, answer.security);
  head.i32(24, answer.block);
  head.i16(28, count);
  body.list(count, answer.volumes, 2, [](const auto& record, auto& volume) { record.i16(0, volume); });
}

void layout(auto& body, Like<BestQueuesRequest> auto& request) {
  const auto record = body.record(26);
  record.function(request.function);
  record.security(2, request.security);
}

void layout(auto& body, Like<BestQueues> auto& queues) {
  const auto record = body.record(242);
  record.security(0, queues.security);
  record.f32(28, queues.bid);
  record.f32(32, queues.ask);
  record.u16(36, queues.bidOrders);
  record.u16(38, queues.askOrders);
  queueLots(record, 40, queues.bidOrders, queues.bidLots);
  queueLots(record, 40 + 2 * static_cast<std::size_t>(std::min(queues.bidOrders, mostLots)), queues.askOrders,
            queues.askLots);
}

template std::optional<std::string> write(const PriceLevelsRequest&);
template std::optional<PriceLevelsRequest> read(std::string_view);
template std::optional<std::string> write(const PriceLevelsAnswer&);
template std::optional<PriceLevelsAnswer> read(std::string_view);
template std::optional<std::string> write(const OrderQueueRequest&);
template std::optional<OrderQueueRequest> read(std::string_view);
template std::optional<std::string> write(const OrderQueueAnswer&);
template std::optional<OrderQueueAnswer> read(std::string_view);
template std::optional<std::string> write(const BestQueuesRequest&);
template std::optional<BestQueuesRequest> read(std::string_view);
template std::optional<std::string> write(const BestQueues&);
template std::optional<BestQueues> read(std::string_view);

}  // namespace marketdata
