// State files of the application: property lists in the user's folder. What goes wrong is told to the log, once for
// each time that it happens.
#pragma once

#include <QString>
#include <QVariant>

// An invalid value when the file is missing or damaged; a damaged file is kept as NAME.bad.
QVariant readStateFile(const QString& path);
// The same for files that ship: these stay as they are, whatever they hold.
QVariant readShippedFile(const QString& path);
// Replaces the file whole; false, with the old one kept, when that fails. Main thread only.
bool writeStateFile(const QString& path, const QVariant& value);

// Posted after every such write, with the path as its object, because most code that saves settings has no way to
// report a failure to the user.
inline constexpr QLatin1String kStateFileSaved("MSG_STATE_FILE_SAVED"), kStateFileNotSaved("MSG_STATE_FILE_NOT_SAVED");
