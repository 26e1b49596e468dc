// Files and folders on the disk. Paths are UTF-8 and of any length; a failure is the result.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace foundation {

// The whole content; nothing when it can't be read or is longer than `limit`.
std::optional<std::string> readFile(const std::string& path, std::uint64_t limit = std::uint64_t{1} << 30);

struct FoundFile {
  std::string name;
  bool isFolder = false;  // a link describes itself
  std::int64_t size = 0;
  std::int64_t changed = 0;  // last modification, seconds since 1970
};

// What a folder holds below a pattern with "*" and "?", sorted by name, such as "/tmp/cache/*.zip".
std::vector<FoundFile> findFiles(const std::string& pattern);

}  // namespace foundation

// The file of the running program.
std::string GetModuleFileName();
// The folder of the running program, ending with "/".
std::string clibGetModuleDir();
// A name as seen from there.
std::string clibGetFullPath(const std::string& name);

bool clibFileExists(const std::string& path);

// Makes every folder of the path that is missing; false when one can't be made.
bool clibCreateDirectories(const std::string& path, int mode = 0755);

// Copies a file whole, with its access rights: the target is the old file or the copy, never a half. Onto itself it
// changes nothing.
bool CopyFile(const std::string& source, const std::string& target, bool failIfExists);
// Copies one file to `target`, or what a pattern finds into the folder of `target`, with all folders that match.
// Hidden files stay. False when something couldn't be copied; the others are.
bool clibCopyFiles(const std::string& source, const std::string& target, bool failIfExists);

// Deletes the files, not the folders, that a pattern finds.
void clibDeleteFiles(const std::string& folder, const std::string& pattern);
// Deletes everything in a folder but hidden files and the folders that hold some. Never follows a link.
void clibEmptyDirectory(const std::string& folder);
