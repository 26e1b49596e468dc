#include "net/skep/peer.h"

#include <utility>

#include "foundation/language/message_texts.h"
#include "foundation/system/host.h"
#include "net/skep/client.h"
#include "net/skep/client_model.h"
#include "net/skep/connection.h"

namespace {

// Message texts; one more than there are names stands for every other number.
constexpr int kStepTexts = 20190;
constexpr uint32_t kSteps = 64;
constexpr int kStateTexts = 20255;
constexpr uint32_t kStates = 4;

}  // namespace

CSkepPeer::CSkepPeer() : lastHeartbeat_(std::chrono::steady_clock::now()) {}

CSkepPeer::~CSkepPeer() = default;

void CSkepPeer::BindCliModel(std::shared_ptr<CSkepCliModel> model) {
  if (model) SetPeerOptions(model->GetPeerOptions());
  const Locked lock(*this);
  model_ = std::move(model);
}

std::shared_ptr<CSkepCliModel> CSkepPeer::GetCliModel() const {
  const std::lock_guard guard(lock_);
  return model_;
}

void CSkepPeer::SetPeerOptions(const SkepPeerOptions& options) {
  SetCompression(options.compressionMode, options.compressionMinimum);
  const std::lock_guard guard(lock_);
  options_ = options;
}

SkepPeerOptions CSkepPeer::GetPeerOptions() const {
  const std::lock_guard guard(lock_);
  return options_;
}

void CSkepPeer::SetProxyInfo(const net::Proxy& proxy) {
  const std::lock_guard guard(lock_);
  options_.proxies.hops[0] = proxy;
}

void CSkepPeer::SetConnectTimeout(std::chrono::milliseconds timeout) {
  const std::lock_guard guard(lock_);
  options_.connectTimeout = timeout;
}

SkepState CSkepPeer::GetState() const {
  const std::lock_guard guard(lock_);
  return state_;
}

SkepTarget CSkepPeer::GetTarget() const {
  const std::lock_guard guard(lock_);
  return target_;
}

std::string CSkepPeer::GetEndpointText() const {
  const std::lock_guard guard(lock_);
  return endpoint_;
}

IPADDR CSkepPeer::GetLocalAddr() const {
  const std::lock_guard guard(lock_);
  return localAddress_;
}

HardwareAddress CSkepPeer::GetLocalHardwareAddr() const {
  const std::lock_guard guard(lock_);
  if (hardwareAddress_.isNone() && localAddress_ != IPADDR{}) hardwareAddress_ = GetLocalMacForIP(localAddress_);
  return hardwareAddress_;
}

CSkepPeer::Time CSkepPeer::GetLastSendTime() const {
  const std::lock_guard guard(lock_);
  return lastSend_;
}

CSkepPeer::Time CSkepPeer::GetLastReceiveTime() const {
  const std::lock_guard guard(lock_);
  return lastReceive_;
}

void CSkepPeer::SetProxyInetAddr(const SkepInetAddr& address) {
  const std::lock_guard guard(lock_);
  proxyInetAddr_ = address;
}

void CSkepPeer::SetInetAddr(const SkepInetAddr& address) {
  const std::lock_guard guard(lock_);
  inetAddr_ = address;
}

void CSkepPeer::SetInetAddr2(const SkepInetAddr& address) {
  const std::lock_guard guard(lock_);
  inetAddr2_ = address;
}

SkepInetAddr CSkepPeer::GetProxyInetAddr() const {
  const std::lock_guard guard(lock_);
  return proxyInetAddr_;
}

SkepInetAddr CSkepPeer::GetInetAddr() const {
  const std::lock_guard guard(lock_);
  return inetAddr_;
}

SkepInetAddr CSkepPeer::GetInetAddr2() const {
  const std::lock_guard guard(lock_);
  return inetAddr2_;
}

SkepInetAddr CSkepPeer::GetBestInetAddr() const {
  const std::lock_guard guard(lock_);
  for (const SkepInetAddr& address : {proxyInetAddr_, inetAddr2_, inetAddr_})
    if (address.isSet()) return address;
  return {};
}

std::shared_ptr<CSkepClient> CSkepPeer::GetClientRef() const {
  const std::lock_guard guard(lock_);
  return client_.lock();
}

void CSkepPeer::JoinClient(const std::shared_ptr<CSkepClient>& client) {
  const std::lock_guard guard(lock_);
  client_ = client;
  number_ = client->GetClientNumber();
}

void CSkepPeer::LeaveClient(const std::shared_ptr<CSkepClient>& client) {
  const std::lock_guard guard(lock_);
  if (client_.lock() == client) client_.reset();
}

uint32_t CSkepPeer::ModifyStatusFlags(uint32_t set, uint32_t clear) {
  uint32_t before = statusFlags_;
  while (!statusFlags_.compare_exchange_weak(before, (before & ~clear) | set)) {
  }
  return (before & ~clear) | set;
}

bool CSkepPeer::BeginHeartbeat(Time now) {
  if (heartbeatInFlight_.exchange(true)) return false;
  lastHeartbeat_ = now;
  return true;
}

void CSkepPeer::OnHeartBeatTimer(Time now) {
  if (const auto client = GetClientRef()) client->OnHeartBeatTimer(now);
}

TClibStr CSkepPeer::GetStepText(uint32_t step) {
  return CMLangMngr::LoadString(kStepTexts + int(std::min(step, kSteps)));
}

TClibStr CSkepPeer::GetStateText(SkepState state) {
  return CMLangMngr::LoadString(kStateTexts + int(std::min(uint32_t(state), kStates)));
}

void CSkepPeer::DeliverReports() {
  for (;;) {
    DueReport due;
    {
      const std::lock_guard guard(lock_);
      delivering_ = !due_.empty();
      if (!delivering_) return;
      due = std::move(due_.front());
      due_.pop_front();
    }
    CSkepCaller& caller = due.caller ? *due.caller : *this;
    caller.OnTransaction(*this, due.report);
  }
}

void CSkepPeer::OnOperation(SkepOperation& operation) {
  const std::shared_ptr<SkepConnection> connection = std::move(operation.connection);
  const Locked lock(*this);
  if (connection == connection_)
    (this->*operation.then)();
  else if (operation.accepted != -1)
    SockClose(operation.accepted);
}
