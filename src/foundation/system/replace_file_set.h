// Changes several files of one folder together: afterwards all are new, or all are as they were.
//
// The work is prepared in a hidden folder among them, whose name tells how far it has come:
//
//   .file-set.idle   being prepared, or done: of no importance
//   .file-set.undo   files are being exchanged; "old" holds those that were there, "added" names those that weren't
#pragma once

#include <map>
#include <optional>
#include <string>

namespace foundation {

// By plain name; a file without a content is removed.
using FileSet = std::map<std::string, std::optional<std::string>>;

// False when the files are as they were.
[[nodiscard]] bool replaceFileSet(const std::string& folder, const FileSet& files);

// Takes back what a killed program has left half done below a folder. Only while nobody uses those files.
void undoUnfinishedFileSets(const std::string& folder);

}  // namespace foundation
