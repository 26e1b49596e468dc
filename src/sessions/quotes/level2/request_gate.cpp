/*
 * Answers level 2 quote requests from an outside feed, and holds those that need both the server
 * and the feed until both have spoken. A submitted request is passed on, answered at once, or kept
 * in a side or in atFeed_ until an answer comes or the timer gives up. Server answer and snapshot
 * may come in either order, and whichever is second sets off the merge. State changes under
 * cacheLock_, while the answers collected in Deliveries go out after it is released.
 */
#include "sessions/quotes/level2/request_gate.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/text/numbers.h"
#include "marketdata/requested_security.h"
#include "securities/market_numbers.h"
#include "securities/security_kinds.h"
#include "sessions/quotes/level2/feed_records.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;
using marketdata::SecurityKey;

namespace {

// Seconds.
constexpr std::int64_t kServerAnswerLasts = 10, kSnapshotLasts = 2, kFeedPatience = 5;

// With the quote, its further figures and ten levels.
std::string widened(std::string_view given) {
  // A request shorter than 32 bytes is padded with zeros first, so that the writes up to index 31
  // stay inside it. The result is also the key of the side, so requests that differ only in these
  // bytes share one server answer.
  std::string request(given);
  request.resize(std::max<std::size_t>(request.size(), 32));
  request[26] = request[27] = request[29] = 1;
  request[31] = level2::kLevels;
  return request;
}

std::string snapshotRequest(std::string_view code, int market) {
  // The function number goes in low byte first: 4680 is 0x1248, stored as 0x48, 0x12. The code
  // gets at most 21 bytes, from index 4 to 24, and can't run into the level count at 26.
  std::string request(37, '\0');
  request[0] = char(level2::kSnapshot & 0xFF);
  request[1] = char(level2::kSnapshot >> 8);
  request[2] = char(market);
  code.copy(request.data() + 4, 21);
  request[26] = level2::kLevels;
  return request;
}

foundation::ByteReader parametersOf(std::string_view request) {
  foundation::ByteReader in(request);
  in.seek(26);
  return in;
}

}  // namespace

CProtocolSZSDK2VYRSrc::CProtocolSZSDK2VYRSrc(const std::shared_ptr<IMBClient>& client, IAppCore& core)
    : CDataServiceBase(client, core, "ProtocolSZSDK2VYRSrc", 1),
      isOn_(core.GetSystemCfg()->GetInt("Public", "UserSZYL2") == 1) {}

void CProtocolSZSDK2VYRSrc::OnRegistered() {
  if (!isOn_) return;
  HearAllSessions();
  core().SetTimer(0, sharedAs<IMBTimer>());  // every tick
}

bool CProtocolSZSDK2VYRSrc::IsCloudL2Covered(int target, const SecurityKey& security) const {
  const std::int64_t number = clibAtol(security.code);
  if (!isOn_ || target != kLevel2Target || security.market != securities::kShanghai || number < 1000 || number > 989999)
    return false;
  const std::string_view kind = kindWord(securities::coreKindOf(security.market, security.code));
  return kind != "BKZS" && kind != "HYBKZS";
}

// --- requests ---

HookResult CProtocolSZSDK2VYRSrc::OnBeforeSubmit(ISession&, const Message& message) {
  const vyr::ulmex::IJob& job = *message.job;
  const int function = functionOf(job);
  const bool isQuote = function == level2::kBaseQuote || function == level2::kQuoteFields;
  if (!isQuote && function != level2::kTicks && function != level2::kQueues && function != level2::kSnapshot)
    return HookResult::pass;
  const SecurityKey security = function == level2::kQuoteFields
                                   ? marketdata::requestedSecurity(job.body()).value_or(SecurityKey())
                                   : level2::securityOfRequest(job.body());
  if (!IsCloudL2Covered(targetOf(job), security)) {
    // A 4680 request for another target still goes to the server, but is noted with an empty
    // request, the mark by which endRefresh files its answer in serverSnapshots_ for the trailers
    // of trades.
    if (function == level2::kSnapshot && IsCloudL2Covered(kLevel2Target, security)) passed_.add(job, {security, {}});
    return HookResult::pass;
  }
  if (isQuote) return serveQuote(message, security);
  handToFeed(message, security);
  return HookResult::taken;
}

