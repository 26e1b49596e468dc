#include "net/skep/client_model.h"

#include <gtest/gtest.h>

#include "foundation/language/message_texts.h"
#include "tests/net/skep/echo_protocol.h"

using namespace std::chrono_literals;

namespace {

// Sends its number and completes with the answer.
class EchoJob : public CSkepJob {
 public:
  using CSkepJob::CSkepJob;
  enum Command { start = 1000, nothing = 1001 };

  void OnCommand(int32_t command, bool shuttingDown) override {
    if (command != start || shuttingDown) return;
    const auto peer = std::static_pointer_cast<EchoPeer>(GetPeer());
    peer->SendTransaction(peer->request(std::to_string(GetJobData())), shared_from_this());
  }
  void OnTransaction(CSkepPeer&, SkepReport& report) override {
    if (report.failed())
      FailWithError(report.error.code, "lost");
    else
      CompleteOK(TClibStr(bodyOf(report)));
  }
};

struct ClientModel : testing::Test, SkepSurroundings {
  ClientModel() { model->SetJobSink(queue); }
  std::shared_ptr<EchoJob> job(uint64_t value = 0, uint32_t flags = 0) {
    return std::make_shared<EchoJob>(model, 0, flags, value);
  }
  const std::shared_ptr<CSkepJobQueue> queue = std::make_shared<CSkepJobQueue>();
};

}  // namespace

