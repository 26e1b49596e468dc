// The charts of one security: a title, a bar of periods, and below them the trend or the K-lines. Each of the two
// charts is made when it is first shown, and only the one that is shown asks the server.
//
// The same page is the middle of the stock page, a small chart of the side panel, and a tile of the grids.
#pragma once

#include "platform/owned.h"
#include "ui/charts/intraday/chart_mode.h"
#include "ui/charts/kline/chart_mode.h"
#include "ui/charts/parts/period_tabs.h"
#include "ui/quotes/stockpage/chart_tabs.h"
#include "ui/quotes/stockpage/composed_page.h"
#include "ui/quotes/stockpage/stock_title_bar.h"

class VyrFxtView;
class VyrZstView;
class VyrZXGAddView;
struct Notice;

// The selected tile has got another security from the user; the user information is its dictionary.
inline constexpr QLatin1String kTileSecurityChanged("NOTIFY_DGTL_UPDATEZXG");

class VyrFxZstViewController : public ComposedPage, public CheckViewDelegate {
 public:
  explicit VyrFxZstViewController(const VyrItemInfo& item = {}, const QVariantMap& param = {});
  ~VyrFxZstViewController() override;

  // --- options; the owner sets them before the view is made ---

  bool m_btitleflag = false;
  bool m_bhidesegflag = false;
  bool m_bsegfillresetflag = false;  // the last tab reaches the end of the bar
  QStringList m_segstrarr;           // tabs of the owner's, with their numbers among `builtInChartTabs`
  QList<int> m_segindexarr;
  double m_askDelay = 0;  // seconds from coming on screen to asking, so that many tiles don't ask at one moment

  // --- options that may change later too ---

  void SetZstMode(TrendForm form);
  void SetFxtMode(KlineForm form);
  void SwitchToHpMode();  // both in landscape form
  void HideFtflag(bool hidesLowerPanes);
  void SetZstDckFlag(bool leadsToStockPage);
  void SetTitleMode(TitleMode mode);
  void SetCheckMode(CheckMode mode);
  void SetDropDownFlag(bool shown);
  // The user chooses the page's security by a click on the title; from its host the page accepts only the first one.
  void UpdateDwkpflag(bool on);
  void UpdateDgtlflag(bool isTile);
  void UpdateDgtlflag2(bool isTile);  // with the small title of a grid

  // --- the security ---

  void InitWithGGInfos(const SecurityInfo& security) override;
  void showFixedSecurity(const SecurityInfo& security, int titleMode) override;
  void cleanscreen();
  SecurityInfo security() const;
  void PopUpKeyGuy();  // lets the user choose another
  void SwitchToGg();   // opens its stock page
  bool IsZxgFlag() const;
  void AutoChangeZxgFlag();  // adds it to the present group, or takes it out of all

  // --- the chart ---

  const ChartChoice& shownChart() const { return m_choice; }
  void OnClick(int tag, int index) override;
  void OnAutoClick(int index);  // as a click on this tab
  void SWitchGg_F5() override;
  void SWitchGg_Zst() override;

  // --- as a tile ---

  int m_nzxgindex = -1;  // its place in the grid's list
  bool m_bborderflag() const { return m_hasBorder; }
  void ResetBorderflag(bool isSelected);
  void UpdateBorderFlag(const Notice& press);  // selected when the press was in this page

  void changeScheme() override;

  // Null until they are shown.
  VyrGpTitleView* titleView() const { return m_titleview; }
  EFxtSegment* periodBar() const { return m_fxzsSeg; }
  VyrFxtView* klineHost() const { return m_efxt; }

 protected:
  QColor background() const override;
  void layOut(const QSizeF& size) override;
  void viewDidLoad() override;
  void viewDidAppear() override;
  void viewDidDisappear() override;

 private:
  struct Look {
    TrendForm trend = TrendForm::stockPage;
    KlineForm kline = KlineForm::stockPage;
    bool hidesLowerPanes = false;
    TitleMode title = TitleMode::codeAndName;
    CheckMode tabs = CheckMode::filled;
    bool hasDropDown = false;
  };

  bool followsUserPeriods() const { return m_bgggnflag && !m_bdwkpflag && !m_bdgtlflag; }
  ChartTabs makeTabs() const;
  void placePeriods(double pageWidth);
  void OnActionHqZqChange();
  template <class Option>
  void setOption(Option& option, Option value) {
    if (std::exchange(option, value) != value) applyLook();
  }
  void applyLook();
  void show(const ChartChoice& choice);
  void showWithTab(const ChartChoice& choice);
  void makeHost();
  View* shownHost() const;
  void handSecurityToHost();
  void take(const SecurityInfo& security);
  void startAsking();
  void followAsking();
  void OnKeyGuy();
  void placeKeyGuy();
  void OnDwkp(const Notice& choice);
  void OnSecurityChosen(const SecurityInfo& security);
  void CloseKeyguy();

  SecurityInfo m_security;  // with the extras of its sender
  ChartTabs m_tabs;
  ChartChoice m_choice;
  Look m_look;
  bool m_hasBorder = false;
  bool m_isAsking = false;
  VyrGpTitleView* m_titleview = nullptr;
  EFxtSegment* m_fxzsSeg = nullptr;
  VyrZstView* m_ezst = nullptr;
  VyrFxtView* m_efxt = nullptr;
  Owned<VyrZXGAddView> m_keyguy;
};
