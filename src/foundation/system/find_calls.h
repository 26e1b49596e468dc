// The search for files under the names by which plug-ins know it; the rooms use `foundation::findFiles`.
//
//   _finddata_t found;
//   const std::intptr_t search = _findfirst("/tmp/cache/*.zip", &found);   // -1: nothing found
//   do { ... } while (_findnext(search, &found) == 0);
//   _findclose(search);
#pragma once

#include <sys/stat.h>

#include <memory>

#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"

// A link describes itself. Times are seconds since 1970.
struct _finddata_t {
  std::uint32_t attrib = 0;  // 16 for a folder
  std::int64_t time_create = 0, time_access = 0, time_write = 0;
  std::int64_t size = 0;
  std::string name;
};

struct FINDDATA {
  std::uint32_t attributes = 0;  // 16 for a folder, else 128
  std::string name;
  std::uint32_t sizeHigh = 0, sizeLow = 0;
  std::int64_t creationTime = 0, accessTime = 0, writeTime = 0;
};

// The handle of a search points to what it hasn't told yet.
using FoundEntries = std::vector<_finddata_t>;

inline int _findnext(std::intptr_t search, _finddata_t* found) {
  auto* const left = search == -1 ? nullptr : reinterpret_cast<FoundEntries*>(search);
  if (!left || left->empty()) return -1;
  *found = left->back();
  left->pop_back();
  return 0;
}

inline std::intptr_t _findfirst(const std::string& pattern, _finddata_t* found) {
  auto all = std::make_unique<FoundEntries>();
  for (const foundation::FoundFile& file : foundation::findFiles(pattern)) {
    struct stat state {};
    lstat((clibGetParentDir(pattern) + file.name).c_str(), &state);
    all->push_back({file.isFolder ? 16u : 0u, state.st_ctime, state.st_atime, file.changed, file.size, file.name});
  }
  return _findnext(std::intptr_t(all.get()), found) == 0 ? std::intptr_t(all.release()) : -1;
}

inline int _findclose(std::intptr_t search) {
  if (search != -1) delete reinterpret_cast<FoundEntries*>(search);
  return 0;
}

// 0 when nothing is found.
inline std::intptr_t FindFirstFile(const std::string& pattern, FINDDATA* found) {
  _finddata_t first;
  const std::intptr_t search = _findfirst(pattern, &first);
  if (search == -1) return 0;
  *found = {.attributes = first.attrib ? 16u : 128u,
            .name = first.name,
            .sizeLow = std::uint32_t(first.size),
            .creationTime = first.time_create,
            .accessTime = first.time_access,
            .writeTime = first.time_write};
  return search;
}

inline bool FindClose(std::intptr_t search) { return search != 0 && _findclose(search) == 0; }
