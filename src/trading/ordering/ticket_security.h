// All that a ticket knows of its security. It is replaced as a whole for every new code, so that nothing of the
// previous one (unit, board, lots, limits) can reach an order.
#pragma once

#include <QList>
#include <QString>
#include <optional>

#include "securities/market_numbers.h"
#include "trading/account_records.h"

// How an order is priced: field 166. On Hong Kong connect 2 and 3 are limit orders.
struct PriceType {
  static constexpr int kLimit = 0, kAfterHours = 10;

  int code = kLimit;
  QString name = QStringLiteral("限价委托");

  bool operator==(const PriceType&) const = default;
};

// The unit of the quantity that the user enters. One in `hands` (手) is multiplied by ten when it is sent.
enum class QuantityUnit { shares = 0, hands = 1, sheets = 2 };

// Prices above `lower` and up to `upper` move by `step`.
struct PriceTier {
  double lower = 0, upper = 0, step = 0;
};

// The broker's texts for the confirmation.
struct CageTips {
  QString buy{}, sell{};              // for limit orders
  QString marketBuy{}, marketSell{};  // for market orders
  QString general{};                  // in place of these two on older tickets, when there are warnings
  QString remark{};                   // for every order of the security
};

struct TicketSecurity {
  QString code{}, name{};
  int market = securities::kShenzhen;

  // --- board ---
  bool isStar = false, isChiNext = false, isMainBoard = false;
  bool isNeeq = false, isBeijing = false;  // the functions of these boards begin with their own set
  bool isRegistered = false;               // under the registration rules, with the broker's price types
  bool isConvertible = false;
  bool isBond = false, isRepurchase = false;  // a pledge code counts as a repurchase
  bool isPledge = false;                      // buying withdraws it, selling deposits it
  // Field 125 of orders on the NEEQ and in Beijing, as the broker wants it for the chosen shareholder account; nothing:
  // the category of that account.
  std::optional<int> boardCategory{};
  int inquiryFlag = -1;  // of a subscription there: 0 it is open, more: prices are inquired; -1 the menu decides

  // --- prices; a limit of 0 isn't known ---
  int decimals = 2;
  double buyPriceStep = 0, sellPriceStep = 0;  // 0 until the broker gives one: the last decimal
  QList<PriceTier> priceTiers{};               // Hong Kong connect
  double upperLimit = 0, lowerLimit = 0;
  double cageBound = 0;                 // the highest price of a buying ticket, the lowest of a selling one
  QList<PriceType> brokerPriceTypes{};  // empty: the usual ones (price_types.h)
  bool brokerOffersAfterHours = false;  // only VOBE has to say so
  CageTips tips{};

  // --- quantities ---
  QuantityUnit unit = QuantityUnit::shares;
  QString unitWord{};  // as the broker gave it, or empty
  qint64 leastQuantity = 100, mostQuantity = 100000;
  qint64 buyQuantityStep = 100, sellQuantityStep = 100;
  qint64 lot = 0;  // Hong Kong connect; 0 isn't known
  qint64 subscriptionUnit = 500;

  bool IsBjsOrXsbFlag() const { return isBeijing || isNeeq; }
  // Such requests carry field 397.
  bool isOnEquitiesMarket() const {
    return (IsBjsOrXsbFlag() && market == securities::kEquitiesExchange) ||
           (isBeijing && market == securities::kBeijing);
  }
};
