#include "sessions/services/quote_rights.h"

#include <set>

#include "foundation/config/json/json_parser.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "marketdata/base_quote.h"
#include "marketdata/requested_security.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;

namespace {

constexpr std::int32_t kNoRight = 200001, kTextToShow = 101;
constexpr int kContainsRefuses = 0, kContainsAllows = 1;
constexpr int kFunctionsWithRights[] = {4650, 4651, 4653, 4654, 4655, 4670, 4671};

std::string ruleText(const JsonHandle& object, std::string_view key, std::size_t longest) {
  return std::string(foundation::leftGbk(clibJsonGetString(clibJsonGetChild(object, key)), longest));
}

std::vector<int> numbersIn(const std::string& list) {
  std::vector<int> numbers;
  for (const std::string_view entry : foundation::splitGbk(list, ','))
    if (!clibTrimBlanks(entry).empty()) numbers.push_back(int(clibAtol(entry)));
  return numbers;
}

}  // namespace

CHQRightCtrl::CHQRightCtrl(const std::shared_ptr<IMBClient>& client, IAppCore& core)
    : CDataServiceBase(client, core, "HQRightCtrl", 1) {
  const JsonHandle settings = clibJsonGetChild(clibJsonParseText(core.GetSystemCfg()->GetText()), "HQRightCtrl");
  isConfigured_ = clibJsonGetType(settings) != JT_NULL;
  for (const std::size_t target : {0, 1}) {
    const JsonHandle given = clibJsonGetChild(clibJsonGetChild(settings, "TargetRight"), std::to_string(target));
    if (clibJsonGetType(given) == JT_NULL) continue;
    const JsonHandle relation = clibJsonGetChild(given, "Relation");
    targets_[target] = {.right = ruleText(given, "Right", 7),
                        .relation = clibJsonGetType(relation) == JT_NULL ? kContainsAllows : clibJsonGetInt(relation),
                        .enabled = true};
  }
  readRules(clibJsonGetChild(settings, "RightToSetCode"));
}

// Of rules with the same right and target the first counts; of those for the same market or list, the last.
void CHQRightCtrl::readRules(const JsonHandle& rules) {
  std::set<std::pair<std::string, int>> known;
  for (const JsonHandle& given : clibJsonChildren(rules)) {
    const Rule rule{.right = ruleText(given, "Right", 2),
                    .range = ruleText(given, "Range", 3),
                    .tip = ruleText(given, "TipInfo", 63),
                    .exemptCodes = ruleText(given, "UnCodes", 1023)};
    const int target = clibJsonGetInt(clibJsonGetChild(given, "Target"));
    if (!known.emplace(rule.right, target).second) continue;
    for (const int market : numbersIn(ruleText(given, "SetCodes", 23)))
      if (market >= 0 && market <= 99) byMarket_[{target, market}] = rule;
    for (const int domain : numbersIn(ruleText(given, "DoMains", 255))) byDomain_[{target, domain}] = rule;
  }
}

void CHQRightCtrl::OnRegistered() {
  if (!isConfigured_) return;
  region_ = core().GetService(nullptr, "CacheUserInfo");
  HearAllSessions();
}

std::int32_t CHQRightCtrl::Set(std::string_view key, const vyr::Values& arguments) {
  if (key != "SetHQRight") return CDataServiceBase::Set(key, arguments);
  const std::lock_guard held(targetsLock_);
  for (const std::size_t target : {3, 4})
    targets_[target] = {std::to_string(vyr::numberAt(arguments, 0)), kContainsRefuses, true, targets_[target].warned};
  return 0;
}

std::optional<CHQRightCtrl::Subject> CHQRightCtrl::subjectOf(const vyr::ulmex::IJob& job, int target,
                                                             bool enabled) const {
  const int function = functionOf(job);
  if (function == marketdata::QuoteListRequest::function) {
    const auto list = marketdata::read<marketdata::QuoteListRequest>(job.body());
    const auto rule = list ? byDomain_.find({target, list->domain}) : byDomain_.end();
    if (rule == byDomain_.end()) return std::nullopt;
    return Subject{&rule->second, {}, std::to_string(list->domain) + '_' + std::to_string(target)};
  }
  if (!enabled || std::ranges::count(kFunctionsWithRights, function) == 0) return std::nullopt;
  auto security = marketdata::requestedSecurity(job.body());
  if (!security && function == marketdata::BaseQuoteRequest::function) security.emplace();  // several count as market 0
  const auto rule = security ? byMarket_.find({target, security->market}) : byMarket_.end();
  if (rule == byMarket_.end()) return std::nullopt;
  const std::string code = gbkOf(security->code);
  return Subject{&rule->second, code, code + '_' + std::to_string(security->market)};
}

HookResult CHQRightCtrl::OnBeforeSubmit(ISession&, const SessionMessage& message) {
  const int target = targetOf(*message.job);
  if (functionOf(*message.job) == 0 || target < 0 || target >= kTargets) return HookResult::pass;
  std::unique_lock held(targetsLock_);
  const TargetRight own = targets_[std::size_t(target)];
  held.unlock();
  const auto subject = subjectOf(*message.job, target, own.enabled);
  if (!subject) return HookResult::pass;

  const Rule& rule = *subject->rule;
  const auto region = region_.lock();
  const std::string country = region ? vyr::textAt(region->Get("Country"), 0) : "";
  const bool isElsewhere = !rule.range.empty() && !country.empty() && !equalsIgnoringCase(rule.range, country);
  const bool contains = rule.right.find(own.right) != std::string::npos;
  const bool lacksRight = own.relation == (contains ? kContainsRefuses : kContainsAllows);
  const bool isExempt = !rule.exemptCodes.empty() && rule.exemptCodes.find(subject->code) != std::string::npos;
  if ((!lacksRight && !isElsewhere) || isExempt) return HookResult::pass;

  const std::string text = rule.tip + (isElsewhere ? gbkOf(":区域错误") : "") + '[' + subject->name + ']';
  held.lock();
  const bool wasWarned = std::exchange(targets_[std::size_t(target)].warned, true);
  held.unlock();
  if (!wasWarned) core().GetAppInfo().ShowMessage(kTextToShow, text);
  failJob(message, {kServiceError, kNoRight, text});
  return HookResult::taken;
}
