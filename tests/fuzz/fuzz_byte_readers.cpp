// The byte reader and the byte sequence: the input is a list of operations and the bytes that they work on.
#include <cstring>
#include <vector>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_sequence.h"
#include "foundation/bytes/compressed.h"

namespace {

// The operations come by value, so readFields and writeAndRead each start at the first one, though
// both get the same reader.
void readFields(foundation::ByteReader operations, std::string_view bytes) {
  foundation::ByteReader in(bytes);
  while (operations.left() > 0) {
    const std::uint8_t operation = operations.u8();
    // An operation takes its count from the next four bytes, or uses its own value when fewer are
    // left. Seven bytes are thus one operation with a count and two without. Counts can lie far
    // beyond the end of the bytes.
    const std::size_t count = operations.left() >= 4 ? operations.u32() : operation;
    switch (operation % 9) {
      case 0: in.u8(); break;
      case 1: in.u64(); break;
      case 2: in.bytes(count); break;
      case 3: in.text(count); break;
      case 4: in.zeroText(); break;
      case 5: in.seek(count); break;
      case 6: in.skip(count); break;
      case 7: in.part(count).zeroText(); break;
      // Starts again at the front, so that later operations don't depend on where the old reader
      // stopped.
      default: in = foundation::ByteReader(bytes);
    }
  }
}

void writeAndRead(foundation::ByteReader operations, std::string_view bytes) {
  // The sequence writes into its memory, so it gets a copy and the input stays untouched.
  std::vector<char> buffer(bytes.begin(), bytes.end());
  std::vector<char> out(256);
  const auto size = static_cast<std::uint32_t>(buffer.size());
  CSequence sequence(buffer.data(), size, operations.u8() % 2 ? size : 0);
  CSequence sub;
  // Until ReserveLength has run, FillLength can be handed this value, which stands for no place.
  std::uint32_t place = CSequence::kNoPlace;
  while (operations.left() > 0) {
    const std::uint8_t operation = operations.u8();
    const std::uint32_t count = operations.left() >= 4 ? operations.u32() : operation;
    // Keeps the length within out, so that an overrun comes from the sequence and not from this
    // test: 300 becomes 44.
    const auto fitting = static_cast<std::uint32_t>(count % out.size());
    const char* text = nullptr;
    const void* data = nullptr;
    std::uint32_t length = 0;
    switch (operation % 12) {
      case 0: sequence.Skip(count); break;
      case 1: sequence.Write(out.data(), fitting); break;
      case 2: place = sequence.ReserveLength(); break;
      case 3: sequence.FillLength(operation % 2 ? place : count); break;
      case 4: sequence.WriteBlock(out.data(), fitting); break;
      case 5: sequence.WriteString("text"); break;
      case 6: sequence.Read(out.data(), fitting); break;
      case 7: sequence.ReadString(out.data(), fitting); break;
      case 8:
        // Finding the terminator walks over the whole text, so one that isn't ended within the
        // buffer is noticed.
        if (sequence.ReadStringPtr(text)) out[0] = text[std::strlen(text)];
        break;
      case 9:
        // Touches the last byte of the block, which shows whether the reported length stays inside
        // the buffer. A block of length 0 has no last byte.
        if (sequence.ReadBlock(data, length) && length > 0) out[0] = static_cast<const char*>(data)[length - 1];
        break;
      case 10:
        if (sequence.ReadSubSequence(sub)) sub.ReadStringPtr(text);
        break;
      default: sequence = CSequence(buffer.data(), size, count);
    }
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  foundation::ByteReader in(data, size);
  // The first byte says how many bytes of operations follow; what comes after them is the data
  // they work on.
  const std::size_t operationCount = in.u8();
  const foundation::ByteReader operations = in.part(operationCount);
  const std::string_view bytes = in.rest();
  if (!in.ok()) return 0;
  readFields(operations, bytes);
  writeAndRead(operations, bytes);
  foundation::uncompressed(bytes, 100'000);
  return 0;
}
