// Texts on their way between the screens and the core, which holds GBK.
#pragma once

#include <QString>
#include <string>
#include <string_view>

#include "foundation/text/gbk.h"
#include "marketdata/wire_text.h"

// For display texts, names and paths. What a user typed into a request is refused instead when GBK lacks a character.
inline std::string coreText(const QString& text) { return std::string(clibUtf8ToMultiByte(text.toStdString()).view()); }

// A server may have cut the text by bytes: half a character at its end is left out.
inline QString screenText(std::string_view gbk) { return QString::fromStdString(marketdata::documentFromGbk(gbk)); }
