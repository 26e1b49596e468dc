// The network's message texts by number, from the shipped file syscfg/messages.res.
#pragma once

#include "foundation/text/byte_text.h"

class CMLangMngr {
 public:
  // Empty when there is no such text. Only the lower 16 bits of the number count.
  static TClibStr LoadString(int number);
  // The same with `value` in place of "%d".
  static TClibStr LoadString(int number, int value);
};
