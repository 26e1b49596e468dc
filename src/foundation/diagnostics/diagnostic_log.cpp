#include "foundation/diagnostics/diagnostic_log.h"

#include <strings.h>

#include <atomic>
#include <cstdarg>
#include <cstring>
#include <mutex>
#include <string>

#include "foundation/diagnostics/append_log.h"
#include "foundation/diagnostics/bounded_format.h"
#include "foundation/system/directories.h"

namespace {

constexpr int kLongestText = 4096;
constexpr char kOpen[] = "open:";
constexpr std::size_t kOpenLength = sizeof kOpen - 1;

std::mutex pathLock;

std::string& chosenPath() {
  static std::string path;
  return path;
}

std::string logPath() {
  const std::lock_guard hold(pathLock);
  return chosenPath().empty() ? foundation::appDirectories().log("SafeVCRT.log") : chosenPath();
}

bool isOpenCall(const char* format) {
  return strncasecmp(format, kOpen, kOpenLength) == 0 && std::strlen(format) > kOpenLength;
}

}  // namespace

void clibSafeVCRTLog(const char* format, ...) {
  if (format && isOpenCall(format)) {
    const std::lock_guard hold(pathLock);
    chosenPath() = format + kOpenLength;
    return;
  }
  va_list arguments;
  va_start(arguments, format);
  char buffer[kLongestText];
  const char* text = buffer;
  if (format) {
    clibVsnprintf(buffer, kLongestText, format, arguments);
  } else {
    text = va_arg(arguments, const char*);
  }
  if (text) foundation::appendToLog(logPath(), text);
  va_end(arguments);
}
