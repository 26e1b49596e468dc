// A short text that the application shows to the user, as the notice's object.
#pragma once

#include <QString>

inline const QString kPopupInfo = QStringLiteral("MSG_POPUP_INFO");
