/*
 * Works on the set of maintained securities and sends what a change in it calls for. Set and Get
 * turn named calls into work on these entries and on the wishes of the views. A change to one
 * security goes through withSecurity, which collects the effects under dataLock_ and hands them to
 * carryOut after releasing it, as requests, a subscription and local notices. The timer drives
 * each maintained security and sends the reconciled subscriptions of the views once they have
 * stopped changing.
 */
#include "sessions/quotes/quote_maintenance.h"

#include "foundation/config/json/json_value.h"
#include "foundation/system/clock.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "marketdata/requested_security.h"
#include "securities/market_numbers.h"
#include "securities/trading_hours_files.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;
using marketdata::SecurityKey;
using vyr::numberAt;
using vyr::textAt;

namespace {

// Values outside the range are clamped: -1 gives idle and 7 gives stream. 0 to 2 are cast
// directly, so renumbering Mode would change the meaning of existing settings.
CMaintainData::Mode configuredMode(IAppCore& core) {
  const int mode = core.GetSystemCfg()->GetInt("HQ", "HQMaintainMode");
  return mode < 0 ? CMaintainData::Mode::idle : mode > 2 ? CMaintainData::Mode::stream : CMaintainData::Mode(mode);
}

// The text has the code first, the key has the market first: "600000,1" becomes {1, "600000"}.
SecurityKey securityOfKey(std::string_view key) {
  return {int(clibAtol(clibGetField(key, 2, ','))), std::string(clibGetField(key, 1, ',').view())};
}

JsonHandle noticeAbout(const SecurityKey& security, const char* kind) {
  const JsonHandle content = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  clibJsonSetChild(content, "OperType", clibJsonNewString(TClibStr(std::string_view(kind))));
  clibJsonSetChild(content, "Code", clibJsonNewString(TClibStr(std::string_view(security.code))));
  clibJsonSetChild(content, "SetCode", clibJsonNewInt(security.market));
  return content;
}

}  // namespace

// The constructor's default clock. takeAnswer calls it with the session that brought the answer,
// so the time belongs to that server.
securities::ExchangeTime CHQDataMaintainSvr::timeOfServer(ISession& session) {
  return securities::exchangeTime(clibAtol(session.Get("ServerNow").value_or("")));
}

// The switches, the mode and the trading hours are const and read once, so a changed setting needs
// a new service. Only the value 1 turns a switch on.
CHQDataMaintainSvr::CHQDataMaintainSvr(const std::shared_ptr<IMBClient>& client, IAppCore& core, Clock clock)
    : CDataServiceBase(client, core, "HQDataMaintainSvr", 1),
      clock_(std::move(clock)),
      isEnabled_(core.GetSystemCfg()->GetInt("Public", "UseHQDataMaintain") == 1),
      usesCloud_(core.GetSystemCfg()->GetInt("Public", "UserSZYL2") == 1),
      mode_(configuredMode(core)),
      hours_(securities::loadTradingHours(clibGetToday())) {}

void CHQDataMaintainSvr::OnRegistered() {
  if (isEnabled_) {
    HearAllSessions();
    core().SetTimer(0, sharedAs<IMBTimer>());  // every tick
  }
  if (usesCloud_) core().GetService(nullptr, "ProtocolSZSDK2VYRSrc");
}

// --- by name ---

std::int32_t CHQDataMaintainSvr::Set(std::string_view key, const vyr::Values& arguments) {
  // Built for each key, though only the calls about a single security use it. For the others the
  // first argument is a view's name or a pushed record.
  const SecurityKey security{int(numberAt(arguments, 1)), textAt(arguments, 0)};
  if (key == "SubscribeStock" || key == "SubscribeStockEx")
    SubscribeStock(security, int(numberAt(arguments, 2)), textAt(arguments, 3));
  else if (key == "UnSubscribeStock")
    UnSubscribeStock(security);
  else if (key == "MoreSubscribeStock")
    MoreSubscribeStock(textAt(arguments, 0), textAt(arguments, 1));
  else if (key == "SetPushHQ" || key == "SetQueue")
    takePushed(key == "SetQueue", textAt(arguments, 0));
  else
    return CDataServiceBase::Set(key, arguments);
  // 0 only says that the key was known: with the maintenance switched off, "SubscribeStock" does
  // nothing and still gives 0.
  return 0;
}

