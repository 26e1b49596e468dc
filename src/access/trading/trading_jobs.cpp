/*
 * Runs a trading centre's job inside the life of an engine job. The inner job_ decides what to
 * say; BuildRequest starts it, goOn sends its next request or finishes, and ParseAnswer hands it
 * the answer and calls goOn again, so logins and calls of many pages go round several times. The
 * step that needs a key pair leaves this circle and re-enters it through OnOtherCommand. Along the
 * way delivery_ records how far the request got, and OnEnd brings the inner job to the same end
 * and publishes its rows.
 */
#include "access/trading/trading_jobs.h"

#include <algorithm>

#include "access/calls/touch.h"
#include "access/client/peer.h"
#include "access/trading/trading_client.h"
#include "foundation/text/numbers.h"

using namespace vyr::ulmex;
using tradecentre::Cookie;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

struct TradeJobClass {
  JobKind kind;
  CTcJob::Type type;
  std::uint16_t usualFunction;
  bool followsPages = false, speaksLineForm = false;
};

constexpr TradeJobClass kTradeJobClasses[] = {
    {JobKind::tcLogin, CTcJob::Type::login, tradecentre::code::login},
    {JobKind::tcRawCall, CTcJob::Type::rawCall, tradecentre::code::rawCall},
    {JobKind::tcSimpleCall, CTcJob::Type::simpleCall, tradecentre::code::simpleCall},
    {JobKind::tcFunctionCall, CTcJob::Type::functionCall, tradecentre::code::functionCall},
    {JobKind::tcMultiPageCall, CTcJob::Type::functionCall, tradecentre::code::functionCall, true},
    {JobKind::tcMobileLogin, CTcJob::Type::login, tradecentre::code::login, false, true},
    {JobKind::tcMobileSimpleCall, CTcJob::Type::simpleCall, tradecentre::code::simpleCall, false, true},
    {JobKind::tcMobileCall, CTcJob::Type::functionCall, tradecentre::code::functionCall, false, true},
    {JobKind::tcMobileMultiPage, CTcJob::Type::functionCall, tradecentre::code::functionCall, true, true},
};

// The kind must have a row in the table, so a new kind of trading job needs one before it can be
// constructed.
const TradeJobClass& tradeJobClass(JobKind kind) {
  return *std::ranges::find(kTradeJobClasses, kind, &TradeJobClass::kind);
}

constexpr std::int32_t kBadData = 10002, kCentresAreOff = 10003;

// Without a copy: it may be a password.
std::string_view textViewAt(const Values& values, std::size_t index) {
  // The view points into the list of values and is valid only as long as that list is.
  const auto* text = index < values.size() ? std::get_if<std::string>(&values[index]) : nullptr;
  return text ? *text : std::string_view();
}

}  // namespace

CTAJob_TC50::CTAJob_TC50(JobKind kind)
    : CTAOriginJob(kind), job_(tradeJobClass(kind).type), speaksLineForm_(tradeJobClass(kind).speaksLineForm) {
  // Only a default: "FuncID" replaces it later.
  job_.functionId = tradeJobClass(kind).usualFunction;
  job_.followsPages = tradeJobClass(kind).followsPages;
}

// --- parameters ---

// One that doesn't fit marks the set, and the job fails when it starts.
bool CTAJob_TC50::setParameter(std::string_view key, const Values& arguments) {
  CTcParameterSet& set = job_.GetParamSet();
  const auto id = std::uint16_t(numberAt(arguments, 0));
  // The third value is the secure flag of texts and bytes, but the number of decimals for
  // "ParamFloat".
  const std::int64_t number = numberAt(arguments, 1), third = numberAt(arguments, 2);
  const std::string_view text = textViewAt(arguments, 1);
  if (key == "ParamString") return set.SetString(id, text, third != 0), true;
  if (key == "ParamBytes") return set.SetBytes(id, text, third != 0, true), true;
  if (key == "ParamByte") return set.SetByte(id, std::uint8_t(number)), true;
  if (key == "ParamDword") return set.SetDword(id, std::uint32_t(number)), true;
  if (key == "ParamInt" || key == "ParamLong") return set.SetInt(id, std::int32_t(number)), true;
  // {5, "1.25", 2} gives field 5 the value 1.25 with 2 decimals. Without a text the integer is
  // used, so {5, 3, 2} gives 3.
  if (key == "ParamFloat") return set.SetFloat(id, int(third), text.empty() ? double(number) : clibAtof(text)), true;
  return false;
}

