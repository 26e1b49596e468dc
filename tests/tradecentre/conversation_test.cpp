// Logins and calls without a connection: the test reads each request of a job and hands it an answer.
#include <gtest/gtest.h>

#include <filesystem>

#include "crypto/publickey/public_key.h"
#include "net/skep/client_model.h"
#include "support/centre_bytes.h"
#include "support/test_folders.h"
#include "tradecentre/client.h"
#include "tradecentre/job.h"

using namespace centre_bytes;
using namespace tradecentre;

namespace {

// A connection without ciphers.
struct PlainLine : CSkepPeer {
  bool Type2Decrypt(std::string&) const override { return true; }
  void Abort(const SkepError&, bool) override { isAborted = true; }
  // The host has a slash and a blank on purpose: the cache makes a file name from it.
  SkepTarget GetTarget() const override { return {.name = "c", .host = "../a b", .port = 7713}; }
  bool EncodeRequestPacket(SkepTransaction&) override { return true; }
  bool DecodeAnswerPacket(SkepMsg&) override { return true; }
  // Incoming bytes needn't be split or routed here, since `play` hands each answer straight to the
  // job.
  std::size_t MeasurePacket(std::string_view) const override { return 0; }
  std::optional<SkepRoute> RouteAnswerPacket(std::string_view) const override { return {}; }
  bool isAborted = false;
};

// Lists the fields of each record by number. An even number is a request and the next odd one its
// answer: the login sends 100 with fields 120 and 134, and gets 101, whose row
// "C77|Li|9|12|token|" fills 120, 122, 125, 1212 and 1248.
const std::string kEntry = dictionary({{100, {120, 134}},
                                       {101, {120, 122, 125, 1212, 1248}},
                                       {98, {1237}},
                                       {99, {1240, 1241, 1242}},
                                       {800, {140, 1203, 1237}},
                                       {801, {149}}});
// Function 1102 ends with field 1207, which carries the page position; 112 has no such field. The
// tests of paging rely on this difference.
const std::string kFunctions = dictionary({{112, {120}},
                                           {113, {120}},
                                           {106, {134, 136, 1248}},
                                           {107, {1248}},
                                           {1102, {120, 134, 1207}},
                                           {1103, {146}},
                                           {202, {140, 144}},
                                           {203, {146, 149, 140, 144, 145}},
                                           {909, {1101}},
                                           {5000, {149}}});
const std::string kConfigs = "[GZ]\r\nSHGZDW=1\r\n";

// The items at the end are what the tests vary: 33 for the code page, 43 for the option word, 6
// for the server's key and 29 for its signature.
std::string openAnswer(const Items& items = {}, int features = 0) {
  return zeros(6) + "SIM" + zeros(19) + hex("04 00") + le16(features) + zeros(8) + counted(block(items));
}
std::string digestOf(const std::string& bytes) { return hex(MD5HexOfString(bytes)); }
// The digest and the size are those of the whole text, not of the part. A length beyond the end
// gives what is left, so 9999 means the rest.
std::string chunkOf(const std::string& whole, std::size_t offset, std::size_t length) {
  return digestOf(whole) + le32(whole.size()) + le32(offset) + counted(whole.substr(offset, length));
}

struct Conversation : testing::Test {
  using Answers = std::vector<std::string>;
  Conversation() { restart(); }

