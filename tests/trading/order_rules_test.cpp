// The rules of ordering that are functions of values: quantities, prices, checks, the confirmation, the request.
#include "platform/base/xml_nodes.h"
#include "securities/price_cage.h"
#include "support/paths.h"
#include "trading/ordering/batch_order.h"
#include "trading/ordering/order_check.h"
#include "trading/ordering/order_flags.h"
#include "trading/ordering/order_request.h"
#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"
#include "trading/ordering/risk_notices.h"

namespace {

// Uses the type both as tag and as trade type, so the two cannot contradict each other; cases that
// need a mismatch call TicketKind::of themselves. An empty broker means that no broker's special
// rule applies.
TicketKind kindFor(int type, const QString& broker = {}, int host = 0) {
  TicketKind kind = TicketKind::of(type, type, host);
  kind.broker = broker;
  return kind;
}

// Works on a copy, so a kind can be used for the newer and the older ticket side by side.
TicketKind olderKind(TicketKind kind) {
  kind.generation = TicketGeneration::older;
  return kind;
}

// The two limits are what the price warnings are measured against: 18.98 and 15.53 pass, 19.00 is
// too high for a buy.
const TicketSecurity kMainShare{
    .code = "600000", .name = "蓝豆电子", .market = 1, .upperLimit = 18.98f, .lowerLimit = 15.53f};
// A mostQuantity of 0 sets no limit of its own; the quick buttons still stop at 100000 for this
// share.
const TicketSecurity kStarShare{
    .code = "688001", .market = 1, .isStar = true, .cageBound = 10.2f, .mostQuantity = 0, .buyQuantityStep = 1};
// One cageBound serves either side: it is the upper bound for a buy and the lower one for a sale,
// so 9.78 is too low to sell at.
const TicketSecurity kChiNextShare{.code = "300001", .isChiNext = true, .cageBound = 9.79f};
const TicketSecurity kBeijingShare{.code = "920001", .market = 2, .isBeijing = true};
const TicketSecurity kCagedInBeijing{.code = "920001", .market = 2, .isBeijing = true, .cageBound = 10.2f};
const TicketSecurity kRepurchase{.code = "204001", .market = 1, .isBond = true, .isRepurchase = true};
const TicketSecurity kBondInHands{.code = "113001", .market = 1, .isBond = true, .unit = QuantityUnit::hands};
// The same code as kBondInHands but counted in sheets, ten to a hand. The upper limit of 84 lies
// below the prices used with it, to show that conversion and put-back are not measured against it.
const TicketSecurity kBond{
    .code = "113001", .market = 1, .isBond = true, .upperLimit = 84, .unit = QuantityUnit::sheets};
const TicketSecurity kConnectShare{.code = "00001", .market = 71, .lot = 500};

// A draft that passes the checks for an ordinary buy, so that a case changes only what it is
// about. The quantity equals the maximum of 1000, which is just short of a warning, and parts of
// 300 make four orders of it. The session stays null; a test that needs one sets it.
OrderDraft draftFor(const TicketKind& kind, const TicketSecurity& security, const QString& price = "16.00",
                    const QString& quantity = "1000", int priceType = 0) {
  return {.kind = kind,
          .security = security,
          .typedCode = security.code,
          .shareholder = GDInfo{.gddm = "A1", .xwdm = "77", .zhlb = 1},
          .priceType = {priceType, priceType ? QString("其他") : QString("限价委托")},
          .price = price,
          .quantity = quantity,
          .partQuantity = "300",
          .maximum = 1000,
          .counterparty = {.agreement = "9"}};
}

}  // namespace

