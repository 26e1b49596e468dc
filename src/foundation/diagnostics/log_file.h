// Log files with levels: 0 always, 1 errors, 2 warnings, 3 what happens, 4 and 5 every step. Any thread may write.
#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

#include "foundation/diagnostics/append_log.h"

class XLog {
 public:
  // The log of the process. It takes errors at every level; until `Init` they go to vyr.log in the log folder.
  static XLog& shared();
  // Lines of a higher level than this are left out there.
  static void SetLogLevel(int level) { shared().setLevel(level); }

  // From now on lines go to `folder`/`fileName`, or `folder`/2024-02-29`fileName`. A file that would grow beyond
  // `limit` bytes is kept as NAME.1.
  void Init(int level, std::string_view folder, std::string_view fileName, bool datePrefix = false,
            std::int64_t limit = foundation::kUsualLogLimit);
  void setLevel(int level);

  std::string path() const;
  // One line, with the time in front. A log that can't be written is given up silently.
  void write(int level, std::string_view text);

 private:
  mutable std::mutex lock_;
  int level_ = 0;
  std::string path_;
  std::int64_t limit_ = foundation::kUsualLogLimit;
};
