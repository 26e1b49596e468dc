#include "sessions/cloud/cloud_sync.h"

#include <chrono>
#include <ctime>

#include "crypto/digest/md5.h"
#include "foundation/system/clock.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "sessions/cloud/sync_task.h"

using namespace cloud;
using namespace messages;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

CCloudSvc::Turn::~Turn() {
  if (!service_.lock_.isOutermost()) return;
  service_.RunTaskQueue();
  if (std::exchange(service_.needsSave_, false)) service_.lock_.defer([&book = service_.book_] { book.save(); });
}

vyr::mobile::ServiceClass CCloudSvc::serviceClass() {
  return vyr::mobile::serviceClass<CCloudSvc>("CCloudSvc", std::string(kName));
}

CCloudSvc::CCloudSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
    : CDataServiceBase(client, core, kName, 0),
      book_(core),
      isIncremental_(publicSetting("UseIncrementalSync") == 1),
      allowsEmpty_(publicSetting("AllowUpEmpty") == 1 || core.GetQSID() == kBrokerWithGroupIds),
      hasLocalChange_(book_.whole().number("Change") != 0) {}

CCloudSvc::~CCloudSvc() = default;

void CCloudSvc::OnRegistered() {
  CDataServiceBase::OnRegistered();
  std::string automatic = publicSetting("AutoSyncPriData") == 1 ? "1" : "0";
  if (const auto own = core().GetService(nullptr, "CfgService"))
    automatic = textAt(own->Get("GetUserCfg", {"Public", "AutoSyncPriData", automatic, "syscfg.json"}), 0, automatic);
  const Turn turn(*this);
  isAutomatic_ = clibAtol(automatic) == 1;
  setTimer(isAutomatic_);
}

void CCloudSvc::SetCurClient(const std::shared_ptr<vyr::mobile::IMBClient>& client) {
  CDataServiceBase::SetCurClient(client);
  if (const auto lists = watchLists()) lists->SetCurClient(client);
}

// --- commands ---

std::int32_t CCloudSvc::Set(std::string_view key, const Values& arguments) {
  const Turn turn(*this);
  if (const std::optional<bool> isDone = runCommand(key, arguments)) return *isDone ? 0 : 1;
  return setOption(key, arguments) ? 0 : CDataServiceBase::Set(key, arguments);
}

// The commands that make tasks; nothing for another key.
std::optional<bool> CCloudSvc::runCommand(std::string_view key, const Values& arguments) {
  const std::string text = textAt(arguments, 0);
  const bool isOn = numberAt(arguments, 0) == 1;
  const int number = int(numberAt(arguments, 1));
  if (key == "SetDataInfo" || key == "SetDataInfoMB") {
    if (key == "SetDataInfoMB" && !isBound()) return false;
    if (auto record = JsonObject::parse(text)) {
      if (key == "SetDataInfoMB") record = JsonObject{{"Content", record->handle()}};
      record->set({{"DataType", kFormula}});
      AddSyncTask(*record, kUpload);
    }
    return Execute(0, "", 0) == 0;
  }
  if (key == "AddSyncTask") {
    const auto record = JsonObject::parse(text);
    return isBound() && record && AddSyncTask(*record, number);
  }
  if (key == "DownAllData" || key == "DownAllDataEx") {
    if (key == "DownAllDataEx") caller_ = std::uint64_t(numberAt(arguments, 3));
    return DownAllData(isOn, number, textAt(arguments, 2)), true;
  }
  if (key == "UpAllData" || key == "UpAllDataEx") {
    if (key == "UpAllDataEx") caller_ = std::uint64_t(numberAt(arguments, 2));
    return UpAllData(isOn, key == "UpAllData" ? number != 0 : number == 1), true;
  }
  if (key == "SetFirstLoginSync") return isOn && isIncremental_ && DownAllData(true, kNotForced), true;
  if (key == "SetRunFirstSync") return SetRunFirstSync(text);
  if (key == "SetDataChangePush") return OnDataChangePush(text), true;
  return std::nullopt;
}

