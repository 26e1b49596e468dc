// What screens hear of the user's groups of securities.
#pragma once

#include <QString>

#include "platform/base/notifications.h"

namespace GroupNotice {

// The securities of a group have changed; without a group's key those of any group may have.
inline const QString changed = QStringLiteral("Notification_ZXGChange");
// A group was made or deleted. The object is its name, the user information has its key.
inline const QString added = QStringLiteral("ADDZXGROUP");          // the pages switch to the new group
inline const QString addedQuietly = QStringLiteral("ADDZXGROUP2");  // made to hold a security; the pages stay
inline const QString deleted = QStringLiteral("DELZXGROUP");
// A table has found another number of securities in its group: "GROUPNAME", "TITLE", "TOTALNUM".
inline const QString counted = QStringLiteral("ACTION_ZXGNUMCHANGE");
// The files of all groups were replaced from a backup.
inline const QString restored = QStringLiteral("RESTOREZXG");

// Where the user information has the group's key.
inline const QString groupKey = QStringLiteral("groupName");

}  // namespace GroupNotice

inline QString groupOfNotice(const Notice& notice) { return notice.userInfo[GroupNotice::groupKey].toString(); }

inline bool concernsGroup(const Notice& notice, const QString& group) {
  const QString named = groupOfNotice(notice);
  return named.isEmpty() || named == group;
}
