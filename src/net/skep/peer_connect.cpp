// How a peer gets its connection: the address is looked up, the first proxy or the server is dialled, each proxy is
// asked for the next stop, and then packets flow. One socket operation is under way at any time; its handler goes on.
#include <thread>
#include <utility>

#include "crypto/secret_text.h"
#include "net/host_address.h"
#include "net/skep/connection.h"
#include "net/skep/peer.h"

namespace {

// ConnectEx never dials a target with this connection type: it ends the attempt with the error
// that RefuseSSLChannel returns.
constexpr uint32_t kSecureChannel = 3;

// The first proxy of the chain from `from` on; the number of hops when there is none.
size_t proxyFrom(const net::ProxyChain& chain, size_t from) {
  while (from < chain.hops.size() && chain.hops[from].type == net::ProxyType::none) ++from;
  return from;
}

// A name that can't be resolved becomes a system error, like a failed lookup of the server; the
// others become errors of skep_error. Three of the causes share proxyRefused, so a caller can't
// tell them apart. `none` leaves the switch and gives an empty error.
SkepError errorOf(net::ProxyError error) {
  switch (error) {
    case net::ProxyError::none: break;
    case net::ProxyError::unknownType: return skepError(skep_error::proxyType);
    case net::ProxyError::badRequest: return skepError(skep_error::proxyRequest);
    case net::ProxyError::unresolved: return systemError(sock_error::unresolved);
    case net::ProxyError::headTooLong:
    case net::ProxyError::refused:
    case net::ProxyError::loginRefused: return skepError(skep_error::proxyRefused);
    case net::ProxyError::connectRefused: return skepError(skep_error::proxyCantConnect);
    case net::ProxyError::methodUnknown: return skepError(skep_error::proxyMethod);
    case net::ProxyError::loginWanted: return skepError(skep_error::proxyWantsUser);
  }
  return {};
}

}  // namespace

// Only starts the attempt. It goes on through lookUp, dial and onDialled, with startProxy between
// when there are proxies, and ends in established or in CloseAndFailPending; both report it to
// `caller`.
void CSkepPeer::ConnectEx(const SkepTarget& target, uint32_t value, std::shared_ptr<CSkepCaller> caller) {
  const Locked lock(*this);
  if (!begin(SkepKind::connect, value, std::move(caller))) return;
  // Kept in the peer because dial and startProxy read it later, when the caller's target may be
  // gone.
  target_ = target;
  proxyInetAddr_ = inetAddr_ = inetAddr2_ = {};
  // This has to follow begin, which sets the connection_ and attempt_ that CloseAndFailPending
  // works on.
  if (target.connectionType == kSecureChannel) return CloseAndFailPending(model_->RefuseSSLChannel(target));

  // A time-out of zero or less means the default of a fresh SkepPeerOptions, 10 seconds, and not
  // an endless wait. The deadline covers the lookup, the dialling and all proxies together;
  // CheckTimeouts looks at it as long as attempt_ is set.
  const bool limited = options_.connectTimeout.count() > 0;
  connection_->deadline =
      std::chrono::steady_clock::now() + (limited ? options_.connectTimeout : SkepPeerOptions{}.connectTimeout);
  // The connection has its own copy, so `hop` stays a valid index even if the options are changed
  // during the attempt.
  connection_->proxies = options_.proxies;
  // If the first of three hops has the type none, hop is 1 and the step is connectingToProxy + 1 *
  // secondProxy. If all three have it, hop is 3, the size of the chain, and the server is dialled
  // directly.
  const size_t hop = connection_->hop = proxyFrom(connection_->proxies, 0);
  const bool direct = hop == connection_->proxies.hops.size();
  attempt_->transaction->step =
      direct ? skep_step::connecting : skep_step::connectingToProxy + uint32_t(hop) * skep_step::secondProxy;
  lookUp(direct ? target.host : connection_->proxies.hops[hop].host, &CSkepPeer::dial);
}

