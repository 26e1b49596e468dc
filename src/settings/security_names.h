// Names of securities as the quote server gave them, so that a row has its name before the server answers again.
// They outlive the program. Main thread only.
#pragma once

#include <QHash>
#include <QString>
#include <chrono>
#include <utility>
#include <vector>

class ZQNameCache {
 public:
  using Time = std::chrono::steady_clock::time_point;

  static ZQNameCache& sharedInstance();

  ZQNameCache() { load(); }
  ~ZQNameCache() { save(); }
  ZQNameCache(const ZQNameCache&) = delete;
  ZQNameCache& operator=(const ZQNameCache&) = delete;

  void load();
  // Writes what changed, unless the file was written in the last five seconds: a later call does it then, or the end
  // of the program. Cheap enough to follow every answer.
  void flush(Time now = std::chrono::steady_clock::now());
  bool save();

  // Empty when the name isn't known.
  QString GetZQName(const QString& code, unsigned setcode) const { return m_names.value({code, int(setcode)}).name; }
  void UpdateZQInfo(const QString& code, unsigned setcode, const QString& name);

 private:
  struct Entry {
    QString name;
    quint64 updated = 0;  // the file lists the latest last
  };
  QHash<std::pair<QString, int>, Entry> m_names;
  quint64 m_updates = 0;
  bool m_changed = false;
  Time m_written{};
};
