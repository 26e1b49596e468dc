// Trading centres without the access engine: a model with threads of its own, whose clients choose a server of their
// group, connect, keep the connection awake and, when it is wished, log in again after it broke. The program's sessions
// don't come this way: the engine connects for them (access/trading).
//
//   auto model = std::make_shared<CTcDirectModel>(machine, folder);
//   model->centre.SetServerGroup(0, group);
//   model->Startup();
//   auto login = std::make_shared<CTcDirectJob>(model->CreateClient(), CTcJob::Type::login);   // centre_connect.h
//   ... login->Run(); login->WaitForResult(-1); ...
//   model->Stop();
//
// Only logins are ever repeated. A call that finds no connection fails unsent, and at most starts a reconnect. A
// password that the broker has refused is never sent again: a few such logins would lock the account.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "net/skep/client.h"
#include "net/skep/client_model.h"
#include "net/skep/peer.h"
#include "tradecentre/client.h"

class CTcDirectJob;
class CTcDirectModel;

namespace tradecentre {
enum class ReconnectKind { afterLoss = 0, byTimer = 1, beforeCall = 2, byUser = 3, forOne = 4, forAll = 5 };
}

class CTcDirectClient final : public CSkepClient {
 public:
  using Time = std::chrono::steady_clock::time_point;
  CTcDirectClient(const std::shared_ptr<CTcDirectModel>& model, std::uint32_t number, std::uint32_t options);

  CTcDirectModel& model() const;
  CTcClient centre;  // its lock guards the rest of this client too
  tradecentre::ClientState state() const;

  // Whether a reconnect of this kind is due. The last two kinds use up the requests.
  bool CanReconnect(tradecentre::ReconnectKind kind, Time now);
  bool TryReconnect(tradecentre::ReconnectKind kind, Time now);
  void RequestReconnect() { ++requests_; }
  void StampReconnect(Time now);
  void CreateReloginJob(tradecentre::ReconnectKind kind);

  void OnHeartBeatTimer(Time now) override;
  void OnPeerEvent(CSkepPeer& peer, SkepReport& report);  // a push, or the end

  int failures = 0;  // reconnects that failed since the last login
  // How often reconnects may still send the password without getting in. At 0 only a new login helps.
  static constexpr int kPasswordTries = 3;
  int passwordTries = kPasswordTries;
  // Incremented when a job begins to connect and when the client disconnects, so that older jobs are ignored.
  std::uint32_t generation = 0;
  std::optional<std::size_t> lastServer;

 private:
  std::shared_ptr<CTcDirectClient> self() { return std::static_pointer_cast<CTcDirectClient>(shared_from_this()); }
  bool mayLogInAgain() const;

  Time lastReconnect_{}, lastReseed_ = std::chrono::steady_clock::now();
  std::atomic<std::uint32_t> requests_ = 0;
};

class CTcDirectModel final : public CSysRSManager, public CSkepCliModel {
 public:
  using Client = std::shared_ptr<CTcDirectClient>;
  CTcDirectModel(tradecentre::MachineFacts machine, const std::optional<std::string>& workFolder);
  ~CTcDirectModel() override { Cleanup(); }
  // Ends every connection and job, and releases the clients, which keep the model alive.
  void Stop();

  CTcCliModel centre;

  // These three are set before `Startup`.
  struct Rules {
    bool usesSiteFinder = true;  // a search; otherwise all servers are connected at once
    bool asksBranchLoad = false;
    // Of connections made at once: the first usable one wins, or the best of so many (0: of three, or half of many).
    bool firstWins = true;
    std::size_t answersWanted = 0;
    std::chrono::milliseconds choiceTime{8000};  // 0: no limit

    bool reconnects = false;  // at all
    bool afterLoss = false, byTimer = true, beforeCall = true;
    std::chrono::seconds interval{5};
    int mostFailures = 3;  // then the timer gives up; 0: never
    enum Next { same, fastest, random, inTurn } nextServer = random;
    bool asksOwner = false;  // due reconnects wait for the answers below
  } rules;
  struct Loss {
    Client client;
    tradecentre::ClientState before;
    bool byThisSide;
    SkepError reason;
  };
  // Asked on the timer's thread or on that of a call, one at a time. A missing one says no.
  struct Owner {
    std::function<bool(CTcDirectClient&)> mayReconnect, skips;
    std::function<bool(const Loss&)> stopsAt;
    std::function<void(std::vector<Client>&)> dropFromDue;
    std::function<bool(bool forOne)> started;  // true: `goOn` follows
    std::function<void(bool forOne)> goOn;
    std::function<void(CTcDirectJob&, bool failedBefore, bool isExhausted)> ended;
  } owner;
  // Asks "host,port" for this machine's internet address, and waits for it (access/clusters/redirect_query.h).
  std::function<std::optional<SkepInetAddr>(const std::string& server)> askAddress;

  Client CreateClient(std::uint32_t options = 0);
  void RemoveClient(const Client& client);
  std::shared_ptr<CSkepPeer> CreatePeer();
  // For a centre that can't see the address itself. Only the first call asks.
  void LookUpInternetAddress(CSkepPeer& peer, const std::string& server);

  void CheckReconnect(const Client& client, tradecentre::ReconnectKind kind, Time now);
  void OnPeerClosed(Loss loss);
  void OnReconnectEnded(std::shared_ptr<CTcDirectJob> job);
  bool isExhausted(int failures) const { return rules.mostFailures != 0 && failures >= rules.mostFailures; }
  void OnTimerTick(Time now) override;
  bool NeedsTicks() const override { return rules.reconnects && rules.asksOwner; }

 private:
  std::vector<Client> clients() const;
  void ProcessReconnects(const Client& one, Time now);
  void startDueReconnects(const Client& one, Time now);

  const std::string transportKey_;
  std::atomic<std::uint32_t> lastClientNumber_ = 0;
  std::atomic<bool> isProcessing_ = false;
  std::atomic<Time> nextCheck_{};
  std::once_flag addressAsked_;
  std::optional<SkepInetAddr> internetAddress_;

  mutable std::mutex clientsLock_;  // guards what follows; nothing is called under it
  std::vector<Client> clients_;
  std::vector<Loss> losses_;
  std::vector<std::shared_ptr<CTcDirectJob>> endedReconnects_;
};
