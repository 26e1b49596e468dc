// Formula records as desktop editions write them: an image of 5052 bytes, little-endian, texts GBK.
//
//     0  i16 number      2  u8 nSet          3  [14] name       17  [50] caption     67  u8 group
//    68  i16 drawing    70  2 u8            72  u8 parameters   73  16 parameters, 132 bytes each:
//                                                                   [16] name, f32 minimum, maximum, step, default,
//                                                                   25 f32 in use
//  2185  u8 lines     2186  100 lines, 28 bytes each          4986  u8 nAxisType  4987  u8 nAddXAxisNum
//  4988  4 f32 afAddXAxis        5004  6 f32 fAxisValue       5028  i8 nZBXSFlag  5029  i8 nZBShowXS
//  5030  2 u8 nFlag_Ver          5032  [20] password
#pragma once

#include <cstdio>
#include <optional>
#include <string_view>

#include "formula/engine/formula_record.h"

namespace formula {

constexpr std::size_t kRecordImageSize = 5052;

// The record without its texts after the image and without output lines, which the compiler makes. Nothing when there
// are fewer bytes than an image has.
std::optional<tag_INDEXINFO> ReadRecordImage(std::string_view image);

// Of an open file, whose position stays; -1 when it has no length.
long GetOpenFileLength(std::FILE* file);

}  // namespace formula
