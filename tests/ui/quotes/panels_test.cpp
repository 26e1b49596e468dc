#include <QContextMenuEvent>
#include <QMenu>
#include <QScrollBar>
#include <QTableView>

#include "marketdata/order_book.h"
#include "panel_fixture.h"
#include "platform/base/values.h"
#include "ui/quotes/panels/order_queues.h"
#include "ui/quotes/quotepanel/price_pick_panel.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/quick_orders.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/segment_bar.h"
#include "ui/widgets/windows/window_host.h"

namespace {

struct SecurityPanels : PanelFixture {
  static QMenu* menuAt(View& view, const QPoint& point) {
    QContextMenuEvent event(QContextMenuEvent::Mouse, point, view.mapToGlobal(point));
    QCoreApplication::sendEvent(&view, &event);
    return qobject_cast<QMenu*>(QApplication::activePopupWidget());
  }
  // Chooses an entry of the open menu and gives the titles of all.
  static QStringList choose(QMenu* menu, const QString& title) {
    QStringList titles;
    if (!menu) return titles;
    for (QAction* action : menu->actions()) {
      titles << action->text();
      if (action->text() == title) action->trigger();
    }
    menu->close();
    settle();
    return titles;
  }
};

TEST_F(SecurityPanels, AskOnceAndAgreeOnThePrice) {
  settings.bbaseextraflag = true;
  LinkedPanels panels;
  std::optional<EVyrSinHqInfo> posted;
  NotificationCenter::shared().observe(&panels.host, kBaseQuoteNotice,
                                       [&](const Notice& notice) { posted = baseQuoteOf(notice); });
  panels.show(1, "600000");
  panels.show(1, "600000");
  EXPECT_EQ(quotes.submitted.size(), 3u) << "one request of a panel is under way at a time";
  EXPECT_EQ(lastRequest<marketdata::OrderBookRequest>()->levels, 5);
  EXPECT_EQ(lastRequest<marketdata::TradesRequest>()->wanted, 50);
  serve();

  ASSERT_TRUE(posted);
  EXPECT_EQ(posted->hyname, "电子") << "with the first answer";
  ASSERT_EQ(panels.trades.list().rows().size(), 13u);
  EXPECT_EQ(panels.figure("蓝豆电子 600000"), panels.trades.list().rows().back().price);
  EXPECT_EQ(panels.figure("昨收"), "17.25");
  EXPECT_EQ(panels.figure("涨停"), "18.98");
  EXPECT_EQ(panels.book.book().rows().rows.size(), 13u);

  panels.host.hide();
  panels.show(0, "000001");
  panels.base.m_life.OnTime();
  EXPECT_EQ(quotes.submitted.size(), 3u) << "hidden panels ask nothing";
}

TEST_F(SecurityPanels, KeepNothingOfTheSecurityBefore) {
  settings.bbaseextraflag = true;
  LinkedPanels panels;
  panels.show(1, "688001");
  serve();
  panels.base.allTrades().open();
  serve();
  panels.show(1, "688001");  // these answers come late
  panels.base.allTrades().open();
  panels.show(1, "510050");
  serve(4);

  EXPECT_EQ(panels.texts().front(), "510050");
  EXPECT_EQ(panels.figure("昨收"), "");
  EXPECT_FALSE(panels.texts().contains("连续竞价"));
  EXPECT_TRUE(panels.book.book().rows().rows.empty());
  EXPECT_TRUE(panels.trades.list().rows().empty());
  EXPECT_EQ(panels.base.allTrades().numberOfRows(), 0);

  serve();
  EXPECT_EQ(panels.figure("昨收"), "2.876");
  EXPECT_EQ(panels.book.book().rows().rows.size(), 10u) << "a fund has no cage";
  const EMFullTickController& all = panels.base.allTrades();
  EXPECT_TRUE(all.row(all.numberOfRows() - 1) == panels.trades.list().rows().back());
  EXPECT_EQ(VyrWindowController::sharedInstance().myWindow().windowTitle(), "示范50ETF 成交明细");
}

TEST_F(SecurityPanels, AllTradesAreAskedForUntilTheyCome) {
  LinkedPanels panels;
  panels.show(1, "600000");
  serve();
  EMFullTickController& all = panels.base.allTrades();
  all.open();
  serveWith(marketdata::TradesAnswer{});  // of no security
  all.m_life.OnTime();
  serve();
  EXPECT_GT(all.numberOfRows(), 0);

  all.open();  // asks again
  serveWith(marketdata::TradesAnswer{.security = {1, "600000"}, .trailer = marketdata::QuoteTrailer{.name = "ST"}});
  EXPECT_EQ(VyrWindowController::sharedInstance().myWindow().windowTitle(), "ST 成交明细") << "since the night";
}

TEST_F(SecurityPanels, AllTradesFollowUntilTheUserScrollsUp) {
  LinkedPanels panels;
  panels.show(1, "600000");
  EMFullTickController& all = panels.base.allTrades();
  all.open();
  serve();
  QScrollBar& bar = *all.view()->findChild<QTableView*>()->verticalScrollBar();
  const auto refreshes = [&] {
    all.m_life.OnTime();
    const bool hasAsked = all.m_life.isWaiting(marketdata::TradesRequest::function);
    serve();
    return hasAsked;
  };
  EXPECT_TRUE(refreshes());
  EXPECT_EQ(bar.value(), bar.maximum());
  bar.setValue(10);
  EXPECT_FALSE(refreshes());
  EXPECT_EQ(bar.value(), 10);
  all.open();
  serve();
  EXPECT_EQ(bar.value(), bar.maximum());
}

TEST_F(SecurityPanels, ACutAnswerLeavesTheLatestTrades) {
  LinkedPanels panels;
  panels.show(1, "600000");
  serve();
  const std::vector<TradeTexts> latest = panels.trades.list().rows();
  panels.trades.m_life.askNow();
  ++served;
  const marketdata::TradesAnswer answer{.security = {1, "600000"}, .trades = {{.nowPrice = 1}, {.nowPrice = 2}}};
  const std::string cut = marketdata::write(answer)->substr(0, 39 + 18);
  quotes.answer(cut);
  settle();
  EXPECT_EQ(panels.trades.list().rows(), latest);

  EMFullTickController& all = panels.base.allTrades();
  all.open();
  serve();
  const int count = all.numberOfRows();
  all.open();  // asks again
  ++served;
  quotes.answer(cut);
  settle();
  EXPECT_EQ(all.numberOfRows(), count);
}

TEST_F(SecurityPanels, TakeOnlyAnswersToWhatWasAsked) {
  LinkedPanels panels;
  panels.show(1, "600000");
  serve();
  const EVyrSinHqInfo quote = panels.base.quote();
  const BookRows rows = panels.book.book().rows();
  marketdata::QuoteRow other;
  other.security = {0, "600000"};
  panels.show(1, "600000");
  serveWith(marketdata::BaseQuoteAnswer{.fields = marketdata::BaseQuoteRequest::panelFields, .rows = {other}});
  serveWith(marketdata::OrderBookAnswer{.security = other.security});
  serveWith(marketdata::TradesAnswer{.security = other.security});
  EXPECT_TRUE(panels.base.quote() == quote);
  EXPECT_TRUE(panels.book.book().rows() == rows);
  EXPECT_FALSE(panels.trades.list().rows().empty());

  panels.show(1, "600000");
  serveWith(marketdata::BaseQuoteAnswer{});
  EXPECT_EQ(panels.figure("蓝豆电子 600000"), "") << "the server no longer knows it";
  serve();

  core.SetGgL2Hqflag(true);
  panels.show(71, "00001");
  EXPECT_EQ(lastRequest<marketdata::OrderBookRequest>()->security.market, 31);
  serve();
  EXPECT_EQ(panels.base.quote().setcode, 71);
  EXPECT_GT(panels.base.quote().nowP, 0);
  EXPECT_EQ(panels.book.book().rows().rows.size(), 10u);
  EXPECT_FALSE(panels.trades.list().rows().empty());
}

TEST_F(SecurityPanels, EveryRowOfTheBookGivesThePriceThatItShows) {
  for (const BookLayout layout : {BookLayout::plain, BookLayout::withFigures, BookLayout::withComputedCage}) {
    LinkedPanels panels(PanelForm::classic, layout);
    for (const auto& [market, code] : {std::pair(1, "688001"), {1, "600010"}, {1, "510050"}, {28, "SR2609"}}) {
      panels.show(market, QString::fromLatin1(code));
      serve();
      const std::vector<BookRow> rows = panels.book.book().rows().rows;
      ASSERT_FALSE(rows.empty()) << code;
      for (const BookRow& row : rows) {
        QTest::mouseClick(panels.book.view(), Qt::LeftButton, {}, QPoint(20, int(row.frame.center().y())));
        const QList<PageMessage> sent = panels.host.take(MessageType::chosenPrice);
        ASSERT_EQ(sent.size(), row.price.isEmpty() ? 0 : 1) << code << row.label.toStdString();
        if (sent.isEmpty()) continue;
        EXPECT_EQ(textOf(sent[0]["WTJG"]), row.price);
        EXPECT_EQ(textOf(sent[0]["ZQCODE"]).toStdString(), code);
      }
    }
  }
}

TEST_F(SecurityPanels, TheBookComputesTheCageForATicket) {
  LinkedPanels panels(PanelForm::classic, BookLayout::withCage);
  const auto showBook = [&] {
    panels.book.InitWithGGInfos({.code = "600000", .setcode = 1});
    serveWith(marketdata::OrderBookAnswer{.security = {1, "600000"}, .levels = {{.buyp = 9.99f, .sellp = 10}}});
    return panels.host.take(MessageType::protectivePrices);
  };
  EXPECT_TRUE(showBook().isEmpty()) << "no ticket has asked";
  panels.book.UpdateZdxPrice({{"ZQCODE", "600001"}, {"ZQSETCODE", "1"}, {"BHXJFLAG", "1"}});
  panels.book.UpdateZdxPrice({{"ZQCODE", "600000"}, {"ZQSETCODE", "1"}, {"BHXJFLAG", "2"}, {"ZTJ", "10.10"}});
  const QList<PageMessage> sent = showBook();
  ASSERT_EQ(sent.size(), 1);
  EXPECT_EQ(textOf(sent[0]["WTJG"]), "9.79");
  EXPECT_EQ(textOf(sent[0]["WTJG_NEXT"]), "10.10");
  EXPECT_TRUE(showBook().isEmpty()) << "the same book again";
}

TEST_F(SecurityPanels, TheBooksMenuOffersAmountsAndQuickOrders) {
  LinkedPanels panels;
  panels.show(1, "600000");
  serve();
  OrderBookView& book = panels.book.book();
  const BookRow bestAsk = book.rows().rows.front();
  const QPoint onBestAsk = bestAsk.frame.center().toPoint();
  EXPECT_EQ(choose(menuAt(book, onBestAsk), "盘口显示金额"), QStringList{"盘口显示金额"}) << "nobody takes orders";
  EXPECT_TRUE(book.rows().rows.front().volume.endsWith("万"));
  EXPECT_FALSE(CustomSetting().m_bpkvolflag) << "saved";
  QTest::mouseClick(&book, Qt::LeftButton, {}, {170, onBestAsk.y()});
  EXPECT_EQ(book.rows().rows.front().volume, bestAsk.volume);

  QObject desk;
  application.CenterSetObject(&desk, kQuickOrderDesk);
  QVariantMap order;
  NotificationCenter::shared().observe(&desk, kQuickSellNotice, [&](const Notice& notice) {
    if (panels.book.IsSameMmpview(notice)) order = notice.userInfo;
  });
  EXPECT_EQ(choose(menuAt(book, onBestAsk), "闪电信用卖出").size(), 5);
  EXPECT_EQ(
      order,
      (QVariantMap{
          {"HOSTFLAG", "1"}, {"PRICE", bestAsk.price}, {"ZQCODE", "600000"}, {"ZQSETCODE", "1"}, {"ZQNAME", ""}}));
  QMenu* menu = menuAt(book, onBestAsk);
  panels.show(2, "830799");  // a code that was typed before the click
  choose(menu, "闪电卖出");
  EXPECT_EQ(order, (QVariantMap{{"HOSTFLAG", "0"}, {"ZQCODE", "830799"}, {"ZQSETCODE", "2"}, {"ZQNAME", ""}}))
      << "neither the security nor the price that is no longer there";
  EXPECT_EQ(choose(menuAt(book, {1, 1}), "闪电卖出"), (QStringList{"闪电买入", "闪电卖出", "盘口显示金额"}));
  EXPECT_FALSE(order.contains("PRICE"));
  panels.book.ResetMenu(2);
  EXPECT_EQ(choose(menuAt(book, onBestAsk), {}).size(), 1) << "beside a ticket";
}

TEST_F(SecurityPanels, TheQuotePanelTellsItsHeightInPoints) {
  settings.bbaseextraflag = false;
  LinkedPanels panels;
  const auto lastHeight = [&] {
    const QList<PageMessage> sent = panels.host.take(MessageType::panelHeight);
    return sent.isEmpty() ? 0 : intOf(sent.last()["HEIGHT"]);
  };
  EXPECT_EQ(lastHeight(), 124);
  panels.show(1, "600000");
  serve();
  EXPECT_EQ(lastHeight(), 87) << "no marks, no tip";
  panels.clickImage("tripdown");
  EXPECT_EQ(lastHeight(), 87 + 2 + 6 * 20);
  EXPECT_TRUE(CustomSetting().bbaseextraflag) << "saved";
  panels.show(1, "688001");
  serve();
  EXPECT_EQ(lastHeight(), 124 + 2 + 7 * 20);

  LinkedPanels classic(PanelForm::classic);
  classic.show(1, "600000");
  serve();
  QTest::mouseClick(classic.base.view(), Qt::LeftButton, {}, {80, 25});
  EXPECT_EQ(intOf(classic.host.take(MessageType::panelHeight).last()["HEIGHT"]), 84 + 6 * 20) << "a click on the price";
}

TEST_F(SecurityPanels, WatchButtonAndIndustryLeadWhereTheySay) {
  LinkedPanels first, second(PanelForm::classic);
  first.show(1, "600000");
  second.show(1, "600000");
  serve();
  first.clickImage("ggadd");
  EXPECT_TRUE(VyrZXGManager::isInZXG("600000", 1, kDefaultGroup));
  ASSERT_TRUE(VyrZXGManager::AddZXG("600000", 1, "蓝豆电子", VyrZXGManager::createGroup("电子")->key));
  second.clickImage("ggcancel");
  EXPECT_TRUE(VyrZXGManager::getZXGGroupName("600000", 1).isEmpty());
  first.clickImage("ggadd");

  second.clickImage("syp");
  ASSERT_EQ(application.opened.size(), 1);
  EXPECT_EQ(application.opened[0].code, "881305");
}

TEST_F(SecurityPanels, AnOptionIsValuedByItsOwnUnderlying) {
  settings.bbaseextraflag = true;
  LinkedPanels panels;
  panels.show(8, "10000001");
  serve();
  EXPECT_EQ(lastRequest<marketdata::OrderBookRequest>()->security, (marketdata::SecurityKey{1, "510050"}));
  EXPECT_GT(doubleOf(panels.figure("杠杆")), 1);

  marketdata::QuoteRow row;
  row.security = {8, "10000002"};
  row.set(marketdata::QuoteField::date, 20260302);
  row.set(marketdata::QuoteField::last, 0.5);
  row.set(marketdata::QuoteField::underlying, 159919);
  panels.base.InitWithGGInfos({.code = "10000002", .setcode = 8});
  serveWith(marketdata::BaseQuoteAnswer{.fields = marketdata::BaseQuoteRequest::panelFields, .rows = {row}});
  EXPECT_EQ(panels.figure("杠杆"), "--");
  EXPECT_EQ(lastRequest<marketdata::OrderBookRequest>()->security, (marketdata::SecurityKey{0, "159919"}));
  serveWith(marketdata::OrderBookAnswer{.security = {0, "159919"}, .quote = marketdata::Quote{.previousClose = 4}});
  EXPECT_EQ(panels.figure("杠杆"), "8.00") << "by its close, before it has traded";
}

TEST_F(SecurityPanels, AClickOnTheTradesOpensAllOfThem) {
  LinkedPanels other, panels;
  other.show(0, "000001");
  panels.show(1, "600000");
  serve();
  QTest::mouseClick(other.trades.view(), Qt::LeftButton);
  EXPECT_TRUE(other.base.allTrades().isOpen() && !panels.base.allTrades().isOpen());
  EXPECT_EQ(lastRequest<marketdata::TradesRequest>()->wanted, 1000);
  serve();
  EXPECT_GT(other.base.allTrades().numberOfRows(), 50);

  other.host.hide();
  EXPECT_FALSE(other.base.allTrades().isOpen()) << "it leaves with its panel";
  for (int time = 0; time < 2; ++time) {  // F1 closes the shared window and posts its notice
    VyrWindowController::sharedInstance().CloseWindow();
    NotificationCenter::shared().post(notice::kKeyF1);
    EXPECT_TRUE(panels.base.allTrades().isOpen() && !other.base.allTrades().isOpen());
    serve();
  }
}

TEST_F(SecurityPanels, TheStripSendsItsPricesAndForgetsThePhase) {
  LinkedPanels panels(PanelForm::line);
  auto* mini = static_cast<EVyrBaseInfoView_mini*>(panels.base.GenMiniView());
  panels.host.addSubview(mini);
  mini->setFrame({0, 50, 220, 190});
  panels.show(1, "600000");
  serve();
  EXPECT_EQ(panels.texts().filter("交易状态:连续竞价").size(), 1);
  QTest::mouseClick(mini, Qt::LeftButton, {}, {200, 55});  // 量比
  QTest::mouseClick(mini, Qt::LeftButton, {}, {80, 35});   // 涨停
  const QList<PageMessage> sent = panels.host.take(MessageType::chosenPrice);
  ASSERT_EQ(sent.size(), 1);
  EXPECT_EQ(textOf(sent[0]["WTJG"]), "18.98");
  EXPECT_EQ(textOf(sent[0]["ZQCODE"]), "600000");

  panels.show(31, "00001");
  serve();
  EXPECT_TRUE(panels.texts().filter("交易状态").isEmpty());
}

}  // namespace

