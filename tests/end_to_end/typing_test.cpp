// A trader types faster than anybody answers. Whatever he does ends in the order that he typed, or in none.
#include <QClipboard>
#include <QWindow>

#include "bridge/notices/popup_notice.h"
#include "platform/alert.h"
#include "support/order_fixture.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/shell/quick_orders.h"
#include "ui/shell/shell_notices.h"
#include "ui/trading/bank/bank_fields.h"
#include "ui/trading/grid/trade_table.h"
#include "ui/trading/screens/collateral_unlock.h"
#include "ui/trading/screens/lock_screen.h"
#include "ui/trading/suitability/risk_panel.h"
#include "ui/widgets/windows/window_host.h"

namespace {

struct Typing : testing::Test, OrderFixture {
  // Each character is a key: '\r' Return, '\t' Tab, '\x1b' Escape, '\b' Backspace, '^' Up, '>' End; '?' isn't one, but
  // waits for the question of an order, unless the broker is slow. The event loop hardly turns between two keys.
  void keys(const QString& text) {
    static const std::map<QChar, Qt::Key> kNamed{{u'\r', Qt::Key_Return},   {u'\t', Qt::Key_Tab},
                                                 {u'\x1b', Qt::Key_Escape}, {u'\b', Qt::Key_Backspace},
                                                 {u'^', Qt::Key_Up},        {u'>', Qt::Key_End}};
    for (const QChar each : text) {
      if (each == u'?') {
        if (m_delay == 0) EXPECT_TRUE(reaches(QApplication::activeModalWidget)) << text.toStdString();
        QTest::qWait(120);  // a key that comes sooner can't mean it
        continue;
      }
      const auto named = kNamed.find(each);
      named == kNamed.end() ? QTest::keyClick(keyboard(), each.toLatin1()) : QTest::keyClick(keyboard(), named->second);
      QTest::qWait(5);
    }
  }
  void paste(const QString& text) {
    QGuiApplication::clipboard()->setText(text);
    QTest::keyClick(keyboard(), Qt::Key_V, Qt::ControlModifier);
  }
  // The window that gets the keys.
  QWindow* keyboard() {
    QWidget* modal = QApplication::activeModalWidget();
    const auto isActive = [this] { return QApplication::activeWindow() == &window(); };
    if (!modal && !isActive()) {
      window().activateWindow();
      EXPECT_TRUE(reaches(isActive));
    }
    return (modal ? modal : &window())->windowHandle();
  }

  // Presses Return as long as an order could come of it.
  void insist() {
    for (int times = 0; times < 6; ++times) {
      keys("\r");
      QTest::qWait(m_delay + 120);
    }
  }

  // Leaves the page and comes back.
  [[nodiscard]] bool reopen(const QStringList& page) { return open({"普通交易", "持仓"}) && open(page); }
  // Goes to another window and comes back.
  void lookAway() {
    QWidget other;
    other.show();
    other.activateWindow();
    EXPECT_TRUE(reaches([&] { return QApplication::activeWindow() == &other; }));
  }
  static TabrelControl* tabsWith(const QString& title) {
    for (TabrelControl* tabs : allShown<TabrelControl>())
      if (tabs->sectionTitles().contains(title)) return tabs;
    return nullptr;
  }
  // The first one of the list below the ticket.
  [[nodiscard]] static bool clickPosition() {
    QTableView* list = shown<myTableView2>();
    if (!list || !reaches([&] { return list->model()->rowCount() > 0; })) return false;
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(list->model()->index(0, 1)).center());
    return list->window()->focusWidget() == list;
  }
  // Clicks the best bid as soon as there is one, and gives its price.
  QString clickBid() {
    QString price;
    (void)reaches([&] {
      for (OrderBookView* book : allShown<OrderBookView>())
        for (const BookRow& row : book->rows().rows)
          if (row.label == "买一" && !row.price.isEmpty()) {
            price = row.price;  // the click makes other rows
            QTest::mouseClick(book, Qt::LeftButton, {}, row.frame.topLeft().toPoint() + QPoint(8, 8));
            return true;
          }
      return false;
    });
    return price;
  }

