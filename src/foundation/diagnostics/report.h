// Failed checks are reported and never fatal: the reporter returns and the caller takes its own failure path.
//
// Two reporters write the same line, "FILE:%s LINE:%d EXCEPTION: %s", after the calling thread's identity.
// Both are silent until a developer switches them on.
#pragma once

#include <cstdio>

// Reports a check of the core's own libraries; `expression` names it, such as "pData!=NULL".
void clibVerifyFailed(const char* file, int line, const char* expression);
// Reports a check of records, services and sessions.
void VerifyReport(const char* file, int line, const char* expression);

[[gnu::format(printf, 1, 2)]] void clibDebugPrintf(const char* format, ...);
void clibDebugOutput(const char* text);
[[gnu::format(printf, 1, 2)]] void VerifyTrace(const char* format, ...);

bool IsVerifyTraceOn();
// Without a stream the reports go to standard error. The stream outlives its use here.
void SetVerifyTrace(bool on, std::FILE* stream = nullptr);

// Says only whether there is an address at all.
inline bool clibIsValidAddress(const void* address, std::size_t /*size*/, bool /*writable*/) {
  return address != nullptr;
}