TEST_F(ClientModel, JobsOfOneConnectionFinishInTheOrderOfTheirAnswers) {
  LoopbackServer server(echoAll);
  const auto peer = connected(server.port());
  const auto client = std::make_shared<CSkepClient>(model, 3);
  client->AttachPeer(peer);
  for (uint64_t i = 0; i < 500; ++i) {
    const auto job = this->job(i);
    job->AttachCallers(client, peer);
    job->PostTrackedCommand(EchoJob::start);
  }
  for (int i = 0; i < 500; ++i) {
    const auto done = queue->Wait(10'000);
    ASSERT_TRUE(done);
    EXPECT_EQ(done->GetResult().message, TClibStr(std::to_string(i)));
  }
}

TEST_F(ClientModel, AJobCompletesOnce) {
  const auto job = this->job();
  EXPECT_TRUE(job->FailWithError(5, TClibStr(std::string(1022, 'x') + "\xCB\xCE")));
  EXPECT_FALSE(job->CompleteOK("late"));
  job->SetResult(0, 0, "later");
  EXPECT_TRUE(job->WaitForResult(10'000));
  EXPECT_EQ(job->GetResult(), (SkepJobResult{skep_job::failure, 5, TClibStr('x', 1022)})) << "no half character";
  EXPECT_EQ(queue->Wait(10'000), job);

  const auto waitable = this->job(0, skep_job::owned | skep_job::waitable);
  EXPECT_EQ(waitable->GetJobOpt(), skep_job::waitable);
  waitable->ModifyJobOpt(skep_job::waitable, 8);
  EXPECT_EQ(waitable->GetJobOpt(), skep_job::waitable | 8);
}

TEST_F(ClientModel, AForgottenJobTimesOut) {
  const auto job = this->job();
  job->PostTrackedCommand(EchoJob::nothing);
  model->CheckJobTimeouts(std::chrono::steady_clock::now() + 14s);
  EXPECT_FALSE(job->IsCompleted());
  model->CheckJobTimeouts(std::chrono::steady_clock::now() + 16s);
  EXPECT_EQ(queue->Wait(10'000), job);
  EXPECT_EQ(job->GetResult().code, skep_error::timedOut);
}

TEST_F(ClientModel, EverythingEndsWithTheModel) {
  LoopbackServer server([](Visitor& visitor) { visitor.read(SIZE_MAX); });
  const auto peer = connected(server.port()), connecting = this->peer();
  const auto sent = job(), idle = job();
  for (const auto& each : {sent, idle}) each->AttachCallers(nullptr, peer);
  sent->PostTrackedCommand(EchoJob::start);
  idle->PostTrackedCommand(EchoJob::nothing);
  connecting->SetProxyInfo({.type = net::ProxyType::http, .host = "127.0.0.1", .port = server.port()});
  connecting->ConnectEx(target(server.port()), 0, connecting->events);
  model->SetJobSink(nullptr);
  model->Cleanup();

  for (const auto& each : {sent, idle}) {
    EXPECT_EQ(each->GetResult().kind, skep_job::failure);
    EXPECT_EQ(each->GetResult().code, skep_error::stopped);
  }
  EXPECT_EQ(connecting->events->next().error.code, skep_error::stopped);

  // A stopped model answers at once, and may start again.
  const auto late = job();
  late->PostCommand(EchoJob::start);
  EXPECT_TRUE(late->IsCompleted());
  EXPECT_EQ(connect(peer, server.port()).error, skepError(skep_error::stopped));
  ASSERT_TRUE(model->Startup());
  EXPECT_FALSE(connect(peer, server.port()).failed());
}

TEST_F(ClientModel, HeartbeatsReachTheClientsOfConnectedPeers) {
  struct Client : CSkepClient {
    using CSkepClient::CSkepClient;
    void OnHeartBeatTimer(std::chrono::steady_clock::time_point) override { ++beats; }
    std::atomic<int> beats = 0;
  };
  LoopbackServer server(echoAll);
  const auto client = std::make_shared<Client>(model), unconnected = std::make_shared<Client>(model);
  const auto peer = connected(server.port()), unused = this->peer();
  client->AttachPeer(peer);
  unconnected->AttachPeer(unused);
  const int before = client->beats;
  model->OnHeartBeatTimer(std::chrono::steady_clock::now());
  EXPECT_GT(client->beats, before);
  EXPECT_EQ(unconnected->beats, 0);
}

TEST(JobQueue, GivesJobsUntilItIsClosed) {
  CSkepJobQueue queue;
  uint32_t error = 0;
  EXPECT_FALSE(queue.Wait(0, &error));
  EXPECT_EQ(error, CSkepJobQueue::kTimedOut);
  const auto job = std::make_shared<CSkepJob>();
  queue.PostQueuedCompletionJob(job);
  EXPECT_EQ(queue.Wait(-1, &error), job);
  queue.PostQueuedCompletionJob(job);
  queue.Close();
  EXPECT_FALSE(queue.Wait(-1, &error));
  EXPECT_EQ(error, CSkepJobQueue::kClosed);
}

TEST(SkepErrors, HaveTheirTexts) {
  const TestFolders folders;
  CSysRSManager manager;
  const auto model = std::make_shared<CSkepCliModel>(manager);
  EXPECT_EQ(model->FormatErrorText(skepError(12, "x")), "x(2,12)");
  EXPECT_EQ(model->FormatErrorText(systemError(17009)), "<SYS:17009>");
  EXPECT_EQ(model->FormatErrorText(skepError(1500)), "SSLError=500");
  EXPECT_EQ(model->FormatErrorText(skepError(2100)), "ssl not support");
  model->RegisterErrorRange(1000, 2000, {});
  EXPECT_EQ(model->FormatErrorText(skepError(1500)), CMLangMngr::LoadString(20291));
  const std::pair<uint32_t, int> numbers[] = {{0, 20261},  {22, 20283}, {23, 20285}, {24, 20284}, {25, 20286},
                                              {26, 20287}, {27, 20289}, {28, 20290}, {29, 20291}, {500, 20291}};
  for (const auto& [code, number] : numbers)
    EXPECT_EQ(CSkepCliModel::SkepErrorText(code), CMLangMngr::LoadString(number)) << code;
  EXPECT_EQ(CSkepPeer::GetStateText(SkepState::connected), CMLangMngr::LoadString(20257));
  EXPECT_FALSE(CSkepPeer::GetStepText(skep_step::connecting).IsEmpty());

  std::string text;
  EXPECT_EQ(model->GetSSLProviderAPI().GetErrorInfo(text), ISSLProviderAPI::kNotSupported);
  EXPECT_EQ(text, "ssl not support");
}
