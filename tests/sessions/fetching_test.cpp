// The services that fetch packages and files, and the push channel: over the real engine against the market.
#include <gmock/gmock.h>

#include <condition_variable>
#include <future>
#include <random>

#include "crypto/cipher/blowfish.h"
#include "foundation/archive/zip_writer.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/config/keys.h"
#include "market/market.h"
#include "net/loopback_server.h"
#include "sessions/messages/calls.h"
#include "sessions/messages/json_object.h"
#include "sessions/packages/http_download.h"
#include "sessions/packages/package_store.h"
#include "sessions/packages/protected_files.h"
#include "sessions/push/push_channel.h"
#include "sessions/service_jobs.h"
#include "support/core_fixture.h"

namespace vyr::test {
namespace {

using namespace std::chrono_literals;
using mobile::MessageKind;
using testing::ElementsAre;
using testing::HasSubstr;

struct Fetching : testing::Test, CoreFixture {
  // Wakes the waiting test when a session has a message.
  struct Bell : mobile::IMsgNotify {
    void Notify() override { rung.notify_all(); }
    std::condition_variable_any rung;
  };

  void start(const std::string& settings = R"({"Public":{"DeviceName":"Linux"}})") {
    folders.write("data/updates/syscfg.json", settings);
    appInfo.serverList = market.serverList();
    // Renames the entry 501 to 10000 in place; 8 is the length of ID="501". If the market's list
    // had no such entry, replace would throw.
    appInfo.serverList.replace(appInfo.serverList.find("ID=\"501\""), 8, "ID=\"10000\"");
    ASSERT_EQ(core.Init(appInfo), 0);
    client = core.CreateClient(0, "HQSession");
    client->SetUserInfo("guest", "guest", "1", 999);
    session = client->GetSession();
    session->Set("PushQueueTag", {1});
    session->Open(bell, 16, "100");
    session->Connect();
    // The login is reported only after the connection stands, as an application would do it.
    next(*session, MessageKind::connected);
    session->OnLoginOK();
  }
  template <class Condition>
  bool waitUntil(Condition holds) {
    // This mutex guards no data. The condition variable just needs something to release while it
    // waits.
    std::mutex lock;
    std::unique_lock held(lock);
    for (const auto end = std::chrono::steady_clock::now() + 20s; std::chrono::steady_clock::now() < end;) {
      if (holds()) return true;
      // Notify takes no lock, so a ring between the check and the wait can be missed. The short
      // time limit makes that cost a millisecond at most.
      bell->rung.wait_for(held, 1ms);
    }
    return false;
  }
  mobile::JobPtr next(mobile::ISession& of, MessageKind kind = MessageKind::answer) {
    std::optional<mobile::SessionMessage> message;
    // Messages of other kinds that come before the wanted one are popped and lost, so a test has
    // to ask in the order in which things happen. After 20 seconds without a match this throws.
    if (!waitUntil([&] { return (message = of.PopMessage()) && message->kind == kind; }))
      throw std::runtime_error("nothing came");
    return message->job;
  }

  // JSON without blanks and escapes.
  static std::string bare(std::string json) {
    // Blanks and backslashes go everywhere, inside strings too, so that neither the layout nor an
    // escaped slash matters in a comparison.
    std::erase_if(json, [](char byte) { return byte == ' ' || byte == '\\'; });
    return json;
  }
  // The size is also the seed, so two calls with the same size give the same bytes, and a test can
  // compare without keeping them. Such bytes hardly compress, so an archive of them stays large
  // enough to need several parts.
  static std::string noise(std::size_t size) {
    std::string bytes(size, '\0');
    std::ranges::generate(bytes, [dice = std::minstd_rand(unsigned(size))]() mutable { return char(dice() >> 8); });
    return bytes;
  }
  std::string archive(const std::string& path, const std::map<std::string, std::string>& entries) {
    const std::string file = folders.write(path, "");
    foundation::ZipWriter writer(file);
    for (const auto& [name, content] : entries) writer.add(name, content);
    // The archive is complete only after finish, so it must come before the file is read back.
    EXPECT_TRUE(writer.finish());
    return TestFolders::read(file);
  }
  void store(const std::string& name, const std::string& content) {
    // The market is given the path of a file on disk, not the content itself.
    ASSERT_EQ(market.run("file " + name + ' ' + folders.write("stored", content)), "ok");
  }
  std::string web() const { return "http://127.0.0.1:" + std::to_string(market.ports().web) + '/'; }
  std::string installed(const std::string& path) const {
    return TestFolders::read(folders.root() + "/data/updates/" + path);
  }

