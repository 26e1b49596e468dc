// What the cancel grid and the query list share: a function bar, the table below it with sorting, check marks and an
// editor for single cells, the tip of an empty list, the export, and the rules for when a query may go out.
//
//   void viewDidAppear() override { if (!isBuilt()) build({.showType = 57}); TradeGrid::viewDidAppear(); }
//   void refreshpage() override {
//     if (!IsCanQueryOther()) return;
//     startanimate();
//     sendQuery(*request, 1104, {this, &History::OnRows});     // OnRows: showRows(...), then stopanimate()
//   }
//
// The grid works for the active account of its side. When that changes, rows and sums go at once, and the answers that
// are still under way reach nobody. Otherwise old rows stay until the new ones are there; when these
// can't be had, the bar says so. After an order, a transfer and a broken connection the grid on screen asks again by
// itself.
#pragma once

#include <QElapsedTimer>
#include <QSet>
#include <optional>

#include "platform/base/notifications.h"
#include "ui/shell/page/page_message.h"
#include "ui/trading/bar/function_bar.h"
#include "ui/trading/grid/submission_run.h"
#include "ui/widgets/grid_rows.h"
#include "ui/widgets/input_rule.h"

class SorvelScrollView;
class TradeTableModel;
class myTableView2;

struct GridSetup {
  std::optional<int> showType{};  // of the function bar: the query index. Nothing: no bar
  bool m_bgn_xgcbj = false;       // the bar offers to change cost prices
  bool hasBottomBar = false;
  bool hasTable = true;  // else the owner puts a panel into `scrollView()`
  bool hasHeader = true;
  bool hasCheckBoxes = false;
  // A refusal means that the row is out of date: it loses its mark, and the list is asked for again.
  bool refusalsOutdateRows = false;
  // Rows that agree in these are the same: a refresh keeps their selection, check marks and edits.
  QList<int> keyFields{};
  // Of a list of orders. They tell the latest one, which is brought into sight when it is new.
  QList<int> timeFields{};
};

class TradeGrid : public View, public barViewDelegate, public TableRowDelegate {
 public:
  explicit TradeGrid(HostType side);
  ~TradeGrid() override;

  // --- for the screen, which sets the members before the grid first appears ---

  QString menuTitle, menuFeatureID;
  Weak<VyrVCProtocol> vcdelegate;
  bool m_bquerydflag = false;  // a ticket reads its rows: they stay while it is off screen

  virtual void viewDidAppear();
  virtual void viewDidDisappear();
  // Looks again which account is active. The grid hears of logins and logouts by itself; the screen refreshes it.
  virtual void OnUserLogin();
  virtual void changeScheme();

  virtual void refreshpage() = 0;
  // The refresh of timers and of appearing: not while the user works in the rows, and long lists less often.
  void refreshpage3();
  // Calls `refreshpage` now, or as soon as the grid is no longer busy. For when data has changed at the broker.
  void refreshWhenFree();

  // --- state ---

  HostType side() const { return m_nhostype; }
  const ClientInfoPtr& session() const { return m_pclient; }  // null when nobody is logged in on this side
  bool isBuilt() const { return m_scrollView; }
  bool hasAppeared() const { return m_bappearflag; }
  bool isBusy() const { return m_bbusy || isSubmitting(); }
  bool isSubmitting() const { return m_submitting.contains(m_curzjzh); }
  ETradeFuncBarView* barView() const { return m_bar; }  // these three may be null
  ETradeFuncBarView* barView_bot() const { return m_bottomBar; }
  GridTable* table() const;
  QString tip() const;  // what stands in the empty list now

  const TradeColumns& columns() const { return m_columns; }
  const TradeRows& rawDataArray() const { return m_rawRows; }  // in the answer's order
  const TradeRows& showDataArray() const { return m_shownRows; }
  TradeRowPtr selectedRow() const;  // may be null
  void selectRow(const TradeRowPtr& row);
  SecurityInfo selectedSecurity() const;  // of that row; empty when its market isn't known

  // --- check marks ---

  bool IsHasCheckBox() const { return m_setup.hasCheckBoxes; }
  TradeRows checkedRows() const;  // as they are shown
  void OnSelAll();
  void OnCancelAll();

  // As a click on the title does: descending, ascending, unsorted; another column keeps the direction.
  void sortBy(int column);

  // Asks for a file name. A grid without columns does nothing.
  void OnExportList();
  // Tells the user how it went.
  void exportTo(const QString& path);

  void setFrame(const QRectF& frame) override;

 protected:
  // Once, when all modes are set: asks `IsLscxFlag` and `IsGGTFlag`.
  void build(const GridSetup& setup);
  SorvelScrollView* scrollView() const { return m_scrollView; }
  QString brokerCode() const;

  // --- queries ---

  // The grid is visible, its account is logged in, and it isn't busy. Follows a change of the account first.
  virtual bool IsCanQueryOther();
  void startanimate();   // marks the grid busy, shows it in the bar, and posts `notice::kListRefreshed`
  void startanimate2();  // marks it busy without showing it
  void stopanimate();
  // The receiver isn't called when the account has changed meanwhile; the grid just stops being busy.
  void sendQuery(const TradeRequest& request, int function, const TradeReply& receiver,
                 const ParseOptions& options = {});
  // The ways in which brokers say that they have nothing to list.
  static bool saysNothingToList(const TradeResult& result);
  // For a query that the user asked for. One alert at a time, and none for a broken line, which mends itself.
  void alertOfFailure(const TradeResult& result);
  // The account is busy until the run has ended. Then the list is asked for again if the broker may have acted, and the
  // summary is told as every outcome is (ui/trading/outcomes.h), also when the grid is gone.
  void submit(std::vector<Submission> submissions, std::function<QString(const RunResult&)> summary);

