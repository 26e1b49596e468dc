// Views of bytes that take any owner, so that callers need no casts: a std::string, a std::vector,
// an array or a span of char, unsigned char or std::byte.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

namespace crypto {

// A plain char array is no owner: nobody could tell whether its closing zero byte counts.
template <class Owner>
concept ByteOwner = !std::is_convertible_v<Owner, const char*> && requires(Owner & owner) {
  requires sizeof(*std::data(owner)) == 1;
  std::size(owner);
};

class Bytes : public std::span<const std::uint8_t> {
 public:
  Bytes() = default;
  Bytes(const void* data, std::size_t size) : span(static_cast<const std::uint8_t*>(data), size) {}
  template <ByteOwner Owner>
  Bytes(const Owner& owner) : Bytes(std::data(owner), std::size(owner)) {}
};

class WritableBytes : public std::span<std::uint8_t> {
 public:
  WritableBytes() = default;
  WritableBytes(void* data, std::size_t size) : span(static_cast<std::uint8_t*>(data), size) {}
  template <ByteOwner Owner>
  WritableBytes(Owner&& owner) : WritableBytes(std::data(owner), std::size(owner)) {}
};

}  // namespace crypto
