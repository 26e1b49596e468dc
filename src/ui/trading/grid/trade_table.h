// The table of a trading grid and its model. They show what `TradeGrid` keeps, and tell it of clicks and keys.
#pragma once

#include <QAbstractTableModel>

#include "ui/trading/grid/trade_rows.h"
#include "ui/widgets/grid_rows.h"
#include "ui/widgets/text_fields.h"

class TicketEntry;

inline constexpr int kTradeCheckBoxWidth = 25;

class TradeTableModel : public QAbstractTableModel {
 public:
  // Both outlive the model, and change only within `change`.
  TradeTableModel(const TradeColumns& columns, const TradeRows& rows, QObject* parent);

  void change(const std::function<void()>& alter);
  std::optional<QFont> cellFont;

  int rowCount(const QModelIndex& = {}) const override { return int(m_rows.size()); }
  int columnCount(const QModelIndex& = {}) const override { return int(m_columns.size()); }
  QVariant data(const QModelIndex& index, int role) const override;
  QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

 private:
  const TradeColumns& m_columns;
  const TradeRows& m_rows;
};

// Arrows and page keys move the selection; other keys but Return go to the application.
class myTableView2 : public GridTable, public getFocusDelegate {
 public:
  myTableView2();

  Callback<QPoint, bool> onClick;  // the point in the viewport, and whether it is a double click
  Callback<> onReturn;
  Callback<> onCommit, onNext, onDrop;  // of the editor: something else was clicked; Return or Tab; Escape

  void changeScheme();
  void setTip(const QString& text, bool isWarning);
  const QString& tip() const { return m_tip; }
  // Cells of these columns are framed.
  QList<int> editableColumns;

  void openField(const QModelIndex& cell, const QString& text, const InputRule& rule);
  void moveField(const QModelIndex& cell);
  QString closeField();  // gives its text

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  bool focusNextPrevChild(bool next) override;

 private:
  void getEnter(int) override { onNext(); }
  void getEsc(int) override { onDrop(); }

  QString m_tip;
  bool m_isWarning = false;
  int m_pressedRow = -1;
  TicketEntry* m_inputview = nullptr;
};
