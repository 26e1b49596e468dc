// What a trading request is made of, on its way from a screen to the core: numbered fields, each with its value as it
// was typed. They never travel as one joined text, which a value could break out of.
#pragma once

#include <QList>
#include <QString>

struct RequestField {
  int fieldId = 0;
  QString value;
  bool secure = false;  // to be enciphered; the bridge also knows fields that always are

  bool operator==(const RequestField&) const = default;
};
using RequestFields = QList<RequestField>;
