// Images for what stays dark in every scheme. Main thread only.
#pragma once

#include <QAnyStringView>
#include <QPixmap>

namespace VyrUtil {

// As `GetVyrSkinImg2` (skin_images.h), but always from skin/black.
QPixmap GetVyrSkinImg_Black(QAnyStringView folder, QAnyStringView name);

}  // namespace VyrUtil
