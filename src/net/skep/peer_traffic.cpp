// Requests out, packets in. One request is sent at a time; those that were sent wait for their answers by serial.
//
//   queue_ -> sending_ -> waiting_ -> reported
//
// A request that ends before its answer (cancelled, timed out) leaves its serial in `givenUp_`, so that a late answer
// isn't taken for a packet that nobody asked for.
#include <algorithm>
#include <utility>

#include "net/skep/connection.h"
#include "net/skep/peer.h"

namespace {

// Lengths are handed over as uint32_t; this limit keeps a larger size_t from being cut off by the
// cast.
constexpr size_t kMostBytes = INT32_MAX;  // of one socket operation

bool has(const SkepTransaction& transaction, uint16_t flag) { return transaction.flags & flag; }

}  // namespace

// --- requests ---

std::shared_ptr<SkepTransaction> CSkepPeer::AllocRequest(uint32_t value) {
  auto transaction = std::make_shared<SkepTransaction>();
  const std::lock_guard guard(lock_);
  transaction->value = value;
  // Answers find their request by this serial; see route.
  if (model_) transaction->serial = model_->NextTransactionSerial();
  transaction->connectionSerial = connection_ ? connection_->serial : 0;
  return transaction;
}

bool CSkepPeer::SendTransaction(std::shared_ptr<SkepTransaction> transaction, std::shared_ptr<CSkepCaller> caller) {
  const Locked lock(*this);
  // Without a connection nothing is encoded, and queue refuses the request with notConnected. So
  // true means only that encoding didn't fail, not that the request will be sent.
  const bool encoded = state_ != SkepState::connected || EncodeRequestPacket(*transaction);
  if (encoded)
    queue(std::move(transaction), std::move(caller));
  else
    FailTransaction(std::move(transaction), skepError(skep_error::notEncoded), std::move(caller));
  return encoded;
}

// Doesn't encode, so the packet must already be in the request.
void CSkepPeer::QueueTransaction(std::shared_ptr<SkepTransaction> transaction, std::shared_ptr<CSkepCaller> caller) {
  const Locked lock(*this);
  queue(std::move(transaction), std::move(caller));
}

void CSkepPeer::queue(std::shared_ptr<SkepTransaction> transaction, std::shared_ptr<CSkepCaller> caller) {
  if (state_ != SkepState::connected)
    return FailTransaction(std::move(transaction), skepError(skep_error::notConnected), std::move(caller));
  transaction->step = skep_step::sending;
  // An urgent request goes behind the urgent ones already there and before the first other one:
  // with two urgent and two others queued, it becomes the third. The flag is read and the place
  // found before the transaction is moved away.
  const bool urgent = has(*transaction, skep_flag::urgent);
  const auto place =
      urgent ? std::ranges::find_if(
                   queue_, [](const Pending& pending) { return !has(*pending.transaction, skep_flag::urgent); })
             : queue_.end();
  // The time-out runs from here, so the wait in the queue counts towards it.
  queue_.insert(place, {std::move(transaction), std::move(caller), std::chrono::steady_clock::now()});
  sendNext();
}

void CSkepPeer::FailTransaction(std::shared_ptr<SkepTransaction> transaction, const SkepError& error,
                                std::shared_ptr<CSkepCaller> caller) {
  const Locked lock(*this);
  Pending pending{std::move(transaction), std::move(caller)};
  report(pending, SkepResult::notSent, error);
}

// False when no request with this serial is pending, for instance because it was already answered.
bool CSkepPeer::CancelTransaction(uint32_t serial) {
  const Locked lock(*this);
  return endEarly(serial, SkepResult::cancelled, skepError(skep_error::cancelled));
}

// Looks only among requests that have begun to leave; one that is still queued isn't found.
std::shared_ptr<const SkepTransaction> CSkepPeer::FindTransaction(uint32_t serial) const {
  const std::lock_guard guard(lock_);
  if (sending_ && !sending_->ended && sending_->transaction->serial == serial) return sending_->transaction;
  const auto found = waiting_.find(serial);
  return found == waiting_.end() ? nullptr : found->second.transaction;
}

size_t CSkepPeer::GetQueuedCount() const {
  const std::lock_guard guard(lock_);
  return queue_.size();
}

// A request that ended while its packet was leaving no longer counts, though it still occupies
// sending_.
size_t CSkepPeer::GetOutstandingCount() const {
  const std::lock_guard guard(lock_);
  return queue_.size() + waiting_.size() + (sending_ && !sending_->ended);
}

