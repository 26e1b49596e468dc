// Asks the user for the name of a new group and makes it.
#pragma once

#include "platform/base/callback.h"
#include "ui/shell/groups/stock_groups.h"

// The screens make no more groups than these, beside the default one.
constexpr int kMostCustomGroups = 8;

enum class NewGroup { shown, quiet };  // whether the pages of the groups turn to it

// Returns at once. The group is announced (group_notices.h), and then `created` gets it. When the user cancels, or was
// told why there is no new group, nobody hears anything.
void AddNewZxgGroup(NewGroup kind, Callback<const StockGroup&> created = {});
