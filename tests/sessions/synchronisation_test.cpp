// Two devices of one user, each a core of its own, against the market on loopback.
#include <gmock/gmock.h>

#include <filesystem>

#include "foundation/bytes/packed_payload.h"
#include "foundation/text/base64.h"
#include "market/market.h"
#include "sessions/cloud/change_document.h"
#include "sessions/cloud_device.h"
#include "sessions/watchlists/server_copy.h"

namespace vyr::test {
namespace {

using namespace std::chrono_literals;
using market::Fault;
using messages::JsonObject;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

// Spoils the next answer to a call, after the server has acted on it.
struct Spoiler : mobile::CEventHookBase {
  using Spoil = std::function<void(ulmex::IJob&)>;
  Spoiler(std::string_view name, Spoil how) : CEventHookBase("Spoiler", 2), call(name), spoil(std::move(how)) {}
  mobile::HookResult OnJobAnswer(mobile::ISession&, const mobile::SessionMessage& message) override {
    // The name is compared first, so that other answers don't use up the one strike. The exchange
    // lets just one answer through even if two arrive at once.
    if (message.job && message.job->name() == call && !hasStruck.exchange(true)) spoil(*message.job);
    // The job goes on to its usual handling, which now finds the spoiled answer.
    return mobile::HookResult::pass;
  }

  const std::string call;
  const Spoil spoil;
  std::atomic<bool> hasStruck = false;
};

// Over the real engine.
class Device : public CloudDevice {
 public:
  Device(market::Market& market, bool isIncremental) : CloudDevice(isIncremental, market.serverList()) {}

  // Devices that log in with the same token are one user, since the market derives the user's id
  // from it; another token gives another user. Without isAutomatic the device synchronises only
  // when a test tells it to.
  void logIn(bool isAutomatic = true, const char* token = "one user") {
    const auto client = core->CreateClient(0, "TPSerSession");
    session = client->GetSession();
    session->Set("PushQueueTag", {1});
    session->Set("ClientInfo", {"vyr", "vyr", 39, "1.0", 0, "VYR", "", "", 0});
    ASSERT_TRUE(session->Open({}, 16, "200"));
    session->Connect();
    ASSERT_TRUE(next([](const auto& message) { return message.kind == mobile::MessageKind::connected; }));
    messages::Table answer(*call("ACL.checkuser", {{"Token", token}}));
    // The id has to be known before the cloud gets the client, as its requests are made for that
    // user.
    client->SetUserInfo(user = answer.value(0, "VYRID"), "", "1", 999);
    session->OnLoginOK();
    cloud->SetCurClient(client);
    cloud->Set("AnonyClient", {0});
    cloud->Set("AutoSyncPriData", {isAutomatic});
  }

  void logOut() {
    cloud->SetCurClient(nullptr);
    // The session is null while the device is logged out, and rest() returns at once for it.
    std::exchange(session, nullptr)->Close(true);
    core->RemoveClient("TPSerSession");
    cloud->Set("ConnectExit");
  }

  std::shared_ptr<ulmex::IJob> call(std::string_view name, const messages::Fields& fields) {
    const auto job = messages::Call::record(name, 8192, fields)->makeJob(session);
    job->setJobType(2);
    EXPECT_EQ(session->SubmitJob(job), mobile::SubmitResult::sent);
    // Waits for this very job. Other messages that come first are taken in by next() on the way.
    EXPECT_TRUE(next([&](const auto& message) { return message.job == job; }));
    return job;
  }

  // Returns when every push that the market has sent so far is taken in, and nothing is under way.
  void rest() {
    if (!session) return;
    const auto end = std::chrono::steady_clock::now() + 20s;
    for (int quiet = 0; quiet < 2;) {
      // Thrown, because an ASSERT here would leave only this function and the test would go on
      // with devices that are still busy.
      if (std::chrono::steady_clock::now() > end) throw std::runtime_error("the synchronisation doesn't end");
      // The answer comes back over the connection that also carries the pushes, so those sent
      // earlier have been popped by then. A connection that a fault has broken shows here as well,
      // and is replaced by a new login.
      if (call("CMS.1040", {{"State", "1"}})->error().failed() || !session->IsLoggedIn()) logOut(), logIn();
      // One idle moment isn't enough: the messages just taken in may start new work, so two rounds
      // in a row must find nothing.
      quiet = isBusy() ? 0 : quiet + 1;
    }
  }
  // Runs the watch lists' own synchronisation with these options, and gives its result as "code text".
  std::string run(std::initializer_list<std::pair<const char*, int>> options) {
    for (const auto& [key, value] : options) lists->Set(key, {value});
    EXPECT_EQ(lists->Start(0), 0);
    rest();
    // The answers aren't cleared between runs, so a run that reported nothing would show the text
    // of the one before.
    return answers["Local:SelfStockDS"];
  }

  std::string user;
  std::map<std::string, std::string> answers;  // the last local one of each name

 private:
  // Pops messages until one is wanted, for at most 20 seconds. Answers of "Local:" jobs that pass
  // by are kept in answers; the wanted message itself is not.
  bool next(const std::function<bool(const mobile::SessionMessage&)>& isWanted) {
    for (const auto end = std::chrono::steady_clock::now() + 20s; std::chrono::steady_clock::now() < end;) {
      const auto message = session->PopMessage();
      if (message && isWanted(*message)) return true;
      if (!message) std::this_thread::sleep_for(50us);  // the answer needs the processor
      if (!message || !message->job || !message->job->name().starts_with("Local:")) continue;
      const messages::Table answer(*message->job);
      // The text is converted to UTF-8, so that tests can compare it with their own literals.
      answers[std::string(message->job->name())] =
          std::to_string(answer.code()) + " " + clibMultiByteToUtf8(answer.errorText());
    }
    return false;
  }
};

class TwoDevices : public testing::Test {
 protected:
  explicit TwoDevices(bool isIncremental = false) : a(market, isIncremental), b(market, isIncremental) {}