// Where the request is found decides what remains to be done. A queued one just disappears, since
// the server has seen nothing of it; one that has begun to leave may still be answered, and its
// serial has to be remembered.
bool CSkepPeer::endEarly(uint32_t serial, SkepResult result, const SkepError& error) {
  const auto queued =
      std::ranges::find_if(queue_, [serial](const Pending& pending) { return pending.transaction->serial == serial; });
  if (queued != queue_.end()) {
    // Reported before it is erased, because report reads the entry.
    report(*queued, result, error);
    queue_.erase(queued);
    return true;
  }
  // The entry stays in sending_ until onSent has sent the last byte; the mark keeps it from being
  // reported again or put among the waiting ones.
  if (sending_ && !sending_->ended && sending_->transaction->serial == serial) {
    report(*sending_, result, error);
    sending_->ended = true;  // the rest of its packet still has to leave
  } else if (const auto node = waiting_.extract(serial)) {
    report(node.mapped(), result, error);
  } else {
    return false;
  }
  givenUp_.insert(serial);
  // Taking a request out of waiting_ may make room under maxQueueDepth for the next one.
  sendNext();
  return true;
}

void CSkepPeer::CheckTimeouts(Time now) {
  const Locked lock(*this);
  if (!connection_) return;
  // Returns because connection_ is empty afterwards.
  if (attempt_ && now >= connection_->deadline) return CloseAndFailPending(systemError(sock_error::timedOut));
  // A header that promises more than the server sends swallows every later answer, until nobody waits for the packet.
  if (connection_->packetLength > 0 && now - connection_->packetBegan > model_->settings.jobTimeout)
    return CloseAndFailPending(skepError(skep_error::badPacket));
  // Either setting turns off the time-outs of all requests, also of those with a time of their
  // own.
  if (!model_->settings.requestTimeouts || options_.transactionTimeout.count() <= 0) return;

  // Serials are collected first, because endEarly changes the containers and, through sendNext,
  // sending_, which would upset the loops. If one is gone by its turn, endEarly just returns
  // false.
  std::vector<uint32_t> late;
  const auto check = [&](const Pending& pending) {
    // In milliseconds, and it goes before the general one. With 3000, a request is late after more
    // than 3000 ms, not at exactly 3000.
    const uint32_t own = pending.transaction->timeout;
    const auto timeout = own ? std::chrono::milliseconds(own) : options_.transactionTimeout;
    if (now - pending.start > timeout) late.push_back(pending.transaction->serial);
  };
  // Check queued requests first, so that a slot freed by a time-out doesn't go to another request that has timed out.
  for (const Pending& pending : queue_) check(pending);
  if (sending_ && !sending_->ended) check(*sending_);
  for (const auto& [serial, pending] : waiting_) check(pending);
  for (const uint32_t serial : late) endEarly(serial, SkepResult::timedOut, skepError(skep_error::timedOut));
}

// Only puts the report into due_; no caller runs here. Transaction and caller are shared with the
// report, so the entry may be erased right afterwards. `reported` later decides between
// lostAfterReport and lostAfterSending.
void CSkepPeer::report(Pending& pending, SkepResult result, const SkepError& error, std::optional<SkepMsg> answer) {
  pending.reported = true;
  due_.push_back({pending.caller, {pending.transaction, result, error, std::move(answer)}});
}

// --- socket operations ---

// An operation may come back, on another thread, before the call that posts it has returned.
SkepOperation& CSkepPeer::prepare(SkepOperation& operation, Step then) {
  // These references keep the peer and the connection with its buffers alive until the operation
  // comes back, even if CloseAndFailPending has dropped the connection by then.
  operation.peer = std::static_pointer_cast<CSkepPeer>(shared_from_this());
  operation.connection = connection_;
  operation.then = then;
  model_->OperationPosted();
  return operation;
}

// An error means that the operation never started and no handler will run, so what prepare did is
// undone here and the connection ends.
bool CSkepPeer::posted(SkepOperation& operation, uint32_t error) {
  if (error == 0) return true;
  model_->OperationReturned();
  operation.peer.reset();
  // The operation is part of the connection it refers to. The local pointer keeps both from being
  // destroyed while this method still runs.
  const std::shared_ptr<SkepConnection> connection = std::move(operation.connection);
  CloseAndFailPending(systemError(error));
  return false;
}

// Handlers of sends and receives call this first and must return on false, as the connection is
// gone then. A success with zero bytes means that the other side has closed.
bool CSkepPeer::transferred(const SkepOperation& operation) {
  if (!operation.success || operation.bytes == 0) {
    CloseAndFailPending(systemError(operation.success ? sock_error::connectionLost : operation.error));
    return false;
  }
  const bool sent = &operation == &connection_->outgoing;
  (sent ? lastSend_ : lastReceive_) = std::chrono::steady_clock::now();
  model_->AddTraffic(sent ? operation.bytes : 0, sent ? 0 : operation.bytes);
  return true;
}

