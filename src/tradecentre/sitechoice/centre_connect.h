// A `CTcJob` on a connection of the client's own (direct_model.h). Connect, login and reconnect jobs make it first:
//
//   one server, the one that a site finder found, or all at once
//   -> each is asked for its load (load_probe.h) -> the best becomes the client's -> the login begins
//
// Everything but `Run` happens on the client's thread, which a site finder holds up until it has found.
#pragma once

#include "tradecentre/job.h"
#include "tradecentre/sitechoice/direct_model.h"
#include "tradecentre/sitechoice/load_probe.h"

class CTcDirectJob final : public CSkepJob {
 public:
  CTcDirectJob(const std::shared_ptr<CTcDirectClient>& client, CTcJob::Type type);

  // Filled before `Run`, and read when `WaitForResult` has returned.
  CTcJob work;
  bool mayReconnect = true;     // a call that finds the connection broken starts a reconnect
  std::uint16_t sendFlags = 0;  // skep_flag, for every request

  // Starts it; later, it goes on after the model's callback has held it.
  void Run();

  // Error numbers don't tell: those of the connection and those of the centre overlap.
  enum class Outcome { notSent, unknown, answered };
  Outcome outcome() const { return outcome_; }
  std::int32_t chosenSite() const { return chosenSite_; }
  int failures() const { return failures_; }  // of its client's reconnects, when it ended

  void OnCommand(std::int32_t command, bool shuttingDown) override;
  void OnTransaction(CSkepPeer& peer, SkepReport& report) override;
  void DeliverResult() override;

 private:
  using Time = std::chrono::steady_clock::time_point;
  struct Connection {
    tradecentre::ServerRecord server;
    std::shared_ptr<CSkepPeer> peer;
    Time start;
    std::optional<std::uint32_t> took{};            // milliseconds until it answered or failed
    std::optional<tradecentre::CentreLoad> load{};  // when it may be chosen
    tradecentre::Result result{};
    std::uint32_t score = 0;
  };

  void goOn();
  void takeAnswer(const tradecentre::Packet& answer);
  bool isOvertaken() const { return generation_ && *generation_ != client_.generation; }
  void countReconnect(bool hasFailed);
  void ConnectPeers();
  void logOptions(const tradecentre::ServerGroup& group) const;
  std::vector<tradecentre::ServerRecord> serversToTry(const tradecentre::ServerGroup& group);
  std::size_t nextPosition(const tradecentre::ServerGroup& group);
  std::optional<std::uint16_t> branchToAsk() const;
  void askLoad(Connection& connection);
  void takeLoad(Connection& connection, SkepReport& report);
  void SelectConnection();
  bool isTimeToSelect() const;
  void logSelection(const Connection* best) const;
  void bind(Connection& best);
  void closeConnections();

  CTcDirectClient& client_;  // kept by the base
  std::shared_ptr<CTcPeer> line_;
  std::vector<Connection> connections_;
  bool isAttached_ = false;
  std::optional<std::uint32_t> generation_;  // the client's, when this job began to connect it
  bool hasSentPassword_ = false, isPasswordRefused_ = false;
  Outcome outcome_ = Outcome::notSent;
  std::int32_t chosenSite_ = tradecentre::ServerGroup::kNoSite;
  int failures_ = 0;
};
