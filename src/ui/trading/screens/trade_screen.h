// The base of the trading screens. A screen is a line of the frame configuration: the numbers of its run tag say which
// ticket, query or form it hosts.
//
//   class VyrCancelController : public TradeScreen {
//     void viewDidLoad() override { view()->addSubview(m_grid = new ETradeWTCancelView(hostTypeAt(1), featureId())); }
//     void layOut(const QSizeF& size) override { if (m_grid) m_grid->setFrame({{}, size}); }
//     void OnLoginSuc(const Notice&) override { m_grid->OnUserLogin(); }
//   };
//
// A screen may use its whole view: no strip at the bottom is hidden. While trading is locked it is off screen.
#pragma once

#include "platform/base/notifications.h"
#include "settings/configuration_records.h"
#include "ui/quotes/stockpage/composed_page.h"

class VyrTabViewController;

class TradeScreen : public ComposedPage {
 public:
  using ComposedPage::ComposedPage;

  int runTagNumber(int field) const;  // 0 when the run tag is shorter
  HostType hostTypeAt(int field) const { return HostType(runTagNumber(field)); }
  // The item's feature id behind "PC." or "MAC."; empty when the item has none.
  QString featureId(bool isBeijingOrNeeq = false) const;

  void changeScheme() override;  // of the parts and lines too

 protected:
  // Both come once the view is made. The first means "look again which session is active" (trading/login_notices.h).
  virtual void OnLoginSuc(const Notice& /*notice*/) {}
  virtual void OnQuitJy(const Notice& /*notice*/) {}

  // The query pages of the frame item `id`, as a part of this screen, which gets their messages. Pages without a
  // feature id take this screen's.
  VyrTabViewController* addQueryTabs(const QString& id);
  // A dividing line; `layOut` places it.
  View* addLine();

  QColor background() const override;
  std::unique_ptr<View> loadView() override;

 private:
  std::vector<View*> m_lines;
};