TEST(OrderQuantities, QuickButtonsGiveWhatCanBeOrdered) {
  // The maximum is divided first and then cut down to what the kind and board allow. A main board
  // buy of 1000 / 3 gives 333 and so 300. A star share needs at least 200, so 300 / 2 = 150 gives
  // 0, while 502 / 2 = 251 stays as it is. Type 33 takes only what is left over from whole lots:
  // 1450 with a lot of 500 gives 450, and 1000 gives 0. The older ticket cuts 650 to 600 despite
  // the lot of 500.
  const struct {
    TicketKind kind;
    TicketSecurity security;
    qint64 maximum, divisor, expected;
  } cases[] = {{kindFor(0), kMainShare, 1234, 1, 1200},
               {kindFor(3), kMainShare, 1234, 1, 1234},
               {kindFor(1), kMainShare, 50, 1, 50},
               {kindFor(46), {.code = "920001", .market = 2, .isBeijing = true}, 550, 1, 550},
               {kindFor(28), kStarShare, 150, 1, 150},
               {kindFor(0), kMainShare, 1000, 3, 300},
               {kindFor(0), kMainShare, 150, 2, 0},
               {kindFor(0), kStarShare, 300, 2, 0},
               {kindFor(0), kStarShare, 502, 2, 251},
               {kindFor(0), kStarShare, 150000, 1, 100000},
               {kindFor(0, "VUKA"), kStarShare, 150000, 1, 150000},
               {kindFor(0), kChiNextShare, 400000, 1, 300000},
               {kindFor(31), kConnectShare, 1600, 2, 500},
               {kindFor(31), {.code = "00001", .market = 71}, 1600, 2, 0},
               {kindFor(33), kConnectShare, 1450, 1, 450},
               {olderKind(kindFor(36)), kConnectShare, 450, 2, 225},
               {kindFor(33), kConnectShare, 1000, 1, 0},
               {olderKind(kindFor(31)), kConnectShare, 1300, 2, 600},
               {kindFor(24), kMainShare, 2600, 2, 1000}};
  // The loop variable has to be a reference into the array, as the case number is the distance
  // between the two addresses.
  for (const auto& each : cases)
    EXPECT_EQ((QuantityRules{each.kind, each.security}.share(each.maximum, int(each.divisor))), each.expected)
        << "case " << &each - cases;
}

TEST(OrderQuantities, ADebtIsBoughtBackWithNoMoreThanItsLastLot) {
  // Here the quantity is rounded up, as rounding down would leave a part of the debt: 230 becomes
  // 300. For a star share the minimum of 200 counts, but above it single shares do, so 501 stays
  // 501. No debt gives 0, not a lot.
  const QuantityRules main{kindFor(21), kMainShare}, star{kindFor(21), kStarShare};
  EXPECT_EQ((QList{main.leastToCover(0), main.leastToCover(230), main.leastToCover(300)}),
            (QList<qint64>{0, 300, 300}));
  EXPECT_EQ((QList{star.leastToCover(150), star.leastToCover(501)}), (QList<qint64>{200, 501}));
}

TEST(OrderQuantities, StepsFollowTheBoard) {
  // A maximum of 0 means that none is given. A step up stops at the maximum, so 900 goes to 950
  // and not to 1000, or at the board's own limit, as with 300000. A star share jumps from 0 to its
  // minimum of 200, then moves by one, and falls from 200 straight to 0. Type 33 stays below a
  // lot: with a maximum of 550 and a lot of 500 only 50 can be reached.
  const struct {
    TicketKind kind;
    TicketSecurity security;
    qint64 from, maximum, up, down;
  } cases[] = {
      {kindFor(0), kMainShare, 900, 950, 950, 800},      {kindFor(0), kStarShare, 0, 0, 200, 0},
      {kindFor(0), kStarShare, 200, 0, 201, 0},          {kindFor(0), kChiNextShare, 300000, 0, 300000, 299900},
      {kindFor(31), kConnectShare, 700, 0, 1200, 200},   {kindFor(0), kBondInHands, 10, 0, 20, 0},
      {kindFor(33), kConnectShare, 499, 0, 499, 498},    {kindFor(33), kConnectShare, 50, 550, 50, 49},
      {kindFor(0, "VUNE"), kBondInHands, 10, 0, 110, 0}, {kindFor(45), kBeijingShare, 100, 0, 101, 0},
      {kindFor(49), kBeijingShare, 1000, 0, 2000, 0},    {kindFor(50), kBeijingShare, 1000, 0, 1001, 999}};
  for (const auto& each : cases) {
    const QuantityRules rules{each.kind, each.security};
    EXPECT_EQ(rules.stepped(each.from, Step::up, each.maximum), each.up) << "case " << &each - cases;
    EXPECT_EQ(rules.stepped(each.from, Step::down, each.maximum), each.down) << "case " << &each - cases;
  }
}

