#include "marketdata/base_quote.h"

#include <charconv>

#include "marketdata/layouts/record_layout.h"

namespace marketdata {
namespace {

constexpr int wholeMainland = 6;

// The two masks side by side.
void fieldMasks(const RecordReader& record, std::size_t offset, QuoteFields& fields) {
  std::uint32_t first = 0, second = 0;
  record.u32(offset, first);
  record.u32(offset + 4, second);
  fields = QuoteFields(first, second);
}
void fieldMasks(const RecordWriter& record, std::size_t offset, const QuoteFields& fields) {
  record.u32(offset, fields.first());
  record.u32(offset + 4, fields.second());
}

void fieldValue(const RecordReader& record, std::size_t offset, QuoteField field, QuoteRow& row) {
  const QuoteFieldType type = quoteFieldInfo(field).type;
  double value = 0;
  if (type == QuoteFieldType::real)
    record.f32(offset, value);
  else if (type == QuoteFieldType::count)
    record.u32(offset, value);
  else
    record.i32(offset, value);
  row.set(field, value);
}
void fieldValue(const RecordWriter& record, std::size_t offset, QuoteField field, const QuoteRow& row) {
  const double value = row.value(field);
  if (quoteFieldInfo(field).type == QuoteFieldType::real) return record.f32(offset, value);
  record.u32(offset, static_cast<std::int64_t>(std::clamp(value, -2147483648.0, 4294967295.0)));
}

void rowFields(const auto& record, auto& row, QuoteFields fields) {
  record.security(0, row.security);
  record.text(24, 44, row.name);
  std::size_t offset = 68;
  for (int bit = 0; bit < 64; ++bit) {
    const auto field = static_cast<QuoteField>(bit);
    if (!fields.has(field)) continue;
    fieldValue(record, offset, field, row);
    offset += 4;
  }
}

}  // namespace

void layout(auto& body, Like<BaseQuoteRequest> auto& request) {
  const auto head = body.record(24);
  auto count = body.count(request.securities);
  head.function(request.function);
  fieldMasks(head, 2, request.fields);
  head.u16(22, count);
  if (count < 1 || count > request.mostSecurities) return body.refuse();
  body.list(count, request.securities, 24, [](const auto& record, auto& security) { record.security(0, security); });
}

void layout(auto& body, Like<QuoteListRequest> auto& request) {
  const auto record = body.record(45);
  record.function(request.function);
  record.i16(2, request.domain);
  record.text(4, 11, request.subCode);
  record.i16(15, request.sortColumn);
  record.i32(17, request.start);
  record.i16(21, request.wanted);
  record.i16(23, request.order);
  fieldMasks(record, 25, request.fields);
  if (request.domain == wholeMainland) record.u8(44, request.withBeijing);
}

void layout(auto& body, Like<BaseQuoteAnswer> auto& answer) {
  const auto head = body.record(26);
  auto count = body.count(answer.rows);
  fieldMasks(head, 0, answer.fields);
  head.i16(24, count);
  body.list(count, answer.rows, 68 + 4 * answer.fields.size(),
            [&](const auto& record, auto& row) { rowFields(record, row, answer.fields); });
}

int QuoteRow::decimals() const { return priceDecimals(static_cast<std::int64_t>(value(QuoteField::decimals))); }

double QuoteRow::price(QuoteField field) const {
  char text[64];
  const auto [end, error] = std::to_chars(text, std::end(text), value(field), std::chars_format::fixed, decimals());
  double rounded = 0;
  if (error == std::errc()) std::from_chars(text, end, rounded);
  return rounded;
}

template std::optional<std::string> write(const BaseQuoteRequest&);
template std::optional<BaseQuoteRequest> read(std::string_view);
template std::optional<std::string> write(const QuoteListRequest&);
template std::optional<QuoteListRequest> read(std::string_view);
template std::optional<std::string> write(const BaseQuoteAnswer&);
template std::optional<BaseQuoteAnswer> read(std::string_view);

}  // namespace marketdata
