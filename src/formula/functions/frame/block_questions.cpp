#include "formula/functions/frame/block_questions.h"

#include <algorithm>

#include "foundation/bytes/byte_writer.h"
#include "foundation/text/gbk_steps.h"

namespace formula {
namespace {

void askBlockQuestion(const CCalcContext& context, Security asker, BlockQuestion question, BlockFamily family,
                      std::string_view name, std::span<std::byte> answer) {
  foundation::ByteWriter request;
  const auto putText = [&](std::string_view text, std::size_t room) {
    text = foundation::leftGbk(text, room);
    request.append(text);
    request.zeros(room + 1 - text.size());
  };
  request.u16(std::uint16_t(asker.setcode));
  putText(asker.code, 30);
  putText(name, 50);
  request.u16(std::uint16_t(family));
  request.u8(2);
  request.u16(std::uint16_t(question));
  requestFromHost(context, BlockAnswer::type, std::as_bytes(std::span(request.bytes())), answer);
}

}  // namespace

BlockAnswer askAboutBlocks(const CCalcContext& context, BlockQuestion question, BlockFamily family,
                           std::string_view name) {
  BlockAnswer answer;
  askBlockQuestion(context, {context.szCode, context.nSetCode}, question, family, name, answer.bytes());
  return answer;
}

double countBlockMembers(const CCalcContext& context, std::string_view name) {
  BlockAnswer answer;
  askBlockQuestion(context, {}, BlockQuestion::memberCount, BlockFamily::any, name, answer.bytes());
  return answer.number<std::int32_t>(1004);
}

std::vector<BlockMember> blockMembers(const CCalcContext& context, std::string_view name, const BlockMember& asker) {
  constexpr std::size_t kFirst = 1012, kEntry = 15, kMost = 9900;
  const auto answer = std::make_unique<HostRecord<BlockAnswer::type, kFirst + kMost * kEntry + 1>>();
  askBlockQuestion(context, {asker.code, asker.setcode}, BlockQuestion::members, BlockFamily::any, name,
                   answer->bytes());
  std::vector<BlockMember> members(std::size_t(std::clamp(answer->i32(1008), 0, int(kMost))));
  for (std::size_t i = 0; i < members.size(); ++i)
    members[i] = {answer->u8(kFirst + i * kEntry), std::string(answer->text(kFirst + i * kEntry + 1, 6))};
  return members;
}

// The extras list the indexes of the concept blocks, then those of the style blocks.
std::vector<BlockMember> blockIndexes(const CCalcContext& context, BlockFamily family) {
  constexpr int kMostBlocks = 60;
  const auto extras = fetchRecord<ExtrasRecord>(context);
  const int concepts = std::max<int>(extras.i8(115), 0);
  const int first = family == BlockFamily::concepts ? 0 : concepts;
  const int end = family == BlockFamily::concepts ? concepts : concepts + extras.i8(116);
  std::vector<BlockMember> indexes;
  for (int place = first; place < std::min(end, kMostBlocks); ++place)
    indexes.push_back({1, std::to_string(extras.i32(117 + 4 * std::size_t(place)))});
  return indexes;
}

}  // namespace formula
