#include "sessions/quotes/page_requests.h"

#include <utility>

#include "foundation/config/json/json_parser.h"
#include "foundation/text/numbers.h"
#include "marketdata/base_quote.h"
#include "marketdata/list_answers.h"
#include "marketdata/page_answers.h"
#include "marketdata/requested_security.h"
#include "sessions/quotes/fitted_answers.h"
#include "sessions/service_jobs.h"

using namespace marketdata;
using namespace vyr::mobile;
using vyr::ulmex::IJob;

namespace {

enum PageType { kTrendPage, kDaysPage, kBarsPage };
constexpr std::chrono::seconds kPageServes{3};
constexpr int kMostPageRequests = 3, kResendSeconds = 3;
constexpr std::int32_t kWrongRequest = 20003;

PageRequest pageRequestOf(const SecurityKey& security, int serverType, const JsonHandle& page) {
  const auto number = [&](std::string_view key, int usual = 0) {
    const int given = clibJsonGetInt(clibJsonGetChild(page, key));
    return given > 0 ? given & 0xFFFF : usual;
  };
  PageRequest request{.security = security, .levels = serverType == 1 ? 10 : 5};
  if (number("PageType") == kBarsPage) {
    request.bars = true;
    request.period = BarPeriod(number("fxt_linetype"));
    request.multiple = number("fxt_mulnum");
    request.wantedBars = number("fxt_wantnum", 240);
    request.adjustment = number("fxt_TQFlag");
    request.floatVolumes = number("fxt_floatvolume") != 0;
    request.adjustVolumes = number("fxt_bVolTQ") != 0;
    request.floatCapital = number("fxt_has_ltgb") != 0;
    return request;
  }
  request.untilHalfPastThree = number("zst_gzhgtime") == 1;
  if (number("PageType") == kDaysPage) {
    request.days = true;
    request.wantedDays = number("zst5_recentnum");
    return request;
  }
  request.trades = request.minutes = true;
  request.auction = number("has_auction") == 1;
  request.closingAuction = number("auction_close") == 1;
  request.wantedTrades = number("tick_want", 30);
  return request;
}

bool pageCovers(const PageRequest& page, std::string_view request) {
  if (requestedSecurity(request) != page.security) return false;
  if (const auto book = read<OrderBookRequest>(request))
    return covers({.extended = true, .moneyFlow = true, .finance = true, .levels = page.levels}, *book);
  if (const auto base = read<BaseQuoteRequest>(request))
    return baseQuoteFollowsBook(page.security) && !base->fields.has(QuoteField::limitStatus) &&
           !base->fields.has(QuoteField::limitStatus2);
  if (const auto day = read<TrendDayRequest>(request))
    return page.minutes && day->date == 0 && day->untilHalfPastThree == page.untilHalfPastThree;
  if (const auto trades = read<TradesRequest>(request))
    return page.trades && trades->date == 0 && trades->start == 0 && trades->wanted <= page.wantedTrades;
  if (const auto days = read<TrendDaysRequest>(request))
    return page.days && days->days == page.wantedDays && days->untilHalfPastThree == page.untilHalfPastThree;
  if (const auto bars = read<BarsRequest>(request))
    return page.bars && bars->skip == 0 && bars->period == page.period && bars->wanted == page.wantedBars &&
           std::max(bars->multiple, 1) == std::max(page.multiple, 1) && bars->adjustment == page.adjustment &&
           bars->floatVolumes == page.floatVolumes && bars->adjustVolumes == page.adjustVolumes &&
           bars->floatCapital == page.floatCapital;
  if (const auto tip = read<TipRequest>(request)) return tip->type == 0;
  return page.auction && read<CallAuctionRequest>(request);
}

// The quote maintenance asks only when something has changed, so it needs a fresh answer.
bool isOwnRequestOfMaintenance(const IJob& job) { return vyr::textAt(job.Get("JobDataString"), 0) == kSelfSent; }

std::string cutOutOf(std::string_view page, std::string_view request) {
  const std::string answer = answerFromPage(page, request);
  if (const auto book = read<OrderBookRequest>(request)) return fittedBook(*book, answer);
  const auto asked = read<TradesRequest>(request);
  const auto trades = asked ? read<TradesAnswer>(answer) : std::nullopt;
  return trades ? fittedTrades(*asked, *trades) : answer;
}

}  // namespace

