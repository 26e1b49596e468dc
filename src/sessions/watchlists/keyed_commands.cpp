// The watch-list service for callers that know it by name only. Lists travel as JSON:
//
//   entries   [["1","600000"],["31","00700"]]     the market may be a number, too
//   groups    [{"Name":"银行","GroupName":"YH"}]
#include "foundation/config/json/json_parser.h"
#include "sessions/watchlists/group_commands.h"

using namespace watchlists;

namespace {

std::string jsonString(const JsonHandle& value) { return std::string(clibJsonGetString(value).view()); }

std::vector<JsonHandle> jsonElements(const std::string& json) {
  const JsonHandle root = clibJsonParseText(json);
  // Anything but an array counts as an empty one. `SetAllGroup` and `AddZxgArr` then change
  // nothing and `Set` gives 0, while `SetAllZXG` refuses it and `Set` gives 1.
  if (clibJsonGetType(root) != JT_ARRAY) return {};
  return {clibJsonChildren(root).begin(), clibJsonChildren(root).end()};
}

Entries entriesOfJson(const std::string& json) {
  Entries entries;
  for (const JsonHandle& pair : jsonElements(json))
    entries.push_back({clibJsonGetInt(clibJsonGetItem(pair, 0)), jsonString(clibJsonGetItem(pair, 1))});
  return entries;
}

// `cloudBytes` stay empty, since the JSON doesn't carry them; `SetAllGroup` fills them in from the
// present index.
GroupRecords groupsOfJson(const std::string& json) {
  GroupRecords groups;
  for (const JsonHandle& group : jsonElements(json))
    groups.push_back({jsonString(clibJsonGetChild(group, "Name")), jsonString(clibJsonGetChild(group, "GroupName"))});
  return groups;
}

// The market is written as a string as well, so a pair reads ["1","600000"], and `entriesOfJson`
// takes it back.
std::string jsonOf(const Entries& entries) {
  const JsonHandle list = clibJsonNewChild(nullptr, {}, JT_ARRAY);
  for (const Entry& entry : entries) {
    const JsonHandle pair = clibJsonNewChild(list, {}, JT_ARRAY);
    for (const std::string& text : {std::to_string(entry.market), entry.code})
      clibJsonAddChild(pair, clibJsonNewString(TClibStr(std::string_view(text))));
  }
  return std::string(clibJsonToText(list).view());
}

std::string jsonOf(const GroupRecords& groups) {
  const JsonHandle list = clibJsonNewChild(nullptr, {}, JT_ARRAY);
  for (const GroupRecord& group : groups) {
    const JsonHandle object = clibJsonNewChild(list, {}, JT_OBJECT);
    clibJsonSetChild(object, "Name", clibJsonNewString(TClibStr(std::string_view(group.name))));
    clibJsonSetChild(object, "GroupName", clibJsonNewString(TClibStr(std::string_view(group.title))));
  }
  return std::string(clibJsonToText(list).view());
}

std::int32_t resultCode(Outcome outcome) { return holdsNow(outcome) ? 0 : 1; }

// For commands that give a name: `taken` and `notFound` become -1, `invalid` -2, `overLimit` and
// `failed` 1, and the rest 0.
std::int32_t namingResultCode(Outcome outcome) {
  if (outcome == Outcome::taken || outcome == Outcome::notFound) return -1;
  return outcome == Outcome::invalid ? -2 : resultCode(outcome);
}

}  // namespace

std::int32_t CSelfStockDS::Set(std::string_view key, const vyr::Values& arguments) {
  const std::string first = vyr::textAt(arguments, 0), second = vyr::textAt(arguments, 1);
  // Built for every key, but used only by those that take a single entry. The arguments "zxg",
  // "600000", 1 mean code 600000 of market 1 in the default group.
  const Entry entry{int(vyr::numberAt(arguments, 2)), second};
  if (key == "CreateGroup") return namingResultCode(CreateGroup(first, second));
  if (key == "ReNameGroup") return namingResultCode(ReNameGroup(first, second));
  if (key == "DelGroup") return resultCode(DelGroup(first));
  if (key == "SetAllGroup") return resultCode(SetAllGroup(groupsOfJson(first)));
  if (key == "CopyGroup") return resultCode(CopyGroup(first, second));
  if (key == "AddZXG") return resultCode(AddZXG(first, entry));
  if (key == "AddZxgArr") return resultCode(AddZxgArr(first, entriesOfJson(second)));
  if (key == "DelZXG") return resultCode(DelZXG(first, entry));
  if (key == "DelAllZXG") return resultCode(DelAllZXG(first, vyr::numberAt(arguments, 1) == 1));
  if (key == "SetAllZXG") return resultCode(SetAllZXG(first, entriesOfJson(second)));
  // Not a result code: 1 means that the entry is there, 0 that it isn't.
  if (key == "ExistZXG") return ExistZXG(first, entry);
  if (key == "ResetZxgData" || key == "InvalidZXGCacheData") {
    ResetZxgData();
    return 0;
  }
  // A key that is no option either goes on to the base class.
  return setOption(key, arguments) ? 0 : CDataServiceBase::Set(key, arguments);
}