  // As after a restart of the program: new objects on the same folders.
  void restart() {
    // A job is attached to a client, and the client comes from the model, so they are given up in
    // this order before `emplace` destroys the old model.
    job.reset();
    client.reset();
    model.emplace(transport, MachineFacts(), "");
    model->settings.usesSessionCipher = false;
    model->m_bInitQueryOn = false;
    client = model->CreateClient();
    client->SetQsid(999, "SIM");
  }
  void connect() {
    // A new line for every login also resets `isAborted` and the digest of the server's key.
    line = std::make_shared<PlainLine>();
    client->AttachPeer(std::make_shared<CTcPeer>(line));
    client->SetState(ClientState::reconnecting);
  }
  CTcJob& make(CTcJob::Type type, std::uint16_t function = 0) {
    // This destroys the job before, so a reference from an earlier `make` is no longer valid.
    job.emplace(type).functionId = function;
    job->Attach(*client);
    return *job;
  }
  // Runs the job with these answers, and keeps its requests without their headers. Gives its error code.
  int play(const Answers& answers, std::uint16_t lastCode = 0) {
    asked.clear();
    // From here the job and the loop take turns: the job offers a request, the loop notes it and
    // returns the next answer with the request's cookie. When the job wants nothing more, the
    // remaining answers stay unused. When the answers run out first, the request then open isn't
    // noted in `asked`.
    job->Run();
    for (const std::string& body : answers) {
      const auto request = job->TakeRequest();
      if (!request) break;
      asked.push_back(request->request.packet.substr(12));
      // A `lastCode` other than 0 replaces the command in the last answer alone; the others repeat
      // the command of their request.
      const bool isOdd = lastCode && &body == &answers.back();
      job->OnAnswerArrived({Cookie(request->value), request->command, isOdd ? lastCode : request->command, body});
    }
    if (!job->IsCompleted()) return kUnfinished;
    job->OnJobAnswer();
    return job->GetResult().code;
  }
  int logIn(const Answers& answers) {
    connect();
    make(CTcJob::Type::login).GetParamSet().SetString(134, "123456", true);
    return play(answers);
  }
  // The tests replace these answers by index: 0 opens the connection, 1 brings the entry
  // dictionary, 2 the login row, 3 the branch settings and functions, 4 answers a first call.
  static Answers goodLogin() {
    return {openAnswer(), keyAnswer("", {{15, kEntry}}), loginAnswer("0||1|||\r\nC77|Li|9|12|token|\r\n"),
            dictionaryAnswer({{16, kConfigs}, {17, kFunctions}, {21, "Main"}}), callAnswer("0||1|||\r\nC77|\r\n")};
  }
  int query(const Answers& answers, std::uint16_t lastCode = 0) {
    make(CTcJob::Type::functionCall, 1102).followsPages = true;
    return play(answers, lastCode);
  }
  std::string recorded(std::string_view path, std::string_view key) {
    return CXMLProfileSection::ByPath(client->GetClientConfig(), path).GetString(key).c_str();
  }

  // Differs from the codes that the tests expect of a finished job, which are 0, negative or above
  // 10000.
  static constexpr int kUnfinished = 1;
  // The order of these members matters: each is destroyed before those above it, so the job goes
  // first and the folders last.
  TestFolders folders;
  CSysRSManager threads;
  CSkepCliModel transport{threads};
  std::optional<CTcCliModel> model;
  std::shared_ptr<CTcClient> client;
  std::shared_ptr<PlainLine> line;
  std::optional<CTcJob> job;
  std::vector<std::string> asked;
};

}  // namespace