bool CTAJob_TC50::Set(std::string_view key, const Values& arguments) {
  const std::int64_t number = numberAt(arguments, 0);
  if (key == "FuncID") return job_.functionId = std::uint16_t(number), true;
  if (key == "FuncType") return job_.functionType = std::uint8_t(number), true;
  // Only slot 0 exists. Another slot gives false at once, without asking the base class.
  if (key == "JobLong") return number == 0 && (jobLong_ = numberAt(arguments, 1), true);
  // For jobs other than logins the key falls through to the base class.
  if (key == "TransRang" && job_.type() == CTcJob::Type::login) {
    job_.firstStep = Cookie(number);
    job_.lastStep = Cookie(numberAt(arguments, 1));
    return true;
  }
  return setParameter(key, arguments) || CTAOriginJob::Set(key, arguments);
}

Values CTAJob_TC50::Get(std::string_view key) const {
  if (key == "JobLong") return {jobLong_};
  if (key == "ResultSetRowNum") return {rowCount_};
  return CTAOriginJob::Get(key);
}

std::string CTAJob_TC50::GetJobIdText() const {
  return "FuncType=" + std::to_string(job_.functionType) + ", FuncID=" + std::to_string(job_.functionId);
}

// --- the way of a job ---

void CTAJob_TC50::OnModelEvent(CTcJob& job, tradecentre::JobEvent event) {
  using enum tradecentre::JobEvent;
  // Completing the inner job here is what ends a partial login: a range up to the keys stops
  // before the login is sent, one up to afterLogin stops right after it. goOn then sees the
  // completed job and finishes.
  if ((event == beforeLogin && job.lastStep == Cookie::keys) ||
      (event == afterLogin && job.lastStep == Cookie::afterLogin))
    job.CompleteOK();
}

void CTAJob_TC50::BuildRequest() {
  const auto client = std::dynamic_pointer_cast<CTAClient5X>(ownClient());
  if (!client || !client->GetTcClient()) return Fail(kCentresAreOff, "PELNO 没有启用");
  // Must come before Run, because it fills the parameters from which the request is made.
  if (speaksLineForm_ && !takeLineForm()) return Fail(kUnreadableAnswer, "MobIX解析失败。");
  job_.Attach(*client->GetTcClient());
  job_.Run();
  goOn();
}

void CTAJob_TC50::goOn() {
  if (job_.IsCompleted()) return finish();
  // When there is no request either, nothing happens and the job stays open.
  if (std::shared_ptr<SkepTransaction> request = job_.TakeRequest()) {
    // Count and delivery are brought up to date before the send, so that the report finds them
    // right.
    ++requestsSent_;
    delivery_ = Delivery::unanswered;
    SendTransaction(*ownPeer(), std::move(request));
  }
}