TEST(OrderQuantities, TheLastPartsOfABatchAreLargeEnough) {
  // A last part below the board's minimum is evened out with the one before it. For 751 star
  // shares, 451 remain after the first 300; 300 and 151 would break the minimum of 200, so they
  // become 226 and 225. For 650 the remaining 350 cannot make two parts of 200 and goes out whole.
  // The Beijing share splits the same 350 into 175 and 175, while the main board lets the last 50
  // stand.
  const struct {
    TicketSecurity security;
    QString quantity;
    QList<qint64> parts;
  } cases[] = {{kMainShare, "1000", {300, 300, 300, 100}},
               {kMainShare, "650", {300, 300, 50}},
               {kStarShare, "800", {300, 300, 200}},
               {kStarShare, "751", {300, 226, 225}},
               {kStarShare, "650", {300, 350}},
               {kBeijingShare, "650", {300, 175, 175}}};
  for (const auto& each : cases) {
    BatchOrder batch(draftFor(olderKind(kindFor(66)), each.security, "16.00", each.quantity));
    // The count has to be right before any part is sent, as the confirmation shows it.
    EXPECT_EQ(batch.partCount(), each.parts.size()) << "case " << &each - cases;
    for (const qint64 part : each.parts) {
      EXPECT_EQ(batch.nextQuantity(), part) << "case " << &each - cases;
      // nextQuantity() moves on only when an outcome has been counted; after the last one it gives
      // 0, which ends the batch.
      batch.count({.outcome = TradeOutcome::done});
    }
    EXPECT_EQ(batch.nextQuantity(), 0);
  }
}

TEST(OrderPrices, StepsAndTypes) {
  // At a border between tiers the direction decides: from 10 a step down takes 0.01 of the lower
  // tier and a step up 0.02 of the upper one. Above the last tier, at 25, its 0.02 goes on. Type 0
  // ignores the tiers and moves 4.016 by the smallest unit of three decimals.
  TicketSecurity tiered = kConnectShare;
  tiered.decimals = 3;
  tiered.priceTiers = {{0.5, 10, 0.01}, {10, 20, 0.02}};
  EXPECT_EQ(
      (QStringList{
          steppedPrice(kindFor(0), kMainShare, "", Step::up), steppedPrice(kindFor(0), kMainShare, "0.00", Step::down),
          steppedPrice(kindFor(0), kMainShare, "999998.99", Step::up),
          steppedPrice(kindFor(0), tiered, "4.016", Step::up), steppedPrice(kindFor(31), tiered, "10", Step::down),
          steppedPrice(kindFor(31), tiered, "10", Step::up), steppedPrice(kindFor(31), tiered, "25", Step::up)}),
      (QStringList{"0.01", "0.00", "999999.00", "4.017", "9.990", "10.020", "25.020"}));

  // Joined in the order given, so the test also holds the sequence of the choices, as in "3,2".
  const auto codes = [](const TicketKind& kind, const TicketSecurity& security) {
    QStringList all;
    for (const PriceType& type : priceTypesOf(kind, security)) all << QString::number(type.code);
    return all.join(',');
  };
  EXPECT_EQ((QStringList{codes(kindFor(0), kMainShare), codes(kindFor(0), kStarShare), codes(kindFor(1), kChiNextShare),
                         codes(kindFor(0, "VUGE"), kStarShare), codes(kindFor(2), kStarShare),
                         codes(kindFor(3), kChiNextShare), codes(kindFor(27), kStarShare),
                         codes(kindFor(31), kConnectShare), codes(kindFor(45), kBeijingShare)}),
            (QStringList{"0,4,6", "0,1,2,4,6,10", "0,1,2,3,4,5,10", "0,1,2,4,6", "0,1,2,4,6", "0", "10", "3,2", "0"}));
}

