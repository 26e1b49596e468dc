#include "sessions/usage/usage_log.h"

#include <fstream>
#include <random>
#include <utility>

#include "foundation/bytes/compressed.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/clock.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/fields.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;
using vyr::numberAt;
using vyr::textAt;

namespace {

constexpr std::string_view kOperationsCall = "UBA:client_op_info", kLoginCall = "UBA:client_login_info";
constexpr std::string_view kBrowsingTime = "RecentBrowsingLastSyncTime";
constexpr std::int64_t kUploadNetwork = 1;  // an unmetered network

std::string digitsOf(std::string text) {
  std::erase_if(text, [](char character) { return character == '-' || character == ':'; });
  return text;
}

JsonHandle newArray() { return clibJsonNewChild(nullptr, {}, JT_ARRAY); }

// A record that was never stored has no page name.
void describe(const JsonHandle& object, const UsageStore::Record& record, bool isStored, const std::string& account,
              const std::string& device) {
  setMember(object, "stay_time", record.stayTime);
  setMember(object, "op_index", record.index);
  setMember(object, "vyrid", record.userId);
  setMember(object, "account", account);
  setMember(object, "op_date", record.date);
  setMember(object, "op_time", record.time);
  setMember(object, "static_info", record.staticInfo);
  setMember(object, "page_id", record.pageId);
  if (isStored) setMember(object, "page_name", record.pageName);
  setMember(object, "func_id", record.functionId);
  setMember(object, "operation", record.operation);
  setMember(object, "op_param", record.parameter);
  setMember(object, "op_num", record.openings);
  setMember(object, "DeviceID", device);
}

}  // namespace

CBehaviorAnalysisSvc::CBehaviorAnalysisSvc(const std::shared_ptr<IMBClient>& client, IAppCore& core,
                                           std::function<std::time_t()> clock)
    : CDataServiceBase(client, core, "BehaviorAnalysisSvc", 0),
      clock_(std::move(clock)),
      state_(core.GetDataCacheCfg()),
      uploads_(core.GetSystemCfg()->GetInt("Public", "BehaviorAnalysisSync") > 0),
      keepsStatistics_(core.GetSystemCfg()->GetInt("Public", "PugCount") == 1),
      windowSeconds_(positiveSetting(core, "Public", "CountGapTime", 1)),
      uploadSeconds_(std::min(positiveSetting(core, "Public", "UpGapTime", 480), 1 << 29)),
      foundNothingAt_(state_->GetInt("Public", "BehaviorAnalysisLastSyncTime")),
      store_(windowSeconds_, state_->GetInt("Public", "BehaviorAnalysisLastMaxID")) {
  if (!uploads_ && !keepsStatistics_) return;
  // So that not all clients upload at the same time.
  uploadSeconds_ += int(std::random_device()() % unsigned(uploadSeconds_));
  file_.emplace(core.GetTmpPath() + "CacheData2.db", [this](Connection& file) { store_.CreateTable(file); });
}

void CBehaviorAnalysisSvc::OnRegistered() {
  if (!file_) return;
  file_->post(UsageStore::removeOpen);
  HearAllSessions();
  if (uploads_) uploadTimer_ = core().SetTimer(uploadSeconds_, sharedAs<IMBTimer>());
  tidyTimer_ = core().SetTimer(windowSeconds_, sharedAs<IMBTimer>());
}

void CBehaviorAnalysisSvc::Shutdown() {
  hasEnded_ = true;
  for (const std::uint32_t timer : {uploadTimer_, tidyTimer_}) core().KillTimer(timer);
  flush();
}

void CBehaviorAnalysisSvc::flush() {
  if (file_) file_->wait();
}

void CBehaviorAnalysisSvc::OnSessionNotify(ISession& loggedIn) {
  if (isQuoteSession(loggedIn)) hasReconnected_ = true;
}

void CBehaviorAnalysisSvc::OnTimer(std::uint32_t timerId) {
  const std::time_t now = clock_();
  if (timerId == uploadTimer_ && now - foundNothingAt_ > uploadSeconds_) UploadBatch();
  if (timerId == tidyTimer_)
    file_->post([this, now](Connection& file) { store_.tidy(file, now, keepsStatistics_ ? windowSeconds_ : 0); });
}

// --- commands ---

std::int32_t CBehaviorAnalysisSvc::Set(std::string_view key, const vyr::Values& arguments) {
  if (!file_) return 0;
  if (key == "RecentBrowsing") return OnRecentBrowsing(textAt(arguments, 0)) ? 0 : 1;
  if (key == "ClientOperInfo") {
    OnClientOperation(arguments);
  } else if (key == "ClientLoginInfo") {
    SendLoginRecord("login", textAt(arguments, 0), textAt(arguments, 2));
  } else if (key == "PCClientOperInfo") {
    OnPCOperation(textAt(arguments, 0));
  } else if (key == "Account") {
    const std::lock_guard held(logLock_);
    account_ = textAt(arguments, 0);
  } else if (key == "Clear") {
    file_->post(UsageStore::removeAll);
  } else {
    return CDataServiceBase::Set(key, arguments);
  }
  return 0;
}