  // The contents of a run's notices without its progress, or their errors, up to the one that holds `last`.
  std::vector<std::string> upgrade(std::string_view last, const Values& named = {0}, const Values& wishes = {1, 0}) {
    const auto service = client->GetService("UpgradeService");
    service->Set("Param", named);
    service->Set("ExpandParam", wishes);
    EXPECT_EQ(service->Execute(7, "", 0), 0);
    std::vector<std::string> notices;
    // Stops at the first notice that contains `last`. Later notices of the same run stay in the
    // queue, where the next call to this would find them.
    while (notices.empty() || notices.back().find(last) == std::string::npos) {
      const auto job = next(*session);
      // The 7 passed to Execute comes back as the job's data, which ties each notice to this run.
      EXPECT_EQ(job->jobData(), 7u);
      if (job->name() == "Local:UPDS_progress") continue;
      notices.push_back(job->error().failed() ? clibMultiByteToUtf8(job->error().info)
                                              : bare(messages::Table(*job).value(0, "Content")));
    }
    return notices;
  }
  std::vector<std::uint32_t> chunkOffsets() const {
    std::vector<std::uint32_t> offsets;
    for (const auto& request : market.seen({.command = 9911}))
      offsets.push_back(foundation::ByteReader(std::string_view(request.body).substr(48)).u32());
    return offsets;
  }

  market::Market market;
  const std::shared_ptr<Bell> bell = std::make_shared<Bell>();
  // Session and client are released before the market, and the core, being in a base class, goes
  // after all of them.
  std::shared_ptr<mobile::IMBClient> client;
  std::shared_ptr<mobile::ISession> session;
};

TEST_F(Fetching, PackagesAreInstalledInTwoPartsAndOnlyOnce) {
  start();
  const std::string page = noise(100'000), skin = archive("skin.zip", {{"a", noise(70'000)}});
  store("web.zip", archive("web.zip", {{"js/a.js", page}}));
  store("skin_2.zip", skin);
  market.run("package web web.zip UnZipPath=web/");
  market.run("package skin " + web() + "skin_2.zip UnZipPath=pkg/skin UNZip=2 UpType=2");
  const std::string list = R"({"PkgList":"web.zip,)" + web() + "skin_2.zip,\",";
  EXPECT_THAT(upgrade("AllDone"), ElementsAre(R"({"UpdateState":0})", list + R"("UpdateState":0})",
                                              list + R"("UpdateState":1,"AllDone":1})"));
  // The first package was unpacked into its folder. The second, with UNZip=2, stays a whole
  // archive, and loadsetting.json beside it names the one in use.
  EXPECT_TRUE(installed("web/js/a.js") == page && installed("pkg/skin/skin_2.zip") == skin);
  EXPECT_EQ(bare(installed("pkg/skin/loadsetting.json")), R"({"CurUseName":"skin_2.zip"})");
  const auto ranges = market.seen({.call = "GET"});
  // A part has 61440 bytes, so the second runs from 61440 to 2 * 61440 - 1 = 122879. Both parts
  // came over one connection.
  EXPECT_THAT(ranges.at(1).body, HasSubstr("Range: bytes=61440-122879\r\n"));
  EXPECT_EQ(ranges[0].connection, ranges[1].connection);

  // A second run finds nothing due and says so with an empty list, without an AllDone.
  EXPECT_THAT(upgrade("PkgList"), ElementsAre(R"({"PkgList":"","UpdateState":0})"));
}