TEST(OrderChecks, TheFirstFaultIsNamed) {
  // The draft comes by value and is returned after the change, so buy can serve several cases
  // unchanged.
  const auto changed = [](OrderDraft draft, auto change) { return change(draft), draft; };
  const auto typedInSheets = [](OrderDraft draft) { return draft.quantityTypedIn = QuantityUnit::sheets, draft; };
  const OrderDraft buy = draftFor(kindFor(0), kMainShare);
  // An empty text means that the draft is accepted. Price type 4 needs no price on the main board
  // but a protective limit on a star share, and a price type that the ticket does not offer, such
  // as 3 for kMainShare, is named before the missing price. A quantity typed in sheets is refused
  // only where the security now counts in hands, since the same number would then mean ten times
  // as much.
  const std::pair<OrderDraft, QString> cases[] = {
      {draftFor(kindFor(0), kMainShare, "999999.96"), {}},
      {draftFor(kindFor(0), kMainShare, "", "100", 4), {}},
      {draftFor(kindFor(8, {}, 1), kMainShare, ""), {}},
      {changed(buy, [](auto& draft) { draft.typedCode = "600001"; }), "输入完整的股票代码!"},
      {changed(buy, [](auto& draft) { draft.shareholder.reset(); }), "请选择对应的股东!"},
      {draftFor(kindFor(0), kMainShare, "", "100", 3), "请选择报价方式!"},
      {draftFor(kindFor(0), kMainShare, "999999.99"), "请输入有效的交易价格!"},
      {draftFor(kindFor(0), kMainShare, "1e2"), "请输入有效的交易价格!"},
      {draftFor(kindFor(0), kStarShare, "", "200", 4), "请输入保护限价!"},
      {draftFor(kindFor(27), kStarShare, "", "200", 10), "请输入委托价格!"},
      {draftFor(kindFor(31), kConnectShare, "", "500", 3), "请输入委托价格!"},
      {draftFor(kindFor(0), kMainShare, "16.00", "-100"), "请输入委托数量!"},
      {draftFor(olderKind(kindFor(66, "VUKA")), kMainShare), "单笔数量不能少于1000股!"},
      {changed(draftFor(olderKind(kindFor(66)), kBond), [](auto& draft) { draft.partQuantity = "9"; }),
       "单笔数量不能少于10张!"},
      {changed(draftFor(olderKind(kindFor(66)), kBond), [](auto& draft) { draft.partQuantity = "20"; }), {}},
      {draftFor(kindFor(2, "VETU", 1), kMainShare), "您未勾选承诺，无法继续交易!"},
      {draftFor(kindFor(0, {}, 1), kBeijingShare), "暂不支持北交所信用交易!"},
      {changed(draftFor(kindFor(49), kBeijingShare), [](auto& draft) { draft.counterparty = {}; }), "请输入约定序号!"},
      {draftFor(kindFor(49), kMainShare), "本菜单不支持该证券代码委托!"},
      {draftFor(TicketKind::of(24, 24, 0, 2), kMainShare), "本菜单不支持该证券代码委托!"},
      {typedInSheets(draftFor(kindFor(60), kBondInHands)), "交易单位已变为手(1手=10张),请重新输入数量!"},
      {typedInSheets(buy), {}},
      {draftFor(TicketKind::of(1, 0, 1), kMainShare), "本菜单的买卖方向配置有误,无法委托!"},
      {draftFor(kindFor(24), {}), "请输入股票代码"},
      {OrderDraft{.kind = kindFor(22, {}, 1), .repayment = {"0.0009"}}, "请输入正确的还款金额"}};
  // No fault at all becomes an empty message through value_or, so accepted and refused drafts
  // share one comparison.
  for (const auto& each : cases)
    EXPECT_EQ(PredoBuySell(settled(each.first)).value_or(InputFault{}).message, each.second) << &each - cases;
}

