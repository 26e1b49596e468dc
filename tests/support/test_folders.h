// A temporary root folder for one test, with a copy of the shipped tree as `home`. The destructor removes it.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "foundation/system/directories.h"
#include "support/paths.h"

class TestFolders {
 public:
  TestFolders() {
    std::string pattern = std::filesystem::temp_directory_path() / "vyr-test-XXXXXX";
    root_ = mkdtemp(pattern.data());
    std::filesystem::create_directory(root_ + "/data");
    std::filesystem::copy(sourceFolder() + "/resources/home", root_ + "/data/home",
                          std::filesystem::copy_options::recursive);
    foundation::setAppDirectories(foundation::AppDirectories::below(root_, buildFolder()));
  }
  ~TestFolders() {
    foundation::setAppDirectories(before_);
    std::error_code error;
    std::filesystem::remove_all(root_, error);
  }
  TestFolders(const TestFolders&) = delete;
  TestFolders& operator=(const TestFolders&) = delete;

  const std::string& root() const { return root_; }

  // Writes a file below the root, with the folders it needs, and gives its path.
  std::string write(const std::string& path, const std::string& content) const {
    const std::filesystem::path file = std::filesystem::path(root_) / path;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << content;
    return file;
  }
  // What a file holds; empty when there is none.
  static std::string read(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }

 private:
  foundation::AppDirectories before_ = foundation::appDirectories();
  std::string root_;
};
