// The dividends, bonus shares and rights issues of one security, the newest first.
#pragma once

#include "marketdata/capital_changes.h"
#include "platform/view.h"
#include "ui/shell/page/panel_life.h"

class GridTable;
class QStandardItemModel;
class SorvelScrollView;

class EVyrCqcxView : public View {
 public:
  // The days of one bar, both included. Their events stand out.
  struct Days {
    int first = 0, last = 0;
  };

  EVyrCqcxView();
  ~EVyrCqcxView() override;

  // Opens its floating window, which closes when the `opener` leaves the screen. It asks for the events unless it holds
  // those of this security.
  void PopUpCqcx(const SecurityInfo& security, Days days, QWidget* opener = nullptr);

  const QStandardItemModel& rows() const { return *m_rows; }

 protected:
  void showEvent(QShowEvent*) override { m_life.setOnScreen(isVisible()); }
  void hideEvent(QHideEvent*) override { m_life.setOnScreen(isVisible()); }
  void changeEvent(QEvent* event) override;

 private:
  void FetchGbbq();
  void OnGbbqReceive(const Answer& answer);
  void ChangeScheme();
  void fillRows();

  PanelLife m_life;
  std::optional<std::vector<marketdata::CapitalChange>> m_changes;  // none until the answer has come
  bool m_isCut = false;
  Days m_days;
  QStandardItemModel* const m_rows;
  GridTable* const m_table;
  SorvelScrollView* const m_scroll;
};
