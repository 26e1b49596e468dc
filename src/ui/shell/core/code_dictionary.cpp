/*
 * Fills a sorted map from an optional text file and answers searches by walking it from the start.
 * The file is read in the constructor, and again on the notice if the public flag was raised
 * before it came. A search itself never touches the file.
 */
#include "ui/shell/core/code_dictionary.h"

#include <QStringList>

#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/text/gbk.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "ui/shell/core/core_object.h"

CodeDictionary& CodeDictionary::sharedInstance() { return VyrCore::sharedInstance().part<CodeDictionary>(); }

CodeDictionary::CodeDictionary() {
  load();
  NotificationCenter::shared().observe(this, "ACTION_HQDML", &CodeDictionary::OnFxHqDml);
}

void CodeDictionary::OnFxHqDml() {
  // The flag is lowered before the reading, so one raise gives one reload and other notices cost
  // nothing.
  if (std::exchange(m_bdmlflag, false)) load();
}

void CodeDictionary::load() {
  // Cleared ahead of the checks: when the file has gone or isn't UTF-8, the dictionary is empty
  // instead of out of date.
  m_hspydict.clear();
  const auto path = foundation::homeFile("syscfg/hspy.dat");
  const auto text = path ? foundation::readFile(*path) : std::nullopt;
  if (!text || !foundation::isUtf8(*text)) return;
  for (const QString& line : QString::fromStdString(*text).split("\r\n")) {
    const QStringList fields = line.split('|');
    if (fields.size() < 3) continue;
    const Entry entry{intOf(fields[0]), fields[1], fields[2]};
    m_hspydict.insert(QString::number(entry.setcode) + entry.code, entry);
  }
}

QList<CodeDictionary::Entry> CodeDictionary::find(const QString& text, int most) const {
  QList<Entry> found;
  for (const Entry& entry : m_hspydict) {
    // An empty text is a prefix of everything, so it gives the first `most` entries.
    if (found.size() >= most) break;
    if (entry.code.startsWith(text, Qt::CaseInsensitive) || entry.initials.startsWith(text, Qt::CaseInsensitive))
      found.append(entry);
  }
  return found;
}
