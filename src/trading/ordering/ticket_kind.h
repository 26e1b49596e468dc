// Which function of the trading menu a ticket serves. It is fixed when the ticket is made, but for the side of the
// account. Every rule of ordering is a function of this value and of the security (ticket_security.h); what differs
// between the two tickets and between brokers is told by `generation` and `broker`.
#pragma once

#include <QString>

#include "settings/broker_codes.h"
#include "settings/configuration_records.h"

// The second number of a run tag. The first one, the tag, takes the same numbers. One that isn't listed is an ordinary
// order of its side.
enum class TradeType : int {
  buy = 0,
  sell = 1,
  marginBuy = 2,
  shortSale = 3,
  collateralTransfer = 8,
  sellToRepay = 20,
  buyToReturn = 21,
  cashRepayment = 22,
  returnSecurities = 23,
  subscription = 24,
  starBuy = 25,
  starSell = 26,
  afterHoursBuy = 27,
  afterHoursSell = 28,
  extension = 29,
  extension2 = 30,
  shanghaiConnectBuy = 31,
  shanghaiConnectSell = 32,
  shanghaiConnectOddLots = 33,
  shenzhenConnectBuy = 34,
  shenzhenConnectSell = 35,
  shenzhenConnectOddLots = 36,
  neeqBuy = 37,
  neeqSell = 38,
  neeqLateBlockBuy = 39,
  conversion = 40,
  putBack = 41,
  feeRepayment = 43,
  neeqLateBlockSell = 44,
  beijingBuy = 45,
  beijingSell = 46,
  beijingLateBlockBuy = 47,
  beijingLateBlockSell = 48,
  beijingBlockBuy = 49,
  beijingBlockSell = 50,
  neeqBlockBuy = 51,
  neeqBlockSell = 52,
  neeqAuctionBuy = 53,
  neeqAuctionSell = 54,
  beijingAuctionBuy = 55,
  beijingAuctionSell = 56,
  beijingDeclaredBuy = 57,
  beijingDeclaredSell = 58,
  bondBuy = 60,
  bondSell = 61,
  batchBuy = 66,
  batchSell = 67,
};

// The sixth number of a run tag: what a subscription ticket is for.
enum class SubscriptionKind { shares = 0, bonds = 1, beijing = 2, beijingInquiry = 3, neeq = 4, neeqInquiry = 5 };

enum class TicketGeneration { older, newer };

// The answers that can fill the tip with the price limits of a block trade.
enum class BlockLimitSource { securityInformation, marketInformation, maximumQuantity };

// A function that belongs to one board.
struct BoardFunction {
  enum Board { neeq, beijing, shanghaiConnect, shenzhenConnect };
  enum Manner { plain, oddLots, negotiatedBlock, lateBlock, callAuction, declaration };

  TradeType type;
  Board board;
  Manner manner;
  int flag;             // field 130
  const char* feature;  // behind "Stock." or "Credit."; the whole id for Hong Kong connect
};

struct TicketKind {
  TradeType tag = TradeType::buy;  // decides the side
  TradeType tradeType = TradeType::buy;
  HostType host = HostType::ordinary;
  SubscriptionKind subscription = SubscriptionKind::shares;
  TicketGeneration generation = TicketGeneration::newer;
  bool isFlash = false;     // the floating ticket of 闪电买入 and 闪电卖出
  QString broker{};         // `CustomSetting::m_qsjc`
  QString menuFeatureID{};  // with its prefix; empty when the menu item names none

  // From the numbers of a run tag. Any host but 1 is ordinary, and a subscription outside 0 to 5 is 0.
  static TicketKind of(int tag, int tradeType, int host, int subscription = 0);

  template <class... Types>
  bool is(Types... types) const {
    return ((tradeType == types) || ...);
  }
  template <class... Types>
  bool tagIs(Types... types) const {
    return ((tag == types) || ...);
  }
  template <class... Codes>
  bool atBroker(Codes... codes) const {
    return ((broker == codes) || ...);
  }