// Stores one option and gives false for a key that it doesn't know, which `Set` relies on to pass
// the key on. "GroupName" takes its value from the second argument, the others from the first. A
// run that has started isn't affected, as it was given a copy of the options.
bool CSelfStockDS::setOption(std::string_view key, const vyr::Values& arguments) {
  constexpr std::size_t kLongestUserId = 127;
  const auto number = vyr::numberAt(arguments, 0);
  const std::string text = vyr::textAt(arguments, 0);
  const bool keepsUpEmpty = publicSetting("AllowUpEmpty") == 1;

  const std::lock_guard held(lock_);
  if (key == "GroupName")
    options_.localChange = vyr::numberAt(arguments, 1) != 0;
  else if (key == "IfSyncPri")
    options_.ifSyncPri = number == 1;
  else if (key == "FroceUp")
    options_.forceUp = number != 0;
  else if (key == "MergeDown")
    options_.mergeDown = int(number);
  else if (key == "AllowUpEmpty")
    options_.allowUpEmpty = number != 0;
  else if (key == "AutoSyncPriData")
    options_.autoSyncPriData = number != 0;
  else if (key == "MergedAfterUp")
    options_.mergedAfterUp = number != 0;
  else if (key == "QueryVer")
    options_.queryVer = number != 0;
  else if (key == "Zip")
    options_.zip = number != 0;
  else if (key == "UserID")
    options_.userId = text.substr(0, kLongestUserId);
  else if (key == "OID")
    options_.oid = text;
  else if (key == "AppendParam")
    options_.appendParam = text;
  else if (key == "SetPriPath")
    options_.priPath = text;
  else
    return false;

  // An option that is switched off has no effect on others. Switched on, "FroceUp" and "MergeDown"
  // exclude each other and the later one wins: "FroceUp" 1 sets `mergeDown` to 0, and "MergeDown"
  // 1 after it clears `forceUp`.
  if (number == 0) return true;
  if (key == "FroceUp") options_.mergeDown = 0;
  if (key == "MergeDown") options_.forceUp = false;
  // Automatic synchronisation takes back the permission to upload empty lists, even where the
  // constructor gave it because of `GetQSID`. Only the public setting keeps it. A later
  // "AllowUpEmpty" can grant it again.
  if (key == "AutoSyncPriData" && !keepsUpEmpty) options_.allowUpEmpty = false;
  return true;
}

vyr::Values CSelfStockDS::Get(std::string_view key, const vyr::Values& arguments) {
  const std::string title = vyr::textAt(arguments, 0), filter = vyr::textAt(arguments, 1);
  if (key == "GetAllGroup" || key == "GetGroupNum") {
    const auto groups = GetAllGroup();
    // No values at all mean that the index can't be read; a user without groups gets an empty
    // array or the number 0.
    if (!groups) return {};
    return key == "GetAllGroup" ? vyr::Values{jsonOf(*groups)} : vyr::Values{std::ssize(*groups)};
  }
  if (key == "GetAllZXG" || key == "SelfStockList") {
    const auto entries = GetAllZXG(title);
    // The list was read before, so the caller gets the present state and not the result of the
    // run. The run starts even if the list couldn't be read, and one that is already under way is
    // left alone.
    if (key == "SelfStockList" && client()) Start(0);
    if (!entries) return {};
    return {key == "GetAllZXG" ? jsonOf(*entries) : listText(*entries)};
  }
  if (key == "GetAllZXGNum") return {GetAllZXGNum(title, filter)};
  if (key == "GetGroupItemNum") {
    std::vector<int> markets;
    // The second argument is a JSON array of markets. Without one, `markets` stays empty and the
    // entries of all markets are counted.
    for (const JsonHandle& market : jsonElements(filter)) markets.push_back(clibJsonGetInt(market));
    return {GetGroupItemNum(title, markets)};
  }
  if (key == "IfSyncPending") return {IfSyncPending()};
  return {};
}
