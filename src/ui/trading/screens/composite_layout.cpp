#include "ui/trading/screens/composite_layout.h"

#include <algorithm>
#include <cmath>

#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "settings/configuration_records.h"
#include "ui/shell/frame/frame_item.h"

namespace {

constexpr int kSaleForRepayment = 20, kCashRepayment = 22, kNewShares = 24, kExtension = 29, kLendingFees = 43;
constexpr double kStripHeight = 423, kBookWidth = 180;

struct CompositeRunTag {
  explicit CompositeRunTag(const VyrItemInfo& item)
      : tag(intOf(item.runTagField(0))),
        type(intOf(item.runTagField(1))),
        isCredit(intOf(item.runTagField(2)) == int(HostType::credit)),
        subscription(intOf(item.runTagField(5))) {
    if (subscription < 0 || subscription > 5) subscription = 0;
  }
  bool is(int kind) const { return tag == kind && type == kind; }
  bool isBlockTrade() const { return tag == 39 || tag == 44 || (tag >= 47 && tag <= 52); }
  bool isOffering() const { return tag == kNewShares && subscription >= 2; }  // on the Beijing exchange or the NEEQ

  int tag, type;
  bool isCredit;
  int subscription;
};

CompositePlan::Arrangement arrangementOf(ScreenGeneration generation, const CompositeRunTag& kind) {
  using enum CompositePlan::Arrangement;
  if (kind.isCredit && kind.is(kExtension)) return listAtRight;
  if (kind.isCredit && kind.is(kCashRepayment)) return ticketAlone;
  if (generation == ScreenGeneration::second) return kind.tag == kNewShares ? listAtRight : bookAndChart;
  return kind.is(kNewShares) || (kind.isCredit && kind.is(kLendingFees)) ? listBelow : quotesAndList;
}

double ticketWidthOf(ScreenGeneration generation, const CompositeRunTag& kind, const QString& broker) {
  if (generation == ScreenGeneration::second) return kind.isCredit && kind.is(kExtension) ? 230 : 310;
  const bool isNewest = generation == ScreenGeneration::newest;
  if (isNewest && (kind.isOffering() || (kind.tag == kNewShares && broker == edition::VUKA))) return 690;
  return kind.isBlockTrade() || kind.isOffering() ? 560 : 280;
}

}  // namespace

CompositePlan compositePlan(ScreenGeneration generation, const VyrItemInfo& item, const QString& broker,
                            double rowHeight) {
  const CompositeRunTag kind(item);
  const bool isNewest = generation == ScreenGeneration::newest, isOldest = generation == ScreenGeneration::second;
  CompositePlan plan{.arrangement = arrangementOf(generation, kind)};
  // For new shares the number tells what is subscribed: 1 is a bond.
  plan.hasTradeStrip = isNewest ? kind.subscription == 1 && kind.tag != kNewShares : !isOldest && kind.subscription > 0;

  double height = rowHeight * 7 + 110;
  if (isNewest && kind.isOffering()) height += 30;
  if (!isOldest && kind.tag == kSaleForRepayment && broker == edition::VOLK) height += 20;
  plan.ticket = {ticketWidthOf(generation, kind, broker), plan.hasTradeStrip ? std::max(height, kStripHeight) : height};

  const QString side = kind.isCredit ? QStringLiteral("_XY") : QString();
  const bool namesTabs = isNewest ? item.runTag.count(u',') >= 3 : !item.runTagField(3).isEmpty();
  plan.tabsId = namesTabs ? item.runTagField(3) : "UPQUERY" + side;
  plan.lowerTabsId = item.runTagField(4).isEmpty() ? "DOWNQUERY" + side : item.runTagField(4);
  return plan;
}

CompositeFrames compositeFrames(const CompositePlan& plan, const QSizeF& page) {
  using enum CompositePlan::Arrangement;
  const auto between = [](double left, double top, double right, double bottom) {
    return QRectF(left, top, std::max(0.0, right - left), std::max(0.0, bottom - top));
  };
  const double width = plan.ticket.width(), height = plan.ticket.height(), right = page.width(), bottom = page.height();
  CompositeFrames frames{.ticket = {{}, plan.ticket}};
  switch (plan.arrangement) {
    case ticketAlone: break;
    case listAtRight:
      frames.besideTicket = {width, 0, 1, bottom};
      frames.tabs = between(width + 1, 0, right, bottom);
      break;
    case quotesAndList:
      frames.besideTicket = {width, 0, 1, height};
      frames.quotes = between(width + 1, 0, right, height);
      [[fallthrough]];
    case listBelow:
      frames.belowTicket = {0, height, right, 1};
      frames.tabs = between(0, height + 1, right, bottom);
      break;
    case bookAndChart: {
      // The book ends in a line of its own, which the divider covers.
      const double middle = width + kBookWidth - 1, half = std::floor(bottom / 2);
      frames.quotes = {width, 0, kBookWidth, height};
      frames.besideTicket = {middle, 0, 1, bottom};
      frames.belowTicket = {0, height, middle, 1};
      frames.chart = between(0, height + 1, middle, bottom);
      frames.tabs = between(middle + 1, 0, right, half);
      frames.lowerTabs = between(middle + 1, half, right, bottom);
    }
  }
  return frames;
}
