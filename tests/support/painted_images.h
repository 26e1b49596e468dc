// The shipped tree of `TestFolders` lacks the icons: they are made by the build.
#pragma once

#include "support/test_folders.h"

inline void usePaintedImages(const TestFolders& folders) {
  std::filesystem::create_directory_symlink(buildFolder() + "/resources/home", folders.root() + "/data/updates");
}
