// The client of the quote and service servers: "CT_INET".
//
//   probe 9900                                   answer, at least 25 bytes
//    0  u16  entry point                          0  u8   not read
//    2  [16] local address                        1  u32  capacity
//   18  [6]  hardware address                     5  u32  load
//   24  u16  client type, u32 version             9  [16] not read
//
//   heartbeat 9905 and close 9906: one zero byte each
//
// A client of a channel connects by itself, and again when its connection was lost. One of a session waits for its
// jobs.
#pragma once

#include <mutex>

#include "access/calls/account_check.h"
#include "access/client/cluster_client.h"

class CTAClientMC : public CTAClient {
 public:
  explicit CTAClientMC(std::string_view className = "CTAClientMC");

  void setAccount(vyr::ulmex::AccountValues account);
  vyr::ulmex::AccountValues account() const;

  std::optional<Probe> ProbeRequestBuilder(const IPADDR& local, const HardwareAddress& hardware) const override;
  std::shared_ptr<SkepTransaction> LoaderRequestBuilderAS(CTAPeer& peer) override;
  std::optional<HostLoad> LoaderAnswerParser(std::string_view body) override;
  std::shared_ptr<SkepTransaction> HeartBeatRequestBuilder(CTAPeer& peer) override;
  std::shared_ptr<SkepTransaction> CloseRequestBuilder(CTAPeer& peer) override;
  bool OnCompletion(const std::shared_ptr<CTAOriginJob>& job) override;

  void Start() override;
  void Close() override;
  // False also starts a new attempt when there is none.
  bool IsReady() override;

 protected:
  virtual void open();  // starts the job that connects
  void stopConnecting();

 private:
  enum class Step { disconnected, opening, ready };

  mutable std::mutex stepLock_;  // guards what follows; nothing is called under it
  bool started_ = false;
  bool closing_ = true;
  Step step_ = Step::disconnected;
  vyr::ulmex::AccountValues account_;
};