// Takes exactly one connection: onAccepted closes the listening socket and puts the accepted one
// in its place.
void CSkepPeer::AcceptOne(const std::string& localAddress, uint16_t port, uint32_t value,
                          std::shared_ptr<CSkepCaller> caller) {
  const Locked lock(*this);
  if (!begin(SkepKind::accept, value, std::move(caller))) return;
  std::optional<HostAddress> address = ResolveHostAddr(localAddress, false);
  if (localAddress == "0.0.0.0") address = HostAddress{.address = {}, .family = AF_INET};  // every local one
  if (!address) return CloseAndFailPending(systemError(sock_error::unresolved));
  // On false, openSocket has already closed the connection and reported the attempt, so there is
  // nothing left to do here.
  if (!openSocket(address->family)) return;
  attempt_->transaction->step = skep_step::acceptPrepared;
  const int listening = connection_->socket;
  uint32_t error = SockBind(listening, address->address, port);
  // The step moves on only after a success, so the report of a failure tells how far it came: a
  // failed bind leaves acceptPrepared, a failed listen leaves acceptBound.
  if (error == 0) attempt_->transaction->step = skep_step::acceptBound;
  if (error == 0) error = SockListen(listening);
  if (error != 0) return CloseAndFailPending(systemError(error));
  attempt_->transaction->step = skep_step::accepting;
  SkepOperation& operation = prepare(connection_->incoming, &CSkepPeer::onAccepted);
  posted(operation, SockAcceptAsync(listening, operation));
}

// Makes the new connection, or reports why there is none.
bool CSkepPeer::begin(SkepKind kind, uint32_t value, std::shared_ptr<CSkepCaller> caller) {
  // The attempt is built apart from attempt_, so that a refusal can be reported without touching
  // an attempt that is still under way.
  Pending attempt{std::make_shared<SkepTransaction>(), std::move(caller)};
  attempt.transaction->kind = kind;
  attempt.transaction->value = value;
  attempt.transaction->step = kind == SkepKind::connect ? skep_step::connectRefused : skep_step::acceptRefused;
  if (connection_) return report(attempt, SkepResult::notSent, skepError(skep_error::alreadyOpen)), false;
  if (!model_ || !model_->AddPeer(std::static_pointer_cast<CSkepPeer>(shared_from_this())))
    return report(attempt, SkepResult::notSent, skepError(skep_error::stopped)), false;

  // From here on the peer is registered with the model, and CloseAndFailPending is what removes it
  // again.
  connection_ = std::make_shared<SkepConnection>(model_->NextConnectionSerial());
  attempt.transaction->serial = model_->NextTransactionSerial();
  attempt.transaction->connectionSerial = connection_->serial;
  attempt.transaction->step = skep_step::started;
  attempt_ = std::move(attempt);
  return true;
}

// A name may take the system's resolver longer than anybody can wait: it gets a thread of its own, which finds
// out afterwards whether the connection is still wanted.
void CSkepPeer::lookUp(const std::string& host, LookedUp then) {
  // A host that gives an address here needs no thread: `then` runs before lookUp returns, so
  // callers must do nothing with the connection afterwards.
  if (const std::optional<HostAddress> address = ResolveHostAddr(host, false)) return (this->*then)(address);
  // std::thread throws system_error when no thread can be started; that counts as a lookup that
  // found nothing.
  try {
    // The weak pointers keep a slow lookup from holding the peer or its connection alive. The host
    // is copied, because the string behind the reference may be gone before the thread reads it.
    std::thread([caller = weak_from_this(), connection = std::weak_ptr(connection_), host, then] {
      const std::optional<HostAddress> address = ResolveHostAddr(host);
      const auto peer = std::static_pointer_cast<CSkepPeer>(caller.lock());
      if (!peer) return;
      // Declared after `peer`, so the lock is released before what may be the last reference to
      // the peer.
      const Locked lock(*peer);
      // The peer may have closed and connected anew meanwhile; then the two connections differ and
      // the result is dropped. The first test matters as well, since without it two null pointers
      // would count as equal.
      if (peer->connection_ && peer->connection_ == connection.lock()) (*peer.*then)(address);
    }).detach();
  } catch (const std::system_error&) {
    (this->*then)(std::nullopt);
  }
}

