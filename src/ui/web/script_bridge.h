// The commands that scripts of web pages may give. None of them trades, touches a file or runs code.
//
//   call     vyr-frame:WebCall;;FORM;;FUNCTION;;ARGUMENT;;CALLBACK     the last three percent-encoded; ARGUMENT is a
//   answer   CALLBACK(FORM, FUNCTION, "0", answer)                     JSON object
//
// A known command is answered exactly once, with the empty text when it failed or has nothing to tell. Links of the
// scheme "js-frame:" ask for screens (ui/shell/core/web_navigation.h).
#pragma once

#include "ui/shell/page/page_message.h"
#include "ui/web/web_view.h"

// What the answer to a call needs.
struct DSWebParam {
  QString formId{}, funcId{}, callBackFun{};
};

struct WebCaller {
  bool isRemote = true;
  PageAnswer answer{};
  Weak<VyrVCProtocol> pages{};  // gets the messages of "js-frame:" links
};

namespace VyrWebViewHelp {

// False when the link was a call, whatever became of it; true for the address of a page.
bool urlCall(const QString& link, const WebCaller& caller);

}  // namespace VyrWebViewHelp
