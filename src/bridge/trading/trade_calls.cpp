#include "bridge/trading/trade_calls.h"

#include <QFile>
#include <algorithm>

#include "bridge/session_manager.h"
#include "crypto/digest/md5.h"
#include "crypto/hex.h"
#include "crypto/secret_text.h"
#include "foundation/system/directories.h"
#include "foundation/text/gbk.h"
#include "ix/mobile_text.h"
#include "securities/price_limits.h"
#include "sessions/services/branch_map.h"

namespace {

constexpr int kPagingField = 1207;

bool isSecureField(int fieldId, int functionNo) {
  constexpr int kAlways[] = {134, 135, 136, 137, 158, 229, 1104};
  if (fieldId == 1227) return functionNo == 106 || functionNo == 346;
  return std::ranges::count(kAlways, fieldId) > 0;
}

// False when the field can't travel whole.
bool addTradeField(JobRequest& request, const RequestField& field, bool secure) {
  if (field.fieldId < 1 || field.fieldId > UINT16_MAX || field.value.contains(QChar(0))) return false;
  QByteArray utf8 = field.value.toUtf8();
  std::optional<TClibStr> gbk = foundation::utf8ToGbkExactly({utf8.constData(), std::size_t(utf8.size())});
  crypto::wipe({utf8.data(), std::size_t(utf8.size())});
  if (!gbk) return false;
  vyr::Values& values = request.parameters.emplace_back("ParamString", vyr::Values{field.fieldId, 0, secure}).second;
  values[1].emplace<std::string>(gbk->view());
  const int length = gbk->GetLength();
  crypto::wipe({gbk->GetBuffer(length), std::size_t(length)});
  return true;
}

void wipeTexts(JobRequest& request) {
  for (auto& [key, values] : request.parameters)
    for (vyr::Value& value : values)
      if (auto* text = std::get_if<std::string>(&value)) crypto::wipe(*text);
}

// `request` has the job's class and type, and the parameters that follow the fields.
bool sendTradeFields(SessionMgr& sessions, JobRequest request, int functionNo, const RequestFields& fields,
                     int sessionType, const SessionCallParam& callback) {
  const auto last = std::exchange(request.parameters, {});
  request.parameters.push_back({"FuncID", {functionNo}});
  const auto isThisFunction = [&](const QString& listed) { return listed.toInt() == functionNo; };
  if (std::ranges::any_of(sessions.tradingFunctionsOfType1(), isThisFunction))
    request.parameters.push_back({"FuncType", {1}});

  // One broker takes field 229 of its function calls only in the clear.
  const int plainField = request.jobType == JobRequest::ordinary && sessions.brokerCode() == "VUKA" ? 229 : 0;
  const bool isWhole = std::ranges::all_of(fields, [&](const RequestField& field) {
    const bool secure = field.secure || (field.fieldId != plainField && isSecureField(field.fieldId, functionNo));
    return addTradeField(request, field, secure);
  });
  request.parameters.insert(request.parameters.end(), last.begin(), last.end());
  const bool isTaken = isWhole && !fields.isEmpty() && sessions.send(sessionType, request, callback);
  wipeTexts(request);
  return isTaken;
}

}  // namespace

bool TradeCalls::Call5xHCheck(int functionNo, const RequestFields& fields, int sessionType,
                              const SessionCallParam& callback, CheckStage stage) {
  JobRequest request{.jobClass = stage == CheckStage::simpleCall ? "CTAJob_TC50_SimpCall" : "CTAJob_TC50_Login",
                     .jobType = JobRequest::login};
  if (stage == CheckStage::keysOnly) request.parameters.push_back({"TransRang", {0, 2}});
  if (stage == CheckStage::afterKeys) request.parameters.push_back({"TransRang", {3, 0}});
  return sendTradeFields(m_sessions, std::move(request), functionNo, fields, sessionType, callback);
}

bool TradeCalls::Call5xHJob(int functionNo, const RequestFields& fields, int sessionType,
                            const SessionCallParam& callback) {
  const bool isPaged = std::ranges::count(fields, kPagingField, &RequestField::fieldId) > 0;
  return sendTradeFields(m_sessions, {.jobClass = isPaged ? "CTAJob_TC50_MultiPageCall" : "CTAJob_TC50_FuncCall"},
                         functionNo, fields, sessionType, callback);
}

RequestFields TradeCalls::fieldsOfText(const QString& text) {
  RequestFields fields;
  for (const auto& [fieldId, value] : ix::fieldsOfLine(text.trimmed().toStdString()))
    if (fieldId != 0) fields.append({fieldId, QString::fromStdString(value)});
  return fields;
}

bool TradeCalls::Call5xhSSLShake(int sessionType, const SessionCallParam& callback) {
  return m_sessions.send(sessionType, {.jobClass = "CTAJob_5xhSSLShake", .jobType = JobRequest::login}, callback);
}

bool TradeCalls::Call5xhSSLTouch(int sessionType, const SessionCallParam& callback) {
  return m_sessions.send(sessionType, {.jobClass = "CTAJob_5xhSSLTouch", .jobType = JobRequest::login}, callback);
}

QString TradeCalls::GetMd5Str(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return QString("");
  MD5Context context;
  char chunk[4096];
  qint64 count = 0;
  while ((count = file.read(chunk, sizeof chunk)) > 0) MD5Update(context, {chunk, std::size_t(count)});
  return count < 0 ? QString("") : QString::fromStdString(crypto::lowerHex(MD5Final(context)));
}

QString TradeCalls::GetMd5Value(const QString& text) {
  return QString::fromStdString(MD5HexOfString(text.toStdString()));
}

qint64 TradeCalls::UseMapFindYYBID(qint64 brokerId, const QString& account) {
  const auto path = account.isEmpty() ? std::nullopt : foundation::homeFile("jycfg/eTrade.xml");
  const auto map = path ? LoadBranchMapProfile(*path, brokerId) : std::nullopt;
  return map ? FindBranchIdByAccount(*map, account.toStdString()) : -1;
}

QStringList TradeCalls::GetSecuZDT(const QString& code, const QString& name, int market, double previousClose,
                                   int decimals) {
  const auto textOfLimit = [&](securities::Limit limit) {
    const bool isKnown = !code.isEmpty() && !name.isEmpty();
    const float price = isKnown ? securities::priceLimit(limit, name.toStdString(), market, code.toStdString(),
                                                         float(previousClose), decimals)
                                : 0;
    return QString::number(price, 'f', decimals);
  };
  return {textOfLimit(securities::Limit::upper), textOfLimit(securities::Limit::lower)};
}
