/*
 * Answers what a ticket's function allows, from a few numbers, the broker and the ticket
 * generation. A table ties the functions of single boards to their board and manner; boardFunction
 * searches it, and isOn and has build on that search. The predicates for boards, blocks and the
 * form then combine these answers with the broker. Nothing is cached, so a changed side or broker
 * takes effect at the next call.
 */
#include "trading/ordering/ticket_kind.h"

#include <array>

namespace {

// A function without a row here counts as one of Shanghai and Shenzhen, and the first row of a
// type wins. The lambda runs at compile time and keeps the unqualified enumerators out of the rest
// of the file.
constexpr auto kBoardFunctions = [] {
  using enum TradeType;
  using enum BoardFunction::Board;
  using enum BoardFunction::Manner;
  return std::to_array<BoardFunction>({
      {shanghaiConnectBuy, shanghaiConnect, plain, 0, "StockHGT.Buy"},
      {shanghaiConnectSell, shanghaiConnect, plain, 1, "StockHGT.Sell"},
      {shanghaiConnectOddLots, shanghaiConnect, oddLots, 1, "StockHGT.SellLG"},
      {shenzhenConnectBuy, shenzhenConnect, plain, 0, "StockSGT.Buy"},
      {shenzhenConnectSell, shenzhenConnect, plain, 1, "StockSGT.Sell"},
      {shenzhenConnectOddLots, shenzhenConnect, oddLots, 1, "StockSGT.SellLG"},
      {neeqBuy, neeq, plain, 0, "NewGZBuy"},
      {neeqSell, neeq, plain, 1, "NewGZSell"},
      {neeqLateBlockBuy, neeq, lateBlock, 94, "bj_phdzjymr"},
      {neeqLateBlockSell, neeq, lateBlock, 95, "bj_phdzjymc"},
      {neeqBlockBuy, neeq, negotiatedBlock, 91, "bj_hbqrmr"},
      {neeqBlockSell, neeq, negotiatedBlock, 92, "bj_hbqrmc"},
      {neeqAuctionBuy, neeq, callAuction, 99, "bj_jhjjmr"},
      {neeqAuctionSell, neeq, callAuction, 100, "bj_jhjjmc"},
      {beijingBuy, beijing, plain, 0, "NewGZBuy_bjs"},
      {beijingSell, beijing, plain, 1, "NewGZSell_bjs"},
      {beijingLateBlockBuy, beijing, lateBlock, 94, "bj_phdzjymr_bjs"},
      {beijingLateBlockSell, beijing, lateBlock, 95, "bj_phdzjymc_bjs"},
      {beijingBlockBuy, beijing, negotiatedBlock, 91, "bj_hbqrmr_bjs"},
      {beijingBlockSell, beijing, negotiatedBlock, 92, "bj_hbqrmc_bjs"},
      {beijingAuctionBuy, beijing, callAuction, 99, "bj_jhjjmr_bjs"},
      {beijingAuctionSell, beijing, callAuction, 100, "bj_jhjjmc_bjs"},
      {beijingDeclaredBuy, beijing, declaration, 0, "bj_yxmr_bjs"},
      {beijingDeclaredSell, beijing, declaration, 1, "bj_yxmc_bjs"},
  });
}();

}  // namespace

TicketKind TicketKind::of(int tag, int tradeType, int host, int subscription) {
  // Subscription 5 is kept, while 6 or -1 becomes 0, so the cast below yields only listed kinds.
  const bool isKnown = subscription >= 0 && subscription <= int(SubscriptionKind::neeqInquiry);
  // Generation, broker, flash and menu id keep their defaults, so an older ticket must set its
  // generation afterwards. Tag and trade type are cast unchecked; unlisted numbers survive, and
  // IsBuyGn relies on that for 68 and 70.
  return {.tag = TradeType(tag),
          .tradeType = TradeType(tradeType),
          .host = host == int(HostType::credit) ? HostType::credit : HostType::ordinary,
          .subscription = SubscriptionKind(isKnown ? subscription : 0)};
}

