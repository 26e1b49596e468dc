/*
 * Builds the stock-page chart on request and hands it later changes of security and colour scheme.
 */
#include "ui/charts/kline/kline_page.h"

#include "ui/charts/kline/kline_host.h"

VyrFxtView& VyrFxtViewController::host() { return static_cast<VyrFxtView&>(*view()); }

std::unique_ptr<View> VyrFxtViewController::loadView() {
  auto host = std::make_unique<VyrFxtView>(QRectF(0, 0, 800, 450), m_bgggnflag && !m_bdwkpflag && !m_bdgtlflag);
  host->SetFxtMode(KlineForm::stockPage);
  host->setVcdelegate(vcdelegate);
  host->InitWithGGInfos(currentSecurity());
  return host;
}

void VyrFxtViewController::InitWithGGInfos(const SecurityInfo& security) {
  setCurrentSecurity(security);
  // Without a view the security is merely stored; loadView() then starts the new chart with
  // currentSecurity().
  if (isViewLoaded()) host().InitWithGGInfos(security);
}

void VyrFxtViewController::changeScheme() {
  if (isViewLoaded()) host().changeScheme();
}
