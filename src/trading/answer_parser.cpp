/*
 * Turns the text table of an answer into columns and rows that other code reads by field number.
 * `parseit` turns unusable answers away first, then lists the columns, reads the cells in that
 * order and lets `arrangeColumns` settle visibility, titles and the lookup by number. Reading has
 * to come before arranging: a column's `index` is its place in the record until then, and its
 * place in a row afterwards.
 */
#include "trading/answer_parser.h"

#include <QSet>

#include "access/job.h"
#include "bridge/answer.h"
#include "bridge/records/ix_common.h"
#include "platform/base/one_of.h"
#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/trade_fields.h"

namespace {

// --- columns ---

bool isTitledByCaller(int fieldId) { return isOneOf(fieldId, {114, 173, 5899, 5900, 8004}); }

bool isAlwaysHidden(const RecvField& column, const QString& broker) {
  const int id = column.m_dwFieldId;
  const QString& title = column.m_sFieldName;
  return isOneOf(id, {51, 100, 113, 130, 166, 167, 168, 246, 307, 333, 397, 960, 1213, 1231, 1233, 1286, 1289}) ||
         (id >= 250 && id <= 259) || (id >= 340 && id <= 349) || title == "参数" || title == "(参数)操作数据" ||
         (broker == edition::VOPI && title == "参考保本价") || (broker == edition::VUTE && title == "委托类型") ||
         (isOneOf(broker, {edition::VUMO, edition::VUKA}) && id == 10000);
}

bool isHiddenByVariant(int id, const ParseOptions& options, const QString& broker) {
  switch (options.variant) {
    case ParseVariant::newShares: return id == TradeField::subscriptionQuota || (broker == edition::VUKA && id == 1306);
    case ParseVariant::holdings: return isOneOf(id, {5899, 5900, 8004});
    case ParseVariant::withoutSeat: return id == TradeField::seat;
    case ParseVariant::subscriptions: return id == 114;
    // A title that is given but empty counts as none, so the column stays hidden.
    case ParseVariant::titledByCaller: return isTitledByCaller(id) && options.m_fielddict.value(id).isEmpty();
    case ParseVariant::shortHoldings: return isTitledByCaller(id) || isOneOf(id, {958, 5529, 5530, 5531});
    default: return false;
  }
}

QString titleOf(const RecvField& column, const ParseOptions& options, const QString& broker) {
  const int id = column.m_dwFieldId;
  if (options.variant == ParseVariant::newShares && broker == edition::VOLK) {
    if (id == 213) return "是否注册制";
    if (id == TradeField::subscriptionQuota) return "是否科创板";
  }
  const bool isGiven = options.variant == ParseVariant::titledByCaller && isTitledByCaller(id);
  return isGiven ? options.m_fielddict.value(id, column.m_sFieldName) : column.m_sFieldName;
}

void moveToFront(QList<RecvField>& columns, int fieldId, const QStringList& titles) {
  const auto found = std::ranges::find_if(columns, [&](const RecvField& column) {
    return column.m_dwFieldId == fieldId || titles.contains(column.m_sFieldName);
  });
  if (found != columns.end()) columns.move(found - columns.begin(), 0);
}

// In the order in which they are shown; `index` is still the place in the record.
QList<RecvField> columnsOf(const IXCommon& record) {
  QList<RecvField> columns;
  for (int at = 0; at < record.GetFieldNum(); ++at) {
    const QVariantMap info = record.GetFieldInfoAt(at);
    columns.append({.index = at,
                    .m_dwFieldId = record.GetFieldIDAt(at),
                    .m_cFieldType = intOf(info["DataType"]),
                    .m_sFieldName = info["FieldName"].toString()});
  }
  // The name moves first and the code after it, which leaves the code at place 0 and the name at
  // 1; the other way round the name would lead.
  moveToFront(columns, TradeField::securityName, {"证券名称", "合约名称", "新股名称"});
  moveToFront(columns, TradeField::code, {"证券代码", "合约代码", "新股代码"});
  return columns;
}

// --- cells ---

QString withLineBreaks(QString cell, bool bracketsBreak) {
  if (cell.contains(u'<')) cell.replace("<v8q&br1>", "\r").replace("<v8q%br2>", "\n");
  return bracketsBreak ? cell.replace("[+]", "\r") : cell;
}

// The fourth row holds the table's heading, whose gaps have widths of their own.
QString withWideBlanks(QString cell, qsizetype row) {
  // Longest gaps go first, or the rule for two blanks would eat the longer ones. The marks keep
  // blanks already put in from being matched again by a shorter gap: eight blanks become three
  // marks and in the end twelve blanks.
  constexpr qsizetype heading = 3;
  if (row != heading) return cell.replace(" ", "  ");
  const std::pair<int, QString> gaps[] = {{8, "<1><1><1>"}, {6, "<1><1><1> "}, {4, "<1><1> "}, {2, "<1><1>"}};
  for (const auto& [blanks, marks] : gaps) cell.replace(QString(blanks, u' '), marks);
  return cell.replace("<1>", "    ");
}

QList<QStringList> rowsOf(IXCommon& record, const QList<RecvField>& columns, ParseVariant variant,
                          const QString& broker) {
  const bool bracketsBreak = broker == edition::VUKA;
  QList<QStringList> rows;
  for (bool more = record.MoveToFirst(); more; more = record.MoveNext()) {
    QStringList cells;
    cells.reserve(columns.size());
    for (const RecvField& column : columns) {
      cells << withLineBreaks(record.GetItemValue3_st(column.index), bracketsBreak);
      // The current row is not in `rows` yet, so the size is this row's number, counted from 0.
      if (variant == ParseVariant::preformatted) cells.last() = withWideBlanks(cells.last(), rows.size());
    }
    rows << std::move(cells);
  }
  return rows;
}

// Cells of the same pattern are equally wide: all digits have one width, and all Chinese characters have another.
QString shapeOfCell(QString cell) {
  // "12.50" and "98.76" both become "00.00", so `maxwidth` measures only the first of them.
  for (QChar& each : cell) {
    if (each >= u'0' && each <= u'9') each = u'0';
    if (each >= u'一' && each <= u'龥') each = u'一';
  }
  return cell;
}

}  // namespace

