// Text, colour and alignment of every cell of the lists of securities.
#pragma once

#include "ui/quotes/lists/stock_row.h"
#include "ui/widgets/grid_rows.h"

Qt::Alignment columnAlignment(int colid);

class StockCells {
 public:
  // With the colours that this section, "SCGrid" or "ZXGrid", has in the present scheme.
  explicit StockCells(QAnyStringView section);

  // `number` counts the rows from 1. Figures that aren't known yet are "--"; an unknown column is empty.
  GridCell getValueForeColID(int colid, const StockRow& row, int number = 0) const;

 private:
  GridCell figure(int colid, const StockRow& row) const;
  QColor colorOfSign(double value, const QColor& level) const;

  QColor m_up, m_down, m_level, m_name, m_code, m_other;
};
