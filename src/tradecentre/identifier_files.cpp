#include "tradecentre/identifier_files.h"

#include "crypto/digest/md5.h"
#include "foundation/config/ini/ini_cache.h"
#include "foundation/config/keys.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/host.h"
#include "foundation/system/machine_id.h"

namespace tradecentre {

void loadIdentifiers(MachineFacts& machine) {
  const std::optional<std::string> key = foundation::Keys().find("DefaultDesKeyText");
  if (!key) return;
  const auto load = [&](const std::string& name, bool useKeyPiece) {
    return clibLoadMachineIdFile(clibGetSharedDir() + name + ".id", useKeyPiece, "<", ">", *key).value_or(MachineId());
  };
  const std::string user = GetUserName(), folder = clibGetModuleDir();
  const std::string userDigest = MD5HexOfString(user), folderDigest = MD5HexOfString(folder);
  const MachineId device = load(userDigest, true), installation = load(userDigest + folderDigest, true);
  machine.guid = load("terminal", false).text;
  machine.deviceGuid = device.text;
  machine.installationGuid = installation.text;

  constexpr char kNames[] = "terminal-names.ini";
  if (device.isNew) WritePrivateProfileString(user.c_str(), "_", userDigest.c_str(), kNames);
  if (installation.isNew) WritePrivateProfileString(user.c_str(), folderDigest.c_str(), folder.c_str(), kNames);
}

}  // namespace tradecentre
