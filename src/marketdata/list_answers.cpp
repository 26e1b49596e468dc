/*
 * Sets out, byte by byte, several small market data requests and their list answers, and turns
 * them into bytes and back. One layout template serves both directions: a const value is written,
 * a mutable one is filled. A count is first taken from the list, then passed through the head,
 * then used to walk the list; while reading, the head puts the received number in its place, so
 * the head has to come before the list. Texts of variable length go the same way, through a tail
 * whose length stands in the head.
 */
#include "marketdata/list_answers.h"

#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "marketdata/layouts/record_layout.h"

namespace marketdata {
namespace {

// Chosen when the answer is mutable, so only while reading. It keeps the length the head gave,
// which a caller can compare with the text that came.
void keepLength(const Tail& text, int& promised) { promised = static_cast<int>(text.length); }
void keepLength(const Tail&, const int&) {}  // while writing

}  // namespace

void layout(auto& body, Like<NewSharesRequest> auto& request) { body.record(16).function(request.function); }

// The fields end at byte 68, while the list steps 76 bytes for each share, so the last 8 bytes of
// a share are not kept.
void layout(const auto& record, Like<NewShare> auto& share) {
  record.i16(0, share.security.market);
  record.text(2, 11, share.security.code);
  record.text(13, 11, share.name);
  record.i32(24, share.subscriptionDate);
  record.f32(28, share.price);
  record.f32(32, share.priceEarnings);
  record.i32(36, share.publicationDate);
  record.f32(40, share.successRate);
  record.i32(44, share.subscriptionCode);
  record.f32(48, share.mostShares);
  record.i32(52, share.drawDate);
  record.f32(56, share.expectedPrice);
  record.f32(60, share.expectedMostShares);
  record.f32(64, share.expectedPriceEarnings);
}

void layout(auto& body, Like<NewSharesAnswer> auto& answer) {
  auto count = body.count(answer.shares);
  // Count and date fill only 6 of the 10 bytes. The shares start at byte 10, the second one at 86.
  const auto head = body.record(10);
  head.i16(0, count);
  head.i32(2, answer.date);
  body.list(count, answer.shares, 76);
}

void layout(auto& body, Like<OptionsRequest> auto& request) { body.record(16).function(request.function); }

void layout(auto& body, Like<OptionsAnswer> auto& answer) {
  // The tail is made before the head because its length is a field of the head. While reading, the
  // head sets that length, and only then can the text be taken.
  auto list = body.tail(TailKind::gbk, answer.list);
  body.record(4).u16(2, list.length);
  body.text(list, answer.list);
}

// Reads the list as pairs, market then code, each time looking back from the code to the part
// before it. From "0,10001,1,,5" comes one key, market 0 with code 10001: the second pair has an
// empty code, and the 5 at the end has no partner.
std::vector<SecurityKey> OptionsAnswer::options() const {
  const std::vector<std::string_view> parts = foundation::splitGbk(list, ',');
  std::vector<SecurityKey> options;
  // Starting at 1 and stepping by 2 keeps i - 1 valid, and also copes with a list of no parts or
  // of one.
  for (std::size_t i = 1; i < parts.size(); i += 2)
    if (!parts[i].empty()) options.push_back({static_cast<int>(clibStrToInt(parts[i - 1])), std::string(parts[i])});
  return options;
}

void layout(auto& body, Like<HotSecuritiesRequest> auto& request) {
  const auto record = body.record(16);
  record.function(request.function);
  record.i16(2, request.type);
  record.i16(4, request.wanted);
}

// Code and name adjoin, 2 + 23 = 25 and 25 + 45 = 70. The rate ends at 72, and 2 bytes of the 74
// are left over.
void layout(const auto& record, Like<HotSecurity> auto& hot) {
  record.i16(0, hot.security.market);
  record.text(2, 23, hot.security.code);
  record.text(25, 45, hot.name);
  record.i16(70, hot.rate);
}

void layout(auto& body, Like<HotSecuritiesAnswer> auto& answer) {
  auto count = body.count(answer.securities);
  const auto head = body.record(6);
  // Here the date stands before the count, the other way round from NewSharesAnswer.
  head.i32(0, answer.date);
  head.i16(4, count);
  body.list(count, answer.securities, 74);
}

void layout(auto& body, Like<TradingDaysRequest> auto& request) {
  // While writing, this cuts a longer list to its first 80 days. While reading, the count is
  // replaced by the one in the head, which may be larger and is checked below.
  auto count = std::min<std::int64_t>(body.count(request.days), request.mostDays);
  const auto head = body.record(14);
  head.function(request.function);
  head.i32(2, request.baseDate);
  head.i16(6, request.forwardRule);
  head.i16(8, request.duringRule);
  head.i16(10, request.endRule);
  head.u16(12, count);
  // This has to come before the filler: with a count of 81 the difference would be -1, and as a
  // size_t that is an enormous length.
  if (count > request.mostDays) return body.refuse();
  body.list(count, request.days, 2, [](const auto& record, auto& day) { record.i16(0, day); });
  // Fills the unused places, so that the request has 174 bytes whatever the count: 3 days take 6
  // bytes, the filler 154, the head 14.
  body.record(2 * static_cast<std::size_t>(request.mostDays - count));
}

void layout(auto& body, Like<TradingDaysAnswer> auto& answer) {
  auto count = body.count(answer.dates);
  body.record(2).i16(0, count);
  body.list(count, answer.dates, 4, [](const auto& record, auto& date) { record.i32(0, date); });
}

void layout(const auto& record, Like<ConditionSearchRequest::Condition> auto& condition) {
  record.i16(0, condition.type);
  record.i16(2, condition.relation);
  record.f32(4, condition.value1);
  record.f32(8, condition.value2);
  record.i32(12, condition.number);
}

void layout(auto& body, Like<ConditionSearchRequest> auto& request) {
  // Works as in TradingDaysRequest: a list that is too long is cut while writing, and a count that
  // is too high is refused while reading.
  auto count = std::min<std::int64_t>(body.count(request.conditions), request.mostConditions);
  const auto head = body.record(34);
  head.function(request.function);
  head.security(2, request.security);
  head.f32(26, request.price);
  head.u16(30, request.wanted);
  head.u16(32, count);
  if (count > request.mostConditions) return body.refuse();
  body.list(count, request.conditions, 16);
  // Keeps the request at 354 bytes: 3 conditions take 48, the filler 272, the head 34.
  body.record(16 * static_cast<std::size_t>(request.mostConditions - count));
}

void layout(auto& body, Like<ConditionSearchAnswer> auto& answer) {
  auto count = body.count(answer.securities);
  body.record(2).i16(0, count);
  body.list(count, answer.securities, 24, [](const auto& record, auto& security) { record.security(0, security); });
}

void layout(auto& body, Like<TipRequest> auto& request) {
  const auto record = body.record(44);
  record.function(request.function);
  record.security(2, request.security);
  record.u8(26, request.type);
}

void layout(auto& body, Like<TipAnswer> auto& answer) {
  auto text = body.tail(TailKind::utf8, answer.text);
  const auto head = body.record(27);
  head.security(0, answer.security);
  head.i8(24, answer.type);
  head.u16(25, text.length);
  // Has to follow the line that passes the length through the head; before it, a reader would not
  // yet know the number.
  keepLength(text, answer.promised);
  body.text(text, answer.text);
}

void layout(auto& body, Like<SeatsRequest> auto& request) {
  const auto record = body.record(40);
  record.function(request.function);
  record.security(2, request.security);
}

void layout(auto& body, Like<SeatsAnswer> auto& answer) {
  const auto record = body.record(1306);
  record.security(0, answer.security);
  record.u8(24, answer.bids);
  record.u8(25, answer.asks);
  // Numbers and names are two separate tables that share one index, so a seat's name is found by
  // the place of its number. The numbers end at 26 + 5 x 80 = 426, where the names begin, and
  // these end at 426 + 11 x 80 = 1306, the size of the record. Another number of seats would move
  // the second table.
  for (std::size_t i = 0; i < answer.numbers.size(); ++i) {
    record.text(26 + 5 * i, 5, answer.numbers[i]);
    record.text(426 + 11 * i, 11, answer.names[i]);
  }
}

void layout(auto& body, Like<BlockRequest> auto& request) {
  const auto record = body.record(49);
  record.function(request.function);
  record.security(2, request.security);
  record.u8(26, request.type);
  record.u8(27, request.style);
  // The field runs to the end of the record, 28 + 21 = 49. The answer gives the id only 19 bytes.
  record.text(28, 21, request.id);  // and a zero
}

void layout(auto& body, Like<BlockAnswer> auto& answer) {
  // This text is GBK, while that of TipAnswer is UTF-8; the kind given here has to fit what is
  // sent.
  auto text = body.tail(TailKind::gbk, answer.text);
  const auto head = body.record(27);
  head.i8(0, answer.type);
  head.i8(1, answer.style);
  head.text(2, 19, answer.id);
  head.i16(21, answer.rows);
  head.u32(23, text.length);
  keepLength(text, answer.promised);
  body.text(text, answer.text);
}

void layout(auto& body, Like<ShapeMatchRequest> auto& request) {
  // The record has no count of the shape's points; it follows from the length of the module's data.
  std::int64_t length = 58 + 4 * body.count(request.shape);
  // A variable and not a constant, since a reader needs somewhere to put the name it finds. That
  // name is then dropped.
  std::string module = "ShapeMatch.dll";
  const auto record = body.record(115);
  record.function(request.function);
  record.text(2, 51, module);
  // The length counts from byte 57, just after this field, so it covers the remaining 58 bytes of
  // the record and 4 for each point. Three points give 70.
  record.u32(53, length);
  record.always(57, std::uint16_t{1000});
  record.f32(59, request.likeness);
  record.u16(63, request.dataType);
  record.u16(65, request.domain);
  record.u16(67, request.reserved);
  record.u16(69, request.security.market);
  record.text(71, 30, request.security.code);
  record.f32(101, request.priceWeight);
  record.f32(105, request.volumeWeight);
  record.f32(109, request.changeWeight);
  record.u16(113, request.wanted);
  // Takes the number of points back from the length, which a reader has by now got from the
  // record: (70 - 58) / 4 = 3.
  body.list((length - 58) / 4, request.shape, 4, [](const auto& record, auto& value) { record.f32(0, value); });
}

void layout(const auto& record, Like<ShapeMatch> auto& match) {
  record.i16(0, match.security.market);
  record.text(2, 9, match.security.code);
  record.text(11, 15, match.name);
  record.f32(26, match.likeness);
}

void layout(auto& body, Like<ShapeMatchAnswer> auto& answer) {
  auto count = body.count(answer.matches);
  // While writing, the first field simply repeats the count, so an empty list is sent with 0
  // there.
  std::int64_t answered = count;
  const auto head = body.record(8);
  head.i32(0, answered);
  head.i16(6, count);
  // A first field of 0 or less means that there is no answer. The count is then ignored, even if
  // it is 5, and no match is read.
  body.list(answered > 0 ? count : 0, answer.matches, 30);
}

// The layouts above can be seen in this file only, so other files depend on these instantiations.
// A new request or answer needs its own pair here.
template std::optional<std::string> write(const NewSharesRequest&);
template std::optional<NewSharesRequest> read(std::string_view);
template std::optional<std::string> write(const NewSharesAnswer&);
template std::optional<NewSharesAnswer> read(std::string_view);
template std::optional<std::string> write(const OptionsRequest&);
template std::optional<OptionsRequest> read(std::string_view);
template std::optional<std::string> write(const OptionsAnswer&);
template std::optional<OptionsAnswer> read(std::string_view);
template std::optional<std::string> write(const HotSecuritiesRequest&);
template std::optional<HotSecuritiesRequest> read(std::string_view);
template std::optional<std::string> write(const HotSecuritiesAnswer&);
template std::optional<HotSecuritiesAnswer> read(std::string_view);
template std::optional<std::string> write(const TradingDaysRequest&);
template std::optional<TradingDaysRequest> read(std::string_view);
template std::optional<std::string> write(const TradingDaysAnswer&);
template std::optional<TradingDaysAnswer> read(std::string_view);
template std::optional<std::string> write(const ConditionSearchRequest&);
template std::optional<ConditionSearchRequest> read(std::string_view);
template std::optional<std::string> write(const ConditionSearchAnswer&);
template std::optional<ConditionSearchAnswer> read(std::string_view);
template std::optional<std::string> write(const TipRequest&);
template std::optional<TipRequest> read(std::string_view);
template std::optional<std::string> write(const TipAnswer&);
template std::optional<TipAnswer> read(std::string_view);
template std::optional<std::string> write(const SeatsRequest&);
template std::optional<SeatsRequest> read(std::string_view);
template std::optional<std::string> write(const SeatsAnswer&);
template std::optional<SeatsAnswer> read(std::string_view);
template std::optional<std::string> write(const BlockRequest&);
template std::optional<BlockRequest> read(std::string_view);
template std::optional<std::string> write(const BlockAnswer&);
template std::optional<BlockAnswer> read(std::string_view);
template std::optional<std::string> write(const ShapeMatchRequest&);
template std::optional<ShapeMatchRequest> read(std::string_view);
template std::optional<std::string> write(const ShapeMatchAnswer&);
template std::optional<ShapeMatchAnswer> read(std::string_view);

}  // namespace marketdata
