/*
 * Builds the message that carries a clicked price to the page, with its numbers written as text.
 */
#include "ui/quotes/panels/panel_messages.h"

namespace {

// The exchange of a share or of an option on one.
int exchangeIdOf(int market) {
  constexpr int shanghaiOptions = 8, shenzhenOptions = 9;
  // Options take the exchange of their shares, so market 9 gives the same id as Shenzhen itself;
  // any market outside these four gives -1.
  if (market == securities::kShenzhen || market == shenzhenOptions) return securities::kShenzhen;
  return market == securities::kShanghai || market == shanghaiOptions ? securities::kShanghai : -1;
}

}  // namespace

PageMessage chosenPriceMessage(const ShownSecurity& security, const QString& price, int row, bool isLandscape) {
  constexpr int ordinary = 0, option = 2;
  // The price goes out as the very text of the clicked row, without being parsed or rounded again.
  return {{"MSGTYPE", MessageType::chosenPrice},
          {"ZQCODE", security.code},
          {"ZQNAME", security.name},
          {"ZQSETCODE", QString::number(security.market)},
          {"TARGET", QString::number(securities::quoteTarget(security.market))},
          {"SECUTYPE", QString::number(security.kind == securities::Kind::QQGG ? option : ordinary)},
          {"EXCHANGEID", QString::number(exchangeIdOf(security.market))},
          {"WTJG", price},
          {"HERIFLAG", QString::number(isLandscape)},
          {"PKINDEX", QString::number(row)}};
}