// Sends at most one segment and leaves the rest to the handler: with a segment of 2000, a packet
// of 5000 bytes takes at least three operations. The minimum of 1 matters because transferred
// takes an operation of zero bytes for a lost connection. The bytes must stay in place until the
// handler runs.
void CSkepPeer::sendSome(std::string_view bytes, Step then) {
  const size_t length = std::min({bytes.size(), std::max<size_t>(options_.sendSegment, 1), kMostBytes});
  SkepOperation& operation = prepare(connection_->outgoing, then);
  posted(operation, SockSendAsync(connection_->socket, bytes.data(), uint32_t(length), operation));
}

void CSkepPeer::receiveSome(Step then) {
  SkepConnection& connection = *connection_;
  // Room and place are worked out after this call, since it may change the buffer they are
  // measured in. packetLength is 0 when no unfinished packet is known.
  connection.makeRoom(connection.packetLength);
  const size_t room = connection.buffer.size() - connection.filled;
  const size_t length = std::min({room, std::max<size_t>(options_.receiveSegment, 1), kMostBytes});
  SkepOperation& operation = prepare(connection.incoming, then);
  char* const place = connection.buffer.data() + connection.filled;
  posted(operation, SockRecvAsync(connection.socket, place, uint32_t(length), operation));
}

// --- sending ---

void CSkepPeer::sendNext() {
  // Can be called whenever something may have changed; it does nothing while a packet is leaving
  // or there is nothing to send.
  if (state_ != SkepState::connected || !connection_ || sending_ || queue_.empty()) return;
  // The limit is on requests waiting for answers, not on queue_; zero or less means none. With a
  // depth of 4 and four waiting, only an urgent request may go. Looking at the front is enough, as
  // queue puts urgent ones first.
  const int32_t depth = model_->settings.maxQueueDepth;
  const bool allowed = depth <= 0 || waiting_.size() < size_t(depth);
  if (!allowed && !has(*queue_.front().transaction, skep_flag::urgent)) return;
  sending_ = std::move(queue_.front());
  queue_.pop_front();
  connection_->sent = 0;
  sendSome(sending_->transaction->request.packet, &CSkepPeer::onSent);
}

void CSkepPeer::onSent() {
  if (!transferred(connection_->outgoing)) return;
  connection_->sent += connection_->outgoing.bytes;
  const std::string_view packet = sending_->transaction->request.packet;
  if (connection_->sent < packet.size()) return sendSome(packet.substr(connection_->sent), &CSkepPeer::onSent);

  // sending_ has to be empty before sendNext is called, or the next request wouldn't start.
  Pending sent = std::move(*sending_);
  sending_.reset();
  // An ended request was already answered in full, cancelled or timed out, so it must not wait for
  // anything.
  if (!sent.ended) {
    const bool oneWay = has(*sent.transaction, skep_flag::oneWay);
    // One-way and composite requests are told that they were sent; others hear nothing before
    // their answer. If a part of a composite answer has overtaken this handler, `reported` is set
    // and the notice is left out.
    if (!sent.reported && (oneWay || has(*sent.transaction, skep_flag::composite))) report(sent, SkepResult::delivered);
    const uint32_t serial = sent.transaction->serial;
    if (!oneWay) waiting_.emplace(serial, std::move(sent));
  }
  sendNext();
}

// --- receiving ---

void CSkepPeer::onReceived() {
  if (!transferred(connection_->incoming)) return;
  connection_->filled += connection_->incoming.bytes;
  // The connection may have ended over a packet, so nothing more is received then. Otherwise
  // sendNext follows, as an answer may have made room for another request.
  if (!cutPackets()) return;
  receiveSome(&CSkepPeer::onReceived);
  sendNext();
}

// False when the connection ended over a packet.
bool CSkepPeer::cutPackets() {
  SkepConnection& connection = *connection_;
  // The clock starts anew only if no unfinished packet was left over. Otherwise it keeps running,
  // so that CheckTimeouts can catch a packet that arrives in drips.
  if (connection.packetLength == 0) connection.packetBegan = lastReceive_;
  for (connection.packetLength = 0; !connection.received().empty();) {
    const std::string_view received = connection.received();
    // Of 250 bytes holding packets of 100, two are routed and 50 bytes remain, with packetLength
    // at 100 for receiveSome and CheckTimeouts.
    const size_t length = MeasurePacket(received);
    if (length == 0 || length > options_.largestPacket)
      return CloseAndFailPending(skepError(skep_error::badPacket)), false;
    if (length > received.size()) {
      connection.packetLength = length;
      break;
    }
    if (!route(received.substr(0, length))) return false;
    connection.cut += length;
    connection.packetBegan = lastReceive_;
  }
  return true;
}

