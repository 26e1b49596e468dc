/*
 * Turns the array form of an answer into an object and back. Both unpack functions parse the text
 * into one list, let `unpack` read the three elements in front and differ only in where they look
 * for the rows. `toString` writes the same order again and chooses the layout of the rows from the
 * shape of `data`.
 */
#include "bridge/records/json_answer.h"

#include <QJsonArray>
#include <QJsonDocument>

#include "platform/base/values.h"

namespace {

constexpr int kRows = 3;  // what stands in front: head, names, definitions

VyrJsonHeadInfo headOf(const QVariantList& head) {
  // A head with fewer than five elements is dropped whole, so the code stays 0 and the texts stay
  // null.
  if (head.size() < 5) return {};
  return {intOf(head[0]), textOf(head[1]), longOf(head[2]), textOf(head[3]), intOf(head[4]), textOf(head[4])};
}

// Everything but the rows.
std::optional<VyrJsonDataRecv> unpack(const QVariantList& all) {
  if (all.isEmpty()) return std::nullopt;
  VyrJsonDataRecv answer;
  answer.headInfo = headOf(all[0].toList());
  if (all.size() > 1)
    for (const QVariant& name : all[1].toList()) answer.fieldNames += textOf(name);
  if (all.size() > 2) answer.fieldInfos = all[2].toList();
  return answer;
}

// Text that is no JSON, or an object instead of an array, ends as an empty list here, which
// `unpack` then reports as nothing.
QVariantList arrayOf(const QString& json) { return QJsonDocument::fromJson(json.toUtf8()).array().toVariantList(); }

bool isList(const QVariant& value) { return value.typeId() == QMetaType::QVariantList; }
bool isMap(const QVariant& value) { return value.typeId() == QMetaType::QVariantMap; }
bool isText(const QVariant& value) { return value.typeId() == QMetaType::QString; }

}  // namespace

std::optional<VyrJsonDataRecv> VyrJsonDataRecv::unpackJsonDataRecvArray(const QString& json) {
  const QVariantList all = arrayOf(json);
  std::optional<VyrJsonDataRecv> answer = unpack(all);
  if (!answer) return std::nullopt;
  // With three elements or fewer this gives an empty list, so an answer without rows is still an
  // answer.
  answer->data = all.mid(kRows);
  // A single empty row says that there are none.
  if (answer->data == QVariantList{QVariant(QVariantList())}) answer->data.clear();
  return answer;
}

std::optional<VyrJsonDataRecv> VyrJsonDataRecv::unpackJsonDataRecv(const QString& json) {
  const QVariantList all = arrayOf(json);
  std::optional<VyrJsonDataRecv> answer = unpack(all);
  if (answer && all.size() > kRows) answer->data = all[kRows].toList();
  return answer;
}

// Rows count from 0 here. A row with fewer values than there are names gives an invalid value for
// the columns it lacks.
QVariant VyrJsonDataRecv::getValue(qint64 row, const QString& fieldName) const {
  const qsizetype column = fieldNames.indexOf(fieldName);
  if (column < 0 || row < 0 || row >= data.size()) return {};
  return data[row].toList().value(column);
}

void VyrJsonDataRecv::AddColumn(const QString& fieldName) {
  if (!fieldName.isEmpty()) fieldNames += fieldName;
}

void VyrJsonDataRecv::AddRowData(const QVariant& row) {
  if (isList(row) || isMap(row) || (isText(row) && data.isEmpty())) data.push_back(row);
}

QString VyrJsonDataRecv::toString() const {
  const QString position = headInfo.posStr.isNull() ? QString::number(headInfo.pos) : headInfo.posStr;
  // The count is taken from `data`; `headInfo.Num` is not written back.
  const QVariantList head{headInfo.errorCode, headInfo.errorInfo + QStringLiteral(""), qlonglong(data.size()),
                          headInfo.cookies + QStringLiteral(""), position};
  QVariantList all{QVariant(head), fieldNames, QVariant(fieldInfos)};
  // Rows of values follow each other; one value alone, dictionaries and a text stay together.
  const bool rowByRow = !data.isEmpty() && isList(data[0]) && !(data.size() == 1 && fieldNames.size() == 1);
  // Rows [1,2] and [3,4] become the fourth and fifth elements. The single value [[7]] stays whole
  // as the fourth element, and so does an empty `data`, as [].
  if (rowByRow) {
    all += data;
  } else {
    all.push_back(data);
  }
  return compactJson(QJsonDocument(QJsonArray::fromVariantList(all)));
}
