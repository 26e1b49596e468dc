// The runtime of packet connections: the threads on which they are served, the timer, and what they share.
//
//   auto model = std::make_shared<CSkepCliModel>(resourceManager);
//   model->Startup();
//   ... peers, clients and jobs ...
//   model->Cleanup();   // by whoever started it, before the resource manager goes
//
// A client has a number, and everything that belongs to one number (its connection's packets, its jobs' commands and
// results) is served by one thread, in order. Derived classes override the hooks; they call `Cleanup` in their own
// destructor at the latest.
//
// Locks are taken in this order, and none is held while a hook, a job or a caller is called:
//   a client of the classes above -> peer -> model -> sockets
// The locks of a job, of a peer's keys and of a client's pointer to its peer are leaves: nothing is taken under them.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "foundation/threads/thread_register.h"
#include "net/skep/job.h"
#include "net/skep/key_cache.h"
#include "net/skep/peer_options.h"
#include "net/skep/root_certificates.h"
#include "net/skep/ssl_provider.h"
#include "net/skep/transaction.h"

class CIocpInst;
struct SkepOperation;

class CSkepCliModel : public std::enable_shared_from_this<CSkepCliModel>,
                      public net::KeyCache,
                      public net::RootCertificates {
 public:
  using Time = std::chrono::steady_clock::time_point;

  // The manager outlives the model's `Cleanup`.
  explicit CSkepCliModel(CSysRSManager& manager, uint32_t ioThreads = 2);
  virtual ~CSkepCliModel();
  CSkepCliModel(const CSkepCliModel&) = delete;
  CSkepCliModel& operator=(const CSkepCliModel&) = delete;

  // Set before `Startup`.
  struct Settings {
    std::chrono::milliseconds jobTimeout{15'000};
    std::chrono::seconds heartbeatSpan{10};
    // Off: requests wait as long as their connection lasts, and jobs keep their own time-outs.
    bool requestTimeouts = true;
    int32_t maxQueueDepth = -1;  // requests that one connection may have unanswered; 0 or less: any number
  };
  Settings settings;

  // What new peers start with.
  SkepPeerOptions GetPeerOptions() const;
  void SetPeerOptions(SkepPeerOptions options);
  // Where finished jobs go; null: nowhere.
  void SetJobSink(std::shared_ptr<CSkepJobQueue> sink);

  // False, with the reason, when the system has no threads or descriptors left.
  bool Startup(TClibStr* reason = nullptr);
  // Lets the threads finish what they do and joins them. False when that took longer than `seconds` (0: whatever it
  // takes is fine). Never on one of them.
  bool StopIoThreads(unsigned seconds = 0);
  // Closes every connection and ends every job; their callers hear of it on this thread. Afterwards the model may
  // start again; until then, whatever is asked of it fails at once, on the thread that asks.
  void Cleanup();

  uint64_t GetBytesSent() const { return bytesSent_; }
  uint64_t GetBytesReceived() const { return bytesReceived_; }

  // --- texts of errors ---
  // The text of `code - from`, or nothing to leave it to the next one.
  using ErrorFormatter = std::function<std::optional<TClibStr>(uint32_t)>;
  // Texts for codes of class `skep` from `from` up to, not including, `to`. An empty formatter takes them back.
  void RegisterErrorRange(uint32_t from, uint32_t to, ErrorFormatter formatter);
  TClibStr FormatErrorText(const SkepError& error) const;
  static TClibStr SkepErrorText(uint32_t code);

  // --- secure channels ---
  const ISSLProviderAPI& GetSSLProviderAPI() const { return sslProvider_; }
  // Why a connection of type 3 fails.
  virtual SkepError RefuseSSLChannel(const SkepTarget& target) const;

  // --- hooks ---
  virtual void OnJobDone(const std::shared_ptr<CSkepJob>& job);  // on the job's thread: into the sink
  virtual void OnOwnedJobDone(const std::shared_ptr<CSkepJob>& /*job*/) {}
  virtual void OnStopOverdue() {}  // `StopIoThreads` waits longer than it was given
  // On the timer's thread, which passes the present time and sleeps until something is due: every `heartbeatSpan`, at
  // once at first; every second.
  virtual void OnHeartBeatTimer(Time now);  // to every connected peer
  virtual void CheckTimeouts(Time now);     // of connection attempts and requests
  virtual void CheckJobTimeouts(Time now);
  // Ten times a second for as long as `NeedsTicks`. Whoever comes to need them calls `WakeTimer`.
  virtual void OnTimerTick(Time /*now*/) {}
  virtual bool NeedsTicks() const { return false; }
  void WakeTimer() { timerWake_->SetEvent(0); }

  // --- for peers and jobs ---
  uint32_t NextConnectionSerial() { return next(connectionCounter_); }
  uint32_t NextTransactionSerial() { return next(transactionCounter_); }
  // An open connection is known here, and kept. False while the model isn't running.
  bool AddPeer(const std::shared_ptr<CSkepPeer>& peer);
  void RemovePeer(const std::shared_ptr<CSkepPeer>& peer);
  std::vector<std::shared_ptr<CSkepPeer>> CollectPeers(bool connectedOnly) const;
  uint32_t BindSocket(int socket, uint32_t number);
  void OperationPosted() { ++inFlight_; }
  void OperationReturned() { --inFlight_; }
  void AddTraffic(uint64_t sent, uint64_t received) { bytesSent_ += sent, bytesReceived_ += received; }

  void PostPeerEvent(const std::shared_ptr<CSkepPeer>& peer, uint32_t number);
  void PostJobCommand(const std::shared_ptr<CSkepJob>& job, int32_t command);
  bool TrackJob(const std::shared_ptr<CSkepJob>& job);  // false when it is tracked already
  void RenewJob(const std::shared_ptr<CSkepJob>& job);  // the time of a tracked job begins again
  void PostJobDone(const std::shared_ptr<CSkepJob>& job);

 private:
  // Something to do on a certain thread: a peer's reports, a job's command or its result.
  struct Work {
    std::shared_ptr<CSkepPeer> peer;
    std::shared_ptr<CSkepJob> job;
    std::optional<int32_t> command;
  };
  // A thread with its sockets and its work; the thread's engine gets one packet for each piece of work.
  struct Lane {
    std::unique_ptr<CIocpInst> engine;
    std::deque<Work> work;
    std::shared_ptr<THDINFO> thread;
  };

  static uint32_t next(std::atomic<uint32_t>& counter);
  bool startThread(size_t lane);
  void IoThreadProc(CThdCtx& thread, size_t lane, CIocpInst& engine);
  void TimerThreadProc(CThdCtx& thread);
  void finish(SkepOperation& operation);
  void post(uint32_t number, Work work);
  static void run(const Work& work, bool shuttingDown);

  CSysRSManager& manager_;
  const uint32_t ioThreads_;
  const CSSLProviderAPI sslProvider_;
  const std::shared_ptr<CMultiEvent> timerWake_ = std::make_shared<CMultiEvent>(1);
  CLiteThread timer_;

  std::atomic<uint32_t> connectionCounter_ = 0, transactionCounter_ = 0;
  std::atomic<uint64_t> bytesSent_ = 0, bytesReceived_ = 0;
  std::atomic<int64_t> inFlight_ = 0;  // posted socket operations that haven't come back

  struct ErrorRange {
    uint32_t from, to;
    ErrorFormatter formatter;
  };

  mutable std::mutex lock_;  // guards what follows
  bool running_ = false;
  std::vector<Lane> lanes_;
  std::unordered_set<std::shared_ptr<CSkepPeer>> peers_;
  std::unordered_map<std::shared_ptr<CSkepJob>, Time> tracked_;  // with the start of their time
  SkepPeerOptions peerOptions_;
  std::shared_ptr<CSkepJobQueue> jobSink_;
  std::vector<ErrorRange> errorRanges_;
};
