#include "ui/trading/grid/trade_rows.h"

#include "trading/trade_fields.h"

TradeRow::TradeRow(std::initializer_list<std::pair<int, QString>> fields) {
  for (const auto& [field, text] : fields) set(field, text);
}

void TradeRow::set(int field, const QString& text) {
  if (!has(field)) m_places.insert(field, int(m_cells.size()));
  const int place = m_places.value(field);
  if (place >= m_cells.size()) m_cells.resize(place + 1);
  m_cells[place] = text;
}

void TradeRow::renew(const TradeRow& answered) {
  m_places = answered.m_places;
  m_cells = answered.m_cells;
  answerRow = answered.answerRow;
  tone = answered.tone;
}

void TradeRow::settle() {
  for (const auto [field, text] : edits.asKeyValueRange()) set(field, text);
  edits.clear();
  isChecked = false;
}

TradeRows rowsOf(const ParseRecv& answer) {
  QHash<int, int> places;
  for (const RecvField& field : answer.sFieldColstr)
    places.insert(field.m_dwFieldId, answer.getVyrIdIndex3(field.m_dwFieldId));
  TradeRows rows;
  rows.reserve(answer.sData.size());
  for (const QStringList& cells : answer.sData) {
    rows.push_back(std::make_shared<TradeRow>(places, cells));
    rows.back()->answerRow = int(rows.size()) - 1;
  }
  return rows;
}

TradeColumns columnsOf(const ParseRecv& answer) {
  constexpr int kBusiness = 131;
  QList<RecvField> fields = answer.sFieldColstr;
  std::ranges::stable_sort(fields, {}, &RecvField::nvisibleindex);
  TradeColumns columns;
  for (const RecvField& field : std::as_const(fields)) {
    const int id = field.m_dwFieldId;
    // When two fields have the same number, a row keeps only one of them.
    if (!field.m_bvisible || id == TradeField::category || answer.getVyrIdIndex3(id) != field.index) continue;
    const bool namesSecurity = id == TradeField::code || id == TradeField::securityName;
    columns.push_back({.ncolid = id,
                       .title = field.m_sFieldName,
                       .alignment = namesSecurity ? Qt::AlignLeft : Qt::AlignRight,
                       .hasTone = id == kBusiness});
  }
  return columns;
}
