#include "bridge/records/ix_common.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/core_text.h"
#include "foundation/text/gbk.h"
#include "foundation/text/numbers.h"
#include "ix/record.h"
#include "marketdata/wire_text.h"
#include "platform/base/values.h"

namespace {

namespace option = ix::option;
constexpr int kMaxSize = 65535;
constexpr int kPackedList = 50;

std::optional<CIXCommon> readRequest(const CIXCommon& written) {
  CIXCommon request;
  if (written.GetFatalError() != ix::FatalError::none ||
      !request.CreateStructAs(written.GetStructID(), written.GetBuffer(), 0, ix::access::read,
                              option::request | option::utf8))
    return std::nullopt;
  return request;
}

// Web pages show line breaks, and what servers write for them, as marks of their own.
QString forPages(QString text) {
  for (const char* lineBreak : {"\\r\\n", "\r\n", "\\r", "\r", "\\n", "\n"})
    text.replace(QString::fromLatin1(lineBreak), QStringLiteral("<br>"), Qt::CaseInsensitive);
  return text;
}

QString textOfJson(const QJsonValue& value) {
  if (value.isArray()) return compactJson(QJsonDocument(value.toArray()));
  if (value.isObject()) return compactJson(QJsonDocument(value.toObject()));
  return textOf(value.toVariant());
}

QVariantMap mapOf(const ix::FieldInfo* info) {
  if (!info) return {};
  return {{"FieldID", info->fieldId},
          {"DataType", info->dataType},
          {"DispFlag", info->displayFlag},
          {"ExpType", info->extendedType},
          {"FieldName", QString::fromStdString(marketdata::fromGbk(info->name))},
          {"Showflag", info->showFlag},
          {"Cacheflag", info->cacheFlag},
          {"StructID", info->structId}};
}

// Field 50 may carry more values of its row: "15=a,5=b#2Cc", with =, comma and # written as #3D, #2C and #23.
QMap<int, QString> readPackedList(const QString& list) {
  QMap<int, QString> values;
  for (const QStringView item : QStringView(list).split(u',', Qt::SkipEmptyParts)) {
    const qsizetype equals = item.indexOf(u'=');
    const int fieldId = item.left(equals).toInt();
    if (equals < 0 || fieldId <= 0 || values.contains(fieldId)) continue;
    QString value = item.mid(equals + 1).toString();
    value.replace(QStringLiteral("#3D"), QStringLiteral("="), Qt::CaseInsensitive);
    value.replace(QStringLiteral("#2C"), QStringLiteral(","), Qt::CaseInsensitive);
    values.insert(fieldId, value.replace(QStringLiteral("#23"), QStringLiteral("#")));
  }
  return values;
}

QString nullWhenEmpty(const QString& text) { return text.isEmpty() ? QString() : text; }

}  // namespace

IXCommon::IXCommon() : IXCommon(std::shared_ptr<CWtCache>()) {}
IXCommon::IXCommon(std::shared_ptr<CWtCache> cache)
    : cache_(std::move(cache)), own_(std::make_unique<CIXCommon>(nullptr, cache_.get())), record_(own_.get()) {}
IXCommon::IXCommon(CIXCommon& record) : record_(&record) {}
IXCommon::~IXCommon() = default;
IXCommon::IXCommon(IXCommon&&) noexcept = default;
IXCommon& IXCommon::operator=(IXCommon&&) noexcept = default;

void IXCommon::Reset() {
  if (own_) own_->Reset();
  secureFields_.clear();
  packed_.reset();
}

// --- writing ---

bool IXCommon::WriteInit(const QString& structName, std::size_t maxBufSize) {
  Reset();
  if (!own_ || maxBufSize == 0 || maxBufSize > kMaxSize) return false;
  if (!own_->CreateStructToNodeWrite(structName.toStdString(), maxBufSize)) return false;
  own_->ModifyPkgOpt(option::tagged | option::freeFields | option::keys, 0);
  return true;
}

