// `CIXDict`: what the fields and structures of records are, as the server told it.
//
// Records of version 1 don't say what their columns are: both ends look the structure up here. A dictionary may
// also hold a mapping, which arranges the columns of answers for the screens.
//
// A dictionary block, little-endian (F is the low nibble of the format word, 0 in the field-list form):
//
//   u16                 format word                         not in the field-list form
//   u16 n, 35 x n       field definitions
//   u16 m, m structures u16 k, u16 number, then k references: {u16 structure, u16 field, u16 flag}, F 0: {u16 field}
//                                                           not when F is 1 to 3
//   u16, u16, u32       tail values                         the block may end before each of them
//   mapping             u16 q, 35 x q definitions; u16 w, w structures: u16 k, u16 number, k x u16 field,
//                       k x u16 position of the value in a row
//     when F >= 3       u32 r, 19 x r arrangements; u32 s, 2 x s field ids; u32 t, 35 x t definitions
//   32 bytes            of the owner                        when F >= 3; may be missing
//
// Field definition: u16 field, u8 type, u8 display, u16 extended type, 21 bytes name, u8 show, u8 cache,
// u16 structure (0: all of them), 4 bytes.
// Arrangement: u16 structure, u32 first and u32 count of field ids, u32 first and u32 count of definitions,
// u8 0 when the columns that aren't listed stay after the listed ones.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "foundation/text/byte_text.h"

namespace foundation {
class ByteReader;
}

namespace ix {

struct FieldInfo {
  std::uint16_t fieldId = 0;
  std::uint8_t dataType = 0;
  std::uint8_t displayFlag = 0;
  std::uint16_t extendedType = 0;
  TClibStr name{};  // GBK, at most 20 bytes
  std::uint8_t showFlag = 0;
  std::uint8_t cacheFlag = 0;  // not 0: the value is saved from answers and sent again with requests
  std::uint16_t structId = 0;
};

struct Column {
  std::uint16_t structId = 0;
  std::uint16_t fieldId = 0;
  std::uint16_t position = 0;  // of its value in a row
  std::optional<std::string> key{};
  std::optional<FieldInfo> info{};
};
using Columns = std::vector<Column>;

}  // namespace ix

class CIXDict {
 public:
  // Replaces the whole content. False when the block is damaged: what was read before stays, and the dictionary
  // should not be used. `used` gets the number of bytes taken.
  bool ImportDictBuf(std::string_view block, bool fieldList, std::size_t* used = nullptr);

  // Adds definitions. One that exists is replaced, or ends the call with false.
  bool RegisterFieldInfos(std::span<const ix::FieldInfo> infos, bool replace);
  void Clear() { *this = CIXDict(); }

  // False for a dictionary whose records describe themselves.
  bool HasStructures() const { return formatNibble() == 0 || formatNibble() > 3; }
  // Carried for the owner; the second goes with every function call.
  std::uint16_t GetFirstTail() const { return firstTail_; }
  std::uint32_t GetThirdTail() const { return thirdTail_; }
  const std::string& GetOwnerBlock() const { return ownerBlock_; }  // empty when there was none
  std::uint16_t GetSecondTail() const { return secondTail_; }

  // The columns of a structure with their definitions; `forReading` prefers the mapping. Nothing when the structure
  // or the definition of a field is missing.
  std::optional<ix::Columns> GetStructInfoWithMap(std::uint16_t structure, bool forReading) const;

  // Arranges the columns of an answer that describes itself. False for an arrangement that makes no sense.
  bool RemapMappedStructInfo(std::uint16_t structure, bool withInfos, ix::Columns& columns) const;

 private:
  using Infos = std::map<std::pair<std::uint16_t, std::uint16_t>, ix::FieldInfo>;  // by structure and field
  using Structures = std::map<std::uint16_t, ix::Columns>;
  struct Arrangement {
    std::vector<std::uint16_t> fieldIds{};
    std::map<std::uint16_t, ix::FieldInfo> infos{};
    bool dropsOthers = false;
  };

  std::uint16_t formatNibble() const { return format_ & 0xF; }
  bool importMapping(foundation::ByteReader& in);
  bool importArrangements(foundation::ByteReader& in);
  const ix::FieldInfo* findInfo(std::uint16_t structId, std::uint16_t fieldId, bool forReading) const;

  std::uint16_t format_ = 4;
  std::uint16_t firstTail_ = 0, secondTail_ = 0;
  std::uint32_t thirdTail_ = 0;
  std::string ownerBlock_;
  Infos infos_;
  Structures structures_;
  Infos mappedInfos_;
  Structures mappedStructures_;
  std::map<std::uint16_t, Arrangement> arrangements_;
};