TEST_F(Conversation, WhatTheServerLeavesOutComesFromTheCache) {
  ASSERT_EQ(logIn(goodLogin()), 0);
  EXPECT_EQ(readBranchConfigs(999, 12), kConfigs);
  EXPECT_EQ(recorded("Summary", "BRANCHNAME") + recorded("Summary", "Name") + recorded("UID", "F125"), "MainLi9");
  // The slash and the blank of the host "../a b" become underscores, so its dots don't lead to a
  // folder above.
  EXPECT_TRUE(std::filesystem::exists(folders.root() + "/cache/PeLno_Cache/HOST-.._a_b(7713)-2.TCS"));

  restart();
  Answers sparse = goodLogin();
  // Without dictionaries in the answers, this login can succeed only with what the first one
  // stored.
  sparse[1] = keyAnswer("", {});
  sparse[3] = dictionaryAnswer({});
  ASSERT_EQ(logIn(sparse), 0);
  // The request names what the cache holds by digest. Sixteen zero bytes stand for a text that
  // isn't there.
  EXPECT_EQ(asked[1].substr(2 + 554, 32), digestOf(kEntry) + zeros(16));
  EXPECT_EQ(asked[3].substr(4 + 8, 48), digestOf(kConfigs) + digestOf(kFunctions) + zeros(16));
  EXPECT_EQ(recorded("Configs/GZ/SHGZDW", "Val"), "1");
  EXPECT_EQ(query({callAnswer("0||0|||\r\n")}), 0);

  // Damaged files, and those of other code pages, count as empty.
  folders.write("cache/PeLno_Cache/999-BRANCH-00000012-2.TCS", "noise");
  // The new objects have to read the files again; the old client could still hold their contents
  // in memory.
  restart();
  Answers other = goodLogin();
  other[0] = openAnswer({{33, le32(950)}});
  ASSERT_EQ(logIn(other), 0);
  // No digest is offered now: 16 zero bytes for the entry dictionary, and 32 for settings and
  // functions. The login still succeeds, since its answers bring all of them again.
  EXPECT_EQ(asked[1].substr(2 + 554, 16) + asked[3].substr(4 + 8, 32), zeros(48));
}

TEST_F(Conversation, DictionariesComeInCheckedChunks) {
  const std::string none = zeros(28), first = chunkOf(kFunctions, 0, 100), rest = chunkOf(kFunctions, 100, 9999);
  std::string damaged = rest;
  // A chunk starts with 28 bytes: the digest, the size, the offset and the length of the part.
  // Byte 40 is thus in the text, at 112 of the whole, and the digest no longer fits.
  damaged[40] ^= 1;
  // The order of the cases matters, as they share one client and its cache. That the seventh ends
  // with 10007 also shows that no failed case before it left a function dictionary behind; the
  // eighth stores one, on which the last relies.
  const std::pair<Answers, int> cases[] = {
      {{first, damaged}, 10017},
      {{first, chunkOf(kEntry, 100, 9999)}, 10017},
      {{first, chunkOf(kFunctions, 101, 9999)}, 10017},
      {{first, none}, 10017},
      {{zeros(16) + le32(0xFFFFFFFF) + le32(0) + counted("x")}, 10017},
      {{chunkOf("no dictionary", 0, 99)}, 10017},
      {{none, none, none}, 10007},
      {{first, rest, none, none}, 0},
      {{none, none, none}, 0},  // unchanged since the case before
  };
  for (const auto& [chunks, code] : cases) {
    Answers answers = goodLogin();
    // Item 39 stands in place of the dictionaries, and the job then asks for them in chunks. These
    // go before the answer to the first call, at index 4.
    answers[3] = dictionaryAnswer({{39, "1"}});
    answers.insert(answers.begin() + 4, chunks.begin(), chunks.end());
    EXPECT_EQ(logIn(answers), code) << &chunks - &cases[0].first;
    EXPECT_EQ(line->isAborted, code != 0);
  }
}

TEST_F(Conversation, EveryCutAnswerOfALoginIsAnError) {
  for (std::size_t step = 0; step < goodLogin().size(); ++step) {
    Answers answers = goodLogin();
    while (!answers[step].empty()) {
      // Rounding down makes this shrink to nothing, as in 8, 7, 6 and so on to 0, so an empty
      // answer is tried as well.
      answers[step].resize(answers[step].size() * 7 / 8);
      const int code = logIn(answers);
      EXPECT_TRUE(code == 10010 || code == 10019) << step << ' ' << answers[step].size() << ' ' << code;
      EXPECT_EQ(client->GetState(), ClientState::loginFailed);
    }
  }
  // A refusal gives the server's own number. Success without a row is an error too, whether the
  // summary counts none or counts one that doesn't follow.
  for (const auto& [record, code] :
       {std::pair{"-7|wrong|0|||\r\n", -7}, {"0||0|||\r\n", 10011}, {"0||1|||\r\n", 10011}}) {
    Answers answers = goodLogin();
    answers[2] = loginAnswer(record);
    EXPECT_EQ(logIn(answers), code);
  }
}

