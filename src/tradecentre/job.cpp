#include "tradecentre/job.h"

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
  if (connectsItself && !hasStarted_ && !beginConnecting()) return;
  if (!peer_ && !connectsItself && type_ != Type::logout) return void(fail(Failure::disconnected));
  if (!std::exchange(hasStarted_, true))
    tell(JobEvent::firstRun);
  else if (client_->model().settings.reportsReruns)
    tell(JobEvent::rerun);
  if (holds_ > 0 || IsCompleted()) return;
  wishesToConnect_ = connectsItself;
  if (!connectsItself) start();
}

bool CTcJob::beginConnecting() {
  const ClientState state = client_->GetState();
  if (type_ == Type::connect && state != ClientState::notConnected) return fail(Failure::notEmpty);
  if (auto objection = objectionToLogin(state)) return fail(std::move(*objection));
  client_->SetState(type_ == Type::reconnect ? ClientState::reconnecting : ClientState::loggingIn);
  return true;
}

void CTcJob::OnConnected() {
  Attach(*client_);
  const auto held = client_->Lock();
  start();
}

void CTcJob::ReportProgress(std::string_view utf8) {
  const auto held = client_->Lock();
  progress_ = TClibStr::FromUTF8(utf8).view();
  tell(JobEvent::progress);
}

void CTcJob::Logout() {
  const bool wasLoggedOn = client_->GetState() == ClientState::loggedOn;
  client_->SetState(ClientState::loggingOff);
  if (!wasLoggedOn || !peer_ || !client_->model().settings.callsLogout) return CompleteOK();
  submitCall(CallKind::function, Cookie::logout, 0, function::logout);
}

void CTcJob::start() {
  resultSet_.Prepare(type_ == Type::functionCall && parameters_.GetInt(field::singleRequest) != 0);
  switch (type_) {
    case Type::login: return startLogin();
    case Type::reconnect: return continueLogin();
    case Type::logout: return Logout();
    case Type::systemNotice: return RequestSystemNotice();
    case Type::branchNotice: return RequestBranchNotice();
    case Type::heartbeat: return SendHeartbeat();
    case Type::rawCall: return SubmitRawCall();
    case Type::simpleCall:
      client_->SetState(ClientState::loggingIn);
      return submitCall(CallKind::simple, Cookie::simpleCall, functionType, functionId);
    case Type::functionCall: return submitCall(CallKind::function, Cookie::functionCall, functionType, functionId);
    case Type::connect:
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

// A user's call needs a completed login; any other request with a record is part of a login in progress.
bool CTcJob::mayAsk(Cookie cookie) {
  const ClientState state = client_->GetState();
  if (cookie == Cookie::functionCall && checksState && state != ClientState::loggedOn) return fail(resultOf(state));
  if (cookie != Cookie::functionCall && cookie != Cookie::logout && state != ClientState::loggingIn &&
      state != ClientState::reconnecting)
    return fail(Failure::busy);
  return peer_ == client_->GetTcPeer() || fail(Failure::noPeer);
}

// --- answers ---

void CTcJob::OnAnswerArrived(const Packet& answer) {
  const auto held = client_->Lock();
  if (type_ == Type::logout) return CompleteOK();  // whatever the centre says
  if (IsCompleted() || !CheckAnswer(answer)) return;
  switch (type_) {
    case Type::login:
    case Type::reconnect: return OnAnswer(answer);
    case Type::systemNotice:
    case Type::branchNotice: resultSet_.SetRawContent(0, answer.body); return CompleteOK();
    case Type::heartbeat: return CompleteOK();
    case Type::rawCall: return OnRawCallAnswer(answer);
    case Type::simpleCall: return OnSimpCallAnswer(answer);
    case Type::functionCall: return OnFuncCallAnswer(answer);
    default: return;
  }
}

bool CTcJob::CheckAnswer(const Packet& answer) {
  if (peer_ != client_->GetTcPeer()) return fail(Failure::dirty);
  std::optional<Result> refusal = refusalOf(answer, *client_);
  return !refusal || fail(std::move(*refusal));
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
    if (connectsItself)
      endConnecting();
    else if (type_ == Type::login && !wasOutOfTurn && peer_ && peer_ == client_->GetTcPeer())
      endLogin();
    if (type_ == Type::logout && hasStarted_) {
      client_->SetState(ClientState::loggedOff);
      dropConnection();
    }
    if (type_ == Type::functionCall && functionType == 0 && functionId == function::changePassword) takeNewPassword();
    tell(JobEvent::completed);
  }
  holds_ = -1;
  parameters_.Clear();
  peer_ = nullptr;
}

// This job updates the client's state, unless it was refused at its start or a logout happened meanwhile.
void CTcJob::endConnecting() {
  const ClientState state = client_->GetState();
  if (!hasStarted_ || state == ClientState::loggingOff || state == ClientState::loggedOff) return;
  if (type_ == Type::connect) return client_->SetState(ClientState::notConnected);
  if (!result_->failed() && !client_->GetTcPeer()) return client_->SetState(ClientState::broken);
  endLogin();
}

void CTcJob::endLogin() {
  const ClientState failed = type_ == Type::reconnect ? ClientState::reconnectFailed : ClientState::loginFailed;
  client_->SetState(result_->failed() ? failed : ClientState::loggedOn);
  if (result_->failed()) dropConnection();
}

void CTcJob::dropConnection() {
  const std::shared_ptr<CTcPeer> peer = client_->GetTcPeer();
  client_->AttachPeer(nullptr);
  if (peer) peer->transport().Abort(skepError(skep_error::closedByUser));
}

bool CTcJob::MergeResult(CTcJob& other) {
  const auto hasSucceeded = [](const CTcJob& job) { return job.result_ && !job.result_->failed(); };
  return hasSucceeded(*this) && hasSucceeded(other) && resultSet_.MergeFrom(other.resultSet_);
}

void CTcJob::takeNewPassword() {
  CIXCommon* answer = resultSet_.GetIXCommon();
  if (result_->failed() || !answer || answer->GetReturnNo() < 0) return;
  const std::optional<std::string_view> password = parameters_.GetString(field::newPassword);
  if (password && !(client_->identity().options & ClientIdentity::kKeepsOldPassword)) client_->SetPassword(*password);
  client_->SetSessionText(*answer);
}
