// `ParseRecv`: one answer of a trading centre as columns and rows. Tickets read cells by field number; grids take the
// visible columns. A copy is cheap.
//
// The code column stands first and the name column second, whatever the answer's order. Which columns are visible is
// decided here, not by the server's marks.
#pragma once

#include <QHash>
#include <QStringList>
#include <functional>

struct Answer;

struct RecvField {
  int index = 0;  // in a row
  int m_dwFieldId = 0;
  int m_cFieldType = 0;
  bool m_bvisible = true;
  int nvisibleindex = -1;  // among the visible columns
  QString m_sFieldName{};  // title
};

// What some lists of some brokers need besides.
enum class ParseVariant {
  plain = 0,
  newShares = 3,         // hides the quota; one broker's columns get other titles
  holdings = 4,          // hides 5899, 5900, 8004
  withoutSeat = 5,       // hides 173
  subscriptions = 6,     // hides 114
  preformatted = 7,      // widens blanks, so that a text table lines up in a proportional font
  subscriptionForm = 8,  // adds empty columns for quantity and quota as the third and fourth visible ones
  titledByCaller = 9,    // 114, 173, 5899, 5900, 8004 show only with a title of `m_fielddict`
  shortHoldings = 10,    // hides all that a list of holdings can do without
};

struct ParseOptions {
  ParseVariant variant = ParseVariant::plain;
  QHash<int, QString> m_fielddict{};  // titles by field number
};

class ParseRecv {
 public:
  // Some brokers' answers need rules of their own: `brokerCode` is the edition's short code.
  explicit ParseRecv(const QString& brokerCode = {}) : m_brokerCode(brokerCode) {}
  const QString& brokerCode() const { return m_brokerCode; }

  // Replaces what was read before, and gives `bsucflag`.
  bool parseit(const Answer& answer, const ParseOptions& options = {});

  bool bsucflag = false;
  bool btipflag = true;   // a failure is to be shown
  QString psErrorSign{};  // "S1": the call failed, "S2": the broker refused it, "S": there was nothing to read
  QString psErrorNum{}, psErrorData{};
  bool IsTimeOut() const { return m_isTimeOut; }

  QList<RecvField> sFieldColstr{};
  QList<QStringList> sData{};  // a text for each column
  int ntotalnum = 0;           // rows of all pages
  QString strpos{};            // where the next page begins
  int nrownum() const { return int(sData.size()); }
  int ncolnum() const { return int(sFieldColstr.size()); }

  bool hasField(int fieldId) const { return coldict.contains(fieldId); }
  // Empty when the row or the field is missing.
  QString getFieldData(int row, int fieldId) const { return sData.value(row).value(getVyrIdIndex3(fieldId)); }
  // A field's place among the visible columns, and in a row; -1 without one.
  int getVyrIdIndex(int fieldId) const { return sFieldColstr.value(getVyrIdIndex3(fieldId)).nvisibleindex; }
  int getVyrIdIndex2(int fieldId) const { return getVyrIdIndex(fieldId); }
  int getVyrIdIndex3(int fieldId) const { return coldict.value(fieldId, -1); }

  // The widest of a column's title and cells, by `widthOf` in the grid's font. Of cells that are bound to be
  // equally wide only the first is measured, and one counts at most 1100 points (3000 when preformatted).
  double maxwidth(int column, const std::function<double(const QString&)>& widthOf) const;

 private:
  bool fail(const char* sign, int number, const QString& text);
  void arrangeColumns(const ParseOptions& options);

  QString m_brokerCode;
  ParseVariant m_variant = ParseVariant::plain;
  bool m_isTimeOut = false;
  QHash<int, int> coldict;  // field number to `index`
};
