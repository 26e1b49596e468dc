/*
 * Gathers what the panels need to know of a security, and decides the tone of its prices and its
 * market group for drawing.
 */
#include "ui/quotes/panels/shown_security.h"

#include "ui/shell/core/core_object.h"
#include "ui/shell/page/security_info.h"

ShownSecurity shownSecurityOf(const SecurityInfo& security) {
  return {.market = security.setcode,
          .code = security.code,
          .name = security.name,
          .kind = VyrCore::sharedInstance().kindOf(security.setcode, security.code)};
}

// Without a close the tone is level. Uncast, a price of 10.1 would fall against a close of 10.1f,
// which is slightly larger.
Direction toneAgainst(double price, float close) {
  // In single precision, as the close came from the server.
  return close > 0 ? directionOf(static_cast<float>(price) - close) : Direction::level;
}

securities::MarketGroup drawnMarketGroup(int market) {
  constexpr int futuresClass = 3, shenzhenOptions = 9;
  if (securities::marketClass(market) == futuresClass) return securities::MarketGroup::futures;
  return market == shenzhenOptions ? securities::MarketGroup::mainland : securities::marketGroup(market);
}
