// The trading centre on the wire.
#include <gtest/gtest.h>

#include <set>

#include "crypto/digest/md5.h"
#include "foundation/text/gbk.h"
#include "market/broker/function_table.h"
#include "market/bytes.h"
#include "market/market.h"
#include "market/trading_client.h"

using namespace market;
using namespace market::test;
using namespace std::string_literals;

namespace {

// Speaks to a running market through its trading port and holds the answers against expected
// fields and raw bytes. Each test gets a market and a client of its own; commands given to
// market.run change orders, faults or dictionaries on the other side, and the client's next calls
// show the effect. A conversation goes from keys through login and dictionaries to numbered calls,
// step by step in the first test and by way of open in later ones. Fields are keyed by number, as
// in this shared order for 1000 at 16.00.
const Fields buyOrder{{123, "A100010001"}, {125, "1"},    {130, "0"}, {140, "600000"},
                      {145, "16.00"},      {144, "1000"}, {166, "0"}};

struct TradingCentre : testing::Test {
  // The clock starts at second 34260, 9:31, a minute into continuous trading. The market stands
  // before the client because the client's initializer needs its port, and so it also outlives the
  // client.
  Market market{{.at = 9 * 3600 + 31 * 60}};
  TradingClient client{market.ports().trading};
};

}  // namespace

TEST_F(TradingCentre, LoginOrderFillAndPosition) {
  EXPECT_EQ(client.ask(3000, {}, std::string(48, '\0')).body, std::string(ByteFixture(12).u32(0, 10).u32(4, 1000)));
  const CPolymer items = client.askInformation();
  // The s suffix keeps the zero bytes; read as a C string, the expected text would end after \x7F.
  EXPECT_EQ(client.information.substr(0, 32),
            "\x7F\0\0\1\0\0SIM\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\x04\x0A\x03\x05\x05\0\0"s);
  EXPECT_EQ(items.GetItem(42), "\1");
  EXPECT_EQ(items.GetItem(6).value_or("").size(), 137u);
  client.agreeKeys();
  EXPECT_EQ(client.logIn("10001", "654321").text, "客户号或密码错误");
  EXPECT_NE(client.logIn("77").text.find("10001"), std::string::npos);
  const TradingAnswer login = client.logIn("10001");
  ASSERT_EQ(login.rows.size(), 1u);
  EXPECT_EQ(login.rows[0].at(122), "张示范");
  EXPECT_TRUE(client.askDictionaries().GetItem(16).value_or("").starts_with("[TOTAL]\r\n"));

  EXPECT_EQ(client.call(202, buyOrder).rows.at(0).at(146), "1");
  EXPECT_EQ(client.call(1100).rows.at(0).at(163), "已报");
  EXPECT_EQ(market.run("fill 1 1000"), "ok");
  EXPECT_EQ(client.call(1108).rows.at(0).at(154), "16000.00");
  EXPECT_EQ(client.call(104).rows.at(0).at(301), "983994.84");
  // Row 5 is the sixth: this customer starts with five rows, and the purchase adds one.
  EXPECT_EQ(client.call(1114).rows.at(5).at(141), "蓝豆电子");
  // The second byte of 東 is 0x7C, so splitting the row byte by byte would cut the name and shift
  // the columns after it.
  EXPECT_EQ(client.call(102, {{140, "600006"}}).rows.at(0).at(141), "雨東食品");  // its GBK has a "|"
  EXPECT_EQ(client.ask(3001, {}, std::string(17, '\0')).body, "\0\0\0\0"s);
}

