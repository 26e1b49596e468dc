/*
 * Registers the device with the push broker over two sessions that take turns, and forwards pushes
 * into a third that is never connected. Start makes the sessions and connects only the backstage
 * one; after that, the message that ends one step starts the next, coming through Inbox::Notify to
 * OnBackstageMessage or OnLinkMessage. The steps share state_, which handlers on different threads
 * read as a copy from state(), so that stateLock_ isn't held while a session or client is called.
 * A reconnect repeats a session's steps from its first one.
 */
#include "sessions/push/push_channel.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "sessions/messages/calls.h"
#include "sessions/messages/json_object.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;

namespace {

constexpr std::string_view kPushCluster = "10000";
constexpr std::int32_t kSwapOptions = 8, kLinkOptions = 16, kBackstageOptions = 64;
constexpr std::int32_t kLoginStep = 2, kOrdinaryStep = 5;  // types of jobs
constexpr int kDeviceCommand = 10200, kPushBroker = 999;
constexpr int kMachineField = 7, kVersionField = 14;  // of the terminal information
constexpr std::size_t kPushRecordRoom = 4096;

std::shared_ptr<ISession> sessionOfLink(const std::weak_ptr<IMBClient>& link) {
  const auto client = link.lock();
  return client ? client->GetSession() : nullptr;
}

// False when there is no call, no job could be made of it, or the session returned anything but
// SubmitResult::sent.
bool sendStep(const std::shared_ptr<ISession>& session, const std::optional<messages::Call>& call,
              std::int32_t jobType) {
  const JobPtr job = call ? call->makeJob(session) : nullptr;
  if (!job) return false;
  job->setJobType(jobType);
  return session->SubmitJob(job) == SubmitResult::sent;
}

// Null is allowed, because sessionOfLink gives null once the client is gone.
void giveUp(const std::shared_ptr<ISession>& session) {
  if (session) session->OnLoginFail();
}

bool saysConnected(MessageKind kind) { return kind == MessageKind::connected || kind == MessageKind::connectedAgain; }

}  // namespace

// Takes a session's messages on the thread that brings them.
class CTPMSvc::Inbox final : public IMsgNotify {
 public:
  using Handler = void (CTPMSvc::*)(const Message&);
  // The service owns its inboxes through inboxes_, so a strong pointer back to it would keep both
  // alive for ever.
  Inbox(std::weak_ptr<CTPMSvc> service, std::weak_ptr<ISession> session, Handler handler)
      : service_(std::move(service)), session_(std::move(session)), handler_(handler) {}

  void Notify() override {
    // The locked pointers keep the service and the session alive until the handler returns.
    const auto service = service_.lock();
    const auto session = session_.lock();
    const auto message = service && session ? session->PopMessage() : std::nullopt;
    // The handlers read message.job without a test, so a message that has none must stop here.
    if (message && message->job) (*service.*handler_)(*message);
  }

 private:
  const std::weak_ptr<CTPMSvc> service_;
  const std::weak_ptr<ISession> session_;
  const Handler handler_;
};

CTPMSvc::State CTPMSvc::state() const {
  const std::lock_guard held(stateLock_);
  return state_;
}

std::int32_t CTPMSvc::Set(std::string_view key, const vyr::Values& arguments) {
  if (key == "OID") return 0;  // that of "RunParam" counts
  if (key != "RunParam") return CDataServiceBase::Set(key, arguments);
  // Text that can't be parsed stands for an empty object: the call still returns 0 and overwrites
  // all three fields.
  const auto given = messages::JsonObject::parse(vyr::textAt(arguments, 0)).value_or(messages::JsonObject());
  const std::lock_guard held(stateLock_);
  state_.token = given.text("Token");
  state_.oid = given.text("OID");
  // This spelling belongs to the format of "RunParam"; changing it here alone would lose the
  // cluster that callers give.
  state_.clusterId = given.text("ClustreID");
  return 0;
}

std::shared_ptr<ISession> CTPMSvc::GetPushSession() const { return sessionOfLink(state().swap); }

// One field of a text separated by ';'. The machine field may have 32 bytes, one less than the 33
// that OnApplySSOAnswer gives it in the device record; other fields get 31.
std::string CTPMSvc::terminalField(int number) const {
  const TClibStr field = clibGetField(core().GetAppInfo().GetMachineInfoText(), number, ';');
  return std::string(foundation::leftGbk(field, number == kMachineField ? 32 : 31));
}