// Dials the server or the first proxy, whichever `hop` says. Later stops are never dialled: they
// are reached through the socket that is already open.
void CSkepPeer::dial(const std::optional<HostAddress>& address) {
  const size_t hop = connection_->hop;
  const uint16_t port = hop < connection_->proxies.hops.size() ? connection_->proxies.hops[hop].port : target_.port;
  if (!address || address->address == IPADDR{}) return CloseAndFailPending(systemError(sock_error::unresolved));
  if (!openSocket(address->family)) return;
  SkepOperation& operation = prepare(connection_->outgoing, &CSkepPeer::onDialled);
  posted(operation, SockConnectAsync(connection_->socket, address->address, port, operation));
}

// False means that the connection has ended and been reported, and connection_ is empty; a caller
// may only return.
bool CSkepPeer::openSocket(int family) {
  uint32_t error = 0;
  connection_->socket = SockCreate(family, true, &error);
  if (connection_->socket == -1) return CloseAndFailPending(systemError(error)), false;
  return setUpSocket(connection_->socket);
}

// Serves sockets made here and accepted ones alike. The first error skips everything after it and
// ends the connection, so a socket whose options failed isn't bound to the model.
bool CSkepPeer::setUpSocket(int socket) {
  uint32_t error = 0;
  if (options_.resetOnClose) error = SockSetOpt(socket, SockOption::resetOnClose, 1);
  if (error == 0 && options_.reuseAddress) error = SockSetOpt(socket, SockOption::reuseAddress, 1);
  if (error == 0 && options_.noDelay) error = SockSetOpt(socket, SockOption::noDelay, 1);
  for (const SockOption buffer : {SockOption::sendBuffer, SockOption::receiveBuffer})
    if (error == 0 && options_.window > 0) error = SockSetOpt(socket, buffer, options_.window);
  if (error == 0) error = model_->BindSocket(socket, number_);
  if (error != 0) CloseAndFailPending(systemError(error));
  return error == 0;
}

void CSkepPeer::onDialled() {
  if (!connection_->outgoing.success) return CloseAndFailPending(systemError(connection_->outgoing.error));
  readAddresses();
  if (connection_->hop < connection_->proxies.hops.size())
    startProxy();
  else
    established();
}

void CSkepPeer::onAccepted() {
  const SkepOperation& operation = connection_->incoming;
  if (!operation.success) return CloseAndFailPending(systemError(operation.error));
  // Has to come before the next line, which overwrites the only record of the listening socket.
  connection_->close();
  connection_->socket = operation.accepted;
  if (!setUpSocket(connection_->socket)) return;
  readAddresses();
  established();
}

// Builds the text as local address, comma, local port, hyphen, peer address, comma, peer port.
// Behind a proxy the peer is the first proxy and not the server, since that is where the socket
// leads.
void CSkepPeer::readAddresses() {
  const SockAddrs addresses = SockGetAddrs(connection_->socket);
  endpoint_ = clibIPToText(addresses.local) + "," + std::to_string(addresses.localPort) + "-" +
              clibIPToText(addresses.peer) + "," + std::to_string(addresses.peerPort);
  localAddress_ = addresses.local;
  hardwareAddress_ = {};
}

// Asks the present proxy for the next one of the chain, or for the server.
void CSkepPeer::startProxy() {
  const net::ProxyChain& chain = connection_->proxies;
  const net::ProxyType type = chain.hops[connection_->hop].type;
  // With a hop of type none between two proxies, the first has hop 0 and next 2. For the second,
  // next is 3, the size of the chain, so it is asked for the server itself.
  const size_t next = proxyFrom(chain, connection_->hop + 1);
  // Assigned as a whole below, so the address found for an earlier stop doesn't stay in it.
  net::ProxyTarget& target = connection_->proxyTarget;
  if (next < chain.hops.size())
    target = {.host = chain.hops[next].host, .port = chain.hops[next].port};
  else
    target = {.host = target_.host, .port = target_.port};
  if (net::needsTargetAddress(type, chain.proxyResolves))
    lookUp(target.host, &CSkepPeer::askProxy);
  else
    askProxy(std::nullopt);
}

