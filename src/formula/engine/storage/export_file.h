// Formula records as desktop editions write them: an image of 5052 bytes, little-endian, texts GBK.
//
//     0  i16 number      2  u8 nSet          3  [14] name       17  [50] caption     67  u8 group
//    68  i16 drawing    70  2 u8            72  u8 parameters   73  16 parameters, 132 bytes each:
//                                                                   [16] name, f32 minimum, maximum, step, default,
//                                                                   25 f32 in use
//  2185  u8 lines     2186  100 lines, 28 bytes each          4986  u8 nAxisType  4987  u8 nAddXAxisNum
//  4988  4 f32 afAddXAxis        5004  6 f32 fAxisValue       5028  i8 nZBXSFlag  5029  i8 nZBShowXS
//  5030  2 u8 nFlag_Ver          5032  [20] password
//
// Their export file has three runs, each enciphered (gs_blowfish.h) unless its length is no multiple of 8:
//
//   header, 48 bytes      0  i32 formulas    4  [26] version, 5 at least    30  i32 offset of the data
//                        34  u8 protected   35  [6] the start of the password's MD5 digest, in upper case
//   formulas, 5232 each   0  the image    5052  i32 lengths of source, second text, compiled form and help
//                      5068  i32 flags
//   data, to the end      for each formula its source, second text, help and compiled form: i32 n, n instructions
#pragma once

#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "formula/engine/storage/formula_record.h"

namespace formula {

constexpr std::size_t kRecordImageSize = 5052;

// The record without its texts after the image and without output lines, which the compiler makes. Nothing when there
// are fewer bytes than an image has.
std::optional<tag_INDEXINFO> ReadRecordImage(std::string_view image);

struct ExportFile {
  std::vector<tag_INDEXINFO> formulas;  // without their compiled forms: what runs here was compiled here
  std::optional<std::string> passwordCheck;

  bool opensWith(std::string_view password) const;
};

// Nothing for a file that is too old, or damaged anywhere.
std::optional<ExportFile> readExportFile(std::string_view bytes, std::string_view key);

// Of an open file, whose position stays; -1 when it has no length.
long GetOpenFileLength(std::FILE* file);

}  // namespace formula
