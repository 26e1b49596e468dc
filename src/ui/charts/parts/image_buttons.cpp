/*
 * Builds chart labels that consist of an image, with the picture centred in an area that takes the
 * clicks.
 */
#include "ui/charts/parts/image_buttons.h"

#include "ui/shell/core/core_object.h"
#include "ui/theme/dark_images.h"
#include "ui/theme/skin_images.h"

QPixmap chartImage(QAnyStringView name, bool isLandscape) {
  const bool staysDark = isLandscape && !VyrCore::sharedInstance().GetCustomSetting().m_bbwflag_heri;
  return staysDark ? VyrUtil::GetVyrSkinImg_Black("VyrCore", name) : VyrUtil::GetVyrSkinImg2("VyrCore", name);
}

ChartLabel imageButtonIn(const QRectF& area, const QPixmap& image, Callback<> action) {
  // The size is in points, not pixels, so a sharp image for a dense screen isn't drawn too large.
  // An image 16 wide in an area 45 wide starts 14.5 from its left edge.
  QRectF frame({}, image.deviceIndependentSize());
  frame.moveCenter(area.center());
  return {.frame = frame, .leftImage = image, .action = std::move(action), .clickArea = area};
}

ChartLabel closeButtonLabel(double viewWidth, double height, bool isLandscape, Callback<> action) {
  constexpr double width = 45;
  return imageButtonIn({viewWidth - width, 0, width, height}, chartImage("sclose", isLandscape), std::move(action));
}
