// Refused operations say why on the trace of failed checks, for developers; callers get false.
#pragma once

#include "foundation/diagnostics/report.h"

namespace ix {

inline bool refuse(const char* operation, const char* reason) {
  if (IsVerifyTraceOn()) VerifyTrace("%s:%s\n", operation, reason);
  return false;
}

}  // namespace ix