bool ParseRecv::fail(const char* sign, int number, const QString& text) {
  psErrorSign = QString::fromLatin1(sign);
  psErrorNum = QString::number(number);
  psErrorData = text;
  return false;
}

// Everything but the broker code is reset, so `btipflag` is true again and a failed answer leaves
// no old rows. `m_isTimeOut` is set before the first failure can return, which lets `IsTimeOut`
// tell about calls that failed.
bool ParseRecv::parseit(const Answer& answer, const ParseOptions& options) {
  *this = ParseRecv(QString(m_brokerCode));
  m_variant = options.variant;
  m_isTimeOut = answer.errType == vyr::ulmex::kEngineError && answer.errCode == vyr::ulmex::kTimedOut;
  if (!answer.usable()) return fail("S1", answer.errCode, answer.errInfo);
  const QString table = answer.keyData.toString();
  if (table.isEmpty()) return fail("S", -1, "取回空包");

  IXCommon record;
  record.ReadInitHttp5XStr("0", table);
  const QString remark = withLineBreaks(record.GetErrInfo(), false);
  // A remark with these words counts as a refusal even when the return number is 0.
  if (record.GetReturnNo() != 0 || remark.contains("暂不支持")) return fail("S2", record.GetReturnNo(), remark);

  sFieldColstr = columnsOf(record);
  sData = rowsOf(record, sFieldColstr, m_variant, m_brokerCode);
  arrangeColumns(options);
  ntotalnum = record.GetTotalReturn();
  // Either is -1 when the answer lacks the field. `row[total]` needs a test for that, while
  // `row.value` then gives an empty text.
  const int total = getVyrIdIndex3(TradeField::totalRows), position = getVyrIdIndex3(TradeField::nextPage);
  for (const QStringList& row : std::as_const(sData)) {
    // The last positive count among the rows replaces the record's own total; of the page
    // positions the first filled one is kept.
    if (total >= 0 && intOf(row[total]) > 0) ntotalnum = intOf(row[total]);
    if (strpos.isEmpty()) strpos = row.value(position);
  }
  return bsucflag = true;
}

void ParseRecv::arrangeColumns(const ParseOptions& options) {
  QList<int> visible;
  for (int at = 0; at < ncolnum(); ++at) {
    RecvField& column = sFieldColstr[at];
    column.index = at;
    // The category stays visible whatever the hiding rules say. They test the server's own title,
    // so they must run before `titleOf` replaces it.
    column.m_bvisible =
        column.m_dwFieldId == TradeField::category ||
        !(isAlwaysHidden(column, m_brokerCode) || isHiddenByVariant(column.m_dwFieldId, options, m_brokerCode));
    column.m_sFieldName = titleOf(column, options, m_brokerCode);
    if (column.m_bvisible) visible << at;
    // When a field number occurs twice, lookups find the first column.
    if (!hasField(column.m_dwFieldId)) coldict.insert(column.m_dwFieldId, at);
  }
  const auto addEmpty = [&](int fieldId, const QString& title, qsizetype place) {
    // In the rows the new column goes last, so the indexes already given stay right; only its
    // place among the visible ones lies further forward. `ncolnum()` is its index until `append`
    // lengthens the list.
    visible.insert(std::min(place, visible.size()), ncolnum());
    coldict.insert(fieldId, ncolnum());
    sFieldColstr.append({.index = ncolnum(), .m_dwFieldId = fieldId, .m_sFieldName = title});
    for (QStringList& row : sData) row << QString();
  };
  if (options.variant == ParseVariant::subscriptionForm) {
    addEmpty(TradeField::subscribedQuantity, "申购数量", 2);
    addEmpty(TradeField::subscriptionQuota, "申购额度", 3);
  }
  // Numbered last, because `addEmpty` shifts the places; hidden columns keep -1.
  for (int place = 0; place < visible.size(); ++place) sFieldColstr[visible[place]].nvisibleindex = place;
}

double ParseRecv::maxwidth(int column, const std::function<double(const QString&)>& widthOf) const {
  const double limit = m_variant == ParseVariant::preformatted ? 3000 : 1100;
  // The title counts in full; the limit holds for cells only.
  double widest = widthOf(sFieldColstr.value(column).m_sFieldName);
  QSet<QString> measured;
  for (const QStringList& row : sData) {
    const QString cell = row.value(column), shape = shapeOfCell(cell);
    if (measured.contains(shape)) continue;
    measured.insert(shape);
    widest = std::max(widest, std::min(limit, widthOf(cell)));
  }
  return widest;
}
