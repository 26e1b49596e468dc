#include "marketdata/after_hours_trades.h"

#include "marketdata/layouts/trade_layout.h"

namespace marketdata {

void layout(auto& body, Like<AfterHoursRequest> auto& request) {
  const auto record = body.record(40);
  record.function(request.function);
  record.security(2, request.security);
  record.u16(26, request.wanted);
}

void layout(auto& body, Like<AfterHoursAnswer> auto& answer) {
  auto count = body.count(answer.trades);
  const auto head = body.record(38);
  head.security(0, answer.security);
  head.i16(36, count);
  body.list(count, answer.trades, tradeSize,
            [](const auto& record, auto& trade) { tradeFields(record, trade, false); });
}

template std::optional<std::string> write(const AfterHoursRequest&);
template std::optional<AfterHoursRequest> read(std::string_view);
template std::optional<std::string> write(const AfterHoursAnswer&);
template std::optional<AfterHoursAnswer> read(std::string_view);

}  // namespace marketdata