int CTPMSvc::publicNumber(std::string_view key) const { return core().GetSystemCfg()->GetInt("Public", key); }

std::int32_t CTPMSvc::Start(const std::shared_ptr<IMsgNotify>& listener) {
  // A live link client means that an earlier start went through; the new listener is then ignored.
  if (!state().link.expired()) return 0;
  const Client swap = listener ? core().CreateClient(kSwapOptions, "PushSwapLink") : nullptr;
  if (!swap) return 1;
  swap->GetSession()->Set("PushQueueTag", {1});
  if (!swap->GetSession()->Open(listener, kSwapOptions, kPushCluster)) return 1;
  const Client link = openLink("TPMLink", kLinkOptions, kPushCluster, &CTPMSvc::OnLinkMessage);
  const Client backstage = openLink("BackstageTP", kBackstageOptions, state().clusterId, &CTPMSvc::OnBackstageMessage);
  if (!link || !backstage) return 1;
  {
    // The clients are published only when all three exist. After a failure state_.link is still
    // expired, so a later Start tries again instead of returning 0.
    const std::lock_guard held(stateLock_);
    state_.swap = swap;
    state_.link = link;
    state_.backstage = backstage;
  }
  // This comes last, because the answer to the account check may arrive on another thread and its
  // handler looks up the clients in state_. The link isn't connected here: it waits for that
  // check.
  backstage->GetSession()->Connect();
  return 0;
}

CTPMSvc::Client CTPMSvc::openLink(std::string_view name, std::int32_t options, std::string_view clusterId,
                                  Inbox::Handler handler) {
  const Client client = core().CreateClient(options, name);
  if (!client) return nullptr;
  const auto session = client->GetSession();
  const bool isBackstage = options == kBackstageOptions;
  session->Set("OpenJobName", {isBackstage ? "CTAJob_OpenEx" : "CTAJob_Open"});
  if (isBackstage) {
    session->Set("LazyTimeOut", {10});
    session->Set("UseJobCache", {1});
  }
  session->Set("PushQueueTag", {1});
  session->Set("ClientInfo", {"androidPush", "gPhone", 44, terminalField(kVersionField), 0, "", "", "", 0});
  // inboxes_ keeps the inbox alive as long as the service, whatever the session itself holds on
  // to.
  inboxes_.push_back(std::make_shared<Inbox>(sharedAs<CTPMSvc>(), session, handler));
  return session->Open(inboxes_.back(), options, clusterId) ? client : nullptr;
}

// Used for both sessions, with the user key and account that the backstage check delivered, so it
// must not run before OnCheckUserAnswer has stored them. A client that is gone is passed over.
void CTPMSvc::logIn(const Client& client) const {
  if (!client) return;
  const State now = state();
  client->SetUserInfo(now.userKey, now.account, std::to_string(kPushBroker), 0);
  client->GetSession()->OnLoginOK();
}

// --- the backstage session ---

void CTPMSvc::OnBackstageMessage(const Message& message) {
  // A reconnect counts as well, so each new connection checks the account again with the token and
  // OID set at that time.
  if (saysConnected(message.kind)) {
    const State now = state();
    const auto check =
        messages::Call::record("ACL.checkuser", kPushRecordRoom,
                               {{"LoginType", "2"}, {"Token", now.token}, {"SSOMode", "2"}, {"OID", now.oid}});
    if (!sendStep(message.session, check, kLoginStep)) giveUp(message.session);
  }
  if (message.kind != MessageKind::answer) return;
  if (message.job->name() == "ACL.checkuser") OnCheckUserAnswer(message);
  if (message.job->name() == "SSO:applysso") OnApplySSOAnswer(*message.job);
}

void CTPMSvc::OnCheckUserAnswer(const Message& message) {
  messages::Table answer(*message.job);
  // The job can fail on its way, or arrive well and carry a refusal in its code; both end the
  // login.
  if (message.job->error().failed() || answer.code() != 0) return giveUp(message.session);
  {
    const std::lock_guard held(stateLock_);
    state_.userKey = answer.value(0, "VYRID");
    state_.account = answer.value(0, "ZH");
  }
  // The backstage session is logged in before SendApplySSO may run, since that request goes out as
  // an ordinary step and not as a login step.
  logIn(state().backstage.lock());
  const auto link = sessionOfLink(state().link);
  // An unconnected link gets to SendApplySSO by itself, through its connected message and the
  // touch. One that is connected but not yet logged in may be waiting for this very check, so the
  // request is made here. In any other state nothing is left to do.
  if (link && !link->IsConnected())
    link->Connect();
  else if (link && link->GetState() == SessionState::connected)
    SendApplySSO();
}

