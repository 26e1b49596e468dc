#include "marketdata/capital_changes.h"

#include "marketdata/layouts/record_layout.h"

namespace marketdata {

void layout(auto& body, Like<CapitalChangesRequest> auto& request) {
  const auto record = body.record(40);
  record.function(request.function);
  record.security(2, request.security);
}

void layout(const auto& record, Like<CapitalChange> auto& change) {
  record.i32(0, change.date);
  record.u8(4, change.kind);
  record.f32(5, change.cash);
  record.f32(9, change.rightsPrice);
  record.f32(13, change.bonusShares);
  record.f32(17, change.rightsShares);
}

void layout(auto& body, Like<CapitalChangesAnswer> auto& answer) {
  auto count = body.count(answer.changes);
  const auto head = body.record(50);
  head.i16(0, answer.security.market);
  head.text(2, 36, answer.security.code);
  head.i32(38, count);
  body.list(count, answer.changes, 29);
}

template std::optional<std::string> write(const CapitalChangesRequest&);
template std::optional<CapitalChangesRequest> read(std::string_view);
template std::optional<std::string> write(const CapitalChangesAnswer&);
template std::optional<CapitalChangesAnswer> read(std::string_view);

}  // namespace marketdata