  // Both devices' timers fire at the same moments.
  void letTimePass(int ticks = 8) {
    for (int i = 0; i < ticks; ++i) {
      // Both ask before either gets its answers handled, so their synchronisations overlap.
      for (Device* device : {&a, &b}) device->tick();
      // a rests a second time because b's uploads may have sent it pushes after its first rest.
      for (Device* device : {&a, &b, &a}) device->rest();
    }
  }
  // Brings both devices to the same state: the default list and the group "YH", with 600000 in each.
  void agree() {
    // Only a has the group and the shares at first. b has to get them from the market, which
    // proves that the way from one to the other works before a test relies on it.
    a.lists->CreateGroup("bank", "YH");
    for (const char* title : {"zxg", "YH"}) a.add(title, "600000");
    for (Device* device : {&a, &b}) {
      device->lists->GetAllZXG("YH");
      device->logIn();
      device->cloud->Set("DownAllData", {1, 0, ""});
      device->rest();
    }
    letTimePass();
    for (const char* title : {"zxg", "YH"}) ASSERT_THAT(b.codes(title), ElementsAre("600000")) << title;
    ASSERT_THAT(b.titles(), ElementsAre("YH"));
  }
  void addOnBothAtOnce() {
    // Nothing is sent yet: both changes lie ready when the next tick lets both devices upload.
    for (const char* title : {"zxg", "YH"}) a.add(title, "600001"), b.add(title, "600002");
    a.lists->CreateGroup("a", "A");
    b.lists->CreateGroup("b", "B");
  }
  // Both have asked the server before either uploads, so that b's upload replaces a's. a hears nothing of it.
  void uploadAtTheSameMomentAndLetALeave(bool byForce = false) {
    for (const char* title : {"zxg", "YH"}) a.add(title, "600001"), b.add(title, "600002");
    std::vector<market::Match> questions = {{.call = "ZXG:QueryVer"}, {.call = "SHARE:queryclouddetail"}};
    for (market::Match& question : questions) {
      // Set before b asks, and for one call of each kind, so it is b whose answers are held back.
      // They describe the server as it was before a's upload.
      market.fault({.call = question.call, .times = 1}, {Fault::late});
      // Counts the questions seen so far, so that waitFor() waits for the next one and isn't
      // content with an old one.
      question.from = int(market.seen(question).size()) + 1;
    }
    b.tick();
    // Both questions must have reached the market before a uploads. Otherwise b could hear of a's
    // version and merge it.
    for (const market::Match& question : questions) market.waitFor(question);
    byForce ? void(a.cloud->Set("UpAllData", {1, 1})) : a.tick();
    a.rest();
    // a leaves before b uploads, so no push can tell it that its copy was replaced.
    a.logOut();
    b.rest();
  }
  void expectBothAdditions() {
    for (const char* title : {"zxg", "YH"}) {
      EXPECT_THAT(a.codes(title), UnorderedElementsAre("600000", "600001", "600002")) << title;
      // Not just the same shares: the order must agree too.
      EXPECT_EQ(a.codes(title), b.codes(title)) << title;
    }
    EXPECT_THAT(a.titles(), UnorderedElementsAre("YH", "A", "B"));
    EXPECT_EQ(a.titles(), b.titles());
    // Neither synchronises any more.
    const std::size_t before = syncCalls();
    letTimePass(3);
    EXPECT_EQ(syncCalls(), before);
  }
  // rest() sends CMS.1040 calls of its own. They are subtracted, or mere waiting would look like
  // synchronising.
  std::size_t syncCalls() { return market.seen({.command = 9803}).size() - market.seen({.call = "CMS.1040"}).size(); }
  // b adds to the group while it is off, and meanwhile a gives the group another name and so
  // another title. Both titles remain in the end, because the old one holds a share that the
  // renaming device never saw.
  void renameWhileBAdds() {
    agree();
    b.logOut();
    b.add("YH", "600002");
    ASSERT_EQ(a.lists->ReNameGroup("bank", "money"), watchlists::Outcome::done);
    letTimePass();
    b.logIn();
    b.cloud->Set("DownAllData", {1, 0, ""});
    letTimePass();
    for (Device* device : {&a, &b}) {
      EXPECT_THAT(device->titles(), UnorderedElementsAre("MONEY", "YH"));
      EXPECT_THAT(device->codes("YH"), testing::Contains("600002"));
    }
  }