  // Reads what is still to be told, declines what is still asked, and gives the orders since the last call.
  QString booked() {
    m_told.clear();
    for (int quiet = 0; quiet < 3; ++quiet) {
      QTest::qWait(m_delay + 60);
      if (VyrJyCoreV2::sharedInstance().awaitsOutcome()) quiet = 0;
      if (auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
        m_told += box->informativeText() + '|';
        box->close();
        quiet = 0;
      }
    }
    QStringList orders;
    for (const market::BookedOrder& order : market.ordersAfter(m_lastOrder)) {
      m_lastOrder = order.number;
      orders << QString::fromStdString(order.business + ' ' + order.code + ' ' + order.quantity + ' ' + order.price);
    }
    return orders.join(u'|');
  }

  int m_delay = 0;  // of the broker's answers, in milliseconds
  int m_lastOrder = 0;
  QString m_told;
};

}  // namespace

TEST_F(Typing, EndsInTheOrderThatWasTypedOrInNone) {
  ASSERT_TRUE(logIn("10001"));
  const QStringList buying{"普通交易", "买入"};
  QString bid;
  const struct {
    const char* name;
    std::function<void()> type;
    QString order;
  } rows[] = {
      {"the wanted price, right after the code", [&] { keys("60000411.00\r\r100\r?\r"); }, "买入 600004 100 11.00"},
      {"nothing but the price", [&] { keys("60000411.00\r\r"); }, ""},
      {"a price after a market order was chosen",
       [&] {
         keys("000001");
         ASSERT_TRUE(user().choose(priceType, "对方最优价格"));
         keys("40.50\r100\r?\r");
       },
       "买入 000001 100 40.50"},
      {"a price of the book, after a market order was chosen",
       [&] {
         keys("000001");
         ASSERT_TRUE(user().choose(priceType, "对方最优价格"));
         bid = clickBid();
         keys("100\r?\r");
       },
       "买入 000001 100 "},
      {"everything in its field", [&] { keys("600000\t17.00\t200\r?\r"); }, "买入 600000 200 17.00"},
      {"a code after 全部 on the emptied ticket",
       [&] {
         user().click(all);
         keys("600000\r17.00\r100\r?\r");
       },
       "买入 600000 100 17.00"},
      {"nothing, when the right code stands in the quantity of a wrong one", [&] { keys("600036600004\t11\t200\r\r"); },
       ""},
      {"the next code on a ticket that was left",
       [&] {
         keys("600004");
         ASSERT_TRUE(reopen(buying));
         keys("600000\r17.00\r100\r?\r");
       },
       "买入 600000 100 17.00"},
      {"nothing but the next code",
       [&] {
         keys("600004");
         ASSERT_TRUE(reopen(buying));
         keys("000100\r\r");
       },
       ""},
      {"what was typed before a look at another page",
       [&] {
         keys("600004\r11.00\r200");
         ASSERT_TRUE(reopen(buying));
         keys("\r\r\r?\r");
       },
       "买入 600004 200 11.00"},
      {"nothing that was asked about before it",
       [&] {
         keys("600004\r11.00\r200\r?\x1b");
         ASSERT_TRUE(reopen(buying));
         keys("\r\r\r");
       },
       ""},
      {"code and quantity from elsewhere",
       [&] {
         keys("600000");
         ASSERT_TRUE(reopen(buying));
         paste(" 600004\r\n");
         keys("\r11.00\r");
         paste("1,000");
         keys("\r?\r");
       },
       "买入 600004 1000 11.00"},
      {"a code while a position is chosen",
       [&] {
         ASSERT_TRUE(clickPosition());
         keys("600000\r17.00\r100\r?\r");
       },
       "买入 600000 100 17.00"},
      {"fewer",
       [&] {
         keys(
             "600004\r11.00\r400\r?\x1b"
             "\r\r300\r?\r");
       },
       "买入 600004 300 11.00"},
      {"cheaper",
       [&] {
         keys(
             "600004\r11.50\r400\r?\x1b"
             "11.00\r\r?\r");
       },
       "买入 600004 400 11.00"},
      {"a price of the book",
       [&] {
         keys("600004");
         bid = clickBid();
         keys("900\r?\r");
       },
       "买入 600004 900 "},
      {"a price of a late book",
       [&] {
         keys("600000");
         ASSERT_FALSE(clickBid().isEmpty());
         const auto quotes =
             market.fault({.role = market::Role::quotes}, {.kind = market::Fault::delay, .number = 200});
         user().click(code);
         keys("600004");
         bid = clickBid();
         market.clear(quotes);
         keys("900\r?\r");
       },
       "买入 600004 900 "},
      {"more, at a price of the book",
       [&] {
         keys("600004\r11.00\r100\r?\r");
         ASSERT_TRUE(booked() == "买入 600004 100 11.00" || m_delay > 0);
         bid = clickBid();
         keys("900\r?\r");
       },
       "买入 600004 900 "},
      {"the next code, after a click into the one that is chosen",
       [&] {
         keys("600000");
         ASSERT_TRUE(reopen(buying));
         user().click(code);
         keys("600004\r11.00\r100\r?\r");
       },
       "买入 600004 100 11.00"},
      {"the same, after two clicks",
       [&] {
         keys("600000");
         ASSERT_TRUE(reopen(buying));
         user().click(code);
         user().click(code);
         keys("600004\r11.00\r100\r?\r");
       },
       "买入 600004 100 11.00"},
      {"anew, after another window",
       [&] {
         keys("6000");
         lookAway();
         keys("600004\r11.00\r100");
         lookAway();
         keys("200\r?");
         lookAway();
         keys("\r");
       },
       "买入 600004 200 11.00"},
      {"anew, after a menu",
       [&] {
         keys("600004\r11.00\r100");
         QMenu menu;
         menu.addAction("-");
         menu.popup({});
         settle();
         menu.close();
         settle();
         keys("200\r?\r");
       },
       "买入 600004 200 11.00"},
      {"anew, after a click on the page's own tab",
       [&] {
         keys("600004\r11.00\r100");
         ASSERT_TRUE(open(buying));
         keys("600000\r17.00\r200\r?\r");
       },
       "买入 600000 200 17.00"},
      {"the same, from the order button",
       [&] {
         keys("600004\r11.00\r100\t");
         ASSERT_TRUE(open(buying));
         keys("600000\r17.00\r200\r?\r");
       },
       "买入 600000 200 17.00"},
      {"anew, while the program is busy after a click on another tab",
       [&] {
         TabrelControl* tabs = tabsWith("卖出");
         ASSERT_TRUE(tabs);
         const QPointF sell = tabs->segmentRect(int(tabs->sectionTitles().indexOf("卖出"))).center();
         QTest::mouseClick(tabs, Qt::LeftButton, {}, sell.toPoint());
         QTest::keyClick(keyboard(), '6');  // no turn of the event loop lies between them
         keys("00036\r23.80\r100\r?\r");
       },
       "卖出 600036 100 23.80"},
      {"a price of the former book beside half a code",
       [&] {
         keys("600004");
         ASSERT_TRUE(reopen(buying));
         keys("60000");
         ASSERT_FALSE(clickBid().isEmpty());
         keys("900\r\r");
       },
       ""},
      {"a position that is picked while quotes are late",
       [&] {
         ASSERT_TRUE(clickPosition());
         const auto quotes =
             market.fault({.role = market::Role::quotes}, {.kind = market::Fault::delay, .number = 200});
         keys("\r23.80\r100\r?\r");
         market.clear(quotes);
       },
       "卖出 600036 100 23.80"},
      {"the next code, after a late quote has left the order without a price",
       [&] {
         const auto quotes = market.fault({.role = market::Role::quotes}, {.kind = market::Fault::silence});
         keys("600004100\r");
         ASSERT_TRUE(reaches(QApplication::activeModalWidget));
         market.clear(quotes);
         answerAlert();
         keys("600036\r23.80\r100\r?\r");
       },
       "买入 600036 100 23.80"},
      {"the next order, right after the one before was declined",
       [&] {
         for (const QString& order :
              QStringList{"600004\r11.00\r100\r", "00000140.50\r200\r", "123001101.50\r10\r", "60003623.80\r100\r",
                          "600004\r11.00\r100\r", "600036\r23.80\r100\r"}) {
           keys(order);
           ASSERT_TRUE(reaches(QApplication::activeModalWidget));
           EXPECT_TRUE(answerAlert("取消").contains(order.left(6)));
         }
         keys("\r\r\r?\r");
       },
       "买入 600036 100 23.80"},
      {"the same, with the quantity right behind the code",
       [&] {
         keys("600004\r11.00\r100\r");
         ASSERT_TRUE(reaches(QApplication::activeModalWidget));
         answerAlert("取消");
         keys("6000361000");
         bid = clickBid();
         keys("\r?\r");
       },
       "买入 600036 1000 "},
      {"the next one, after Escape at a question",
       [&] {
         keys(
             "600036\r23.50\r100\r?\x1b"
             "600000\r17.00\r300\r?\r");
       },
       "买入 600000 300 17.00"},
      {"the next one, after Escape in the middle",
       [&] {
         keys(
             "600036\r23.50\r\x1b"
             "600000\r17.00\r300\r?\r");
       },
       "买入 600000 300 17.00"},
      {"nothing, after Escape in the middle",
       [&] {
         keys("600004\r11.00\r200\x1b");
         insist();
       },
       ""},
      {"nothing, after Escape in the list below",
       [&] {
         keys("600004\r11.00\r200");
         ASSERT_TRUE(clickPosition());
         keys("\x1b");
         user().click(order);
         keys("?\r");
       },
       ""},
      {"nothing, after a window that nobody called has cut it in two",
       [&] {
         const std::pair<QString, std::function<void()>> cuts[] = {
             {"600004\r11.", [] { showAlert({.text = "..."}); }},
             {"600004\r11.00\r200", [&] { openRiskWindow({}, &window(), {}); }},
             {"600004\r11.00\r200", [] { NotificationCenter::shared().post(kPopupInfo, QString("...")); }}};
         for (const auto& [typed, open] : cuts) {
           keys("\x1b" + typed);
           open();
           ASSERT_TRUE(reaches([this] { return !window().isActiveWindow(); }));
           QApplication::activeWindow()->close();
           insist();
         }
       },
       ""},
      {"a code of two securities, typed anew behind the choice",
       [&] {
         for (int times = 0; times < 2; ++times) {
           keys("163901");
           ASSERT_TRUE(reaches(QApplication::activeModalWidget));
           answerAlert("深市  示范双用基金");
         }
         keys("1.10\r100\r?\r");
       },
       "买入 163901 100 1.100"},
      {"what is proposed, clicked and replaced",
       [&] {
         keys("600004");
         ASSERT_TRUE(reaches([] { return !user().text(price).isEmpty(); }));
         user().click(price);
         keys("11.00\r300");
         user().click(quantity);
         keys("500\r?\r");
       },
       "买入 600004 500 11.00"},
  };
  for (const int delay : {0, 300}) {
    m_delay = delay;
    if (delay) market.fault({.role = market::Role::trading}, {.kind = market::Fault::delay, .number = delay});
    for (const auto& [name, type, order] : rows) {
      SCOPED_TRACE(std::string(name) + (delay ? ", slow broker" : ", fast broker"));
      ASSERT_TRUE(reopen(buying));
      type();
      const QString came = booked();
      if (!came.isEmpty() || !delay)
        EXPECT_EQ(came, order.endsWith(u' ') ? order + bid : order) << m_told.toStdString();
    }
  }
}