  // --- rows ---

  // In the present order of sorting. Tells the bar the count. The editor stays open while its row is listed.
  void showRows(const TradeColumns& columns, const TradeRows& answered);
  // No rows, and this in their place: why nothing was asked, or why the query failed.
  void showTip(const QString& text);
  // The rows stay, and the bar warns of their age. Without rows the reason stands in their place.
  virtual void showOutdated(const QString& reason);
  // What an answer without rows shows; a warning is red and stands at the top left.
  void setNoDataTip(const QString& text, bool isWarning = false);
  virtual void cleardsdata();  // rows, columns and tip go
  void rowsChanged();          // texts, edits or marks have changed; the order stays
  void resetToolbar();         // the bar's content has changed, and with it perhaps its height
  void setCellFont(const QFont& font);

  // A field over the cell. Return, or a click elsewhere, hands its text to `commit`; Escape drops it. In a column of
  // fields Return and Tab go on to the next row that opens one for a click.
  void editCell(const TradeRowPtr& row, int field, const InputRule& rule, Callback<TradeRowPtr, QString> commit);
  void commitEdit();      // a click on a button of the bar commits too
  void ClearInputView();  // drops it

  // --- what the two grids do in their own ways ---

  virtual void accountChanged() {}                                        // the rows are gone already
  virtual void singleClick(const TradeRowPtr& /*row*/, int /*field*/) {}  // after its check box has answered
  virtual void doubleClick(const TradeRowPtr& /*row*/) {}
  virtual void OnMsgEnter(const TradeRowPtr& /*row*/) {}  // Return on the selected row
  virtual int marketOf(const TradeRow& row) const;        // of its quotes; below 0 when the row doesn't tell
  virtual bool canCheck(const TradeRow& /*row*/) const { return true; }
  // By a click, and for every row by `OnSelAll` and `OnCancelAll`.
  virtual void checkChanged(const TradeRowPtr& /*row*/) {}
  // The room below the bar, which the scroll view fills.
  virtual void placeContent(const QRectF& area);
  // Export, and refresh by `refreshpage`; call it for the buttons that you don't know.
  void getButtonClick(BarButton button) override;

 private:
  bool IsRowSelflag(int row) const override;
  bool IsRowSelflag_Fail(int row) const override;
  bool IsEndSelflag(int row) const override;
  void barResized() override { layOut(); }
  void barWillClick(BarButton button) override;

  void buildTable();
  bool followAccount();
  void OnQuitJy();
  void OnAccountMoved(const Notice& notice);
  void OnReconnected();
  void takeAnswer(const TradeResult& result, int epoch, const TradeReply& receiver);
  void SortDataArray();
  void reload(TradeColumns columns, const TradeRowPtr& selected);
  void bringIntoSight(const TradeRowPtr& row);
  void fitColumns();
  void spreadColumns();
  void updateTip();
  void layOut();
  void OnClick(const QPoint& point, bool isDouble);
  void OnReturn();
  void setChecked(const TradeRowPtr& row, bool isChecked);
  void showSubmitting();
  void endSubmitting(const QString& fundsAccount, bool mayHaveActed);
  TradeRows renewed(TradeRows rows) const;
  bool isBeingEdited() const;
  void dropEdits();
  void moveEditor();
  void editNextCell();
  TradeRowPtr latestNewRow(const TradeRows& rows) const;  // one that isn't listed yet; null without `timeFields`
  int placeOf(const TradeRowPtr& row) const;
  QString keyOf(const TradeRow& row) const { return textsOf(row, m_setup.keyFields); }
  static QString textsOf(const TradeRow& row, const QList<int>& fields);  // empty when the row has none of them

  const HostType m_nhostype;
  ClientInfoPtr m_pclient;
  QString m_curzjzh;
  int m_accountEpoch = 0;
  GridSetup m_setup;

  bool m_bappearflag = false, m_bbusy = false, m_wantsRefresh = false;
  QSet<QString> m_submitting;                                         // the funds accounts with a run under way
  bool showAlertFlag = false;                                         // the user is being told of a failed query
  enum class Retry { none, underWay, failed } m_retry = Retry::none;  // the query after a reconnection
  QElapsedTimer m_lastreftime;

  TradeColumns m_columns;
  std::vector<int> m_widths;
  TradeRows m_rawRows, m_shownRows;
  int m_nsortcol = -1;
  SortType m_nsorttype = SortType::none;

  struct Tip {
    QString text{};
    bool isWarning = false;
  };
  Tip m_noDataTip{"没有相应的查询信息"};
  std::optional<Tip> m_tip;  // set once an answer has come

  struct Edit {
    TradeRowPtr row{};
    int field = 0;
    Callback<TradeRowPtr, QString> commit{};
  };
  Edit m_edit;

  ETradeFuncBarView *m_bar = nullptr, *m_bottomBar = nullptr;
  SorvelScrollView* m_scrollView = nullptr;
  myTableView2* m_table = nullptr;
  TradeTableModel* m_model = nullptr;
};