void CTAJob_TC50::ParseAnswer(CTAPeer& peer, SkepReport& report) {
  // Only a failure of the first request proves that nothing went out. If the request for page 2
  // isn't sent, the centre already has the first, and the job stays unanswered.
  if (report.result == SkepResult::notSent && requestsSent_ == 1) delivery_ = Delivery::notSent;
  JobError error;
  // A false result isn't final yet: a notice from the centre also gives one, and goes on to the
  // inner job as long as the transport itself didn't fail.
  const bool isGood = DecodeAnswer(peer, report, error);
  // The centre's own notices are read by its client.
  const bool isNotice = !report.failed() && error.type == tradecentre::Result::errorNotice;
  if (!isGood && !isNotice) return Fail(error);
  const std::string_view body = peer.family().GetAnswerParts(report.answer->packet).body;
  if (body.empty()) return Fail(kUnreadableAnswer, "数据包错误。");

  // The next step needs a key pair, and generating one would block this thread.
  const auto cookie = Cookie(report.transaction->value);
  const bool needsKeys = cookie == Cookie::serverInformation;
  // Has to precede the handover of the answer, which would otherwise let the inner job go on to
  // the step that needs the keys.
  if (needsKeys) job_.Hold();
  job_.OnAnswerArrived({cookie, report.transaction->command, report.answer->answerCode, body});
  // If the answer has already completed the inner job, for instance by a refusal, no keys are made
  // and goOn finishes.
  if (!needsKeys || job_.IsCompleted()) return goOn();
  if (!prepareKeys(std::static_pointer_cast<CTAOriginJob>(shared_from_this()), ownPeer()))
    Fail(kNoKeyPair, "生成密钥对失败。");
}

// The key pair is there: Run resumes the job held in ParseAnswer. Other commands are ignored.
void CTAJob_TC50::OnOtherCommand(std::int32_t command) {
  if (command != kKeysReady) return;
  job_.Run();
  goOn();
}

void CTAJob_TC50::finish() {
  const tradecentre::Result& result = job_.GetResult();
  // Set before the failure is looked at, so a refusal by the broker also counts as answered.
  if (requestsSent_ > 0 && result.isBrokersAnswer()) delivery_ = Delivery::answered;
  if (result.failed()) return Fail({result.kind, result.code, result.text});
  if (speaksLineForm_) giveLineForm();
  CompleteOK();
}

// Also reached when the engine job fails without the inner job knowing, so the error is passed
// inwards first. The rows are fetched after that, and until then "ResultSetRowNum" gives 0.
void CTAJob_TC50::OnEnd() {
  job_.CompleteWithResult({error().type, error().code, error().info});
  job_.OnJobAnswer();
  record_ = job_.GetResultSet().GetIXCommon();
  rowCount_ = job_.GetResultSet().GetRowNum();
  if (!speaksLineForm_ || !error().failed()) return;
  crypto::wipe(body_);  // it may still be the request
  body_.clear();
}

// --- the line form ---

bool CTAJob_TC50::takeLineForm() {
  CIXCommon request;
  // Only the first line of the request is used.
  const bool isRead = request.LoadFromMOBIX(true, std::to_string(job_.functionId), body_) && request.MoveToLine(1);
  // Wiped before it is cleared, since clear() only resets the length and leaves the characters in
  // memory. This is done for an unreadable request too.
  crypto::wipe(body_);
  body_.clear();
  for (std::size_t column = 0; isRead && column < request.GetFieldNum(); ++column) {
    const std::uint16_t id = request.GetFieldIDAt(column);
    // The form gives just ids and values here, so the secure fields are told by their ids.
    const bool secure = (id >= 134 && id <= 138) || id == 1238 || id == 1239;
    job_.GetParamSet().SetString(id, request.GetItemValueByExtIndex(column).value_or(""), secure);
  }
  return isRead;
}

// Fails the job when there is no good answer to give.
void CTAJob_TC50::giveLineForm() {
  CTcResultSet& answer = job_.GetResultSet();
  const CIXCommon* record = answer.GetIXCommon();
  if (!record && job_.lastStep == Cookie::keys) return;  // such a login has none yet
  // In the line form a negative return code becomes the job's error, with the centre's own code
  // and text; delivery_ stays as finish set it.
  if (answer.GetReturnNo() < 0) return Fail({kEngineError, answer.GetReturnNo(), answer.GetErrmsg()});
  if (record && record->SaveToMIX(false, body_)) return;
  delivery_ = Delivery::unanswered;  // the answer is unreadable, whatever the centre sent
  Fail(kBadData, record ? "数据转换失败" : "数据错误");
}
