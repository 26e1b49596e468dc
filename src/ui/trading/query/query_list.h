// `ETradeUserInfoView`: the list behind every query item of the trading menus. It asks what the catalogue has for its
// kind, shows the answer as a grid or in a panel, and starts the actions of its rows.
//
//   auto* list = new ETradeUserInfoView(QuerySetup::ofRunTag("2,146,0,1"));
//   list->menuTitle = "持仓";
//   list->viewDidAppear();
//   list->refreshpage3();
//
// Some kinds take several requests in a row: the positions are followed by the funds, new shares by the quotas. Such a
// round ends when the next one begins; its late answers are dropped.
#pragma once

#include <QLineEdit>
#include <QPointer>

#include "ui/trading/forms/ticket_delegates.h"
#include "ui/trading/grid/trade_grid.h"
#include "ui/trading/query/query_catalogue.h"
#include "ui/trading/query/query_rows.h"

class CTolvXyYdrqjrView;
class CreditPanel;
class TicketNote;
struct FetchedQuote;

class ETradeUserInfoView : public TradeGrid, public WtTradeDelegate {
 public:
  explicit ETradeUserInfoView(const QuerySetup& setup);

  const QuerySetup& setup() const { return m_setup; }
  bool IsLscxFlag() const override { return m_setup.IsLscx(brokerCode()); }
  bool IsGGTFlag() const override { return m_setup.IsGGTFlag(); }
  bool IsBjsOrXsbFlag() const { return m_setup.IsBjsOrXsbFlag(); }
  bool IsDBPHzflag() const { return queryIndex() == QueryKind::collateral; }
  CreditPanel* panel() const { return m_panel; }  // in place of the table; else null

  void viewDidAppear() override;
  void viewDidDisappear() override;
  void OnUserLogin() override;
  void changeScheme() override;
  void refreshpage() override;
  void getButtonClick(BarButton button) override;

  // Not 0: collateral goes back to the ordinary account. The rows of the other direction go; the screen refreshes.
  void SetHzfx(int direction);

  // --- for the ticket beside it ---

  QVariantMap GetZqInfo(const QString& code, const QString& gddm) override;
  void select(const QString& code, const QString& gddm) override;
  PreparedExtension prepareExtension(int days) override;
  void takeDaysFrom(const QLineEdit* field) override { m_extensionDays = field; }
  void SetDbp_dfkhh(const QString& account) override;
  void SetFilterStr(const QString& filter) override { m_strfilter = filter; }

  // Shows the rows of an answer to its own query.
  void showAnswer(const ParseRecv& answer);

 protected:
  void accountChanged() override;
  void cleardsdata() override;
  void showOutdated(const QString& reason) override;
  void placeContent(const QRectF& area) override;
  void singleClick(const TradeRowPtr& row, int field) override;
  void doubleClick(const TradeRowPtr& row) override;
  void OnMsgEnter(const TradeRowPtr& row) override { OnDSelRow(row); }
  int marketOf(const TradeRow& row) const override;
  bool canCheck(const TradeRow& row) const override;
  void checkChanged(const TradeRowPtr& row) override;

 private:
  // Requests as the user is asked about them, and what he is told afterwards.
  struct PreparedRun {
    std::vector<Submission> submissions{};
    std::function<QString(const RunResult&)> summary{};
    int account = 0;  // `m_account` at that time
  };

  int kind() const { return m_setup.WTtag2; }
  int queryIndex() const { return m_setup.GetQueryindexFromTag(brokerCode()); }
  bool isFor(QLatin1String broker) const { return brokerCode() == broker; }

  // query_list.cpp: parts, refreshing and sending
  void buildParts();
  void refreshpage2(int index);
  QString faultOfDates() const;
  void refreshpageWithDate();
  void dropRound();
  void beginRound(int index, bool isOfUser);
  void chooseMarket(BarButton button);
  QueryInput queryInput() const;
  std::optional<TradeRequest> commonRequest(int index) const;
  // When there is nothing to send, the list stops being busy.
  void sendTradeQueryData(int index, int startIndex = 0);

