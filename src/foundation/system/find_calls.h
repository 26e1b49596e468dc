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

struct FileSearch {
  std::string folder;
  std::vector<foundation::FoundFile> files;
  std::size_t next = 0;
};

inline int _findnext(std::intptr_t handle, _finddata_t* found) {
  auto* const search = reinterpret_cast<FileSearch*>(handle);
  if (handle == -1 || search->next == search->files.size()) return -1;
  const foundation::FoundFile& file = search->files[search->next++];
  struct stat state {};
  lstat((search->folder + file.name).c_str(), &state);
  *found = {file.isFolder ? 16u : 0u, state.st_ctim.tv_sec, state.st_atim.tv_sec, file.changed, file.size, file.name};
  return 0;
}

inline std::intptr_t _findfirst(const std::string& pattern, _finddata_t* found) {
  auto search = std::make_unique<FileSearch>(clibGetParentDir(pattern), foundation::findFiles(pattern));
  return _findnext(std::intptr_t(search.get()), found) == 0 ? std::intptr_t(search.release()) : -1;
}

inline int _findclose(std::intptr_t handle) {
  if (handle != -1) delete reinterpret_cast<FileSearch*>(handle);
  return 0;
}

// 0 when nothing is found.
inline std::intptr_t FindFirstFile(const std::string& pattern, FINDDATA* found) {
  _finddata_t first;
  const std::intptr_t search = _findfirst(pattern, &first);
  if (search == -1) return 0;
  *found = {first.attrib ? first.attrib : 128,
            first.name,
            0,
            std::uint32_t(first.size),
            first.time_create,
            first.time_access,
            first.time_write};
  return search;
}

inline bool FindClose(std::intptr_t search) { return search != 0 && _findclose(search) == 0; }
