#include "ui/shell/groups/recent_stocks.h"

#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

bool isSameListEntry(const QVariantMap& a, const QVariantMap& b) {
  return textOf(a["ZQCODE"]) == textOf(b["ZQCODE"]) && intOf(a["ZQSETCODE"]) == intOf(b["ZQSETCODE"]) &&
         intOf(a["TARGET"]) == intOf(b["TARGET"]);
}

VYRLastedReviewImp::VYRLastedReviewImp() : m_path(userFile("zjll.plist")), m_array(readStateFile(m_path).toList()) {}

void VYRLastedReviewImp::Review(const QVariantMap& entry) {
  m_array.removeIf([&](const QVariant& known) { return isSameListEntry(known.toMap(), entry); });
  m_array.prepend(entry);
  m_array = m_array.mid(0, kMostEntries);
  m_isChanged = true;
  if (m_pause) return;
  save();
  m_pause = every(5.0, this, &VYRLastedReviewImp::OnPauseOver);
}

void VYRLastedReviewImp::OnPauseOver() {
  if (!m_isChanged) m_pause.reset();
  save();
}

void VYRLastedReviewImp::save() {
  if (std::exchange(m_isChanged, false)) writeStateFile(m_path, m_array);
}
