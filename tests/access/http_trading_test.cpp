// Trading over HTTP: against the market's broker, and against bytes written by hand.
#include "access/httptrading/http_trading.h"

#include <gmock/gmock.h>

#include "access/engine_fixture.h"
#include "crypto/cipher/text_keyed_des.h"
#include "ix/record.h"
#include "market/broker/dictionary.h"
#include "net/loopback_server.h"

using namespace std::string_literals;
using namespace vyr::ulmex;

namespace {

struct HttpTrading : testing::Test, EngineFixture {
  HttpTrading() { client = engine->CreateClient("CT_5XH", kQuotes); }

  JobError connect(std::uint16_t port) {
    const auto open = job("CTAJob_Open");
    open->Set("UseCustomHost", {"web"s, "127.0.0.1"s, port, 0});
    return run(open)->error();
  }
  void secure() {
    ASSERT_EQ(connect(market.ports().web), JobError());
    ASSERT_EQ(run(job("CTAJob_5xhSSLTouch"))->error(), JobError());
    ASSERT_EQ(run(job("CTAJob_5xhSSLShake"))->error(), JobError());
  }
  std::shared_ptr<IJob> call(int function, const std::string& body) {
    const auto made = job("CTAJob_5xHttp");
    made->Set("FuncID", {function});
    made->Set("Body", {body});
    return run(made);
  }
  static std::string customer(const char* password) {
    CIXDict dictionary;
    dictionary.ImportDictBuf(market::broker::Dictionaries(0).entry, true);
    CIXCommon record(&dictionary);
    record.CreateStructToNodeWrite(100, 4096);
    record.SetItemValue(120, "10001");
    record.SetItemValue(134, password, true);
    record.AddEOL();
    return record.GetBuffer();
  }
  CTAClient5XH& http() { return static_cast<CTAClient5XH&>(*client); }
};

std::string blockAnd(const std::string& text) { return std::string(20, '\0') + text; }

}  // namespace

TEST_F(HttpTrading, LogsInUnderASessionKeyAndKeepsTheSession) {
  client->Set("Separator", {"%"s});
  client->Set("HttpReqIP", {"IP=10.0.0.1"s});
  secure();
  const auto login = call(100, customer("123456"));
  ASSERT_EQ(login->error(), JobError());
  EXPECT_THAT(std::string(login->body()), testing::AllOf(testing::StartsWith("0"), testing::HasSubstr("10001|")));
  EXPECT_EQ(client->Get("SessionID"), vyr::Values{1});

  const JobError refused = call(100, customer("654321"))->error();
  EXPECT_EQ(refused.type, 4);
  EXPECT_THAT(clibMultiByteToUtf8(refused.info), testing::HasSubstr("密码"));
  const market::Seen second = market.seen({.function = 100}).at(1);
  EXPECT_TRUE(second.body.starts_with("FUNCTYPE=0&FUNCID=100&BRANCHID=1&IP=10.0.0.1&"));
  EXPECT_EQ(second.option.substr(9), "\1\0\0\0\0\0\0\0%\0\0"s);
  EXPECT_EQ(call(100, "")->error().code, 10018);
}

TEST_F(HttpTrading, ACallOnABreakingLineIsNotSentAgain) {
  secure();
  call(100, customer("123456"));
  market.fault({.function = 202}, {market::Fault::cut, 10});
  EXPECT_EQ(call(202, customer("123456"))->error().type, int(SkepResult::lostAfterSending));
  EXPECT_EQ(finished->next()->kind(), JobKind::closed);
  EXPECT_EQ(client->Get("SessionID"), vyr::Values{0});
  secure();
  EXPECT_EQ(market.seen({.function = 202}).size(), 1u);
}