vyr::Values CHQDataMaintainSvr::Get(std::string_view key, const vyr::Values& arguments) {
  const std::string text = textAt(arguments, 0);
  // Held for the whole call, so no branch may use withSecurity or another method that takes this
  // lock; std::mutex isn't recursive.
  const std::lock_guard held(dataLock_);
  if (key == "IfSubscribeStock") return {!maintained_.contains(securityOfKey(text))};
  // The current security counts as on the page even if currentPage_ lacks it. Without a current
  // security the answer is 1, whatever the page holds.
  if (key == "IfCurPageStock")
    return {!current_ || (current_ != securityOfKey(text) && !currentPage_.contains(securityOfKey(text)))};
  if (key == "SubsrcibeNum") return {std::int64_t(maintained_.size())};
  if (key == "GetCurSetCode") return {current_ ? current_->market : -1};
  if (key != "GetZST" && key != "GetTick" && key != "GetFXT" && key != "GetCombHQ" && key != "GetHQInfo") return {};
  const auto kept = maintained_.find(marketdata::requestedSecurity(text).value_or(SecurityKey()));
  // The second argument is the same as wishes.onDemand in OnBeforeSubmit; a named request counts
  // as on demand.
  const auto answer = kept == maintained_.end() ? std::nullopt : kept->second.localAnswer(text, true);
  return answer ? vyr::Values{*answer} : vyr::Values{};
}

// --- single securities ---

void CHQDataMaintainSvr::SubscribeStock(const SecurityKey& security, int serverType, const std::string& page) {
  if (!isEnabled_) return;
  std::unique_lock held(dataLock_);
  current_ = security;
  const auto known = maintained_.find(security);
  // A new server type drops the entry with all it holds. A security kept under type 0 and
  // subscribed with type 1 is erased, created again and told to the page services as new. With the
  // same type try_emplace leaves the entry alone, and only its subscription is renewed.
  if (known != maintained_.end() && known->second.serverType() != serverType) maintained_.erase(known);
  const bool isNew =
      maintained_.try_emplace(security, security, serverType, mode_, hours_.hoursOf(security.market, security.code))
          .second;
  held.unlock();
  if (isNew)
    tellPageServices("OneStockStart", {security.code, security.market, serverType, page});
  else
    withSecurity(security, &CMaintainData::renewSubscription);
}

void CHQDataMaintainSvr::UnSubscribeStock(const SecurityKey& security) {
  if (!isEnabled_) return;
  std::unique_lock held(dataLock_);
  // The extracted node outlives the lock, so its server type can still be read below. The entry
  // has to be gone before the server is told, so that a late answer to the subscription finds
  // nothing to update.
  const auto ended = maintained_.extract(security);
  if (current_ == security) current_.reset();
  currentPage_.clear();
  held.unlock();
  // The page services hear of the end even if the security wasn't maintained; the server hears of
  // it only if it was.
  tellPageServices("OneStockEnd", {security.code, security.market});
  if (ended) subscribeAtServer(security, ended.mapped().serverType(), false);
}

void CHQDataMaintainSvr::tellPageServices(std::string_view command, const vyr::Values& arguments) {
  for (const char* name : {"MoreLinkSvc", "PageReqPartitionSvc", "DataCache"})
    if (const auto service = core().GetService(nullptr, name)) service->Set(command, arguments);
}

// Both the number and the first digit must fit: "600000" passes, "990001" is above the upper
// limit, and "510050" starts with the wrong digit.
bool CHQDataMaintainSvr::IsCloudLevel2Stock(int target, const SecurityKey& security) const {
  const std::int64_t number = clibAtol(security.code);
  return usesCloud_ && target == kLevel2Target && security.market == securities::kShanghai && number >= 1000 &&
         number <= 989999 && (security.code.starts_with('6') || security.code.starts_with('9'));
}

// The effects wait until the lock is released because carryOut can reach subscribeAtServer, which
// takes the same lock. For that reason `change` must not call back into this service. False means
// that `change` never ran.
bool CHQDataMaintainSvr::withSecurity(const SecurityKey& security,
                                      const std::function<void(CMaintainData&, CMaintainData::Effects&)>& change) {
  CMaintainData::Effects effects;
  std::unique_lock held(dataLock_);
  const auto kept = maintained_.find(security);
  if (kept == maintained_.end()) return false;
  change(kept->second, effects);
  // Copied, because another thread may erase the entry as soon as the lock is released.
  const int serverType = kept->second.serverType();
  held.unlock();
  carryOut(security, serverType, effects);
  return true;
}

void CHQDataMaintainSvr::carryOut(const SecurityKey& security, int serverType, const CMaintainData::Effects& effects) {
  const auto own = session();
  if (!own) return;
  for (const std::string& request : effects.requests) {
    const JobPtr job = makeQuoteJob(*own, request, targetOfServer(serverType, security.market));
    if (!job) continue;
    // Must be set before the job is submitted: OnBeforeSubmit reads this text through wishesOf.
    job->Set("JobDataString", {std::string(kSelfSent)});
    SubmitJob(*own, job);
  }
  if (effects.subscribes) subscribeAtServer(security, serverType, *effects.subscribes);
  for (const CMaintainData::Notice& notice : effects.notices)
    PostLocalNotify(
        own,
        {.content = noticeAbout(security, notice.kind), .error = {0, 0, gbkOf(notice.text)}, .name = "HQDataNotify"});
}