TEST_F(Typing, AQuantityIsForgottenWithWhatItWasMeantFor) {
  const QStringList buying{"普通交易", "买入"};
  ASSERT_TRUE(logIn("10001") && open(buying));
  keys("600004");
  ASSERT_TRUE(user().choose(priceType, user().ticket.choice(priceType).titles().at(1)));
  keys("200");
  ASSERT_TRUE(reopen(buying));
  EXPECT_EQ(user().text(quantity), "") << "for a market order, and the limit is back";

  market.run("fault function=110 silence");
  keys("600004\r11.00");
  user().click(half);
  keys("\r");
  market.run("clear");
  ASSERT_TRUE(reopen(buying) && comesTo(maximum, "90800"));
  EXPECT_EQ(user().text(quantity), "45400") << "half of a maximum that comes only now";
}

TEST_F(Typing, WhatIsStillOpenTakesNoKeyThatWasMeantForTheNextOrder) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  market.run("fault function=198 delay 2000");
  keys("600000\r17.00\r200\r600004\r11.00\r5000\r");
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  EXPECT_TRUE(says(answerAlert("取消"), {"5000 股"}));

  const auto isAsked = [] {
    return QTest::qWaitFor([] { return QApplication::activeModalWidget() != nullptr; }, 2500);
  };
  keys("\r\r300\r");
  ASSERT_TRUE(user().choose(priceType, user().ticket.choice(priceType).titles().at(1)));
  EXPECT_FALSE(isAsked()) << "at the limit, though a market order was chosen since";
  keys("11.00\r300\r");
  postQuickOrder({.market = 1, .code = "600010"}, shown<OrderBookView>());
  EXPECT_FALSE(isAsked()) << "a flash order";
  VyrWindowController::sharedInstance().CloseWindow();

  keys("\r\r100\r\r60001083.00\r\r200");
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  EXPECT_TRUE(says(answerAlert("取消"), {"600004", "11.00", "100 股"})) << "confirmed before it was asked";
  EXPECT_TRUE(user().text(code) == "600010" && user().hasFocus(code));

  keys("\b\b\b");
  ASSERT_TRUE(open({"普通交易", "持仓"}) && open({"普通交易", "买入"}));
  keys("600004");
  market.run("fault function=202 delay 1000");
  keys("19.00\r100\r?\r600010\r");
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  keys("5.00\r100\r");
  EXPECT_TRUE(says(answerAlert(), {"买入 600004", "100股", "价格19.00", "失败"}));
  EXPECT_EQ(user().text(code), "") << "what was cut is typed anew, as a whole";
  EXPECT_EQ(booked(), "");

  keys("600004\r11.00\r100\r?\r6000");
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  keys("10");
  answerAlert();
  keys("600010");
  EXPECT_EQ(user().text(code) + user().text(quantity), "600010") << "an alert leaves no part of a code to go on with";

  for (const QString& next : QStringList{"卖出", "买入"}) {
    market.run("clear");
    market.run("fault function=202 times=1 delay 500");
    ASSERT_TRUE(reopen({"普通交易", "买入"}));
    keys("6000105.00\r100\r?\r");
    ASSERT_TRUE(open({"普通交易", next}));
    keys("600036\r23.80\r1");
    ASSERT_TRUE(reaches(QApplication::activeModalWidget));
    answerAlert();
    keys("600036\r23.80\r100\r?\r");
    EXPECT_TRUE(says(booked(), {next + " 600036 100 23.80"})) << "typed anew after a report had cut it in two";
  }

  market.run("clear");
  market.run("fault function=202 delay 2000");
  keys("6000105.00\r100\r?\r600004\r11.00\r100\r");
  EXPECT_TRUE(says(answerAlert(), {"没有发出"})) << "Return asks nothing while an order is unanswered";
  EXPECT_EQ(user().text(code) + user().text(quantity), "600004100");
  EXPECT_TRUE(says(nextAlert(), {"买入 600010"}));
}

