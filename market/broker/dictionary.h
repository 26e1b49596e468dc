// The dictionaries that tell a client the columns of every record:
//
//   u16 n, n x 35    {u16 field, u8 type 10, u8 1, u16 0, [21] title, u8 shown, u8 0, u16 0, [4] 0}
//   u16 m, m x       {u16 k, u16 structure, k x u16 field}
//
// A function's request has the structure of its number, its answer that of the next. A field that the request structure
// lacks is lost silently, so all functions have the same generous one.
#pragma once

#include <string>
#include <vector>

#include "market/broker/fields.h"

namespace market::broker {

struct Dictionaries {
  // Each edition orders the fields of requests in its own way: a client that keeps an old one isn't understood.
  explicit Dictionaries(int edition);

  std::vector<Field> requestFields;
  std::string entry;      // the login alone
  std::string functions;  // all of function_table.h
  std::string empty;      // for the function types that nobody uses
};

// The settings of the branch. Clients search these bytes: GBK, lines end in CR LF.
std::string branchConfiguration();

}  // namespace market::broker
