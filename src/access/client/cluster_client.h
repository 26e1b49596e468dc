// What all kinds of clients have in common: who the client is, which cluster it uses, and its one connection.
//
//   idle -> connecting -> connected -> idle
//
// A kind derives from `CTAClient` and says in six operations how its servers are asked for their load, kept awake and
// left. Any thread may call; the engine's jobs run on the client's own thread.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "access/client.h"
#include "access/client/identity.h"
#include "access/client/job_filter.h"
#include "access/client/packet_headers.h"
#include "access/client/route_information.h"
#include "access/clusters/cluster.h"
#include "crypto/secret_text.h"
#include "foundation/address/hardware_address.h"
#include "net/skep/client.h"

class CTAEngine;
class CTAOriginJob;
class CTAPeer;
struct SiteResult;

// What a server says about itself.
struct HostLoad {
  std::uint32_t load = 0;
  std::uint32_t capacity = 100;
  std::uint32_t extra = 100;  // milliseconds that are added to its delay; -1: not to be chosen
  bool excluded = false;
  std::uint32_t baseDelay = 0;                       // takes the place of `extra` in a search among many hosts
  std::optional<vyr::ulmex::JobError> refusal = {};  // why it is excluded, for the user
};

class CTAClient : public CSkepClient, public vyr::ulmex::IClient, public vyr::ulmex::JobFilter {
 public:
  CTAClient(std::string_view className, CTAFamily family) : className_(className), family_(family) {}
  // Closes the connection, which nobody else would use or close any more.
  ~CTAClient() override;

  // Once, before the client is used.
  virtual void BindEngine(const std::shared_ptr<CTAEngine>& engine, std::uint32_t number);

  // --- IClient. Texts are GBK ---
  // Set: "IdentityInfo" device, build name, client type, version text, entry point, persistent flag, encryption level,
  //   weak algorithm, wished key type, OEM name, login, password; and each of them by its own name.
  //   "ClusterID", "JobTimeOut" in milliseconds, "UID", "InputUID", "InputUIDType", "QSID" number and text,
  //   "MachineInfo", "MachineInfoItem" (JSON), "InternetIp" "address,port", "VyrPName", "VyrUName", "VyrUToken",
  //   "HaveBalance", "VerifySignOfServ", "ClientData"; "JobFilter" adds a class of jobs to the filter, or removes it.
  // Get: the same names, and of the connection "CurrentConnectInfo" address, port; "CurrentConnectInfoEx" address,
  //   port, host, host's name; "EthernetIp", "InternetIp", "MAC", "NetworkSecurity" five numbers, "ServDesc".
  //   "MachineInfo" is the text that logins carry.
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;
  vyr::ulmex::ConnectionState connectionState() const override;
  std::int32_t clusterId() const override;
  std::int32_t hostId() const override;

  // --- for jobs ---
  std::shared_ptr<CTAEngine> engine() const;
  std::shared_ptr<CTAPeer> peer() const;  // the present connection, whatever its state
  const CTAFamily& family() const { return family_; }
  std::string_view className() const { return className_; }
  std::shared_ptr<const CTAIdentity> identity() const;
  crypto::WipedText password() const;
  std::uint32_t jobTimeout() const;
  std::string GetMachineInfo() const;
  // Whether servers are asked for their load before one is chosen, and whether their keys have to be signed.
  bool HaveBalance() const;
  bool VerifySignOfServ() const;

  void setIdentity(CTAIdentity identity);
  void setPassword(std::string_view password);

  virtual void SetCluster(std::shared_ptr<const CTACluster> cluster);
  virtual std::shared_ptr<const CTACluster> GetCluster() const;  // as the present server list has it; may be null

  // Only one job at a time may make a connection, and only that job reports the result.
  bool BeginConnecting();
  void ConnectingFailed();
  void Connected(const std::shared_ptr<CTAPeer>& peer, const CTAHost& host);
  // The connection has ended. False when the client has a new one, or none: nothing happens then.
  bool OnDisconnected(const CTAPeer& peer);

  // While a session is open, a server is told before the connection ends.
  void SetSessionOpen(bool open);
  bool IsSessionOpen() const;
  // Set once keys have been exchanged on the connection; from then on it refuses another touch.
  void SetBlocked(bool blocked);
  bool IsBlocked() const;

  void ApplyRouteInfo(std::string_view call, const JsonHandle& document);
  void SaveRouteInfo(std::string_view call, std::string_view option);

  // --- given by each kind ---
  virtual bool IsConnectionless() const { return false; }  // its jobs need no connection
  // What a host finder sends to compare hosts; nothing for a kind that has no finder. `LoaderAnswerParser` reads the
  // answer.
  struct Probe {
    std::uint16_t command;
    std::string body;
  };
  virtual std::optional<Probe> ProbeRequestBuilder(const IPADDR& /*local*/, const HardwareAddress&) const { return {}; }
  bool ProbeAnswerParser(std::string_view body, SiteResult& site);
  // Requests on a connection that may not be the client's yet; null when it can't carry one.
  virtual std::shared_ptr<SkepTransaction> LoaderRequestBuilderAS(CTAPeer& peer) = 0;
  virtual std::optional<HostLoad> LoaderAnswerParser(std::string_view body) = 0;  // nothing for a damaged answer
  virtual std::shared_ptr<SkepTransaction> HeartBeatRequestBuilder(CTAPeer& peer) = 0;
  virtual void HeartBeatAnswerParser(std::string_view /*body*/) {}
  virtual std::shared_ptr<SkepTransaction> CloseRequestBuilder(CTAPeer& peer) = 0;
  virtual void CloseAnswerParser(std::string_view /*body*/) {}
  // Sees every finished job first. Returning true consumes the job.
  virtual bool OnCompletion(const std::shared_ptr<CTAOriginJob>& /*job*/) { return false; }
  // The state that belonged to a connection, which has just ended.
  virtual void ForgetConnection() {}

  // --- clients of a channel connect by themselves ---
  virtual void Start() {}
  virtual void Close() {}
  virtual bool IsReady() { return false; }
  virtual std::int32_t GetLoad() const { return INT32_MAX; }

 private:
  std::optional<vyr::Values> connectionValue(std::string_view key) const;
  bool setIdentityValue(std::string_view key, const vyr::Values& arguments);

  const std::string className_;
  const CTAFamily family_;
  vyr::ulmex::RouteInformation routes_;

  mutable std::mutex lock_;  // guards what follows; nothing is called under it
  vyr::ulmex::ConnectionState state_ = vyr::ulmex::ConnectionState::idle;
  std::shared_ptr<const CTAIdentity> identity_ = std::make_shared<const CTAIdentity>();
  crypto::SecretText password_;
  std::int32_t clusterId_ = 0, hostId_ = 0;
  std::uint32_t jobTimeout_ = 10'000;
  bool sessionOpen_ = false, blocked_ = false;
  bool haveBalance_ = true, verifySignature_ = true;
  // What callers keep here for themselves and for the kinds.
  std::int64_t clientData_ = 0, brokerId_ = 0, inputUserIdType_ = 0;
  std::string userId_, broker_, machineInfo_, machineInfoItems_;
  std::string partnerName_, partnerUser_, partnerToken_;
};
