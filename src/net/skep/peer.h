// One packet connection: it connects, directly or through proxies, sends requests one after the other, cuts what
// arrives into packets, and gives every answer to whoever waits for it.
//
// The header of the packets belongs to a protocol, which derives from this class and fills in four hooks. Every
// request is reported to its caller, at the latest when the connection ends; then the peer may connect again.
//
//   auto peer = std::make_shared<ProtocolPeer>();
//   peer->BindCliModel(model);
//   peer->ConnectEx({.name = "...", .host = "...", .port = 443}, 0, job);  // job->OnTransaction: connected, or not
//   auto request = peer->AllocRequest(0);                                  // write request->request.packet
//   peer->SendTransaction(request, job);                                   // job->OnTransaction: the answer
//
// Any thread may call any operation. Reports come on the peer's thread, one at a time.
#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>

#include "foundation/address/hardware_address.h"
#include "foundation/address/ip_address.h"
#include "net/skep/body_codec.h"
#include "net/skep/peer_options.h"
#include "net/skep/transaction.h"

class CSkepClient;
class CSkepCliModel;
struct HostAddress;
struct SkepConnection;
struct SkepOperation;

enum class SkepState : uint32_t {
  unused = 0,
  connectFailed = 1,
  connected = 2,
  broken = 3,  // after it was connected
};

// An address under which others see this machine.
struct SkepInetAddr {
  IPADDR address;
  uint16_t port = 0;

  bool isSet() const { return address != IPADDR{}; }
  bool operator==(const SkepInetAddr&) const = default;
};

// Which request a packet answers.
struct SkepRoute {
  uint32_t serial = 0;  // 0: none
  uint16_t answerCode = 0;
  int32_t answerKind = 0;
  int32_t percent = 100;  // below 100: more packets of this answer follow
};

class CSkepPeer : public CSkepCaller, public net::BodyCodec {
 public:
  using Time = std::chrono::steady_clock::time_point;

  CSkepPeer();
  ~CSkepPeer() override;

  // --- before connecting ---
  // Takes over the model's options, too.
  void BindCliModel(std::shared_ptr<CSkepCliModel> model);
  std::shared_ptr<CSkepCliModel> GetCliModel() const;
  void SetPeerOptions(const SkepPeerOptions& options);
  SkepPeerOptions GetPeerOptions() const;
  void SetProxyInfo(const net::Proxy& proxy);  // the first of the chain
  void SetConnectTimeout(std::chrono::milliseconds timeout);
  // Chooses the thread. A client gives its own number to the peers that are attached to it.
  void SetPeerNumber(uint32_t number) { number_ = number; }
  uint32_t GetPeerNumber() const { return number_; }

  // --- connecting ---
  // The caller hears of a transaction of kind `connect` with this value.
  virtual void ConnectEx(const SkepTarget& target, uint32_t value, std::shared_ptr<CSkepCaller> caller);
  // Waits on a local port for one connection and takes it; kind `accept`.
  void AcceptOne(const std::string& localAddress, uint16_t port, uint32_t value, std::shared_ptr<CSkepCaller> caller);
  // Ends the connection or the attempt. Every request is reported with the error; with `suppressNotices` the attempt
  // and the end of the connection aren't.
  virtual void Abort(const SkepError& error, bool suppressNotices = false);

  // --- requests ---
  // A new request. It is sent once: whoever tries again makes another.
  virtual std::shared_ptr<SkepTransaction> AllocRequest(uint32_t value);
  // Encodes the request and sends it when its turn comes. False when it can't be encoded; the caller hears of that
  // like of every other end.
  virtual bool SendTransaction(std::shared_ptr<SkepTransaction> transaction, std::shared_ptr<CSkepCaller> caller);
  // The same for a packet that is complete as it is.
  void QueueTransaction(std::shared_ptr<SkepTransaction> transaction, std::shared_ptr<CSkepCaller> caller);
  // Reports a request as unsent.
  void FailTransaction(std::shared_ptr<SkepTransaction> transaction, const SkepError& error,
                       std::shared_ptr<CSkepCaller> caller);
  // False when no such request waits. A late answer is dropped.
  virtual bool CancelTransaction(uint32_t serial);
  // The request that waits for an answer with this serial; null when none does.
  virtual std::shared_ptr<const SkepTransaction> FindTransaction(uint32_t serial) const;
  // Requests that wait to be sent, and all that haven't ended.
  size_t GetQueuedCount() const;
  size_t GetOutstandingCount() const;

  // --- the connection ---
  SkepState GetState() const;
  virtual SkepTarget GetTarget() const;
  virtual uint32_t GetConnectionType() const { return GetTarget().connectionType; }
  virtual std::string GetEndpointText() const;  // "local address,port-remote address,port"
  virtual IPADDR GetLocalAddr() const;
  virtual HardwareAddress GetLocalHardwareAddr() const;
  Time GetLastSendTime() const;
  Time GetLastReceiveTime() const;

  // What a proxy, the server and a later look-up said about this machine's address.
  virtual void SetProxyInetAddr(const SkepInetAddr& address);
  virtual void SetInetAddr(const SkepInetAddr& address);
  virtual void SetInetAddr2(const SkepInetAddr& address);
  virtual SkepInetAddr GetProxyInetAddr() const;
  virtual SkepInetAddr GetInetAddr() const;
  virtual SkepInetAddr GetInetAddr2() const;
  // The first that is set: the proxy's, the looked-up one, the server's.
  virtual SkepInetAddr GetBestInetAddr() const;