TEST_F(SecurityPanels, Level2ShowsTenLevelsThatCanAllBeClicked) {
  core.grantedLevel2.mainland = true;
  LinkedPanels panels;
  OrderBookView& book = panels.book.book();
  book.setFrame({0, 0, 310, 330});
  book.raise();
  panels.show(1, "600000");
  EXPECT_EQ(lastRequest<marketdata::OrderBookRequest>()->levels, 10);
  serve();
  for (const bool isSideBySide : {false, true}) {
    book.setM_bdraw10flag(isSideBySide);
    const std::vector<BookRow> rows = book.rows().rows;
    ASSERT_EQ(rows.size(), 20u);
    EXPECT_EQ(rows.back().label, "买十");
    EXPECT_EQ(rows.back().index, 19);
    EXPECT_EQ(rows[0].frame.y() == rows[1].frame.y(), isSideBySide);
    for (const BookRow& row : rows) {
      QTest::mouseClick(&book, Qt::LeftButton, {}, QPoint(int(row.frame.x()) + 20, int(row.frame.center().y())));
      EXPECT_EQ(textOf(panels.host.take(MessageType::chosenPrice).value(0)["WTJG"]), row.price);
    }
  }
  core.SetGgL2Hqflag(true);
  panels.show(31, "00001");
  serve();
  EXPECT_EQ(book.rows().rows.size(), 10u) << "Hong Kong keeps its five levels";
}

