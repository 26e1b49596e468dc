#include "market/server.h"

#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "market/broker/books/demo_accounts.h"
#include "market/quotes/quote_fields.h"
#include "market/quotes/request_table.h"
#include "market/services/call_table.h"
#include "market/services/downloads.h"
#include "market/shipped_files.h"
#include "market/world/calendar.h"
#include "marketdata/level_queues.h"

namespace market {
namespace {

constexpr std::uint16_t loadCommand = 9900, touchCommand = 9901, exchangeCommand = 9902, heartbeatCommand = 9905,
                        closeCommand = 9906, quoteCommand = 9908, versionCommand = 9909, quoteBeforeTouchCommand = 9918,
                        namedCallCommand = 9803, searchCommand = 10003, deviceCommand = 10200;
constexpr std::uint16_t rpcHeartbeat = 4560, rpcTouch = 4561, rpcSessionKey = 4562, rpcLogin = 4563, rpcCall = 4565;
constexpr std::uint32_t quotePush = 111, queuePush = 112;
constexpr std::uint16_t queuesFunction = 4671;
constexpr int pushedLevels = 5;
constexpr std::size_t mostSeen = 100'000, mostSeenBytes = 64 << 20;

// A quote request names its function in the option, a named call its name.
void readOption(Seen& seen, std::string_view option) {
  foundation::ByteReader in(option);
  if (seen.command == quoteCommand || seen.command == quoteBeforeTouchCommand) seen.function = in.u16();
  if (seen.command == namedCallCommand) seen.call = in.zeroText();
}

std::string deviceAnswer(std::string_view request) {
  foundation::ByteWriter out;
  out.u64(subjectOf(0, request) | 1);
  out.zeros(65);
  out.u8(1);
  return out.take();
}

std::string pushPacket(std::uint32_t type, std::string_view fields) {
  foundation::ByteWriter body;
  body.u32(type);
  body.u32(0);
  body.append(fields);
  return packetOf(Family::quotes, 0, {.command = kPushCommand, .type = 2}, {}, body.size(), body.bytes());
}

}  // namespace

Server::Server(const Options& options)
    : world_(options.seed, options.day),
      clock_(options.day, options.at, options.speed, std::chrono::steady_clock::now()),
      broker_(world_, options.seed),
      centre_(broker_, keys_, clock_),
      transportKey_(shippedKey("TransportKey")),
      noise_(options.seed, Purpose::noise),
      loop_(*this) {
  if (!options.log.empty()) log_.open(options.log);
  world_.setTime(clock_.second());
  broker::addDemoAccounts(broker_);
  if (!clock_.isDriven()) world_.followAll();
  std::uint16_t* const ports[] = {&ports_.quotes, &ports_.services, &ports_.trading, &ports_.web};
  for (int i = 0; i < 4; ++i) *ports[i] = loop_.listen(options.port ? std::uint16_t(options.port + 2 * i) : 0);
}

void Server::advance(int seconds) {
  for (int i = 0; i < seconds; ++i) {
    clock_.step();
    world_.setTime(clock_.second());
    broker_.follow();
    pushQuotes();
  }
  if (seconds == 0) pushQuotes();
  for (const auto& [id, connection] : loop_.connections()) connection->write(std::chrono::steady_clock::now());
}

void Server::skipNight() {
  world_.setTime(atTime(24, 0));
  broker_.follow();  // open orders end
  world_.beginNextDay();
  broker_.beginNextDay();
  clock_ = MarketClock(world_.date(), atTime(9, 0), clock_.speed(), std::chrono::steady_clock::now());
  world_.setTime(clock_.second());
}

void Server::tick(Loop::Time now) {
  const int due = clock_.takeDue(now);
  if (clock_.second() + due >= atTime(24 + 9, 0)) return skipNight();
  advance(due);
  // All securities keep up with the clock, or the first request for a list would have to simulate the time since.
  world_.followAll();
}

void Server::push(std::uint32_t type, std::string_view fields, const std::string& user, bool close) {
  const std::string packet = pushPacket(type, fields);
  for (const auto& [id, connection] : loop_.connections()) {
    const auto client = clients_.find(id);
    if (const auto role = Role(connection->listener()); role == Role::trading || role == Role::web) continue;
    if (client == clients_.end() || (!user.empty() && client->second->session.user != user)) continue;
    connection->send(packet);
    if (close) connection->closeWhenSent();
  }
}

void Server::pushFromCentre(const std::string& packet) {
  for (const auto& [id, connection] : loop_.connections())
    if (Role(connection->listener()) == Role::trading && clients_.contains(id)) connection->send(packet);
}

void Server::kick(const broker::Customer& customer, const std::string& reason) {
  for (const auto& [id, client] : clients_)
    if (client->line.customers.erase(&customer)) client->line.kicked[&customer] = reason;
}

void Server::received(Connection& connection) {
  while (connection.isOpen() && !connection.input().empty() && takePacket(connection)) {
  }
}

Server::Client& Server::clientOf(const Connection& connection) {
  std::unique_ptr<Client>& client = clients_[connection.id()];
  if (!client) client = std::make_unique<Client>(Client{Session{BodyCipher(transportKey_)}});
  return *client;
}

// False while the next packet isn't complete.
bool Server::takePacket(Connection& connection) {
  const std::string_view input = connection.input();
  constexpr char addressQuery = 12;
  if (input[0] == addressQuery) {
    takeAddressQuery(connection);
    return false;
  }
  const Role role = Role(connection.listener());
  if (role == Role::web && input[0] == 'P') return takeHttpTrade(connection);
  if (role == Role::web && asksForFile(input)) return takeFileRequest(connection);
  const std::optional<Family> family = familyOf(input[0]);
  const Family expected = role == Role::trading ? Family::trading : Family::quotes;
  if (role == Role::web || family != expected) {
    connection.close();
    return false;
  }
  const std::optional<RequestHeader> header = readHeader(input);
  if (!header || input.size() < header->packetSize()) return false;

  Client& client = clientOf(connection);
  Request request{.header = *header};
  if (!readRequest(connection, input.substr(0, header->packetSize()), client, request)) {
    connection.close();
    return false;
  }
  connection.take(header->packetSize());
  handle(connection, client, request);
  return true;
}

bool Server::takeHttpTrade(Connection& connection) {
  std::optional<broker::HttpTrading::Post> post = broker::HttpTrading::cut(connection.input());
  if (!post) return false;
  Client& client = clientOf(connection);
  Seen seen{.connection = connection.id(), .role = Role::web};
  if (post->size == 0 || !httpTrading_.read(client.httpLine, *post, seen)) return connection.close(), false;
  connection.take(post->size);
  note(seen);
  const std::optional<Fault> fault = faults_.take(seen);
  std::string answer = httpTrading_.answer(client.httpLine, *post, fault);
  if (fault && fault->kind == Fault::deaf) connection.stopReading();
  if (!fault || (fault->kind != Fault::silence && fault->kind != Fault::deaf))
    deliver(connection, client.outbox, std::move(answer), fault);
  return true;
}

// Seen as the call "GET", with its head as body. Of the faults it knows `code`, which is the status.
bool Server::takeFileRequest(Connection& connection) {
  constexpr std::size_t longestHead = 16 << 10;
  const std::size_t end = connection.input().find("\r\n\r\n");
  if (end == std::string_view::npos) {
    if (connection.input().size() > longestHead) connection.close();
    return false;
  }
  const Seen seen{.connection = connection.id(),
                  .role = Role::web,
                  .call = "GET",
                  .body = std::string(connection.input().substr(0, end + 4))};
  connection.take(seen.body.size());
  note(seen);
  const std::optional<Fault> fault = faults_.take(seen);
  connection.send(fault && fault->kind == Fault::code
                      ? "HTTP/1.1 " + std::to_string(fault->number) + " Fault\r\nContent-Length: 0\r\n\r\n"
                      : answerFileRequest(files_, seen.body));
  return true;
}

// "Which address do you see?", 16 bytes: answered by a header with a length at 12 and the kind 56, and a text.
void Server::takeAddressQuery(Connection& connection) {
  constexpr std::size_t querySize = 16;
  constexpr std::uint16_t addressKind = 56;
  if (connection.input().size() < querySize) return;
  connection.take(querySize);
  const std::string text = "127.0.0.1," + std::to_string(connection.port());
  foundation::ByteWriter out;
  out.zeros(12);
  out.u16(std::uint16_t(text.size()));
  out.u16(addressKind);
  out.append(text);
  connection.send(out.take());
}

bool Server::readRequest(const Connection& connection, std::string_view packet, Client& client, Request& request) {
  const RequestHeader& header = request.header;
  auto body =
      client.session.cipher.decode(packet.substr(header.size + header.optionLength), header.coding, header.plainLength);
  if (!body) return false;
  request.body = std::move(*body);
  request.seen = {.connection = connection.id(),
                  .role = Role(connection.listener()),
                  .serial = header.serial,
                  .command = header.command,
                  .option = std::string(packet.substr(header.size, header.optionLength))};
  if (header.family == Family::quotes) readOption(request.seen, request.seen.option);
  request.seen.body = holdsSecrets(request.seen.call) || header.command == rpcLogin ? "***" : request.body;
  if (header.family == Family::quotes) return true;
  request.toCentre = {header.command, request.seen.option, request.body, connection.address()};
  return centre_.read(client.line, request.toCentre, request.seen);
}

void Server::note(const Seen& seen) {
  if (log_.is_open()) log_ << seen.line() << std::endl;
  seen_.emplace_back(seen).number = ++seenCount_;
  seenBytes_ += seen.body.size();
  for (; seen_.size() > mostSeen || seenBytes_ > mostSeenBytes; seen_.pop_front())
    seenBytes_ -= seen_.front().body.size();
  std::erase_if(watchers_, [&](const auto& watcher) { return watcher(seen); });
}

void Server::handle(Connection& connection, Client& client, Request& request) {
  note(request.seen);
  const std::optional<Fault> fault = faults_.take(request.seen);
  if (fault && fault->kind == Fault::other && fault->part == "security" && request.seen.isQuoteRequest()) {
    // The record of another security than the one that was asked for.
    const std::size_t code = request.seen.function == 4651 ? 26 : 4;
    if (request.body.size() >= code + 6)
      request.body.replace(code, 6, request.body.compare(code, 6, "600001") == 0 ? "600002" : "600001");
  }
  std::optional<Reply> reply = answer(connection, client, request, fault);
  if (!reply) return connection.close();
  send(connection, client.session.cipher, client.outbox, request.header, request.seen, std::move(*reply), fault,
       noise_);
  if (!client.session.nextTransportKey.empty())
    client.session.cipher.setTransportKey(std::exchange(client.session.nextTransportKey, {}));
}

std::optional<Reply> Server::answer(const Connection& connection, Client& client, const Request& request,
                                    const std::optional<Fault>& fault) {
  const std::uint16_t command = request.header.command;
  Session& session = client.session;
  if (fault && fault->kind == Fault::code) return refusal(request.header.family, fault->number, fault->part);
  if (request.header.family == Family::trading)
    return centre_.answer(client.line, session.cipher, request.toCentre, fault);
  switch (command) {
    case loadCommand: return answerLoad(request.seen.role);
    case touchCommand: return answerTouch(connection, session, request);
    case exchangeCommand: {
      auto keys = keys_.exchange(request.body, session.cipher);
      return keys ? replyOf(command, std::move(*keys)) : refusal(Family::quotes, -9902, "密钥交换失败");
    }
    case rpcTouch:
    case rpcSessionKey: return replyOf(command, connection.address());
    case rpcCall: return answerRpcCall(request);
    case rpcLogin:
    case rpcHeartbeat:
    case heartbeatCommand: return replyOf(command, std::string(1, '\0'));
    case closeCommand: return Reply{replyOf(command, std::string(1, '\0')).packets, true};
    case quoteCommand:
    case quoteBeforeTouchCommand: return answerQuote(request);
    case namedCallCommand: return answerCall(session, request);
    case versionCommand: return replyOf(command, std::string(4, '\0'));
    case deviceCommand: return replyOf(command, deviceAnswer(request.body));
    case chunkCommand: {
      auto chunk = answerChunk(files_, request.body);
      return chunk ? std::optional(replyOf(command, std::move(*chunk))) : std::nullopt;
    }
    case searchCommand: {
      auto found = answerSymbolSearch(world_, request.body);
      return found ? std::optional(replyOf(command, std::move(*found))) : std::nullopt;
    }
    default: return unknown(request, std::to_string(command));
  }
}

std::optional<Reply> Server::answerTouch(const Connection& connection, Session& session, const Request& request) {
  const std::optional<Touch> touch = readTouch(request.body);
  if (!touch) return std::nullopt;
  session.nextTransportKey = touch->transportKey;
  return replyOf(touchCommand, keys_.touchAnswer(*touch, connection.address(), clock_.serverNow()));
}

std::optional<Reply> Server::answerQuote(const Request& request) {
  if (auto file = answerQuoteFile(files_, request.body)) return replyOf(request.header.command, std::move(*file));
  QuoteReply reply = market::answerQuote(world_, std::uint16_t(request.seen.function), request.body);
  if (reply.outcome == QuoteReply::damaged) return std::nullopt;
  if (reply.outcome == QuoteReply::unknown) return unknown(request, std::to_string(request.seen.function));
  return replyOf(request.header.command, std::move(reply.body));
}

std::optional<Reply> Server::answerCall(Session& session, const Request& request) {
  if (request.seen.call.empty()) return std::nullopt;
  if (const auto bodies = files_.answer(request.seen.call, request.body))
    return replyInParts(namedCallCommand, *bodies);
  CallContext context{world_, identity_, session, cloud_, files_, clock_.serverNow()};
  const auto body = market::answerCall(context, request.seen.call, request.body);
  for (const std::string& change : context.changes) tellOtherDevices(session, change);
  return body ? splitReply(namedCallCommand, *body) : unknown(request, request.seen.call);
}

// No service stands behind calls for other users: after the sections of user and call come the caller's bytes, and
// they go back in two parts.
std::optional<Reply> Server::answerRpcCall(const Request& request) const {
  foundation::ByteReader in(request.body);
  in.skip(in.u16());
  in.skip(in.u16());
  const std::string bytes(in.bytes(in.u16()));
  if (!in.atEnd()) return std::nullopt;
  return replyInParts(rpcCall, {bytes.substr(0, bytes.size() / 2), bytes.substr(bytes.size() / 2)});
}

Reply Server::answerLoad(Role role) const {
  constexpr std::uint32_t capacity = 1000, load = 10;
  foundation::ByteWriter out;
  out.u8(0);
  out.u32(full_[std::size_t(role)] ? 0 : capacity);
  out.u32(load);
  out.zeros(16);
  return replyOf(loadCommand, out.take());
}

Reply Server::unknown(const Request& request, const std::string& what) {
  if (log_.is_open()) log_ << "unknown " << what << std::endl;
  return refusal(request.header.family, -404, "测试服务器不支持该功能(" + what + ")");
}

void Server::tellOtherDevices(const Session& session, const std::string& change) {
  constexpr std::uint32_t changePush = 105;
  for (const auto& [id, connection] : loop_.connections()) {
    const auto client = clients_.find(id);
    if (client != clients_.end() && &client->second->session != &session &&
        client->second->session.user == session.user)
      connection->send(pushPacket(changePush, change));
  }
}

void Server::pushQuotes() {
  // Many clients watch the same securities: each is packed once.
  std::map<const Security*, std::string> packed;
  for (const auto& [id, connection] : loop_.connections()) {
    const auto client = clients_.find(id);
    if (client == clients_.end()) continue;
    for (auto& [security, subscription] : client->second->session.subscriptions) {
      const int snapshot = world_.tape(*security).snapshot();
      if (std::exchange(subscription.sent, snapshot) == snapshot) continue;
      if (subscription.key == marketdata::SecurityKey{security->market, security->code}) {
        std::string& packet = packed[security];
        if (packet.empty()) packet = quotePacket(*security, subscription, quotePush);
        sendPush(*connection, quotePush, packet);
      } else {
        sendPush(*connection, quotePush, quotePacket(*security, subscription, quotePush));
      }
      if (subscription.queues) sendPush(*connection, queuePush, quotePacket(*security, subscription, queuePush));
    }
  }
}

void Server::sendPush(Connection& connection, std::uint32_t type, const std::string& packet) {
  constexpr std::size_t headerSize = 14;
  const Seen push{.connection = connection.id(),
                  .role = Role(connection.listener()),
                  .command = kPushCommand,
                  .function = int(type)};
  const std::optional<Fault> fault = faults_.take(push);
  if (!fault) return connection.send(packet);
  Client& client = clientOf(connection);
  send(connection, client.session.cipher, client.outbox, {}, push,
       {.packets = {{.command = kPushCommand, .body = packet.substr(headerSize), .type = 2}}}, fault, noise_);
}

std::string Server::quotePacket(const Security& security, const Subscription& subscription, std::uint32_t type) {
  std::string record;
  if (type == quotePush) {
    marketdata::QuotePush quote = pushOf(world_, security, pushedLevels);
    quote.security = subscription.key;
    record = write(quote).value_or("");
  } else {
    record =
        market::answerQuote(world_, queuesFunction, write(marketdata::BestQueuesRequest{subscription.key}).value_or(""))
            .body;
  }
  foundation::ByteWriter fields;
  fields.u16(std::uint16_t(record.size()));
  fields.append(record);
  return pushPacket(type, fields.bytes());
}

}  // namespace market
