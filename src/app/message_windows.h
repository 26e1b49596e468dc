// The windows in which the application tells the user something: the message centre, modal notices, web pages.
#pragma once

#include "app/notices_for_user.h"
#include "ui/web/detail_windows.h"
#include "ui/web/message_centre.h"
#include "ui/web/web_page_controller.h"

struct MessageWindows {
  MessageCenter centre{MessageCenter::Kind::shared};
  MessageCenter alerts{MessageCenter::Kind::modal};
  DetailWindows details{makeDetailPage};
  UnsavedFiles unsavedFiles;

  void changeScheme() {
    VyrWebView::ClearAllData();
    centre.changescheme();
    alerts.changescheme();
    details.changeScheme();
  }
};
