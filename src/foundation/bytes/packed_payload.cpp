#include "foundation/bytes/packed_payload.h"

#include "foundation/bytes/compressed.h"
#include "foundation/text/base64.h"

namespace {

constexpr std::size_t kLongest = std::size_t{16} << 20;

}  // namespace

std::string TextToZipBase64(std::string_view text) {
  return text.empty() ? std::string() : clibBase64Encode(foundation::compressed(text));
}

std::string ZipBase64ToText(std::string_view packed) {
  return foundation::uncompressed(clibBase64Decode(packed), kLongest).value_or(std::string());
}
