// The rows of the older ticket and their places. What it does is tested in end_to_end/flash_order_test.cpp.
#include <gtest/gtest.h>

#include "support/qt_printers.h"
#include "ui/trading/olderticket/older_rows.h"

// The ticket gets the same number for both of its types. Generation and broker are set afterwards,
// since `TicketKind::of` isn't told them, and the rows depend on both.
static TicketRows olderRowsOf(int type, const char* broker) {
  TicketKind kind = TicketKind::of(type, type, 1);
  kind.generation = TicketGeneration::older;
  kind.broker = QString::fromUtf8(broker);
  return olderTicketRows(kind, {}, 0, true);
}

TEST(OlderTicket, CaptionsByKindAndBroker) {
  // Type 21 stands here twice because its rows differ by broker: "VUKA" adds 可用资金 to those of
  // "VOBE". Types 8 and 23 use the long captions, and 23 puts 最大可还 before the quantity.
  const struct {
    int type;
    const char *broker, *captions;
  } cases[] = {{0, "VYR", "股东 证券 报价 价格 数量 可用资金 最大可买 买入下单"},
               {1, "VYR", "股东 证券 报价 价格 数量 最大可卖 卖出下单"},
               {2, "VYR", "股东 证券 报价 价格 数量 最大可融 买入下单"},
               {21, "VOBE", "股东 证券 报价 价格 数量 最大可买 买入下单"},
               {21, "VUKA", "股东 证券 报价 价格 数量 可用资金 最大可买 买入下单"},
               {20, "VOLK", "股东 证券 报价 需还款额 逾期息费 价格 数量 最大可卖 卖出下单"},
               {40, "VYR", "股东 证券 数量 最大可转 转股下单"},
               {60, "VYR", "股东 证券 价格 数量 可用资金 最大可买 买入下单"},
               {66, "VYR", "股东 证券 价格 单笔 数量 可用资金 最大可买 买入下单"},
               {67, "VYR", "股东 证券 价格 单笔 数量 最大可卖 卖出下单"},
               {8, "VUGE", "股东代码 划转方向 证券代码 划转数量 最大可划 划转下单"},
               {23, "VYR", "股东代码 证券代码 最大可还 还券数量 还券下单"}};
  for (const auto& [type, broker, captions] : cases) {
    QStringList shown;
    for (const TicketRow& row : olderRowsOf(type, broker))
      if (!row.caption.isEmpty()) shown << row.caption;
    EXPECT_EQ(shown.join(u' '), QString::fromUtf8(captions));
  }
}

TEST(OlderTicket, NoRowCoversAnotherOrLeavesTheTicket) {
  for (const char* broker : {"VYR", "VUKA", "VOLK"})
    for (int type = 0; type <= 67; ++type) {
      // The height of a text is fixed at 16, so the places don't depend on the fonts of the
      // machine.
      const auto all = layOutOlderTicket(olderRowsOf(type, broker), 280, [](TicketItem, double) { return 16; });
      std::vector<QRectF> frames;
      for (const auto& control : all.controls) frames.push_back(control.frame);
      for (const auto& text : all.texts) frames.push_back(text.frame);
      // A frame intersects itself, so the count must be exactly 1. Two means that another frame
      // lies over it. An empty frame intersects nothing, gives 0 and fails as well. Frames that
      // merely touch are accepted.
      for (const QRectF& frame : frames)
        ASSERT_TRUE(frame.right() <= 280 &&
                    std::ranges::count_if(frames, [&](const QRectF& other) { return other.intersects(frame); }) == 1)
            << broker << ' ' << type;
    }
}