// The server keeps one subscription for each security, so when this one ends, that of the views replaces it.
void CHQDataMaintainSvr::subscribeAtServer(const SecurityKey& security, int serverType, bool subscribes) {
  const auto own = session();
  if (!own || !own->IsConnected()) return;
  if (IsCloudLevel2Stock(targetOfServer(serverType, security.market), security)) {
    PostLocalNotify(own, {.content = noticeAbout(security, "SZYL2Subscribe"),
                          .error = {0, 0, gbkOf("上证云行情订阅")},
                          .name = "SZYL2Subscribe"});
    // No job goes out on this path, so acceptance is reported at once instead of from an answer.
    // The nested withSecurity works only because no caller holds the lock here.
    if (subscribes)
      withSecurity(security, [](CMaintainData& data, auto& effects) { data.OnSubscribeAnswer(true, effects); });
    return;
  }
  SubscriptionRow row{security, serverType, subscribes, SubscriptionRow::withQueues};
  // If a view still has 600000 active when its own subscription ends, the row sent subscribes with
  // push type 1 instead of ending it. The lock is released with this statement, before anything is
  // submitted.
  if (const std::lock_guard held(dataLock_); !subscribes && views_.isSubscribed(security))
    row = {security, serverType, true, SubscriptionRow::ofView};
  for (std::string& record : subscriptionRecords({row})) {
    const JobPtr job = makeNamedJob(*own, "FastHQ.Subscribe", std::move(record));
    if (!job) continue;
    // Added before submitting, so that even a quick answer finds its entry. The empty request
    // tells takeAnswer that this was a subscription; the answer to an ending one isn't watched.
    if (subscribes) watched_.add(*job, {security, {}});
    SubmitJob(*own, job);
  }
}

// --- views ---

void CHQDataMaintainSvr::MoreSubscribeStock(const std::string& view, std::string_view json) {
  ViewSubscriptions::Items items = ViewSubscriptions::itemsOf(json);
  const bool onlyMarks = view.starts_with("GGVIEW");
  const std::lock_guard held(dataLock_);
  // Has to come before the move of `items` below. Marks are only added here; UnSubscribeStock
  // empties the whole set.
  if (onlyMarks || view.starts_with("MaintainData"))
    for (const auto& [security, item] : items) currentPage_.insert(security);
  if (onlyMarks) return;
  views_.want(view, std::move(items));
  sinceViewsChanged_ = 0;
}

void CHQDataMaintainSvr::SendPageSubscribe(const std::vector<SubscriptionRow>& rows) {
  const auto own = session();
  if (!own) return;
  for (std::string& record : subscriptionRecords(rows))
    if (const JobPtr job = makeNamedJob(*own, "FastHQ.Subscribe", std::move(record))) SubmitJob(*own, job);
}

void CHQDataMaintainSvr::SetCurClient(const std::shared_ptr<IMBClient>& next) {
  std::unique_lock held(dataLock_);
  // Both lists are taken before anything is sent and hold the same securities, once as ending and
  // once as beginning.
  const auto ending = views_.allRows(false), beginning = views_.allRows(true);
  const auto current = current_;
  held.unlock();
  // The copy is passed because UnSubscribeStock takes a reference and resets current_. This call
  // and the next one send through session(), so both must precede the change of client.
  if (current) UnSubscribeStock(*current);
  SendPageSubscribe(ending);
  CDataServiceBase::SetCurClient(next);
  invalidateAll();
  SendPageSubscribe(beginning);
}

// --- time ---

// A list that is being scrolled changes its securities all the time, so the server is told only once it stops.
void CHQDataMaintainSvr::OnTimer(std::uint32_t) {
  const bool hasSession = session() != nullptr;
  std::vector<SubscriptionRow> rows;
  std::vector<SecurityKey> securities;
  {
    const std::lock_guard held(dataLock_);
    // Only the keys are copied, since withSecurity takes the lock for each one anew. A security
    // that is removed in between is simply not found.
    for (const auto& [security, data] : maintained_) securities.push_back(security);
    // A change sets the count to 0; the first tick makes it 1 and the second makes it 2, which
    // passes the test. Without a session the count stands still, so the change waits for one.
    if (sinceViewsChanged_ && hasSession && ++*sinceViewsChanged_ > 1) {
      sinceViewsChanged_.reset();
      const bool hasOwnSubscription =
          current_ && isMaintainedMarket(current_->market) && mode_ == CMaintainData::Mode::pushes;
      // Reconciling leaves out the current security only if the maintenance itself subscribes to
      // it, which takes push mode and a maintained market.
      rows = views_.reconcile(hasOwnSubscription ? current_ : std::nullopt);
    }
  }
  SendPageSubscribe(rows);
  for (const SecurityKey& security : securities) withSecurity(security, &CMaintainData::OnTimer);
}