TEST_F(Typing, ReportsWaitUntilTheNextOrderIsTypedAndAnswered) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "卖出"}));
  market.run("fault function=202 times=1 delay 900");
  keys("600036\r23.80\r200\r?\r");
  ASSERT_TRUE(open({"普通交易", "买入"}));
  market.run("fault function=198 delay 3000");
  constexpr int kThought = 700;
  for (const QString& typed : QStringList{"600004\r11.", "00\r", "100\r"}) {
    keys(typed);
    QTest::qWait(kThought);
  }
  EXPECT_TRUE(VyrJyCoreV2::sharedInstance().awaitsOutcome()) << "or the program would end without a word";
  market.run("fault function=202 times=1 code -7 拒绝");
  keys("?");
  const auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
  ASSERT_TRUE(question && says(question->informativeText(), {"买入", "600004", "11.00", "100 股"}));
  keys("\r");
  const QString told = nextAlert();
  EXPECT_TRUE(says(told, {"卖出 600036", "合同号是1", "买入 600004", "拒绝"}));
  EXPECT_LT(told.indexOf("拒绝"), told.indexOf("合同号是1")) << "what failed comes first";
}

TEST_F(Typing, ARefusalIsToldInTimeThoughTheUserNeverPauses) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  market.run("fault function=202 delay 1000");
  keys("600004\r99.00\r100\r?\r");
  for (int times = 0; times < 150 && !QApplication::activeModalWidget(); ++times) {
    keys("6\b");
    QTest::qWait(80);
  }
  EXPECT_TRUE(says(answerAlert(), {"600004", "委托失败"}));
}