  // --- for the owner ---
  std::shared_ptr<CSkepClient> GetClientRef() const;
  void SetUserValue(uint64_t value) { userValue_ = value; }
  uint64_t GetUserValue() const { return userValue_; }
  uint32_t GetStatusFlags() const { return statusFlags_; }
  uint32_t ModifyStatusFlags(uint32_t set, uint32_t clear);  // gives the new ones
  // What a secure channel would say; there is none.
  uint32_t ChannelControl() const { return 0; }

  // One heartbeat at a time: false while one is on its way. Whoever got true says when it ended, however it did.
  bool BeginHeartbeat(Time now);
  void EndHeartbeat() { heartbeatInFlight_ = false; }
  Time GetLastHeartbeat() const { return lastHeartbeat_; }  // at first the time when the peer was made

  static TClibStr GetStepText(uint32_t step);
  static TClibStr GetStateText(SkepState state);

  // --- the protocol's hooks: they only look at the bytes they are given. The first runs while a request is sent, the
  // last two while packets are cut, with the peer locked ---
  // Encodes the body of `transaction.request.packet` after its header and writes into the header how.
  virtual bool EncodeRequestPacket(SkepTransaction& transaction) = 0;
  // The reverse, for whoever takes up an answer. False for a damaged one.
  virtual bool DecodeAnswerPacket(SkepMsg& answer) = 0;
  // Length of the packet that begins here. While its header isn't complete: any number above what has arrived. 0 when
  // it is no packet.
  virtual size_t MeasurePacket(std::string_view received) const = 0;
  // Nothing for a packet that isn't understood.
  virtual std::optional<SkepRoute> RouteAnswerPacket(std::string_view packet) const = 0;

  // --- timer: called by the model ---
  virtual void OnHeartBeatTimer(Time now);  // to the client
  virtual void CheckTimeouts(Time now);

 private:
  friend class CSkepClient;
  friend class CSkepCliModel;
  class Locked;
  struct Pending {
    std::shared_ptr<SkepTransaction> transaction;
    std::shared_ptr<CSkepCaller> caller;  // null: the peer itself
    Time start = {};
    bool reported = false;  // at least once
    bool ended = false;     // while it was being sent: nobody waits any more
  };
  struct DueReport {
    std::shared_ptr<CSkepCaller> caller;
    SkepReport report;
  };
  using Step = void (CSkepPeer::*)();  // what follows a finished operation
  using LookedUp = void (CSkepPeer::*)(const std::optional<HostAddress>&);

  void JoinClient(const std::shared_ptr<CSkepClient>& client);
  void LeaveClient(const std::shared_ptr<CSkepClient>& client);
  void DeliverReports();                       // on the peer's thread
  void OnOperation(SkepOperation& operation);  // likewise

  // All of these run with the lock held.
  // peer_connect.cpp
  bool begin(SkepKind kind, uint32_t value, std::shared_ptr<CSkepCaller> caller);
  void lookUp(const std::string& host, LookedUp then);
  void dial(const std::optional<HostAddress>& address);
  bool openSocket(int family);
  bool setUpSocket(int socket);
  void onDialled();
  void onAccepted();
  void readAddresses();
  void startProxy();
  void askProxy(const std::optional<HostAddress>& target);
  void sendProxyRequest(net::ProxyStep step);
  void onProxySent();
  void onProxyReceived();
  void readProxyAnswer();
  void established();

  // peer_traffic.cpp
  SkepOperation& prepare(SkepOperation& operation, Step then);
  bool posted(SkepOperation& operation, uint32_t error);
  bool transferred(const SkepOperation& operation);
  void sendSome(std::string_view bytes, Step then);
  void receiveSome(Step then);
  void queue(std::shared_ptr<SkepTransaction> transaction, std::shared_ptr<CSkepCaller> caller);
  void sendNext();
  void onSent();
  void onReceived();
  bool cutPackets();
  bool route(std::string_view packet);
  bool answered(Pending& pending, SkepMsg message);
  void report(Pending& pending, SkepResult result, const SkepError& error = {}, std::optional<SkepMsg> answer = {});
  bool endEarly(uint32_t serial, SkepResult result, const SkepError& error);
  void CloseAndFailPending(const SkepError& error);

  std::atomic<uint32_t> number_ = 0;
  std::atomic<uint64_t> userValue_ = 0;
  std::atomic<uint32_t> statusFlags_ = 0;
  std::atomic<bool> heartbeatInFlight_ = false;
  std::atomic<Time> lastHeartbeat_;

  mutable std::recursive_mutex lock_;  // guards what follows; its place in the order stands in client_model.h
  int depth_ = 0;                      // how often this thread has taken it
  std::shared_ptr<CSkepCliModel> model_;
  std::weak_ptr<CSkepClient> client_;
  SkepPeerOptions options_;
  SkepState state_ = SkepState::unused;
  SkepTarget target_;
  std::shared_ptr<SkepConnection> connection_;  // while there is one, or an attempt
  std::optional<Pending> attempt_;
  Time lastSend_ = {}, lastReceive_ = {};
  std::string endpoint_;
  IPADDR localAddress_ = {};
  mutable HardwareAddress hardwareAddress_ = {};  // of `localAddress_`, looked for when first asked
  SkepInetAddr proxyInetAddr_, inetAddr_, inetAddr2_;

  std::deque<Pending> queue_;  // urgent ones first
  std::optional<Pending> sending_;
  std::map<uint32_t, Pending> waiting_;   // for their answers, by serial
  std::unordered_set<uint32_t> givenUp_;  // serials whose late answers are dropped

  std::deque<DueReport> due_;
  bool delivering_ = false;  // a thread is delivering reports, or is about to
};