TEST_F(SecurityPanels, BesideALevel2BookTheTradesHaveADividerOnlyUnderAnExpandedTrend) {
  LinkedPanels panels;
  TradeListView& list = panels.trades.list();
  const auto hasLine = [&](const QPoint& at) {
    serve();
    return list.grab().toImage().pixelColor(at) != core.GetColorInfo().GGKPanKou_BackColor;
  };
  const QPoint usual(60, 0), fromTheEdge(0, 2);
  core.grantedLevel2.mainland = true;
  panels.show(1, "600000");
  EXPECT_FALSE(hasLine(usual) || hasLine(fromTheEdge));
  list.setForm({.m_bzstexpandvertflag = true});
  EXPECT_TRUE(!hasLine(usual) && hasLine(fromTheEdge));
  panels.show(1, "999999");
  EXPECT_TRUE(hasLine(usual) && !hasLine(fromTheEdge)) << "an index has no level 2";
}

TEST_F(SecurityPanels, WithLevel2AllTradesAreSummedUpOrSingle) {
  constexpr int ordinary = 0, level2 = 4;
  const auto target = [&] { return vyr::numberAt(quotes.submitted.back()->Get("Target"), 0); };
  core.grantedLevel2.mainland = true;
  LinkedPanels panels;
  EMFullTickController& all = panels.base.allTrades();
  panels.show(1, "600000");
  all.open();
  EXPECT_FALSE(all.segments()->isVisible());
  EXPECT_EQ(target(), level2);
  serve();

  settings.m_bfulltick_l2zbcjmx = true;
  all.open();
  ASSERT_TRUE(all.segments()->isVisible());
  EXPECT_EQ(target(), ordinary);
  QTest::mouseClick(all.segments(), Qt::LeftButton, {}, all.segments()->segmentRect(1).center().toPoint());
  settle();
  EXPECT_EQ(target(), level2);
  serve(1);
  EXPECT_EQ(all.numberOfRows(), 0) << "the answer for the other segment came late";
  serve();
  EXPECT_GT(all.numberOfRows(), 50);
  panels.show(1, "999999");
  EXPECT_FALSE(all.segments()->isVisible());
}