TEST_F(Conversation, PagesAreJoinedOrTheCallFails) {
  ASSERT_EQ(logIn(goodLogin()), 0);
  const auto positions = [&] {
    std::string all;
    for (const std::string& request : asked) all += request.substr(request.rfind('=') + 2, 3);
    return all;
  };
  ASSERT_EQ(query({callAnswer("0||5||P20|\r\na|\r\nb|\r\n"), callAnswer("0||5|||\r\nc|\r\nd|\r\n"),
                   callAnswer("0||5||P|\r\ne|\r\n")}),
            0);
  // Three requests with three characters each: "P" starts the list, "P20" repeats the position
  // from the first answer, and "4" is the number of rows so far, since the second answer named no
  // position. With the fifth row the announced count is reached.
  EXPECT_EQ(positions(), "P|\rP204|\r");
  EXPECT_EQ(job->GetResultSet().GetIXCommon()->GetContent(), "a|\r\nb|\r\nc|\r\nd|\r\ne|\r\n");

  const std::string page = callAnswer("0||9||P1|\r\na|\r\n");
  EXPECT_EQ(query({page, callAnswer("0||9||P1|\r\n")}), 0) << "an empty page ends it";
  // This page brings a header and two columns of its own, so its rows can't be joined to those of
  // the first.
  EXPECT_EQ(query({page, callAnswer("IX,SPEC=290,STRUCT=1103\r\n0||9|||\r\n1|2|\r\nx|y|\r\n")}), 10009);
  // A refusal on a later page isn't an error of the job, whose code stays 0; the caller finds it
  // in the return number of the result.
  EXPECT_EQ(query({page, callAnswer("-3|no|0|||\r\n")}), 0);
  EXPECT_EQ(job->GetResultSet().GetReturnNo(), -3);
  make(CTcJob::Type::functionCall, 1102).followsPages = true;
  job->GetParamSet().SetInt(1226, 1);
  EXPECT_EQ(play({page}), 0);
  // With 1226 set, the call starts at "0" instead of "P" and ends after one page, although nine
  // rows are announced.
  EXPECT_EQ(positions(), "0|\r");
  make(CTcJob::Type::functionCall, 112).followsPages = true;
  EXPECT_EQ(play({page}), 0) << "a request without a field for the page isn't sent again";
}

// What was cut off between two rows is requested again, since the answer counts them.
TEST_F(Conversation, NoCutListPassesForAWholeOne) {
  ASSERT_EQ(logIn(goodLogin()), 0);
  const std::string summary = "0||3|||\r\n", rows = "a|\r\nb|\r\nc|\r\n";
  for (std::size_t length = 1; length < summary.size() + rows.size(); ++length) {
    const std::string cut = (summary + rows).substr(0, length);
    // A row counts as received once its text and separator are there, even without the line end.
    // The summary has 9 bytes and a row 4: cut at 11, "a|" is whole, (11 - 9 + 2) / 4 * 4 = 4, and
    // the second answer starts with b. Cut at 10, the result is 0 and a comes again.
    const std::size_t left = length > summary.size() ? (length - summary.size() + 2) / 4 * 4 : 0;
    const int code = query({callAnswer(cut), callAnswer(summary + rows.substr(left))});
    // An error is a fair outcome for a cut answer. What must not happen is success with rows lost
    // or doubled.
    if (code != 0) {
      EXPECT_TRUE(code == 10009 || code == 10010) << length << ' ' << code;
      continue;
    }
    std::string joined(job->GetResultSet().GetIXCommon()->GetContent());
    // The cut can fall inside a line end, so the rows are compared without carriage returns.
    std::erase(joined, '\r');
    EXPECT_EQ(joined, "a|\nb|\nc|\n") << length;
  }
}

