/*
 * Calls the market's named services as a client would: logins, subscriptions, lists of securities
 * and shared items. The helper record builds the text that most calls carry, a line with the name,
 * a line of numbered fields, and rows separated by bars. Answers have the same shape with a
 * summary line after the first, whose first value is 0 on success and whose third is the number of
 * rows. Subscriptions and changes made on another device also bring packets that nobody asked for,
 * and the tests read these from the same connection.
 */
#include <gtest/gtest.h>

#include "market/bytes.h"
#include "market/market.h"
#include "market/wire_client.h"

using namespace market;
using namespace market::test;
using namespace std::string_literals;

namespace {

// The closing zero byte is added here, since the views made from literals stop before theirs.
std::string record(std::string_view name, std::string_view fields, std::string_view rows) {
  return "IX,SPEC=2834,STRUCT=" + std::string(name) + "\r\n" + std::string(fields) + "\r\n" + std::string(rows) + '\0';
}

// OperType 1 subscribes and 0 takes the subscription back.
std::string subscription(std::string_view rows) {
  return record("FastHQ.Subscribe", "1,CODE|2,SC|3,LX|4,PkgType|5,OperType|6,PushType|", rows);
}

}  // namespace

TEST(MarketServices, LogGuestsAndUsersIn) {
  Market market;
  WireClient client(market.ports().services);
  const auto login = [&](std::string_view account, std::string_view token) {
    return client.call("ACL.checkuser", record("ACL.checkuser", "1,InputZH|2,Token|",
                                               std::string(account) + "|" + std::string(token) + "|\r\n"));
  };
  const std::string guest = login("guest", "");
  EXPECT_TRUE(
      guest.starts_with("IX,SPEC=1826,STRUCT=ACL.checkuser\r\n0||1|||\r\n1,VYRID,VYRID,10,2,0,1,0|2,ZH,ZH,10,2,0,1,0|"))
      << guest;
  EXPECT_TRUE(guest.ends_with("\r\nguest|guest|1|999||1|K|\r\n")) << guest;

  const std::string user = login("demo", "T1");
  // The answer depends on the token: the same one gives the same bytes again, another one gives
  // different bytes.
  EXPECT_EQ(user, login("demo", "T1"));
  EXPECT_NE(user, login("demo", "T2"));
  EXPECT_EQ(market.run("revoke token"), "ok");
  // After the revocation a token that worked before gets a row with -1.
  EXPECT_NE(login("demo", "T1").find("\r\n-1|"), std::string::npos);
}

TEST(MarketServices, CheckPasswordsAndNeverKeepThem) {
  Market market;
  WireClient client(market.ports().services);
  // The text begins behind four bytes.
  EXPECT_EQ(client.call("checkacc", "{'BTYPE':1 ,'AID':'10001','PSWD':'123456'}").substr(4), "[[0, '']]");
  EXPECT_TRUE(client.call("checkacc", "{'AID':'10001','PSWD':'other'}").substr(4).starts_with("[[-1, "));
  const std::string login = client.call("VYR:100", record("100", "120|134|", "10001|123456|\r\n"));
  EXPECT_NE(login.find("\r\n0||1|"), std::string::npos) << login;
  // What the market remembers of these calls has the body replaced, for right and wrong passwords
  // alike.
  for (const Seen& seen : market.seen({.command = 9803})) EXPECT_EQ(seen.body, "***");
}

TEST(MarketServices, PushWhatChangedOnceASecond) {
  Market market;
  WireClient client(market.ports().quotes);
  EXPECT_NE(
      client.call("FastHQ.Subscribe", subscription("600000|1|0|0|1|1|\r\n00001|71|0|0|1|3|\r\n")).find("\r\n0||0|"),
      std::string::npos);
  market.advance(std::chrono::seconds(20));
  // Sets a price that can be recognised among the pushes of the twenty seconds before; the next
  // second sends it out.
  ASSERT_EQ(market.run("price 600000 17.90"), "ok");
  market.advance(std::chrono::seconds(1));

  bool sawPrice = false, sawQueues = false;
  int before = 0;
  // Reads on until the new price and at least one record of queues have come, because older pushes
  // are waiting in front of them.
  while (!sawPrice || !sawQueues) {
    const auto push = client.receive();
    ASSERT_TRUE(push);
    // Serial 0 tells a push from the answer to a request.
    EXPECT_EQ(push->serial, 0u);
    EXPECT_EQ(push->command, 200);
    EXPECT_EQ(push->type, 2);
    // A push has ten bytes in front of its record: the kind at 0 and the record's length at 8.
    EXPECT_EQ(push->body.size(), 10u + at<std::uint16_t>(push->body, 8));
    const std::string record = push->body.substr(10);
    if (at<std::uint32_t>(push->body, 0) == 112) {
      sawQueues = true;
      EXPECT_EQ(record.size(), 242u);
    } else if (textAt(record, 2) == "600000") {
      // The quote starts at 31 in this record, so its time is at 35 and its last price at 59. A
      // time that strictly rises means no two pushes in one second.
      EXPECT_GT(at<std::int32_t>(record, 35), before);  // at most one in a second
      before = at<std::int32_t>(record, 35);
      sawPrice = at<float>(record, 59) == 17.90f;
    } else {
      EXPECT_EQ(at<std::int16_t>(record, 0), 71);  // as the client named it
    }
  }

  // Any push sent in the thirty seconds after this would arrive before the answer to the
  // heartbeat.
  client.call("FastHQ.Subscribe", subscription("600000|1|0|0|0|1|\r\n00001|71|0|0|0|3|\r\n"));
  market.advance(std::chrono::seconds(30));
  client.send(9905, "\0"s);
  EXPECT_EQ(client.receive()->command, 9905);
}