TEST_F(SecurityPanels, OrderQueuesEndWhereTheirRoomDoes) {
  OrderQueueView queues;
  queues.setFrame({0, 0, 360, 66});
  std::vector<std::int64_t> volumes(50, 7);
  volumes.insert(volumes.end(), {70000, -1});
  queues.showMmpQueue(volumes, {.buy1num = 80, .sell1num = 3});
  for (const std::uint32_t total : {100u, 120u, 120u}) queues.setSides(17.2f, 240 - total, 17.3f, total);
  QStringList texts;
  const std::vector<OrderQueueView::Cell> cells = queues.cells();
  for (const auto& cell : cells) texts << cell.text;
  EXPECT_EQ(texts.join(' '), "卖均 17.30 总 120 买均 17.20 总 120 70000 0 -- 7 7 7 7 7 7 7 7 7 7 7 ...");
  EXPECT_EQ(cells[3].colour, cells[11].colour) << "a total that rose has the colour of the bids";
  EXPECT_EQ(cells[7].colour, cells[9].colour);
  EXPECT_EQ(cells[8].colour, core.GetColorInfo().GGKPanKou_BigMountColor);
}

TEST_F(SecurityPanels, TheTradesHaveTwoColumnsOrALabelThatLeadsToMore) {
  struct Host : View, VyrPkTickDelegate {
    void OnClickPkTick(int index) override { clicks << index; }
    QList<int> clicks;
  } host;
  LinkedPanels panels;
  panels.show(1, "600000");
  serve();
  TradeListView& list = panels.trades.list();
  list.m_pktickdelegate = &host;
  list.m_npktickindex = 2;
  const std::vector<TradeTexts> latest = list.rows();
  EXPECT_TRUE(list.moreLabelFrame().isEmpty());

  list.setForm({.m_bvyrvertmode = false, .hasMoreLabel = true});
  EXPECT_EQ(list.rows(), std::vector(latest.begin() + 1, latest.end()));
  QTest::mousePress(&list, Qt::LeftButton, {}, list.moreLabelFrame().center().toPoint());
  QTest::mouseRelease(&list, Qt::LeftButton, {}, list.moreLabelFrame().center().toPoint());
  EXPECT_FALSE(panels.base.allTrades().isOpen());
  list.OnClickTick();
  EXPECT_EQ(host.clicks, (QList{999, 2}));

  list.setFrame({0, 270, 310, 210});
  list.setForm({.bsmallonlytickflag = false, .m_btwocolflag = true, .hasMoreLabel = true});
  ASSERT_EQ(list.rows().size(), 20U);
  EXPECT_LT(list.rows().back().time, latest.back().time) << "from the first trade on";
  EXPECT_TRUE(list.moreLabelFrame().isEmpty());
}

