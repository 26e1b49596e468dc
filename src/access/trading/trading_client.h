// The client of the trading centres: "CT_5X". The engine chooses the host, connects and keeps the connection awake;
// what is said on it is the business of a `CTcClient` (tradecentre/), which this client owns.
//
//   load query 3000, or 3010 by entry point      answer, at least 12 bytes
//    0  u16  entry point; 0 in 3000               0  u32  load
//    2  [38]                                      4  u32  capacity
//   40  u32  connection type                      8  u32  3000: bit 0 refused, bit 1 extended protocol
//   44  [4]                                               3010: extra delay; -1 refused
//                                                89  u8   3010, in 93 bytes or more: bit 0 extended protocol
//
// Nothing is said before a connection is closed.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>

#include "access/client/cluster_client.h"
#include "access/trade_job.h"

class CTcClient;

class CTAClient5X final : public CTAClient, public vyr::ulmex::ITradeClient {
 public:
  CTAClient5X();
  void BindEngine(const std::shared_ptr<CTAEngine>& engine, std::uint32_t number) override;

  // Beside the keys of every client, unless the engine has PELNO switched off:
  // Set: "BranchID" or "EntryPointID", "QSID" number and text, "PID", "IDGRP", "InitQueryOn", "ClientType" number and
  //   version text, "ClientLong" slot and text, "CliType", "FuncID_KHJY" the login's function, "MachineInfoItem",
  //   "MobileMachineInfo" a form to fill in, "Options", "TradeVer".
  // Get: "ClientType", "ClientVer", "ProtocolFlags", "SessionID", "TradeVer", "MobileMachineInfoFmt",
  //   "MobileMachineInfo".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;
  void SetAfterUpdateServerInfo(ServerInfoCallback callback) override;

  // Null when the engine has PELNO switched off.
  CTcClient* GetTcClient() const { return centre_.get(); }

  void AttachPeer(std::shared_ptr<CSkepPeer> peer) override;
  void ForgetConnection() override;
  bool OnCompletion(const std::shared_ptr<CTAOriginJob>& job) override;
  std::optional<Probe> ProbeRequestBuilder(const IPADDR&, const HardwareAddress&) const override;
  std::shared_ptr<SkepTransaction> LoaderRequestBuilderAS(CTAPeer& peer) override;
  std::optional<HostLoad> LoaderAnswerParser(std::string_view body) override;
  std::shared_ptr<SkepTransaction> HeartBeatRequestBuilder(CTAPeer& peer) override;
  std::shared_ptr<SkepTransaction> CloseRequestBuilder(CTAPeer&) override { return nullptr; }

 private:
  class CTcPeerEx;
  bool setCentreValue(std::string_view key, const vyr::Values& arguments);
  void copyToCentre(std::string_view key);

  std::shared_ptr<CTcClient> centre_;  // set once, before the client is used
  std::atomic<bool> isExtendedProtocol_ = false;
  std::atomic<std::int64_t> tradeVersion_ = 0;
  ServerInfoCallback afterServerInfo_;  // under the lock of `centre_`
};
