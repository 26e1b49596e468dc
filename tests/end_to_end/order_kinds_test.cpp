// Every kind of order: exactly these fields reach the broker, and the broker takes them.
#include <set>

#include "support/live_ticket.h"

namespace {

// One row of the tables below: what is typed into the ticket and the request that must come of it.
// The expected fields stand in ascending order of their numbers, because fieldsSeen() lists them
// from a map; a new field has to be put in its place.
struct OrderKind {
  int type;  // also the tag
  QString code, quantity;
  int function;
  QString fields;      // all but those of the login, by their numbers; P stands for the price
  // With -1 no price type matches, and the ticket keeps the one it starts with.
  int priceType = -1;  // the first one
  int subscription = 0;
  QString price{};  // the one that the ticket proposes
};

struct OrderKinds : testing::Test, ProgramFixture {
  OrderKinds() { market.run("quiet"); }

  // Turns the last request of this function into text such as "130=0 140=600000 145=P", to be
  // compared as a whole, so a field too many fails like a missing one. The price is replaced only
  // in field 145 and only when it equals the ticket's; a market order that carries 1.000 shows
  // that number.
  QString fieldsSeen(int function, const QString& price) {
    const std::set<int> ofLogin{120, 121, 123, 134, 361, 800, 1203, 1206, 1207, 1235, 1248, 1251, 1292};
    const std::vector<market::Seen> requests = market.seen({.function = function});
    QStringList fields;
    // With no request the map is empty and so is the text, which fails the comparison instead of
    // reading from an empty list.
    for (const auto& [id, text] : requests.empty() ? std::map<int, std::string>() : requests.back().fields) {
      const QString value = QString::fromStdString(text);
      // Field 110 is left out when it starts with a digit, except for the values 6 and 7, which
      // like E and N belong to the kind of order. It must not be empty, as its first character is
      // read.
      if (!ofLogin.contains(id) && !(id == 110 && value.front().isDigit() && value != "6" && value != "7"))
        fields << QString::number(id) + '=' + (id == 145 && value == price ? QString("P") : value);
    }
    return fields.join(' ');
  }

  void orderEach(HostType side, const std::vector<OrderKind>& kinds) {
    for (const OrderKind& each : kinds) {
      SCOPED_TRACE(testing::Message() << "type " << each.type << ", " << each.code.toStdString());
      TicketKind kind = TicketKind::of(each.type, each.type, int(side), each.subscription);
      if (each.type >= int(TradeType::batchBuy)) kind.generation = TicketGeneration::older;
      LiveTicket ticket(kind);
      SecurityLookup& lookup = ticket.lookup;
      // Kinds without a code, such as 22 and 43, have nothing to look up and go straight to the
      // draft.
      if (!each.code.isEmpty()) EXPECT_TRUE(ticket.lookUp(each.code));
      const QList<PriceType> types = lookup.priceTypes();
      if (!each.price.isEmpty()) lookup.setPrice(each.price);
      // Read before the price type is chosen, because that choice can change the price. It is what
      // P stands for in the comparison.
      const QString price = lookup.price();
      if (const auto type = std::ranges::find(types, each.priceType, &PriceType::code); type != types.end()) {
        lookup.selectPriceType(int(type - types.begin()));
        // These shares need a price even in a market order, so it is put back after the choice of
        // type. Hence 688001 is sold with 145=P and 166=4, while 300001 is bought with 145=1.000
        // and 166=4.
        if (lookup.security().isStar) lookup.setPrice(price);
      }

      // One draft is filled for all kinds, and each must send only its own part of it: the
      // counterparty appears as 244, 242 and 241 in block orders, the transfer as 244, 242, 245
      // and 298. A value that strays into another kind shows up as an extra field.
      OrderDraft draft = ticket.draft(each.quantity);
      // Batch orders are split into parts of this size, and fieldsSeen() looks at the last one.
      // 1000 shares go out as 300, 300, 300 and 100, so the table expects 144=100; 600 go out as
      // twice 300, so it expects 144=300.
      draft.partQuantity = "300";
      draft.repayment.amount = each.quantity;
      draft.counterparty = {"0900040001", "123", "77"};
      draft.transfer = {false, "A100020002", "555", "1", "20002", Password("123456")};
      if (kind.is(TradeType::subscription)) draft.price = price;
      const QString told = ticket.order(draft);
      // Checked apart from the fields, because a request can look right and still be refused by
      // the broker.
      EXPECT_TRUE(told.contains("已提交") && !told.contains("失败")) << told.toStdString();
      EXPECT_EQ(fieldsSeen(each.function, price), each.fields);
    }
  }
};

}  // namespace

