#include "bridge/dispatch_rules.h"

#include <algorithm>
#include <iterator>

namespace {

using enum SessionKind;

constexpr DispatchRules kRules[] = {
    // kind            guest  kicked reset  feeds  pushes                     notices
    {quotes, true, true, false, true, PushSource::quotes, LocalNotices::all},
    {information, true, true, false, false, PushSource::none, LocalNotices::updates},
    {tql, false, false, true, false, PushSource::tql, LocalNotices::none},
    {tradingCentre, false, false, true, false, PushSource::none, LocalNotices::none},
    {unifiedTrading, false, false, false, false, PushSource::none, LocalNotices::updates},
    {futures, true, false, false, false, PushSource::futures, LocalNotices::updates},
    {service, false, false, true, false, PushSource::service, LocalNotices::updates},
    {secondService, false, false, true, false, PushSource::secondService, LocalNotices::updates},
    {account, false, false, false, false, PushSource::none, LocalNotices::updates},
    {checkedUser, false, true, false, true, PushSource::quotes, LocalNotices::all},
};

}  // namespace

const DispatchRules& dispatchRules(SessionKind kind) {
  return *std::find_if(std::begin(kRules), std::end(kRules),
                       [kind](const DispatchRules& rules) { return rules.kind == kind; });
}
