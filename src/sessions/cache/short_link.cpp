#include "sessions/cache/short_link.h"

#include <utility>

#include "foundation/text/fields.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;

std::shared_ptr<CShortLink> CShortLink::Open(IAppCore& core, Setup setup) {
  constexpr std::int32_t kShortConnection = 0x40, kClientType = 44;
  const auto session = core.GetSessionManager().CreateSession(setup.sessionName, false);
  if (!session) return nullptr;
  const auto link = std::make_shared<CShortLink>(session, setup);
  const std::string version(clibGetField(core.GetAppInfo().GetMachineInfoText(), 14, ';').view());
  session->Set("OpenJobName", {setup.touches ? "CTAJob_OpenEx" : "CTAJob_Open"});
  session->Set("LazyTimeOut", {setup.idleSeconds});
  session->Set("UseJobCache", {0});
  session->Set("PushQueueTag", {1});
  session->Set("ClientInfo", {"ShortLink", core.GetDeviceName(), kClientType, version, 0, "", "", "", 0});
  if (!session->Open(link, kShortConnection, setup.clusterId)) {
    session->Close(true);
    return nullptr;
  }
  if (setup.hostId.empty()) {
    session->Set("UseBalance", {1});
  } else {
    session->Set("ShortLink");
    session->GetClient()->Set("HaveBalance", {0});
    session->Set("HostID", {setup.hostId});
  }
  return link;
}

bool CShortLink::isBusy() const {
  const std::lock_guard held(lock_);
  return carried_.has_value();
}

bool CShortLink::isDead() const {
  const bool isLost = session_->HasLoggedIn() && !session_->IsConnected();
  const std::lock_guard held(lock_);
  return hasEnded_ || isLost;
}

int CShortLink::rest(int seconds) {
  const std::lock_guard held(lock_);
  return restedSeconds_ = carried_ ? 0 : restedSeconds_ + seconds;
}

bool CShortLink::Send(const SessionMessage& original) {
  const vyr::ulmex::IJob& job = *original.job;
  const bool isQuote = functionOf(job) != 0;
  const JobPtr copy = isQuote ? makeQuoteJob(*session_, std::string(job.body()), targetOf(job))
                              : makeNamedJob(*session_, job.name(), std::string(job.body()));
  if (!copy) return false;
  if (isQuote) {
    copy->Set("ReqNo", {functionOf(job)});
    copy->Set("NoTouch", {1});
  }
  {
    const std::lock_guard held(lock_);
    if (carried_ || hasEnded_) return false;
    carried_ = {original, copy};
    restedSeconds_ = 0;
  }
  isWorking() ? sendCopy() : Connect();
  return true;
}

void CShortLink::sendCopy() {
  std::unique_lock held(lock_);
  if (!carried_ || std::exchange(carried_->isSent, true)) return;
  const JobPtr copy = carried_->copy;
  held.unlock();
  session_->Set("LastExecTime");
  copy->Execute();
}

void CShortLink::Notify() {
  while (const auto message = session_->PopMessage()) {
    switch (message->kind) {
      case MessageKind::connected:
      case MessageKind::connectedAgain:
        session_->OnLoginOK();
        setup_.connected(session_->GetClient()->hostId());
        sendCopy();
        break;
      case MessageKind::answer: CompletePending(*message->job); break;
      case MessageKind::exitComplete: CancelPending("链接退出"); break;
      case MessageKind::connectionLost:
        if (!session_->HasLoggedIn()) setup_.connected(std::nullopt);
        CancelPending("短链接连接失败");
        break;
      default: break;
    }
  }
}

void CShortLink::CompletePending(const vyr::ulmex::IJob& copy) {
  std::unique_lock held(lock_);
  if (!carried_ || carried_->copy.get() != &copy) return;
  const SessionMessage original = std::exchange(carried_, {})->original;
  held.unlock();
  if (copy.error().failed())
    failJob(original, copy.error());
  else
    answerJob(original, std::string(copy.body()));
}

void CShortLink::CancelPending(std::string_view reason) {
  constexpr std::int32_t kLinkFailed = 20004;
  std::unique_lock held(lock_);
  hasEnded_ = true;
  const auto carried = std::exchange(carried_, {});
  held.unlock();
  if (carried) failJob(carried->original, {kServiceError, kLinkFailed, gbkOf(reason)});
}

void CShortLink::Close(std::string_view reason) {
  CancelPending(reason);
  session_->Close(true);
}
