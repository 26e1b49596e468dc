// The icons that both charts put on their prices, such as the user's own trades, and the line of the cost price.
#pragma once

#include <QColor>
#include <QLineF>
#include <QPixmap>
#include <optional>
#include <vector>

#include "trading/own_trades.h"

class Canvas;
struct UiColours;

struct ChartMark {
  QPixmap image{};
  QRectF frame{};
  std::optional<QPointF> dot{};  // a line of `colour` leads from it to the icon
  QColor colour{};
};

struct ChartMarks {
  std::vector<ChartMark> icons{};
  std::optional<QLineF> costLine{};
};

// The user's trades in one minute or bar.
class TradeSums {
 public:
  void add(const OwnTrade& trade);

  // B, S, or T for both, at the image's own size and not yet placed.
  ChartMark mark(const UiColours& theme) const;
  // On the side of the chart's price on which the trades were made; a T below when they made a profit.
  bool belongsBelow(float price, float priceBefore) const;

 private:
  struct Side {
    double quantity = 0, amount = 0;

    double average() const { return quantity > 0 ? amount / quantity : 0; }
  };

  Side m_buys, m_sales;
};

// Of the active trading account; empty while there is none, or trading is locked.
OwnHolding ownHoldingOf(int market, const QString& code);

// The icons lie above all lines.
void paintChartMarks(Canvas& canvas, const ChartMarks& marks, const UiColours& theme);
