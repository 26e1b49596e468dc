// `ETradeFuncBarView`: the strip above a trading grid. It has the buttons and filters of its kind of query
// (bar_plan.h), keeps what the user chose there, and above them shows the money of an account, quotas or the broker's
// rules. It tells its grid of every button and asks the broker for nothing but the list of banks.
//
// Controls that don't fit into the width go on in another row: the grid gives the bar its `wantedHeight`.
#pragma once

#include "platform/view.h"
#include "trading/trade_request.h"
#include "ui/trading/bar/bar_plan.h"
#include "ui/trading/bar/funds_summary.h"

class BarLabel;

struct barViewDelegate {
  virtual void getButtonClick(BarButton /*button*/) {}  // also `refresh` when a filter wants the query again
  virtual bool IsLscxFlag() const { return false; }     // the query takes a range of dates
  virtual bool IsGGTFlag() const { return false; }      // it is one of the Hong Kong connect
  virtual void barWillClick(BarButton /*button*/) {}    // before each `getButtonClick`
  virtual void barResized() {}                          // `wantedHeight` may be another

 protected:
  ~barViewDelegate() = default;
};

class ETradeFuncBarView : public View {
 public:
  ETradeFuncBarView(const BarKind& kind, Weak<barViewDelegate> delegate, const QDate& today = exchangeDate());

  const BarKind& kind() const { return m_kind; }
  QString menuFeatureID;

  // --- called by the grid ---

  // Takes the active account. Another one than before loses sums, quotas, banks and chosen shareholder accounts.
  void OnUserLogin();
  void ResetMaxDate(const QDate& today = exchangeDate());  // a new day brings its own dates
  void UpdateQueryInfo(bool isQuerying);
  void setSubmitting(bool isSubmitting);
  void setNtotalline(std::optional<int> rows);  // nothing: the broker hasn't listed any
  void setWarning(const QString& text);         // in place of the count, unless it is empty
  void chooseBank(const QString& code);         // money went to or from it. An empty or unknown one changes nothing
  double wantedHeight(double width) const;
  void changeScheme();
  void setFrame(const QRectF& frame) override;

  // --- what the user chose ---

  // Dates, currency, automatic extension; and the quotas, which the list writes here.
  DateSave saveDate;
  QString GetYhdm() const;              // the chosen bank; empty without one
  QString whyNoBank() const;            // what then stands in the list
  QString getGddm(int category) const;  // the chosen account of Shenzhen (0) or Shanghai (1); empty without one
  QString getGpDm() const;
  void ResetGpdm();
  int GetZqts() const;  // days of an extension

  // --- the lines above the buttons ---

  // Money, for `ShowType::positions`. Change it, then call `UpdateZjgfInfo`.
  FundsSummary funds;
  void UpdateZjgfInfo();
  void clearzjInfo();  // all of it
  // Quotas, for `ShowType::subscription`: those of `saveDate`, or a text of the broker.
  void UpdateSgdInfo();
  void UpdateSgdInfo2(const QString& text);
  QStringList lines() const;
  // What stands above the titles in an exported sheet.
  QList<QStringList> exportLines() const;

  // Null when the plan has none.
  QWidget* control(BarItem::Control control) const;
  QWidget* button(BarButton tag) const;
  QString countText() const;

 private:
  struct Control {
    BarItem item;
    Element* element;
  };
  struct Layout {
    std::vector<QRectF> lines{}, controls{};
    double height = 0;
  };

  Element* makeControl(const BarItem& item);
  Element* makeDate(bool isStart);
  Element* makeEntry(BarItem::Control control);
  double widthOf(const Control& control) const;
  Layout layoutFor(double width) const;
  void resetbarView();
  void showLines();
  void showDates(const QDate& today);
  void showChoices();
  void showCount();
  QString quotaLine() const;
  void followAccount();

  void LabelClick(BarButton tag);
  void tellGrid(BarButton tag);
  void OnChoice(int index, BarItem::Control control);
  QList<GDInfo> shareholders(int category) const;
  void chooseShareholders();
  void QueryYhxx();
  void OnBanks(const TradeResult& result, int request);

  const BarKind m_kind;
  const Weak<barViewDelegate> m_delegate;
  ClientInfoPtr m_pclient;
  QString m_curzjzh;

  std::vector<Control> m_controls;
  std::vector<BarLabel*> m_lines;
  QDate m_today;
  std::optional<int> m_ntotalline;
  bool m_bqueryflag = false, m_isSubmitting = false;
  QString m_strsgedinfo, m_warning;

  QList<Yhxxmx> m_yhxxarr;
  int m_bank = -1;
  QString m_bankOfTransfer;     // is chosen as soon as the list has come
  bool m_bqueryyhflag = false;  // the list has come
  bool m_isAskingBanks = false;
  int m_bankRequest = 0;
};