TEST(OrderConfirmation, NamesTheOrderAndWarns) {
  // Settled first, as it is for sending: the quantity "01100" is shown as 1100 and the price ".5"
  // as 0.5.
  const auto textOf = [](const OrderDraft& draft) { return confirmationOf(settled(draft)).text.plain(); };
  // Two reasons apply at once, 19.00 above the limit of 18.98 and 1100 above the maximum of 1000,
  // and they have to share one closing sentence.
  EXPECT_EQ(
      textOf(draftFor(kindFor(0), kMainShare, "19.00", "01100")),
      "请确认以下信息:\n\n操作类别:   买入\n股票代码:   600000 蓝豆电子\n报价方式:   限价委托\n委托价格:   19.00 元\n"
      "委托数量:   1100 股\n股东代码:   沪A A1\n\n(如果股东代码有误，请选择正确的股东代码.)\n\n"
      "买入价格高于涨停价,买入数量大于最大可买,交易可能不会成功!");

  OrderDraft ofThreeLines = draftFor(kindFor(0), kMainShare, "18.98");
  // A run of line breaks in a name has to shrink to one space, or the name would look like further
  // lines of the confirmation.
  ofThreeLines.security.name = "蓝\r\n\n豆";
  // Each case names a text that must be there and one that must not. Prices exactly at a limit do
  // not warn. The two VOLK amounts fit value times 1.004 plus 1: 10000 gives 10041.00, and without
  // a price the upper limit counts, so 18980 gives 19056.92. Types 27 and 49 may go beyond the
  // cage without a warning.
  const struct {
    OrderDraft draft;
    QString has, lacks;
  } cases[] = {{draftFor(kindFor(0), kMainShare, "18.98"), "18.98 元", "不会成功"},
               {draftFor(kindFor(0), kMainShare, ".5"), " 0.5 元", " .5"},
               {ofThreeLines, "600000 蓝 豆\n报价方式", "不会成功"},
               {draftFor(kindFor(1), kMainShare, "15.53"), "卖出", "不会成功"},
               {draftFor(kindFor(0), kMainShare, "", "100", 4), "委托数量:   100 股", "价格"},
               {draftFor(kindFor(0), kStarShare, "10.21", "200", 4), "保护限价高于委托上限价,", "102%"},
               {draftFor(kindFor(0), kStarShare, "10.20"), "买入科创板股票的委托价格高于基准价格的102%,", "不会成功"},
               {draftFor(kindFor(27), kStarShare, "10.21", "200", 10), "委托价格:   10.21 元\n", "不会成功"},
               {draftFor(kindFor(1), kChiNextShare, "9.78"), "卖出价格低于委托下限价,", "102%"},
               {draftFor(kindFor(2, "VOLK", 1), kMainShare, "10.00"), "约为10041.00元", "担保品"},
               {draftFor(kindFor(2, "VOLK", 1), kMainShare, "", "1000", 4), "约为19056.92元", "1005"},
               {draftFor(kindFor(8, {}, 1), kMainShare, "", "1001"), "划入数量大于最大可划交易", "报价方式"},
               {draftFor(kindFor(31), kConnectShare, "50.00", "500", 3), "50.00 港元", "保护"},
               {draftFor(kindFor(49, "VUKA"), kBeijingShare), "约定序号:   9", "报价方式"},
               {draftFor(kindFor(49), kCagedInBeijing, "10.30"), "委托价格:   10.30 元", "委托上限价"},
               {draftFor(kindFor(40), kBond, "98.40", "10"), "委托数量:   10 张", "价"},
               {draftFor(kindFor(41), kBond, "100.00", "10"), "委托价格:   100.00 元", "不会成功"},
               {draftFor(kindFor(1), kRepurchase, "2.100", "10"), "委托价格:   2.100 %", "元"},
               {draftFor(kindFor(60), kBondInHands, "100", "5"), "5 手", "50"},
               {draftFor(olderKind(kindFor(66)), kMainShare), "300 股 (共4笔)", "不会成功"}};
  for (const auto& [draft, has, lacks] : cases)
    EXPECT_TRUE(textOf(draft).contains(has) && !textOf(draft).contains(lacks)) << textOf(draft).toStdString();

  const auto session = std::make_shared<VyrTC50ClientInfo>();
  session->m_strzghstip = "不能撤回!";
  // The session's warning has to come last for both conversion and put-back, and as a paragraph
  // marked as a warning.
  for (const int type : {40, 41}) {
    OrderDraft draft = draftFor(kindFor(type), kBond);
    draft.session = session;
    const AlertText::Paragraph last = confirmationOf(draft).text.paragraphs().back();
    EXPECT_TRUE(last.warns && last.text == "不能撤回!") << type;
  }
}

TEST(OrderConfirmation, CallsAnUnknownMaximumUnknown) {
  OrderDraft draft = draftFor(kindFor(0), kMainShare);
  // An unset maximum is not taken for 0, which would claim that the quantity is too large; the
  // text says that it is unknown.
  draft.maximum.reset();
  EXPECT_TRUE(confirmationOf(draft).text.plain().endsWith("\n最大可委托数量未知,交易可能不会成功!"));
}

