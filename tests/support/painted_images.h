// The shipped tree of `TestFolders` lacks the icons: they are made by the build.
#pragma once

#include "support/test_folders.h"

// A copy, not a link: what a test writes below `updates` must not end up in the build.
inline void usePaintedImages(const TestFolders& folders) {
  const std::string updates = folders.root() + "/data/updates";
  std::filesystem::create_directories(updates);
  std::filesystem::copy(buildFolder() + "/resources/home/skin", updates + "/skin",
                        std::filesystem::copy_options::recursive);
}
