// A trader who types orders faster than anybody answers, and who has done anything else just before: half a code, a
// click, a look at another page, an order that he gave up. At times he is slower, but doesn't look. See `run`. It
// passes when each order in the broker's books is one that was typed and that was agreed to, and when each one that was
// agreed to was sent.
#include <QMessageBox>
#include <QWindow>

#include "platform/presses.h"
#include "support/chance.h"
#include "support/confirmations.h"
#include "support/order_fixture.h"
#include "support/visible_parts.h"
#include "support/watchdog.h"
#include "trading/ordering/price_types.h"
#include "trading/trading_core.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/shell/quick_orders.h"
#include "ui/trading/bank/bank_fields.h"
#include "ui/trading/bank/transfer_view.h"
#include "ui/trading/grid/trade_table.h"
#include "ui/trading/screens/collateral_unlock.h"
#include "ui/trading/screens/lock_screen.h"
#include "ui/widgets/windows/window_host.h"

namespace {

struct Page {
  QStringList path;
  QStringList sides;       // the titles of its tickets or forms
  QStringList codes;       // without any it moves money
  int lot = 100;           // also of money
  QString passwords{};     // as they are typed before an amount
  bool isGeneral = false;  // positions that are picked go to its second ticket, and flash orders count as its own

  bool isCredit() const { return path.front() == "信用交易"; }
};

const QString kOrdinary = "普通资金账号", kCredit = "信用资金账号";
const QString kAccount = "10001", kOtherAccount = "40001", kCreditAccount = "20001", kCollateralAccount = "20002";
const QString kUnknownCode = "609999";
const QStringList kShares{"600000", "600004", "600036", "000001", "300002", "688001"}, kCollateral{"600036", "000002"};
const Page kPages[] = {
    {{"普通交易"}, {"买入", "卖出"}, kShares, 100, "", true},
    {{"普通交易", "更多业务", "北交所"}, {"买入", "卖出"}, {"430047", "830799", "920001"}},
    {{"普通交易", "更多业务", "股转系统"}, {"买入", "卖出"}, {"400001", "833001"}},
    {{"普通交易", "更多业务", "债券"}, {"债券买入", "债券卖出"}, {"113001", "123001"}, 10},
    {{"普通交易", "更多业务", "债券"}, {"转股", "回售"}, {"123001"}, 10},
    {{"普通交易", "更多业务", "批量委托"}, {"批量买入", "批量卖出"}, kShares},
    {{"普通交易", "银证转账"}, {"银行转证券", "证券转银行"}, {}, 123, "123456⏎123456⏎"},
    {{"普通交易", "银证转账"}, {"资金调拨"}, {}, 123},
    {{"港股通"}, {"沪港通买入", "沪港通卖出", "深港通买入", "深港通卖出"}, {"00001", "00002", "00005"}, 2000},
    {{"信用交易"}, {"担保品买入", "担保品卖出"}, kShares, 100, "", true},
    {{"信用交易"}, {"融资买入", "融券卖出"}, kShares},
    {{"信用交易"}, {"卖券还款", "买券还券"}, {"000001", "600036"}},
    {{"信用交易", "直接还款还券"}, {"现券还券"}, {"000001", "600036"}},
    {{"信用交易", "直接还款还券"}, {"现金还款", "归还融券费用"}, {}, 12},
    {{"信用交易", "银证转账"}, {"银行转证券", "证券转银行"}, {}, 123, "123456⏎"},
    {{"信用交易", "账户业务"}, {"担保品划转"}, kCollateral},
};

// What the books call the orders of a ticket.
QString businessOf(const QString& side) {
  static const QMap<QString, QString> kOther{
      {"债券买入", "买入"},   {"债券卖出", "卖出"},   {"批量买入", "买入"},
      {"批量卖出", "卖出"},   {"沪港通买入", "买入"}, {"沪港通卖出", "卖出"},
      {"深港通买入", "买入"}, {"深港通卖出", "卖出"}, {"担保品划转", "担保品划入"}};
  return kOther.value(side, side);
}

struct TypedOrder {
  QString account, business, code;
  int quantity = 0;
  double lastPrice = 0;        // of the security
  int parts = 1;               // so many orders of that quantity
  QString price{};             // empty: what the ticket has proposed
  int contract = 0;            // 0: he has chosen none for this order
  bool isMarketOrder = false;  // he has chosen so for this code