vyr::Values CBehaviorAnalysisSvc::Get(std::string_view key, const vyr::Values& arguments) {
  if (key != "QueryPugByTime" && key != "QueryPugByOpNum") return {};
  const auto order = key == "QueryPugByTime" ? UsageStore::Order::byTime : UsageStore::Order::byOpenings;
  JsonHandle pages = newArray();
  if (file_) file_->post([&](Connection& file) { pages = UsageStore::statistics(file, textAt(arguments, 0), order); });
  flush();
  return {std::string(clibJsonToText(pages).view())};
}

void CBehaviorAnalysisSvc::logOpening(const Operation& operation) {
  const auto user = client();
  file_->post([this, operation, userId = user ? user->GetUserKey() : "", now = clock_()](Connection& file) {
    store_.open(file, operation, userId, now);
  });
}

void CBehaviorAnalysisSvc::logClosing(const Operation& operation) {
  file_->post([this, operation, now = clock_()](Connection& file) { store_.close(file, operation, now); });
}

void CBehaviorAnalysisSvc::OnClientOperation(const vyr::Values& arguments) {
  Operation operation{.functionType = "Phone",
                      .pageId = textAt(arguments, 0),
                      .pageName = textAt(arguments, 1),
                      .functionId = textAt(arguments, 2),
                      .type = textAt(arguments, 4),
                      .parameter = textAt(arguments, 5),
                      .staticInfo = textAt(arguments, 8)};
  if (operation.isCommand()) return logOpening(operation);
  if (openPage_ && !openPageId_.empty() && !openPage_->pageName.empty()) logClosing(*openPage_);
  const std::string former = std::exchange(openPageId_, operation.pageId);
  if (!former.empty() && numberAt(arguments, 7) == 1) operation.pageId = former + '|' + operation.pageId;
  operation.counts = numberAt(arguments, 9) == 1;
  logOpening(openPage_.emplace(operation));
}

void CBehaviorAnalysisSvc::OnPCOperation(std::string_view json) {
  const JsonHandle given = clibJsonParseText(json);
  if (clibJsonGetType(given) != JT_OBJECT) return;
  Operation operation{clibJsonGetText(given, "FuncType"),  clibJsonGetText(given, "PageID"),
                      clibJsonGetText(given, "PageName"),  clibJsonGetText(given, "FuncID"),
                      clibJsonGetText(given, "OperType"),  clibJsonGetText(given, "OperParam"),
                      clibJsonGetText(given, "StaticInfo")};
  if (operation.isCommand()) return logOpening(operation);
  if (operation.functionType == "Login")
    return SendLoginRecord(operation.pageId, operation.functionId, operation.parameter);
  operation.type = "PageChange";
  if (const auto former = openPageOfType_.find(operation.functionType); former != openPageOfType_.end())
    logClosing(former->second);
  logOpening(openPageOfType_[operation.functionType] = operation);
}

// --- to the server ---

std::optional<CBehaviorAnalysisSvc::Sender> CBehaviorAnalysisSvc::sender() {
  const auto user = client();
  if (!user) return std::nullopt;
  const std::string machine = core().GetAppInfo().GetMachineInfoText();
  Sender from{.session = user->GetSession(),
              .userId = user->GetUserKey(),
              .loginAccount = user->GetUserID(),
              .account = {},
              .machine = machine,
              .device = std::string(foundation::leftGbk(clibGetField(machine, 12, ';'), 127)),
              .network = numberAt(core().GetV("GetNetworkStatus"), 0)};
  const std::lock_guard held(logLock_);
  from.account = account_;
  return from;
}

void CBehaviorAnalysisSvc::send(const Sender& from, std::string_view call, const JsonHandle& records,
                                std::uint64_t context) {
  const auto through = from.session.lock();
  if (!through || hasEnded_) return;
  const std::string text(clibJsonToText(records).view());
  if (const JobPtr job = makeNamedJob(*through, call, call == kLoginCall ? text : foundation::compressed(text)))
    SubmitJob(*through, job, context);
}

void CBehaviorAnalysisSvc::SendLoginRecord(const std::string& pageId, const std::string& functionId,
                                           const std::string& parameter) {
  const auto from = sender();
  if (!from) return;
  const JsonHandle facts = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  setMember(facts, "MachineInfo", from->machine);
  setMember(facts, "network_status", from->network);
  setMember(facts, "IfReConnect", hasReconnected_);
  const std::string account = clibJsonGetText(clibJsonParseText(parameter), "account");
  const std::time_t now = clock_();
  file_->post([](Connection&) {},
              [=, this] {
                const JsonHandle records = newArray(), record = clibJsonNewChild(records, {}, JT_OBJECT);
                setMember(record, "op_index", store_.takeIndex());
                setMember(record, "vyrid", from->userId);
                setMember(record, "op_date", digitsOf(clibFormatDate(now)));
                setMember(record, "op_time", digitsOf(clibFormatTime(now)));
                setMember(record, "static_info", clibJsonToText(facts).view());
                setMember(record, "page_id", pageId);
                setMember(record, "func_id", functionId);
                setMember(record, "operation", "1");
                setMember(record, "stay_time", std::int64_t{0});
                setMember(record, "op_param", parameter);
                setMember(record, "account", account.empty() ? from->account : account);
                setMember(record, "DeviceID", from->device);
                for (const auto& [key, stored] :
                     {std::pair("Area", "region"), {"City", "city"}, {"Country", "country"}, {"ISP", "isp"}})
                  setMember(record, key, foundation::leftGbk(state_->GetString("Region", stored), 127));
                send(*from, kLoginCall, records);
              });
}

