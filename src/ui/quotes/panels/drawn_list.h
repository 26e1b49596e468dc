// What the order book and the list of trades have in common: font and colours, columns that stand still while their
// numbers change, and the quick orders of their context menu. Their panels ask the servers and feed them.
#pragma once

#include <QFont>

#include "ui/quotes/panels/shown_security.h"
#include "ui/widgets/clickable.h"

class ColourInfo;
class QMenu;

class DataFulltickComponent : public ClickableView {
 public:
  DataFulltickComponent();

  virtual const ShownSecurity& security() const = 0;

  // `pageMode` is the side panel's; beside an order ticket the menu has no quick orders.
  void ResetMenu(int pageMode) { m_nggmode = pageMode; }
  void changeScheme();
  void ResetBlackColorInfo();  // dark from now on, as landscape charts are

 protected:
  // A text at the left, the price in the middle of what is left, the volume at the right.
  struct Columns {
    double left = 0, priceLeft = 0, priceWidth = 0, volumeLeft = 0, volumeRight = 0;
  };
  // `reserved` stays free behind the volume.
  Columns columnsFor(double labelWidth, double priceWidth, double volumeWidth, double reserved = 0) const;

  const ColourInfo& colours() const { return *m_colours; }
  QColor priceColour(Direction direction) const;
  static QFont listFont(double smaller = 0);
  static double edge();

  // Without a price the ticket chooses one.
  void addQuickOrders(QMenu& menu, const QString& price = {});
  virtual void fillMenu(QMenu& menu, const QPointF& /*point*/) { addQuickOrders(menu); }
  void contextMenuEvent(QContextMenuEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  const ColourInfo* m_colours;
  int m_nggmode = 0;
};
