// What formulas ask the chart about blocks: industries, concepts, indexes and the user's own.
//
//   question (type 8, 89 bytes)                      answer (1013 bytes)
//    0  i16 setcode, [30] code                           0  u8   whether it is a member
//   33  [50] name of a block                             1  i16  number of blocks
//   84  i16 family, u8 2, i16 what is asked              3  text their names, separated by "|"
//                                                     1004  i32  number of members
//
// The list of members has 149,513 bytes: their number at 1008, and from 1012 on 15 bytes each, u8 setcode and the code.
#pragma once

#include <string>
#include <vector>

#include "formula/functions/frame/host_data.h"

namespace formula {

enum class BlockFamily { any, concepts, custom, combination, style, index };
enum class BlockQuestion { isMember, count, names, memberCount = 5, members };
using BlockAnswer = HostRecord<8, 1013>;

struct BlockMember {
  int setcode = 0;
  std::string code;
  friend bool operator==(const BlockMember&, const BlockMember&) = default;
};

// About the calculation's own security; nothing in it is known when the chart doesn't answer.
BlockAnswer askAboutBlocks(const CCalcContext& context, BlockQuestion question, BlockFamily family,
                           std::string_view name = {});

// Not a number when the chart doesn't answer.
double countBlockMembers(const CCalcContext& context, std::string_view name);
std::vector<BlockMember> blockMembers(const CCalcContext& context, std::string_view name, const BlockMember& asker);

// The indexes of the concept or style blocks that the calculation's security belongs to.
std::vector<BlockMember> blockIndexes(const CCalcContext& context, BlockFamily family);

}  // namespace formula
