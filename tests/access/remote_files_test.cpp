// Transfers to and from the file store of the market on loopback.
#include <filesystem>

#include "access/client/cluster_client.h"
#include "access/engine_fixture.h"
#include "access/files/resume_record.h"
#include "access/job_progress.h"

namespace {

using namespace std::chrono_literals;
using namespace vyr::ulmex;
using market::Fault;
using vyr::numberAt;

// Bytes that don't shrink on the wire.
std::string noise(std::size_t size, std::uint32_t seed = 1) {
  std::string bytes(size, '\0');
  for (char& byte : bytes) byte = char((seed = seed * 1664525 + 1013904223) >> 24);
  return bytes;
}

class RemoteFiles : public testing::Test, public EngineFixture {
 protected:
  RemoteFiles() { EXPECT_FALSE(open().failed()); }

  std::shared_ptr<IJob> transfer(std::string_view className, const std::string& path,
                                 const std::string& remote = "a/b") {
    const auto made = job(className);
    made->Set("TFSParam", {remote, std::string(clibUtf8ToMultiByte(path).view()), 1});
    return made;
  }
  std::string failure(const std::shared_ptr<IJob>& job) { return run(job)->error().info; }
  void offer(const std::string& content) {
    ASSERT_EQ(market.run("file a|b " + folders.write("offered", content)), "ok");
  }
  // A download that loses its connection in the sixth block.
  void interruptDownload() {
    market.fault({.call = "VYRDFS.DownLoadEX", .times = 1}, {Fault::cut, 5 * 4118 + 1000});
    transfer("CTAJob_TFSDownLoadEx", target)->Execute();
    for (int ended = 0; ended < 2; ++ended) ASSERT_TRUE(finished->next());  // the job and the connection
    ASSERT_FALSE(open().failed());
  }

