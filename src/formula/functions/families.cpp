#include "formula/functions/families.h"

namespace formula {

std::span<const FunctionFamily> allFamilies() {
  static const FunctionFamily families[] = {
      dates(),
      indexSeries(),
      operators(),
      prices(),
  };
  return families;
}

}  // namespace formula
