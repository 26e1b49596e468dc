/*
 * Writes a typed amount in capital numerals, working on its characters so that no rounding occurs.
 * GetHanMoney splits and checks the text, wholeCapitals words the part before the point, and
 * GetBzMs supplies the units.
 */
#include "ui/trading/bank/capital_numerals.h"

#include <QStringList>
#include <algorithm>

namespace {

QChar capitalOf(QChar digit) { return QStringView(u"零壹贰叁肆伍陆柒捌玖")[digit.digitValue()]; }

QString wholeCapitals(QStringView digits) {
  QString text;
  bool isAfterZero = false, groupHasDigits = false;
  for (qsizetype at = 0; at < digits.size(); ++at) {
    const qsizetype power = digits.size() - 1 - at;
    if (digits[at] != u'0') {
      // A run of zeros is written once, and only when a digit follows: 10005 becomes 壹万零伍.
      if (isAfterZero) text += "零";
      text += capitalOf(digits[at]);
      if (power % 4 > 0) text += QStringView(u"拾佰仟")[power % 4 - 1];
      groupHasDigits = true;
    }
    isAfterZero = digits[at] == u'0';
    // A group of four zeros gets no unit, so 100000000 is 壹亿 without 万.
    if (power > 0 && power % 4 == 0 && std::exchange(groupHasDigits, false))
      text += QStringView(u"万亿兆")[power / 4 - 1];
  }
  return text;
}

}  // namespace

QString GetBzMs(int currency, int place) {
  const QList<QStringList> units{{"元", "角", "分", "厘"}, {"美元", "角", "美分", "厘"}, {"港元", "毫", "仙", "厘"}};
  // value() gives an empty text for a currency or place outside the lists.
  return units.value(currency).value(place);
}

QString GetHanMoney(QStringView amount, int currency) {
  constexpr int kMostDigits = 16, kMostDecimals = 3;
  const qsizetype point = amount.indexOf(u'.');
  QStringView whole = point < 0 ? amount : amount.first(point);
  const QStringView decimals = point < 0 ? QStringView() : amount.sliced(point + 1);
  while (whole.startsWith(u'0')) whole = whole.sliced(1);
  const auto isDigit = [](QChar one) { return one >= u'0' && one <= u'9'; };
  // Sixteen digits reach 兆, the last group unit that wholeCapitals has. The digit check protects
  // the lookup in capitalOf.
  if (whole.size() > kMostDigits || decimals.size() > kMostDecimals || !std::ranges::all_of(whole, isDigit) ||
      !std::ranges::all_of(decimals, isDigit))
    return {};

  QString text = whole.isEmpty() ? QString() : wholeCapitals(whole) + GetBzMs(currency, 0);
  for (int place = 0; place < decimals.size(); ++place) {
    if (decimals[place] == u'0') continue;
    if (place > 0 && decimals[place - 1] == u'0') text += "零";
    text += capitalOf(decimals[place]) + GetBzMs(currency, place + 1);
  }
  return text.isEmpty() ? text : "(" + text + ")";
}