  const std::string target = folders.root() + "/下载.dat";
};

TEST_F(RemoteFiles, ComeBackAsTheyWereSent) {
  for (const std::string form : {"", "Ex"})
    for (const std::size_t size : {1, 2046, 32768, 32769, 500'000}) {
      const std::string content = noise(size);
      const auto upload = transfer("CTAJob_TFSUpLoad" + form, folders.write("source", content));
      std::int64_t sent = 0;
      dynamic_cast<IJobProgress&>(*upload).SetJobNotify([&](const IJob& job) {
        EXPECT_LE(sent, numberAt(job.Get("TFSCurrSize"), 0));
        sent = numberAt(job.Get("TFSCurrSize"), 0);
      });
      ASSERT_EQ(failure(upload), "") << form << size;
      EXPECT_EQ(sent, std::int64_t(size));
      ASSERT_EQ(failure(transfer("CTAJob_TFSDownLoad" + form, target)), "") << form << size;
      EXPECT_TRUE(TestFolders::read(target) == content) << form << size;
    }
}

TEST_F(RemoteFiles, AnEmptyFileIsAHeadAndAnEnd) {
  const std::string remote = "x/y\\\xD5\x5C";  // the second byte of a character looks like a backslash
  ASSERT_EQ(failure(transfer("CTAJob_TFSUpLoadEx", folders.write("source", ""), remote)), "");
  const auto seen = market.seen({.command = 9803});
  ASSERT_EQ(seen.size(), 2u);
  const std::string path = "x|y|\xD5\x5C";
  EXPECT_EQ(seen[0].body, "\xAF\x0D\x01" + path + std::string(256 - path.size(), '\0') +
                              "D41D8CD98F00B204E9800998ECF8427E" + std::string(8 + 4 + 2 + 32, '\0'));
  EXPECT_EQ(seen[1].option, std::string("VYRDFS.UpLoadOver\0", 18));
}

TEST_F(RemoteFiles, AMissingFileLeavesTheLocalOneAlone) {
  offer("content");
  const auto removal = job("CTAJob_TFSDelete");
  removal->Set("TFSParam", {"a/b", 0});
  ASSERT_EQ(failure(removal), "");
  folders.write("下载.dat", "old");
  EXPECT_EQ(failure(transfer("CTAJob_TFSDownLoad", target)), "DownLoad File Failed, Result");
  EXPECT_EQ(failure(transfer("CTAJob_TFSDownLoadEx", target)), "DownLoad File Failed, 1");
  EXPECT_EQ(TestFolders::read(target), "old");
  EXPECT_EQ(failure(transfer("CTAJob_TFSDownLoadEx", "/no/such/folder")), "DownLoad Failed. OpenFile /no/such/folder");
  EXPECT_EQ(failure(transfer("CTAJob_TFSUpLoadEx", folders.root())), "Can Not Open File");
}

TEST_F(RemoteFiles, ADownloadGoesOnWhereItStopped) {
  const std::string content = noise(40'000);
  offer(content);
  interruptDownload();
  EXPECT_EQ(std::filesystem::file_size(target + ".cfg"), 72u);
  EXPECT_EQ(readResumeRecord(target).received, 5u * 4096);

  ASSERT_EQ(failure(transfer("CTAJob_TFSDownLoadEx", target)), "");
  const std::string request = market.seen({.call = "VYRDFS.DownLoadEX"}).back().body;
  EXPECT_EQ(request.substr(290), std::string("\5\0\0\0\x0A\0\0\0", 8));
  EXPECT_TRUE(TestFolders::read(target) == content);
  EXPECT_FALSE(std::filesystem::exists(target + ".cfg"));
}

TEST_F(RemoteFiles, ADownloadBeginsAgainWhenEitherFileChanged) {
  offer(noise(40'000));
  interruptDownload();
  offer(noise(30'000, 2));
  ASSERT_EQ(failure(transfer("CTAJob_TFSDownLoadEx", target)), "");
  EXPECT_TRUE(TestFolders::read(target) == noise(30'000, 2));

  interruptDownload();
  folders.write("下载.dat", "too short");
  ASSERT_EQ(failure(transfer("CTAJob_TFSDownLoadEx", target)), "");
  EXPECT_TRUE(TestFolders::read(target) == noise(30'000, 2));

  interruptDownload();
  folders.write("下载.dat", noise(5 * 4096, 3));
  EXPECT_EQ(failure(transfer("CTAJob_TFSDownLoadEx", target)), "DownLoad File Failed, 213");
  EXPECT_FALSE(std::filesystem::exists(target) || std::filesystem::exists(target + ".cfg"));
}

TEST_F(RemoteFiles, RefusalsAreTriedAgainAndNeverPassForSuccess) {
  const std::string source = folders.write("source", noise(100'000));
  market.run("refuse-blocks 2");
  EXPECT_EQ(failure(transfer("CTAJob_TFSUpLoadEx", source)), "");
  market.run("refuse-blocks 3");
  EXPECT_EQ(failure(transfer("CTAJob_TFSUpLoadEx", source)), "UpLoad File Failed! 1, retry count=3");

  // The file changes under the upload: the server finds the sum wrong at the end.
  const auto upload = transfer("CTAJob_TFSUpLoad", source);
  dynamic_cast<IJobProgress&>(*upload).SetJobNotify([&](const IJob&) { folders.write("source", noise(100'000, 2)); });
  EXPECT_EQ(failure(upload), "UpLoad File Failed! 1");
}

TEST_F(RemoteFiles, TheTimeOutCountsFromTheLastAnswer) {
  market.fault({.call = "VYRDFS.UpLoadBody", .from = 2}, {Fault::silence});
  const auto upload = transfer("CTAJob_TFSUpLoadEx", folders.write("source", noise(200'000)));
  upload->Set("JobTimeOut", {5000});
  std::atomic<int> answers = 0;
  std::chrono::steady_clock::time_point headAnswered;
  dynamic_cast<IJobProgress&>(*upload).SetJobNotify([&](const IJob&) {
    if (answers == 0) headAnswered = std::chrono::steady_clock::now();
    ++answers;
  });
  upload->Execute();
  ASSERT_TRUE(eventually([&] { return answers == 2; }));
  core().CheckJobTimeouts(headAnswered + 5s);
  EXPECT_EQ(run(job("CTAJob_Version"))->kind(), JobKind::version);
  core().CheckJobTimeouts(std::chrono::steady_clock::now() + 6s);
  EXPECT_EQ(finished->next()->error().code, kTimedOut);
  EXPECT_EQ(std::static_pointer_cast<CTAClient>(client)->GetPeerRef()->GetOutstandingCount(), 0u);
}

TEST_F(RemoteFiles, EachBlockOfADownloadRenewsItsTime) {
  offer(noise(40'000));
  const auto download = transfer("CTAJob_TFSDownLoadEx", target);
  download->Set("JobTimeOut", {5000});
  market.fault({.call = "VYRDFS.DownLoadEX"}, {Fault::fragments, 1000});
  // At each packet it is as if the whole time had passed since the one before.
  auto before = std::chrono::steady_clock::now();
  dynamic_cast<IJobProgress&>(*download).SetJobNotify([&](const IJob&) {
    core().CheckTimeouts(before + 14s);
    core().CheckJobTimeouts(std::exchange(before, std::chrono::steady_clock::now()) + 5s);
  });
  EXPECT_EQ(failure(download), "");
}

TEST_F(RemoteFiles, TheEngineEndsWithADownloadInFlight) {
  offer(noise(400'000));
  market.fault({.call = "VYRDFS.DownLoadEX"}, {Fault::fragments, 16});
  const auto download = transfer("CTAJob_TFSDownLoadEx", target);
  std::atomic<bool> hasBegun = false;
  dynamic_cast<IJobProgress&>(*download).SetJobNotify(
      [&](const IJob& job) { hasBegun = numberAt(job.Get("TFSCurrSize"), 0) > 0; });
  download->Execute();
  ASSERT_TRUE(eventually([&] { return hasBegun.load(); }));
  engine->ShutDown(5s);
  engine->ClearupEx();
  EXPECT_TRUE(download->error().failed());
  EXPECT_GT(readResumeRecord(target).nextBlock, 0u);
  EXPECT_EQ(readResumeRecord(target).received, std::filesystem::file_size(target));
}

}  // namespace