  bool isOlder() const { return generation == TicketGeneration::older; }
  bool isCredit() const { return host == HostType::credit; }
  bool IsBuyGn() const;
  // Which colour it has. Buying back borrowed securities has that of a buy, and what is no trade that of a sale.
  bool looksLikeBuying() const { return IsBuyGn() || is(TradeType::buyToReturn); }

  // --- boards. These tell the function; the board of the security may be another one ---

  // Null for the functions of Shanghai and Shenzhen, and for subscriptions.
  const BoardFunction* boardFunction() const;
  bool isShanghaiConnect() const { return isOn(BoardFunction::shanghaiConnect); }
  bool isShenzhenConnect() const { return isOn(BoardFunction::shenzhenConnect); }
  bool isConnect() const { return isShanghaiConnect() || isShenzhenConnect(); }
  bool isOddLots() const { return has(BoardFunction::oddLots); }
  // The older ticket knows these two boards only from the security, and applies none of their special rules.
  bool IsXsbGn() const;
  bool IsBjsGn() const;
  bool isBlockTrade() const { return isLateBlockTrade() || hasNewer(BoardFunction::negotiatedBlock); }
  bool isLateBlockTrade() const { return hasNewer(BoardFunction::lateBlock); }
  bool isCallAuction() const { return hasNewer(BoardFunction::callAuction); }
  bool isDeclaration() const { return hasNewer(BoardFunction::declaration); }

  // --- families ---

  bool isAfterHours() const { return tagIs(TradeType::afterHoursBuy, TradeType::afterHoursSell); }
  bool isBatch() const { return isOlder() && is(TradeType::batchBuy, TradeType::batchSell); }
  bool isBond() const { return is(TradeType::bondBuy, TradeType::bondSell); }
  bool isConversionOrPutBack() const { return is(TradeType::conversion, TradeType::putBack); }
  // The terms of the bond decide over a conversion, and securities just move.
  bool hasPrice() const {
    return !is(TradeType::conversion, TradeType::collateralTransfer, TradeType::returnSecurities);
  }
  bool isRepayment() const { return is(TradeType::cashRepayment, TradeType::feeRepayment); }
  bool settlesShortSales() const { return is(TradeType::buyToReturn, TradeType::returnSecurities); }
  bool isExtension() const { return is(TradeType::extension, TradeType::extension2); }
  bool subscribesBonds() const { return is(TradeType::subscription) && subscription == SubscriptionKind::bonds; }
  // On the NEEQ or in Beijing, where the user names the price.
  bool isBoardSubscription() const { return is(TradeType::subscription) && subscription >= SubscriptionKind::beijing; }
  bool isInquiry() const;

  // --- the form ---

  // A sub-form takes the place of the usual rows; all of these but subscriptions also bring their own captions.
  bool IsSpecialView() const;
  bool IsRightTradeType() const { return !IsSpecialView() || is(TradeType::subscription); }
  bool IsHasBjfsCombo() const {
    return hasPrice() && !isBond() && !isBatch() && !isBlockTrade() && !isCallAuction() && !isDeclaration();
  }
  // The price row never turns into the caption of a market order.
  bool IsNoSjFace() const;
  // The rows 交易类型 and 本方席位 of block trades.
  bool IsHasJylxflag() const;
  bool IsHaveBfxwflag() const { return isLateBlockTrade() || (isBlockTrade() && atBroker(edition::VUKA)); }
  bool IsDzJySxJgflag(BlockLimitSource source) const;
  // An extension is asked for as a number of days.
  bool IsZqTsFlag() const { return !atBroker(edition::VUGE, edition::VIBU, edition::VAKE); }
  // The user must tick the box of the commitment.
  bool needsCommitment() const;

 private:
  bool isOn(BoardFunction::Board board) const;
  bool has(BoardFunction::Manner manner) const;
  bool hasNewer(BoardFunction::Manner manner) const { return !isOlder() && has(manner); }
};
