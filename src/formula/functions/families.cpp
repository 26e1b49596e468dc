#include "formula/functions/families.h"

namespace formula {

std::span<const FunctionFamily> allFamilies() {
  static const FunctionFamily families[] = {
      dates(),
      drawing(),
      indexSeries(),
      operators(),
      prices(),
      statistics(),
      turningPoints(),
  };
  return families;
}

}  // namespace formula
