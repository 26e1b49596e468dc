#include "crypto/secure_random.h"

#include <sys/random.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>

namespace crypto {

void secureRandomBytes(WritableBytes buffer) {
  std::size_t filled = 0;
  while (filled < buffer.size()) {
    const ssize_t got = getrandom(buffer.data() + filled, buffer.size() - filled, 0);
    if (got > 0) {
      filled += std::size_t(got);
    } else if (errno != EINTR) {
      std::perror("getrandom");
      std::abort();
    }
  }
}

std::uint32_t secureRandomBelow(std::uint32_t bound) {
  // Values past the last whole multiple of `bound` would favour small results: draw again.
  const std::uint32_t surplus = (0u - bound) % bound;
  std::uint32_t value = 0;
  do secureRandomBytes({&value, sizeof value});
  while (value < surplus);
  return value % bound;
}

std::string secureRandomText(std::size_t length, std::string_view alphabet) {
  std::string text(length, ' ');
  for (char& character : text) character = alphabet[secureRandomBelow(std::uint32_t(alphabet.size()))];
  return text;
}

}  // namespace crypto