bool IXCommon::SetItemValue(const QString& key, const QString& value, bool secure) {
  if (!own_ || value.isNull() || !own_->SetItemValue(key.toStdString(), value.toStdString(), secure)) return false;
  markField(own_->GetFieldIDAt(*own_->FindField(key.toStdString())), secure);
  return true;
}

bool IXCommon::SetItemValue2(int fieldId, const QString& value, bool secure) {
  if (!own_ || value.isNull() || !own_->SetItemValue(std::uint16_t(fieldId), value.toStdString(), secure)) return false;
  markField(fieldId, secure);
  return true;
}

void IXCommon::markField(int fieldId, bool secure) {
  secureFields_.removeAll(fieldId);
  if (secure) secureFields_ += fieldId;
}

bool IXCommon::SetItemValueBynary2(int fieldId, const QByteArray& bytes, bool secure) {
  return own_ && own_->SetItemBinaryValue(std::uint16_t(fieldId), bytes.toStdString(), secure, true);
}

bool IXCommon::SetItemValue_AsGBK(const QString& key, const QString& value, bool secure) {
  return SetItemValue(key, QString(value).replace(u'|', QStringLiteral("\\s")), secure);
}

bool IXCommon::SetItemValue2_AsGBK(int fieldId, const QString& value, bool secure) {
  return SetItemValue2(fieldId, QString(value).replace(u'|', QStringLiteral("\\s")), secure);
}

bool IXCommon::AddEOL() {
  if (!own_) return false;
  if (cache_) own_->SetCacheAndCookiesItems();
  return own_->AddEOL();
}

bool IXCommon::SetEOR() { return own_ && own_->SetEOR(); }

bool IXCommon::ModifyPkgOpt(int addItem, int delItem) {
  record_->ModifyPkgOpt(std::uint32_t(addItem), std::uint32_t(delItem));
  return true;
}

int IXCommon::GetPkgOpt() const { return int(record_->GetOptions() & option::packageBits); }

RequestFields IXCommon::GetFieldList() const {
  std::optional<CIXCommon> request = own_ ? readRequest(*own_) : std::nullopt;
  if (!request || request->GetDataLineCount() != 1 || !request->MoveToLine(1)) return {};
  RequestFields fields;
  for (std::size_t i = 0; i < request->GetFieldNum(); ++i) {
    const int fieldId = request->GetFieldIDAt(i);
    const bool secure = secureFields_.contains(fieldId);
    const auto value = request->GetItemRawBinaryValueByExtIndex(i, secure ? ix::kSecure : ix::kPlain);
    if (!value) return {};
    fields.append({fieldId, QString::fromStdString(*value), secure});
  }
  return fields;
}

QString IXCommon::GetIXStr() const {
  if (!own_ || own_->GetFatalError() != ix::FatalError::none || own_->GetDataLen() == 0) return {};
  return QString::fromStdString(own_->GetBuffer());
}

QString IXCommon::GetMobIXStr() const {
  const std::optional<CIXCommon> request = own_ ? readRequest(*own_) : std::nullopt;
  std::string text;
  if (!request || !request->SaveToMIX(true, text) || !foundation::firstOutsideGbk(text).empty()) return {};
  if (text.ends_with("\r\n")) text.resize(text.size() - 2);
  return QString::fromStdString(text);
}

// --- reading ---

bool IXCommon::ReadInitIXStr(const QString& structName, const QString& text) {
  Reset();
  constexpr std::uint32_t options = option::answer | option::utf8;
  if (!own_ || text.isEmpty() ||
      !own_->CreateStructAs(structName.toStdString(), text.toStdString(), 0, ix::access::read, options))
    return false;
  if (cache_) own_->SaveCacheFieldsNow();
  return true;
}