// No dictionary, no cipher and no code of the client: the record's places are counted here.
TEST_F(TradingCentre, ReadsAndWritesTheseBytes) {
  // Every place is closed by a bar even when empty, and the length in front does not count itself.
  // The order below has 26 characters: 86 + 26 + 3 = 115, and 119, or 0x77, with the four bytes of
  // length.
  const auto record = [](const std::map<int, std::string>& byPlace) {
    std::string text;
    for (int place = 0; place < 86; ++place) text += (byPlace.contains(place) ? byPlace.at(place) : "") + "|";
    text += "\r\n\0"s;
    return std::string(ByteFixture(4).u32(0, std::uint32_t(text.size()))) + text;
  };
  const std::string order =
      record({{3, "10001"}, {9, "0"}, {12, "123456"}, {17, "600000"}, {19, "100"}, {20, "16.00"}});
  // Numbers go low byte first: 0x1B is the 27 bytes between header and record, 0x77 the record, A0
  // 0F is 4000 and CA is function 202. No login precedes this; the record itself carries customer
  // and password.
  client.wire.sendBytes("\x0E\x07\0\0\0\x1B\x77\0\x77\0\xA0\x0F"s + "\0\0\xCA\0\1"s + std::string(22, '\0') + order);
  ASSERT_EQ(order.size(), 0x77u);
  // 0x16 is 22: eight bytes and 14 of text. The text needs a literal of its own, since \0 followed
  // by the digit 0 would be read as one octal escape and swallow the digit.
  EXPECT_EQ(client.wire.receiveBytes(16 + 22),
            "\0\0\0\0\0\x07\0\0\0\0\xA0\x0F\x16\0\x16\0"s + "\0\0\0\0\x0E\0\0\0"s + "0||1|||\r\n1||\r\n");

  const Seen seen = market.waitFor({.function = 202});
  EXPECT_EQ(seen.fields,
            (Fields{{120, "10001"}, {130, "0"}, {134, "***"}, {140, "600000"}, {144, "100"}, {145, "16.00"}}));
  EXPECT_EQ(seen.body.find("123456"), std::string::npos);
}

TEST_F(TradingCentre, SendsDictionariesOnlyToThoseWhoLackThem) {
  client.open("10001");
  TradingClient second(market.ports().trading);
  second.entryDictionary = client.entryDictionary;
  second.dictionary = client.dictionary;
  EXPECT_FALSE(second.agreeKeys().HasItem(15));
  EXPECT_FALSE(second.askDictionaries().HasItem(17));

  market.run("dictionary changed");
  market.run("dictionary download");
  TradingClient third(market.ports().trading);
  third.entryDictionary = client.entryDictionary;
  EXPECT_TRUE(third.agreeKeys().HasItem(15));
  EXPECT_EQ(third.logIn("10001").code, 0);
  EXPECT_TRUE(third.askDictionaries().HasItem(39));
  std::string chunk;
  do {
    // Byte 25 of the request says how much has arrived, and the answer repeats it at 20. Its
    // digest at 0 and length at 16 cover the whole dictionary, its text starts at 28.
    chunk = third.ask(3014, {}, std::string(ByteFixture(29).u32(25, std::uint32_t(third.dictionary.size())))).body;
    ASSERT_EQ(at<std::uint32_t>(chunk, 20), third.dictionary.size());
    third.dictionary += chunk.substr(28);
  } while (third.dictionary.size() < at<std::uint32_t>(chunk, 16));
  EXPECT_EQ(at<MD5Digest>(chunk, 0), MD5OfBuffer(third.dictionary));
  EXPECT_EQ(third.call(1114).total, 5);
  EXPECT_EQ(client.call(1114).total, 5);  // an open connection keeps its edition
  // This connection has gone over to the changed edition, so the old dictionary no longer serves
  // it.
  third.dictionary = client.dictionary;
  EXPECT_EQ(third.call(1114).code, -1);
}

TEST_F(TradingCentre, EveryColumnHasATitleAndEveryFunctionAnswers) {
  client.open("20001");
  CIXDict dictionary;
  ASSERT_TRUE(dictionary.ImportDictBuf(client.dictionary, true));
  std::set<int> numbers;
  for (const broker::Function& function : broker::allFunctions()) {
    EXPECT_TRUE(numbers.insert(function.number).second) << function.number;
    // The columns of an answer are filed under the function's number plus one, 1115 for 1114. A
    // column named by its own number counts as untitled.
    const auto columns = dictionary.GetStructInfoWithMap(std::uint16_t(function.number + 1), true);
    for (const ix::Column& column : columns.value())
      EXPECT_NE(column.info->name.view(), std::to_string(column.fieldId));
    EXPECT_EQ(client.call(function.number).packetCode, 4000) << function.number;
  }
}

