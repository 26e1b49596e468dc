#include "foundation/diagnostics/append_log.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <mutex>

namespace foundation {

bool appendToLog(const std::string& path, std::string_view text, std::int64_t limit) {
  static std::mutex turning;  // two writers at the limit would rotate twice and lose the old log
  const std::lock_guard hold(turning);
  struct stat state {};
  const bool isFull = stat(path.c_str(), &state) == 0 && state.st_size > 0 &&
                      state.st_size + static_cast<std::int64_t>(text.size()) > limit;
  if (isFull) std::rename(path.c_str(), (path + ".1").c_str());

  const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_NOFOLLOW | O_CLOEXEC, 0600);
  if (file < 0) return false;
  const bool written = write(file, text.data(), text.size()) == static_cast<ssize_t>(text.size());
  return close(file) == 0 && written;
}

}  // namespace foundation