TEST_F(Conversation, AnAnswerWithAnotherOneJoinedToItIsDamaged) {
  ASSERT_EQ(logIn(goodLogin()), 0);
  EXPECT_EQ(query({callAnswer("0||1|||\r\na|\r\n0||1|||\r\na|\r\n")}), 10010);
  const std::string summary = "0||1|||\r\n", row = "7||1|||\r\n";
  // The summary counts one row. In the second case the repeated text is that row, as its five
  // values fit the five fields of 203; in the first, two more lines follow it, which no count
  // covers.
  for (const auto& [answer, code] : {std::pair{summary + row + summary + row, 10010}, {summary + summary, 0}}) {
    make(CTcJob::Type::functionCall, 202);
    EXPECT_EQ(play({callAnswer(answer)}), code) << "a row may read like the summary";
  }
}

TEST_F(Conversation, ACentreMayLeaveOutTheLastValuesOfARow) {
  Answers answers = goodLogin();
  // Four values for five fields: the session text, field 1248, is missing.
  answers[2] = loginAnswer("0||1|||\r\nC77|Li|9|12|\r\n");
  EXPECT_EQ(logIn(answers), 0);
}

TEST_F(Conversation, OnlyTheCentresOwnWordIsARefusal) {
  ASSERT_EQ(logIn(goodLogin()), 0);
  struct Case {
    std::string body;
    std::uint16_t answerCode;
    int kind, code;
  };
  // Kinds 4 and 5 carry a number from the server, sent in an error notice or at the head of a
  // normal answer. Kind 7 has a code of the client itself, for an answer it can't read: cut short,
  // with an impossible length, or under the wrong command. None of them ends the login.
  for (const Case& each : {Case{errorNotice(-150, "no"), 4200, 4, -150},
                           {le32(std::size_t(-9)) + counted("x"), 0, 5, -9},
                           {zeros(21), 4200, 7, 10006},
                           {callAnswer("0||0|||\r\n"), 3001, 7, 10012},
                           {callAnswer(""), 0, 7, 10010},
                           {le32(0) + le32(0xFFFFFFFF) + "x", 0, 7, 10010},
                           {callAnswer("noise"), 0, 7, 10009},
                           {callAnswer("no|is|e|\r\n"), 0, 7, 10009}}) {
    EXPECT_EQ(query({each.body}, each.answerCode), each.code) << each.body;
    EXPECT_EQ(job->GetResult().kind, each.kind) << each.body;
    EXPECT_EQ(client->GetState(), ClientState::loggedOn);
  }

  // Without answers the call stays open. The new peer then ends it, and the answer that arrives
  // late can't turn it into a success, however well formed.
  ASSERT_EQ(query({}), kUnfinished);
  connect();
  job->OnAnswerArrived({Cookie::functionCall, 4000, 4000, callAnswer("0||0|||\r\n")});
  EXPECT_EQ(job->GetResult().code, 10014) << "an answer of the connection before";
}

TEST_F(Conversation, OnlyAnAcceptedPasswordReplacesTheOldOne) {
  ASSERT_EQ(logIn(goodLogin()), 0);
  for (const auto& [record, password] : {std::pair{"-1|no|0|||\r\n", "123456"}, {"0||1|||\r\nnew|\r\n", "654321"}}) {
    make(CTcJob::Type::functionCall, 106).GetParamSet().SetString(136, "654321", true);
    EXPECT_EQ(play({callAnswer(record)}), 0);
    // Both requests carry the session text of the login, since the first change was refused and
    // the second is answered only after its request was made.
    EXPECT_TRUE(asked[0].ends_with(std::string("|token|\r\n") + '\0'));
    EXPECT_EQ(client->GetPassword().view(), password);
  }
  EXPECT_EQ(client->login().sessionText, "new");

  // This login starts without `connect`, on a client that is logged on. It fails before any
  // answer, and must leave the password and the state as they were.
  make(CTcJob::Type::login).GetParamSet().SetString(134, "other", true);
  EXPECT_EQ(play({}), 10014);
  EXPECT_EQ(client->GetPassword().view(), "654321");
  EXPECT_EQ(client->GetState(), ClientState::loggedOn);
}

