// The lookup against the market and the broker on loopback: what it finds makes an order that the broker takes.
#include <gtest/gtest.h>

#include "settings/user_settings.h"
#include "support/centre_login.h"
#include "trading/ordering/lookup/security_lookup.h"
#include "trading/ordering/order_request.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"

namespace {

// The fixture is the login and the lookup's delegate in one. A test calls enter() first, starts a
// lookup with the fixture as delegate, lets finish() wait for the answers and may then pass the
// lookup to order(). A question to the user is parked in `question` until the test takes it.
struct LookupOnLoopback : testing::Test, vyr::test::CentreLogin, LookupDelegate {
  // Waits for the quote session, so that no test body starts a lookup while it is still
  // connecting.
  LookupOnLoopback() {
    bridge.ConnectSession(SessionType::quotes, ConnectedCallback(&screen, [this] { hasQuotes = true; }));
    waitUntil([&] { return hasQuotes; });
  }

  Answer shareholders() { return call(TradeFunction::shareholders, {{TradeField::paging, "P"}}); }

  // Builds the session by hand on a real login: the id comes from logIn(), the shareholder
  // accounts from the broker's own table. `side` decides which current funds account is set and
  // under which host type the core gets the session, so ticket kinds must be made for the same
  // side.
  void enter(const QString& account, HostType side) {
    connect();
    logIn(account);
    const auto session = std::make_shared<VyrTC50ClientInfo>();
    session->sessionid = sessionId;
    session->qsid = 999;
    session->m_bconlogflag = true;
    session->inputsave = {.account = account, .password = Password("123456")};
    session->khh = session->mainzjzh = {.account = account, .branchId = "1", .xyjyflag = int(side)};
    (side == HostType::credit ? session->curxyzjzh : session->curptzjzh) = account;
    // The accounts are in the session before the core gets it, since a lookup chooses among them.
    session->UpdateGdInfos(TradeResult::of(shareholders(), {}).table);
    core.AddClientInfo(session, side);
  }

  // The broker answers in the order of asking, so a call that comes back has all earlier answers before it.
  void finish(const SecurityLookup& lookup) {
    // A lookup that asks the user may have no funds yet, hence the second condition. After a mere
    // change of price the funds are already there, so this returns at once and the rounds below do
    // the waiting.
    waitUntil([&] { return !lookup.funds().isEmpty() || question; });
    // An answer can lead to another question, as the funds lead to one for the maximum, so a
    // single round could come back too early.
    for (int step = 0; step < 3; ++step) shareholders();
  }

  // Sends the lookup's own draft through the same steps as a ticket: settle it, work out the
  // quantity to send, build the request. An empty reason in the result means that the broker took
  // the order.
  TradeResult order(const SecurityLookup& lookup, const QString& quantity) {
    OrderDraft draft = lookup.draft();
    draft.counterparty.agreement = "7";
    draft = settled(draft);
    const OrderRequest request = orderRequestOf(draft, sentQuantity(draft, quantity));
    std::optional<TradeResult> ended;
    ticketRequest(draft.kind, draft.session, draft.shareholder)
        ->set(request.fields)
        .send(request.function, {&screen, [&](const TradeResult& result) { ended = result; }});
    // The callback writes to the local `ended` by reference, so the function must not return
    // before it has run.
    waitUntil([&] { return ended.has_value(); });
    return *ended;
  }

  void OnLookupChanged() override {}
  // Stays set until a test takes it with std::exchange; left in place, it would end the wait of
  // the next finish() at once.
  void OnChoiceNeeded(const TicketQuestion& asked) override { question = asked; }

