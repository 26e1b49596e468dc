/*
 * Keeps a short history of opened securities. A new entry replaces an equal one, goes to the front
 * and pushes out what exceeds the limit; memory is current at once, while a delayed task writes
 * the file.
 */
#include "ui/shell/groups/recent_stocks.h"

#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

bool isSameListEntry(const QVariantMap& a, const QVariantMap& b) {
  return textOf(a["ZQCODE"]) == textOf(b["ZQCODE"]) && intOf(a["ZQSETCODE"]) == intOf(b["ZQSETCODE"]) &&
         intOf(a["TARGET"]) == intOf(b["TARGET"]);
}

VYRLastedReviewImp::VYRLastedReviewImp()
    : m_path(userFile("zjll.plist")),
      m_array(readStateFile(m_path).toList()),
      m_save([this] { writeStateFile(m_path, m_array); }) {}

void VYRLastedReviewImp::Review(const QVariantMap& entry) {
  m_array.removeIf([&](const QVariant& known) { return isSameListEntry(known.toMap(), entry); });
  m_array.prepend(entry);
  m_array = m_array.mid(0, kMostEntries);
  m_save.ask();
}
