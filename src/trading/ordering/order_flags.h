// What tells the broker the kind of an order or a query: the flag in field 130 and the feature id in field 362.
#pragma once

#include "trading/ordering/ticket_kind.h"
#include "trading/ordering/ticket_security.h"

namespace OrderFlag {

inline constexpr int buy = 0, sell = 1;
inline constexpr int conversion = 5, putBack = 6;  // in queries
inline constexpr int collateralBuy = 15, collateralSell = 16;
inline constexpr int subscription = 58, inquiry = 62;
inline constexpr int feeRepayment = 66, cashRepayment = 75;
inline constexpr int marketBuy = 67, marketSell = 68;
inline constexpr int marginBuy = 69, shortSale = 70, buyToReturn = 71, sellToRepay = 76;
inline constexpr int returnSecurities = 73, collateralTransfer = 74;
inline constexpr int blockBuy = 91, blockSell = 92, lateBlockBuy = 94, lateBlockSell = 95;
inline constexpr int auctionBuy = 99, auctionSell = 100;
inline constexpr int afterHoursBuy = 102, afterHoursSell = 103;

}  // namespace OrderFlag

// `priceType` is the code of the chosen price type.
int GetBsFlag(const TicketKind& kind, const TicketSecurity& security, int priceType);
// The flag on a credit account; `GetBsFlag` for the kinds that have none of their own there.
int getMRMCFlag(const TicketKind& kind, const TicketSecurity& security, int priceType);
// Of an order with this flag; none for conversions, repayments and transfers.
enum class OrderSide { none, buy, sell };
OrderSide sideOfFlag(int flag);
// Whether the flag buys on a selling ticket, or the other way round.
bool contradictsSide(const TicketKind& kind, int flag);

// Without a prefix: "Stock.Buy".
QString GetFeatureID(const TicketKind& kind, const TicketSecurity& security);
// With the prefix "PC." or "MAC.", which goes by broker and board.
QString prefixedFeature(const TicketKind& kind, const TicketSecurity& security, const QString& feature);
// Field 362: the menu's id, else the prefixed `GetFeatureID`. In the `blanking` form one broker gets an empty text in
// place of the menu's id.
enum class FeatureForm { plain, blanking };
QString featureField(const TicketKind& kind, const TicketSecurity& security, FeatureForm form);
// The id under which the branch profile lists the function's suitability mode.
QString suitabilityFeature(const TicketKind& kind, const TicketSecurity& security);