bool CSkepPeer::route(std::string_view packet) {
  const std::optional<SkepRoute> route = RouteAnswerPacket(packet);
  if (!route) return CloseAndFailPending(skepError(skep_error::badPacket)), false;
  // Copied, because the buffer is used again for later packets.
  SkepMsg message{.packet = std::string(packet),
                  .answerCode = route->answerCode,
                  .answerKind = route->answerKind,
                  .percent = route->percent};

  // An answer may be handled before onSent has run for its request, so sending_ is searched too.
  if (sending_ && !sending_->ended && sending_->transaction->serial == route->serial)
    return answered(*sending_, std::move(message));
  const auto waiting = waiting_.find(route->serial);
  if (waiting != waiting_.end()) {
    // On false the connection was closed and waiting_ emptied, so the iterator must not be used
    // again.
    if (!answered(waiting->second, std::move(message))) return false;
    if (waiting->second.ended) waiting_.erase(waiting);
    return true;
  }
  if (givenUp_.contains(route->serial)) {
    // Parts of a late answer are dropped one by one; after one with 40 percent the serial stays,
    // and the one with 100 removes it.
    if (route->percent >= 100) givenUp_.erase(route->serial);
    return true;
  }
  // It answers no request, so it has no caller, only a new transaction that carries the
  // connection's serial.
  Pending unsolicited{std::make_shared<SkepTransaction>(), nullptr};
  unsolicited.transaction->kind = SkepKind::unsolicited;
  unsolicited.transaction->connectionSerial = connection_->serial;
  report(unsolicited, SkepResult::delivered, {}, std::move(message));
  return true;
}

// An answer is complete from 100 percent on. Only composite requests may get parts; for others, a
// part with 50 percent ends the connection. False means just that.
bool CSkepPeer::answered(Pending& pending, SkepMsg message) {
  pending.ended = message.percent >= 100;
  if (!pending.ended && !has(*pending.transaction, skep_flag::composite))
    return CloseAndFailPending(skepError(skep_error::partialAnswer)), false;
  report(pending, SkepResult::delivered, {}, std::move(message));
  return true;
}

// --- the end of a connection, or of an attempt ---

void CSkepPeer::Abort(const SkepError& error, bool suppressNotices) {
  const Locked lock(*this);
  if (connection_) CloseAndFailPending(error);
  // Also removes notices that were in due_ before this call. Reports of requests stay, so their
  // callers still learn the outcome.
  if (suppressNotices)
    std::erase_if(due_, [](const DueReport& due) {
      const SkepKind kind = due.report.transaction->kind;
      return kind == SkepKind::connect || kind == SkepKind::accept || kind == SkepKind::closed;
    });
}

// Every failure of a connection ends here. connection_ must be set on entry and is empty from the
// first line on, which lets begin start a new one; the local pointer keeps the old one until its
// serial has been used.
void CSkepPeer::CloseAndFailPending(const SkepError& error) {
  const std::shared_ptr<SkepConnection> connection = std::move(connection_);
  connection->close();
  model_->RemovePeer(std::static_pointer_cast<CSkepPeer>(shared_from_this()));

  // A request that was partly sent may have arrived.
  const auto lose = [&](Pending& pending) {
    report(pending, pending.reported ? SkepResult::lostAfterReport : SkepResult::lostAfterSending, error);
  };
  for (auto& [serial, pending] : waiting_) lose(pending);
  if (sending_ && !sending_->ended) lose(*sending_);
  // Nothing of these has left, so unlike the ones above they are certain not to have arrived.
  for (Pending& pending : queue_) report(pending, SkepResult::notSent, error);
  waiting_.clear();
  sending_.reset();
  queue_.clear();
  givenUp_.clear();

  // An attempt that fails gets its own report and no `closed` notice, since the connection was
  // never reported as made.
  if (attempt_) {
    state_ = SkepState::connectFailed;
    report(*attempt_, SkepResult::notSent, error);
    attempt_.reset();
    return;
  }
  state_ = SkepState::broken;
  Pending closed{std::make_shared<SkepTransaction>(), nullptr};
  closed.transaction->kind = SkepKind::closed;
  closed.transaction->connectionSerial = connection->serial;
  report(closed, SkepResult::notSent, error);
}
