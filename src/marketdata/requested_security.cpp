/*
 * Finds the security in the raw bytes of a request by its function number, without reading the
 * whole record.
 */
#include "marketdata/requested_security.h"

#include "foundation/bytes/byte_reader.h"
#include "marketdata/wire_text.h"

namespace marketdata {

std::optional<SecurityKey> requestedSecurity(std::string_view request) {
  foundation::ByteReader reader(request);
  switch (reader.u16()) {
    case 4650:
    case 4653:
    case 4654:
    case 4655:
    case 4668:
    case 4669:
    case 4670:
    case 4671:
    case 4674:
    case 4679: break;
    case 4651:
      // This one carries a count at 22 and its first security at 24; a count other than 1 gives
      // nothing.
      reader.seek(22);
      if (reader.u16() == 1) break;
      [[fallthrough]];
    default: return std::nullopt;
  }
  // The reader stands at 2 here, or at 24 for 4651.
  const int market = reader.i16();
  const std::string_view code = reader.text(22);
  if (!reader.ok()) return std::nullopt;
  return SecurityKey{market, fromGbk(code)};
}

}  // namespace marketdata
