// Every trading item of the shipped menus against the broker on loopback, and the actions of the lists' rows.
#include "market/broker/function_table.h"
#include "support/live_ticket.h"
#include "support/ticket_typing.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/trading/account/credit_figures.h"
#include "ui/trading/query/query_list.h"

namespace {

struct TradingItems : testing::Test, ProgramFixture {
  void SetUp() override {
    market.run("quiet");
    ASSERT_TRUE(start());
    ASSERT_TRUE(logInAtBroker(*this, "10001"));
    ASSERT_TRUE(logInAtBroker(*this, "20001", "信用资金账号"));
    window().hide();  // its trade page has lists of its own
  }

  // The screens of the trading tabs, and the lists that stand below their tickets.
  static void collect(const std::vector<VyrItemInfo>& items, std::vector<VyrItemInfo>& screens) {
    for (const VyrItemInfo& item : items) {
      const bool isOfTrading = item.itemID.startsWith(u"ComboJY_") || item.itemID.startsWith(u"ComboQuery_");
      if (isOfTrading && isOffered(item)) screens.push_back(item);
      collect(item.childItems, screens);
    }
  }
  [[nodiscard]] bool open(const VyrItemInfo& item) {
    page = CreateViewController(item);
    if (!page) return false;
    page->view()->setFrame({0, 0, 1300, 640});
    page->view()->show();
    return comesToRest();
  }
  [[nodiscard]] static bool comesToRest() {
    settle();
    return reaches([] { return std::ranges::none_of(allShown<TradeGrid>(), &TradeGrid::isBusy); });
  }
  ETradeUserInfoView& openList(const QString& runTag) {
    EXPECT_TRUE(open({.templateName = "Custom", .itemID = "ComboJY_Query", .runTag = runTag}));
    return dynamic_cast<ETradeUserInfoView&>(*page->GetQueryView());
  }
  static QString nextAlert() { return reaches(QApplication::activeModalWidget) ? answerAlert() : QString(); }

  std::unique_ptr<Page> page;
};

QStringList cellsOf(const TradeGrid& grid, int field) {
  QStringList cells;
  for (const TradeRowPtr& row : grid.showDataArray()) cells << row->text(field);
  return cells;
}

}  // namespace

TEST_F(TradingItems, AllOpenAndTheBrokerAnswersThem) {
  std::vector<VyrItemInfo> screens;
  collect(FrameConfigInfo::sharedInstance().frameItems, screens);
  ASSERT_GT(screens.size(), 100u);
  for (const VyrItemInfo& item : screens) {
    SCOPED_TRACE(qPrintable(item.title + u' ' + item.itemID + u' ' + item.runTag));
    ASSERT_TRUE(open(item));
    EXPECT_EQ(answerAlert(), "");
    for (const TradeGrid* grid : allShown<TradeGrid>()) {
      EXPECT_FALSE(grid->columns().empty()) << qPrintable(grid->tip());
      for (const TradeColumn& column : grid->columns()) EXPECT_EQ(column.title.toInt(), 0);
    }
    for (const CreditPanel* panel : allShown<CreditPanel>())
      for (const auto& [caption, value] : panel->figures()) EXPECT_NE(value, "") << qPrintable(caption);
  }
  for (const market::Seen& request : market.seen({.role = market::Role::trading}))
    EXPECT_TRUE(request.function == 0 || market::broker::findFunction(request.function)) << request.line();
}

TEST_F(TradingItems, ListsHaveAllPagesOnceAndOnlyTheActiveAccount) {
  ETradeUserInfoView& list = openList("2,146,0");
  EXPECT_EQ(list.showDataArray().size(), 5u);
  ASSERT_TRUE(logInAtBroker(*this, "40001") && comesToRest());
  QStringList codes = cellsOf(list, 140);
  EXPECT_EQ(codes.size(), 45);
  EXPECT_EQ(codes.removeDuplicates(), 0);
  ASSERT_TRUE(logInAtBroker(*this, "50001") && comesToRest());
  EXPECT_EQ(list.tip(), "没有相应的查询信息");
}

TEST_F(TradingItems, AnExtensionLastsForTheDaysInTheTicketBesideTheList) {
  ASSERT_TRUE(open({.templateName = "Custom", .itemID = "ComboJY_XySell2022", .runTag = "29,29,1,HYQUERY_XY"}));
  TicketTyping{*shown<OrderTicketBase>()}.type(TicketItem::quantity, "90");
  ETradeUserInfoView& list = *shown<ETradeUserInfoView>();
  list.showDataArray().at(0)->isChecked = true;
  list.getButtonClick(BarButton::next);
  EXPECT_TRUE(nextAlert().endsWith("90天"));
  EXPECT_EQ(market.waitFor({.function = 202}).fields.at(144), "90");
  EXPECT_TRUE(nextAlert().endsWith("合约展期申请已提交"));
}

TEST_F(TradingItems, TheBrokerTakesWhatTheRowsSend) {
  ETradeUserInfoView* list = &openList("2,232,0");
  list->getButtonClick(BarButton::previous);
  list->getButtonClick(BarButton::next);
  EXPECT_EQ(nextAlert(), "提示|共有4笔新股需要申购,请确认!");
  EXPECT_TRUE(nextAlert().endsWith("新股申购申请已提交,发送4笔,成功4笔"));

  constexpr int dueDate = 127, priority = 5671;
  list = &openList("2,193,1");
  const QString due = cellsOf(*list, dueDate).value(0);
  list->showDataArray().at(0)->isChecked = true;
  list->getButtonClick(BarButton::next);
  EXPECT_TRUE(nextAlert().startsWith("合约展期信息确认"));
  EXPECT_TRUE(nextAlert().endsWith("合约展期申请已提交"));
  ASSERT_TRUE(comesToRest());
  EXPECT_GT(cellsOf(*list, dueDate).value(0), due);

  list = &openList("2,151,1");
  list->getButtonClick(BarButton::first);
  EXPECT_TRUE(nextAlert().endsWith("顺序优先级设置已提交!"));
  ASSERT_TRUE(comesToRest());
  EXPECT_EQ(cellsOf(*list, priority), (QStringList{"1", "2", "3"}));
}
