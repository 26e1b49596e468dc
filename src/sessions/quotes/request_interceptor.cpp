// The quote maintenance as a hook: requests on their way out, answers and pushes on their way in.
#include "foundation/bytes/byte_reader.h"
#include "foundation/config/json/json_parser.h"
#include "ix/record.h"
#include "marketdata/level_queues.h"
#include "marketdata/pushes.h"
#include "marketdata/requested_security.h"
#include "marketdata/wire_text.h"
#include "sessions/quotes/quote_maintenance.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;
using marketdata::SecurityKey;
using vyr::ulmex::IJob;

namespace {

constexpr int kMaintainedFunctions[] = {4650, 4651, 4653, 4654, 4655, 4671, 4680};
constexpr std::string_view kOperationsOnDemand[] = {"GetZST",    "GetFXT",    "GetTICK",
                                                    "GetHQInfo", "GetCombHQ", "GetQueue"};
constexpr int kQuotePush = 111, kQueuePush = 112;

struct JobWishes {
  bool staysAway = false, isOwn = false, onDemand = false, isFromCache = false;
};

// A flag counts only if it reads as 1, so {"NoUpdate": 1} keeps a job away from here and
// {"NoUpdate": 0} doesn't.
JobWishes wishesOf(const IJob& job) {
  const JsonHandle text = clibJsonParseText(vyr::textAt(job.Get("JobDataString"), 0));
  const auto isSet = [&](std::string_view key) { return clibJsonGetInt(clibJsonGetChild(text, key)) == 1; };
  const TClibStr operation = clibJsonGetString(clibJsonGetChild(text, "OperType"));
  return {.staysAway = isSet("CacheReq") || isSet("NoUpdate"),
          .isOwn = isSet("SelfSend"),
          .onDemand = std::ranges::count(kOperationsOnDemand, operation.view()) > 0,
          .isFromCache = isSet("CacheFlag")};
}

// Of a pushed record.
std::optional<SecurityKey> leadingSecurity(std::string_view record) {
  // The market takes 2 bytes and the code 22 in GBK. The reader is checked once after both, so a
  // record of fewer than 24 bytes names no security.
  foundation::ByteReader reader(record);
  const int market = reader.i16();
  const std::string_view code = reader.text(22);
  return reader.ok() ? std::optional(SecurityKey{market, marketdata::fromGbk(code)}) : std::nullopt;
}

// An order book without its quote is of no use to the maintenance.
void askForQuote(IJob& job) {
  constexpr std::size_t kQuoteWanted = 26;
  // A body that ends before this byte is left alone, and so is one whose job asked to stay away.
  if (job.body().size() <= kQuoteWanted || job.body()[kQuoteWanted] != 0 || wishesOf(job).staysAway) return;
  std::string body(job.body());
  body[kQuoteWanted] = 1;
  job.setBody(std::move(body));
}

// Only the text up to the first zero byte is parsed, or all of it if there is none. A failed job,
// an unreadable answer and a return number other than 0 all count as refusal.
bool isAccepted(const IJob& subscription) {
  CIXCommon answer;
  const std::string_view text = subscription.body();
  return !subscription.error().failed() &&
         answer.CreateStructToNodeRead("FastHQ.Subscribe", std::string(text.substr(0, text.find('\0')))) &&
         answer.GetReturnNo() == 0;
}

}  // namespace

// --- the session ---

bool CHQDataMaintainSvr::worksFor(ISession& asking) {
  // Once a session is adopted, only that one gets true. The base class's SetCurClient is called
  // because the override would first end and resend subscriptions, which belongs to a change from
  // one client to another.
  if (const auto own = session()) return own.get() == &asking;
  const auto context = core().FindClientBySession(asking);
  if (context) CDataServiceBase::SetCurClient(context);
  invalidateAll();
  return context != nullptr;
}

// Takes the lock itself, so callers must not hold it. The entries stay in the map, and with them
// what is maintained.
void CHQDataMaintainSvr::invalidateAll() {
  const std::lock_guard held(dataLock_);
  for (auto& [security, data] : maintained_) data.invalidate();
}

void CHQDataMaintainSvr::OnSessionNotify(ISession& loggedIn) {
  // A session that isn't for quotes can't be adopted here: it gets past the first test only if
  // there is a session already, and worksFor then accepts it only if it is that one.
  if ((!isQuoteSession(loggedIn) && !session()) || !worksFor(loggedIn)) return;
  invalidateAll();
  std::unique_lock held(dataLock_);
  // All active rows are sent again, because reconcile would give only the differences from what
  // was sent before.
  const std::vector<SubscriptionRow> rows = views_.allRows(true);
  held.unlock();
  SendPageSubscribe(rows);
}

// --- requests ---

