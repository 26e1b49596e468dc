// `ETradeWTCancelView`: the day's orders of one board. Those that can be cancelled have check boxes and a button; in
// every list a double click cancels the one order. A question comes first, and what it named is what is sent.
#pragma once

#include "ui/trading/cancel/cancel_queries.h"
#include "ui/trading/grid/trade_grid.h"

class ETradeWTCancelView : public TradeGrid {
 public:
  explicit ETradeWTCancelView(const CancelMode& mode);

  const CancelMode& mode() const { return m_mode; }
  bool IsLscxFlag() const override { return m_mode.IsLscxFlag(); }
  bool IsGGTFlag() const override { return m_mode.IsGGTFlag(); }

  void viewDidAppear() override;
  void refreshpage() override { sendTradeQueryData(false); }
  void getButtonClick(BarButton button) override;

  // Shows the rows of an answer to its own query.
  void showAnswer(const ParseRecv& answer);

 protected:
  void singleClick(const TradeRowPtr& row, int field) override;
  void doubleClick(const TradeRowPtr& row) override { myWtCancel({row}); }
  bool canCheck(const TradeRow& row) const override;

 private:
  // A failure is shown only when the user asked for the refresh.
  void sendTradeQueryData(bool isOfUser);
  void OnReceiveData(const TradeResult& result, bool isOfUser);
  void myWtCancel(const TradeRows& rows);
  void DoWtCancel(int button, const std::vector<Submission>& confirmed);

  const CancelMode m_mode;
  std::pair<int, int> m_dates;  // first and last day that were asked for
};