TEST_F(OrderKinds, OfAnOrdinaryAccount) {
  // The orders really go through, so the account needs money for the purchases and enough of each
  // security for the sales.
  market.run("account 10001 funds=90000000 688001=1000 920001=90000 400001=90000 00001=1050 113001=100");
  ASSERT_TRUE(launch() && logInAtBroker(*this, "10001"));
  // Appends what these orders have in common: the name of the feature in 362 and the constant
  // 1302. Both have higher numbers than the fields in the rows, which keeps the ascending order.
  const auto plain = [](const char* fields, const char* feature) {
    return QString("%1 362=MAC.Stock.%2 1302=39").arg(QLatin1String(fields), QLatin1String(feature));
  };
  // Builds the fields for the codes starting with 4 and 9. The first digit chooses field 125:
  // 920001 gives 60 and 400001 gives 12. Block orders add the counterparty, and purchases add 1217
  // and 1307. The comma after SDX.ORDER is part of that value, since fieldsSeen() puts only blanks
  // between fields.
  const auto onBoard = [](int flag, const QString& code, const QString& feature, bool buys, bool isBlock = false) {
    return QString("125=%1 130=%2 133=0 140=%3 144=1000 145=P 166=0 ")
               .arg(code[0] == '9' ? 60 : 12)
               .arg(flag)
               .arg(code) +
           (isBlock ? QString("241=77 242=123 244=0900040001 ") : QString()) + "362=MAC.Stock." + feature + " 397=6 " +
           (buys ? QString("1217=SDX.ORDER, 1302=39 1307=SKIPTOMODEL") : QString("1302=39"));
  };
  // clang-format off
  orderEach(HostType::ordinary, {
    {0, "600000", "100", 202, plain("125=1 130=0 133=0 140=600000 144=100 145=P 166=0", "Buy")},
    {1, "000001", "100", 202, plain("125=0 130=1 133=0 140=000001 144=100 145=P 166=0 173=00001", "Sell")},
    {0, "300001", "100", 202, plain("125=0 130=67 133=0 140=300001 144=100 145=1.000 166=4", "Buy"), 4},
    {0, "900901", "100", 202, plain("125=3 130=0 133=0 140=900901 144=100 145=P 166=0", "Buy")},
    {1, "204001", "1000", 202, plain("125=1 130=1 133=2 140=204001 144=1000 145=P 166=0 173=00001", "Sell")},
    {0, "688001", "201", 1384, "125=1 130=0 140=688001 144=201 145=P 166=0 362=MAC.Stock.Buy 1307=SKIPTOMODEL"},
    {1, "688001", "200", 1384, "125=1 130=68 140=688001 144=200 145=P 166=4 362=MAC.Stock.Sell 1307=SKIPTOMODEL", 4},
    {27, "688001", "200", 1384, "125=1 130=102 140=688001 144=200 145=P 166=10 362=MAC.Stock.Kcb_phdjmr 1307=SKIPTOMODEL"},
    {28, "300002", "100", 202, plain("125=0 130=103 133=0 140=300002 144=100 145=P 166=10", "Kcb_phdjmc")},
    {31, "00001", "400", 1450, "113=1 125=40 130=0 140=00001 144=400 145=P 166=3 234=0 362=MAC.StockHGT.Buy 397=8 1217=SDX.ORDER 1307=SKIPTOMODEL"},
    {32, "00001", "400", 1450, "113=1 125=40 130=1 140=00001 144=400 145=P 166=3 234=0 362=MAC.StockHGT.Sell 397=8 1307=SKIPTOMODEL"},
    {33, "00001", "50", 1450, "113=1 125=40 130=1 140=00001 144=50 145=P 166=0 234=1 362=MAC.StockHGT.SellLG 397=8 1307=SKIPTOMODEL"},
    {34, "00001", "400", 1450, "113=1 125=41 130=0 140=00001 144=400 145=P 166=3 234=0 362=MAC.StockSGT.Buy 397=8 1217=SDX.ORDER 1307=SKIPTOMODEL"},
    {37, "400001", "1000", 202, onBoard(0, "400001", "NewGZBuy", true)},
    {38, "400001", "1000", 202, onBoard(1, "400001", "NewGZSell", false)},
    {39, "400001", "1000", 202, onBoard(94, "400001", "bj_phdzjymr", true, true)},
    {44, "400001", "1000", 202, onBoard(95, "400001", "bj_phdzjymc", false, true)},
    {51, "400001", "1000", 202, onBoard(91, "400001", "bj_hbqrmr", true, true)},
    {52, "400001", "1000", 202, onBoard(92, "400001", "bj_hbqrmc", false, true)},
    {53, "400001", "1000", 202, onBoard(99, "400001", "bj_jhjjmr", true)},
    {54, "400001", "1000", 202, onBoard(100, "400001", "bj_jhjjmc", false)},
    {0, "920001", "1000", 202, onBoard(0, "920001", "Buy", true)},
    {45, "920001", "1000", 202, onBoard(0, "920001", "NewGZBuy_bjs", true)},
    {46, "920001", "1000", 202, onBoard(1, "920001", "NewGZSell_bjs", false)},
    {47, "920001", "1000", 202, onBoard(94, "920001", "bj_phdzjymr_bjs", true, true)},
    {48, "920001", "1000", 202, onBoard(95, "920001", "bj_phdzjymc_bjs", false, true)},
    {49, "920001", "1000", 202, onBoard(91, "920001", "bj_hbqrmr_bjs", true, true)},
    {50, "920001", "1000", 202, onBoard(92, "920001", "bj_hbqrmc_bjs", false, true)},
    {55, "920001", "1000", 202, onBoard(99, "920001", "bj_jhjjmr_bjs", true)},
    {56, "920001", "1000", 202, onBoard(100, "920001", "bj_jhjjmc_bjs", false)},
    {57, "920001", "1000", 202, onBoard(0, "920001", "bj_yxmr_bjs", true).replace("1302", "1223=1 1302")},
    {58, "920001", "1000", 202, onBoard(1, "920001", "bj_yxmc_bjs", false)},
    {40, "123001", "10", 204, "110=E 125=0 130=0 140=123001 144=10 145=P 362=MAC.Stock.Kzzzg"},
    {41, "123001", "10", 204, "110=E 125=0 130=1 140=123001 144=10 145=P 362=MAC.Stock.Zqhs"},
    {60, "113001", "10", 202, "125=1 130=0 133=2 140=113001 144=10 145=P 166=0 362=PC.Stock.ppcjmr_sz 578=78 1217=SDX.ORDER, 1223=1 1302=39 1307=SKIPTOMODEL"},
    {61, "113001", "10", 202, "125=1 130=1 133=2 140=113001 144=10 145=P 166=0 362=PC.Stock.ppcjmc_sz 578=78 1217=SDX.ORDER, 1223=1 1302=39 1307=SKIPTOMODEL"},
    {24, "732216", "500", 202, plain("125=1 130=0 133=0 140=732216 144=500 145=P 166=0", "singlexgsg"), -1, 0, "9.80"},
    {24, "920101", "1000", 202, onBoard(58, "920101", "NewGZIPO_bjs", true), -1, 2, "8.50"},
    {24, "920102", "1000", 202, onBoard(62, "920102", "NewGZXJWT_bjs", true), -1, 3, "12.00"},
    {24, "400101", "1000", 202, onBoard(58, "400101", "NewGZIPOex", true), -1, 4, "5.20"},
    {24, "400102", "1000", 202, onBoard(62, "400102", "NewGZXJWT", true), -1, 5, "6.00"},
    {66, "600000", "1000", 202, plain("125=1 130=0 133=0 140=600000 144=100 145=P 166=0", "SingleBuyLots")},
    {67, "600036", "600", 202, plain("125=1 130=1 133=0 140=600036 144=300 145=P 166=0", "SingleSellLots")}});
  // clang-format on
}

