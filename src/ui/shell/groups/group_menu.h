// The entries of context menus that put a security into one of the user's groups. They show the groups as they are
// now: build the menu each time that it opens.
#pragma once

#include <QString>

#include "platform/base/callback.h"
#include "ui/shell/groups/stock_groups.h"

class QMenu;

// Appends "添加到自选股" and the submenu "添加到分组", which ends with "新建分组". Groups that hold the security are
// ticked.
void appendGroupMenu(QMenu& menu, const QString& code, int setcode);

// Appends an entry for each of `groups`, and "新建分组" while there may be more. `chosen` gets the group that the user
// chose or made.
void appendGroupChoices(QMenu& menu, const QList<StockGroup>& groups, const GroupStock& stock,
                        const Callback<const StockGroup&>& chosen);
