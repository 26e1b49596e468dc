// The menus of the page of one kind of security, from a file of the shipped tree:
//
//   Nodes/FxNodes/Menu                        charts: Name, ShowType (1 to 3), Action
//   Nodes/Cw1Nodes/Menu, Cw2Nodes, Cw3Nodes   Name, and OemAction, or TypeID and Webpage, or Action and ReqNum;
//                                             or SecMenu elements with the same attributes
//
// For plug-ins and editions; nothing here uses it.
#pragma once

#include <array>
#include <vector>

#include "settings/page_records.h"

// The charts, then the three groups.
using BreedMenus = std::array<std::vector<EVyrSegDict>, 4>;

// Each file is read once. One that is missing, damaged or outside the tree gives empty lists.
const BreedMenus& GetBreedsArr(const QString& file);
