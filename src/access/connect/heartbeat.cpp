/*
 * Decides when a connection needs a heartbeat or counts as dead, and carries out the jobs around
 * its end. Jobs that ask the server build a request, send it and complete when the answer has been
 * decoded; event jobs take a report that is already there and complete at once. How the messages
 * look is left to the client's builders and parsers, so these jobs deal with order and failure
 * alone.
 */
#include "access/connect/heartbeat.h"

#include "access/client/cluster_client.h"
#include "access/client/peer.h"
#include "access/engine/engine_settings.h"

using namespace vyr::ulmex;

namespace vyr::ulmex {

HeartbeatNeeds heartbeatNeeds(const HeartbeatSettings& settings, std::chrono::steady_clock::duration sinceHeartbeat,
                              std::chrono::steady_clock::duration sinceSent,
                              std::chrono::steady_clock::duration sinceReceived, bool hasQueue) {
  // With a span of 30 seconds and onIdle, a packet sent 10 seconds ago postpones the heartbeat;
  // without onIdle just the last heartbeat counts.
  const bool due = (settings.onIdle ? sinceSent : sinceHeartbeat) >= settings.span;
  // Being dead doesn't depend on a heartbeat being due or held back by the queue. A span of 30
  // seconds gives 61 seconds of silence; the extra second leaves room for an answer to the second
  // heartbeat.
  return {.heartbeat = due && !(settings.noQueue && hasQueue),
          .isDead = !settings.keepSilent && sinceReceived >= 2 * settings.span + std::chrono::seconds(1)};
}

}  // namespace vyr::ulmex

CTAJob_HeartBeat::CTAJob_HeartBeat(std::shared_ptr<CTAPeer> peer)
    : CTAOriginJob(JobKind::heartBeat), beating_(std::move(peer)) {}

void CTAJob_HeartBeat::BuildRequest() {
  // The client may have another connection by now, which has its own heartbeat.
  if (ownPeer() != beating_) return Fail(kNotConnected, "连接未建立");
  auto request = ownClient()->HeartBeatRequestBuilder(*beating_);
  if (!request) return Fail(kNoTransaction, "事务内存不足。");
  SendTransaction(*beating_, std::move(request), skep_flag::urgent);
}

void CTAJob_HeartBeat::ParseAnswer(CTAPeer& peer, SkepReport& report) {
  JobError error;
  if (!DecodeAnswer(peer, report, error)) return Fail(error);
  ownClient()->HeartBeatAnswerParser(peer.family().GetAnswerParts(report.answer->packet).body);
  CompleteOK();
}

// Uses the connection kept since the job was made, not the client's present one, which may be
// another by now.
void CTAJob_HeartBeat::OnEnd() { beating_->EndHeartbeat(); }

void CTAJob_Close::BuildRequest() {
  const std::shared_ptr<CTAPeer> peer = ownPeer();
  // A connection that is still being made, or has no session, has nothing to tell the server.
  const bool isOpen = peer && peer->GetState() == SkepState::connected && ownClient()->IsSessionOpen();
  if (!isOpen) {
    CompleteOK();
  } else if (auto request = ownClient()->CloseRequestBuilder(*peer)) {
    SendTransaction(*peer, std::move(request));
  } else {
    Fail(kNoTransaction, "事务内存不足。");
  }
}

void CTAJob_Close::ParseAnswer(CTAPeer& peer, SkepReport& report) {
  JobError error;
  // A refusal fails the job, yet the connection ends all the same through OnEnd.
  if (!DecodeAnswer(peer, report, error)) return Fail(error);
  ownClient()->CloseAnswerParser(peer.family().GetAnswerParts(report.answer->packet).body);
  CompleteOK();
}

// Done regardless of the server's answer.
void CTAJob_Close::OnEnd() {
  if (const auto peer = ownPeer()) peer->Abort(skepError(skep_error::closedByUser));
}

void CTAJob_CloseEx::BuildRequest() {
  if (const auto peer = ownPeer()) peer->Abort(skepError(skep_error::closedByUser));
  CompleteOK();
}

void CTAJob_Closed::TakeEvent(CTAPeer& peer, SkepReport& report) {
  // The client is told first, so that its state is up to date before the failure is reported. When
  // it returns false, this job sets no result.
  if (!ownClient()->OnDisconnected(peer)) return;
  Fail(transportError(report));
}

void CTAJob_Pushing::TakeEvent(CTAPeer& peer, SkepReport& report) {
  JobError error;
  if (!DecodeAnswer(peer, report, error)) return Fail(error);
  const AnswerParts parts = peer.family().GetAnswerParts(report.answer->packet);
  command_ = report.answer->answerCode;
  fragment_ = report.answer->percent;
  option_ = parts.option;
  body_ = parts.body;
  // Runs after the fields are set, because overrides of ReadBody rely on them, and before the job
  // completes, so that listeners find the body read.
  ReadBody();
  CompleteOK();
}

vyr::Values CTAJob_Pushing::Get(std::string_view key) const {
  // 0 until a packet has been decoded.
  return key == "LastCmdNo" ? vyr::Values{command_} : CTAEventJob::Get(key);
}
