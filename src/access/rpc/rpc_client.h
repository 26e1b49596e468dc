// The client that calls on behalf of many users over one connection: "CT_RPC". It asks for loads, connects by itself
// and leaves as the internet client does, but has a handshake and a heartbeat (4560) of its own.
//
//   touch 4561         [16] device, [16] local address, [6] hardware address, [16] build name, u16 client type,
//                      u32 version, u8 0
//   session key 4562   [16] internet address, u8 0         the answers of both begin with [16] the client's address
//   login 4563         u32 server, [16] login, [16] password, u8 0
//
//   call 4565   option   section {text domain, text name, u8 zone, u16 entry point, u32 organisation}
//               body     section {the user, rpc_users.h}
//                        section {u8 from outside, text domain, text origin, u8 call type, u8 partition, u8 MSFlag,
//                                 text name, u32 code page, [8], text options as JSON}
//                        section {the caller's bytes}
//
// A section is a u16 length and as many bytes. The origin is server and user as 4 and 8 hexadecimal digits; pushes name
// their user in the same way.
#pragma once

#include "access/calls/named_call.h"
#include "access/client/internet_client.h"
#include "access/connect/open_job.h"
#include "access/push/push_parser.h"
#include "access/rpc/rpc_users.h"

class CTAClientRPC final : public CTAClientMC {
 public:
  CTAClientRPC() : CTAClientMC("CTAClientRPC") {}

  // Set: "ServerID", "Domain", "FromExtern", "Partition", "MSFlag". Get: "ServerID".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

  struct Server {
    std::uint32_t id = 0;
    std::string domain = "Intranet";
    std::uint8_t fromExtern = 1, partition = 0, msFlag = 0;
  };
  Server server() const;

  // It keeps its cluster, which needn't be one of the server list.
  void SetCluster(std::shared_ptr<const CTACluster> cluster) override;
  std::shared_ptr<const CTACluster> GetCluster() const override;
  std::shared_ptr<SkepTransaction> HeartBeatRequestBuilder(CTAPeer& peer) override;
  void Close() override { stopConnecting(); }
  std::int32_t GetLoad() const override { return callsInFlight; }

  // Changes the user whom a push means, and tells the relation module. Gives the number of one whose record came.
  std::uint32_t RoutePush(const vyr::ulmex::Push& push);

  std::atomic<std::int32_t> callsInFlight = 0;

 private:
  void open() override;

  mutable std::mutex serverLock_;  // guards what follows; nothing is called under it
  Server server_;
  std::shared_ptr<const CTACluster> cluster_;
};

// One step of the handshake: "CTAJob_RPCTouch", "CTAJob_RPCSessionKey" or "CTAJob_RPCLogin".
class CTAJob_RPCStep final : public CTABinaryJob {
 public:
  using CTABinaryJob::CTABinaryJob;

 private:
  void BuildRequest() override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;
};

// Connects and takes all three steps; only then the connection is the client's.
class CTAJob_OpenRPCEx final : public CTAJob_Open {
 public:
  CTAJob_OpenRPCEx() : CTAJob_Open(vyr::ulmex::JobKind::openRpcEx) {}

 private:
  void OnChosen() override { ask(vyr::ulmex::JobKind::rpcTouch); }
  void OnChosenAnswer(SkepReport& report) override;
  void ask(vyr::ulmex::JobKind step);

  vyr::ulmex::JobKind step_ = vyr::ulmex::JobKind::rpcTouch;
};

// A named call for one user; the parts of its answer are joined.
class CTAJob_RPCInvoke final : public CTAJob_InetTQL {
 public:
  CTAJob_RPCInvoke() : CTAJob_InetTQL(vyr::ulmex::JobKind::rpcInvoke) {}

  // Set: "Body" user, call type, name, bytes; or "VUserID", "CallType", "InvokeName" and "JNIBody" one by one;
  //   "OptionRIJS". Call types: "CT_TQL", "CT_TJS", "CT_IX".
  // Get: "VUserID", "Name", "OptionRIJS".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

 private:
  void BuildRequest() override;
  void OnEnd() override;
  std::string MakeRPCInvokeSequence(const CTAClientRPC::Server& server, const CTARpcUserInfo& user) const;

  std::uint32_t user_ = 0;
  std::uint8_t callType_ = 0;
  std::uint32_t serial_ = 0;  // while the call is under way
};