void CBehaviorAnalysisSvc::UploadBatch() {
  const auto from = sender();
  if (!from || from->network != kUploadNetwork) return;
  const auto records = std::make_shared<std::vector<UsageStore::Record>>();
  file_->post([records](Connection& file) { *records = UsageStore::finished(file); },
              [this, from, records] { sendBatch(*from, *records); });
}

void CBehaviorAnalysisSvc::sendBatch(const Sender& from, const std::vector<UsageStore::Record>& records) {
  if (records.empty()) {
    foundNothingAt_ = clock_();
    state_->SetInt("Public", "BehaviorAnalysisLastSyncTime", int(foundNothingAt_), ILocalCfg::kNoIndex, true);
    return;
  }
  const JsonHandle objects = newArray();
  std::vector<std::int64_t> indexes;
  for (UsageStore::Record record : records) {
    const JsonHandle object = clibJsonNewChild(objects, {}, JT_OBJECT);
    if (indexes.empty()) {
      setMember(object, "machine_info", from.machine);
      setMember(object, "network_status", from.network);
    }
    if (record.userId.empty()) record.userId = from.loginAccount;
    describe(object, record, true, from.account.empty() ? from.loginAccount : from.account, from.device);
    indexes.push_back(record.index);
  }
  std::unique_lock held(logLock_);
  batchIndexes_ = std::move(indexes);
  const std::uint64_t batch = ++batch_;
  held.unlock();
  send(from, kOperationsCall, objects, batch);
}

// Records are deleted only after the server has confirmed them.
void CBehaviorAnalysisSvc::OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t batch) {
  const JsonHandle answer = clibJsonParseText(job.body().substr(0, job.body().find('\0')));
  if (clibJsonGetString(clibJsonGetItem(clibJsonGetItem(answer, 0), 0)).view() != "0") return;
  std::unique_lock held(logLock_);
  if (batch != batch_ || batchIndexes_.empty()) return;
  const std::vector<std::int64_t> indexes = std::exchange(batchIndexes_, {});
  held.unlock();
  const auto isRemoved = std::make_shared<bool>(false);
  file_->post(
      [this, indexes, isRemoved](Connection& file) {
        if (!keepsStatistics_) {
          UsageStore::remove(file, indexes);
          *isRemoved = true;
        }
      },
      [this, first = indexes.front(), isRemoved] {
        state_->SetInt("Public", "BehaviorAnalysisLastSyncPost", int(first), ILocalCfg::kNoIndex, true);
        if (*isRemoved && !hasEnded_) UploadBatch();
      });
}

// --- recent browsing ---

bool CBehaviorAnalysisSvc::OnRecentBrowsing(const std::string& json) {
  if (clibJsonGetType(clibJsonParseText(json)) == JT_NULL) return false;
  if (const auto from = sender())
    file_->post([](Connection&) {}, [this, from, json, now = clock_()] { reportBrowsing(*from, json, now); });
  return true;
}

// The list that was reported last is kept for the rest of the day, so that a restart doesn't report it again.
void CBehaviorAnalysisSvc::reportBrowsing(const Sender& from, const std::string& json, std::time_t now) {
  const std::string path = core().GetTmpPath() + "RecentBrowsingLast.dat";
  if (!browsing_) {
    browsing_.emplace();
    std::string last;
    std::getline(std::ifstream(path, std::ios::binary), last, '\0');
    if (clibTimeToDate(state_->GetInt("Public", kBrowsingTime)) == clibTimeToDate(now))
      browsing_->takeNews(clibJsonParseText(last));
  }
  const auto portions = browsing_->takeNews(clibJsonParseText(json));
  for (const RecentBrowsing::Visits& visits : portions) {
    const JsonHandle objects = newArray();
    for (const RecentBrowsing::Visit& visit : visits)
      describe(clibJsonNewChild(objects, {}, JT_OBJECT),
               {store_.takeIndex(), visit.seconds, 1, 1, from.loginAccount, digitsOf(clibFormatDate(now)), visit.time,
                "", "HQGG", "", "HQGG", visit.security},
               false, from.account.empty() ? from.loginAccount : from.account, from.device);
    send(from, kOperationsCall, objects);
  }
  if (portions.empty()) return;
  state_->SetInt("Public", kBrowsingTime, int(now), ILocalCfg::kNoIndex, true);
  if (foundation::replaceFile(path, json, 0600) != foundation::ReplaceResult::done)
    XLog::shared().write(1, path + " can't be written");
}
