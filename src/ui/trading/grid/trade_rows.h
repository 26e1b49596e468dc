// The rows and columns of the trading grids. The broker decides which fields an answer has, so a row is read by field
// number and never by position:
//
//   TradeRows rows = rowsOf(result.table);
//   for (const TradeRowPtr& row : rows) row->tone = toneOfSide(row->text(130));
//   showRows(columnsOf(result.table), rows);
//
// Check marks and edits belong to the row, so they follow it through every sort and refresh.
#pragma once

#include <QHash>
#include <QStringList>
#include <memory>
#include <vector>

#include "trading/answer_rows.h"

class ParseRecv;

struct TradeColumn {
  int ncolid = 0;  // the field that it shows; below 0 for a text that the list makes itself
  QString title{};
  Qt::Alignment alignment = Qt::AlignRight;
  bool hasTone = false;     // its cells have the row's colour
  bool isProfit = false;    // each has the colour of its own sign
  bool isEditable = false;  // they look like fields
  double minimumWidth = 0;  // it is as wide as its texts need anyway

  bool operator==(const TradeColumn&) const = default;
};
using TradeColumns = std::vector<TradeColumn>;

class TradeRow {
 public:
  TradeRow() = default;
  TradeRow(std::initializer_list<std::pair<int, QString>> fields);
  // `places`: where each field stands among the cells.
  TradeRow(const QHash<int, int>& places, const QStringList& cells) : m_places(places), m_cells(cells) {}

  bool has(int field) const { return m_places.contains(field); }
  // As the broker sent it, or as `set` has made it; empty when the row lacks the field.
  QString text(int field) const { return m_cells.value(m_places.value(field, -1)); }
  void set(int field, const QString& text);

  // What the grid shows, sorts and exports: the user's edit, or else the text.
  QString shown(int field) const { return edits.contains(field) ? edits.value(field) : text(field); }
  QHash<int, QString> edits{};

  // Takes the broker's newest texts for this row. What the user has done to it stays.
  void renew(const TradeRow& answered);
  // The broker has taken what the user wanted with this row: nothing is left to do.
  void settle();

  int answerRow = -1;  // its place in the answer that it came from
  RowTone tone{};
  bool isChecked = false;
  bool hasFailed = false;  // shows a cross

 private:
  QHash<int, int> m_places;
  QStringList m_cells;
};
using TradeRowPtr = std::shared_ptr<TradeRow>;
using TradeRows = std::vector<TradeRowPtr>;

// With all fields, the hidden ones too.
TradeRows rowsOf(const ParseRecv& answer);
// The visible fields but the account category. Code and name stand left, and the business (131) has the tone.
TradeColumns columnsOf(const ParseRecv& answer);