  bool take(const market::BookedOrder& booked) {
    const auto text = [](const std::string& each) { return QString::fromStdString(each); };
    const bool fits = parts > 0 && text(booked.account) == account && text(booked.business) == business &&
                      text(booked.code) == code && text(booked.quantity).toDouble() == quantity &&
                      (contract == 0 || booked.contract == contract) && (!isMarketOrder || !booked.hasLimit) &&
                      hasPriceOf(booked);
    parts -= fits;
    return fits;
  }

 private:
  bool hasPriceOf(const market::BookedOrder& booked) const {
    const double its = QString::fromStdString(booked.price).toDouble();
    if (!price.isEmpty()) return its == price.toDouble();  // some market orders have a limit, too
    return !booked.hasLimit || std::abs(its - lastPrice) < 0.02 * lastPrice;
  }
};

// Money that was to move; the books of orders don't have it.
std::optional<market::BookedOrder> transferOf(const market::Seen& request) {
  if (request.function != BankFunction::transfer && request.function != BankFunction::betweenAccounts) return {};
  std::map<int, std::string> fields = request.fields;
  const bool isOut = fields[BankField::direction] == "1";
  return market::BookedOrder{.account = fields[TradeField::fundsAccount],
                             .business = request.function == BankFunction::betweenAccounts ? "资金调拨"
                                         : isOut                                           ? "证券转银行"
                                                                                           : "银行转证券",
                             .quantity = fields[BankField::amount]};
}

// Tells the texts of each alert as it opens.
class AlertReader : public QObject {
 public:
  explicit AlertReader(std::function<void(const QString&)> read) : m_read(std::move(read)) {
    qApp->installEventFilter(this);
  }

 private:
  bool eventFilter(QObject* object, QEvent* event) override {
    const auto* alert = event->type() == QEvent::Show ? qobject_cast<QMessageBox*>(object) : nullptr;
    if (alert && !event->spontaneous()) m_read((alert->text() + ' ' + alert->informativeText()).simplified());
    return false;
  }

  const std::function<void(const QString&)> m_read;
};

QString argument(int index, const char* otherwise) {
  return QCoreApplication::arguments().value(index, QLatin1String(otherwise));
}

struct Typist : testing::Test, OrderFixture, Chance {
  Typist() {
    folders.write("config/ulmex.xml", QString::fromStdString(market.serverList())
                                          .replace("JobTimeout=\"15000\"", "JobTimeout=\"3000\"")
                                          .toStdString());
    const auto provide = [this](const QString& account, const QStringList& codes) {
      // One by one, since some of it is for credit accounts only.
      QStringList all{"rights=all", "funds=900000000", "hkd=900000000", "limit=900000000"};
      for (const QString& code : codes) all << code + "=9000000";
      for (const QString& each : all) market.run(("account " + account + ' ' + each).toStdString());
    };
    for (const Page& each : kPages) provide(each.isCredit() ? kCreditAccount : kAccount, each.codes);
    provide(kOtherAccount, kShares);
    provide(kCollateralAccount, kCollateral);
  }

  // --- keys and clicks, as the window system gives them ---

  void pause() { QTest::qWait(oneOf(std::vector{0, 0, 5, 30, 100, 350, 700})); }
  void note(const QString& deed) { m_deeds << deed; }

