/*
 * Finds the warning for one security: a rule for its very code decides at once, and otherwise the
 * first matching range that has a text does.
 */
#include "trading/ordering/risk_notices.h"

#include <QStringList>

#include "platform/base/values.h"

namespace {

QStringList itemsUpToAnEmptyOne(const QString& text, QChar separator) {
  const QStringList items = text.split(separator);
  // With no empty item indexOf gives -1, and mid(0, -1) keeps the whole list; "A,B,,C" gives A and
  // B.
  return items.mid(0, items.indexOf(QString()));
}

struct WarningRule {
  explicit WarningRule(const QStringList& parts)
      : first(longOf(parts.value(0))),
        last(longOf(parts.value(1))),
        text(intOf(parts.value(4)) == 1 ? parts.value(2) : QString()),
        endings(parts.value(5)),
        beginnings(parts.value(6)) {}

  bool ends(const QString& name) const {
    return std::ranges::any_of(itemsUpToAnEmptyOne(endings, ','),
                               [&](const QString& one) { return name.endsWith(one); });
  }
  bool begins(const QString& name) const {
    return std::ranges::any_of(itemsUpToAnEmptyOne(beginnings, ','),
                               [&](const QString& one) { return name.startsWith(one); });
  }

  qint64 first, last;
  QString text;  // empty when the rule is switched off
  QString endings, beginnings;
};

}  // namespace

QString riskWarningFor(const QString& rules, const QString& code, const QString& name) {
  const qint64 number = longOf(code);
  QString ofRange;
  for (const QString& entry : itemsUpToAnEmptyOne(rules, '#').mid(1)) {
    const WarningRule rule(entry.split('@'));
    // Returns even when the text is empty, so a rule that is switched off or names other
    // securities still keeps the ranges from answering.
    if (rule.first == number && rule.last == number)
      return rule.beginnings.isEmpty() || rule.begins(name) || rule.ends(name) ? rule.text : QString();
    // The loop goes on after a match, since a rule for the very code may still follow.
    if (ofRange.isEmpty() && rule.first <= number && number <= rule.last && rule.ends(name)) ofRange = rule.text;
  }
  return ofRange;
}
