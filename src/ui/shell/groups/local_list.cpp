/*
 * Holds a flat list of securities in memory, writes it whole after each change and then tells one
 * listener. Entries are matched by code, market and target. The methods whose names end in 3 leave
 * this list alone: they unpack a map and pass it to `VyrZXGManager`, so `zxgChange` doesn't report
 * their changes.
 */
#include "ui/shell/groups/local_list.h"

#include <QFile>
#include <algorithm>

#include "bridge/group_commands.h"
#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"
#include "ui/shell/groups/recent_stocks.h"
#include "ui/shell/groups/stock_groups.h"

namespace {

QVariantList firstLocalList() {
  // An older file that holds no entries gives an empty list, not the two indexes.
  if (const QString older = homeFile("user/zxg.plist"); !older.isEmpty()) return readShippedFile(older).toList();
  return {QVariantMap{{"ZQCODE", "999999"}, {"ZQNAME", "上证指数"}, {"ZQSETCODE", 1}, {"TARGET", 0}},
          QVariantMap{{"ZQCODE", "399001"}, {"ZQNAME", "深证成指"}, {"ZQSETCODE", 0}, {"TARGET", 0}}};
}

}  // namespace

VYRZXGMgr::VYRZXGMgr() : m_path(userFile("zxg_local.plist")) {
  // The file's existence decides, not its content: a list that was emptied on purpose isn't filled
  // again at the next start.
  const bool hasFile = QFile::exists(m_path);
  m_array = hasFile ? readStateFile(m_path).toList() : firstLocalList();
  // An empty first list isn't written, so the next start looks for the older file again.
  if (!hasFile && !m_array.isEmpty()) commit();
}

qsizetype VYRZXGMgr::indexOf(const QVariantMap& entry) const {
  for (qsizetype i = 0; i < m_array.size(); ++i)
    if (isSameListEntry(m_array[i].toMap(), entry)) return i;
  return -1;
}

bool VYRZXGMgr::IsInZXG2(const QString& code, int setcode) const {
  return !code.isEmpty() && std::ranges::any_of(m_array, [&](const QVariant& element) {
    const QVariantMap entry = element.toMap();
    // "TARGET" plays no part here, so this can find a security that `IsInZXG` denies because its
    // target differs.
    return textOf(entry["ZQCODE"]) == code && (setcode == -1 || intOf(entry["ZQSETCODE"]) == setcode);
  });
}

bool VYRZXGMgr::AddZXG(const QVariantMap& entry) {
  if (m_array.size() >= GroupCommands::kMostEntries || IsInZXG(entry)) return false;
  m_array.prepend(entry);
  return commit();
}

bool VYRZXGMgr::DelZXG(const QVariantMap& entry) {
  const qsizetype index = indexOf(entry);
  if (index < 0) return false;
  m_array.removeAt(index);
  return commit();
}

bool VYRZXGMgr::ReplaceZXG(const QVariantList& entries) {
  // Duplicates aren't looked for, unlike in `AddZXG`. `DelZXG` would then remove only the first of
  // them.
  if (entries.size() > GroupCommands::kMostEntries) return false;
  m_array = entries;
  return commit();
}

bool VYRZXGMgr::commit() {
  // The listener hears only of a list that has reached the disk. After a failure the change stays
  // in memory, and the next successful write includes it.
  if (!writeStateFile(m_path, m_array)) return false;
  send(m_notify, &VYRZXGChangeProtocol::zxgChange, m_array);
  return true;
}

bool VYRZXGMgr::IsInZXG3(const QVariantMap& param) const {
  return VyrZXGManager::isInZXG(textOf(param["ZQCODE"]), intOf(param["ZQSETCODE"]), textOf(param["GroupName"]));
}

bool VYRZXGMgr::AddZXG3(const QVariantMap& param) {
  return VyrZXGManager::AddZXG(textOf(param["ZQCODE"]), intOf(param["ZQSETCODE"]), textOf(param["Name"]),
                               textOf(param["GroupName"]));
}

bool VYRZXGMgr::DelZXG3(const QVariantMap& param) {
  // The braces make a list of one key. An empty name thus means the default group, where an empty
  // list would delete nothing.
  return VyrZXGManager::deleteZXGFromGroup({textOf(param["GroupName"])}, textOf(param["ZQCODE"]),
                                           intOf(param["ZQSETCODE"]));
}
