// The market behind its ports: takes requests apart, finds who answers them, and pushes what clients subscribed.
// Everything but `loop().post` and the constructor belongs to the loop's thread.
#pragma once

#include <deque>
#include <fstream>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "market/broker/centre.h"
#include "market/broker/http_trading.h"
#include "market/market_clock.h"
#include "market/options.h"
#include "market/services/cloud_store.h"
#include "market/services/file_store.h"
#include "market/services/identity.h"
#include "market/services/session.h"
#include "market/test_controls.h"
#include "market/wire/key_exchange.h"
#include "market/wire/loop.h"
#include "market/wire/reply.h"
#include "market/world/world.h"

namespace market {

class Server : public Loop::Handler {
 public:
  // Listens when it returns; throws PortTaken.
  explicit Server(const Options& options);

  Loop& loop() { return loop_; }
  const Ports& ports() const { return ports_; }
  MarketClock& clock() { return clock_; }
  World& world() { return world_; }
  Faults& faults() { return faults_; }
  KeyExchange& keys() { return keys_; }
  Identity& identity() { return identity_; }
  CloudStore& cloud() { return cloud_; }
  FileStore& files() { return files_; }
  broker::Broker& broker() { return broker_; }
  broker::Centre& centre() { return centre_; }

  // Second by second; what is due on the way is sent. With 0 seconds, what is due now.
  void advance(int seconds);
  // To 09:00 of the next trading day, where a running clock also arrives by itself. Connections, subscriptions and
  // accounts stay.
  void skipNight();

  // A push to every connection of the quotes' family, or to those of one user.
  void push(std::uint32_t type, std::string_view fields, const std::string& user = {}, bool close = false);
  // The same to the connections of the trading centre.
  void pushFromCentre(const std::string& packet);
  // Where that customer is logged in, its calls are refused until it logs in again.
  void kick(const broker::Customer& customer, const std::string& reason);
  // Which port says that it is full, or takes no connections.
  void setFull(Role role, bool full) {
    (role == Role::trading ? centre_.controls.full : full_[std::size_t(role)]) = full;
  }
  void refuse(Role role, bool refused) { loop_.refuse(std::size_t(role), refused); }

  // The latest requests: 64 MB of them.
  const std::deque<Seen>& seen() const { return seen_; }
  // Called for every request from now on, before it is answered, until it gives true.
  void watch(std::function<bool(const Seen&)> watcher) { watchers_.push_back(std::move(watcher)); }

  // --- for the loop ---
  void received(Connection& connection) override;
  void closed(Connection& connection) override { clients_.erase(connection.id()); }
  void tick(Loop::Time now) override;
  Loop::Time nextTick() const override { return clock_.next(); }

 private:
  struct Client {
    Session session;
    Outbox outbox{};
    broker::Line line{};
    broker::HttpLine httpLine{};
  };
  struct Request {
    RequestHeader header{};
    Seen seen{};
    std::string body{};
    broker::Centre::Packet toCentre{};
  };

  Client& clientOf(const Connection& connection);
  bool takePacket(Connection& connection);
  bool takeHttpTrade(Connection& connection);
  bool takeFileRequest(Connection& connection);
  void takeAddressQuery(Connection& connection);
  bool readRequest(const Connection& connection, std::string_view packet, Client& client, Request& request);
  void note(const Seen& seen);
  void handle(Connection& connection, Client& client, Request& request);

  // Nothing for a damaged request: it ends the connection.
  std::optional<Reply> answer(const Connection& connection, Client& client, const Request& request,
                              const std::optional<Fault>& fault);
  std::optional<Reply> answerTouch(const Connection& connection, Session& session, const Request& request);
  std::optional<Reply> answerQuote(const Request& request);
  std::optional<Reply> answerCall(Session& session, const Request& request);
  std::optional<Reply> answerRpcCall(const Request& request) const;
  Reply answerLoad(Role role) const;
  Reply unknown(const Request& request, const std::string& what);

  void tellOtherDevices(const Session& session, const std::string& change);
  void pushQuotes();
  void sendPush(Connection& connection, std::uint32_t type, const std::string& packet);
  std::string quotePacket(const Security& security, const Subscription& subscription, std::uint32_t type);

  World world_;
  MarketClock clock_;
  Identity identity_;
  CloudStore cloud_;
  FileStore files_;
  KeyExchange keys_;
  broker::Broker broker_;
  broker::Centre centre_;
  broker::HttpTrading httpTrading_{broker_, centre_.secureCipher()};
  Faults faults_;
  std::string transportKey_;
  std::ofstream log_;
  std::map<int, std::unique_ptr<Client>> clients_;  // by connection
  std::deque<Seen> seen_;
  std::size_t seenBytes_ = 0;  // of their bodies
  std::size_t seenCount_ = 0;  // with those that were dropped
  std::vector<std::function<bool(const Seen&)>> watchers_;
  std::array<bool, 4> full_{};
  Dice noise_;
  Ports ports_{};
  Loop loop_;
};

}  // namespace market
