// Failed comparisons show texts, not code units. Every test of a screen has it, through its precompiled header.
#pragma once

#include <QString>
#include <QStringList>
#include <ostream>

inline void PrintTo(const QString& text, std::ostream* out) { *out << '"' << text.toStdString() << '"'; }
inline void PrintTo(const QStringList& texts, std::ostream* out) { PrintTo(texts.join(u'|'), out); }
