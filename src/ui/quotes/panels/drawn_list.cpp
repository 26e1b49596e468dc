/*
 * Gives drawn lists their colours, font and column positions, and a context menu that posts quick
 * orders. A subclass names its security through `security()` and may put more into the menu by
 * overriding `fillMenu`. The security is read twice, when the menu is filled and again when an
 * entry is chosen, because it can change in between.
 */
#include "ui/quotes/panels/drawn_list.h"

#include <QContextMenuEvent>
#include <QMenu>

#include "settings/broker_codes.h"
#include "settings/screen_texts.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/quick_orders.h"

namespace {

constexpr int kTradingPageMode = 2;

struct QuickOrderEntry {
  const char* title;
  QuickOrder::Side side;
  QuickOrder::Account account;
};

constexpr QuickOrderEntry kQuickOrderEntries[] = {
    {"闪电买入", QuickOrder::Side::buy, QuickOrder::Account::ordinary},
    {"闪电卖出", QuickOrder::Side::sell, QuickOrder::Account::ordinary},
    {"闪电信用买入", QuickOrder::Side::buy, QuickOrder::Account::credit},
    {"闪电信用卖出", QuickOrder::Side::sell, QuickOrder::Account::credit},
};

}  // namespace

DataFulltickComponent::DataFulltickComponent() : m_colours(&VyrCore::sharedInstance().GetColorInfo()) {
  changeScheme();
}

void DataFulltickComponent::changeScheme() {
  setBackground(colours().GGKPanKou_BackColor);
  redraw();
}

// Nothing points `m_colours` back at the ordinary colours, so a later `changeScheme` stays dark.
void DataFulltickComponent::ResetBlackColorInfo() {
  m_colours = &VyrCore::sharedInstance().GetColorInfo_Black();
  changeScheme();
}

QColor DataFulltickComponent::priceColour(Direction direction) const {
  return colours().GetUpDownColor("GGKPanKou_PriceColor", direction);
}

QFont DataFulltickComponent::listFont(double smaller) {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  return systemFont(sizes.GGKPanKou_Font - smaller, sizes.GGKPanKou_FontBold != 0);
}

double DataFulltickComponent::edge() { return VyrCore::sharedInstance().GetPosInfo().GGKPanKou_Edge; }

// The free width is split evenly on both sides of the price. With a width of 200, an edge of 5 and
// columns of 40, 50 and 40, `right` is 195 and the gap 30: the price starts at 75 and the volume
// at 155. The positions stand still only if the caller passes widths that don't follow the
// numbers. In a view that is too narrow the gap turns negative and the columns overlap.
DataFulltickComponent::Columns DataFulltickComponent::columnsFor(double labelWidth, double priceWidth,
                                                                 double volumeWidth, double reserved) const {
  const double right = bounds().width() - edge() - reserved;
  const double gap = (right - edge() - labelWidth - priceWidth - volumeWidth) / 2;
  return {.left = edge(),
          .priceLeft = edge() + labelWidth + gap,
          .priceWidth = priceWidth,
          .volumeLeft = right - volumeWidth,
          .volumeRight = right};
}

// The order is at the price that was clicked, wherever the book moves meanwhile; but it is for the security that is
// shown when the entry is chosen. A code that was typed before may open only now, behind the menu.
void DataFulltickComponent::addQuickOrders(QMenu& menu, const QString& price) {
  const ShownSecurity& shown = security();
  if (!offersQuickOrders() || shown.code.isEmpty() || m_nggmode == kTradingPageMode ||
      VyrCore::sharedInstance().GetCustomSetting().m_qsjc == edition::VUJI)
    return;
  const bool hasCredit = shown.market == securities::kShenzhen || shown.market == securities::kShanghai;
  for (const auto& [title, side, account] : kQuickOrderEntries) {
    if (account == QuickOrder::Account::credit && !hasCredit) continue;
    // `clicked` is a copy, since `shown` refers to a security that may be replaced while the menu
    // is open. If it was, the price is left out, as it belongs to the other security.
    const auto order = [this, side = side, account = account, clicked = shown, price] {
      const ShownSecurity& now = security();
      const bool isSame = now.code == clicked.code && now.market == clicked.market;
      postQuickOrder({side, account, now.market, now.code, now.name, isSame ? price : QString()}, this);
    };
    // With `this` as the context, Qt drops the connection when the list is destroyed.
    menu.addAction(VyrUtil::F(QString::fromUtf8(title)), this, order);
  }
}

void DataFulltickComponent::contextMenuEvent(QContextMenuEvent* event) {
  // `popup` returns at once, so the menu has to outlive this function and deletes itself on
  // closing. An empty menu is never opened, hence never closed, and is deleted by hand.
  auto* menu = new QMenu(this);
  menu->setAttribute(Qt::WA_DeleteOnClose);
  fillMenu(*menu, event->pos());
  if (menu->isEmpty())
    delete menu;
  else
    menu->popup(event->globalPos());
}

// Accept the press, so that its release comes here too.
void DataFulltickComponent::mousePressEvent(QMouseEvent*) {}
