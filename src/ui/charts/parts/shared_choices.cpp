#include "ui/charts/parts/shared_choices.h"

#include "platform/base/notifications.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/shell_notices.h"

void saveSharedChoices() {
  VyrCore::sharedInstance().GetCustomSetting().flush();
  NotificationCenter::shared().post(notice::kTrendRefresh);
  NotificationCenter::shared().post(notice::kRedrawKline, nullptr, {{"PARA", "KLINETYPE"}});
}
