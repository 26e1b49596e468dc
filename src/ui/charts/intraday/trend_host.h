// What a page puts where it wants the trend of one security: the chart, and all that it needs from outside. The host
// asks the quote server for minutes, auction points or several days, again and again while it is shown.
//
//   m_trend = new VyrZstView({}, true);
//   m_trend->SetZstMode(TrendForm::stockPage);
//   m_trend->InitWithGGInfos({.code = "600000", .setcode = 1, .name = "测试股份"});
#pragma once

#include <QVariantMap>

#include "platform/owned.h"
#include "platform/view.h"
#include "ui/charts/intraday/chart_mode.h"
#include "ui/charts/intraday/trend_delegate.h"
#include "ui/charts/records/base_quote_feed.h"
#include "ui/shell/page/panel_life.h"
#include "ui/widgets/clickable.h"

class EVyrZstView;
class VyrKcbPhZst;
struct FetchedQuote;
struct VyrVCProtocol;

class VyrZstView : public View, public ZstDelegate, public VyrAlphaDelegate {
 public:
  // Until `SetZstMode` it has the form `TrendForm::trendPage`.
  explicit VyrZstView(const QRectF& frame = {}, bool onStockPage = false);
  ~VyrZstView() override;

  // --- the security ---
  // Asks at once, also when it is the one shown. A missing name or market is looked up. The extra "ZOOMFLAG" counts.
  void InitWithGGInfos(const SecurityInfo& security);
  void cleanscreen() { InitWithGGInfos({}); }

  // --- asking; a hidden host asks nothing, and asks at once when it is shown ---
  void ProcessTimer(bool runs);  // false stops the asking even while it is shown
  void OnRefZst() { m_life.askNow(); }
  bool callfunc(const QVariantMap& message);  // {"MSGTYPE": "REFHQ"} asks now

  // --- what it shows ---
  void SetZstMode(TrendForm form);
  void SwitchZst(bool fiveDays) { SwitchZst_day(fiveDays ? kMostTrendDays : 1); }
  void SwitchZst_day(int days);
  // YYYYMMDD, for the next request; only in the form `pastDay`. It is asked for until it is there, and then no more.
  void SetHisDate(int date);
  void HideFtflag(bool hidden);
  void UpdateDgtlflag(bool isTile);
  void SetZstDckFlag(bool leadsToStockPage);
  void ShowZoomFlag(bool wantsSideArrows);
  // With the setting "blayzs_gnflag" the user may then lay the index of the security's exchange over its prices.
  void EnableLayZs(bool allowsOverlay) { setModeFlag(&TrendMode::allowsOverlay, allowsOverlay); }
  void setVcdelegate(Weak<VyrVCProtocol> page);
  void changeScheme();

  // --- for an owner that opens a panel over the chart ---
  VyrAlphaView& overlay();        // dims the chart, once the owner has given it a frame
  void OnClickAlpha();            // removes the overlay
  void OnClickAlpha2() override;  // a click on the overlay: removes it, and applies changed parameters

  EVyrZstView& chart() const { return *m_chart; }
  bool IsMyView(const QWidget* view) const;
  PanelLife& life() { return m_life; }

  Weak<ZstDelegate> m_delegate;  // is told of commands that lead away from this security's trend

 protected:
  void showEvent(QShowEvent*) override { followScreen(); }
  void hideEvent(QHideEvent*) override { followScreen(); }

 private:
  void Refresh() override { m_life.askNow(); }
  void OnDaysChosen(int days) override { SwitchZst_day(days); }
  void OnKcbPhZst() override;
  void dealTheDirection2(bool earlier) override;
  void OnSelLayGp2() override;
  void SwitchFxtView() override { send(m_delegate, &ZstDelegate::SwitchFxtView); }
  void OnExitHisZst() override { send(m_delegate, &ZstDelegate::OnExitHisZst); }
  void switchToFxt3(KlinePeriod period) override { send(m_delegate, &ZstDelegate::switchToFxt3, period); }
  void switchToBdFxt() override { send(m_delegate, &ZstDelegate::switchToBdFxt); }
  void SwitchPreZst() override { send(m_delegate, &ZstDelegate::SwitchPreZst); }
  void SwitchNextZst() override { send(m_delegate, &ZstDelegate::SwitchNextZst); }
  void OnZstSingleClick() override { send(m_delegate, &ZstDelegate::OnZstSingleClick); }
  void OnZstDoubleClick() override { send(m_delegate, &ZstDelegate::OnZstDoubleClick); }
  void OnZstL2Expand(bool isExpanded) override { send(m_delegate, &ZstDelegate::OnZstL2Expand, isExpanded); }

  void followScreen();
  void take(const SecurityInfo& security);
  void closeAfterHours();
  void setMode(const TrendMode& mode);
  void setModeFlag(bool TrendMode::*flag, bool on);
  bool asksUntilHalfPastThree() const;

  void OnTimeExEc();
  void FetchZstInfo();
  void FetchJhjjInfo();
  void FetchZstInfo5();
  void fetchOverlay();
  void onOverlay(const Answer& answer);
  void OnHQZstRecive(const Answer& answer);
  void OnJhjjRecive(const Answer& answer);
  void OnHQ5ZstRecive(const Answer& answer);
  void OnHQMmpRecive(const FetchedQuote& quote);

  EVyrZstView* m_chart;
  VyrAlphaView* m_alphaView = nullptr;
  Owned<VyrKcbPhZst> m_afterHours;  // made when it is first wanted
  PanelLife m_life;
  BaseQuoteFeed m_baseQuote{m_life};
  bool m_runs = true;
  int m_pastDate = 0;
};