TEST(OrderConfirmation, APriceAtTheCageIsInsideIt) {
  // The security has no price limits, and quantity and maximum are both 1000, so the cage is the
  // only possible cause of a warning. One tick is 0.01, hence the division by 100.
  const auto warns = [](int type, double bound, double ticksBeyond) {
    TicketSecurity security = kChiNextShare;
    security.cageBound = bound;
    const QString price = QString::number(bound + ticksBeyond / 100, 'f', 2);
    return confirmationOf(draftFor(kindFor(type), security, price)).text.plain().contains("不会成功");
  };
  // Goes through every cent from 1.00 to 99.99, because a bound worked out in floating point may
  // fall slightly beside the price that is typed as text. The bound itself must pass and one tick
  // beyond must warn, upwards for a buy and downwards for a sale. ASSERT ends the test at the
  // first bad price.
  for (int fen = 100; fen <= 9999; ++fen) {
    const float reference = float(fen) / 100;
    const auto cage =
        securities::protectivePrices(0, securities::cageBoardOf(0, "300001"), {.bid = reference, .ask = reference});
    ASSERT_FALSE(warns(0, cage.highestBuy, 0) || warns(1, cage.lowestSell, 0)) << fen;
    ASSERT_TRUE(warns(0, cage.highestBuy, 1) && warns(1, cage.lowestSell, -1)) << fen;
  }
}

// What every broker gets is held against the broker on loopback, in end_to_end/order_kinds_test.cpp.
TEST(OrderRequests, WhatSingleBrokersAndTheOlderTicketSend) {
  OrderDraft ofMenu = draftFor(kindFor(0, "VETU"), kStarShare);
  ofMenu.kind.menuFeatureID = "MAC.Menu";
  OrderDraft inquiry = draftFor(TicketKind::of(24, 24, 1, 5), {.code = "400102", .market = 44, .isNeeq = true});
  // 999999999 hands make 9999999990 sheets, more than 32 bits hold, so the quantity needs a wider
  // type. A menu entry does not replace an empty 362: "362=" expects the field to be sent without
  // a value, whereas "173" expects no field. For VUKA the same order goes out with 130=1 from the
  // newer ticket and 130=103 from the older one.
  const struct {
    OrderDraft draft;
    int function;
    QStringList fields;  // "173" alone: not sent
  } cases[] = {{draftFor(kindFor(60), kBondInHands, "100", "999999999"), 202, {"144=9999999990"}},
               {draftFor(kindFor(1), kMainShare), 202, {"173=77"}},
               {draftFor(kindFor(1, "VUJI"), kMainShare), 202, {"173"}},
               {draftFor(kindFor(0, "VUJI"), kStarShare), 202, {"130=0"}},
               {draftFor(kindFor(0, "VOLK"), kMainShare), 202, {"362=PC.Stock.Buy"}},
               {draftFor(kindFor(0, "VIBU", 1), kMainShare), 202, {"110=7", "130=0"}},
               {draftFor(kindFor(1, "VERU", 1), kMainShare), 202, {"130=16", "110"}},
               {draftFor(kindFor(60, {}, 1), kBondInHands), 202, {"130=0"}},
               {draftFor(TicketKind::of(1, 26, 1), kStarShare), 202, {"130=1"}},
               {draftFor(kindFor(27, "VETU", 1), kStarShare, "10", "200", 10), 1384, {"130=102"}},
               {draftFor(kindFor(0, "VUMO"), kStarShare), 1384, {"1217=SDX.ORDER"}},
               {draftFor(kindFor(1, "VUGE"), kChiNextShare, "10", "200", 10), 202, {"130=103"}},
               {draftFor(kindFor(1, "VUKA"), kChiNextShare, "10", "200", 10), 202, {"130=1"}},
               {draftFor(olderKind(kindFor(1, "VUKA")), kChiNextShare, "10", "200", 10), 202, {"130=103"}},
               {draftFor(olderKind(kindFor(45)), kBeijingShare, "10", "200", 4), 202, {"130=67", "397=6"}},
               {draftFor(olderKind(kindFor(67, "VETU")), kStarShare), 1384, {"130=1", "362=MAC.Stock.Sell"}},
               {draftFor(kindFor(24, "VUTE"), kMainShare), 202, {"130=58"}},
               {OrderDraft{.kind = kindFor(22, "VUKA", 1), .repayment = {"5.5"}}, 202, {"144=5.5", "145=0.00"}},
               {ofMenu, 1384, {"362="}},
               {inquiry, 202, {"130=62", "362=MAC.Credit.NewGZXJWT"}}};
  for (const auto& each : cases) {
    const OrderDraft draft = settled(each.draft);
    // The request is built from the settled draft, and sentQuantity does the change from hands to
    // sheets.
    const OrderRequest request = orderRequestOf(draft, sentQuantity(draft, draft.quantity));
    EXPECT_EQ(request.function, each.function) << "case " << &each - cases;
    for (const QString& expected : each.fields) {
      const QString id = expected.section('=', 0, 0);
      const auto field = std::ranges::find(request.fields, id.toInt(), &RequestField::fieldId);
      // A field that is missing yields its bare number and one that is there yields "id=value", so
      // absent and empty fields cannot be confused.
      EXPECT_EQ(field == request.fields.end() ? id : id + '=' + field->value, expected) << "case " << &each - cases;
    }
  }
}

