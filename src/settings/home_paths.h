// The program's folders as the screens name them. `AppDirectories` decides where they lie.
#pragma once

#include <QString>

// The path of a shipped file, such as "config/breedhq.xml"; empty when there is none.
QString homeFile(const QString& path);
// The path of a file among the user's data, and among this machine's settings.
QString userFile(const QString& name);
QString configFile(const QString& name);

namespace VyrUtil {

// Folders end with "/", the roots of pages and skins don't. Single shipped files are found by `homeFile`, which knows
// newer ones than the tree has.
QString GetHomePath();
QString GetUnZipPath();  // what the user made
QString GetWebPath();
QString GetSkinPath();

// Makes a folder with all that lead to it. False when something of that name exists already.
bool CreatePath(const QString& path);

// Empties the folders of logs and of what can be fetched again, databases excepted: they are open, and their owners
// clear them (`ClearCache` of the bridge).
void deleteCache();

}  // namespace VyrUtil
