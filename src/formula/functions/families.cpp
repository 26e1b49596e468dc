#include "formula/functions/families.h"

namespace formula {

std::span<const FunctionFamily> allFamilies() {
  static const FunctionFamily families[] = {
      averages(),  dates(),  drawing(),    holdingCost(),   indexSeries(), logic(),         math(),
      operators(), prices(), references(), signalFilters(), statistics(),  turningPoints(), windows(),
  };
  return families;
}

}  // namespace formula