TEST_F(HttpTrading, WritesTheseBytesAndTakesNoKeyThatItCantRead) {
  std::mutex lock;
  std::vector<std::pair<std::string, std::string>> posts;
  const LoopbackServer server([&](Visitor& visitor) {
    for (const std::string text : {"I|0|now=1&max=9", "E|-1|no such thing", "I|0|type=77&pkey=AAAA&spki=1"}) {
      const std::string head = visitor.readUntil("\r\n\r\n");
      const std::string body = visitor.read(std::stoul(head.substr(head.rfind(':') + 1)));
      const std::lock_guard guard(lock);
      posts.emplace_back(head, body);
      visitor.write("HTTP/1.1 200 OK\r\nContent-Length:" + std::to_string(20 + text.size()) + "\r\n\r\n" +
                    blockAnd(text).replace(5, 4, body.substr(5, 4)));
    }
    visitor.read(1);
  });
  ASSERT_EQ(connect(server.port()), JobError());
  EXPECT_EQ(call(7, "x")->error(), (JobError{4, -1, "no such thing"}));
  EXPECT_EQ(run(job("CTAJob_5xhSSLTouch"))->error().code, 10014);
  EXPECT_EQ(run(job("CTAJob_5xhSSLShake"))->error().code, 10018);

  const std::lock_guard guard(lock);
  auto& [head, body] = posts.at(1);
  EXPECT_EQ(head, "POST /Trade.dll? HTTP/1.1\r\nHOST:127.0.0.1:" + std::to_string(server.port()) +
                      "\r\nConnection:Keep-Alive\r\nContent-Length:68\r\n\r\n");
  EXPECT_EQ(body.substr(0, 5), "\0\1\0\1\0"s);
  std::string text = body.substr(20);
  CDes3("FTPS&@5263&94").Decrypt(text);
  EXPECT_EQ(text, "FUNCTYPE=0&FUNCID=7&BRANCHID=1&x" + std::string(16, '\0'));
}

TEST_F(HttpTrading, APlainTextIsTheErrorOfTheOnlyRequestThatWaits) {
  const std::string text = "The service is closed for the night";
  const LoopbackServer server([&](Visitor& visitor) {
    for (const bool isLoad : {true, false}) {
      const std::string head = visitor.readUntil("\r\n\r\n");
      const std::string body = visitor.read(std::stoul(head.substr(head.rfind(':') + 1)));
      const std::string answer = isLoad ? blockAnd("I|0|now=1&max=9").replace(5, 4, body.substr(5, 4)) : text;
      visitor.write("HTTP/1.1 200 OK\r\nContent-Length:" + std::to_string(answer.size()) + "\r\n\r\n" + answer);
    }
    visitor.read(1);
  });
  ASSERT_EQ(connect(server.port()), JobError());
  EXPECT_EQ(call(7, "x")->error(), (JobError{4, 10014, text}));
}

TEST_F(HttpTrading, ReadsLoadsAndHeartbeats) {
  EXPECT_EQ(http().LoaderAnswerParser(blockAnd("I|0|now=12&max=300"))->capacity, 300u);
  const std::pair<std::string, const char*> refusals[] = {{"Busy", "协议数据错误。"},
                                                          {"\0\0\0\1"s, "数据包不支持"},
                                                          {blockAnd("I|"), "数据包格式错。"},
                                                          {blockAnd("I|0|now=1"), "SSLBalance错误"}};
  for (const auto& [body, text] : refusals)
    EXPECT_EQ(http().LoaderAnswerParser(body)->refusal, engineError(10013, text));

  http().HeartBeatAnswerParser(blockAnd("I|0|ok"));
  http().HeartBeatAnswerParser(blockAnd("E|5|expired"));
  const auto told = finished->next();
  EXPECT_EQ(told->kind(), JobKind::httpKeepAlive);
  EXPECT_EQ(told->error(), (JobError{7, 5, "expired"}));
}

TEST_F(HttpTrading, ItsJobsRefuseOtherClients) {
  client = engine->CreateClient("CT_INET", kQuotes);
  ASSERT_EQ(run(job("CTAJob_Open"))->error(), JobError());
  EXPECT_EQ(run(job("CTAJob_5xhSSLTouch"))->error(), engineError(10005, "错误的连接。"));
}
