/*
 * Posts the notice of an opened security without a sender and with the market number as text.
 */
#include "ui/shell/shell_notices.h"

#include "platform/base/notifications.h"
#include "ui/widgets/windows/window_notices.h"

void postSecurityOpened(const QString& code, int setcode) {
  NotificationCenter::shared().post(
      notice::kOperSystem, nullptr,
      {{"MSGTYPE", kSecurityOpened}, {"ZQCODE", code}, {"ZQSETCODE", QString::number(setcode)}});
}
