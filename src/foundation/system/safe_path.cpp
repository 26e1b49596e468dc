/*
 * Checks names and relative paths before they are used below a folder. `pathBelow` first tests the
 * text, component by component with `isSafeName`, and then resolves links to see where the path
 * really leads.
 */
#include "foundation/system/safe_path.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

namespace foundation {
namespace {

constexpr std::size_t kLongestName = 255;

bool isUnsafe(char character) {
  const auto byte = static_cast<unsigned char>(character);
  return byte < 0x20 || byte == 0x7F || character == '/' || character == '\\';
}

}  // namespace

bool isSafeName(std::string_view name) {
  return !name.empty() && name.size() <= kLongestName && name != "." && name != ".." &&
         std::none_of(name.begin(), name.end(), isUnsafe);
}

std::optional<std::string> pathBelow(const std::string& folder, std::string_view path) {
  // With `<=` the empty component after a last slash is tested, too: "a/" is refused at `begin` 2.
  // A leading slash fails likewise; otherwise the `/` operator below would drop `folder`.
  for (std::size_t begin = 0; begin <= path.size();) {
    const std::size_t end = std::min(path.find('/', begin), path.size());
    if (!isSafeName(path.substr(begin, end - begin))) return std::nullopt;
    begin = end + 1;
  }

  const fs::path target = fs::path(folder) / path;
  std::error_code error;
  // A link to nothing would be followed by whoever creates the file.
  if (fs::is_symlink(target, error) && !fs::exists(target, error)) return std::nullopt;
  fs::path realRoot = fs::weakly_canonical(folder, error);
  if (error) return std::nullopt;
  // An empty last component, left by a trailing slash, would match nothing in the target.
  if (!realRoot.has_filename()) realRoot = realRoot.parent_path();
  const fs::path realTarget = fs::weakly_canonical(target, error);
  if (error) return std::nullopt;
  // Compares whole components, so that "/data/ab" doesn't count as inside "/data/a".
  const auto inside = std::mismatch(realRoot.begin(), realRoot.end(), realTarget.begin(), realTarget.end());
  if (inside.first != realRoot.end()) return std::nullopt;
  return target.string();
}

}  // namespace foundation
