/*
 * Holds the user's folder, the machine text and the receiver of messages behind one lock, and
 * gives out directories with a slash at the end. Values are copied under the lock; creating
 * directories and passing on messages happen after it is released.
 */
#include "bridge/servers/host_information.h"

#include "bridge/core_text.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/safe_path.h"
#include "foundation/text/gbk.h"
#include "platform/base/timers.h"

void CAppInfo::setNoticeReceiver(Callback<int, const QString&> receiver) {
  const std::lock_guard lock(m_lock);
  m_receiver = std::move(receiver);
}

bool CAppInfo::SetUserDir(const QString& userId) {
  const std::string folder = "user_" + userId.toStdString();
  // The id "7" becomes "user_7". After a refusal the former folder stays in use.
  if (userId.isEmpty() || !foundation::isSafeName(folder)) return false;
  const std::lock_guard lock(m_lock);
  m_userFolder = folder;
  return true;
}

void CAppInfo::setMachineInfo(std::string gbk) {
  const std::lock_guard lock(m_lock);
  m_machineInfo = std::move(gbk);
}

std::string CAppInfo::GetHomePath() const { return foundation::appDirectories().home() + "/"; }
std::string CAppInfo::GetLogPath() const { return foundation::appDirectories().log() + "/"; }
std::string CAppInfo::GetTmpPath() const { return foundation::appDirectories().cache() + "/"; }

std::string CAppInfo::GetUserPath() const {
  std::string folder;
  {
    const std::lock_guard lock(m_lock);
    folder = m_userFolder;
  }
  const std::string path = foundation::appDirectories().user(folder) + "/";
  // Runs at each call, so the folder exists before its path is given out; 0700 keeps other users
  // of the machine out.
  clibCreateDirectories(path, 0700);
  return path;
}

std::string CAppInfo::GetMachineInfoText() const {
  const std::lock_guard lock(m_lock);
  return m_machineInfo;
}

void CAppInfo::ShowMessage(std::int32_t kind, std::string_view text) {
  // Messages of other kinds are dropped without a sign.
  if (kind != 100 && kind != 101) return;
  Callback<int, const QString&> receiver;
  {
    const std::lock_guard lock(m_lock);
    receiver = m_receiver;
  }
  // The text is converted here because the view need not outlive this call.
  onMainThread(receiver, int(kind), screenText(text));
}