bool CCloudSvc::setOption(std::string_view key, const Values& arguments) {
  constexpr std::size_t kLongestUserId = 63;
  const std::string text = textAt(arguments, 0);
  if (key == "SetPriInfo" || key == "SetPriInfoPC")
    SetPriInfo(text, int(numberAt(arguments, 1)), int(numberAt(arguments, 2)), textAt(arguments, 3),
               textAt(arguments, 4));
  else if (key == "GroupRemoved")
    noteRemoval(text, textAt(arguments, 1));
  else if (key == "SetDownTime")
    downloadTimes_[MakeStatusName(text)] = steadyNow();
  else if (key == "SetSyncDataKey" || key == "PutSyncDataKey")
    uploadTimes_[MakeStatusName(text, int(numberAt(arguments, 1)))] = steadyNow();
  else if (key == "SetRunFirstSyncCmpl")
    firstSynced_.insert(text);
  else if (key == "AnonyClient")
    isAnonymous_ = numberAt(arguments, 0) == 1;
  else if (key == "AutoSyncPriData")
    setAutomatic(numberAt(arguments, 0) == 1);
  else if (key == "ConnectExit")
    ConnectExit();
  else if (key == "UserID")
    userId_ = text.substr(0, kLongestUserId);
  else if (key == "OID")
    tellLists("OID", {oid_ = text});
  else if (key == "AppendParam")
    appendParam_ = text;
  else
    return false;
  return true;
}

Values CCloudSvc::Get(std::string_view key, const Values& arguments) {
  const Turn turn(*this);
  if (key == "AutoSyncPriData") return {isAutomatic_};
  if (key == "LastSyncTime") return {clibFormatDateTime(book_.whole().time("LastSyncTime"))};
  if (key == "LoginSyncCmp") return {loginSyncComplete_};
  if (key == "LocalChange") return {hasLocalChange_};
  if (key == "OnTimeBatchCmp") return {isIdle()};
  if (key == "AllowUpEmpty") allowsEmpty_ = numberAt(arguments, 0) & 1;
  return {};
}

std::int32_t CCloudSvc::Execute(std::int32_t caller, std::string_view name, std::int32_t) {
  const Turn turn(*this);
  caller_ = std::uint64_t(caller);
  if (name != "DirectRet" && !loginSyncStarted_ && isAutomatic_) DownAllData(true, kNotForced);
  return 0;
}

void CCloudSvc::setAutomatic(bool isOn) {
  if (!client()) return;
  isAutomatic_ = isOn;
  if (isOn && !wantsTimer_) hasLocalChange_ = true;
  setTimer(isOn);
  tellLists("AutoSyncPriData", {isOn});
}

// Timers are set outside the lock; one that is no longer wanted by then is killed at once.
void CCloudSvc::setTimer(bool isOn) {
  constexpr std::int32_t kTimerSeconds = 2;
  if (std::exchange(wantsTimer_, isOn) == isOn) return;
  if (!isOn) return lock_.defer([this, id = std::exchange(timerId_, 0)] { core().KillTimer(id); });
  lock_.defer([this] {
    const std::uint32_t id = core().SetTimer(kTimerSeconds, sharedAs<IMBTimer>());
    const Turn turn(*this);
    if (wantsTimer_ && timerId_ == 0)
      timerId_ = id;
    else
      lock_.defer([this, id] { core().KillTimer(id); });
  });
}

// The next user who logs in starts with a download.
void CCloudSvc::ConnectExit() {
  if (!wantsTimer_) return;
  setTimer(false);
  isAnonymous_ = true;
  loginSyncStarted_ = loginSyncComplete_ = false;
  refusedDownloads_ = 0;
  postponedPushes_.clear();
  firstSynced_.clear();
  lock_.defer([this] { CDataServiceBase::SetCurClient(nullptr); });
}

bool CCloudSvc::SetRunFirstSync(const std::string& title) {
  if (equalsIgnoringCase(title, watchlists::kDefaultTitle) || watchlists::isLocalTitle(title)) return false;
  // Before the download that follows the login, a full upload would overwrite the server's copy of this title.
  if (!isBound() || (isAutomatic_ && !loginSyncComplete_)) return false;
  if (title.empty()) return false;
  if (!firstSynced_.insert(title).second) return true;
  return AddSyncTask(uploadRecord(kGroup, title), kUpload);
}

// The timer deletes it from the server. What other devices have put into a renamed group goes to its new title.
void CCloudSvc::noteRemoval(const std::string& title, const std::string& newTitle) {
  if (!isAutomatic_) return;
  for (const std::string& name : book_.statusNames())
    if (book_.item(name).text("MovedTo") == title) book_.item(name).set("MovedTo", newTitle);
  const std::string statusName = MakeStatusName(title, kGroup);
  const StatusNode status = book_.item(statusName);
  book_.noteRemoved(title, status.lineage());
  needsSave_ = true;
  watchlists::GroupRecords synced = syncedGroups();  // one of them may only wait for its list
  const bool isOnServer = !status.text("DataID").empty() || watchlists::findGroup(synced, title) ||
                          isWithin(kEchoSeconds, uploadTimes_, statusName);
  if (!isOnServer) return book_.RemoveStatusEntry(statusName);
  for (const char* key : {"Change", "SyncFailTimes"}) status.set(key, 0);
  status.set("nDelFlage", 1);
  status.set("MovedTo", newTitle);
  hasLocalChange_ = true;
}