TEST_F(Conversation, TheOptionWordChoosesCodesAndPrefixes) {
  const std::string answerPrefix = hex("01 06 aabbccdd");
  struct Case {
    int optionWord;
    std::string login, call;  // what stands between extension and record length
  };
  // Bit 4 asks for a numbered prefix, in which the login counts as 1 and the call as 2. Bit 1
  // gives the login the longer form, and bit 2 beside it the call too. The second byte of a prefix
  // equals its length: 2 + 8 + 4 = 14 is 0e, and 2 + 40 + 4 = 46 is 2e.
  for (const Case& each : {Case{1, zeros(32), ""},
                           {3, zeros(32), zeros(32)},
                           {4, hex("020e") + zeros(8) + le32(1), hex("020e") + zeros(8) + le32(2)},
                           {5, hex("032e") + zeros(40) + le32(1), hex("020e") + zeros(8) + le32(2)},
                           {7, hex("032e") + zeros(40) + le32(1), hex("032e") + zeros(40) + le32(2)}}) {
    restart();
    Answers answers = goodLogin();
    answers[0] = openAnswer({{43, le32(each.optionWord)}});
    // With bit 4 the answers to the login and the call need a prefix as well, or they would be
    // read from the wrong place.
    for (const int step : {2, 4}) answers[step].insert(0, each.optionWord & 4 ? answerPrefix : "");
    ASSERT_EQ(logIn(answers), 0) << each.optionWord;
    EXPECT_EQ(asked[2].substr(32), each.login + counted(std::string("|9sVGGFcNDCg=|\r\n") + '\0'));
    EXPECT_EQ(asked[4].substr(27), each.call + counted(std::string("C77|\r\n") + '\0'));
  }
}

TEST_F(Conversation, ACombinedLoginHasARecordInEachRow) {
  // A whole record stands inside one value of the row, so its separators are written as \s;
  // unescaped, it starts with "0||1|||".
  const std::string banks = "909|TQQ=|0\\s\\s1\\s\\s\\s" + ix::escape("\r\nB1|\r\n") + "|\r\n";
  const std::string more = "5000|lQA=|" + ix::escape("0||1|||\r\nhello|\r\n") + "|\r\n";
  Answers answers = goodLogin();
  answers[0] = openAnswer({}, ServerInformation::combinedLogin);
  answers[2] = loginAnswer("0||2|12,A1,Li,Y1||\r\n" + banks + more);
  ASSERT_EQ(logIn(answers), 0);
  // The fifth answer isn't used: the rows of the login already brought what a first call would ask
  // for.
  EXPECT_EQ(asked.size(), 4u);
  EXPECT_EQ(client->login().uid + client->login().thirdText, "A1Y1");
  EXPECT_EQ(recorded("Yhxxs/Values/Value", "F1101") + recorded("MoreInfos_5000/Values/Value", "F149"), "B1hello");

  answers[2] = loginAnswer("0||1|12,A1||\r\n909|lQA=|x|\r\n");
  EXPECT_EQ(logIn(answers), 10002);
}

TEST_F(Conversation, SimpleAndRawCallsNeedNoLogin) {
  // The dictionary comes as item 18 instead of 15. The login can't use it and fails, but the
  // simple call below finds its function 800 there.
  ASSERT_EQ(logIn({openAnswer(), keyAnswer("", {{18, kEntry}})}), 10007);
  connect();
  client->SetClientType(39, "6.5.3");
  make(CTcJob::Type::simpleCall, 800).functionType = 1;
  job->GetParamSet().SetString(140, "600000");
  // The answer to a simple call has four more bytes in front of the record.
  EXPECT_EQ(play({zeros(4) + callAnswer("0||1|12,A1||\r\nok|\r\n")}), 0);
  EXPECT_EQ(asked[0].substr(28), counted(std::string("600000|6.50.0||\r\n") + '\0'));
  // The branch comes from the summary "12,A1" of the simple call, although no login has succeeded.
  EXPECT_EQ(client->login().branch, 12u);

  make(CTcJob::Type::rawCall, 3012);
  EXPECT_EQ(play({callAnswer("back")}), 0);
  EXPECT_EQ(asked[0], zeros(5));
  // A raw call takes the text as it is; as the answer to a normal call, text without a summary is
  // an error.
  EXPECT_EQ(job->GetResultSet().GetRawContent(), "back");
}