bool IXCommon::ReadInitHttp5XStr(const QString& structName, const QString& text) {
  Reset();
  return own_ && !structName.isEmpty() && !text.isEmpty() &&
         own_->LoadFromMOBIX(false, structName.toStdString(), text.toStdString(), true) && MoveToFirst();
}

int IXCommon::GetReturnNo() const { return record_->GetReturnNo(); }
int IXCommon::GetTotalReturn() const { return record_->GetTotalReturn(); }

QString IXCommon::GetErrInfo() const {
  return nullWhenEmpty(decoded(record_->GetSummary(ix::Summary::errorText)).section(u'|', 0, 0));
}
QString IXCommon::GetNextPageID() const { return nullWhenEmpty(decoded(record_->GetNextPageID())); }
QString IXCommon::GetCookies() const { return nullWhenEmpty(decoded(record_->GetCookies())); }
int IXCommon::GetStructID() const { return std::uint16_t(clibAtol(record_->GetStructID())); }
QString IXCommon::GetStructStrID() const { return nullWhenEmpty(QString::fromStdString(record_->GetStructID())); }

int IXCommon::GetFieldNum() const { return int(record_->GetFieldNum()); }
int IXCommon::GetFieldIDAt(int column) const { return record_->GetFieldIDAt(std::size_t(column)); }
QString IXCommon::GetFieldKeyAt(int column) const {
  const std::optional<std::string_view> key = record_->GetFieldKeyAt(std::size_t(column));
  return key ? nullWhenEmpty(screenText(*key)) : QString();
}
QVariantMap IXCommon::GetFieldInfoAt(int column) const { return mapOf(record_->GetFieldInfoAt(std::size_t(column))); }
QVariantMap IXCommon::GetFieldInfoByID(int fieldId) const {
  return mapOf(record_->GetFieldInfoByID(std::uint16_t(fieldId)));
}

bool IXCommon::MoveToLine(int row) {
  packed_.reset();
  return row >= 0 && record_->MoveToLine(std::size_t(row));
}
bool IXCommon::MoveNext() {
  packed_.reset();
  return record_->MoveNext();
}

QString IXCommon::decoded(const std::optional<std::string>& bytes) const {
  if (!bytes) return {};
  return isUtf8() ? QString::fromStdString(*bytes) : screenText(*bytes);
}

bool IXCommon::isUtf8() const { return record_->GetOptions() & option::utf8; }

QString IXCommon::valueAt(std::optional<std::size_t> column, bool secure, int maxRetSize) const {
  if (!column || maxRetSize < 1 || maxRetSize > kMaxSize) return {};
  const ix::Coding coding = secure ? ix::kSecure : ix::kPlain;
  std::optional<std::string> value = record_->GetItemRawBinaryValueByExtIndex(*column, coding);
  if (!value) return {};
  const auto room = std::size_t(maxRetSize);
  if (value->size() > room)
    value->resize(isUtf8() ? marketdata::wholeUtf8(*value, room) : marketdata::wholeGbk(*value, room));
  return nullWhenEmpty(decoded(value));
}

QString IXCommon::packedValue(int fieldId) const {
  if (!packed_) packed_ = readPackedList(valueAt(record_->FindField(kPackedList), false, kMaxSize));
  return packed_->value(fieldId);
}

QString IXCommon::GetItemValue(const QString& key, bool secure, int maxRetSize) const {
  return valueAt(record_->FindField(clibUtf8ToMultiByte(key.toStdString()).view()), secure, maxRetSize);
}

QString IXCommon::GetItemValue2(int fieldId, bool secure, int maxRetSize) const {
  const QString packed = packedValue(fieldId);
  return packed.isEmpty() ? valueAt(record_->FindField(std::uint16_t(fieldId)), secure, maxRetSize) : packed;
}

QString IXCommon::GetItemValue3(int column, bool secure, int maxRetSize) const {
  return valueAt(std::size_t(column), secure, maxRetSize);
}

