// Functions that plug-ins add to the language. The slots exist and nothing fills them: no formula decides what code
// is loaded.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "formula/functions/frame/series.h"

namespace formula {

using PlugInBody = std::function<void(Line out, std::span<const Series> arguments)>;

struct PlugInSlot {
  struct NamedFunction {
    std::string name;
    int arguments = 0;  // 0 to 4
    PlugInBody body;
  };

  int servedFunction = 0;              // the number of `VYRDLL1` to `VYRDLL10` that calls it: 1305 to 1314
  std::map<int, PlugInBody> numbered;  // for those calls
  std::vector<NamedFunction> named;    // called by their own name
};

using PlugInSlots = std::array<PlugInSlot, 10>;

}  // namespace formula
