#include "market/services/handlers.h"
#include "market/test_controls.h"

namespace market {

// One row per security: OperType 1 begins, 0 ends; PushType 3 wants the best queues too.
CallRecord::Answer subscribe(CallContext& context, CallRecord& request) {
  constexpr std::size_t mostSubscriptions = 2000;
  auto& subscriptions = context.session.subscriptions;
  while (request.nextRow()) {
    const marketdata::SecurityKey key{wholeNumber(request.value("SC")).value_or(-1), request.value("CODE")};
    const Security* security = context.world.find(key.market, key.code);
    if (!security) continue;
    if (request.value("OperType") == "0")
      subscriptions.erase(security);
    else if (subscriptions.size() < mostSubscriptions)
      subscriptions[security] = {.key = key, .queues = request.value("PushType") == "3"};
  }
  return {};
}

}  // namespace market
