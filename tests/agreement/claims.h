// What the parts of the main window claim: which security they show, its figures, and whose account it is, as texts.
//
//   {"quote panel", "the page's code", "600000"}    {"list", "昨收 of 1|600000", "12.30"}
//
// Where several charts stand in tiles, each tile has a code of its own.
#pragma once

#include <QString>
#include <vector>

class VyrAppMainWindowController;

struct Claim {
  QString part, about, text;
  bool operator==(const Claim&) const = default;
};

std::vector<Claim> claimsIn(VyrAppMainWindowController& program);
