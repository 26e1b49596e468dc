#include "foundation/diagnostics/log_file.h"

#include <algorithm>

#include "foundation/system/clock.h"
#include "foundation/system/directories.h"

XLog& XLog::shared() {
  static XLog log;
  return log;
}

void XLog::Init(int level, std::string_view folder, std::string_view fileName, bool datePrefix, std::int64_t limit) {
  if (folder.ends_with('/')) folder.remove_suffix(1);
  const std::lock_guard held(lock_);
  level_ = level;
  limit_ = limit;
  path_ = std::string(folder) + '/' + (datePrefix ? clibFormatDateNumber(clibGetToday()) : "") + std::string(fileName);
}

void XLog::setLevel(int level) {
  const std::lock_guard held(lock_);
  level_ = level;
}

std::string XLog::path() const {
  const std::lock_guard held(lock_);
  return path_;
}

void XLog::write(int level, std::string_view text) {
  const std::lock_guard held(lock_);
  constexpr int kErrors = 1;
  const bool isShared = this == &shared();
  if (level > std::max(level_, isShared ? kErrors : level_) || (path_.empty() && !isShared)) return;
  foundation::appendToLog(path_.empty() ? foundation::appDirectories().log("vyr.log") : path_,
                          clibFormatDateTimeMs(clibGetTimeMs()) + ' ' + std::string(text) + '\n', limit_);
}