  QWindow* keyboard() {
    const auto focus = [] { return QGuiApplication::focusWindow(); };
    QWidget* modal = QApplication::activeModalWidget();
    if (modal ? !modal->isActiveWindow() : !QTest::qWaitFor(focus, 300)) (modal ? modal : &window())->activateWindow();
    return reaches(focus) ? focus() : window().windowHandle();
  }
  // Named keys are characters: ⏎, ⇥ (Tab), ⎋ (Escape), ⌫, ↑ and ↓. At ? he waits for an alert and reads it.
  void keys(const QString& text) {
    static const QMap<QChar, Qt::Key> kNamed{{u'⏎', Qt::Key_Return},    {u'⇥', Qt::Key_Tab}, {u'⎋', Qt::Key_Escape},
                                             {u'⌫', Qt::Key_Backspace}, {u'↑', Qt::Key_Up},  {u'↓', Qt::Key_Down}};
    note(text);
    for (const QChar each : text) {
      if (each == u'?') {
        (void)QTest::qWaitFor(QApplication::activeModalWidget, 1500);
        QTest::qWait(120);  // nobody reads faster
      } else if (const auto named = kNamed.find(each); named != kNamed.end()) {
        QTest::keyClick(keyboard(), *named);
      } else {
        QTest::keyClick(keyboard(), each.toLatin1());
      }
      if (m_speed > 0) QTest::qWait(m_speed + (percent(10) ? below(120) : 0));
    }
  }
  void OnAlert(const QString& text) {
    note("[" + text.left(120) + "]");
    m_told += text;
    const auto isNamed = [&](const TypedOrder& each) { return text.contains(each.code); };
    if (text.contains("委托已提交")) EXPECT_TRUE(std::ranges::any_of(m_typed, isNamed)) << text.toStdString();
    // Another login has ended.
    if (const QString next = text.section("之后的普通委托属于资金账号", 1).left(kAccount.size()); !next.isEmpty())
      m_ordinary = next;
  }

  static bool isFree() { return !QApplication::activeModalWidget() && !QApplication::activePopupWidget(); }
  // False when something lies above it.
  bool click(QWidget* widget, QPoint at, const QString& name) {
    if (!isFree()) return false;
    note("(" + name + ")");
    ProgramFixture::click(widget, at);
    return true;
  }
  void clickItem(TicketItem item, const QString& name) {
    auto* ticket = shown<OrderTicketBase>();
    if (ticket && ticket->shows(item)) click(ticket->viewWithTag(int(item))->widget(), {8, 8}, name);
  }
  void clickFirstField() {
    if (const auto fields = visibleParts<TicketEntry>(&window()); !fields.empty())
      click(fields.front(), {8, 8}, "first field");
  }
  // The lowest bar with such a tab: a page may have the titles of the one above it. False when it can't be clicked.
  bool clickSegment(const QString& title) {
    TabrelControl* lowest = nullptr;
    const auto top = [](const QWidget* bar) { return bar->mapToGlobal(QPoint()).y(); };
    for (TabrelControl* bar : visibleParts<TabrelControl>(&window()))
      if (bar->sectionTitles().contains(title) && (!lowest || top(bar) > top(lowest))) lowest = bar;
    return lowest &&
           click(lowest, lowest->segmentRect(int(lowest->sectionTitles().indexOf(title))).center().toPoint(), title);
  }
  // Gives the code of a position or an order.
  QString clickRow(bool isDouble) {
    QTableView* list = shown<myTableView2>();
    if (!list || !isFree() || !list->model()->rowCount()) return {};
    const QModelIndex row = list->model()->index(below(list->model()->rowCount()), 0);
    const QString code = row.data().toString();
    list->scrollTo(row);
    const QPoint at = list->visualRect(row.siblingAtColumn(1)).center();
    click(list->viewport(), at, (isDouble ? QString("double click on ") : QString("row ")) + code);
    if (isDouble) QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, at);
    return code;
  }
  // Gives the price.
  QString clickBook() {
    for (OrderBookView* book : visibleParts<OrderBookView>(&window())) {
      std::vector<BookRow> rows = book->rows().rows;
      std::erase_if(rows, [](const BookRow& each) { return each.price.toDouble() == 0; });
      if (rows.empty() || !isFree()) continue;
      const BookRow row = oneOf(rows);
      click(book, row.frame.topLeft().toPoint() + QPoint(8, 8), row.label + ' ' + row.price);
      return row.price;
    }
    return {};
  }