TEST_F(TradingCentre, PagesGiveEveryRowOnce) {
  client.open("40001");
  // Follows nextPage until it is empty. The count must end at exactly zero, so a page too few
  // fails as well as one too many.
  const auto numbersIn = [&](int pages) {
    std::set<std::string> numbers;
    for (std::string position = "P"; !position.empty(); --pages) {
      const TradingAnswer page = client.call(1102, {{1207, position}});
      for (const Fields& row : page.rows) EXPECT_TRUE(numbers.insert(row.at(146)).second);
      position = page.nextPage;
    }
    EXPECT_EQ(pages, 0);
    return numbers.size();
  };
  EXPECT_EQ(numbersIn(3), 60u);
  EXPECT_EQ(client.call(1102, {{1207, "0"}}).rows.size(), 60u);
  market.run("account 40001 orders=940");
  market.run("page 1000");
  EXPECT_EQ(numbersIn(2), 1000u);  // as many as fit into a packet
}

TEST_F(TradingCentre, FaultsAndControls) {
  client.open("10001");
  market.run("fault function=202 times=1 code -7 柜台繁忙");
  const TradingAnswer refused = client.call(202, buyOrder);
  EXPECT_EQ(std::tuple(refused.packetCode, refused.code, refused.text), std::tuple(4200, -7, "柜台繁忙"s));
  // The refused order must leave no trace, which also makes row 0 below certain to be the
  // timed-out one.
  EXPECT_EQ(client.call(1102).total, 0);

  market.run("order-timeout");
  client.sendCall(202, buyOrder);
  EXPECT_EQ(client.call(1102).rows.at(0).at(163), "已成");

  // Six rows are held after the purchase: the count becomes 6 + 2 = 8, and half the rows are 3.
  market.run("fault function=1114 times=1 length count +2");
  EXPECT_EQ(client.call(1114).total, 8);
  market.run("fault function=1114 times=1 shorten rows 50%");
  EXPECT_EQ(client.call(1114).rows.size(), 3u);
  market.run("push 103 for quote clients");
  market.run("push 4300 通知");
  // Had the push for quote clients reached this connection too, it would be received first.
  EXPECT_EQ(client.receive().code, 4300);

  client.logIn("40001");
  market.run("kick 10001 别处登录");
  EXPECT_EQ(client.call(104).code, 0);
  // Both customers are logged in on one connection; field 120 picks the one who was kicked, while
  // 40001 goes on working.
  const TradingAnswer kicked = client.call(104, {{120, "10001"}});
  EXPECT_EQ(std::tuple(kicked.packetCode, kicked.code, kicked.text), std::tuple(4200, -5, "别处登录"s));
  market.run("account 10001 password=a&b=c%d|");
  EXPECT_EQ(client.logIn("10001", "a&b=c%d|").code, 0);
  EXPECT_EQ(client.call(104).code, 0);
}

TEST_F(TradingCentre, WrongLengthsEndAConnectionAtMost) {
  const std::string record = std::string(ByteFixture(4).u32(0, 89)) + std::string(86, '|') + "\r\n\0"s;
  // Each number is the offset of a 16-bit value in the packet. In the last sample 5 is the single
  // byte of the prefix length, 14 = 12 + 2 the function, and 39 and 41 are the halves of the
  // record's length.
  const std::pair<std::string, std::vector<std::size_t>> samples[] = {
      {TradingClient::packet(3002, {}, std::string(92, '\0')), {6, 8}},
      {TradingClient::packet(3005, "\1\0"s, std::string(ByteFixture(586).u32(16, 1).u16(20, 137))), {6, 8, 34}},
      {TradingClient::packet(3007, "\1\0\0\0"s, std::string(120, '\0')), {6, 8}},
      {TradingClient::packet(3014, {}, std::string(29, '\0')), {6, 8, 33, 37, 39}},
      {TradingClient::packet(3012, {}, "\1\0\0\0x"s), {6, 8, 12, 14}},
      {TradingClient::packet(4000, std::string(ByteFixture(27).u16(2, 104)), record), {5, 6, 8, 14, 39, 41}}};
  for (const auto& [sample, places] : samples)
    for (const std::size_t place : places) {
      const auto right = at<std::uint16_t>(sample, place);
      for (const int wrong : {0, 1, right - 1, right + 1, 0x7FFF, 0xFFFF}) {
        std::string packet = sample;
        packet[place] = char(wrong);
        // Offset 5 is one byte wide; writing a second would also spoil the length at 6.
        if (place != 5) packet[place + 1] = char(wrong >> 8);
        WireClient(market.ports().trading).sendBytes(packet);
      }
    }
  EXPECT_EQ(client.open("10001").code, 0);
}