// A result other than sent isn't treated as a failure: when the backstage session has to
// reconnect, its account check runs again, and OnCheckUserAnswer finds the link still in the
// connected state and calls this once more.
void CTPMSvc::SendApplySSO() {
  const auto call = messages::Call::record("SSO:applysso", kPushRecordRoom,
                                           {{"LoginType", "10"},
                                            {"MachineID", terminalField(kMachineField)},
                                            {"VendorID", std::to_string(publicNumber("VendorId"))},
                                            {"AppID", std::to_string(publicNumber("AppId"))}});
  sendStep(sessionOfLink(state().backstage), call, kOrdinaryStep);  // an idle one connects, and comes back here
}

void CTPMSvc::OnApplySSOAnswer(const vyr::ulmex::IJob& job) {
  const auto link = sessionOfLink(state().link);
  messages::Table answer(job);
  // The answer came over the backstage session, but it is the link's login that can't go on, so
  // the link is given up.
  if (job.error().failed() || answer.code() != 0) return giveUp(link);
  // The fields follow each other without gaps, so the order of the writes is the layout: 33 + 4 +
  // 4 + 8 + 65 = 114 bytes.
  foundation::ByteWriter device;
  bool fits = device.text(terminalField(kMachineField), 33);
  device.i32(publicNumber("VendorId"));
  device.i32(publicNumber("AppId"));
  // The token that OnDeviceTokenAnswer stored at an earlier registration goes back to the server.
  device.i64(clibStrToLong(core().GetDataCacheCfg()->GetString("TPM", "DeviceToken")));
  // Cut to 64 bytes, one less than the width of the field.
  fits &= device.text(answer.value(0, "Token").substr(0, 64), 65);
  const messages::Call call{"CTAJob_RAW", {{"CmdNo", {kDeviceCommand}}, {"Body", {device.take()}}}};
  if (!fits || !sendStep(link, call, kLoginStep)) giveUp(link);
}

// --- the push server ---

void CTPMSvc::OnLinkMessage(const Message& message) {
  if (message.kind == MessageKind::push || message.kind == MessageKind::kickedOut) {
    // The listener was given to the swap session in Start, so posting there is what brings it the
    // message.
    if (const auto swap = GetPushSession()) swap->PostMessage(message);
  } else if (saysConnected(message.kind)) {
    sendStep(message.session, messages::Call{"CTAJob_InetTouch", {}}, kLoginStep);
  } else if (message.kind == MessageKind::answer && !message.job->error().failed()) {
    // Answers are told apart by the kind of job here, not by name as on the backstage session.
    if (message.job->kind() == vyr::ulmex::JobKind::inetTouch) SendApplySSO();
    if (message.job->kind() == vyr::ulmex::JobKind::raw) OnDeviceTokenAnswer(message);
  }
}

void CTPMSvc::OnDeviceTokenAnswer(const Message& message) {
  foundation::ByteReader in(message.job->body());
  const std::string token = std::to_string(in.u64());
  in.seek(73);
  const bool wantsInformation = in.u8() == 1;
  // One test after the reads covers them all: the flag is at byte 73, so an answer under 74 bytes
  // fails, and no token is stored.
  if (!in.ok()) return giveUp(message.session);
  core().GetDataCacheCfg()->SetString("TPM", "DeviceToken", token, ILocalCfg::kNoIndex, true);

  const State now = state();
  if (wantsInformation) {
    const messages::JsonObject device{{"VYRID", now.userKey}, {"OID", now.oid}, {"PTYPE", 2}, {"PTOKEN", token}};
    // The call takes a JSON array, here with one object. Its result doesn't hold up the login
    // below.
    sendStep(sessionOfLink(now.backstage), messages::Call::named("PUL:update_device_info", '[' + device.json() + ']'),
             kLoginStep);
  }
  logIn(now.link.lock());
}