  // query_answers.cpp
  static bool hasFailedAloud(const TradeResult& result) { return !result.isDone() && !saysNothingToList(result); }
  void OnReceiveData(const TradeResult& result, int index, int round);
  bool takeFirstStep(const TradeResult& result, int index);
  void takeFundsFlow(const TradeResult& result);
  void takeRows(const TradeResult& result);
  void takeFigures(const TradeResult& result, int index);
  void takePositions(const TradeResult& result);
  void takeCreditFunds(const TradeResult& result);
  void takeFunds(const TradeResult& result);
  void takeQuotas(const TradeResult& result);
  void showGddm();
  void showRowsOf(const ParseRecv& answer);
  void showResult(const TradeResult& result);
  void reportFailure(const TradeResult& result);

  // row_selection.cpp: rows for the tickets
  QVariantMap selectionOf(const TradeRow& row) const;
  TradeRowPtr rowOf(const QString& code, const QString& gddm) const;
  void OnDSelRow(const TradeRowPtr& row);
  void OnHQMmpRecive(const FetchedQuote& quote, QVariantMap selection, int account);
  void askAboutContract(const TradeRowPtr& row);
  void OnSelZdhy(int button, const PageMessage& contract, int account);

  // row_orders.cpp: what all actions share, and the cost price
  void tell(const QString& text);
  void confirm(const QString& question, const PreparedRun& run);
  void startRun(const PreparedRun& run);
  void keepEdit(const TradeRowPtr& row, const QString& text, int field);
  void OnXgCbj2(const TradeRowPtr& row);
  void askAboutCostPrice(const TradeRowPtr& row, const QString& typed);

  // share_subscription.cpp
  qint64 quotaOf(const TradeRow& row) const;
  std::optional<Submission> SendYjXgsg(const TradeRowPtr& row) const;
  void OnYjxgsg();

  // repayment_priority.cpp
  void changePriorities(BarButton button);

  // credit_extension.cpp
  PreparedRun extensionRun(const TradeRows& rows, int days) const;
  void OnHyZqEx(const TradeRows& rows);
  void OnExtensionAnswered(int button, const PreparedRun& run);
  void showNotice(const QString& title, const QString& text, QVariantMap options);
  void OnRecvNoticeXz(const Notice& notice);
  void OnRecvNoticeQr(const Notice& notice);
  void takeExtensionStep(const TradeResult& result, int index);
  QString noticeId() const;

  // batch_rows.cpp
  void addBatchActions(TradeColumns& columns, const TradeRows& rows) const;
  void OperClickbut(const TradeRowPtr& row, int field);

  const QuerySetup m_setup;
  CreditPanel* m_panel = nullptr;
  CTolvXyYdrqjrView* m_tolvxyydrqjrVc = nullptr;
  TicketNote* m_fzchtip = nullptr;

  int m_round = 0;
  int m_account = 0;            // counts the changes of the account
  bool m_buserrefflag = false;  // the user has asked for this round, and so is told when it fails

  int m_nxsgcx_zhlb = AccountCategory::shanghaiA;
  int m_nHZFX = 0;
  QString m_strdbpdfkhh, m_strfilter;
  // What the ticket beside it was given last: its row may be listed later.
  struct {
    QString code{}, shareholder{};
  } m_inTicket;

  QueryInput m_input;                     // of the last round, and of the rows
  QueryFields m_fields;                   // of the rows
  ParseRecv m_pParsers;                   // what the rows were made of
  std::optional<ParseRecv> m_heldAnswer;  // waits for a further answer of its round
  QHash<int, QString> m_fielddict;        // titles from the first step of a dictionary query
  std::optional<st_zjgfinfo> strawzjgf;   // the sums of the positions; nothing when these couldn't be had
  bool m_bzhxxcxflag = false;             // the first step of the interest summary is answered

  bool m_b140flag = false;  // the broker's check before the list of extensions is passed
  // That check isn't passed and its notice was shown; the timer doesn't show it again.
  bool m_isRiskNoticeShown = false;
  PreparedRun m_extensionInNotices;           // while the user reads the broker's notices
  QPointer<const QLineEdit> m_extensionDays;  // in the ticket beside it; null without one
};
