// Links by which a web page asks for a quote screen:
//
//   js-frame:F0;;F1;;F2;;COMMAND;;[{"gntype": 21, "gnname": …, "gnid": …, "param1": …, "param2": …, "param3": …}]
//
// The last field is percent-encoded. All of it is outside input.
#pragma once

#include <QStringList>
#include <optional>

#include "ui/shell/page/page_message.h"

// The fields after the scheme, still encoded; none for a link of another scheme.
QStringList fieldsOfLink(const QString& link, const QString& scheme);
QString decodedField(const QString& field);

// The message that such a link stands for; nothing for any other link. It is only made here, not sent.
std::optional<PageMessage> shouldStartLoadWithRequest(const QString& link);
