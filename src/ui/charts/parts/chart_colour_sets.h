// The colours of a chart. One in landscape form stays dark in every scheme, unless the settings say otherwise.
#pragma once

#include "ui/shell/core/core_object.h"

inline const EVyrGetData& chartColourSet(bool isLandscape) {
  VyrCore& core = VyrCore::sharedInstance();
  return isLandscape ? core.GetFxtColorData_Black() : core.GetFxtColorData();
}

// Of its buttons and titles.
inline const ColourInfo& chartTheme(bool isLandscape) {
  VyrCore& core = VyrCore::sharedInstance();
  return isLandscape ? core.GetColorInfo_Black() : core.GetColorInfo();
}
