// Answers of a broker for tests of what reads them.
//
//   tableOf("140 141=证券名称 204", {"600000|蓝豆电子|12.5"}, "VUKA")
#pragma once

#include "bridge/answer.h"
#include "trading/answer_parser.h"

// A column without a title has "c" and its number.
inline ParseRecv tableOf(const QString& columns, const QStringList& rows, const QString& broker = {},
                         ParseVariant variant = ParseVariant::plain) {
  QString text = QString("0|%1|\r\n").arg(rows.size());
  for (const QString& column : columns.split(u' ')) {
    const QString id = column.section(u'=', 0, 0), title = column.section(u'=', 1);
    text += QString("F%1|%2|1|").arg(id, title.isEmpty() ? "c" + id : title);
  }
  text += "\r\n";
  for (const QString& row : rows) text += row + "|\r\n";
  ParseRecv table(broker);
  table.parseit({.keyData = text}, {variant});
  return table;
}
