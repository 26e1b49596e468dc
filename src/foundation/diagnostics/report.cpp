#include "foundation/diagnostics/report.h"

#include <unistd.h>

#include <atomic>
#include <cstdarg>

#include "foundation/diagnostics/bounded_format.h"
#include "foundation/system/thread_id.h"

namespace {

constexpr int kReportSize = 1024;
constexpr int kTraceSize = 4096;

std::atomic<bool> traceOn = false;
std::atomic<std::FILE*> traceStream = nullptr;

void writeTrace(const char* text) {
  std::FILE* stream = traceStream;
  // An orphaned process has nobody who reads its standard error.
  if (!stream && getppid() == 1) return;
  std::fputs(text, stream ? stream : stderr);
}

}  // namespace

void clibVerifyFailed(const char* file, int line, const char* expression) {
  if (!traceOn) return;
  char report[kReportSize];
  clibSnprintf(report, kReportSize, "FILE:%s LINE:%d EXCEPTION: %s", file, line, expression);
  clibDebugPrintf("THREADID[%04X]CLIBVERIFY: \t%s\n", static_cast<unsigned>(GetCurrentThreadId()), report);
}

void clibDebugPrintf(const char* format, ...) {
  char text[kReportSize];
  va_list arguments;
  va_start(arguments, format);
  clibVsnprintf(text, kReportSize, format, arguments);
  va_end(arguments);
  clibDebugOutput(text);
}

void clibDebugOutput(const char* text) {
  if (traceOn) writeTrace(text);
}

void VerifyReport(const char* file, int line, const char* expression) {
  if (!traceOn) return;
  char report[kReportSize];
  clibSnprintf(report, kReportSize, "FILE:%s LINE:%d EXCEPTION: %s", file, line, expression);
  VerifyTrace("THREAD[%p]VERIFY: \t%s\n", reinterpret_cast<void*>(GetCurrentThreadId()), report);
}

void VerifyTrace(const char* format, ...) {
  if (!traceOn) return;
  char text[kTraceSize];
  va_list arguments;
  va_start(arguments, format);
  clibVsnprintf(text, kTraceSize, format, arguments);
  va_end(arguments);
  writeTrace(text);
}

bool IsVerifyTraceOn() { return traceOn; }

void SetVerifyTrace(bool on, std::FILE* stream) {
  traceStream = stream;
  traceOn = on;
}
