// Unpacks whole archives. Nothing is written outside the target: an entry whose name leads there is left out. Every
// entry is checked by its length and CRC, and a bad archive leaves nothing behind.
#pragma once

#include <cstdint>
#include <string>

namespace foundation {

struct UnzipLimits {
  std::size_t entries = 10'000;
  std::uint64_t bytes = std::uint64_t{512} << 20;  // unpacked
};

enum class UnzipResult {
  done,
  cannotRead,   // no archive, or a damaged one
  refused,      // more than the limits allow
  cannotWrite,  // also a full disk
};

// Unpacks into `folder`, which is made for it: one that exists already gives cannotWrite and stays as it is.
[[nodiscard]] UnzipResult unzipToNewFolder(const std::string& archive, const std::string& folder,
                                           const UnzipLimits& limits = {});

}  // namespace foundation

// Unpacks into a folder that exists. Files of the same name are replaced, once the whole archive has been unpacked
// beside them.
[[nodiscard]] bool clibUnzipToDirectory(const std::string& archive, const std::string& folder);
