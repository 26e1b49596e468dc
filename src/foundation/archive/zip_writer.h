// Writes a zip archive beside its target and puts it in place when it is complete.
//
// Entries carry one fixed time and mode, so that the same content gives the same bytes.
#pragma once

#include <string>
#include <string_view>

namespace foundation {

class ZipWriter {
 public:
  explicit ZipWriter(std::string path, int mode = 0600);
  // An archive that isn't finished vanishes; the old file stays.
  ~ZipWriter();
  ZipWriter(const ZipWriter&) = delete;
  ZipWriter& operator=(const ZipWriter&) = delete;

  // `name` is UTF-8 with "/" between folders. False when it can't be written; then finish() fails too.
  bool add(std::string_view name, std::string_view content);
  // False leaves the old file as it was.
  [[nodiscard]] bool finish();

 private:
  std::string path_;
  std::string beside_;
  void* archive_ = nullptr;
  bool ok_ = false;
};

}  // namespace foundation