TEST_F(Fetching, ADownloadGoesOnWhereItStoppedUnlessTheFileChanged) {
  start();
  const Values named = {1, "app.zip", "1.00"};
  store("app.zip", noise(150'000));
  // The third request for a part is the one at 122880, so the first run ends with two whole parts
  // on disk.
  market.fault({.command = 9911, .from = 3, .times = 1}, {market::Fault::code, -1, "busy"});
  upgrade("busy", named);
  upgrade("PkgList", named);
  // The second run asks for the start of the file once more and then goes straight on at 122880;
  // the part at 61440 isn't fetched again.
  EXPECT_THAT(chunkOffsets(), ElementsAre(0, 61440, 122880, 0, 122880));
  EXPECT_TRUE(TestFolders::read(appInfo.GetDownloadPath() + "app.zip") == noise(150'000));

  // Other content under the same name: nothing of the earlier, longer download may be left in the
  // file.
  store("app.zip", noise(70'000));
  upgrade("PkgList", named);
  EXPECT_TRUE(TestFolders::read(appInfo.GetDownloadPath() + "app.zip") == noise(70'000));
}

TEST_F(Fetching, AServerThatIgnoresRangesGivesThePackageAtOnce) {
  start();
  const std::string whole = noise(100'000);
  const LoopbackServer server([&](Visitor& visitor) {
    visitor.readUntil("\r\n\r\n");
    // The request is for a part, but the answer is a plain 200 with all 100000 bytes, which has to
    // be taken as the complete file.
    visitor.write("HTTP/1.1 200 OK\r\nContent-Length: 100000\r\n\r\n" + whole);
  });
  store("a.bin", whole);
  market.run("package whole http://127.0.0.1:" + std::to_string(server.port()) + "/a.bin UnZipPath=pkg UNZip=2");
  upgrade("AllDone");
  EXPECT_TRUE(installed("pkg/a.bin") == whole);
}

TEST(Downloader, SaysWhatWasWrongWithAnAnswer) {
  const std::string ok = "HTTP/1.1 200 OK\r\n";
  // In the last case the header is the status line with 17 bytes and the length line with its
  // blank line, 21 more, which makes 38. Three bytes of content bring the received total to 41,
  // while 9 were promised.
  const std::tuple<std::string, int, const char*> cases[] = {
      {"", -1, "接受失败!!!"},
      {ok, -2, "数据包过大!!!"},
      {ok + std::string(70'000, 'x'), -2, "接受缓冲区溢出!!!"},
      {ok + "\r\nabc", -2, "数据包格式错误!!!(包内没有Content-Length字段)"},
      {ok + "Content-Length: 9\r\n\r\nabc", -1, "接受失败(HeaderSize=38,DataLength=9,ReceiveBufLen=41)"}};
  for (const auto& [bytes, status, text] : cases) {
    const LoopbackServer server([&](Visitor& visitor) {
      visitor.readUntil("\r\n\r\n");
      visitor.write(bytes);
    });
    // The result arrives through a callback, and the future makes the test wait for it. The
    // promise is declared before the downloader and therefore outlives it.
    std::promise<CHttpDownFile::Result> heard;
    CHttpDownFile downloader([&](const CHttpDownFile::Result& result) { heard.set_value(result); }, 0);
    downloader.Download("127.0.0.1:" + std::to_string(server.port()), "/a", 0, 100);
    const CHttpDownFile::Result result = heard.get_future().get();
    EXPECT_EQ(std::pair(result.status, clibMultiByteToUtf8(result.body)),
              std::pair(status, "通信失败-->" + std::string(text)));
  }
}

TEST_F(Fetching, WhatCantBeTrustedIsNotInstalled) {
  start();
  store("a.zip", archive("a.zip", {{"a", "text"}}));
  // The three packages differ in what is wrong: a target above the update folder, an empty
  // checksum, and one that doesn't fit the archive.
  market.run("package outside a.zip UnZipPath=../outside");
  market.run("package unsigned " + web() + "a.zip PKGMD5=");
  market.run("package forged " + web() + "a.zip PKGMD5=" + std::string(32, '0'));
  for (int run = 0; run < 2; ++run) upgrade("文件下载失败");
  // Two runs over two packages on the web make two requests together, not four.
  EXPECT_EQ(market.seen({.call = "GET"}).size(), 2u);
  EXPECT_EQ(installed("a") + installed("../outside/a"), "");
  EXPECT_FALSE(std::filesystem::exists(appInfo.GetDownloadPath() + "a.zip"));
}

TEST_F(Fetching, NoPackageReplacesTheKeys) {
  start();
  // The key is looked up before the package arrives, so that the later lookup has something to be
  // compared with.
  const auto key = foundation::Keys().find("TransportKey");
  ASSERT_TRUE(key);
  store("keys.zip", archive("keys.zip", {{"keys.ini", "[Keys]\nTransportKey=a stranger's"}}));
  market.run("package keys keys.zip UnZipPath=syscfg");
  upgrade("AllDone");
  // The file does land in the folder, so the check after it shows that the lookup takes no notice
  // of it.
  EXPECT_THAT(installed("syscfg/keys.ini"), HasSubstr("stranger"));
  EXPECT_EQ(foundation::Keys().find("TransportKey"), key);
}

TEST_F(Fetching, NewPagesLieAmongTheShippedOnes) {
  start();
  store("pages.zip", archive("pages.zip", {{"market/index.html", "new"}}));
  market.run("package pages pages.zip UnZipPath=webApp/app");
  upgrade("AllDone");
  EXPECT_EQ(installed("webApp/app/market/index.html"), "new");
  // This page isn't in the package. It has to be in the update folder all the same, next to the
  // new one.
  EXPECT_THAT(installed("webApp/webs/js/page.js"), HasSubstr("stylesheet"));
}

TEST_F(Fetching, ANewServerListKeepsTheUsersProxy) {
  start();
  const std::pair<const char*, const char*> proxy[] = {{"Type", "1"}, {"Server", "gate"}, {"Password", "secret"}};
  // The proxy is set only in the running configuration. The new list has no proxy section, so the
  // values must be carried over when it is loaded.
  for (const auto& [key, value] : proxy) core.GetUlmexCfg()->SetString("TAEngine/Proxy", key, value);
  store("list.zip",
        archive("list.zip", {{"ulmex.xml", R"(<Optional><TAEngine><HeartBeat TimeSpan="7"/></TAEngine></Optional>)"}}));
  market.run("package NewUlmex list.zip UnZipPath=syscfg");
  upgrade("AllDone");
  EXPECT_EQ(core.GetUlmexCfg()->GetInt("TAEngine/HeartBeat", "TimeSpan"), 7);
  for (const auto& [key, value] : proxy) EXPECT_EQ(core.GetUlmexCfg()->GetString("TAEngine/Proxy", key).view(), value);
  // The password stays in use but must not appear as plain text in the installed file.
  EXPECT_THAT(installed("syscfg/ulmex.xml"), testing::Not(HasSubstr("secret")));
}

TEST_F(Fetching, NewSessionsGoToTheServersOfANewList) {
  start();
  appInfo.serverList.clear();  // the application's own would outrank the file
  market::Market other;
  store("list.zip", archive("list.zip", {{"ulmex.xml", other.serverList()}}));
  market.run("package NewUlmex list.zip UnZipPath=syscfg");
  upgrade("AllDone");
  // A session opened after the installation is needed here, since the fixture's own is already
  // connected to the first market.
  const auto later = core.CreateClient(0, "LaterSession")->GetSession();
  later->Set("PushQueueTag", {1});
  later->Open(bell, 16, "100");
  later->Connect();
  next(*later, MessageKind::connected);
  EXPECT_FALSE(other.seen({}).empty());
  // `other` is a local and ends with the test, while the core lives on in the fixture, so the
  // session is closed before its server goes.
  later->Close(true);
}

TEST_F(Fetching, TheProgramsOwnPackageIsFetchedAloneAndNotInstalled) {
  start();
  store("a.zip", archive("a.zip", {{"a", "text"}}));
  store("program.zip", archive("program.zip", {{"b", "text"}}));
  market.run("package module a.zip");
  market.run("package Linux program.zip PKGType=0 VersionST=2");
  // The second wish is what narrows the run to the package named like the DeviceName in start().
  // The module's package is due too, but isn't listed.
  EXPECT_THAT(upgrade("PkgList", {0}, {1, 1}), ElementsAre(R"({"PkgList":"program.zip,","UpdateState":0})"));
  EXPECT_TRUE(std::filesystem::exists(appInfo.GetDownloadPath() + "program.zip"));
  EXPECT_EQ(installed("a") + installed("b"), "");
}

TEST_F(Fetching, TheDownloadedListNamesWhatIsDueTheMandatoryFirst) {
  start();
  store("upgrade.json", R"({"Linux":{"SubMM":{"late":{"MD5":"1","UPType":2},"held":{"MD5":"AB","UPType":1},
                                              "first":{"FName":"f.zip","UPType":1}}}})");
  upgrade("AllDone", {0}, {0, 0});
  // Equal to the listed "AB" but for the case of the letters, so this module counts as up to date
  // and drops out.
  core.GetDataCacheCfg()->SetString("Upgrade/held", "CurMD5", "ab");
  const auto due = packages::PackageStore(core).dueOfList().value();
  ASSERT_EQ(due.size(), 2u);
  // The entry with UPType 1 comes before the one with UPType 2, although the list names it last.
  EXPECT_TRUE(due[0].path == "f.zip" && due[1].module == "late");
}

TEST_F(Fetching, OnlyTheLatestModulesAreRemembered) {
  start();
  // The number is also the time of completion, so m31 is the latest and m1 the oldest. Thirty are
  // reported, from m31 down to m2, and m1 falls out.
  for (int i = 1; i <= 31; ++i) core.GetDataCacheCfg()->SetInt("Upgrade/m" + std::to_string(i), "DownCPLTime", i);
  upgrade("PkgList");
  EXPECT_THAT(market.seen({.call = "VersionAdm2:QueryUpgradeInfo"}).at(0).body,
              testing::AllOf(HasSubstr("|m31,;m30,;"), HasSubstr(";m2,;|")));
}

TEST_F(Fetching, ProtectedFilesComeInClearFromFoldersAndPackages) {
  start(R"({"Public":{"FileSecurityList":"safe/","ZipPackageList":"pkg/"}})");
  // Eight bytes are exactly one Blowfish block. The five added after the encryption stay in clear,
  // so a reader must decrypt whole blocks and pass the rest on unchanged.
  std::string sealed = "thirteen";
  ASSERT_TRUE(CBlowfish(foundation::Keys().find("ResourceFileKey").value()).Encrypt(sealed));
  sealed += " long";
  // The rule is relative to the folder that holds the manifest. It covers js/a.JS, since case
  // doesn't count, but not css/a.js.
  folders.write("data/updates/safe/manifest.json", R"({"Public":{"DecryptRule":"js/*.js, x*"}})");
  for (const std::string name : {"safe/js/a.JS", "safe/css/a.js", "other/a.js"})
    folders.write("data/updates/" + name, sealed);
  archive("data/updates/pkg/app/app_2.zip", {{"manifest.json", R"({"Public":{"DecryptRule":"*"}})"}, {"in/a", sealed}});
  folders.write("data/updates/pkg/app/loadsetting.json", R"({"CurUseName":"app_2.zip"})");
  // Without a manifest no rule applies, so the entry comes out as it was stored.
  archive("data/updates/pkg/plain/plain.zip", {{"a", sealed}});
  // The setting points to an archive in a neighbouring folder, and a file asked for through it is
  // not found.
  folders.write("data/updates/pkg/sly/loadsetting.json", R"({"CurUseName":"../plain/plain.zip"})");

  // The "-" means that no text came back. A fragment after # is cut off, and backslashes, double
  // slashes and dots are resolved before the folder is matched; the last path therefore ends up in
  // other/, which is on neither list.
  const std::pair<std::string, std::string> cases[] = {{"safe/js/a.JS#top", "thirteen long"},
                                                       {"../safe\\css/../js//a.JS", "thirteen long"},
                                                       {"safe/css/a.js", sealed},
                                                       {"pkg/app/in/a", "thirteen long"},
                                                       {"pkg/plain/a", sealed},
                                                       {"pkg/app/none", "-"},
                                                       {"pkg/sly/a", "-"},
                                                       {"safe/../other/a.js", "-"}};
  const auto files = core.GetService(nullptr, "FileSecurityMagSvc");
  for (const auto& [path, content] : cases)
    EXPECT_EQ(textAt(files->Get("GetFile", {core.GetHomePath() + path}), 0, "-"), content) << path;
  // A path below the data folder works as well as one below the home path, but a relative one gets
  // no answer.
  EXPECT_EQ(textAt(files->Get("GetFile", {folders.root() + "/data/updates/safe/js/a.JS"}), 0), "thirteen long");
  EXPECT_TRUE(files->Get("GetFile", {"safe/js/a.JS"}).empty());
}

TEST_F(Fetching, AQuoteFileIsFetchedInPartsAndThenKnown) {
  start();
  const auto fetch = [&](const std::string& name) {
    const auto service = client->GetService("HQFileSvc");
    service->Set("DownFile", {name, 0, 5});
    EXPECT_EQ(service->Execute(5, "", 0), 0);
    const auto job = next(*session);
    EXPECT_TRUE(job->name() == "Local:HQFileSvc" && job->jobData() == 5);
    return job->error().failed() ? clibMultiByteToUtf8(job->error().info) : std::string(job->body());
  };
  store("a/b.zip", noise(60'000));
  for (int time = 0; time < 2; ++time) EXPECT_TRUE(fetch("a/b.zip") == noise(60'000));
  // Three requests serve both fetches, so the second didn't load all the parts again.
  EXPECT_EQ(market.seen({.function = 4631}).size(), 3u);
  // The damaged copy has the right size, so only a check of its content can tell that it must be
  // fetched again.
  folders.write("cache/HQFileCache/a/b.zip", std::string(60'000, 'x'));
  EXPECT_TRUE(fetch("a/b.zip") == noise(60'000));

  // The market really has a file under this name, yet the answer is the same as for one that
  // doesn't exist.
  store("../b", "outside");
  for (const char* name : {"none", "../b"}) EXPECT_EQ(fetch(name), "文件不存在");
}

TEST_F(Fetching, QuotesAreAskedAndAnsweredInJson) {
  start();
  const auto ask = [&](const std::string& json) {
    // The 9 is handed back as the job's data. A request number that the service doesn't answer is
    // refused at once with -1, as 4650 is below.
    EXPECT_EQ(core.RouteCfgData(client, "HQDataService", json, {0, 0, 9}), 0);
    const auto job = next(*session);
    EXPECT_TRUE(job->name() == "Local:HQDataService" && job->jobData() == 9);
    return messages::JsonObject::parse(job->body()).value();
  };
  const auto sections = ask(R"({"req":4611,"setcode":1,"code":"600000"})");
  ASSERT_GT(sections.number("titlenum"), 1);
  EXPECT_EQ(clibJsonGetString(clibJsonGetChild(clibJsonGetItem(sections.get("list"), 1), "sFilePath")).view(),
            "600000.txt");
  const auto text = ask(R"({"req":4612,"setcode":1,"code":"600000","nLength":400})");
  // The number reported is the size of the text actually returned, which may be less than the 400
  // asked for.
  EXPECT_TRUE(text.text("code") == "600000" && text.number("num") > 0 &&
              int(text.text("buf").size()) == text.number("num"));
  const auto notices = ask(R"({"req":4630,"setcode":1,"code":"600000","wantnum":5})");
  EXPECT_EQ(clibJsonGetCount(clibJsonGetItem(notices.get("list"), 1)), 11);
  EXPECT_EQ(core.RouteCfgData(client, "HQDataService", R"({"req":4650})", {}), -1);
  // Ten per cent above 5.55 is 6.105 and ten per cent below is 4.995. Both are rounded half up to
  // two decimals, which gives 6.11 and 5.00.
  EXPECT_EQ(client->GetService("HQDataService")->Get("CalcDZT", {"600000", "A", "5.55", 1, 2}),
            (Values{"6.11", "5.00"}));
}

TEST_F(Fetching, ThePushChannelRegistersTheDeviceAndPassesPushesOn) {
  start();
  // This is 2^64 - 2, too large for a signed number. The device record carries the same 64 bits,
  // which read as signed give the -2 checked below.
  core.GetDataCacheCfg()->SetString("TPM", "DeviceToken", "18446744073709551614");
  const auto channel = std::dynamic_pointer_cast<CTPMSvc>(core.GetService(nullptr, "TPMSvc"));
  channel->Set("RunParam", {R"({"Token":"mine","OID":"4","ClustreID":"200"})"});
  // Without anyone to notify the channel refuses to start and has no push session.
  EXPECT_EQ(channel->Start(nullptr), 1);
  EXPECT_FALSE(channel->GetPushSession());
  ASSERT_EQ(channel->Start(bell), 0);

  const std::string report = market.waitFor({.call = "PUL:update_device_info"}).body;
  const std::string device = market.seen({.command = 10200}).at(0).body;
  ASSERT_EQ(device.size(), 114u);
  EXPECT_EQ(foundation::ByteReader(std::string_view(device).substr(41)).i64(), -2);
  // Read only after the report has come, so that it is the token held by then. The report must
  // carry this one and not the "mine" from RunParam.
  const std::string token(core.GetDataCacheCfg()->GetString("TPM", "DeviceToken").view());
  EXPECT_THAT(bare(report), HasSubstr(R"([{"VYRID":"1000001","OID":"4","PTYPE":2,"PTOKEN":")" + token + "\"}]"));

  // The push goes out only once the channel's own link is logged in; before that there would be no
  // session to receive it.
  ASSERT_TRUE(waitUntil([&] { return core.FindClientBySessionName("TPMLink")->GetSession()->IsLoggedIn(); }));
  market.run("push 103 news");
  EXPECT_EQ(numberAt(next(*channel->GetPushSession(), MessageKind::push)->Get("PushType"), 0), 103);
}

}  // namespace
}  // namespace vyr::test