CPageReqPartitionSvc::CPageReqPartitionSvc(const std::shared_ptr<IMBClient>& client, IAppCore& core,
                                           std::function<Time()> clock)
    : CDataServiceBase(client, core, "PageReqPartitionSvc", 2),
      isEnabled_(core.GetSystemCfg()->GetInt("HQ", "UsePageAllHQ") == 1),
      clock_(std::move(clock)) {}

void CPageReqPartitionSvc::OnRegistered() {
  if (!isEnabled_) return;
  HearAllSessions();
  core().GetMemCacheCfg()->AddHook(sharedAs<ICfgHook>());
  core().SetTimer(kResendSeconds, sharedAs<IMBTimer>());
}

// --- pages come and go ---

std::int32_t CPageReqPartitionSvc::Set(std::string_view key, const vyr::Values& arguments) {
  if (!isEnabled_) return 1;
  if (key != "OneStockStart" && key != "OneStockEnd") return 0;
  end();
  if (key == "OneStockEnd") return 0;
  const SecurityKey security{int(vyr::numberAt(arguments, 1)), vyr::textAt(arguments, 0)};
  return start(security, int(vyr::numberAt(arguments, 2)), vyr::textAt(arguments, 3)) ? 0 : 1;
}

bool CPageReqPartitionSvc::start(const SecurityKey& security, int serverType, std::string_view json) {
  const JsonHandle page = clibJsonParseText(json.empty() ? R"({"PageType":0})" : json);
  const auto quotes = core().GetSessionManager().FindSession(kQuoteSessionName);
  if (!quotes || clibJsonGetType(page) == JT_NULL) return false;
  const int type = clibJsonGetInt(clibJsonGetChild(page, "PageType"));
  const int target = targetOfServer(serverType, security.market);
  {
    const std::lock_guard held(pageLock_);
    page_ = {.number = ++pages_,
             .request = pageRequestOf(security, serverType, page),
             .target = target,
             .holdsRequests = type >= kTrendPage && type <= kBarsPage && (target == 0 || target == kLevel2Target),
             .session = quotes,
             .start = clock_()};
  }
  return sendPage();
}

void CPageReqPartitionSvc::end() {
  std::unique_lock held(pageLock_);
  const std::optional<Page> ended = std::exchange(page_, {});
  held.unlock();
  for (const SessionMessage& request : ended ? ended->held : Messages())
    failJob(request, {kServiceError, kWithdrawn, gbkOf("请求撤销!(PageAll)")});
}

bool CPageReqPartitionSvc::sendPage() {
  std::unique_lock held(pageLock_);
  if (!page_) return false;
  ++page_->sent, ++page_->underWay;
  const auto quotes = page_->session.lock();
  const std::string request = write(page_->request).value_or("");
  const std::uint64_t number = page_->number;
  const int target = page_->target;
  held.unlock();
  const JobPtr job = quotes ? makeQuoteJob(*quotes, request, target) : nullptr;
  if (job && SubmitJob(*quotes, job, number) == SubmitResult::sent) return true;
  fail(number, {kServiceError, kWithdrawn, gbkOf("请求撤销!(PageAll)")});
  return false;
}

void CPageReqPartitionSvc::OnValueChanged(ILocalCfg&, std::string_view section, std::string_view key,
                                          std::string_view value) {
  if (section == kNetworkSection && key == kWeakNetwork) isNetworkWeak_ = clibAtol(value) != 0;
}

