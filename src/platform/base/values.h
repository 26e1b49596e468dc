// Numbers, texts and flags out of what dictionaries and configuration files hold.
// A text counts as the number that it begins with ("12手" is 12), a fraction is cut (2.7 is 2),
// what is no number is 0, and what is too large is the largest.
#pragma once

#include <QString>
#include <QVariant>

class QJsonDocument;

int intOf(const QVariant& value);
qint64 longOf(const QVariant& value);
double doubleOf(const QVariant& value);

// True for numbers but 0, and for texts that begin with Y, T or such a number.
bool flagOf(const QVariant& value);

// Numbers in their shortest form, flags as "1" and "0", nothing as an empty text.
QString textOf(const QVariant& value);

QString compactJson(const QJsonDocument& document);  // on one line
