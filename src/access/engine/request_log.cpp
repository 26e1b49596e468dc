#include "access/engine/request_log.h"

#include <atomic>
#include <cstdarg>
#include <mutex>

#include "crypto/hex.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/clock.h"
#include "foundation/system/directories.h"
#include "foundation/system/path_texts.h"
#include "foundation/text/byte_text.h"

namespace {

constexpr int kUsualLevel = 3;
constexpr const char* kTags[] = {"", "[E] ", "[W] ", "[I] ", "[T] ", "[D] "};

struct EngineLog {
  std::atomic<int> level = -1;  // -1: not open
  std::atomic<int> wished = kUsualLevel;
  std::once_flag opened;
  XLog file;
};

EngineLog& engineLog() {
  static EngineLog log;
  return log;
}

void writeLine(int level, std::string_view text) {
  const bool tagged = level > 0 && level < int(std::size(kTags));
  engineLog().file.write(level, std::string(tagged ? kTags[level] : "").append(text));
}

}  // namespace

void UlmexLogOpen(std::string path, int level, std::int64_t maxSize) {
  EngineLog& log = engineLog();
  std::call_once(log.opened, [&] {
    if (path.empty()) path = foundation::appDirectories().log("ulmex.log");
    path = clibReplaceAll(path, "@DATE", std::to_string(clibGetToday()));
    const std::size_t slash = path.rfind('/');
    const std::string folder = slash == path.npos ? "." : path.substr(0, slash);
    log.file.Init(int(std::size(kTags)), folder, path.substr(slash + 1), false, maxSize);
  });
  log.level = log.wished = level;
}

void UlmexLogSetLevel(int level) {
  EngineLog& log = engineLog();
  log.wished = level;
  if (log.level >= 0) log.level = level;
}

bool UlmexLogWants(int level) { return level <= engineLog().level; }

void UlmexLog(int level, const char* format, ...) {
  if (!UlmexLogWants(level)) return;
  TClibStr text;
  va_list arguments;
  va_start(arguments, format);
  text.FormatV(format, arguments);
  va_end(arguments);
  writeLine(level, text);
}

void UlmexLogHex(int level, std::string_view bytes) {
  if (UlmexLogWants(level) && !bytes.empty()) writeLine(level, crypto::upperHex(bytes));
}