// Gets no address both when none is needed and when the lookup failed. Neither ends the attempt
// here: proxyRequest gets the target without an address, and an error it returns ends the attempt
// in sendProxyRequest.
void CSkepPeer::askProxy(const std::optional<HostAddress>& target) {
  if (target) connection_->proxyTarget.address = target->address;
  const std::optional<net::ProxyStep> step = net::firstProxyStep(connection_->proxies.hops[connection_->hop].type);
  if (step)
    sendProxyRequest(*step);
  else
    CloseAndFailPending(errorOf(net::ProxyError::unknownType));
}

// Each step of the talk has one number for building and two for the request: being sent, and sent.
// With step 1 at hop 1 they are proxyBuilding + 1, proxyRequested + 2 and, after the increment in
// onProxySent, proxyRequested + 3, each plus secondProxy.
void CSkepPeer::sendProxyRequest(net::ProxyStep step) {
  const uint32_t offset = uint32_t(connection_->hop) * skep_step::secondProxy;
  attempt_->transaction->step = skep_step::proxyBuilding + uint32_t(step) + offset;
  net::ProxyRequest request =
      net::proxyRequest(step, connection_->proxies.hops[connection_->hop], connection_->proxyTarget);
  if (request.error != net::ProxyError::none) return CloseAndFailPending(errorOf(request.error));

  attempt_->transaction->step = skep_step::proxyRequested + 2 * uint32_t(step) + offset;
  connection_->proxyStep = step;
  // The bytes move into the connection because the socket reads them after this method has
  // returned.
  connection_->proxyRequest = std::move(request.bytes);
  connection_->sent = 0;
  sendSome(connection_->proxyRequest, &CSkepPeer::onProxySent);
}

void CSkepPeer::onProxySent() {
  if (!transferred(connection_->outgoing)) return;
  connection_->sent += connection_->outgoing.bytes;
  // One operation may send only a part: after 60 of 100 bytes, the other 40 go out with the next
  // one.
  const std::string_view rest = std::string_view(connection_->proxyRequest).substr(connection_->sent);
  if (!rest.empty()) return sendSome(rest, &CSkepPeer::onProxySent);
  crypto::wipe(connection_->proxyRequest);  // it may hold a password
  ++attempt_->transaction->step;
  // Looks at the buffer before receiving, as bytes may be left from the previous answer; if they
  // don't suffice, readProxyAnswer receives more.
  readProxyAnswer();
}

void CSkepPeer::onProxyReceived() {
  if (!transferred(connection_->incoming)) return;
  connection_->filled += connection_->incoming.bytes;
  readProxyAnswer();
}

// What lies after the answer belongs to the next stop.
void CSkepPeer::readProxyAnswer() {
  const net::ProxyReply reply =
      net::readProxyReply(connection_->proxyStep, connection_->proxies.hops[connection_->hop], connection_->received());
  if (reply.state == net::ProxyReply::State::incomplete) return receiveSome(&CSkepPeer::onProxyReceived);
  if (reply.state == net::ProxyReply::State::failed) return CloseAndFailPending(errorOf(reply.error));
  // Counted only once an answer is complete; until then each try reads it from its beginning. If
  // 30 bytes are there and the answer took 12, the other 18 remain for the next reader.
  connection_->cut += reply.consumed;
  // An answer without an address leaves the earlier one in place, so the last proxy that names one
  // wins.
  if (reply.seenAddress != IPADDR{}) proxyInetAddr_ = {reply.seenAddress, reply.seenPort};
  if (reply.next) return sendProxyRequest(*reply.next);

  // This proxy is done. The same socket now leads to the next stop, which startProxy talks to in
  // the same way.
  connection_->hop = proxyFrom(connection_->proxies, connection_->hop + 1);
  if (connection_->hop < connection_->proxies.hops.size())
    startProxy();
  else
    established();
}

// The order matters. The attempt is reported before cutPackets, so its report precedes those of
// packets that came along with the last proxy's answer. With attempt_ cleared, the deadline no
// longer applies, and a later failure counts as a broken connection instead of a failed attempt.
void CSkepPeer::established() {
  state_ = SkepState::connected;
  lastSend_ = lastReceive_ = std::chrono::steady_clock::now();
  report(*attempt_, SkepResult::delivered);
  attempt_.reset();
  // False means that connection_ is already empty, and receiveSome would use it.
  if (!cutPackets()) return;
  receiveSome(&CSkepPeer::onReceived);
  sendNext();
}
