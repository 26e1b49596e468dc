// Lots, least and largest quantities of the boards: for the steppers, the quick-quantity buttons and the maximum that
// the broker answers. All quantities are in the unit that the user sees.
#pragma once

#include "trading/ordering/price_steps.h"

// A short-lived view: it holds references to the ticket's values.
struct QuantityRules {
  const TicketKind& kind;
  const TicketSecurity& security;
  int priceType = PriceType::kLimit;

  // One step of the quantity, held at `maximum` when that is above 0; and one of a batch's quantity for each order.
  qint64 stepped(qint64 quantity, Step step, qint64 maximum) const;
  qint64 steppedPart(qint64 quantity, Step step) const;

  // The least that the user may name for each order of a batch.
  qint64 leastPart() const;
  // The least order of boards whose quantities go on in single shares; 0 on all others.
  qint64 leastRest() const;

  // What "全部" (1), "1/2仓" (2) and the others enter.
  qint64 share(qint64 maximum, int divisor) const {
    return ProcessWtNum(tradable(maximum) / divisor, divisor == 1 && IsAllSellGn());
  }
  // Whether there are such lots, however large an order may be.
  bool isWholeLot(qint64 quantity) const;
  // A wished quantity as one that can be ordered. A whole position keeps its odd lot.
  qint64 ProcessWtNum(qint64 wished, bool isWholePosition) const;
  bool IsAllSellGn() const;
  // The smallest order that brings in as many; 0 for none.
  qint64 leastToCover(qint64 wanted) const;

  // A maximum of the broker as it is shown; the second also in whole lots of a block trade.
  qint64 GetRightSl(qint64 maximum) const;
  qint64 GetRightSl2(qint64 maximum) const;

 private:
  // Of an answered maximum: an odd lot is what a holding has beyond its whole lots.
  qint64 tradable(qint64 maximum) const;
};

// "00100" becomes "100"; what isn't above 0 becomes empty.
QString AutoCheckWtsl(const QString& quantity);
// The word behind a quantity in the confirmation.
QString GetStrGpdw(const TicketSecurity& security);