// Answers from the side at once if both halves are fresh, and otherwise sends for what is out of
// date. With the answer stored at 100 and the snapshot at 107, a request at 109 is answered here;
// at 110 the snapshot is three seconds old and the stored answer ten, so both the server and the
// feed are asked.
HookResult CProtocolSZSDK2VYRSrc::serveQuote(const Message& message, const SecurityKey& security) {
  vyr::ulmex::IJob& job = *message.job;
  const int function = functionOf(job);
  if (function == level2::kBaseQuote) job.setBody(widened(job.body()));
  const std::string request(job.body());

  std::unique_lock held(cacheLock_);
  CloudL2StockCache& cache = caches_[security];
  Side& side = cache.sides.try_emplace(request, Side{function}).first->second;
  if (side.refreshJob == job.number()) return HookResult::pass;  // a later hook had delayed it
  // Another job is already fetching this answer; the request waits for it rather than asking the
  // server twice.
  if (side.refreshJob) return side.held.push_back(message), HookResult::taken;

  const std::int64_t age = side.stored.empty() ? INT64_MAX : now_ - side.storedAt;
  if (age <= kServerAnswerLasts && !cache.snapshot.empty() && now_ - cache.snapshotAt <= kSnapshotLasts) {
    merge(cache, side);
    std::string answer = side.stored;
    held.unlock();
    answerJob(message, std::move(answer));
    return HookResult::taken;
  }
  const bool goesToServer = age >= kServerAnswerLasts;
  if (goesToServer) {
    side.refreshJob = job.number();
    passed_.add(job, {security, request});
  } else {
    side.held.push_back(message);
  }
  // One snapshot serves all sides of a security, so the feed is asked only when no wait is under
  // way.
  const bool asksFeed = !cache.waitsSince;
  if (asksFeed) cache.waitsSince = now_;
  // The lock has to go before SubmitJob, which leads to handToFeed, and that takes cacheLock_
  // itself.
  held.unlock();

  // The job comes back through this hook, and goes to the feed like any other.
  const JobPtr snapshot =
      asksFeed ? makeQuoteJob(*message.session, snapshotRequest(security.code, security.market), kLevel2Target)
               : nullptr;
  if (snapshot) SubmitJob(*message.session, snapshot);
  return goesToServer ? HookResult::pass : HookResult::taken;
}

void CProtocolSZSDK2VYRSrc::handToFeed(const Message& message, const SecurityKey& security) {
  const vyr::ulmex::IJob& job = *message.job;
  const int function = functionOf(job);
  messages::JsonObject data{{"setcode", security.market}, {"code", security.code}};
  foundation::ByteReader in = parametersOf(job.body());
  // The parameters follow one another from byte 26, and a braced list is evaluated from left to
  // right, so the order of these entries is the order of the reads.
  if (function == level2::kTicks)
    data.set(
        {{"ldate", in.i32()}, {"startxh", in.i32()}, {"wantnum", int(in.i16())}, {"has_attachinfo", int(in.u8())}});
  if (function == level2::kSnapshot) data.set({{"has_bspnum", int(in.u8())}});
  {
    // The entry has to be there before the notice goes out, or a quick answer would find no job to
    // belong to.
    const std::lock_guard held(cacheLock_);
    atFeed_[job.number()] = {message, std::string(job.body()), now_};
  }
  const messages::JsonObject call{
      {"FuncID", function}, {"Data", data.handle()}, {"JobID", clibJsonNewUInt64(job.number())}};
  PostLocalNotify(message.session, {.content = call.handle()});
}

// --- the server's answers ---

void CProtocolSZSDK2VYRSrc::OnNotSent(ISession&, const Message& message) { endRefresh(message, false); }

HookResult CProtocolSZSDK2VYRSrc::OnJobAnswer(ISession&, const Message& message) {
  if (message.kind != MessageKind::answer || !message.job) return HookResult::pass;
  if (takeOwnAnswer(message) == HookResult::taken) return HookResult::taken;
  return endRefresh(message, !message.job->error().failed() && !message.job->body().empty());
}

// Ends the server request of a side. After a failure the held requests get the last stored answer,
// or an error if there is none, and the job itself passes on with its own outcome. As refreshJob
// is cleared, the next request can try again.
HookResult CProtocolSZSDK2VYRSrc::endRefresh(const Message& message, bool hasAnswer) {
  const auto passed = passed_.take(*message.job);
  if (!passed) return HookResult::pass;
  std::unique_lock held(cacheLock_);
  if (passed->request.empty()) {
    if (hasAnswer) serverSnapshots_[passed->security.code] = message.job->body();
    return HookResult::pass;
  }
  CloudL2StockCache& cache = caches_[passed->security];
  Side& side = cache.sides[passed->request];
  side.refreshJob.reset();
  if (hasAnswer) {
    side.stored = message.job->body();
    side.storedAt = now_;
    // The snapshot is still on its way: the job joins the held requests, and endWaiting merges and
    // answers them together. If the snapshot came first, the merge below does it now.
    if (cache.waitsSince) return side.held.push_back(message), HookResult::taken;
    merge(cache, side);
    message.job->setBody(side.stored);
  }
  Deliveries deliveries;
  release(side, deliveries);
  held.unlock();
  deliver(std::move(deliveries));
  return HookResult::pass;
}

// --- the feed ---

std::int32_t CProtocolSZSDK2VYRSrc::Set(std::string_view key, const vyr::Values& arguments) {
  if (key != "SetAnsData" && key != "SetPushData") return CDataServiceBase::Set(key, arguments);
  const SecurityKey pushed{int(vyr::numberAt(arguments, 2)), vyr::textAt(arguments, 1)};
  if (key == "SetPushData" && pushed.code.empty()) return 1;
  if (const auto json = messages::JsonObject::parse(vyr::textAt(arguments, 0)))
    key == "SetAnsData" ? takeFeedAnswer(*json) : takeFeedPush(*json, pushed);
  return 0;
}

