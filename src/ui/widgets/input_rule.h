// What may be typed into a field. A keystroke after which the text would break the rule is refused, and so is the
// whole of a text that is pasted.
//
//   InputRule price{.maxLength = 9, .showDot = true, .ndotnum = 3};   // 12.345 may be typed, 12.3456 and 1.2.3 not
#pragma once

#include <QStringView>

struct InputRule {
  int maxLength = 100;     // in UTF-16 units
  bool showDot = false;    // numbers with a decimal point
  int ndotnum = 2;         // characters after the point
  bool showalpha = false;  // ASCII letters
  bool showAll = false;    // anything that isn't too long

  bool allows(QStringView text) const;
};

using customTextFieldFormatter = InputRule;