TEST_F(OrderKinds, OfACreditAccount) {
  // The bonds are there for the sale of 113001 in the table.
  market.run("account 20001 113001=100");
  ASSERT_TRUE(launch() && logInAtBroker(*this, "20001", "信用资金账号"));
  // Shared by the rows for moving collateral and for repaying in cash, and appended because these
  // numbers are the highest. In the collateral row the password from the draft reads *** in field
  // 158, as the market reports it, and the price stays 0.00 because it isn't the ticket's.
  const QString creditSystem = " 1302=39 5250=20001 5251=1 5260=0 5265=XYJY";
  // clang-format off
  orderEach(HostType::credit, {
    {0, "600000", "100", 202, "110=6 125=1 130=0 133=0 140=600000 144=100 145=P 166=0 362=MAC.Credit.dbpmr 1302=39"},
    {0, "600000", "100", 202, "110=6 125=1 130=67 133=0 140=600000 144=100 145=1.000 166=4 362=MAC.Credit.dbpmr 1302=39", 4},
    {0, "688001", "200", 202, "110=6 125=1 130=0 133=0 140=688001 144=200 145=P 166=0 362=MAC.Credit.dbpmr 1302=39"},
    {1, "601398", "100", 202, "125=1 130=1 133=0 140=601398 144=100 145=P 166=0 173=00001 362=MAC.Credit.dbpmc 1302=39"},
    {2, "600000", "100", 202, "110=N 125=1 130=69 133=0 140=600000 144=100 145=P 166=0 362=MAC.Credit.Rzbuy 1302=39"},
    {3, "600000", "100", 202, "125=1 130=70 133=0 140=600000 144=100 145=P 166=0 362=MAC.Credit.Rqsell 1302=39"},
    {20, "601398", "100", 202, "110=7 125=1 130=76 133=0 140=601398 144=100 145=P 166=0 362=MAC.Credit.mqhk 1302=39"},
    {21, "000001", "100", 202, "125=0 130=71 133=0 140=000001 144=100 145=P 166=0 362=MAC.Credit.Mqhq 1302=39"},
    {23, "000001", "100", 202, "125=0 130=73 133=0 140=000001 144=100 145=P 166=0 362=MAC.Credit.Xqhq 1302=39"},
    {61, "113001", "10", 202, "125=1 130=1 133=2 140=113001 144=10 145=P 166=0 362=PC.Credit.ppcjmc_sz 578=78 1217=SDX.ORDER, 1223=1 1302=39 1307=SKIPTOMODEL"},
    {8, "600036", "100", 202, "125=1 130=74 133=0 140=600036 144=100 145=0.00 158=*** 166=0 173=00001 242=555 244=A100020002 245=1 298=20002 362=MAC.Credit.Dbphz" + creditSystem},
    {22, "", "1000.05", 202, "125=0 130=75 133=0 144=1000.05 166=0 362=MAC.Credit.hk" + creditSystem},
    {43, "", "0.01", 202, "125=0 130=66 132=0 144=0.01 362=MAC.Credit.ghrqfy"}});
  // clang-format on
}
