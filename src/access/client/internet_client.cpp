#include "access/client/internet_client.h"

#include <utility>

#include "access/client/peer.h"
#include "access/engine/access_engine.h"
#include "access/engine/job_life.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"

using namespace vyr::ulmex;

namespace {

constexpr std::uint16_t kProbe = 9900, kHeartbeat = 9905, kClose = 9906;
constexpr std::size_t kProbeAnswer = 25;
constexpr std::uint8_t kHeaderOption = 11;
constexpr std::string_view kZeroByte("\0", 1);

}  // namespace

CTAClientMC::CTAClientMC(std::string_view className)
    : CTAClient(className, CTAFamily(HeaderFamily::internet, kHeaderOption)) {}

void CTAClientMC::setAccount(AccountValues account) {
  const std::lock_guard guard(stepLock_);
  account_ = std::move(account);
}

AccountValues CTAClientMC::account() const {
  const std::lock_guard guard(stepLock_);
  return account_;
}

// --- protocol ---

std::optional<CTAClient::Probe> CTAClientMC::ProbeRequestBuilder(const IPADDR& local,
                                                                 const HardwareAddress& hardware) const {
  const auto id = identity();
  foundation::ByteWriter body;
  body.u16(id->entryPointId);
  for (const std::uint8_t byte : local.bytes) body.u8(byte);
  for (const std::uint8_t byte : hardware.bytes) body.u8(byte);
  body.u16(id->clientType);
  body.u32(id->clientVer);
  return Probe{kProbe, body.take()};
}

std::shared_ptr<SkepTransaction> CTAClientMC::LoaderRequestBuilderAS(CTAPeer& peer) {
  return peer.AllocTransaction(
      {.command = kProbe, .body = ProbeRequestBuilder(peer.GetLocalAddr(), peer.GetLocalHardwareAddr())->body});
}

std::optional<HostLoad> CTAClientMC::LoaderAnswerParser(std::string_view body) {
  if (body.size() < kProbeAnswer) return std::nullopt;
  foundation::ByteReader in(body);
  in.skip(1);
  HostLoad load;
  load.capacity = in.u32();
  load.load = in.u32();
  return load;
}

std::shared_ptr<SkepTransaction> CTAClientMC::HeartBeatRequestBuilder(CTAPeer& peer) {
  return peer.AllocTransaction({.command = kHeartbeat, .body = kZeroByte});
}

std::shared_ptr<SkepTransaction> CTAClientMC::CloseRequestBuilder(CTAPeer& peer) {
  return peer.AllocTransaction({.command = kClose, .body = kZeroByte});
}

// --- connecting by itself ---

void CTAClientMC::Start() {
  {
    const std::lock_guard guard(stepLock_);
    started_ = true;
    closing_ = false;
    step_ = Step::opening;
  }
  open();
}

void CTAClientMC::open() {
  const auto self = std::static_pointer_cast<CTAClient>(shared_from_this());
  const auto job = engine()->NewJob(JobKind::openEx, self);
  job->Set("UseBalance", {std::int64_t(1)});
  if (!identity()->loginId.empty()) job->Set("CheckAccount");
  job->Execute();
}

void CTAClientMC::stopConnecting() {
  const std::lock_guard guard(stepLock_);
  closing_ = true;
}

void CTAClientMC::Close() {
  stopConnecting();
  engine()->NewJob(JobKind::close, std::static_pointer_cast<CTAClient>(shared_from_this()))->Execute();
}

bool CTAClientMC::IsReady() {
  {
    const std::lock_guard guard(stepLock_);
    if (closing_) return false;
    if (step_ != Step::disconnected) return step_ == Step::ready;
    step_ = Step::opening;
  }
  open();
  return false;
}

bool CTAClientMC::OnCompletion(const std::shared_ptr<CTAOriginJob>& job) {
  std::unique_lock guard(stepLock_);
  if (!started_) return false;
  if ((job->kind() == JobKind::openEx || job->kind() == JobKind::openRpcEx) && step_ == Step::opening) {
    step_ = job->error().failed() ? Step::disconnected : Step::ready;
    return true;
  }
  if (job->kind() != JobKind::closed) return false;
  step_ = Step::disconnected;
  const bool reconnects = !closing_;
  guard.unlock();
  engine()->CheckPointCall(job);
  return reconnects;
}
