// What a page puts where it wants the K-lines of one security: the chart, and all that it needs from outside. While it
// is on screen the host asks for the newest page of bars again and again, and for older ones when the chart needs them.
//
//   m_kline = new VyrFxtView({}, true);
//   m_kline->SetFxtMode(KlineForm::stockPage);
//   m_kline->InitWithGGInfos({.code = "600000", .setcode = 1, .name = "测试股份"});
//   m_kline->SwitchFxt(5, 1);   // weeks
#pragma once

#include "platform/view.h"
#include "ui/charts/kline/history_trend.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/records/base_quote_feed.h"
#include "ui/shell/page/panel_life.h"

struct FetchedQuote;

class VyrFxtView : public View, public FxtDelegate {
 public:
  explicit VyrFxtView(const QRectF& frame = {}, bool onStockPage = false);

  EVyrFxtView& chart() const { return *m_chart; }
  bool IsMyView(const QWidget* view) const { return view == m_chart; }
  void setVcdelegate(Weak<VyrVCProtocol> page) { m_chart->vcdelegate = std::move(page); }
  void changeScheme();

  // --- the security ---

  void InitWithGGInfos(const SecurityInfo& security);  // asks at once, also for the one that it shows
  void cleanscreen() { InitWithGGInfos({}); }

  // --- asking; it begins and ends by itself when the host is shown and hidden ---

  void ProcessTimer(bool runs);  // false stops the asking even while it is shown
  void OnRefFxt() { m_life.askNow(); }
  // By "MSGTYPE": "REFHQ" asks now, "CENTERDATE" shows the bars around "DATE", "REFBSFLAG" marks `m_bsdict`.
  bool callfunc(const PageMessage& message);
  KlineSignals m_bsdict;

  // --- what it shows ---

  void SetFxtMode(KlineForm form);
  // By the code of the period lists; an unknown one changes nothing. Asks at once.
  void SwitchFxt(int periodCode, int multiple = 1);
  void CustomPeriod(int periodCode, int multiple) { SwitchFxt(periodCode, multiple); }
  void HideFtflag(bool hidden) { m_chart->HideFtFlag(hidden); }
  void ChangeZb(int pane, const QString& formula) { m_chart->SetInitZb(formula, pane); }
  void ShowHideZb(int pane, bool shown);  // the formula of pane 0, of pane 1, or else of pane 2
  void SetFxtDrawNum(int bars) { m_chart->setVisibleCount(bars); }
  QVariantMap SetMatchZone(bool movesBand, double left, double right) {
    return m_chart->SetMatchZone(movesBand, left, right);
  }
  QVariantMap SetMatchZone2(bool movesBand, int first, int last) {
    return m_chart->SetMatchZone2(movesBand, first, last);
  }

  void UpdateDgtlflag(bool isTile) { set(&KlineMode::isTile, isTile); }
  void ShowZoomFlag(bool hasSideArrows);
  void EnableDragFxt() { set(&KlineMode::drags, true); }
  void ExplandFxt() { set(&KlineMode::fillsWidth, true); }
  void CustomInitMsg(bool reports) { set(&KlineMode::reportsFirstBars, reports); }
  void CustomDragMsg() { set(&KlineMode::reportsDrags, true); }
  void EnableJyAnaly() { set(&KlineMode::tradeAnalysis, false); }
  void EnableZbFlag(bool landscape);

  // --- for the chart ---

  void changeFXTPara() override;
  void getMoreFXTData() override;
  bool IsRealGgHq() const override;
  void OnSelLayGp() override;
  void switchToHisZst2(int date) override { m_history.open(m_life.security(), date); }
  void switchToHisZst(int date) override { m_history.showDay(date); }
  void HideHisZst() override { m_history.close(); }

 protected:
  void showEvent(QShowEvent* event) override;
  void hideEvent(QHideEvent* event) override;

 private:
  enum PageKind { newestPage, olderPage, overlayPage };

  void set(bool KlineMode::*flag, bool value);
  void followScreen() { m_life.setOnScreen(m_runs && isVisible()); }
  void FetchFxtInfo();
  void askFor(PageKind kind);
  void fetchOverlay();
  void onOverlay(const Answer& answer);
  std::optional<marketdata::BarsAnswer> pageOf(const Answer& answer, int marketSent) const;
  void OnHQFxtRecive(const Answer& answer, int marketSent);
  void OnHQFxtRecive1(const Answer& answer, int marketSent, int generation);
  void OnHQMmpRecive(const FetchedQuote& quote);

  EVyrFxtView* const m_chart;
  bool m_runs = true;
  HistoryTrend m_history{*m_chart};
  PanelLife m_life{Callback<>(this, &VyrFxtView::FetchFxtInfo)};
  BaseQuoteFeed m_baseQuote{m_life};
};
