#include "sessions/cloud/sync_status.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "crypto/digest/md5.h"
#include "crypto/secure_random.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/numbers.h"
#include "sessions/core.h"
#include "sessions/messages/json_object.h"
#include "sessions/watchlists/group_index.h"

namespace cloud {
namespace {

using messages::JsonObject;

// A slash in a formula's name would make a node below another one.
std::string nodeKey(std::string_view statusName) {
  return clibReplaceAll(clibReplaceAll(statusName, "%", "%25"), "/", "%2F");
}
std::string nameOfNode(std::string_view key) { return clibReplaceAll(clibReplaceAll(key, "%2F", "/"), "%25", "%"); }

}  // namespace

std::string MakeStatusName(std::string_view title, int dataType) {
  if (dataType != kFormula && title.size() >= 2 && title[title.size() - 2] == '_') return std::string(title);
  if (title == watchlists::kDefaultTitle)
    dataType = kDefaultList;
  else if (title == watchlists::kIndexFile)
    dataType = kGroupIndex;
  return std::string(title) + "_" + std::to_string(dataType == kUnknownType ? kGroup : dataType);
}

bool IsCloudUser(std::string_view userId) {
  return !userId.empty() && userId != "guest" && !userId.starts_with('E') && !userId.starts_with('G') &&
         !userId.starts_with("NA:") && userId.find("VyrAssistantDefaultCloudUser") == std::string_view::npos;
}

std::int64_t StatusNode::time(std::string_view key) const { return clibStrToLong(text(key)); }

bool StatusNode::hasUnsent(std::string_view bytes) const {
  return !bytes.empty() && (number("Change") == 1 || !equalsIgnoringCase(MD5HexOfString(bytes), text("LastSyncMD5")));
}

bool StatusNode::hasSuffered(std::string_view bytes) const {
  const std::string digest = text("FileMD5");
  return number("Change") == 0 && !digest.empty() && !equalsIgnoringCase(MD5HexOfString(bytes), digest);
}

bool StatusNode::comesFrom(std::string_view version, const Lineage& copy) const {
  return text("serverver") == version && lineage().includes(copy);
}

void StatusNode::descendFrom(const Lineage& copy, bool holdsMore) const {
  if (copy.isEmpty()) return;
  Lineage own = holdsMore ? lineage().joined(copy) : copy;
  own.replaces = false;
  set("Lineage", own.text());
}

StatusBook::StatusBook(vyr::mobile::IAppCore& core) : core_(core), file_(core.GetDataCacheCfg()) {}

StatusNode StatusBook::item(std::string_view statusName) const {
  return {*file_, "PriChange/Status/" + nodeKey(statusName)};
}

void StatusBook::workFor(std::string_view userId) const {
  const std::string former = whole().text("User");
  if (!IsCloudUser(userId) || former == userId) return;
  whole().set("User", userId);
  if (former.empty()) return;
  for (const std::string& name : statusNames()) {
    for (const char* key : {"DataID", "serverver", "CurServerVer", "EmptyVer", "Lineage", "Removed"})
      item(name).set(key, "");
    item(name).set("nDelFlage", 0);
    removeSynced(name);
  }
}

// The upload counter belongs to the device, not the item, so it never restarts when the item's status is reset. Whoever
// has met a higher number under the device's name would take its uploads for old ones: it goes on under another.
Lineage StatusBook::nextUpload(std::string_view statusName, bool replaces) const {
  const Lineage held = item(statusName).lineage();
  const std::uint32_t number = std::uint32_t(whole().number("Uploads")) + 1;
  std::string device = whole().text("Device");
  if (device.size() != Lineage::kDeviceLength || held.numberOf(device) >= number) {
    device = crypto::secureRandomText(Lineage::kDeviceLength);
    whole().set("Device", device);
  }
  whole().set("Uploads", int(number));
  return Lineage((replaces ? "!" : "") + device + ':' + std::to_string(number)).joined(held);
}

std::string StatusBook::syncedPath(std::string_view fileName) const {
  return core_.GetAppInfo().GetUserPath() + "LastSync/" + clibMultiByteToUtf8(fileName);
}

std::string StatusBook::lastSynced(std::string_view statusName, std::string_view fileName) const {
  const std::string bytes = foundation::readFile(syncedPath(fileName)).value_or("");
  return equalsIgnoringCase(MD5HexOfString(bytes), item(statusName).text("LastSyncMD5")) ? bytes : std::string();
}

std::string StatusBook::commonVersion(std::string_view statusName, std::string_view fileName, std::string_view local,
                                      const Lineage& copy) const {
  return item(statusName).hasSuffered(local) ? std::string() : commonVersion(statusName, fileName, copy);
}

std::string StatusBook::commonVersion(std::string_view statusName, std::string_view fileName,
                                      const Lineage& copy) const {
  return item(statusName).isOvertakenBy(copy) ? std::string() : lastSynced(statusName, fileName);
}

// A copy that can't be kept doesn't match the digest: nothing counts as removed then, which loses nothing.
void StatusBook::noteSynced(std::string_view statusName, std::string_view fileName, const std::string& bytes) const {
  item(statusName).set("LastSyncMD5", MD5HexOfString(bytes));
  const std::string path = syncedPath(fileName);
  if (!clibCreateDirectories(std::filesystem::path(path).parent_path(), 0700) ||
      foundation::replaceFile(path, bytes) != foundation::ReplaceResult::done)
    XLog::shared().write(1, "The synchronised version of a list can't be kept");
}

void StatusBook::removeSynced(std::string_view statusName) const {
  if (const std::string file = item(statusName).text("file"); watchlists::isSafeTitle(file))
    std::remove(syncedPath(file).c_str());
}

StatusNode StatusBook::index() const { return item(MakeStatusName(watchlists::kIndexFile)); }
std::string StatusBook::removedGroups() const { return index().text("Removed"); }

void StatusBook::noteRemoved(const std::string& title, const Lineage& known) const {
  constexpr std::size_t kMostTitles = 40;
  const JsonObject former = JsonObject::parse(removedGroups()).value_or(JsonObject());
  JsonObject all;
  std::size_t left = clibJsonChildren(former.handle()).size();
  for (const JsonHandle& group : clibJsonChildren(former.handle()))
    if (const std::string key(clibJsonGetKey(group)); left-- < kMostTitles && key != title)
      all.set({{key, former.text(key)}});
  all.set({{title, known.joined(Lineage(former.text(title))).text()}});
  index().set("Removed", all.json());
}

void StatusBook::joinRemovedGroups(std::string_view json) const {
  const auto groups = JsonObject::parse(json);
  if (!groups) return;
  for (const JsonHandle& group : clibJsonChildren(groups->handle())) {
    const std::string title(clibJsonGetKey(group));
    noteRemoved(title, Lineage(groups->text(title)));
  }
}

bool StatusBook::wasRemovedUnseen(const std::string& title) const {
  const auto groups = JsonObject::parse(removedGroups());
  return groups && groups->has(title) &&
         !Lineage(groups->text(title)).includes(item(MakeStatusName(title, kGroup)).lineage());
}

std::vector<std::string> StatusBook::statusNames() const {
  const JsonHandle nodes = clibJsonParseText(whole().text("Status"));
  std::vector<std::string> names;
  for (const JsonHandle& node : clibJsonChildren(nodes))
    if (clibJsonGetCount(node) > 0) names.push_back(nameOfNode(clibJsonGetKey(node)));
  return names;
}

// An emptied node reads as missing. It isn't removed, because others may write to the file meanwhile.
void StatusBook::RemoveStatusEntry(std::string_view statusName) const {
  removeSynced(statusName);
  file_->RemoveItem("PriChange/Status", nodeKey(statusName));
}

void StatusBook::save() const {
  if (file_->Save() != 0) XLog::shared().write(1, "The state of the synchronisation can't be saved");
}

}  // namespace cloud