TEST_F(Typing, TheNextOrderBeginsWhileTheFundsAfterARefusalAreStillToCome) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  market.run("fault function=202 times=1 code -7 资金不足");
  keys("600036\r23.10\r100\r");
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  const auto late = market.fault({.role = market::Role::trading}, {.kind = market::Fault::delay, .number = 1000});
  answerAlert();
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  EXPECT_TRUE(answerAlert().contains("资金不足"));
  keys("300002\r23.10\r200\r");
  market.clear(late);
  keys("?\r");
  EXPECT_EQ(booked(), "买入 300002 200 23.10") << m_told.toStdString();
}

TEST_F(Typing, TheNextOrderIsOfItsOwnSecurityHoweverMuchTheAccountCouldBuy) {
  market.run("account 10001 funds=90000000");
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  const auto declineOne = [&] {
    keys("600004\r11.00\r100\r");
    EXPECT_TRUE(reaches(QApplication::activeModalWidget));
    answerAlert("取消");
  };
  const auto orderAfterADeclinedOne = [&](const QString& typed) {
    declineOne();
    keys(typed);
    return booked();
  };
  for (const QString& next : QStringList{"600000\r17\r200\r?\r", "600000\t17\t200\r?\r", "600001\b0\r17.00\r200\r?\r"})
    EXPECT_EQ(orderAfterADeclinedOne(next), "买入 600000 200 17.00") << next.toStdString();
  EXPECT_EQ(orderAfterADeclinedOne("60000\r11.05\r200\r\r"), "") << "a digit is missing";
  EXPECT_EQ(orderAfterADeclinedOne("\r\r200000\r?\r"), "买入 600004 200000 11.00");
  EXPECT_EQ(orderAfterADeclinedOne("12\b1.10\r\r?\r"), "买入 600004 100 11.10") << "a price, corrected";
  declineOne();
  paste("11.05");
  keys("\r\r?\r");
  EXPECT_EQ(booked(), "买入 600004 100 11.05") << "a price from elsewhere";
  market.run("fault function=198 delay 500");
  keys("600000\r17.00\r200\r\x1b");
  EXPECT_FALSE(QTest::qWaitFor(QApplication::activeModalWidget, 1000)) << "taken back before its question was open";
  for (const QString& code : QStringList{"600000\r17.00\r", "600000\t17.00\t", "60000017.00\r"})
    EXPECT_EQ(orderAfterADeclinedOne(code + "200\r?\r"), "买入 600000 200 17.00") << code.toStdString();
  market.run("account 10001 600036=150050");
  ASSERT_TRUE(open({"普通交易", "卖出"}));
  keys("600036150050\r?\r");
  EXPECT_TRUE(booked().startsWith("卖出 600036 150050 ")) << "the whole position, though 150050 is a code, too";
}

