#include "formula/functions/families.h"

#include <array>

namespace formula {

std::span<const FunctionFamily> allFamilies() {
  static const std::array families{operators()};
  return families;
}

}  // namespace formula
