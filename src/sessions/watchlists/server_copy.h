// The server's copy of a list, of the index or of the formulas, and how it meets the local file. All texts are the
// bytes of such files.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace watchlists {

// The user's formulas, and values of their parameters: JSON in UTF-8.
inline constexpr std::string_view kFormulaFile = "PriGS.dat", kValuesFile = "PriCS.dat";

// "A" for "A.blk"; nothing for a name that isn't that of a list in the user's folder.
std::optional<std::string> titleOfListFile(std::string_view fileName);

// As the local file would hold it, without records of local lists. Nothing when it is empty or damaged: such a copy
// never touches a file.
std::optional<std::string> soundCopy(std::string_view fileName, std::string_view bytes);

enum class Arrival {
  keep,     // the local file stays
  replace,  // by the copy; only the record of the holdings stays in the index
  merge,    // what only the copy has is appended
  combine,  // what either side has added or removed since `before`. Where the copy has it all, it replaces the file, so
            // that devices agree on the order; also where nothing would be left of a list, for no device sends up an
            // empty one. Without `before`, nothing counts as removed.
};
std::string arrive(Arrival arrival, std::string_view fileName, const std::string& local, const std::string& copy,
                   const std::string& before = {});

// The server's copy of the formulas, with those that only the local file has. Of one name ours stays. The copy is
// sound, and the file too, or empty.
std::string joinFormulas(const std::string& local, const std::string& copy);

// The lines, or groups, of `now` that `before` hasn't got.
std::string addedSince(std::string_view fileName, const std::string& before, const std::string& now);

}  // namespace watchlists