TEST_F(Typing, WhatWentWrongIsReadBeforeAKeyClosesIt) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  const auto isTold = [](const QString& text) {
    return reaches([&] {
      const auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
      return box && box->informativeText().contains(text);
    });
  };
  const auto quotes = market.fault({.role = market::Role::quotes}, {.kind = market::Fault::silence});
  keys("600004100\r?\r");
  EXPECT_TRUE(says(answerAlert(), {"请输入委托价格"}));
  market.clear(quotes);

  keys("99.00\r\r?\r");
  ASSERT_TRUE(isTold("涨跌幅上限"));
  keys("\r");
  EXPECT_TRUE(says(answerAlert(), {"委托失败"}));

  keys("11.00\r\r?\r");
  window().activateWindow();  // as a window manager does behind the question
  ASSERT_TRUE(isTold("委托已提交"));
  keys("?\r");
  EXPECT_EQ(answerAlert(), "") << "good news doesn't hold up the next order";

  ASSERT_TRUE(open({"普通交易", "银证转账"}) && reaches([] { return allShown<TicketEntry>().size() == 3; }));
  keys("1234\r1234\r0\r?\r");
  EXPECT_TRUE(says(answerAlert(), {"金额"})) << "a transfer of nothing";

  ASSERT_TRUE(open({"普通交易", "修改密码"}));
  keys("111111\r654321\r654321\r?\r");
  EXPECT_TRUE(says(answerAlert(), {"当前交易密码输入错误"}));
}

