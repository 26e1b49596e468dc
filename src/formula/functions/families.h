// The tables of all families of functions. A new family declares its table here and joins the list in families.cpp.
#pragma once

#include "formula/engine/function_table.h"

namespace formula {

FunctionFamily dates();
FunctionFamily drawing();
FunctionFamily holdingCost();
FunctionFamily indexSeries();
FunctionFamily operators();
FunctionFamily prices();
FunctionFamily statistics();
FunctionFamily turningPoints();

std::span<const FunctionFamily> allFamilies();

}  // namespace formula