  // --- orders ---

  QString priceOf(const QString& code) {
    const std::string asked = (code == "000001" ? "0|" : "") + code.toStdString();  // and no index
    const QString quote = QString::fromStdString(market.run("quote " + asked));
    return QString::number(quote.section(' ', 2, 2).toDouble() + 0.01 * below(5), 'f', 2);
  }
  // What he does when a question is due: reads it, or hopes that it is there.
  QString agreement() { return percent(65) ? QString("?⏎") : percent(50) ? QString("⏎") : QString("⏎?⏎"); }

  void openTicket(int side) {
    const QString& title = m_page->sides[side];
    for (int times = 0; !clickSegment(title); ++times) {
      ASSERT_LT(times, 5) << title.toStdString() << " can't be clicked: " << m_deeds.join(' ').toStdString();
      readOpenAlerts();
      note("(the page)");
      (void)open(m_page->path);
    }
    if (!shown<DBPHZLockScreen>()) return;
    clickFirstField();
    keys(kCollateralAccount + "⏎123456⏎");
    (void)QTest::qWaitFor([] { return !shown<DBPHZLockScreen>(); }, 1500);
  }
  // Its quantity may look like a code, and so may a whole holding, even if that is no round number.
  TypedOrder newOrder(int side, const QString& code) {
    const QString account = m_page->isCredit() ? kCreditAccount : m_ordinary, title = m_page->sides[side];
    TypedOrder order{account, businessOf(title), code, m_page->lot * (1 + below(9))};
    if (code.isEmpty()) return order;
    order.lastPrice = priceOf(code).toDouble();
    if (percent(40)) order.quantity = 100'000 * (1 + below(9));
    if (title != "卖出") return order;
    const bool sellsAll = percent(20);
    if (sellsAll) order.quantity = 150'050;
    const int holding = sellsAll ? order.quantity : 9'000'000;
    market.run(QString("account %1 %2=%3").arg(account, code).arg(holding).toStdString());
    return order;
  }
  // Of what he types from now on he has to be told something.
  void beginOrder() { m_told = isFree() ? QString() : QString("what is typed in front of an alert is lost"); }
  void typeOrder(int side, QString known = {}) {
    if (m_page->codes.isEmpty()) return typeAmount(side);
    const auto* ticket = shown<OrderTicketBase>();
    const TicketKind kind = ticket ? ticket->kind() : TicketKind();
    const int contract = percent(40) ? chooseContract() : 0;
    // What was borrowed is known from the contract.
    if (contract && kind.is(TradeType::buyToReturn, TradeType::returnSecurities)) known = user().text(code);
    const QString security = known.isEmpty() ? oneOf(m_page->codes) : known;
    const QString typed = known.isEmpty() ? security : QString();
    TypedOrder order = newOrder(side, security);
    order.contract = contract;
    QString price = percent(8) ? QString("0.01") : priceOf(security), quantity = QString::number(order.quantity);
    if (kind.isBatch()) {
      order.parts = 1 + below(3);
      quantity += "⏎" + QString::number(order.quantity * order.parts);
    }
    beginOrder();
    switch (!kind.hasPrice() ? 0 : below(known.isEmpty() ? 7 : 2)) {
      case 0: keys(typed), price.clear(); break;
      case 1: keys(typed + "⏎" + price + "⏎"); break;
      case 2: keys(typed + "⇥" + price + "⇥"); break;
      case 3: keys(typed + price + "⏎"); break;
      case 4: keys(typed), pause(), price = clickBook(); break;
      case 5: keys(typed), price.clear(), order.isMarketOrder = chooseMarketOrder(); break;
      default:
        keys(typed), clickItem(TicketItem::price, "price"), keys(price);
        const TicketItem first = kind.isBatch() ? partQuantity : TicketItem::quantity;
        clickItem(first, "quantity");
        if (percent(50)) keys("100"), clickItem(first, "quantity");
    }
    order.price = price;
    m_typed.push_back(order);  // before he agrees
    if (percent(10)) lookAway();
    if (percent(10)) clickItem(oneOf(std::vector{half, all}), "part of the maximum");
    keys(quantity);
    if (percent(10)) lookAway();
    percent(85) ? keys("⏎") : clickItem(TicketItem::order, "order");
  }
  // He changes his mind, half-way or at the question. What he types next is another order.
  void giveUpOrder(int side) {
    if (!shown<OrderTicketBase>()) openTicket(side);
    if (const auto* ticket = shown<OrderTicketBase>(); ticket && ticket->kind().hasPrice() && percent(30)) {
      const QString code = oneOf(m_page->codes);
      return keys(code + "⏎" + priceOf(code) + "⏎" + oneOf(QStringList{"", "100"}) + "⎋");
    }
    typeOrder(side);
    const QString question = "股票代码: " + m_typed.back().code;
    m_typed.pop_back();
    keys(percent(70) ? QString("?⎋") : QString("⎋"));
    readOpenAlerts();
    if (!m_told.contains(question)) keys("⎋");
  }
  // One after the other at a person's pace, and without a look at the screen: he misses what the broker refuses. Both
  // securities have such prices that it would book an order for the wrong one.
  void typeOrdersBlindly() {
    for (const int refused : {1, 3})
      market.run(QString("fault function=202 from=%1 times=1 code -1 no").arg(refused).toStdString());
    spoilMarket();
    m_speed = 80;
    const int side = below(2);
    openTicket(side);
    m_told.clear();
    for (const QString& code : QStringList{"600036", "300002", "600036", "300002"}) {
      TypedOrder order = newOrder(side, code);
      order.price = priceOf(code);
      m_typed.push_back(order);
      for (const QString& part : {order.code, "⏎" + order.price, "⏎" + QString::number(order.quantity), QString("⏎")})
        keys(part), QTest::qWait(300 + below(1500));
      keys("⏎");
      QTest::qWait(500 + below(1500));
    }
  }
  void typeAmount(int side) {
    TypedOrder order = newOrder(side, {});
    if (percent(40)) order.contract = chooseContract();
    if (m_page->sides[side] == "资金调拨") chooseTarget();
    if (percent(70)) clickFirstField();
    beginOrder();
    m_typed.push_back(order);
    keys(m_page->passwords + QString::number(order.quantity) + "⏎");
  }
  void typeFlashOrder(int side) {
    const QString code = oneOf(m_page->codes), price = priceOf(code);
    TypedOrder order = newOrder(side, code);
    beginOrder();
    // The search finds an index under one of the codes first, and its orders are for the ordinary account.
    if (code != "000001" && !m_page->isCredit() && percent(60)) {
      note("(自选)");
      ASSERT_TRUE(open({"自选"}));
      keys(code + "⏎");
      pause();
      keys(side == 0 ? QString("sdmr⏎") : QString("sdmc⏎"));
    } else {
      note((side == 0 ? QString("(flash buy ") : QString("(flash sale ")) + code + ' ' + price + ')');
      order.price = price;
      postQuickOrder({.side = side == 0 ? QuickOrder::Side::buy : QuickOrder::Side::sell,
                      .account = m_page->isCredit() ? QuickOrder::Account::credit : QuickOrder::Account::ordinary,
                      .market = code.startsWith('6'),
                      .code = code,
                      .price = price},
                     static_cast<OrderBookView*>(nullptr));
    }
    m_typed.push_back(order);
    if (percent(50)) pause();
    keys(QString::number(order.quantity) + "⏎");
  }

