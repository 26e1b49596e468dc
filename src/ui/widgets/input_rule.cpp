#include "ui/widgets/input_rule.h"

bool InputRule::allows(QStringView text) const {
  if (text.isEmpty()) return true;
  if (text.size() > maxLength) return false;
  if (showAll) return true;
  bool pointSeen = false;
  int behindPoint = 0;
  for (const QChar unit : text) {
    const char16_t c = unit.unicode();
    if (c == u'.') {
      if (!showDot || pointSeen) return false;
      pointSeen = true;
      continue;
    }
    const bool isDigit = c >= u'0' && c <= u'9';
    const bool isLetter = (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
    if (!isDigit && !(isLetter && showalpha)) return false;
    if (pointSeen && ++behindPoint > ndotnum) return false;
  }
  return true;
}
