/*
 * Builds the trend host as a page when its view is first loaded; a security chosen before that is
 * only stored, and `loadView` then starts with it.
 */
#include "ui/charts/intraday/trend_page.h"

std::unique_ptr<View> VyrZstViewController::loadView() {
  auto trend = std::make_unique<VyrZstView>(QRectF(0, 0, 800, 400), m_bgggnflag);
  trend->SetZstMode(TrendForm::trendPage);
  trend->InitWithGGInfos(currentSecurity());
  return trend;
}

void VyrZstViewController::InitWithGGInfos(const SecurityInfo& security) {
  setCurrentSecurity(security);
  if (isViewLoaded()) host().InitWithGGInfos(security);
}

void VyrZstViewController::changeScheme() {
  if (isViewLoaded()) host().changeScheme();
}

void VyrZstViewController::showhidezst(bool shown, bool fiveDays) {
  if (shown) host().SwitchZst(fiveDays);
}