TEST_F(Conversation, AKeyWithoutAGoodSignatureIsNeitherUsedNorKept) {
  const crypto::KeyPair root = pkGenerateKeyPair(1, 4).value();
  const std::string key = "server key";
  // Signs the key itself, where the signature of its hash is expected. It therefore has the right
  // signer but the wrong content.
  const std::string signature = pkPrivateEncrypt(1, crypto::upperHex(key), root.privateBlob).value();
  model->settings.checksServerKey = true;
  EXPECT_EQ(logIn({openAnswer({{6, key}})}), 10015);
  EXPECT_EQ(logIn({openAnswer({{6, key}, {29, ""}})}), 10016) << "no certificate, no signature";
  ASSERT_TRUE(transport.AppendRootCert("SIM", 1, 7, root.publicBlob));
  EXPECT_EQ(logIn({openAnswer({{6, key}, {29, signature}})}), 10016) << "it signs something else";
  EXPECT_EQ(line->GetServerKeyDigest(), MD5Digest());

  THashRender sha512;
  ASSERT_TRUE(sha512.SetAlgorithm(7) && sha512.Update(key));
  const std::string good = pkPrivateEncrypt(1, crypto::upperHex(sha512.Final()), root.privateBlob).value();
  EXPECT_EQ(logIn({openAnswer({{6, key}, {29, good}})}), kUnfinished);
  // The digest in the request is still zero, so the keys refused above weren't remembered.
  EXPECT_EQ(asked[0].substr(36, 16), zeros(16));
  EXPECT_EQ(line->GetServerKeyDigest(), MD5OfBuffer(key));

  const std::string broker = std::to_string(client->identity().qsid);
  // The certificate for the broker's number 999 now goes before the one for "SIM", which the
  // server calls itself. It holds another key, so the signature accepted just before fails.
  ASSERT_TRUE(transport.AppendRootCert(broker, 1, 7, pkGenerateKeyPair(1, 4)->publicBlob));
  EXPECT_EQ(logIn({openAnswer({{6, key}, {29, good}})}), 10016) << "the name is the server's own word";
}

TEST_F(Conversation, PushesReachTheCallbacks) {
  ASSERT_EQ(logIn(goodLogin()), 0);
  std::string told;
  model->eventCallback = [&](CTcClient&, const Event& event) {
    told += std::to_string(event.code) + event.texts.at(0);
  };
  model->jobCallback = [&](CTcJob& pushed, JobEvent) {
    told += ' ' + std::to_string(pushed.functionId) + ':' + std::to_string(pushed.GetResult().code);
  };
  client->OnPush(4300, zeros(12) + counted(block({{0, "news "}})));
  // Announces 99 bytes and brings none; such a push is dropped without a callback. So is the one
  // of 34 bytes below, as its text would start at byte 35.
  client->OnPush(4300, zeros(12) + le32(99));
  client->OnPush(4305, zeros(35) + "well");
  client->OnPush(4305, zeros(34));
  for (const char type : {0, 7}) client->OnPush(4302, type + le16(1103) + zeros(23) + counted("0||1|||\r\na|\r\n"));
  // The blank after "news" is cut off. The pushes name the answer 1103, and their jobs show the
  // function 1102; the one of type 7 is still reported, with an error.
  EXPECT_EQ(told, "7news 20well 1102:0 1102:10009");
}