QString IXCommon::GetItemValue_AsGBK(const QString& key, bool secure, int maxRetSize) const {
  return GetItemValue(key, secure, maxRetSize).replace(QStringLiteral("\\s"), QStringLiteral("|"));
}

QString IXCommon::GetItemValue2_AsGBK(int fieldId, bool secure, int maxRetSize) const {
  return GetItemValue2(fieldId, secure, maxRetSize).replace(QStringLiteral("\\s"), QStringLiteral("|"));
}

QString IXCommon::GetItemValue3_AsGBK(int column, bool secure, int maxRetSize) const {
  return GetItemValue3(column, secure, maxRetSize).replace(QStringLiteral("\\s"), QStringLiteral("|"));
}

QString IXCommon::GetItemValue3_st(int column, bool secure) const {
  const QString value = GetItemValue3(column, secure);
  return value == QStringLiteral("(null)") ? QStringLiteral("") : value;
}

// --- JSON ---

QString IXCommon::GetJsonStr(const QString& text) {
  IXCommon answer;
  answer.ReadInitIXStr(QStringLiteral("0"), text);
  return GetJsonStrFromIXCommon(answer);
}

QString IXCommon::GetJsonStrHttp5XStr(const QString& text) {
  IXCommon answer;
  answer.ReadInitHttp5XStr(QStringLiteral("0"), text);
  return GetJsonStrFromIXCommon(answer);
}

QString IXCommon::GetJsonStrFromIXCommon(IXCommon& answer) {
  QJsonArray names, infos, rows;
  const int code = answer.GetReturnNo();
  for (int i = 0; code == 0 && i < answer.GetFieldNum(); ++i) {
    const QString key = answer.GetFieldKeyAt(i), fieldId = QString::number(answer.GetFieldIDAt(i));
    names.append(key.isEmpty() ? u'F' + fieldId : forPages(key));
    const QVariantMap info = answer.GetFieldInfoAt(i);
    if (!info.isEmpty())
      infos.append(QJsonArray{"0", fieldId, forPages(info["FieldName"].toString()), info["DataType"].toString(), "",
                              "0", info["Showflag"].toString(), ""});
  }
  for (bool more = code == 0 && answer.MoveToFirst(); more; more = answer.MoveNext()) {
    QJsonArray row;
    for (int i = 0; i < answer.GetFieldNum(); ++i) row.append(forPages(answer.GetItemValue3(i)) + QStringLiteral(""));
    rows.append(row);
  }
  const QString error = forPages(answer.GetErrInfo()) + QStringLiteral("");
  QJsonArray all{QJsonArray{QString::number(code), error, QString::number(rows.size()), "", error}, names, infos};
  for (const QJsonValue& row : std::as_const(rows)) all.append(row);
  return compactJson(QJsonDocument(all));
}

QString IXCommon::GetJsonMIXStr(const QString& text) {
  IXCommon answer;
  std::string json;
  if (!answer.ReadInitIXStr(QStringLiteral("0"), text) || !answer.record_->SaveToJSONMIX(true, {}, json)) return {};
  return screenText(json);
}

QString IXCommon::GetIXFromJsonStr(const QString& structName, const QString& json) {
  IXCommon request;
  const QJsonObject values = QJsonDocument::fromJson(json.toUtf8()).object();
  bool complete = request.WriteInit(structName, kMaxSize);
  for (auto value = values.begin(); value != values.end(); ++value)
    complete = complete && request.SetItemValue(value.key(), textOfJson(*value) + QStringLiteral(""));
  return complete && request.AddEOL() && request.SetEOR() ? request.GetIXStr() : QString();
}

QString IXCommon::UpdateVersionFormat(const QString& version) {
  return QString::number(clibParseVersionDword(version.toStdString()));
}

QString IXCommon::UpdateVersionDwordStringFormat(const QString& version) {
  return QString::fromLatin1(clibFormatVersionDword(std::uint32_t(longOf(version))).c_str());
}