  // Gives the number of a contract that the next order is to repay, or 0.
  int chooseContract() {
    if (const auto* ticket = shown<OrderTicketBase>(); !ticket || !ticket->shows(useContract)) return 0;
    clickItem(useContract, "启用指定合约");
    QWidget& window = VyrWindowController::sharedInstance().myWindow();
    const auto isThere = [&] {
      const auto lists = visibleParts<QTableView>(&window);
      return !lists.empty() && lists.front()->model()->rowCount() > 0;
    };
    int number = 0;
    if (QTest::qWaitFor(isThere, 1500)) {
      keys(percent(50) ? QString("↓⏎?") : QString("↓↓⏎?"));
      if (const auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget()))
        number = question->informativeText().section("流水号:", 1).trimmed().toInt();
      if (number) keys("⏎");
    }
    window.close();
    return number;
  }
  void chooseTarget() {
    for (ETradeBankView* form : visibleParts<ETradeBankView>(&window()))
      if (Element* target = form->viewWithTag(int(TransferTag::target))) click(target->widget(), {8, 8}, "转入帐号");
    if (QApplication::activePopupWidget()) keys("↓⏎");
  }

  // All that stand in the list below the ticket. Then he presses Return twice more than he should.
  void cancelOrders() {
    const auto hasRows = [] { return shown<myTableView2>() && shown<myTableView2>()->model()->rowCount() > 0; };
    if (!QTest::qWaitFor(hasRows, 1500)) return;
    const TradeGrid* list = shown<TradeGrid>();
    if (!list || !list->barView()) return;
    for (const BarButton each : {BarButton::previous, BarButton::cancel})  // the first one marks all
      if (QWidget* button = list->barView()->button(each)) click(button, {8, 8}, "button below");
    keys("?");
    if (isFree()) return;
    keys("⏎?");
    readOpenAlerts();
    keys("⏎?⏎");
  }

  // But agree to an order.
  void doAnything() {
    const QString code = oneOf(m_page->codes.isEmpty() ? kShares : m_page->codes);
    switch (below(26)) {
      case 0: return keys(code.left(1 + below(5)));
      case 1: return keys(code);
      case 2: return keys(code + QString::number(m_page->lot));
      case 3: return keys(code + QString::number(m_page->lot) + "⏎");
      case 4: return keys(QString::number(1 + below(999)));
      case 5: return keys(priceOf(code));
      case 6: return keys(oneOf(QStringList{"⎋", "↑", "↓", "⇥", "⇥⇥", "⌫", "⌫⌫⌫"}));
      case 7: return clickItem(oneOf(std::vector{TicketItem::code, price, quantity, half, all, order}), "ticket");
      case 8: return choosePriceType();
      case 9: return void(clickRow(false));
      case 10: return void(clickRow(true));
      case 11: return void(clickBook());
      case 12: return void(clickSegment(oneOf(m_page->sides)));
      case 13: return void(clickSegment(oneOf(QStringList{"撤单", "持仓", "资金股份", "当日委托", "当日成交"})));
      case 14: return lookAway();
      case 15: return visitWatchList();
      case 16: return m_page->isCredit() || !m_page->passwords.isEmpty() ? pause() : switchAccount();
      case 17: return keys(kUnknownCode + oneOf(QStringList{"", "⏎", "100⏎", "⏎11.00⏎100⏎"}));
      case 18: return lockAndUnlock();
      case 19: return endLogin();
      default: return pause();
    }
  }
  void choosePriceType() {
    clickItem(priceType, "price type");
    QTest::qWait(5);
    if (QApplication::activePopupWidget()) keys("↓⏎");
  }
  bool chooseMarketOrder() {
    choosePriceType();
    auto* ticket = shown<OrderTicketBase>();
    return ticket && isMarketOrder(ticket->kind(), ticket->lookup().priceType().code);
  }
  void lookAway() {
    QWidget other;
    other.show();
    other.activateWindow();
    note("(another window)");
    QTest::qWait(20);
  }
  void lockAndUnlock() {
    if (!isFree()) return;
    VyrJyCoreV2::sharedInstance().LockTrade();
    ASSERT_TRUE(reaches(shown<LockScreen>));
    const auto isUnlocked = [] { return !shown<LockScreen>(); };
    // A report may come between.
    for (int times = 0; times < 4 && !isUnlocked(); ++times) {
      readOpenAlerts();
      keys("123456⏎");
      (void)QTest::qWaitFor(isUnlocked, 500);
    }
    ASSERT_TRUE(isUnlocked()) << m_deeds.join(' ').toStdString();
  }
  void visitWatchList() {
    if (!isFree()) return;
    note("(自选)");
    openPage();
  }
  // Another one orders from now on, if there is one.
  void endLogin() {
    constexpr int credit = 1;
    if (VyrJyCoreV2::sharedInstance().GetAllClientInfo().size() < credit + 2) return;
    note("(the broker ends the login of " + m_ordinary + ")");
    market.run(("kick " + m_ordinary + " 别处登录").toStdString());
  }
  // The former one stays logged in.
  void switchAccount() {
    if (!isFree()) return;
    m_ordinary = m_ordinary == kOtherAccount ? kAccount : kOtherAccount;
    note("(account " + m_ordinary + ")");
    if (logIn(m_ordinary)) return;
    // Only the broker may have been the reason.
    readAll();
    market.run("clear");
    ASSERT_TRUE(logIn(m_ordinary)) << m_deeds.join(' ').toStdString();
  }

  // --- one order ---

  // Coming from another one. An alert that opens meanwhile keeps the clicks away.
  void openPage() {
    for (int times = 0; !open({"自选"}) || !open(m_page->path); ++times) {
      ASSERT_LT(times, 5) << m_deeds.join(' ').toStdString();
      readAll();
    }
  }
  void settlePage(const Page& page) {
    m_page = &page;
    market.run("clear");
    m_delay = 0;
    readAll();
    for (QWidget* top : QApplication::topLevelWidgets())
      if (top != &window() && top->isVisible()) top->close();
    openPage();  // a login that has ended is noticed by the next request
    readAll();
    const ClientInfoPtr active = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(HostType::ordinary);
    m_ordinary = active ? active->khh.account : kOtherAccount;
    if (m_ordinary != kAccount) switchAccount();
    openPage();
    m_typed.clear();
    m_told = "nothing is typed yet";
    m_deeds.clear();
  }
  void readAll() {
    for (int quiet = 0; quiet < 4; ++quiet) {
      QTest::qWait(m_delay + 30);
      if (VyrJyCoreV2::sharedInstance().awaitsOutcome()) quiet = 0;
      while (QWidget* popup = QApplication::activePopupWidget()) popup->close();
      if (QWidget* alert = QApplication::activeModalWidget()) alert->close(), quiet = 0;
    }
  }
  // What is open for a while he sees, and closes it.
  void readOpenAlerts() {
    while (QWidget* popup = QApplication::activePopupWidget()) popup->close();
    for (int times = 0; times < 8 && QApplication::activeModalWidget(); ++times) QTest::qWait(520), keys("⎋");
  }
  void spoilMarket() {
    m_delay = oneOf(std::vector{0, 0, 0, 60, 250, 600});
    m_speed = oneOf(std::vector{0, 1, 5, 25});
    const int quotes = oneOf(std::vector{0, 0, 0, 100, 500});
    note(QString("broker %1 ms, quotes %2 ms, keys %3 ms:").arg(m_delay).arg(quotes).arg(m_speed));
    if (m_delay) market.fault({.role = market::Role::trading}, {.kind = market::Fault::delay, .number = m_delay});
    if (quotes) market.fault({.role = market::Role::quotes}, {.kind = market::Fault::delay, .number = quotes});
    if (percent(3)) note("silent broker"), market.run("order-timeout");
    if (percent(5)) note("refusal"), market.run("fault function=202 times=1 code -1 no");
    if (percent(3)) note("silent check"), market.run("fault function=198 times=2 silence");
  }
  // Goes through all that may come before an order, and types it.
  void trade() {
    if (m_page->isGeneral && percent(40)) return typeOrdersBlindly();
    spoilMarket();
    if (percent(40)) {
      const int side = below(int(m_page->sides.size()));
      openTicket(side);
      typeOrder(side);
      keys(agreement());
    }
    for (int times = below(6); times > 0; --times) doAnything();
    readOpenAlerts();
    if (percent(20)) m_speed = 0;
    const int side = below(int(m_page->sides.size()));
    note("| now");
    typeLastOrder(side);
    keys(agreement());
  }
  void typeLastOrder(int side) {
    if (m_page->isGeneral && percent(25)) return typeFlashOrder(side);
    if (m_page->isGeneral && percent(25)) {
      openTicket(side);
      clickSegment("资金股份");
      pause();
      if (const QString code = clickRow(true); m_page->codes.contains(code)) return typeOrder(1, code);
    }
    openTicket(side);
    if (percent(30)) pause();
    if (!m_page->codes.isEmpty() && percent(40)) {
      const bool cancels = percent(20) && clickSegment("撤单");
      giveUpOrder(side);
      if (cancels) cancelOrders(), openTicket(side);
    }
    typeOrder(side);
  }
  void audit(int number) {
    const bool isTold =
        QTest::qWaitFor([&] { return !m_told.isEmpty(); }, 5000);  // after a check without an answer, too
    readAll();
    const testing::ScopedTrace trace(__FILE__, __LINE__,
                                     "order " + std::to_string(number) + ": " + m_deeds.join(' ').toStdString());
    std::vector<market::BookedOrder> all = market.ordersAfter(m_lastOrder);
    if (!all.empty()) m_lastOrder = all.back().number;
    for (const market::Seen& request : market.seenAfter(m_lastRequest)) {
      m_lastRequest = request.number;
      if (const auto transfer = transferOf(request)) all.push_back(*transfer);
    }
    for (const market::BookedOrder& booked : all) {
      ++m_booked[QString::fromStdString(booked.business)];
      if (std::ranges::any_of(m_typed, [&](TypedOrder& each) { return each.take(booked); })) continue;
      ADD_FAILURE() << "nobody typed " << booked.account << ' ' << booked.business << ' ' << booked.code << ' '
                    << booked.quantity << (booked.hasLimit ? " at " : " at the market's price, ") << booked.price
                    << " for the contract " << booked.contract;
    }
    EXPECT_TRUE(isTold) << "typed to its end, but neither asked about nor told of";
    m_confirmations.audit();
    EXPECT_EQ(m_confirmations.takeUnsent().join(u'|'), "") << "agreed to, but not sent";
  }

  Confirmations m_confirmations{market};
  AlertReader m_alerts{[this](const QString& text) { OnAlert(text); }};
  Watchdog m_watchdog;
  const Page* m_page = nullptr;
  std::vector<TypedOrder> m_typed;
  QStringList m_deeds;
  int m_delay = 0, m_speed = 0;   // of the broker's answers and from key to key, in milliseconds
  QString m_ordinary = kAccount;  // the active one
  QString m_told;                 // since the last order was typed
  int m_lastOrder = 0;
  std::size_t m_lastRequest = 0;
  QMap<QString, int> m_booked;  // so many of each business
};

}  // namespace

TEST_F(Typist, TradesWhatIsTyped) {
  const unsigned seed = argument(1, "1").toUInt();
  const int first = argument(3, "1").toInt(), last = first + argument(2, "1000").toInt();
  ASSERT_TRUE(logIn(kCreditAccount, kCredit) && logIn(kAccount));
  for (int number = first; number < last && !HasFatalFailure(); ++number) {
    std::seed_seq both{seed, unsigned(number)};
    dice.seed(both);
    m_watchdog.feed();
    settlePage(kPages[below(std::size(kPages))]);
    if (HasFatalFailure()) break;
    trade();
    audit(number);
    if (number % 50 != 0) continue;
    std::printf("seed %u: %d typed, booked:", seed, number - first + 1);
    for (const auto& [business, count] : m_booked.asKeyValueRange()) std::printf(" %d %s", count, qPrintable(business));
    std::puts("");
    std::fflush(stdout);
  }
  EXPECT_FALSE(m_booked.empty()) << "such a run proves nothing";
}