TEST(OrderRequests, ConversionAndPutBackAreAskedAboutUnderOtherFlagsThanTheyAreOrdered) {
  // The first row spells out std::tuple, which gives the list its element type; the second row is
  // converted to it.
  for (const auto& [type, asked, ordered] : {std::tuple{40, 5, 0}, {41, 6, 1}}) {
    EXPECT_EQ(GetBsFlag(kindFor(type), kBondInHands, 0), asked);
    EXPECT_EQ(orderFlagOf(draftFor(kindFor(type), kBondInHands)), ordered);
  }
}

// The side comes from the first number of a run tag, the flag of a credit order from the second.
TEST(OrderRequests, EveryShippedTicketOrdersOnTheSideOfItsTitle) {
  const auto file = XmlDocument::read(QString::fromStdString(sourceFolder()) + "/resources/home/syscfg/UIConfig.xml");
  int tickets = 0;
  // Picks the tickets by their ID anywhere in the shipped file, so a newly added ticket is covered
  // without a change here.
  for (const auto& item : file.root().select("//Item[contains(@ID, 'Buy') or contains(@ID, 'Sell')]")) {
    const QString title = item.GetAttributeStringValue("Title");
    const QStringList numbers = item.GetAttributeStringValue("RunTag").split(',');
    SCOPED_TRACE(title.toStdString());
    // value() gives an empty text for a number that the tag lacks, and toInt() makes 0 of it, so
    // short tags are read without a special case.
    TicketKind kind = TicketKind::of(numbers.value(0).toInt(), numbers.value(1).toInt(), numbers.value(2).toInt(),
                                     numbers.value(5).toInt());
    if (!item.GetAttributeStringValue("ID").endsWith("2022")) kind = olderKind(kind);
    ++tickets;
    EXPECT_EQ(kind.tag, kind.tradeType);
    EXPECT_EQ(kind.IsBuyGn(), title.contains("买") || title.contains("申购") || title.contains("询价"));
    // The flag may depend on the price type, so a limit order and type 4 are both tried.
    // Conversion and put-back are let off, as their order flags of 0 and 1 do not follow the side
    // of the ticket.
    for (const int priceType : {0, 4})
      EXPECT_FALSE(contradictsSide(kind, orderFlagOf(draftFor(kind, kMainShare, "1", "1", priceType))) &&
                   !kind.isConversionOrPutBack());
  }
  // Without this a wrong path or a selection that finds nothing would let the loop pass without
  // checking a ticket.
  EXPECT_GT(tickets, 40);
}

TEST(RiskNotices, ARuleForTheCodeGoesBeforeRanges) {
  // The first character switches the whole list on, and # parts the rules. Code 600500 lies in the
  // range and warns only if its name holds one of the listed words. For 600001 its own rule is
  // switched off, and that silences the range too, although the name would match. The rule of
  // 600002 has no words and so warns for any name, while 600003 needs *ST in it. Without the
  // leading 1 even 600002 gets no text.
  const QString rules =
      "1#600000@600999@退市@@1@退,整理#600001@600001@off@@0#600002@600002@own@@1#600003@600003@st@@1@@*ST#";
  EXPECT_EQ((QStringList{riskWarningFor(rules, "600500", "蓝豆退"), riskWarningFor(rules, "600500", "蓝豆"),
                         riskWarningFor(rules, "601000", "蓝豆退"), riskWarningFor(rules, "600001", "蓝豆退"),
                         riskWarningFor(rules, "600002", "蓝豆"), riskWarningFor(rules, "600003", "*ST蓝豆"),
                         riskWarningFor(rules, "600003", "蓝豆"), riskWarningFor(rules.mid(1), "600002", "蓝豆")}),
            (QStringList{"退市", "", "", "", "own", "st", "", ""}));
}