TEST_F(Typing, ABatchAtAPriceOfTheBookHasBothQuantities) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "更多业务", "批量委托", "批量买入"}));
  keys("600004");
  const QString part = "买入 600004 300 " + clickBid();
  keys("300\r600\r?\r");
  EXPECT_EQ(booked(), part + u'|' + part) << m_told.toStdString();
}

TEST_F(Typing, WhoLeavesThePageIsNotAskedAboutItsOrder) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  market.run("fault function=198 delay 1500");
  m_delay = 1500;
  keys("600004\r11.00\r100\r");
  ASSERT_TRUE(open({"普通交易", "卖出"}));
  EXPECT_EQ(booked() + m_told, "");
}

TEST_F(Typing, ACreditOrderStaysOfItsKind) {
  ASSERT_TRUE(logIn("20001", "信用资金账号") && open({"信用交易", "融资买入"}) && clickPosition());
  keys("600036\r23.00\r100\r?\r");
  EXPECT_EQ(booked(), "融资买入 600036 100 23.00") << m_told.toStdString();
}

TEST_F(Typing, ATransferIsOfWhatWasTypedLast) {
  ASSERT_TRUE(logIn("10001"));
  const auto links = market.fault({.role = market::Role::trading}, {.kind = market::Fault::delay, .number = 3000});
  ASSERT_TRUE(open({"普通交易", "银证转账"}));
  keys("ab12\r");
  EXPECT_EQ(allShown<TicketEntry>().size(), 0u) << "the passwords have no fields yet";
  market.clear(links);
  keys(
      "ab12\r250\r?\x1b"
      "\r\r300\r?\r");
  EXPECT_TRUE(says(nextAlert(), {"密码错误"}));
  EXPECT_EQ(sent(BankFunction::transfer, {BankField::amount}), "300");
  keys(
      "123456\r123456\r250\r?\x1b"
      "123456\t123456\r350\r?\r");
  EXPECT_TRUE(says(nextAlert(), {"转账请求已提交"})) << "the bank knows the passwords";
  EXPECT_EQ(sent(BankFunction::transfer, {BankField::amount}), "350") << "a password is no amount";
  keys("123456\r123456\r45");
  showAlert({.text = "..."});
  answerAlert();
  keys("123456\r123456\r450\r?\r");
  EXPECT_TRUE(says(nextAlert(), {"转账请求已提交"}));
  EXPECT_EQ(sent(BankFunction::transfer, {BankField::amount}), "450") << "typed anew after an alert had cut it in two";
  market.run("fault role=trading times=1 delay 300");
  keys("123456\r123456\r460\r?\r12");
  QTest::qWait(400);
  keys("3456\r123456\r470\r");
  EXPECT_TRUE(says(nextAlert(), {"460", "流水号"})) << "a part of a password was used for the next one";
  keys("123456\r123456\r45");
  showAlert({.text = "..."});
  answerAlert();
  keys("\r\r\r");
  EXPECT_TRUE(says(nextAlert(), {"请输入转账金额"})) << "no part of an amount is transferred";
  market.run("fault function=900 times=1 code -7 拒绝");
  keys("480\r?\r");
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  keys("1");
  EXPECT_TRUE(says(answerAlert(), {"480", "拒绝"}));
  keys("123456\r123456\r\r");
  EXPECT_TRUE(says(nextAlert(), {"请输入转账金额"})) << "the report has swallowed a part of the next one";
}

