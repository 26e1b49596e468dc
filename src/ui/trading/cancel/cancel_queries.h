// The lists of the day's orders, board by board: which request each sends, and which rows of the answer it shows. Pure.
#pragma once

#include <optional>

#include "bridge/records/request_field.h"
#include "trading/account_records.h"
#include "ui/trading/grid/trade_rows.h"

namespace OrderListField {

inline constexpr int market = 100, scope = 113, startDate = 126, endDate = 127, side = 130, business = 131;
inline constexpr int date = 142, time = 143, quantity = 144, price = 145, orderNumber = 146, filled = 152, state = 163;
inline constexpr int isCancel = 167;
inline constexpr int orderType = 234, connectOrderType = 333, feature = 362, connectBoard = 397;
inline constexpr int selector = 1227, businessName = 5503;

}  // namespace OrderListField

enum class CancelKind { ordinary, collateral, afterHours, shanghaiConnect, shenzhenConnect, neeq, beijing };

struct CancelMode {
  CancelKind m_ncdType = CancelKind::ordinary;
  bool m_bdrwtcx = false;       // all of today's orders, without check boxes; else those that can be cancelled
  bool m_bcybphwtflag = false;  // after hours: of ChiNext, not of the STAR market
  bool m_bxgsgflag = false;     // only subscriptions of new shares
  bool m_bdrwtcxex = false;     // the extended list, which one broker has
  int WTtag = 0;                // only 0, securities, has any list
  HostType m_nhostype = HostType::ordinary;
  QString broker{};

  // What the id of a frame item, such as "ComboJY_BJSCancel", stands for.
  static CancelMode ofFrameId(const QString& id);

  int GetQueryindexFromTag() const;
  bool IsLscxFlag() const;  // the user chooses the dates
  bool hasPastOrders() const;
  bool IsGGTFlag() const;
  // Of the shareholder account that the query names; nothing: the first one.
  std::optional<int> category() const;
  // The field 362 of the list, where it has its own.
  QString featureId() const;
};

struct OrderListQuery {
  int function = 0;
  RequestFields fields{};  // after the common ones
};
// Nothing for a mode without a list.
std::optional<OrderListQuery> orderListQuery(const CancelMode& mode, const DateSave& chosen, const QDate& today);

TradeRows getCXInfo(const ParseRecv& answer, const CancelMode& mode);
