/*
 * Gives the trading screens their shared parts: numbers from the run tag, feature ids, query tabs,
 * dividing lines and the login notices. Observation starts in loadView, so a screen whose view was
 * never asked for gets no OnLoginSuc or OnQuitJy.
 */
#include "ui/trading/screens/trade_screen.h"

#include "platform/base/values.h"
#include "securities/account_kinds.h"
#include "trading/login_notices.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/colour_set.h"

int TradeScreen::runTagNumber(int field) const { return intOf(m_item.runTagField(field)); }

QString TradeScreen::featureId(bool isBeijingOrNeeq) const {
  if (m_item.menuFeatureID.isEmpty()) return {};
  const std::string broker = VyrCore::sharedInstance().GetCustomSetting().m_qsjc.toStdString();
  // An item with the id 123 gives "PC.123" or "MAC.123", depending on the broker and on the flag
  // passed in.
  return QLatin1String(securities::hasStarTickets(broker, isBeijingOrNeeq) ? "PC." : "MAC.") + m_item.menuFeatureID;
}

// The item is copied: other screens show the same pages under their own feature ids.
VyrTabViewController* TradeScreen::addQueryTabs(const QString& id) {
  VyrItemInfo item = frameItemOrEmpty(id);
  for (VyrItemInfo& page : item.childItems)
    if (page.menuFeatureID.isEmpty()) page.menuFeatureID = m_item.menuFeatureID;
  VyrTabViewController* tabs = addPart(std::make_unique<VyrTabViewController>(item));
  tabs->vcdelegate = this;
  return tabs;
}

View* TradeScreen::addLine() {
  auto* line = m_lines.emplace_back(new View);
  // The qualified call goes past the override below. With the override's colour, a line would look
  // the same as the screen behind it.
  line->setBackground(ComposedPage::background());
  view()->addSubview(line);
  return line;
}

QColor TradeScreen::background() const { return VyrColorSet::sharedInstance().GetColor("TradeBar", "BackColor"); }

std::unique_ptr<View> TradeScreen::loadView() {
  // A screen that overrides loadView must call this one, or it gets neither notice.
  NotificationCenter::shared().observe(this, notice::kTradeLoggedIn, &TradeScreen::OnLoginSuc);
  NotificationCenter::shared().observe(this, notice::kTradeLoggedOut, &TradeScreen::OnQuitJy);
  return ComposedPage::loadView();
}

void TradeScreen::changeScheme() {
  ComposedPage::changeScheme();
  for (View* line : m_lines) line->setBackground(ComposedPage::background());
}
