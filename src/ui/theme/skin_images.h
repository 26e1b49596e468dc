// The colour schemes, which of them is on, and its images.
//
//   canvas.painter().drawPixmap(place, VyrUtil::GetVyrSkinImg2("VyrController_Resource", "refbut"));
//
// Main thread only.
#pragma once

#include <QAnyStringView>
#include <QList>
#include <QPixmap>
#include <QString>

// An entry of the schemes in syscfg/UIConfig.xml.
struct VyrColorCfg {
  QString folderName;     // below skin/
  QString name;           // as the user reads it
  QString webColor;       // what web pages are told
  int vyrCoreScheme = 0;  // its number for plug-ins
};

namespace VyrUtil {

void SetSkinCfg(const QList<VyrColorCfg>& schemes);
const QList<VyrColorCfg>& GetAllSkinCfg();
// nullptr when there are fewer.
const VyrColorCfg* GetSkinCfg(int index);

// The place of the present scheme in that list; 0 is dark, 1 light.
void SetSkinScheme(int index);
int GetSkinScheme();

// skin/<scheme>/<folder>/<name>@3x.png, @2x.png or .png, in the size that it has on screen. An image that is missing
// is a null pixmap, and the log says so once. Images are kept until the scheme changes.
QPixmap GetVyrSkinImg2(QAnyStringView folder, QAnyStringView name);

}  // namespace VyrUtil