void CProtocolSZSDK2VYRSrc::takeFeedAnswer(const messages::JsonObject& answer) {
  std::unique_lock held(cacheLock_);
  // Taking the entry out settles the job once: the timer can no longer fail it, and an answer that
  // comes after the timer did finds nothing and is dropped.
  const auto entry = atFeed_.extract(std::uint64_t(clibStrToLong(answer.text("JobID"))));
  if (!entry) return;
  const std::string& request = entry.mapped().request;
  const SecurityKey security = level2::securityOfRequest(request);
  const std::string& ofServer = serverSnapshots_[security.code];
  const JsonHandle data = answer.get("Data");
  const int function = answer.number("FuncID");

  std::string record;
  if (function == level2::kMinutes) record = level2::minutesRecord(request, data, ofServer);
  if (function == level2::kTicks) record = level2::ticksRecord(request, data, ofServer);
  if (function == level2::kQueues) record = level2::queuesRecord(security, data, false);
  // The asker gets as many levels as byte 26 of its request says, while the cached snapshot below
  // has ten for the merges.
  if (function == level2::kSnapshot) record = level2::snapshotRecord(security, data, parametersOf(request).u8(), false);
  Deliveries deliveries{{entry.mapped().message, record}};
  // An answer to a client's own 4680 request refreshes the cache as well, and ends the wait of the
  // quotes.
  if (function == level2::kSnapshot) {
    CloudL2StockCache& cache = caches_[security];
    cache.snapshot = level2::snapshotRecord(security, data, level2::kLevels, false);
    cache.feedData = data;
    cache.snapshotAt = now_;
    endWaiting(cache, deliveries);
  }
  held.unlock();
  deliver(std::move(deliveries));
}

void CProtocolSZSDK2VYRSrc::takeFeedPush(const messages::JsonObject& push, const SecurityKey& security) {
  const auto maintenance = core().GetService(nullptr, "HQDataMaintainSvr");
  if (!maintenance) return;
  if (push.number("FuncID") == level2::kQueues)
    maintenance->Set("SetQueue", {level2::queuesRecord(security, push.get("Data"), true, push.get("HQInfo"))});
  if (push.number("FuncID") == level2::kSnapshot)
    maintenance->Set("SetPushHQ", {level2::snapshotRecord(security, push.get("Data"), level2::kLevels, true)});
}

void CProtocolSZSDK2VYRSrc::OnTimer(std::uint32_t) {
  Deliveries deliveries;
  std::unique_lock held(cacheLock_);
  ++now_;
  // The messages are collected while their entries are erased, and fail after the unlock. One
  // handed over at tick 100 is overdue at 106, the first tick with more than five between.
  std::erase_if(atFeed_, [&](const auto& entry) {
    const bool isOverdue = now_ - entry.second.since > kFeedPatience;
    if (isOverdue) deliveries.emplace_back(entry.second.message, "");
    return isOverdue;
  });
  for (auto& [security, cache] : caches_)
    if (cache.waitsSince && now_ - *cache.waitsSince > kFeedPatience) {
      cache.snapshot.clear();  // older than what the server said
      endWaiting(cache, deliveries);
    }
  held.unlock();
  deliver(std::move(deliveries));
}

// --- what is held ---

void CProtocolSZSDK2VYRSrc::merge(CloudL2StockCache& cache, Side& side) {
  // 4651 also needs the latest 4650 answer. Sides are sorted by request bytes, and 4650 is 0x122A
  // against 0x122B, low byte first, so endWaiting has been through the 4650 sides before baseQuote
  // is read here.
  if (side.function != level2::kBaseQuote)
    return level2::MergeSnapshotIntoQuoteFields(side.stored, cache.snapshot, cache.baseQuote);
  level2::MergeSnapshotIntoBaseQuote(side.stored, cache.snapshot, cache.feedData);
  if (!side.stored.empty()) cache.baseQuote = side.stored;
}

void CProtocolSZSDK2VYRSrc::release(Side& side, Deliveries& deliveries) {
  for (Message& message : std::exchange(side.held, {})) deliveries.emplace_back(std::move(message), side.stored);
}

// Requests that wait for a pending server request keep waiting for it.
void CProtocolSZSDK2VYRSrc::endWaiting(CloudL2StockCache& cache, Deliveries& deliveries) {
  cache.waitsSince.reset();
  for (auto& [request, side] : cache.sides) {
    if (side.refreshJob) continue;
    merge(cache, side);
    release(side, deliveries);
  }
}

void CProtocolSZSDK2VYRSrc::deliver(Deliveries deliveries) {
  for (auto& [message, body] : deliveries)
    if (body.empty())
      failJob(message, {kServiceError, kWithdrawn, gbkOf("云行情没有应答")});
    else
      answerJob(message, std::move(body));
}
