#include "foundation/bytes/compressed.h"

#include <zlib.h>

#include <algorithm>

namespace foundation {
namespace {

Bytef* bytesOf(std::string_view text) { return reinterpret_cast<Bytef*>(const_cast<char*>(text.data())); }

class Inflater {
 public:
  Inflater() { ready_ = inflateInit(&stream_) == Z_OK; }
  ~Inflater() {
    if (ready_) inflateEnd(&stream_);
  }
  Inflater(const Inflater&) = delete;
  Inflater& operator=(const Inflater&) = delete;

  bool ready() const { return ready_; }
  z_stream& operator*() { return stream_; }

 private:
  z_stream stream_{};
  bool ready_ = false;
};

}  // namespace

std::string compressed(std::string_view bytes) {
  uLongf size = compressBound(bytes.size());
  std::string result(size, '\0');
  compress(bytesOf(result), &size, bytesOf(bytes), bytes.size());
  result.resize(size);
  return result;
}

std::optional<std::string> uncompressed(std::string_view stream, std::size_t limit) {
  constexpr std::size_t kPiece = 64 * 1024;
  if (stream.size() > UINT32_MAX) return std::nullopt;
  Inflater inflater;
  if (!inflater.ready()) return std::nullopt;
  z_stream& state = *inflater;
  state.next_in = bytesOf(stream);
  state.avail_in = static_cast<uInt>(stream.size());

  std::string result;
  while (true) {
    const std::size_t filled = result.size();
    // One byte more than allowed tells that the stream gives too much.
    result.resize(std::min(std::max(kPiece, filled * 2), limit + 1));
    state.next_out = bytesOf(result) + filled;
    state.avail_out = static_cast<uInt>(std::min<std::size_t>(result.size() - filled, UINT32_MAX));
    const int outcome = inflate(&state, Z_NO_FLUSH);
    result.resize(static_cast<std::size_t>(reinterpret_cast<char*>(state.next_out) - result.data()));
    if (result.size() > limit || (outcome != Z_OK && outcome != Z_STREAM_END)) return std::nullopt;
    if (outcome == Z_STREAM_END) return result;
  }
}

}  // namespace foundation
