#include "formula/functions/families.h"

namespace formula {

std::span<const FunctionFamily> allFamilies() {
  static const FunctionFamily families[] = {
      averages(),   dates(),           drawing(),      externalData(),  finance(),    holdingCost(),
      identity(),   indexSeries(),     liveQuote(),    logic(),         math(),       moneyFlow(),
      operators(),  otherSecurities(), positions(),    prices(),        references(), signalFilters(),
      statistics(), strings(),         tradeSignals(), turningPoints(), windows(),
  };
  return families;
}

}  // namespace formula
