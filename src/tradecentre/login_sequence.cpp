// The steps of a login, each after the answer to the one before.
#include "foundation/text/gbk_steps.h"
#include "tradecentre/client.h"
#include "tradecentre/job.h"

using namespace tradecentre;

namespace {

struct LoginStep {
  Cookie step;
  std::string_view progress;  // empty: it asks nothing, the model's callback is told
};
constexpr LoginStep kLoginSteps[] = {
    {Cookie::serverInformation, "获取服务器信息"},
    {Cookie::keys, "和主站协商密钥"},
    {Cookie::beforeLogin, {}},
    {Cookie::login, "校验客户身份"},
    {Cookie::dictionaryInfo, "读取数据字典信息"},
    {Cookie::dictionaryChunk, "获取数据字典"},
    {Cookie::sessionInfo, "交换会话信息(缓存信息)"},
    {Cookie::shareholders, "查询股东列表"},
    {Cookie::banks, "查询银行列表"},
    {Cookie::afterLogin, {}},
};

}  // namespace

void CTcJob::startLogin() {
  // A login that is refused here must not replace the password of the current login.
  if (firstStep == Cookie::none && !mayAsk(Cookie::serverInformation)) return;
  const auto text = [this](std::uint16_t id) {
    return foundation::leftGbk(parameters_.GetString(id).value_or(""), 63);
  };
  client_->SetLoginIdentity(std::uint8_t(parameters_.GetInt(field::accountType, 8)), text(field::account),
                            text(field::password), text(field::secondSecret));
  step_ = firstStep;
  if (step_ != Cookie::none) client_->SetState(ClientState::loggingIn);
  continueLogin();
}

void CTcJob::continueLogin() {
  const ClientState state = client_->GetState();
  if (state != ClientState::loggedOn && state != ClientState::loggingIn && state != ClientState::reconnecting)
    return void(fail(Failure::disconnected));

  for (const auto& [step, progress] : kLoginSteps) {
    if (step <= step_ || !isStepDue(step)) continue;
    if (!progress.empty()) {
      ReportProgress(progress);
      if (!IsCompleted() && mayAsk(step)) askStep(step);
      return;
    }
    step_ = step;
    tell(step == Cookie::beforeLogin ? JobEvent::beforeLogin : JobEvent::afterLogin);
    if (IsCompleted() || holds_ > 0) return;
  }
  client_->RecordSessionUsed();
  CompleteOK();
}

bool CTcJob::isStepDue(Cookie step) const {
  const CTcCliModel& model = client_->model();
  switch (step) {
    case Cookie::beforeLogin:
    case Cookie::afterLogin: return model.settings.loginHooks;
    case Cookie::dictionaryChunk: return download_.has_value();
    case Cookie::sessionInfo: return functionId == function::login;
    case Cookie::shareholders:
    case Cookie::banks: return functionId == function::login && model.m_bInitQueryOn;
    default: return true;
  }
}

void CTcJob::askStep(Cookie step) {
  switch (step) {
    case Cookie::serverInformation: return RequestServerInfo();
    case Cookie::keys: return NegotiateKeys();
    case Cookie::login: return SubmitLogin();
    case Cookie::dictionaryInfo: return RequestDictionaryInfo();
    case Cookie::dictionaryChunk: return DownloadDictionary();
    case Cookie::sessionInfo: return submitCall(CallKind::function, step, 0, function::sessionInfo);
    case Cookie::shareholders: return submitCall(CallKind::function, step, 0, function::shareholders);
    default: return submitCall(CallKind::function, step, 0, function::banks);
  }
}

void CTcJob::OnAnswer(const Packet& answer) {
  step_ = answer.cookie;
  Hold();
  switch (answer.cookie) {
    case Cookie::serverInformation: OnServerInfoAnswer(answer); break;
    case Cookie::keys: OnKeyAnswer(answer); break;
    case Cookie::login: OnLoginAnswer(answer); break;
    case Cookie::dictionaryInfo: OnDictionaryInfoAnswer(answer); break;
    case Cookie::dictionaryChunk: OnDictionaryAnswer(answer); break;
    default: OnLoginQueryAnswer(answer);
  }
  if (download_) step_ = Cookie::dictionaryInfo;  // so that the next chunk is asked for
  Run();
}