  CustomSetting settings;
  VyrJyCoreV2 core{settings, bridge};
  std::optional<TicketQuestion> question;
  bool hasQuotes = false;
};

// One row of a board table. An empty quantity means that no order is sent; such rows give an exact
// maximum instead.
struct BoardCase {
  int type;
  QString code;
  QString found;  // market, account, decimals, unit
  QString quantity;
  qint64 maximum = -1;  // -1: whatever the money buys
};

// Cuts the account's description at its first space, so a row names the board and not the account
// number. Without an account an empty one is described, and the comparison fails instead of the
// access.
QString summaryOf(const SecurityLookup& lookup) {
  const KnownSecurity& security = lookup.security();
  return QString("%1 %2 %3 %4")
      .arg(security.market)
      .arg(lookup.describe(lookup.account().value_or(GDInfo())).section(u' ', 0, 0))
      .arg(security.decimals)
      .arg(security.unitWord);
}

// Runs each row with a fresh lookup, first for the newer generation and then for the older one,
// which has its lookup checked but sends no order.
void tryBoards(LookupOnLoopback& test, HostType side, const QList<BoardCase>& cases) {
  for (const TicketGeneration generation : {TicketGeneration::newer, TicketGeneration::older}) {
    for (const BoardCase& each : cases) {
      TicketKind kind = TicketKind::of(each.type, each.type, int(side));
      // Kinds with a board function are tried in the older generation only if they are connect
      // kinds.
      if (generation == TicketGeneration::older && kind.boardFunction() && !kind.isConnect()) continue;
      kind.generation = generation;
      SCOPED_TRACE(testing::Message() << each.type << ' ' << qPrintable(each.code) << " older " << kind.isOlder());
      SecurityLookup lookup(kind, test);
      // A failed assertion leaves this helper and with it the remaining rows; the trace above
      // tells which row it was.
      ASSERT_TRUE(lookup.start({.code = each.code}));
      test.finish(lookup);

      EXPECT_EQ(summaryOf(lookup), each.found);
      EXPECT_FALSE(lookup.security().name.isEmpty());
      EXPECT_GT(lookup.price().toDouble(), 0);
      // Without an exact figure the maximum need only cover the quantity that is ordered below.
      if (each.maximum < 0) {
        EXPECT_GE(lookup.maximum(), each.quantity.toLongLong());
      } else {
        EXPECT_EQ(lookup.maximum(), each.maximum);
      }
      if (kind.isOlder() || each.quantity.isEmpty()) continue;
      EXPECT_EQ(test.order(lookup, each.quantity).reason, "");
    }
  }
}

}  // namespace

TEST_F(LookupOnLoopback, FillsATicketOnEveryBoard) {
  enter("10001", HostType::ordinary);
  // A maximum of 0, as for 601398, is a real expectation and differs from the default of -1. The
  // 201 for 688001 shows that a quantity off the hundreds is taken there.
  tryBoards(*this, HostType::ordinary, {{0, "600000", "1 沪A 2 股", "100"},    {0, "000002", "0 深A 2 股", "100"},
                                        {0, "300001", "0 深A 2 股", "100"},    {0, "688001", "1 沪A 2 股", "201"},
                                        {0, "510300", "1 沪A 3 份", "100"},    {0, "159901", "0 深A 3 份", "100"},
                                        {0, "900901", "1 沪B 3 股", "100"},    {0, "920001", "2 京A 2 股", "100"},
                                        {0, "400001", "44 股转A 2 股", "100"}, {0, "019701", "1 沪A 3 张", "10"},
                                        {1, "000001", "0 深A 2 股", "", 1000}, {1, "300002", "0 深A 2 股", "", 2000},
                                        {1, "601398", "1 沪A 2 股", "", 0},    {1, "204001", "1 沪A 3 张", "10"},
                                        {1, "131810", "0 深A 3 张", "10"},     {60, "113001", "1 沪A 3 张", "10"},
                                        {60, "101901", "0 深A 3 张", "10"},    {40, "123001", "0 深A 3 张", "", 100},
                                        {27, "688001", "1 沪A 2 股", "200"},   {31, "00001", "71 沪HK 3 股", "200"},
                                        {34, "00001", "71 深HK 3 股", "200"},  {37, "400001", "44 股转A 2 股", "100"},
                                        {45, "920001", "2 京A 2 股", "100"},   {46, "920002", "2 京A 2 股", "", 0},
                                        {49, "920001", "2 京A 2 股", "100"},   {51, "400001", "44 股转A 2 股", "100"}});
}

