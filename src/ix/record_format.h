// The text in which trading and service requests travel, and their answers: rows of numbered fields.
//
//   a request                    an answer
//   IX,SPEC=2322,STRUCT=1122     IX,SPEC=1826,STRUCT=ACL.checkuser    options and structure
//                                0||1|||                              code, error text, total rows, cookies, next page
//   123|125|                     1,VYRID,VYRID,10,2,0,1,0|            fields
//   A1|0|                        1000001|                             a value for each field
//
// A field is its id, with a key, or with a key, name, type, display flag, extended type, show flag and cache flag.
// That is version 2. Version 1 has neither the first line nor the line of fields: both ends know the columns from a
// dictionary that the server sent. Values are escaped (value_codec.h), so that no `|` and no line end stands in one.
// A request may end in an attachment: a zero byte, the bytes, their count in 32 bits, the byte 0C.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace ix {

// The option word, the number after "SPEC=".
namespace option {
inline constexpr std::uint32_t version1 = 0x0001;
inline constexpr std::uint32_t version2 = 0x0002;
inline constexpr std::uint32_t versionBits = 0x000F;
inline constexpr std::uint32_t request = 0x0010;
inline constexpr std::uint32_t answer = 0x0020;
inline constexpr std::uint32_t resultSet = 0x0030;  // an answer that is stored in a value of another one
inline constexpr std::uint32_t kindBits = 0x00F0;
inline constexpr std::uint32_t tagged = 0x0100;          // carried for the peer
inline constexpr std::uint32_t keys = 0x0200;            // the line of fields carries their keys
inline constexpr std::uint32_t fieldInfos = 0x0400;      // ... and their whole definitions
inline constexpr std::uint32_t freeFields = 0x0800;      // a request gets its fields while it is written
inline constexpr std::uint32_t lineFeed = 0x1000;        // lines end in "\n"
inline constexpr std::uint32_t carriageReturn = 0x2000;  // ... in "\r"; without both in "\r\n"
inline constexpr std::uint32_t utf8 = 0x4000;            // texts are UTF-8, not GBK
inline constexpr std::uint32_t packageBits = 0xFF00;     // what ModifyPkgOpt may change
}  // namespace option

// The columns of an answer's summary line.
enum class Summary { returnCode, errorText, totalRows, cookies, nextPageId };

// What a record may be used for.
namespace access {
inline constexpr std::uint32_t read = 0x01;
inline constexpr std::uint32_t write = 0x02;
inline constexpr std::uint32_t modeBits = 0x0F;
inline constexpr std::uint32_t growing = 0x10;     // the text may outgrow the room it was opened with
inline constexpr std::uint32_t hexEscapes = 0x20;  // callers write control bytes as \0D
inline constexpr std::uint32_t allBits = 0x3F;
}  // namespace access

inline constexpr std::size_t kMaxFields = 128;
inline constexpr std::size_t kMaxKeyBytes = 2048;  // all keys of a record, each with a zero byte
inline constexpr std::size_t kMaxStructIdLength = 31;
inline constexpr std::size_t kMaxValueLength = 65534;
inline constexpr std::size_t kMaxFieldLine = 4095;  // with its line end
inline constexpr std::size_t kMaxGrowingText = 64 << 20;

constexpr std::string_view lineEndOf(std::uint32_t options) {
  if (options & option::lineFeed) return "\n";
  return options & option::carriageReturn ? "\r" : "\r\n";
}

// A failure that spoils the record that is being written: nothing more is written until it is opened again.
enum class FatalError : std::uint32_t {
  none = 0,
  noRoom = 1,
  encryption = 2,
  base64 = 3,
  escaping = 4,
  valueTooLong = 6,
  returnInfo = 7,
  attachment = 8,
};

}  // namespace ix
