#include "settings/security_names.h"

#include <algorithm>

#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

// A list of lists: code, market number, name.
static const QString kNamesFile = "zqnamecache.plist";
constexpr std::chrono::seconds kPause{5};

ZQNameCache& ZQNameCache::sharedInstance() {
  static ZQNameCache instance;
  return instance;
}

void ZQNameCache::load() {
  m_names.clear();
  for (const QVariant& line : readStateFile(userFile(kNamesFile)).toList()) {
    const QVariantList entry = line.toList();
    if (entry.size() == 3) UpdateZQInfo(entry[0].toString(), unsigned(intOf(entry[1])), entry[2].toString());
  }
  m_changed = false;
}

void ZQNameCache::UpdateZQInfo(const QString& code, unsigned setcode, const QString& name) {
  if (code.isEmpty() || name.isEmpty()) return;
  Entry& entry = m_names[{code, int(setcode)}];
  m_changed = m_changed || entry.name != name;
  entry = {name, ++m_updates};
}

void ZQNameCache::flush(Time now) {
  if (!m_changed || (m_written != Time{} && now - m_written < kPause)) return;
  m_written = now;
  save();
}

bool ZQNameCache::save() {
  if (!m_changed) return true;
  std::vector<std::pair<quint64, QVariant>> lines;
  for (auto entry = m_names.cbegin(); entry != m_names.cend(); ++entry)
    lines.push_back(
        {entry->updated, QVariantList{entry.key().first, QString::number(entry.key().second), entry->name}});
  std::ranges::sort(lines, {}, [](const auto& line) { return line.first; });
  QVariantList list;
  for (const auto& [updated, line] : lines) list.append(QVariant(line));
  m_changed = !writeStateFile(userFile(kNamesFile), list);
  return !m_changed;
}
