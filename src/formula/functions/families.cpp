#include "formula/functions/families.h"

namespace formula {

std::span<const FunctionFamily> allFamilies() {
  static const FunctionFamily families[] = {
      dates(),
      drawing(),
      holdingCost(),
      indexSeries(),
      operators(),
      prices(),
      statistics(),
      turningPoints(),
  };
  return families;
}

}  // namespace formula