HookResult CHQDataMaintainSvr::OnBeforeSubmit(ISession& through, const SessionMessage& message) {
  IJob& job = *message.job;
  const int function = functionOf(job);
  // worksFor stands last because it may adopt the session; a job with another function or too
  // short a body must not cause that.
  if (std::ranges::count(kMaintainedFunctions, function) == 0 || job.body().size() < 2 || !worksFor(through))
    return HookResult::pass;
  // Comes before the body is copied into watched_, so that the answer is later read against the
  // request as it was really sent.
  if (function == marketdata::OrderBookRequest::function) askForQuote(job);
  // A stream request has two bytes before its record. The size test above keeps substr from
  // throwing on a shorter body.
  const auto security = function == marketdata::StreamRequest::function ? leadingSecurity(job.body().substr(2))
                                                                        : marketdata::requestedSecurity(job.body());
  if (!security || !isMaintainedMarket(security->market)) return HookResult::pass;
  const int target = targetOf(job);
  const bool isConnected = through.IsConnected() && through.IsLoggedIn();

  std::unique_lock held(dataLock_);
  const auto kept = maintained_.find(*security);
  // An entry kept for another target is no source for this request, which then goes out unwatched.
  if (kept == maintained_.end() || target != targetOfServer(kept->second.serverType(), security->market))
    return HookResult::pass;
  const JobWishes wishes = wishesOf(job);
  if (wishes.staysAway) return HookResult::pass;
  const bool tradesComeFromCloud =
      function == marketdata::TradesRequest::function && IsCloudLevel2Stock(target, *security);
  std::optional<std::string> answer;
  // The maintenance's own requests must reach the server, or they would be answered from the very
  // data they are to renew. Trades that come from the cloud are answered here only on demand.
  if (isConnected && !wishes.isOwn && (wishes.onDemand || !tradesComeFromCloud))
    answer = kept->second.localAnswer(job.body(), wishes.onDemand);
  held.unlock();

  // Without a local answer the job goes on to the server, and its body is kept because takeAnswer
  // needs it to read what comes back.
  if (answer)
    answerJob(message, std::move(*answer));
  else
    watched_.add(job, {*security, std::string(job.body())});
  // Moving the text out leaves the optional engaged, so it still tells the two cases apart.
  return answer ? HookResult::taken : HookResult::pass;
}

// No answer will come for this job, so its entry is removed here instead of in OnJobAnswer.
void CHQDataMaintainSvr::OnNotSent(ISession&, const SessionMessage& message) { watched_.take(*message.job); }

// --- answers ---

HookResult CHQDataMaintainSvr::OnJobAnswer(ISession& from, const SessionMessage& message) {
  // Pushes are missed while the connection is down, so the kept data can't count as current any
  // more. The message itself is passed on.
  if (message.kind == MessageKind::connectionLost && session().get() == &from) invalidateAll();
  if (message.kind == MessageKind::push) return fanOut(message);
  if (message.kind != MessageKind::answer || !message.job) return HookResult::pass;
  // Taken before the job goes any further, since takeAnswer may put an error on it.
  if (const auto watched = watched_.take(*message.job)) takeAnswer(from, *message.job, *watched);
  return takeOwnAnswer(message);
}

void CHQDataMaintainSvr::takeAnswer(ISession& from, IJob& job, const Watched& watched) {
  if (watched.request.empty()) {
    const bool accepted = isAccepted(job);
    const bool isWanted = withSecurity(
        watched.security, [&](CMaintainData& data, auto& effects) { data.OnSubscribeAnswer(accepted, effects); });
    // Unsubscribed again while this request was under way.
    if (accepted && !isWanted) subscribeAtServer(watched.security, 0, false);
    return;
  }
  // Nothing is learned from a failed or empty answer, nor from one marked with "CacheFlag". The
  // job itself stays as it is.
  if (job.error().failed() || job.body().empty() || wishesOf(job).isFromCache) return;
  const securities::ExchangeTime serverTime = clock_(from);
  // Stays true if the security is no longer maintained, so the caller then gets the answer
  // unchanged.
  bool isReadable = true;
  withSecurity(watched.security, [&](CMaintainData& data, auto& effects) {
    isReadable = data.takeAnswer(watched.request, job.body(), serverTime, effects);
  });
  if (!isReadable) job.setError({-1, -1, gbkOf("行情主站应答异常")});
}

// --- pushes ---

void CHQDataMaintainSvr::takePushed(bool isQueue, std::string_view record) {
  const auto security = leadingSecurity(record);
  // A queue record must be readable as a whole before it reaches the entry; for a quote only the
  // leading security is checked here.
  if (!security || (isQueue && !marketdata::read<marketdata::BestQueues>(record))) return;
  withSecurity(*security, [&](CMaintainData& data, auto& effects) {
    isQueue ? data.OnQueuePush(record, effects) : data.OnQuotePush(record, effects);
  });
}

// The push is consumed here. Each view that wants it gets a copy with its own name, which this hook lets through.
HookResult CHQDataMaintainSvr::fanOut(const SessionMessage& message) {
  constexpr std::int32_t kPushJob = 5;
  const IJob& push = *message.job;
  const std::int64_t type = vyr::numberAt(push.Get("PushType"), 0);
  // A copy carries its view's name in "JobDataString", and this test keeps it from being consumed
  // and copied again.
  if ((type != kQuotePush && type != kQueuePush) || !vyr::textAt(push.Get("JobDataString"), 0).empty())
    return HookResult::pass;
  const std::string body = vyr::textAt(push.Get("PushBody"), 0);
  const std::string_view record = marketdata::pushedRecord(body);
  const auto security = leadingSecurity(record);
  if (push.error().failed() || !security) return HookResult::taken;
  takePushed(type == kQueuePush, record);

  std::unique_lock held(dataLock_);
  // The names are copied so that jobs are created and posted without the lock.
  const std::vector<std::string> views = views_.viewsOf(*security);
  held.unlock();
  for (const std::string& view : views) {
    const JobPtr copy = message.session->CreateJob(classNameOf(push.kind()), push.jobData(), kPushJob);
    if (!copy) break;
    const JsonHandle text = clibJsonNewChild(nullptr, {}, JT_OBJECT);
    clibJsonSetChild(text, "ViewID", clibJsonNewString(TClibStr(std::string_view(view))));
    // The copy gets the whole body, not just the record cut from it, so it is framed like the push
    // that came in.
    copy->setBody(body);
    copy->Set("PushType", {type});
    copy->Set("JobDataString", {std::string(clibJsonToText(text).view())});
    message.session->PostMessage({MessageKind::push, message.session, copy});
  }
  return HookResult::taken;
}