void CPageReqPartitionSvc::OnTimer(std::uint32_t) {
  std::unique_lock held(pageLock_);
  const bool asksAgain =
      isNetworkWeak_ && page_ && !page_->answer && page_->underWay > 0 && page_->sent < kMostPageRequests;
  held.unlock();
  if (asksAgain) sendPage();
}

// --- requests ---

HookResult CPageReqPartitionSvc::OnBeforeSubmit(ISession& through, const SessionMessage& message) {
  IJob& job = *message.job;
  if (job.kind() != vyr::ulmex::JobKind::redirect) return HookResult::pass;
  std::unique_lock held(pageLock_);
  if (!page_ || !page_->holdsRequests) return HookResult::pass;
  const auto answer = page_->answer;
  const bool serves =
      answer ? clock_() - page_->start < kPageServes && !page_->served.contains(job.body()) : page_->underWay > 0;
  if (!serves || isOwnRequestOfMaintenance(job) || targetOf(job) != page_->target ||
      !pageCovers(page_->request, job.body()) || page_->session.owner_before(message.session) ||
      message.session.owner_before(page_->session))
    return HookResult::pass;
  page_->served.emplace(job.body());
  if (!answer) {
    page_->held.push_back(message);
    return HookResult::taken;
  }
  held.unlock();
  if (!through.IsConnected()) return HookResult::pass;
  markAsFromCache(job);  // newer quotes may have come since
  serve({message}, *answer);
  return HookResult::taken;
}

// --- the page's answer ---

void CPageReqPartitionSvc::OnJobSuccess(const IJob& job, std::uint64_t number) {
  const auto whole = read<PageAnswer>(job.body());
  std::unique_lock held(pageLock_);
  if (!page_ || page_->number != number || page_->answer) return;
  if (!whole || whole->cut || whole->book.security != page_->request.security) {
    held.unlock();
    return fail(number, {-1, -1, gbkOf("行情主站应答异常")});
  }
  page_->answer = std::make_shared<std::string>(job.body());
  const Messages waiting = std::exchange(page_->held, {});
  held.unlock();
  serve(waiting, job.body());
}

bool CPageReqPartitionSvc::OnJobError(const IJob& job, std::uint64_t number) {
  fail(number, job.error());
  return true;
}

// While another request for the page is under way, that one decides.
void CPageReqPartitionSvc::fail(std::uint64_t number, const vyr::ulmex::JobError& error) {
  std::unique_lock held(pageLock_);
  if (!page_ || page_->number != number || page_->answer || --page_->underWay > 0) return;
  const Messages waiting = std::exchange(page_->held, {});
  held.unlock();
  for (const SessionMessage& request : waiting) failJob(request, error);
  postRefresh(waiting);
}

void CPageReqPartitionSvc::serve(const Messages& requests, std::string_view page) {
  for (const SessionMessage& request : requests) {
    if (std::string answer = cutOutOf(page, request.job->body()); !answer.empty())
      answerJob(request, std::move(answer));
    else
      failJob(request, {kServiceError, kWrongRequest, gbkOf("错误请求!")});
  }
  postRefresh(requests);
}

// One notice for each view that has asked.
void CPageReqPartitionSvc::postRefresh(const Messages& requests) {
  std::set<std::string> told;
  for (const SessionMessage& request : requests) {
    const JsonHandle text = clibJsonParseText(vyr::textAt(request.job->Get("JobDataString"), 0));
    const JsonHandle content = clibJsonNewChild(nullptr, {}, JT_OBJECT);
    clibJsonSetChild(content, "OperType", clibJsonNewString(TClibStr(std::string_view("ViewRefresh"))));
    for (const char* key : {"PageID", "ViewID", "BatchID"})
      if (const JsonHandle given = clibJsonGetChild(text, key); clibJsonGetType(given) != JT_NULL)
        clibJsonSetChild(content, key, given);
    if (told.emplace(clibJsonToText(content).view()).second)
      PostLocalNotify(request.session,
                      {.content = content, .error = {0, 0, gbkOf("模块数据更新")}, .name = "CacheNotify"});
  }
}
