// The column beside charts and lists: the quote, the order book, the latest trades, small charts and further tabs of
// one security. Its mode says which of them it has (side_panel_layout.h). It is built when it first comes on screen,
// and a chart that is scrolled out of sight asks nothing.
#pragma once

#include "ui/quotes/stockpage/composed_page.h"
#include "ui/quotes/stockpage/side_panel_layout.h"

enum class BookLayout;
enum class PanelForm;
struct Notice;
class SorvelScrollView;
class VyrBaseInfoViewController;
class VyrFxZstViewController;
class VyrMmpViewController;
class VyrTabViewController;
class VyrTickViewController;

class VyrGgInfoComboController : public ComposedPage {
 public:
  explicit VyrGgInfoComboController(const VyrItemInfo& item = {}, const QVariantMap& param = {}, int mode = 0);

  SidePanelMode m_bggmode() const { return m_needs.mode; }

  void InitWithGGInfos(const SecurityInfo& security) override;  // an empty one changes nothing
  void OnPushVC(const PageMessage& message) override;
  void changeScheme() override;
  void cleanscreen();                              // of all but the tabs
  void UpdateZdxPrice(const QVariantMap& limits);  // from an order ticket to the order book

  // Null until it is built, and for what its mode lacks.
  VyrBaseInfoViewController* quotePanel() const { return m_baseinfo; }
  VyrMmpViewController* orderBook() const { return m_mmpvc; }
  VyrTickViewController* tradeList() const { return m_tickvc; }

 protected:
  virtual void buildParts();
  virtual SidePanelFrames frames(const QSizeF& size) const;
  virtual QColor dividerColor() const;
  virtual bool isBesideTicket() const { return m_needs.mode == SidePanelMode::strip; }
  void addQuotePanel(PanelForm form);
  void addBookAndTrades(BookLayout layout);
  void addDockedChart();

  QColor background() const override;
  void layOut(const QSizeF& size) override;
  void viewDidAppear() override;

  View* m_figures = nullptr;
  VyrBaseInfoViewController* m_baseinfo = nullptr;

 private:
  class Column;

  void addSmallCharts();
  void addTabs();
  void ProcessGGInfo();
  void placeParts();
  void OnQuickSearchOrder(const Notice& notice);
  // A ticket without a code has nothing to show beside it yet: a line says so in place of empty parts.
  bool isWaitingForSecurity() const { return isBesideTicket() && m_ggdict.isEmpty(); }

  SidePanelNeeds m_needs;
  SecurityInfo m_ggdict;
  SidePanelFrames m_frames;
  SorvelScrollView* m_scrollview = nullptr;
  Column* m_column = nullptr;
  VyrMmpViewController* m_mmpvc = nullptr;
  VyrTickViewController* m_tickvc = nullptr;
  VyrFxZstViewController* m_zsfxtvc = nullptr;
  VyrFxZstViewController* m_zsfxtvc2 = nullptr;  // the small trend
  VyrTabViewController* m_tabvc = nullptr;
};
