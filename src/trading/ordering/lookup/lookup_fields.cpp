/*
 * Reads the fields of one answer row as numbers, quantities or text, converting the field's text
 * anew on each call.
 */
#include "trading/ordering/lookup/lookup_fields.h"

#include "platform/base/values.h"
#include "securities/quantity_text.h"

int LookupRow::number(int field) const { return intOf(text(field)); }

qint64 LookupRow::longNumber(int field) const { return longOf(text(field)); }

double LookupRow::real(int field) const { return doubleOf(text(field)); }

qint64 LookupRow::quantity(int field) const { return securities::quantityOf(text(field).toStdString()); }

QString LookupRow::lines(int field) const { return text(field).replace("\\r\\n", "\n", Qt::CaseInsensitive); }

QStringList LookupRow::items(int field) const {
  QString list = text(field);
  // "a,b," gives a and b. An empty text or a lone comma gives no items, where split() would give
  // one empty item.
  if (list.endsWith(u',')) list.chop(1);
  return list.isEmpty() ? QStringList() : list.split(u',');
}
