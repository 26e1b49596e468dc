#include "sessions/services/push_receipts.h"

#include "foundation/config/json/json_parser.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;

HookResult CPushMsgBackSvc::OnJobAnswer(ISession& session, const SessionMessage& message) {
  constexpr int kMessagePush = 105;
  if (message.kind != MessageKind::push) return takeOwnAnswer(message);
  if (vyr::numberAt(message.job->Get("PushType"), 0) != kMessagePush) return HookResult::pass;
  const std::string body = vyr::textAt(message.job->Get("PushBody"), 0);
  const JsonHandle pushed = clibJsonParseText(body.c_str());
  if (clibJsonGetType(pushed) != JT_OBJECT || clibJsonGetInt(clibJsonGetChild(pushed, "recv_type")) != 1)
    return HookResult::pass;

  const JsonHandle receipts = clibJsonNewChild(nullptr, {}, JT_ARRAY);
  clibJsonSetChild(clibJsonNewChild(receipts, {}, JT_OBJECT), "msg_id",
                   clibJsonNewString(clibJsonGetString(clibJsonGetChild(pushed, "content"))));
  if (const auto job = makeNamedJob(session, "CMS.1040", std::string(clibJsonToText(receipts).view())))
    SubmitJob(session, job);
  return HookResult::pass;
}