TEST_F(LookupOnLoopback, FillsTheTicketsOfACreditAccount) {
  enter("20001", HostType::credit);
  tryBoards(*this, HostType::credit,
            {{0, "600000", "1 沪A 2 股", "100"},
             {1, "601398", "1 沪A 2 股", "", 3000},
             {2, "600000", "1 沪A 2 股", "100"},
             {3, "000002", "0 深A 2 股", "100"},
             {20, "600036", "1 沪A 2 股", "", 2000},
             {21, "000001", "0 深A 2 股", "100"},
             {23, "000001", "0 深A 2 股", "", 300}});
}

TEST_F(LookupOnLoopback, FindsIssuesThatHaveNoQuoteYet) {
  enter("10001", HostType::ordinary);
  // Three kinds of the same type 24, told apart by the fourth argument. All three are started
  // before the first finish(), so their questions are under way together.
  SecurityLookup lottery(TicketKind::of(24, 24, 0), *this), prepaid(TicketKind::of(24, 24, 0, 2), *this),
      inquiry(TicketKind::of(24, 24, 0, 5), *this);
  // The price comes with the start, as there is no quote to propose one; the quota of 1500 becomes
  // the maximum.
  lottery.start({.code = "732216", .name = "贝壳物流", .issuePrice = "9.80", .quota = 1500});
  prepaid.start({.code = "920101", .market = 2, .price = "8.50"});
  inquiry.start({.code = "400102", .market = 44, .price = "6.00"});
  for (const SecurityLookup* lookup : {&lottery, &prepaid, &inquiry}) finish(*lookup);
  EXPECT_EQ(lottery.maximum(), 1500);
  EXPECT_GE(prepaid.maximum(), 100);
  EXPECT_GE(inquiry.maximum(), 100);
  for (const SecurityLookup* lookup : {&lottery, &prepaid, &inquiry}) EXPECT_EQ(order(*lookup, "500").reason, "");
}

TEST_F(LookupOnLoopback, OrdersTheChosenOneOfTwoSecuritiesAndFollowsThePrice) {
  enter("10001", HostType::ordinary);
  SecurityLookup lookup(TicketKind::of(0, 0, 0), *this);
  lookup.start({.code = "163901"});
  finish(lookup);
  ASSERT_TRUE(question);
  EXPECT_EQ(std::exchange(question, {})->buttons, (QStringList{"深市  示范双用基金", "沪市  示范公司债", "取消"}));
  // Counts from 0 in the order of the buttons, so 1 is the Shanghai bond.
  lookup.choose(1);
  finish(lookup);
  EXPECT_EQ(summaryOf(lookup) + u' ' + lookup.security().name, "1 沪A 3 张 示范公司债");
  EXPECT_NEAR(lookup.price().toDouble(), 100, 10);

  // Two ways to name the bond without asking: by market, or by the shareholder account and
  // category that hold it. Either works only with isPicked; the same holding without it still
  // brings the question.
  const EnteredSecurity onPage{.code = "163901", .market = 1, .isPicked = true};
  EnteredSecurity held{.code = "163901", .shareholder = "A100010001", .category = AccountCategory::shanghaiA};
  lookup.start(held);
  finish(lookup);
  EXPECT_TRUE(std::exchange(question, {})) << "typed";
  held.isPicked = true;
  for (const EnteredSecurity& picked : {onPage, held}) {
    lookup.start(picked);
    finish(lookup);
    EXPECT_FALSE(question);
    EXPECT_EQ(lookup.security().name, "示范公司债");
  }

  lookup.start({.code = "600000"});
  finish(lookup);
  lookup.setPrice("16.00");
  lookup.finishPrice();
  finish(lookup);
  // At 16.00 these 62400 shares cost 998400, so the figure is that of the new price and not of the
  // proposed one.
  EXPECT_EQ(lookup.maximum(), 62400);
  EXPECT_EQ(lookup.priceTypes().size(), 3);
  EXPECT_EQ(lookup.security().upperLimit, 18.98);
}
