// Which list a query item of the menus is. Its run tag has these numbers, of which missing ones are 0:
//
//   family, kind, host type, cost price can be changed, (the screen's list button), type of a repayment, board,
//   check boxes, selling side
#pragma once

#include <QString>

#include "settings/configuration_records.h"

// A kind of list, and the index of a request. The two are the same number but on credit lists, where a few small kinds
// stand for other indexes. Only those have names that the code tells apart; query_catalogue.cpp has all.
namespace QueryKind {

inline constexpr int shareholders = 2, shareholdersOfAnySide = 148;
inline constexpr int positions = 6, fundsAndPositions = 146;
inline constexpr int pastOrders = 57, pastFills = 58, deliveries = 142, marginSecurities = 156;
inline constexpr int funds = 10, creditFunds = 214, fundsList = 145;
inline constexpr int fillsToSum = 59, todaysFills = 211, fundsFlow = 60, bankTransfers = 143, textStatement = 236;
inline constexpr int allotmentNumbers = 100, newShares = 124, quotas = 131, subscriptions = 232, subscriptionNote = 242;
inline constexpr int oneSecurity = 107, allSecurities = 266, byMarket = 178;
inline constexpr int collateral = 111, priorities = 151, lendableSecurities = 157, contractChoice = 195;
inline constexpr int extensions = 193, extensionsWithDays = 229, extensionAllowed = 230;
inline constexpr int extensionNote = 261, extensionRisk = 264, extensionRiskConfirmed = 265;
inline constexpr int batchExtensions = 187, automaticExtensions = 188;
inline constexpr int creditAccount = 183, borrowing = 191, interest = 228;
inline constexpr int financingDebt = 233, lendingDebt = 234, debtManagement = 235;

}  // namespace QueryKind

enum class QueryBoard {
  none = 0,
  shanghaiConnect = 1,
  shenzhenConnect = 2,
  neeq = 3,
  neeqBlock = 4,
  neeqAfterHoursBlock = 5,
  neeqAuction = 6,
  beijing = 7,
  beijingBlock = 8,
  beijingAfterHoursBlock = 9,
  beijingAuction = 10,
  beijingOfferingInquiry = 11,
  beijingInquiryTrading = 12,
  neeqOfferingInquiry = 13,
};

// Narrows the positions to one market abroad.
enum class MarketFilter { none = 0, hongKong = 1, unitedStates = 2 };

struct QuerySetup {
  int WTtag = 0;   // family of the menu
  int WTtag2 = 0;  // kind
  HostType m_nhostype = HostType::ordinary;
  bool m_bxgcbjflag = false;  // the cost price of a position can be changed
  int m_nzdhy_tradetype = 0;  // of the ticket that repays a chosen contract
  QueryBoard board = QueryBoard::none;
  bool m_bhascheckbox = false;
  bool m_bbsflag = false;  // the list serves a selling ticket
  MarketFilter m_ngmgflag = MarketFilter::none;

  static QuerySetup ofRunTag(const QString& runTag);

  int GetQueryindexFromTag(const QString& broker) const;
  bool IsLscx(const QString& broker) const;  // the request takes a range of dates
  bool IsHasCheckBox() const;
  bool IsViewHasBarView() const;
  bool IsHasBotViewBar() const {
    return WTtag2 == QueryKind::batchExtensions || WTtag2 == QueryKind::automaticExtensions;
  }

  bool isCredit() const { return m_nhostype == HostType::credit; }
  bool IsGGTFlag() const { return board == QueryBoard::shanghaiConnect || board == QueryBoard::shenzhenConnect; }
  bool isBeijing() const { return board >= QueryBoard::beijing && board <= QueryBoard::beijingInquiryTrading; }
  bool isNeeq() const;
  bool IsBjsOrXsbFlag() const { return isBeijing() || isNeeq(); }
};

// What is wrong with the dates (yyyyMMdd) of a history list, for the user; empty when nothing is.
QString faultOfDateRange(int kind, const QString& broker, int start, int end);
