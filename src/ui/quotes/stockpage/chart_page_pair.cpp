/*
 * Shows K-lines, alone or above a trend, with no bar to switch them. The second page builds on the
 * first: its methods call the base for the K-lines and add the trend, except layOut(), which
 * places both. A security that comes before the view is only stored, and viewDidLoad() hands it to
 * the new hosts.
 */
#include "ui/quotes/stockpage/chart_page_pair.h"

#include "ui/charts/intraday/trend_host.h"
#include "ui/charts/kline/kline_host.h"
#include "ui/shell/core/core_object.h"

// --- the K-lines ---

void VyrFxtZhViewController::viewDidLoad() {
  m_efxt = new VyrFxtView({}, isOnStockPage());
  m_efxt->SetFxtMode(KlineForm::stockPage);
  // Catches up with a security that was set while there was no host.
  m_efxt->InitWithGGInfos(currentSecurity());
  view()->addSubview(m_efxt);
}

void VyrFxtZhViewController::InitWithGGInfos(const SecurityInfo& security) {
  setCurrentSecurity(security);
  if (m_efxt) m_efxt->InitWithGGInfos(security);
}

QColor VyrFxtZhViewController::background() const {
  return VyrCore::sharedInstance().GetFxtColorData().colorcfg().HQ_BACKCOLOR;
}

void VyrFxtZhViewController::changeScheme() {
  ComposedPage::changeScheme();
  if (m_efxt) m_efxt->changeScheme();
}

void VyrFxtZhViewController::layOut(const QSizeF& size) { m_efxt->setFrame({{}, size}); }

// --- and the trend below them ---

void VyrGGViewController::viewDidLoad() {
  VyrFxtZhViewController::viewDidLoad();
  m_ezst = new VyrZstView({}, isOnStockPage());
  m_ezst->InitWithGGInfos(currentSecurity());
  view()->addSubview(m_ezst);
}

void VyrGGViewController::InitWithGGInfos(const SecurityInfo& security) {
  // The null check covers the time before viewDidLoad().
  if (m_ezst) m_ezst->InitWithGGInfos(security);
  VyrFxtZhViewController::InitWithGGInfos(security);
}

void VyrGGViewController::changeScheme() {
  VyrFxtZhViewController::changeScheme();
  if (m_ezst) m_ezst->changeScheme();
}

void VyrGGViewController::layOut(const QSizeF& size) {
  constexpr double gap = 10;
  // At a height of 600 the K-lines take 0 to 300 and the trend 310 to 600, so the gap comes off
  // the trend. Below a height of 20 the trend's height stays 0 instead of going negative.
  const double half = size.height() / 2;
  m_efxt->setFrame({0, 0, size.width(), half});
  m_ezst->setFrame({0, half + gap, size.width(), std::max(0.0, half - gap)});
}
