// The tables of all families of functions. A new family declares its table here and joins the list in families.cpp.
#pragma once

#include "formula/engine/function_table.h"

namespace formula {

FunctionFamily averages();
FunctionFamily dates();
FunctionFamily drawing();
FunctionFamily externalData();
FunctionFamily finance();
FunctionFamily holdingCost();
FunctionFamily identity();
FunctionFamily indexSeries();
FunctionFamily liveQuote();
FunctionFamily logic();
FunctionFamily math();
FunctionFamily moneyFlow();
FunctionFamily operators();
FunctionFamily otherSecurities();
FunctionFamily positions();
FunctionFamily prices();
FunctionFamily references();
FunctionFamily signalFilters();
FunctionFamily statistics();
FunctionFamily strings();
FunctionFamily tradeSignals();
FunctionFamily turningPoints();
FunctionFamily windows();

std::span<const FunctionFamily> allFamilies();

}  // namespace formula