TEST_F(Typing, WhoGoesOnPressingReturnPaysNothingTwice) {
  ASSERT_TRUE(logIn("20001", "信用资金账号") && open({"信用交易", "直接还款还券"}));
  const auto debt = [&] { return user().ticket.value(TicketItem::due).text(); };
  ASSERT_TRUE(reaches([&] { return !debt().isEmpty(); }));
  const QString before = debt();
  market.run("fault function=202 cut 0");
  keys("50\r?\r");
  EXPECT_TRUE(says(nextAlert(), {kOutcomeUnknownText.toString()}));
  EXPECT_TRUE(reaches([&] { return debt() != before; })) << "it would seem to be unpaid";
  keys("\r\r\r");
  EXPECT_EQ(booked(), "现金还款  50.00 ") << m_told.toStdString();

  ASSERT_TRUE(open({"信用交易", "银证转账"}));
  ASSERT_TRUE(reaches([] { return allShown<TicketEntry>().size() == 2; })) << "the bank's password and the amount";
  market.run("fault function=900 cut 0");
  keys("123456\r250\r?\r");
  EXPECT_TRUE(says(nextAlert(), {"250元", kOutcomeUnknownText.toString()}));
  keys("\r\r\r");
  EXPECT_EQ(booked() + m_told, "");
  EXPECT_EQ(market.seen({.function = BankFunction::transfer}).size(), 1u);
}

TEST_F(Typing, TheEndOfALoginCutsNoCodeInTwo) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  application->PopTradeLoginWindow2();
  const LoginTyping login{application->tradeLogin()};
  login.fill("20002", "123456");
  ASSERT_TRUE(reaches([&] { return login.login.window().isActiveWindow(); }));
  market.run("fault function=100 delay 300");
  keys("\r");
  for (int times = 0; times < 20; ++times) keys("600036");
  ASSERT_TRUE(reaches([&] { return !login.login.window().isVisible(); }));
  EXPECT_EQ(user().text(code) + user().text(quantity), "");
  keys("600036100");
  EXPECT_EQ(user().text(code) + user().text(quantity), "600036100");
}

TEST_F(Typing, APasswordCanBeReadNowhere) {
  ASSERT_TRUE(logIn("20001", "信用资金账号") && open({"信用交易", "账户业务", "担保品划转"}));
  market.run("fault function=1122 delay 300");
  keys("20002\r123456\r");
  for (int times = 0; times < 12; ++times) keys("123456");  // a slow broker
  ASSERT_TRUE(reaches([] { return shown<OrderTicketBase>(); }));
  EXPECT_EQ(user().text(code) + user().text(quantity), "");

  NotificationCenter::shared().post(notice::kRankingShanghai);
  ASSERT_TRUE(reaches([this] { return !window().isActiveWindow(); }));
  application->PopKeyGuy(false, {}, "6");
  ASSERT_TRUE(reaches([] { return shown<VyrZXGAddView>() && shown<VyrZXGAddView>()->isActiveWindow(); }));
  VyrJyCoreV2::sharedInstance().LockTrade();
  ASSERT_TRUE(reaches([] { return shown<LockScreen>(); }));
  const auto password = [] { return shown<LockScreen>()->passwordText->text(); };
  EXPECT_TRUE(reaches([this] { return window().isActiveWindow(); })) << "or a field of another window would get it";
  NotificationCenter::shared().post(notice::kRankingShanghai);
  ASSERT_TRUE(reaches([this] { return QApplication::activeWindow() && !window().isActiveWindow(); }));
  for (const char digit : {'1', '2', '3'}) QTest::keyClick(QApplication::activeWindow()->windowHandle(), digit);
  EXPECT_TRUE(reaches([&] { return password() == "123"; })) << "typed in another window";
  EXPECT_FALSE(shown<VyrZXGAddView>());
  keys("\tab12");
  EXPECT_EQ(password(), "ab12") << "typed on a button";
}