bool TicketKind::IsBuyGn() const {
  using enum TradeType;
  // Batch tags depend on the generation: 66 buys only in the older ticket, 68 and 70 only in the
  // newer one. The side comes from the tag, not from the trade type.
  const bool ofThisGeneration = isOlder() ? tagIs(batchBuy) : tagIs(TradeType(68), TradeType(70));
  return ofThisGeneration ||
         tagIs(buy, marginBuy, buyToReturn, TradeType::subscription, afterHoursBuy, shanghaiConnectBuy,
               shenzhenConnectBuy, neeqBuy, neeqLateBlockBuy, beijingBuy, beijingLateBlockBuy, beijingBlockBuy,
               neeqBlockBuy, neeqAuctionBuy, beijingAuctionBuy, beijingDeclaredBuy, bondBuy);
}

const BoardFunction* TicketKind::boardFunction() const {
  const auto found = std::ranges::find(kBoardFunctions, tradeType, &BoardFunction::type);
  // Points into the constant table, so the result stays valid and nobody has to free it.
  return found == kBoardFunctions.end() ? nullptr : &*found;
}

bool TicketKind::isOn(BoardFunction::Board board) const {
  const BoardFunction* function = boardFunction();
  return function && function->board == board;
}

bool TicketKind::has(BoardFunction::Manner manner) const {
  const BoardFunction* function = boardFunction();
  return function && function->manner == manner;
}

bool TicketKind::IsXsbGn() const {
  // Relies on the order of SubscriptionKind: from 4 on it is the NEEQ, while 2 and 3 are Beijing
  // in IsBjsGn. A new kind must keep to that split.
  return !isOlder() && (isOn(BoardFunction::neeq) || (isBoardSubscription() && subscription >= SubscriptionKind::neeq));
}

bool TicketKind::IsBjsGn() const {
  return !isOlder() &&
         (isOn(BoardFunction::beijing) || (isBoardSubscription() && subscription < SubscriptionKind::neeq));
}

bool TicketKind::isInquiry() const {
  // The trade type is tested too, because the subscription number alone says nothing about other
  // functions.
  return is(TradeType::subscription) &&
         (subscription == SubscriptionKind::beijingInquiry || subscription == SubscriptionKind::neeqInquiry);
}

bool TicketKind::IsSpecialView() const {
  return isRepayment() || isExtension() ||
         is(TradeType::collateralTransfer, TradeType::returnSecurities, TradeType::subscription);
}

bool TicketKind::IsNoSjFace() const {
  // Repaying fees is the one special view left out. After-hours trading is recognised by the tag,
  // the others by the trade type.
  return (IsSpecialView() && !is(TradeType::feeRepayment)) || isAfterHours() || isConversionOrPutBack() ||
         is(TradeType::shortSale);
}

bool TicketKind::IsHasJylxflag() const {
  // VUMO has the rows for late block trades on both boards, VUKA for late and negotiated ones but
  // only on the NEEQ.
  return (atBroker(edition::VUMO) && isLateBlockTrade()) || (atBroker(edition::VUKA) && isBlockTrade() && IsXsbGn());
}

bool TicketKind::IsDzJySxJgflag(BlockLimitSource source) const {
  // Read by broker: VETU takes the limits only from the market information, VUMO only from the
  // maximum, VUKA from both kinds of information, and all others only from the security
  // information.
  switch (source) {
    case BlockLimitSource::securityInformation: return !atBroker(edition::VETU, edition::VUMO);
    case BlockLimitSource::marketInformation: return atBroker(edition::VETU, edition::VUKA);
    case BlockLimitSource::maximumQuantity: return atBroker(edition::VUMO);
  }
  // Reached only by a value outside the enumeration, as each listed source returns above.
  return true;
}

bool TicketKind::needsCommitment() const {
  return !isOlder() && atBroker(edition::VETU) && is(TradeType::marginBuy, TradeType::shortSale);
}