TEST(MarketServices, KeepListsAndItemsAndTellTheUsersOtherDevices) {
  Market market;
  WireClient client(market.ports().services), other(market.ports().services);
  // Both connections log in with the same token and so belong to one user, whose changes on one
  // device are told to the other.
  for (WireClient* device : {&client, &other})
    device->call("ACL.checkuser", record("ACL.checkuser", "1,Token|", "T|\r\n"));
  // The summary and the rows.
  const auto call = [&](std::string_view name, const std::string& fields, const std::string& row) {
    const std::string answer = client.call(name, record(name, "1,VYRID|" + fields, "1000001|" + row + "\r\n"));
    // Leaves out the first line and the line of field names, which keeps the expected texts short.
    const std::size_t summary = answer.find('\n') + 1, keys = answer.find('\n', summary) + 1;
    return answer.substr(summary, keys - summary) + answer.substr(answer.find('\n', keys) + 1);
  };
  const std::string upload = "2,GroupName|3,Version|4,Change|5,IFZip|6,Remark|7,SelfStock|";
  EXPECT_EQ(call("ZXG:DownSelfStock", "2,GroupName|", "zxg|"), "0||0|||\r\n");
  EXPECT_EQ(call("ZXG:UpSelfStock", upload, "zxg||1|0|{}|1600000|"), "0||1|||\r\n1|zxg|\r\n");
  EXPECT_EQ(call("ZXG:DownSelfStock", "2,GroupName|", "zxg|"), "0||1|||\r\n1|1600000||zxg|{}|0|\r\n");
  market.run("conflict on");
  // With the conflict switched on the upload is refused with -55.
  EXPECT_TRUE(call("ZXG:UpSelfStock", upload, "zxg|0|1|0|{}|1600001|").starts_with("-55|"));
  call("ZXG.DeleteStockGroup", "2,GroupName|", "zxg|");
  EXPECT_EQ(call("ZXG:QueryVer", "", ""), "0||0|||\r\n");

  EXPECT_EQ(call("SHARE:clouddata", "2,DataType|3,Title|4,Content|", "3|YH|{}|"), "0||1|||\r\n100001|1|\r\n");
  const std::string query = "2,QueryType|3,DataType|4,Condition|";
  EXPECT_TRUE(call("SHARE:queryclouddetail", query, "1|2,3,||").starts_with("0||1|||\r\n3|{}|100001|1|YH|"));
  // The condition names the item and version that the client already has, so nothing is left to
  // send.
  EXPECT_EQ(call("SHARE:queryclouddetail", query, "1|2,3,|100001:1,|"), "0||0|||\r\n");

  market.run(R"(push 105 {"recv_type":1})");
  // The pushes come in the order of the changes: the upload, the deletion, the shared item, and
  // last the one sent by command. The refused upload has none among them.
  for (const char* part : {R"("DeleteFlag": 0)", R"("DeleteFlag": 1)", R"("DataID": "100001")", "recv_type"}) {
    // The kind, 105, is 0x69 in the first of eight bytes before the JSON text.
    const std::string push = other.receive().value().body;
    EXPECT_TRUE(push.starts_with("\x69\0\0\0\0\0\0\0{"s) && push.find(part) != std::string::npos) << push;
  }
}

TEST(MarketServices, RefuseWhatTheyDoNotKnow) {
  Market market;
  WireClient client(market.ports().services);
  // The name of the service travels in the option, and the body is empty.
  client.send(9803, "", "No:such\0\0"s);
  const auto answer = client.receive();
  ASSERT_TRUE(answer);
  EXPECT_EQ(answer->command, 100);
  // The error carries its code at 6 and a text from 12 that repeats the unknown name. The
  // connection stays open for the heartbeat below.
  EXPECT_EQ(at<std::int32_t>(answer->body, 6), -404);
  EXPECT_NE(textAt(answer->body, 12).find("No:such"), std::string::npos);
  EXPECT_EQ(client.ask(9905, "\0"s).size(), 1u);
}
