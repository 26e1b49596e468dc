#include "sessions/services/user_configuration.h"

#include "foundation/config/json/json_parser.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/safe_path.h"

using namespace vyr::mobile;
using vyr::textAt;

namespace {

constexpr std::int64_t kCommandDone = 0, kCommandFailed = 1;

std::string withoutNull(const TClibStr& value) {
  return value.view() == "null" || value.view() == "<null>" ? std::string() : std::string(value.view());
}

std::string userSection(std::string_view fileName, std::string_view section) {
  return std::string(fileName) + '/' + std::string(section);
}

TClibStr commandText(const JsonHandle& command, std::string_view key) {
  return clibJsonGetString(clibJsonGetChild(command, key));
}

}  // namespace

std::shared_ptr<ILocalCfg> CCfgService::userValues() {
  return core().GetLocalCfg("UserSetCfg.json", CfgKind::json, core().GetAppInfo().GetUserPath());
}

void CCfgService::SetUserCfg(std::string_view section, std::string_view key, std::string_view value,
                             std::string_view fileName) {
  userValues()->SetString(userSection(fileName, section), key, value, ILocalCfg::kNoIndex, true);
}

std::string CCfgService::GetUserCfg(std::string_view section, std::string_view key, std::string_view otherwise,
                                    std::string_view fileName) {
  return withoutNull(userValues()->GetStringDef(userSection(fileName, section), key, otherwise));
}

std::int32_t CCfgService::Set(std::string_view key, const vyr::Values& arguments) {
  if (key != "SetUserCfg") return CDataServiceBase::Set(key, arguments);
  SetUserCfg(textAt(arguments, 0), textAt(arguments, 1), textAt(arguments, 2), textAt(arguments, 3));
  return 0;
}

vyr::Values CCfgService::Get(std::string_view key, const vyr::Values& arguments) {
  if (key == "CfgData") return runCommand(textAt(arguments, 0));
  if (key != "GetUserCfg") return {};
  return {GetUserCfg(textAt(arguments, 0), textAt(arguments, 1), textAt(arguments, 2), textAt(arguments, 3))};
}

// A relative name means the user's file, or for reading the shipped one while the user has none.
std::shared_ptr<ILocalCfg> CCfgService::fileOf(const JsonHandle& command, bool writes) {
  const int number = clibJsonGetInt(clibJsonGetChild(command, "CfgType"));
  if (number < 0 || number >= int(CfgKind::other)) return nullptr;
  const auto kind = CfgKind(number);
  const std::string name = commandText(command, "RelativeName").ToUTF8();
  const auto below = [&](const std::string& folder, const std::string& path) {
    return foundation::pathBelow(folder, path) ? core().GetLocalCfg(path, kind, folder) : nullptr;
  };

  if (const TClibStr user = commandText(command, "VYRID"); !user.view().empty()) {
    for (const auto& client : core().GetClients())
      if (client->GetUserID() == user.view()) return below(client->GetUserPath(), name);
    return nullptr;
  }
  std::string path = commandText(command, "CfgHomeType").ToUTF8() + name;
  for (const std::string& folder : {core().GetUserPath(), core().GetTmpPath()})
    if (path.starts_with(folder)) return below(folder, path.substr(folder.size()));
  if (path.starts_with(core().GetHomePath())) path.erase(0, core().GetHomePath().size());
  const auto own = foundation::pathBelow(core().GetUserPath(), path);
  if (!own) return nullptr;
  const bool isShipped = !clibFileExists(*own) && foundation::homeFile(path);
  if (isShipped) return writes ? nullptr : core().GetLocalCfg(path, kind);
  return below(core().GetUserPath(), path);
}

vyr::Values CCfgService::runCommand(std::string_view text) {
  const JsonHandle command = clibJsonParseText(text);
  if (clibJsonGetType(command) != JT_OBJECT) return {kCommandDone};
  const bool writes = commandText(command, "OperActive").view() == "Set";
  const auto file = fileOf(command, writes);
  if (!file) return {kCommandFailed};

  const JsonHandle given = clibJsonGetChild(command, "Index"), flush = clibJsonGetChild(command, "Flush");
  const int index = clibJsonGetType(given) == JT_NULL ? ILocalCfg::kNoIndex : clibJsonGetInt(given);
  const TClibStr section = commandText(command, "Path"), key = commandText(command, "Key");
  if (!writes) {
    const bool reloads = clibJsonGetBool(clibJsonGetChild(command, "Reload"));
    return {kCommandDone, withoutNull(file->GetString(section, key, index, reloads))};
  }
  const bool saves = clibJsonGetType(flush) == JT_NULL || clibJsonGetBool(flush);
  return {file->SetString(section, key, commandText(command, "Value"), index, saves) == 0 ? kCommandDone
                                                                                          : kCommandFailed};
}