TEST_F(SecurityPanels, TheTradesTakeCloseAndDecimalsFromABooksAnswer) {
  VyrTickViewController trades;
  marketdata::OrderBookAnswer book;
  book.decimals = 3;
  book.quote = marketdata::Quote{.previousClose = 2.5};
  book.levels.resize(1);
  const auto bytes = std::optional<std::string>(marketdata::write(book)).value();
  EXPECT_FALSE(trades.OnHQMmpRecive({.errCode = 1, .keyData = QByteArray::fromStdString(bytes)}));
  EXPECT_TRUE(trades.OnHQMmpRecive({.keyData = QByteArray::fromStdString(bytes)}));
  EXPECT_EQ(std::pair(trades.list().security().decimals, trades.list().security().close), std::pair(3, 2.5F));
}

TEST_F(SecurityPanels, OnlySomePlainBooksTakeClicks) {
  for (const auto& [flag, clicks] : {std::pair(0, 0), {4, 1}, {9, 1}, {7, 0}}) {
    LinkedPanels panels(PanelForm::classic, BookLayout(flag));
    panels.show(1, "600000");
    serve();
    const BookRow row = panels.book.book().rows().rows.at(0);
    QTest::mouseClick(panels.book.view(), Qt::LeftButton, {}, QPoint(20, int(row.frame.center().y())));
    EXPECT_EQ(panels.host.take(MessageType::chosenPrice).size(), clicks) << flag;
  }
}

TEST_F(SecurityPanels, TheBlankBelowTheChangeUnfoldsTheGrid) {
  settings.bbaseextraflag = false;
  LinkedPanels panels(PanelForm::classic);
  panels.show(1, "600000");
  serve();
  EXPECT_EQ(panels.base.GetSecuAsDict(),
            (QVariantMap{{"ZQCODE", "600000"}, {"ZQNAME", ""}, {"ZQSETCODE", 1}, {"TARGET", 0}}));
  EXPECT_EQ(panels.base.GetSecuAsDict1(), panels.base.GetSecuAsDict());
  const double bottom = secondValueTop(core.GetPosInfo()) + core.GetPosInfo().GGHQ2_FontNumHeight;
  QTest::mouseClick(panels.base.view(), Qt::LeftButton, {}, {40, int(bottom) - 2});
  EXPECT_TRUE(CustomSetting().bbaseextraflag);
  EXPECT_FALSE(CustomSetting().bfirstload);
  QTest::mouseClick(panels.base.view(), Qt::LeftButton, {}, {80, 3});
  EXPECT_FALSE(CustomSetting().bbaseextraflag) << "so does the tip above the price";
}
