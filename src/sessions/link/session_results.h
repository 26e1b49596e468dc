// The result codes of sessions, with the texts that screens show for them.
#pragma once

#include <string>

namespace vyr::mobile {

struct SessionResult {
  int externalCode;
  std::string text;  // GBK
};

// For codes from 0 to 23, of either sign; others have the text "无此错误信息".
SessionResult sessionResult(int code);

}  // namespace vyr::mobile
