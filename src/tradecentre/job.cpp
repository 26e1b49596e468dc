#include "tradecentre/job.h"

#include "foundation/bytes/byte_reader.h"
#include "tradecentre/client.h"

using namespace tradecentre;

void CTcJob::Attach(CTcClient& client) {
  const auto held = client.Lock();
  client_ = &client;
  peer_ = client.GetTcPeer();
}

// --- running ---

void CTcJob::Hold() {
  if (holds_ >= 0) ++holds_;
}

void CTcJob::Run() {
  const auto held = client_->Lock();
  if (holds_ <= 0 || --holds_ > 0 || IsCompleted()) return;
  if (step_ != Cookie::none) return continueLogin();
  if (!peer_) return void(fail(Failure::disconnected));
  if (!std::exchange(hasStarted_, true)) tell(JobEvent::firstRun);
  if (holds_ == 0 && !IsCompleted()) start();
}

void CTcJob::start() {
  resultSet_.Prepare(type_ == Type::functionCall && parameters_.GetInt(field::singleRequest) != 0);
  switch (type_) {
    case Type::login: return startLogin();
    case Type::heartbeat: return SendHeartbeat();
    case Type::rawCall: return SubmitRawCall();
    case Type::simpleCall:
      client_->SetState(ClientState::loggingIn);
      return submitCall(CallKind::simple, Cookie::simpleCall, functionType, functionId);
    case Type::functionCall: return submitCall(CallKind::function, Cookie::functionCall, functionType, functionId);
    case Type::pushed: return;
  }
}

void CTcJob::tell(JobEvent event) {
  if (const auto& callback = client_->model().jobCallback) callback(*this, event);
}

void CTcJob::send(const CTcPeer::Request& request) {
  CTcPeer::Request sent = request;
  sent.isEnciphered = request.isEnciphered && client_->model().settings.usesSessionCipher;
  if (!IsCompleted()) request_ = peer_->NewTransaction(sent);
}

// A user's call needs a login; whatever else has a record belongs to one that is under way.
bool CTcJob::mayAsk(Cookie cookie) {
  const ClientState state = client_->GetState();
  if (cookie == Cookie::functionCall && state != ClientState::loggedOn) return fail(resultOf(state));
  if (cookie != Cookie::functionCall && state != ClientState::loggingIn && state != ClientState::reconnecting)
    return fail(Failure::busy);
  return peer_ == client_->GetTcPeer() || fail(Failure::noPeer);
}

// --- answers ---

void CTcJob::OnAnswerArrived(const Packet& answer) {
  const auto held = client_->Lock();
  if (IsCompleted() || !CheckAnswer(answer)) return;
  switch (type_) {
    case Type::login: return OnAnswer(answer);
    case Type::heartbeat: return CompleteOK();
    case Type::rawCall: return OnRawCallAnswer(answer);
    case Type::simpleCall: return OnSimpCallAnswer(answer);
    case Type::functionCall: return OnFuncCallAnswer(answer);
    case Type::pushed: return;
  }
}

// An error notice: u8 protocol flags, i32 code at 16, text at 22.
bool CTcJob::CheckAnswer(const Packet& answer) {
  if (peer_ != client_->GetTcPeer()) return fail(Failure::dirty);
  if (answer.code == answer.requestCode) return true;
  if (answer.code != code::errorNotice) return fail(Failure::unknownNotice);
  foundation::ByteReader in(answer.body);
  const std::uint8_t flags = in.u8();
  in.seek(16);
  const std::int32_t error = in.i32();
  in.seek(22);
  if (!in.ok()) return fail(Failure::cannotUnpack);
  client_->AddProtocolFlags(flags);
  return fail({Result::errorNotice, error, std::string(in.text(in.left()))});
}

// --- the end ---

void CTcJob::CompleteWithResult(Result result) {
  if (IsCompleted()) return;
  result_ = std::move(result);
  request_ = nullptr;
}

bool CTcJob::fail(Result result) {
  CompleteWithResult(std::move(result));
  return false;
}

void CTcJob::OnJobAnswer() {
  if (client_ && holds_ >= 0) {
    const auto held = client_->Lock();
    const bool wasOutOfTurn = result_->kind == Result::clientError && result_->code == kWrongState;
    if (type_ == Type::login && !wasOutOfTurn && peer_ && peer_ == client_->GetTcPeer()) endLogin();
    if (type_ == Type::functionCall && functionType == 0 && functionId == function::changePassword) takeNewPassword();
    tell(JobEvent::completed);
  }
  holds_ = -1;
  parameters_.Clear();
  peer_ = nullptr;
}

void CTcJob::endLogin() {
  client_->SetState(result_->failed() ? ClientState::loginFailed : ClientState::loggedOn);
  if (!result_->failed()) return;
  client_->AttachPeer(nullptr);
  peer_->transport().Abort(skepError(skep_error::closedByUser));
}

void CTcJob::takeNewPassword() {
  CIXCommon* answer = resultSet_.GetIXCommon();
  if (result_->failed() || !answer || answer->GetReturnNo() < 0) return;
  const std::optional<std::string_view> password = parameters_.GetString(field::newPassword);
  if (password && !(client_->identity().options & ClientIdentity::kKeepsOldPassword)) client_->SetPassword(*password);
  client_->SetSessionText(*answer);
}
