#include "marketdata/company_texts.h"

#include "marketdata/layouts/record_layout.h"

namespace marketdata {
namespace {

void company(const RecordReader& record, std::size_t offset, SecurityKey& security) {
  record.i16(offset, security.market);
  security.market = companyTextMarket(security.market);
  record.text(offset + 2, 8, security.code);
}
void company(const RecordWriter& record, std::size_t offset, const SecurityKey& security) {
  record.i16(offset, companyTextMarket(security.market));
  record.text(offset + 2, 8, security.code);
}

}  // namespace

void layout(auto& body, Like<CompanySectionsRequest> auto& request) {
  const auto record = body.record(14);
  record.function(request.function);
  company(record, 2, request.security);
  record.always(13, std::uint8_t{1});
}

void layout(const auto& record, Like<CompanySection> auto& section) {
  record.text(0, 12, section.title);
  record.text(12, 80, section.path);
  record.i32(92, section.offset);
  record.i32(96, section.length);
}

void layout(auto& body, Like<CompanySectionsAnswer> auto& answer) {
  auto count = body.count(answer.sections);
  body.record(2).i16(0, count);
  body.list(count, answer.sections, 100);
}

void layout(auto& body, Like<CompanyTextRequest> auto& request) {
  const auto record = body.record(104);
  record.function(request.function);
  company(record, 2, request.security);
  record.text(12, 80, request.path);
  record.i32(92, request.offset);
  record.i32(96, request.length);
  record.always(103, std::uint8_t{1});
}

void layout(auto& body, Like<CompanyTextAnswer> auto& answer) {
  auto text = body.tail(TailKind::gbk, answer.text);
  const auto head = body.record(12);
  company(head, 0, answer.security);
  head.u16(10, text.length);
  body.text(text, answer.text);
}

void layout(auto& body, Like<NoticesRequest> auto& request) {
  const auto record = body.record(74);
  record.function(request.function);
  record.u8(2, request.type);
  record.u32(3, request.start);
  record.u16(7, request.wanted);
  record.security(9, request.security);
  record.text(33, 11, request.filter);
  record.u8(44, request.typeId);
}

void layout(const auto& record, Like<Notice> auto& notice) {
  record.i32(0, notice.id);
  record.i32(4, notice.date);
  record.i32(8, notice.time);
  record.text(12, 121, notice.title);
  record.i8(133, notice.deleted);
  record.i8(137, notice.shown);
  record.i8(138, notice.processed);
  record.text(139, 31, notice.source);
  record.i8(170, notice.format);
  record.text(171, 201, notice.address);
}

void layout(auto& body, Like<NoticesAnswer> auto& answer) {
  auto count = body.count(answer.notices);
  const auto head = body.record(10);
  head.i32(0, answer.all);
  head.i32(4, answer.start);
  head.i16(8, count);
  body.list(count, answer.notices, 372);
}

template std::optional<std::string> write(const CompanySectionsRequest&);
template std::optional<CompanySectionsRequest> read(std::string_view);
template std::optional<std::string> write(const CompanySectionsAnswer&);
template std::optional<CompanySectionsAnswer> read(std::string_view);
template std::optional<std::string> write(const CompanyTextRequest&);
template std::optional<CompanyTextRequest> read(std::string_view);
template std::optional<std::string> write(const CompanyTextAnswer&);
template std::optional<CompanyTextAnswer> read(std::string_view);
template std::optional<std::string> write(const NoticesRequest&);
template std::optional<NoticesRequest> read(std::string_view);
template std::optional<std::string> write(const NoticesAnswer&);
template std::optional<NoticesAnswer> read(std::string_view);

}  // namespace marketdata
