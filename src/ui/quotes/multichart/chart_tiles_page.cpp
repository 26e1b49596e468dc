/*
 * Shows the first watched securities in a fixed set of chart tiles. The number of tiles is settled
 * once, when the view loads, and layOut then just scales them to the page. Each appearance hands
 * out the securities anew.
 */
#include "ui/quotes/multichart/chart_tiles_page.h"

#include "ui/quotes/multichart/watched_securities.h"
#include "ui/quotes/stockpage/chart_page.h"
#include "ui/services/app_services.h"
#include "ui/theme/colour_set.h"

void VyrDgtlController::viewDidLoad() {
  constexpr double lowestTile = 200;
  // Three rows need a main view at least 600 high. At 540 a tile would get 180, so the grid
  // becomes 2 rows of 3. This must precede the count below.
  if (appServices().GetMainViewHeight() / m_nheightdiv < lowestTile) {
    m_nheightdiv = 2;
    m_nwidthdiv = 3;
  }
  const int count = m_nheightdiv * m_nwidthdiv;
  for (int index = 0; index < count; ++index) {
    auto* tile = addPart(std::make_unique<VyrFxZstViewController>(m_item));
    tile->m_btitleflag = true;
    tile->m_askDelay = askDelayOf(index, count);
    tile->UpdateDgtlflag(true);
    tile->HideFtflag(true);
    m_zsfxtarr.push_back(tile);
  }
}

void VyrDgtlController::layOut(const QSizeF& size) {
  const QSizeF tile(size.width() / m_nwidthdiv, size.height() / m_nheightdiv);
  int index = 0;
  for (VyrFxZstViewController* page : m_zsfxtarr) {
    place(page, {QPointF(index % m_nwidthdiv * tile.width(), index / m_nwidthdiv * tile.height()), tile});
    ++index;
  }
}

void VyrDgtlController::viewDidAppear() {
  UpdateGgTitlex();
  postPageTitle("多股同列", true);
  loadZXGGroups();
}

void VyrDgtlController::loadZXGGroups() {
  QList<SecurityInfo> securities = watchedSecurities(int(m_zsfxtarr.size()));
  for (VyrFxZstViewController* tile : m_zsfxtarr) {
    // A tile that is passed over takes nothing from the list, so the next tile gets the security
    // that would have stood here.
    if (tile->m_bselfzqdmflag) continue;
    securities.isEmpty() ? tile->cleanscreen() : tile->InitWithGGInfos(securities.takeFirst());
  }
}

void VyrDgtlController::UpdateGgTitlex() { appServices().setM_fGgtitlex(0); }

QColor VyrDgtlController::background() const {
  return VyrColorSet::sharedInstance().GetColor("GGKLandscapeMode", "BackColor");
}
