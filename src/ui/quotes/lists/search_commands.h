// The short codes that the quick search takes beside securities: "87" opens a ranking, "612" a list.
#pragma once

#include <QLatin1String>
#include <QString>
#include <vector>

#include "platform/base/notifications.h"
#include "ui/shell/page/security_info.h"

struct SearchCommand {
  QString code{};
  QString title{};
  QLatin1String notice{};
  bool isOrder = false;

  void run() const;
  // A flash order whose ticket opens empty, instead of with the security on screen.
  void openEmpty() const;
};

// Those whose code begins with `typed`, from two characters on and in any case. Quick orders are among them only while
// somebody takes them.
std::vector<SearchCommand> searchCommandsFor(const QString& typed);

// For a page that hears the call of a flash order (ui/shell/quick_orders.h) and shows this security: the order is for
// that, unless another page has answered first.
void answerFlashOrder(const Notice& call, const SecurityInfo& shown);