// --- sync status ---

void CCloudSvc::SetPriInfo(std::string_view name, int change, int sync, std::string_view file,
                           std::string_view digest) {
  const std::string statusName = MakeStatusName(name);
  const StatusNode status = book_.item(statusName);
  const auto holdsOtherThan = [&](std::string_view expected) {
    const auto bytes = ReadSelfStockFile(file);
    return bytes && MD5HexOfString(*bytes) != expected;
  };
  const bool isOwn = !digest.empty();
  if (change == 1 && isOwn && status.isPending()) return;
  if (change == 1 && !isOwn) {
    const bool isEcho =
        isWithin(kEchoSeconds, downloadTimes_, statusName) && !holdsOtherThan(status.text("LastSyncMD5"));
    if (isEcho) return;
    const auto lists = watchLists();
    if (statusName == kDefaultListStatus && lists ? lists->IfSyncPending() > 0 : !isIdle())
      changedDuringSync_.insert(statusName);
  }
  if (change == 0 && sync == 1) {
    const bool hasChanged = changedDuringSync_.erase(statusName) > 0;
    if (isOwn ? holdsOtherThan(digest) : hasChanged) return;
  }

  // Users edit on the main thread, so only an item's first change is written to the disk at once.
  needsSave_ |= change != 1 || !status.isPending();
  status.set("Change", change);
  status.set("Sync", sync);
  if (!file.empty()) status.set("file", file);
  const std::string now = std::to_string(ServerNow());
  if (change == 1) {
    book_.whole().set("Sync", 0);
    book_.whole().set("Change", 1);
    status.set("LastChangeTime", now);
    for (const char* mark : {"ExceedMax", "SyncFailTimes", "nDelFlage"}) status.set(mark, 0);
    hasLocalChange_ = true;
  }
  if (sync == 1) {
    status.set("FileMD5", digest);
    book_.whole().set("LastSyncTime", now);
    if (status.time("LastChangeTime") == 0) status.set("LastChangeTime", now);
    status.set("SyncFailTimes", 0);
  }
}

// --- what tasks ask ---

std::int64_t CCloudSvc::ServerNow() const {
  const auto through = session();
  const auto now = through ? through->Get("ServerNow") : std::nullopt;
  return now ? clibAtol(*now) : std::time(nullptr);
}

std::int64_t CCloudSvc::steadyNow() const {
  return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

bool CCloudSvc::isWithin(std::int64_t seconds, const Stamps& stamps, std::string_view statusName) const {
  const auto stamp = stamps.find(statusName);
  return stamp != stamps.end() && steadyNow() - stamp->second < seconds;
}

std::string CCloudSvc::userId() const {
  const auto user = client();
  return userId_.empty() && user ? user->GetUserKey() : userId_;
}

std::shared_ptr<CSelfStockDS> CCloudSvc::watchLists() const {
  return std::dynamic_pointer_cast<CSelfStockDS>(core().GetService(nullptr, CSelfStockDS::kName));
}

std::optional<std::string> CCloudSvc::ReadSelfStockFile(std::string_view fileName) const {
  const auto lists = watchLists();
  return lists ? lists->readSyncFile(fileName) : std::nullopt;
}

watchlists::GroupRecords CCloudSvc::groups() const {
  return watchlists::parseIndex(ReadSelfStockFile(watchlists::kIndexFile).value_or("")).groups;
}

bool CCloudSvc::IsKnownBlock(std::string_view title) const {
  watchlists::GroupRecords known = groups();
  return equalsIgnoringCase(title, watchlists::kDefaultTitle) || watchlists::findGroup(known, title);
}

std::string CCloudSvc::BlockDisplayName(std::string_view title) const {
  const auto lists = watchLists();
  return lists && IsKnownBlock(title) ? lists->GetGroupDisplayName(title) : std::string();
}

void CCloudSvc::tellLists(std::string_view key, Values arguments) {
  lock_.defer([this, key, arguments = std::move(arguments)] {
    if (const auto lists = watchLists()) lists->Set(key, arguments);
  });
}

void CCloudSvc::tellUser(std::int32_t kind, std::string text) {
  lock_.defer([this, kind, text = std::move(text)] { core().GetAppInfo().ShowMessage(kind, text); });
}

void CCloudSvc::answerLocally(LocalAnswer answer) {
  lock_.defer([this, answer = std::move(answer)] { PostLocalNotify(answer); });
}