  // Declared before the devices, which connect to it: it is built first and destroyed last.
  market::Market market;
  Device a, b;
};

class TwoIncrementalDevices : public TwoDevices {
 protected:
  TwoIncrementalDevices() : TwoDevices(true) {}
};

TEST_F(TwoDevices, KeepWhatBothAddAtOnce) {
  agree();
  addOnBothAtOnce();
  letTimePass();
  expectBothAdditions();
}

TEST_F(TwoDevices, KeepBothAdditionsWhenTheServerRefusesConflicts) {
  agree();
  market.run("conflict on");
  addOnBothAtOnce();
  letTimePass();
  expectBothAdditions();
}

TEST_F(TwoIncrementalDevices, KeepWhatBothAddAtOnceAndFollowRemovals) {
  agree();
  addOnBothAtOnce();
  letTimePass();
  expectBothAdditions();
  // Both devices had 600000 before, so its absence on b is a removal and not something that b
  // still lacks. The two additions must survive it.
  b.lists->DelZXG("YH", {1, "600000"});
  letTimePass();
  EXPECT_THAT(a.codes("YH"), UnorderedElementsAre("600001", "600002"));
}

TEST_F(TwoDevices, KeepAnOvertakenAdditionHoweverOftenTheOtherUploadsMeanwhile) {
  agree();
  uploadAtTheSameMomentAndLetALeave();
  // b uploads twice more while a is away, so the server's copy is several versions past the one
  // that a's was replaced by.
  for (const char* code : {"600003", "600004"}) {
    for (const char* title : {"zxg", "YH"}) b.add(title, code);
    letTimePass(3);
  }
  // Makes sure that a's 600001 really was overtaken; without that the rest would prove nothing.
  // New shares stand in front.
  for (const char* title : {"zxg", "YH"})
    ASSERT_THAT(b.codes(title), ElementsAre("600004", "600003", "600002", "600000"));
  a.logIn();
  letTimePass();
  for (const char* title : {"zxg", "YH"}) {
    EXPECT_THAT(b.codes(title), UnorderedElementsAre("600000", "600001", "600002", "600003", "600004")) << title;
    // The share that came back through merging must now be as removable as any other.
    b.lists->DelZXG(title, {1, "600001"});
  }
  letTimePass();
  for (const char* title : {"zxg", "YH"}) {
    // Five shares less the removed one. A merge that still took 600001 for an overtaken addition
    // would bring it back and give 5.
    EXPECT_EQ(a.codes(title).size(), 4u) << "a removal counts again: " << title;
    EXPECT_EQ(a.codes(title), b.codes(title)) << title;
  }
}

TEST_F(TwoDevices, WhatTheUserSendsUpByForceReplaces) {
  agree();
  uploadAtTheSameMomentAndLetALeave();
  letTimePass(3);
  // The same situation as in the test before, but now b's copy is a deliberate replacement. So a
  // gives up its 600001 when it returns, instead of merging it in.
  b.cloud->Set("UpAllData", {1, 1});
  b.rest();
  a.logIn();
  letTimePass();
  for (const char* title : {"zxg", "YH"}) EXPECT_THAT(a.codes(title), ElementsAre("600002", "600000")) << title;
}

TEST_F(TwoDevices, WhatIsSentUpByForceOutlivesAnUploadOfTheSameMoment) {
  agree();
  // Here a's upload is the forced one, and b, which had asked earlier, replaces it unknowingly.
  uploadAtTheSameMomentAndLetALeave(true);
  // b knows nothing of 600001 yet. It can come only from a, after the login that follows.
  for (const char* title : {"zxg", "YH"}) ASSERT_THAT(b.codes(title), ElementsAre("600002", "600000")) << title;
  a.logIn();
  letTimePass();
  for (Device* device : {&a, &b})
    for (const char* title : {"zxg", "YH"})
      EXPECT_THAT(device->codes(title), UnorderedElementsAre("600000", "600001", "600002")) << title;
}

TEST_F(TwoDevices, AGroupThatIsRenamedElsewhereKeepsWhatWasAddedToIt) { renameWhileBAdds(); }
TEST_F(TwoIncrementalDevices, AGroupThatIsRenamedElsewhereKeepsWhatWasAddedToIt) { renameWhileBAdds(); }

TEST_F(TwoDevices, ARenamedGroupKeepsWhatWasAddedElsewhereAMomentBefore) {
  agree();
  const int asked = int(market.seen({.call = "SHARE:queryclouddetail"}).size());
  // The fault counts from now on, while waitFor() below counts all calls of the test, hence 2 here
  // and asked + 2 there. The first question is b's own before its upload, the second is a's after
  // the push.
  market.fault({.call = "SHARE:queryclouddetail", .from = 2, .times = 1}, {Fault::late});
  b.add("YH", "600002");
  b.tick(), b.rest();
  market.waitFor({.call = "SHARE:queryclouddetail", .from = asked + 2});  // a has heard of it, and gets no answer yet
  // The rename meets a download of the same group that is still under way. Its 600002 must end up
  // under the new title and not be lost with the old one.
  ASSERT_EQ(a.lists->ReNameGroup("bank", "money"), watchlists::Outcome::done);
  letTimePass();
  for (Device* device : {&a, &b}) {
    // Only the new title may remain, unlike in renameWhileBAdds(), where b was away.
    EXPECT_THAT(device->titles(), ElementsAre("MONEY"));
    EXPECT_THAT(device->codes("MONEY"), UnorderedElementsAre("600000", "600002"));
  }
}

TEST_F(TwoDevices, AnIndexWithoutAGroupTakesNoShareAlongThatWasAddedElsewhere) {
  agree();
  a.lists->CreateGroup("other", "QT");
  a.add("QT", "600000");
  letTimePass();
  a.logOut();
  b.add("YH", "600001");
  letTimePass();
  // a's index now names only QT, as if YH had been deleted there. But b added 600001 to YH after a
  // had left, so that share must win over the missing entry.
  a.lists->SetAllGroup({watchlists::groupRecord("other", "QT")});
  a.logIn();
  letTimePass();
  for (Device* device : {&a, &b}) EXPECT_THAT(device->codes("YH"), testing::Contains("600001"));
}

TEST_F(TwoDevices, AListThatWasCutBetweenItsLinesIsWholeAgainAfterTheLogin) {
  agree();
  for (const char* title : {"zxg", "YH"}) a.add(title, "600001");
  letTimePass();
  // A line is the entry's first number followed by its code, so this is what remains of the two
  // entries after a cut behind the first line. The second case leaves nothing at all. Both still
  // read as valid lists, and must not be taken for removals by the user.
  for (const std::string rest : {"1600001\r\n", ""}) {
    a.logOut();
    // The temporary stream empties the file, writes and closes it within this statement, so the
    // content is complete before the login.
    for (const char* title : {"zxg", "YH"}) std::ofstream(a.info.folder + title + ".blk") << rest;
    // With nothing left of the lists, the index of groups is emptied too.
    if (rest.empty()) std::ofstream(a.info.folder + "blocknew.cfg") << rest;
    // Comes after the files are written, so that a goes on from the damaged ones.
    a.lists->ResetZxgData();
    a.logIn();
    letTimePass();
    for (Device* device : {&a, &b})
      for (const char* title : {"zxg", "YH"})
        EXPECT_THAT(device->codes(title), ElementsAre("600001", "600000")) << title;
    EXPECT_THAT(a.titles(), ElementsAre("YH"));
  }
}

TEST_F(TwoDevices, AListThatTheUserClearedStaysEmptyAfterTheNextLogin) {
  agree();
  // The counterpart of the cut files: here the shares are removed through the lists themselves and
  // the removal is synchronised before the logout, so the empty lists are meant.
  for (const char* title : {"zxg", "YH"}) a.lists->DelZXG(title, {1, "600000"});
  letTimePass();
  a.logOut();
  a.logIn();
  letTimePass();
  for (const char* title : {"zxg", "YH"}) EXPECT_THAT(a.codes(title), ElementsAre()) << title;
}

// Both users' lists have the version 1.
TEST_F(TwoDevices, TheVersionsOfOneUserSayNothingAboutAnother) {
  a.add("zxg", "600000");
  b.add("zxg", "600002");
  // Two tokens, so two users, each with one upload of the same list.
  a.logIn(true, "first");
  b.logIn(true, "second");
  letTimePass(4);
  for (Device* device : {&a, &b}) device->logOut();
  // a still holds the first user's list with its version when it logs in as the second. If equal
  // numbers counted as equal lists, a would neither fetch 600002 nor send its own shares.
  a.add("zxg", "600001");
  a.logIn(true, "second");
  letTimePass(4);
  EXPECT_THAT(a.codes("zxg"), UnorderedElementsAre("600000", "600001", "600002"));
}

TEST_F(TwoDevices, NoTroubleWithAnyCallCostsAnEntry) {
  const Spoiler::Spoil spoils[] = {
      [](ulmex::IJob& job) {
        job.setError({ulmex::kEngineError, ulmex::kTimedOut, "no answer"});
      },
      [](ulmex::IJob& job) { job.setBody({}); },
      [](ulmex::IJob& job) {
        // Drops the last line and keeps the rest well formed. Searching from size - 3 skips the
        // final line end: of "ab\r\ncd\r\n", 8 characters, the newline at 3 is found and "ab\r\n"
        // remains.
        job.setBody(std::string(job.body().substr(0, job.body().rfind('\n', job.body().size() - 3) + 1)));
      }};
  const Fault faults[] = {{Fault::code, -9, "忙"}, {Fault::cut, 20}};
  agree();
  // The number of shares that each list must hold, and also the next code: agree() has left 600000
  // alone. After b adds 600001 and a adds 600002 it is 3.
  std::size_t count = 1;
  const auto addAndCompare = [&] {
    for (Device* device : {&b, &a}) {
      for (const char* title : {"zxg", "YH"}) device->add(title, std::to_string(600000 + count));
      ++count;
    }
    // b uploads while a is still off. a's login then has something to fetch and something to send,
    // so each of the calls below gets its chance to fail.
    b.tick(), b.rest();
    a.logIn();
    letTimePass(8);
    for (const char* title : {"zxg", "YH"}) {
      ASSERT_EQ(a.codes(title).size(), count) << title;
      ASSERT_EQ(a.codes(title), b.codes(title)) << title;
    }
  };
  for (const char* call :
       {"ZXG:QueryVer", "ZXG:DownSelfStock", "ZXG:UpSelfStock", "SHARE:queryclouddetail", "SHARE:clouddata"}) {
    SCOPED_TRACE(call);
    for (const Spoiler::Spoil& spoil : spoils) {
      // a must be off before addAndCompare(), which adds on both devices and logs a in itself.
      a.logOut();
      const auto spoiler = std::make_shared<Spoiler>(call, spoil);
      // The hook stays in a's core for the rest of the test, but after its one strike it lets
      // everything pass.
      a.core->AddEventHook(spoiler);
      // An ASSERT inside the lambda leaves only the lambda; this wrapper ends the test as well.
      ASSERT_NO_FATAL_FAILURE(addAndCompare()) << "spoil " << &spoil - spoils;
      // Proves that the call was made and spoiled, as otherwise the round would pass without any
      // trouble.
      EXPECT_TRUE(spoiler->hasStruck);
    }
    for (const Fault& fault : faults) {
      a.logOut();
      // Strikes on the market's side, whereas the spoils above change an answer that has already
      // arrived.
      market.fault({.call = call, .times = 1}, fault);
      ASSERT_NO_FATAL_FAILURE(addAndCompare()) << "fault " << &fault - faults;
    }
  }
}

TEST_F(TwoDevices, AnAnswerThatEndsEarlyNeverPassesForAShorterOne) {
  agree();
  const auto job = a.call("ZXG:DownSelfStock", {{"VYRID", a.user}, {"GroupName", "zxg"}});
  // A second form of the same answer, as a JSON table, so that both forms are cut at each length.
  const std::string table = R"([[0,"",1,"",""],["SelfStock","IFZip"],["SelfStock","IFZip"],["1600000\r\n","0"]])";
  for (const std::string& whole : {std::string(job->body()), table})
    for (std::size_t length = 0; length <= whole.size(); ++length) {
      job->setBody(whole.substr(0, length));
      messages::Table answer(*job);
      const bool isWhole = answer.value(0, "SelfStock") == "1600000\r\n" && answer.value(0, "IFZip") == "0";
      // An answer that reports success must hold the complete list. One that reports an error is
      // fine for a cut body, but not for the full length. A cut that costs no data may pass as
      // whole.
      ASSERT_TRUE(answer.code() == 0 ? isWhole : length < whole.size()) << job->body();
    }
}

TEST_F(TwoDevices, UploadsThatKeepFailingRestUntilTheNextLogin) {
  agree();
  // With b off, the calls counted below are a's alone.
  b.logOut();
  for (const char* call : {"ZXG:QueryVer", "ZXG:DownSelfStock", "SHARE:queryclouddetail"})
    market.fault({.call = call}, {Fault::garbage});
  for (const char* title : {"zxg", "YH"}) a.add(title, "600001");
  // These ticks use up a's attempts. The two after the count must then send nothing more.
  letTimePass(4);
  const std::size_t before = syncCalls();
  letTimePass(2);
  EXPECT_EQ(syncCalls(), before);

  // The faults had no limit of times, so they last until here.
  market.clearFaults();
  a.logOut();
  // Only a new login gives the failed uploads another chance; a's 600001 is still waiting for it.
  for (Device* device : {&a, &b}) device->logIn();
  letTimePass();
  for (const char* title : {"zxg", "YH"}) EXPECT_THAT(b.codes(title), ElementsAre("600001", "600000")) << title;
}

TEST_F(TwoDevices, FollowRemovals) {
  agree();
  // This group keeps the index from becoming empty when YH is deleted. The next test covers that
  // case.
  a.lists->CreateGroup("stays", "S");
  a.add("zxg", "600001");
  letTimePass();
  b.lists->DelZXG("zxg", {1, "600000"});
  b.lists->DelGroup("YH");
  letTimePass();
  EXPECT_THAT(a.codes("zxg"), ElementsAre("600001"));
  EXPECT_THAT(a.titles(), ElementsAre("S"));
  // The file has to go with the group.
  EXPECT_FALSE(std::filesystem::exists(a.info.folder + "YH.blk"));
}

TEST_F(TwoDevices, TheLastGroupStaysDeletedWhenThatWasDoneOffLine) {
  agree();
  a.logOut();
  // The server still lists YH, and a has no group left to send. An empty index must still count as
  // a deletion here, not as a device that has nothing yet.
  a.lists->DelGroup("YH");
  a.logIn();
  letTimePass();
  for (Device* device : {&a, &b}) EXPECT_THAT(device->titles(), ElementsAre());
  // A new group under the old title starts empty: neither device may bring back the 600000 of the
  // deleted one.
  b.lists->CreateGroup("bank", "YH");
  letTimePass();
  for (Device* device : {&a, &b}) {
    EXPECT_THAT(device->titles(), ElementsAre("YH"));
    EXPECT_THAT(device->codes("YH"), ElementsAre());
  }
}

TEST_F(TwoDevices, ANewDeviceWhoseFirstQuestionsFailOverwritesNothing) {
  a.lists->CreateGroup("bank", "YH");
  a.lists->CreateGroup("a", "A");
  b.lists->CreateGroup("bank", "YH");
  b.lists->CreateGroup("b", "B");
  for (const char* title : {"zxg", "YH"}) a.add(title, "600000"), a.add(title, "600001"), b.add(title, "600002");
  a.logIn();
  // Only a ticks, so that the market has its lists before b comes for the first time.
  for (int i = 0; i < 4; ++i) a.tick(), a.rest();
  // b must not take these failures for an empty server, or it would send its own lists over those
  // of a.
  market.fault({.call = "ZXG:QueryVer", .times = 2}, {Fault::code, -9, "忙"});
  market.fault({.call = "SHARE:queryclouddetail", .times = 1}, {Fault::garbage});
  b.logIn();
  letTimePass(10);
  expectBothAdditions();
}

TEST_F(TwoDevices, UploadsThatFailAreSentAgain) {
  agree();
  for (const char* call : {"ZXG:UpSelfStock", "ZXG:DownSelfStock", "SHARE:clouddata", "SHARE:queryclouddetail"})
    market.fault({.call = call, .times = 1}, {Fault::code, -9, "忙"});
  addOnBothAtOnce();
  // More ticks than usual leave room for the second attempts.
  letTimePass(12);
  expectBothAdditions();
}

TEST_F(TwoDevices, CopiesThatAreEmptyDamagedOrMisnamedTouchNoFile) {
  agree();
  // Writes to the server directly, past the checks that a device makes before it uploads.
  const auto store = [&](const std::string& type, const std::string& title, const std::string& file,
                         const std::string& data) {
    a.call("SHARE:clouddata", {{"VYRID", a.user},
                               {"DataType", type},
                               {"Title", title},
                               {"StorageType", "4"},
                               {"Content", JsonObject{{"Data", data}, {"FileName", file}}.json()}});
  };
  // An empty text, one that stands there as it is, and one that is packed properly but holds no
  // list.
  for (const std::string& data : {std::string(), std::string("bm8gemxpYiBpbiBoZXJl"), TextToZipBase64("<html>")}) {
    a.call("ZXG:UpSelfStock", {{"VYRID", a.user}, {"GroupName", "zxg"}, {"IFZip", "1"}, {"SelfStock", data}});
    store("3", "YH", "YH.blk", data);
    store("2", "blocknew.cfg", "blocknew.cfg", data);
    letTimePass(2);
  }
  // The content is a valid list this time and just the names are wrong: one leads out of the
  // folder, one is the file of the default list, and one has another ending.
  for (const char* file : {"../out.blk", "zxg.blk", "out.txt"}) store("3", "OUT", file, TextToZipBase64("1600009\r\n"));
  // The same attempt by way of a group's name, from which a file's name would be made.
  a.call("ZXG:UpSelfStock", {{"VYRID", a.user}, {"GroupName", "../out"}, {"SelfStock", "1600009\r\n"}});
  letTimePass(2);
  for (const char* title : {"zxg", "YH"}) EXPECT_THAT(b.codes(title), ElementsAre("600000")) << title;
  // Neither "OUT" nor "../out" may appear as a group.
  EXPECT_THAT(b.titles(), ElementsAre("YH"));
  for (const char* file : {"../out.blk", "out.txt"})
    EXPECT_FALSE(std::filesystem::exists(b.info.folder + file)) << file;
}

TEST_F(TwoDevices, AnEmptyListThatAnotherProgramLeavesIsFilledAgain) {
  agree();
  // Sent by a bare call, so no device has a removal to show for it. Both keep their 600000, and
  // the next addition sends the whole list up again.
  a.call("ZXG:UpSelfStock", {{"VYRID", a.user}, {"GroupName", "zxg"}, {"SelfStock", ""}});
  letTimePass(2);
  a.add("zxg", "600001");
  letTimePass();
  for (Device* device : {&a, &b}) EXPECT_THAT(device->codes("zxg"), ElementsAre("600001", "600000"));
}

TEST_F(TwoDevices, FormulasReachTheOtherScreensAndLeaveThem) {
  agree();
  // The long text makes the record far bigger than the others in these tests.
  const std::string formula = JsonObject{{"acCode", "K/D"}, {"nSet", 2}, {"lpszBuf", std::string(7000, 'x')}}.json();
  // The first upload fails, so the formula can arrive only through a second attempt.
  market.fault({.call = "SHARE:clouddata", .times = 1}, {Fault::code, -9, "忙"});
  ASSERT_EQ(a.cloud->Set("SetDataInfoMB", {formula}), 0);
  letTimePass(4);
  const auto notice = JsonObject::parse(mobile::gbkOf(b.info.messages().back())).value();
  EXPECT_EQ(notice.text("Title") + " " + notice.text("nSet"), "K/D 2");
  EXPECT_EQ(notice.text("Data"), formula);
  // The title joins the name and the number, "K/D" and 2 to "K/D_2". The deletion below has to use
  // that form.
  EXPECT_EQ(a.answers["Local:CloudSvc"], "0 指标[K/D_2]同步成功");

  market.fault({.call = "SHARE:deleteclouddata", .times = 1}, {Fault::code, -9, "忙"});
  ASSERT_EQ(a.cloud->Set("AddSyncTask", {R"({"Title":"K/D_2","DataType":"0"})", cloud::kDelete}), 0);
  letTimePass(3);
  EXPECT_EQ(JsonObject::parse(b.info.messages().back())->number("DeleteFlag"), 1);
}

TEST_F(TwoIncrementalDevices, FormulasAloneAreDownloadedWhenAskedFor) {
  agree();
  ASSERT_EQ(a.cloud->Set("SetDataInfoMB", {R"({"acCode":"KD","nSet":0})"}), 0);
  letTimePass(2);
  const std::size_t before = b.info.messages().size();
  // Asks for the data type 0, the one that formulas have, whereas agree() had asked for the lists.
  b.cloud->Set("DownAllData", {0, 1, "0,"});
  b.rest();
  // Must stop here if nothing new came, or back() would look at an old message.
  ASSERT_GT(b.info.messages().size(), before);
  EXPECT_THAT(b.info.messages().back(), HasSubstr("KD"));
}

TEST_F(TwoDevices, AFormulaSendsTheFileItNamesWhateverItsCharacters) {
  agree();
  std::ofstream(a.info.folder + "jörg.txt") << "the formula's own";
  // The name that remains if the conversion drops the ö. The wrong file would then be sent without
  // any error, so the test makes that one exist.
  std::ofstream(a.info.folder + "jrg.txt") << "somebody else's";
  // The four bytes stand for the ö. The last escape ends at the r, which is no hexadecimal digit.
  const std::string path = a.info.folder + "j\x81\x30\x8b\x32rg.txt";  // GB 18030
  const std::string record = R"({"DataType":0,"Content":{"acCode":"KD"},"Files":[")" + path + R"("]})";
  ASSERT_EQ(a.cloud->Set("SetDataInfo", {record}), 0);
  letTimePass(2);
  const auto blocks = market.seen({.call = "VYRDFS.UpLoadBody"});
  // One upload, so the other file wasn't sent along.
  ASSERT_EQ(blocks.size(), 1u);
  EXPECT_THAT(blocks[0].body, HasSubstr("the formula's own"));
  EXPECT_THAT(market.seen({.call = "SHARE:clouddata"}).back().body, HasSubstr("CloudSource"));
}

TEST_F(TwoDevices, EverythingGoesUpAndComesDownByHand) {
  // The title has an underscore, which also separates title and type in the keys of the stored
  // status.
  a.lists->CreateGroup("bank", "Y_H");
  for (const char* title : {"zxg", "Y_H"}) a.add(title, "600000");
  b.add("zxg", "600002");
  for (Device* device : {&a, &b}) device->logIn(false);
  // The second of the uploads fails once. The first round must therefore tell -1 and the second,
  // with nothing in its way, 0. The blank after the code is the separator before an empty text.
  market.fault({.call = "SHARE:clouddata", .from = 2, .times = 1}, {Fault::code, -9, "忙"});
  for (const char* code : {"-1 ", "0 "}) {
    a.cloud->Set("UpAllData", {1, 1});
    a.rest();
    EXPECT_EQ(a.answers["Local:UpAllData"], code);
  }
  b.cloud->Set("DownAllData", {1, 1, "2,3,"});
  b.rest();
  // A download by hand merges too: b's own 600002 stays, in front of what came.
  EXPECT_THAT(b.codes("zxg"), ElementsAre("600002", "600000"));
  EXPECT_THAT(b.codes("Y_H"), ElementsAre("600000"));
  EXPECT_THAT(b.titles(), ElementsAre("Y_H"));
}

TEST_F(TwoDevices, ARunCarriesLongListsGroupsAndFormulaFiles) {
  for (Device* device : {&a, &b}) device->logIn(false);
  watchlists::Entries many;
  // 600000 to 600299, far more than the lists of the other tests.
  for (int i = 0; i < 300; ++i) many.push_back({1, std::to_string(600000 + i)});
  a.lists->SetAllZXG("zxg", many);
  a.lists->CreateGroup("options", "QQ");
  // An entry whose code isn't a plain number has to come through unchanged as well.
  a.lists->AddZXG("QQ", {7, "IO2306-C-4000"});
  std::string noise(9000, '\0');
  std::uint32_t seed = 1;
  // A simple generator gives the same bytes each time. The unsigned product wraps around by
  // definition, and the topmost byte is taken. Such noise hardly shrinks when packed, so the file
  // stays large on its way.
  for (char& byte : noise) byte = char((seed = seed * 1664525 + 1013904223) >> 24);
  const std::string formulas = R"({"formulas":[{"lpszDefTxt":")" + clibBase64Encode(noise) + R"("}]})";
  const std::string formulaFile = a.core->GetUserPath() + "PriGS.dat";  // both devices are one process here
  std::ofstream(formulaFile) << formulas;

  EXPECT_EQ(a.run({{"IfSyncPri", 1}, {"FroceUp", 1}}), "0 数据同步完成");
  EXPECT_THAT(market.seen({.call = "ZXG:UpPersonalized"}).back().body, HasSubstr("FID"));
  // b would otherwise find a's file in the shared folder, and the comparison below would prove
  // nothing.
  std::filesystem::remove(formulaFile);
  EXPECT_EQ(b.run({{"IfSyncPri", 1}, {"MergeDown", 0}}), "0 数据同步完成");
  EXPECT_EQ(b.codes("zxg"), a.codes("zxg"));
  EXPECT_THAT(b.titles(), ElementsAre("QQ"));
  EXPECT_THAT(b.codes("QQ"), ElementsAre("IO2306-C-4000"));
  // Compared inside EXPECT_TRUE, so a failure doesn't print both texts, each with 12000 characters
  // of base64.
  EXPECT_TRUE(TestFolders::read(formulaFile) == formulas);
  EXPECT_THAT(b.info.messages(), testing::Contains(HasSubstr("PriGS.dat")));  // the formulas are loaded anew

  // A failure is told although the files after it went well, and the next run starts.
  market.fault({.call = "ZXG:DownSelfStock", .times = 1}, {Fault::garbage});
  EXPECT_EQ(b.run({}), "-1 数据解包错误。");
  market.fault({.call = "ZXG:DownSelfStock", .times = 1}, {Fault::code, -9, "忙"});
  EXPECT_EQ(b.run({}), "4 忙");
  // Neither of the failed downloads has cost the list an entry.
  EXPECT_EQ(b.codes("zxg").size(), 300u);
}

TEST_F(TwoDevices, AFormulaThatWasNotSentYetJoinsThoseThatCome) {
  for (Device* device : {&a, &b}) device->logIn(false);
  const std::string first = R"({"acCode": "均线"})", second = R"({"acCode": "量比"})", third = R"({"acCode": "K"})";
  const std::string path = a.core->GetUserPath() + "PriGS.dat";  // both devices are one process here
  const auto run = [&](Device& device, const std::string& formulas, int forces) {
    // Both devices use one file, so each run first writes what its device is supposed to hold.
    std::ofstream(path) << R"({"formulas": [)" + formulas + R"(],"version": 1})";
    EXPECT_EQ(device.run({{"IfSyncPri", 1}, {"MergeDown", 0}, {"FroceUp", forces}}), "0 数据同步完成");
    return JsonObject::parse(TestFolders::read(path))->text("formulas");
  };
  run(a, first, 1);
  // b has never sent its formula, so it joins the server's copy, which comes first, instead of
  // being replaced by it.
  EXPECT_EQ(run(b, second, 0), "[" + first + "," + second + "]");
  // a gets the second formula although b's run was without force: joining sends the result up.
  EXPECT_EQ(run(a, first, 0), "[" + first + "," + second + "]");
  // By force, b's single formula replaces both. a has sent the first one before, so its absence on
  // the server now means a deletion.
  run(b, second, 1);
  EXPECT_EQ(run(a, first + "," + second, 0), "[" + second + "]") << "the first one is deleted";

  for (Device* device : {&a, &b})
    for (const char* option : {"AutoSyncPriData", "QueryVer"}) device->lists->Set(option, {1});
  const std::string all = first + "," + second + "," + third;
  run(b, second, 0);
  // b sends its two additions here, and the server's copy hasn't changed since b's last run.
  run(b, all, 0);
  EXPECT_EQ(run(a, second + "," + third, 0), "[" + all + "]") << "sent without a change on the server";
  const std::size_t uploads = market.seen({.call = "ZXG:UpPersonalized"}).size();
  // The same three formulas in another order are no reason to upload.
  run(a, third + "," + first + "," + second, 0);
  EXPECT_EQ(market.seen({.call = "ZXG:UpPersonalized"}).size(), uploads) << "only their order has changed";
}

TEST(JoinedFormulas, HoldWhatEitherSideHas) {
  // Each letter is a formula's name, the digit after it its version.
  const auto file = [](const std::string& formulas) {
    // Reads the text in pairs: "A2" becomes a formula with the acCode A and the nSet 2.
    std::string json;
    for (std::size_t i = 0; i < formulas.size(); i += 2)
      json += (i ? "," : "") + (R"({"acCode": ")" + formulas.substr(i, 1) + R"(","nSet": )" + formulas[i + 1] + "}");
    return R"({"formulas": [)" + json + R"(],"version": 1})";
  };
  // The copy gives the order, and ours the content where the names match. "A2B1" with "A3C1"
  // begins with A in our version 2, then takes C from the copy, and B, which the copy lacks, comes
  // last: "A2C1B1".
  const struct {
    const char *local, *copy, *joined;
  } cases[] = {
      {"B1C1", "A1B1", "A1B1C1"},
      {"A2B1", "A3C1", "A2C1B1"},  // of one name ours stays
      {"A1A2", "A1B1", "A1B1A2"},  // two of one name
      {"B1A1", "A1B1", "A1B1"},
  };
  for (const auto& [local, copy, joined] : cases)
    EXPECT_EQ(watchlists::joinFormulas(file(local), file(copy)), file(joined)) << joined;
}

TEST_F(TwoDevices, FormulasThatAreSentAtTheSameMomentAllStay) {
  // The file first gets these formulas, unless there are none; the result is what it holds after the run.
  const auto run = [&](Device& device, const std::string& formulas, int asks) {
    // Each device gets its own file here through SetPriPath, unlike in the tests above, because
    // both must hold different formulas at the same time.
    const std::string path = device.info.folder + "PriGS.dat";
    // An empty text leaves the file untouched, so such a run only exchanges what is already there.
    if (!formulas.empty()) std::ofstream(path) << R"({"formulas": [)" + formulas + "]}";
    device.lists->Set("SetPriPath", {device.info.folder});
    EXPECT_EQ(device.run({{"IfSyncPri", 1}, {"MergeDown", 0}, {"QueryVer", asks}}), "0 数据同步完成");
    return TestFolders::read(path);
  };
  for (Device* device : {&a, &b}) {
    std::filesystem::create_directories(device->info.folder);
    device->logIn(false);
  }
  // In the second case one device changes the formula that the other one leaves alone. The change
  // must survive the other's upload.
  const std::string before = R"({"acCode": "K"})", changed = R"({"acCode": "K","nSet": 1})";
  const auto named = [](const char* name) { return R"({"acCode": ")" + std::string(name) + R"("})"; };
  // What a and b hold when both send at once, and the formulas that must then be on both.
  const struct {
    std::string ofA, ofB;
    std::vector<std::string> all;
  } cases[] = {
      {before + "," + named("A"), before + "," + named("B"), {before, named("A"), named("B")}},
      {changed, before + "," + named("C"), {changed, named("C")}},
  };
  for (const auto& [ofA, ofB, all] : cases) {
    SCOPED_TRACE(all.back());
    run(a, before, 1);
    // b takes in the start state first, so that both begin the case with the same copy behind
    // them.
    for (Device* device : {&b, &a}) run(*device, "", 1);
    run(a, ofA, 1);
    // Without the question b doesn't learn of a's upload and sends its file over it.
    run(b, ofB, 0);  // has asked before the other one sent
    // This run has to notice that a's formulas are missing on the server although nobody deleted
    // them.
    const std::string result = run(a, "", 1);
    for (const std::string& formula : all) EXPECT_THAT(result, HasSubstr(formula));
    EXPECT_EQ(run(b, "", 1), result);
  }
  std::filesystem::remove(a.info.folder + "PriGS.dat");
  // If a missing file counted as an empty one, a's next run would delete the formulas of both
  // devices.
  const std::string newer = run(b, named("D"), 1);
  EXPECT_EQ(run(a, "", 1), newer) << "a file that has gone sends nothing";
}

TEST_F(TwoDevices, ARunForTheFormulasLeavesGroupsToTheAutomaticSynchronisation) {
  agree();
  for (Device* device : {&a, &b}) device->lists->Set("IfSyncPri", {1});
  a.lists->CreateGroup("a", "A");
  b.lists->CreateGroup("b", "B");
  // b's new group goes up through the automatic synchronisation before a, which has one of its
  // own, starts a run by hand.
  for (int i = 0; i < 2; ++i) b.tick(), b.rest();
  a.run({{"MergeDown", 0}});
  letTimePass();
  // Now the other direction: a still has YH when its run starts, and must not bring it back.
  b.lists->DelGroup("YH");
  for (int i = 0; i < 2; ++i) b.tick(), b.rest();
  a.run({{"MergeDown", 0}});
  letTimePass();
  for (Device* device : {&a, &b}) EXPECT_THAT(device->titles(), UnorderedElementsAre("A", "B"));
}

TEST_F(TwoDevices, ADamagedCopyOfTheFormulasNeitherReplacesThemNorCounts) {
  a.logIn(false);
  const std::string path = a.core->GetUserPath() + "PriGS.dat";
  const auto formulas = [](const std::string& name) { return R"({"formulas": [{"acCode": ")" + name + R"("}]})"; };
  // Puts the payload on the server by a bare call, then lets the device meet it with the given
  // local file.
  const auto runAfter = [&](const std::string& local, const std::string& payload) {
    std::ofstream(path) << local;
    const messages::Fields copy = {{"VYRID", a.user}, {"GroupName", "PriGS.dat"}, {"Personalized", payload}};
    a.call("ZXG:UpPersonalized", copy);
    return a.run({{"IfSyncPri", 1}, {"MergeDown", 0}});
  };
  const std::string own = formulas("K");
  // A good copy first, to show that the errors below come from the damage.
  EXPECT_EQ(runAfter(own, TextToZipBase64(own)), "0 数据同步完成");
  // Packed text that is no JSON, JSON without formulas, and nothing at all. Each must end in an
  // error and leave the local file as it was.
  for (const std::string& payload : {TextToZipBase64("<html>"), TextToZipBase64(R"({"error": 5})"), std::string()}) {
    EXPECT_EQ(runAfter(own, payload), "-1 数据解包错误。");
    EXPECT_EQ(TestFolders::read(path), own);
  }
  // The damage is local this time: a file that can't be read is reported and not overwritten, even
  // though the server's copy is good.
  EXPECT_EQ(runAfter("noise", TextToZipBase64(own)), "-1 本地文件无法读取");
  EXPECT_EQ(TestFolders::read(path), "noise");
  // Characters that GBK lacks are no damage.
  EXPECT_EQ(runAfter(own, TextToZipBase64(formulas("𠮷K线"))), "0 数据同步完成");
  EXPECT_EQ(TestFolders::read(path), formulas("𠮷K线"));
}

TEST_F(TwoDevices, WhatIsAddedDuringADownloadStays) {
  for (Device* device : {&a, &b}) device->logIn(false);
  a.add("zxg", "600000");
  EXPECT_EQ(a.run({{"FroceUp", 1}}), "0 数据同步完成");
  b.lists->Set("MergeDown", {0});
  // Holds back the answer, so that the addition below falls between request and answer.
  market.fault({.call = "ZXG:DownSelfStock"}, {Fault::late});
  ASSERT_EQ(b.lists->Start(0), 0);
  market.waitFor({.call = "ZXG:DownSelfStock"});
  // A second run is refused while the first is under way.
  EXPECT_EQ(b.lists->Start(0), -1);
  b.add("zxg", "600002");
  b.rest();
  // The answer was made before the addition, and the file is not simply replaced by it: 600002
  // stays in front.
  EXPECT_THAT(b.codes("zxg"), ElementsAre("600002", "600000"));
}

TEST_F(TwoDevices, ALogoutWithRequestsInFlightBlocksNothing) {
  agree();
  addOnBothAtOnce();
  // These calls get no answer at all, so the logout finds them open.
  for (const char* call : {"ZXG:QueryVer", "SHARE:queryclouddetail"}) market.fault({.call = call}, {Fault::silence});
  // Counted before the tick, so that the waiting below is for the requests of this tick.
  const int lists = int(market.seen({.call = "ZXG:QueryVer"}).size());
  const int items = int(market.seen({.call = "SHARE:queryclouddetail"}).size());
  a.tick();
  market.waitFor({.call = "ZXG:QueryVer", .from = lists + 1});
  market.waitFor({.call = "SHARE:queryclouddetail", .from = items + 1});
  a.logOut();
  // The new login must ask afresh. If it still counted the old requests as under way, it would
  // wait for answers that don't come.
  market.clearFaults();
  a.logIn();
  letTimePass();
  expectBothAdditions();
}

TEST_F(TwoDevices, NothingIsSentForNobody) {
  a.add("zxg", "600000");
  // Without a session a run can be started, but leaves nothing pending.
  EXPECT_EQ(a.lists->Start(0), 0);  // without a session
  EXPECT_EQ(a.lists->IfSyncPending(), 0);
  EXPECT_EQ(a.cloud->Set("SetDataInfoMB", {R"({"acCode":"MA"})"}), 1);
  a.logIn(false);
  a.lists->Set("UserID", {"guest"});
  // The run by force would send the list up; for this user it ends early, and the market sees no
  // upload.
  EXPECT_EQ(a.run({{"QueryVer", 0}, {"FroceUp", 1}}), "0 账户异常");
  EXPECT_TRUE(market.seen({.call = "ZXG:UpSelfStock"}).empty());
}

TEST(Lineage, StaysShortAndSurvivesNoise) {
  // Each entry fails in its own way: a name that hasn't six letters, nothing, no number, a
  // negative one, one beyond 32 bits, and none after the colon.
  cloud::Lineage all("short:1,,aaaaaa:x,bbbbbb:-1,cccccc:99999999999,dddddd:");
  EXPECT_TRUE(all.isEmpty());
  // Nine names are joined, each new one in front. Eight are kept, so the oldest, aaaaaa, drops
  // out.
  for (char letter = 'a'; letter <= 'i'; ++letter) all = cloud::Lineage(std::string(6, letter) + ":7").joined(all);
  EXPECT_EQ(all.text(), "iiiiii:7,hhhhhh:7,gggggg:7,ffffff:7,eeeeee:7,dddddd:7,cccccc:7,bbbbbb:7");
  // A name with the same or a lower number is included: 7 covers 7 and 6. An 8 is newer than what
  // is known, and aaaaaa is no longer there.
  EXPECT_TRUE(all.includes(cloud::Lineage("bbbbbb:7,cccccc:6")));
  for (const char* other : {"aaaaaa:7", "cccccc:8"}) EXPECT_FALSE(all.includes(cloud::Lineage(other))) << other;
}

TEST(ChangeDocument, NamesWhatWasAddedAndRemovedOrElseTheOrder) {
  const std::string before = "1600000\r\n1600001\r\n";
  // Added and removed entries are named without a final line end. The order is sent only if the
  // entries are the same on both sides, and then as the whole list.
  const std::pair<std::string, std::string> cases[] = {
      {"1600009\r\n" + before + "0000001\r\n", R"({"sort":"","add":"1600009\r\n0000001","del":""})"},
      {"1600001\r\n", R"({"sort":"","add":"","del":"1600000"})"},
      {"1600001\r\n1600000\r\n", R"({"sort":"1600001\r\n1600000\r\n","add":"","del":""})"}};
  // The expected document is parsed and written again, so the spelling of the JSON can't cause a
  // difference.
  for (const auto& [now, document] : cases)
    EXPECT_EQ(cloud::changesOf(false, before, now).text, JsonObject::parse(document)->json());
  // True when the new entry stands before the old ones, and not when it follows them.
  EXPECT_TRUE(cloud::changesOf(false, before, "1600009\r\n" + before).growsInFront);
  EXPECT_FALSE(cloud::changesOf(false, before, before + "1600009\r\n").growsInFront);
}

// The other device would take whatever comes under that name for old.
TEST_F(TwoDevices, ADeviceWhoseNameSomebodyElseUsesGoesOnUnderAnother) {
  agree();
  // The lineage begins with the name that a uses for itself, six letters, followed by its count.
  const std::string lineage(a.core->GetDataCacheCfg()->GetString("PriChange/Status/YH_3", "Lineage").view());
  // Claims the highest 32-bit number under a's name. Anything that a sent under this name
  // afterwards would have a lower one and count as already included.
  const JsonObject content{
      {"Data", "1600000\r\n"}, {"FileName", "YH.blk"}, {"Lineage", lineage.substr(0, 6) + ":4294967295"}};
  b.call("SHARE:clouddata", {{"DataType", "3"}, {"Title", "YH"}, {"VYRID", b.user}, {"Content", content.json()}});
  letTimePass();
  // a's addition is overtaken again, so it reaches b only if b sees in a's lineage something that
  // its own doesn't include.
  uploadAtTheSameMomentAndLetALeave();
  a.logIn();
  letTimePass();
  EXPECT_THAT(b.codes("YH"), UnorderedElementsAre("600000", "600001", "600002"));
}

}  // namespace
}  // namespace vyr::test
