// Packets of the access servers: whatever the bytes, a header stays within them, and so does what is read after it.
#include <cstdlib>
#include <string_view>

#include "access/client/packet_headers.h"
#include "access/push/push_parser.h"

using namespace vyr::ulmex;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  for (const HeaderFamily family : {HeaderFamily::internet, HeaderFamily::trading, HeaderFamily::http}) {
    const CTAFamily headers(family, 11);
    // Taken before the header is known to be good, and compared only once ParseAnsHeader has
    // accepted the same bytes.
    const std::size_t length = headers.GetPacketLength(bytes);
    const auto header = headers.ParseAnsHeader(bytes);
    if (!header) continue;
    // A header may be accepted only if the whole packet is there, by both measures: the length
    // reported for the packet, and the place of the body plus its packed length.
    if (length > size || header->bodyAt() + header->packedLength > size) std::abort();
    const AnswerParts parts = headers.GetAnswerParts(bytes);
    if (parts.option.size() + parts.body.size() > size) std::abort();
    // The result doesn't matter here; the call is made for the reading that it does.
    headers.CheckAnswer(9908, bytes);
  }
  // The same bytes are read as each kind of push, with and without a route, which makes six
  // readings.
  for (const JobKind kind : {JobKind::pushingByRoute, JobKind::pushingByRoam, JobKind::pushingByChain})
    for (const bool hasRoute : {false, true})
      if (readPush(kind, bytes, hasRoute).body.size() > size) std::abort();
  return 0;
}
