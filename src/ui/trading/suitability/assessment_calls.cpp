/*
 * Carries out the calls that a web page makes through links and sends each result back to the
 * callback named in the link. run splits the link and builds a Reply, then passes trading
 * functions to callTradingFunction and the page's values, files and transfers to runCommand.
 * Failures found here and answers from the bridge go back through the same Reply. File names pass
 * through pathToRead or pathToWrite first, and an empty path ends the call with a failure text.
 * Request fields hold the session's password and are wiped once the request is handed over.
 */
#include "ui/trading/suitability/assessment_calls.h"

#include <QDateTime>
#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QUrl>

#include "bridge/records/ix_common.h"
#include "bridge/session_bridge.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "trading/request_fields.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/shell/core/web_navigation.h"

namespace {

constexpr int kCallFailed = -1;
constexpr QStringView kFileRefused = u"不允许访问该文件", kCannotSend = u"请求发送失败!";

QString withBreakTags(QString text) {
  // "\r\n" comes first in the pattern, so a Windows line end gives one break tag and not two.
  static const QRegularExpression kLineEnd("\r\n|\r|\n");
  return text.replace(kLineEnd, "<br>");
}

// Arrays and objects become compact JSON, texts and numbers plain text. The rest, such as true or
// a missing value, becomes an empty text.
QString pageText(const QVariant& value) {
  const QJsonValue json = QJsonValue::fromVariant(value);
  if (json.isArray() || json.isObject()) return compactJson(QJsonDocument::fromVariant(value));
  return json.isString() || json.isDouble() ? textOf(value) : QString("");
}

// A failure has no other rows.
QString onlyHeader(const QJsonArray& header) {
  QJsonArray rows;
  rows.append(header);
  return compactJson(QJsonDocument(rows));
}

QString failureForPage(int code, const QString& text) { return onlyHeader({code, text, 1, "", 0, ""}); }
QString failureForPage(QStringView text) { return failureForPage(kCallFailed, text.toString()); }

// Header, names, an empty row in place of the descriptions, and values: the same order of rows as
// in GetWebAnsAsString. The header here has six fields with plain numbers, while the one there has
// five, all of them text.
QString rowForPage(const QJsonArray& names, const QJsonArray& values) {
  return compactJson(QJsonDocument(QJsonArray{QJsonArray{0, "", 1, "", 0, ""}, names, QJsonArray(), values}));
}

QString transferForPage(const Answer& answer, const QString& local, const QString& remote) {
  return answer.errCode != 0 ? failureForPage(answer.errCode, answer.errInfo)
                             : rowForPage({"LOCALFILE", "REMOTEFILE"}, {local, remote});
}

// --- files; a path is empty when the page may not have it ---

QString updatesFolder() { return QString::fromStdString(foundation::appDirectories().updates()); }

QString pathToRead(const QString& name) {
  // A copy among the updates goes before the one in the home tree, so a page reads back what it
  // saved.
  const QString newer = VyrWebView::WebFile(name, updatesFolder());
  return newer.isEmpty() ? VyrWebView::WebFile(name, VyrUtil::GetHomePath()) : newer;
}

// Never in the folders from which the program loads code, pages, keys or servers.
QString pathToWrite(const QString& name) {
  // Matches the start of the path in any case of letters, so "Skin/a" is refused and so is
  // "skins/a". A leading dot covers "..", a slash an absolute path and a colon a Qt resource; a
  // null character is refused at any place.
  static const QRegularExpression kForbidden("\\A(\\.|/|:|dynalib|syscfg|webApp|skin)|\\x00",
                                             QRegularExpression::CaseInsensitiveOption);
  // Cleaned before the match, so that "a/../skin/x" is tested as "skin/x" and "a/../../x" as
  // "../x".
  const QString relative = QDir::cleanPath(name);
  if (kForbidden.match(relative).hasMatch() || !QDir().mkpath(updatesFolder())) return {};
  // canonicalPath gives an empty text for a folder that doesn't exist, which is why the folder is
  // made in the line before. Links above the updates folder are resolved here, so the loop tests
  // only the steps below it.
  QString path = QDir(updatesFolder()).canonicalPath();
  for (const QString& step : relative.split('/'))
    if (QFileInfo(path += '/' + step).isSymLink()) return {};
  // Makes the folders that lead to the file, but not the file.
  return QDir().mkpath(QFileInfo(path).path()) ? path : QString();
}

QString readForPage(const QString& name) {
  // 16 << 20 is 16,777,216 bytes. Base64 adds a third, so the text for the page can reach about 22
  // million characters.
  constexpr std::uint64_t kLongest = 16 << 20;
  const auto content = foundation::readFile(pathToRead(name).toStdString(), kLongest);
  if (!content) return failureForPage(u"文件无法读取");
  return rowForPage({"RESULT"}, {QString::fromLatin1(QByteArray::fromStdString(*content).toBase64())});
}

QString saveForPage(const QString& name, const QString& base64) {
  const QString path = pathToWrite(name);
  if (path.isEmpty()) return failureForPage(kFileRefused);
  const std::string content = QByteArray::fromBase64(base64.toLatin1()).toStdString();
  if (foundation::replaceFile(path.toStdString(), content) != foundation::ReplaceResult::done)
    return failureForPage(u"文件无法保存");
  // Saving has no result to report, so one empty name and value keep the usual four rows.
  return rowForPage({""}, {""});
}

// The page can't name another account than the session's: those fields are set last.
RequestFields Create5XForWebReq(const QVariantList& maps, const VyrTC50ClientInfo& session, int machineFlag) {
  RequestFields fields;
  for (const QVariant& entry : maps) {
    const QVariantMap map = entry.toMap();
    // "F140" and "140" both mean field 140, since mid() skips one character only if it is an F. A
    // key without a positive number is left out.
    for (auto field = map.begin(); field != map.end(); ++field)
      if (const int id = intOf(field.key().mid(field.key().startsWith('F'))); id > 0)
        setRequestField(fields, {id, pageText(field.value())});
  }
  const HostType side = session.mainzjzh.isFor(HostType::credit) ? HostType::credit : HostType::ordinary;
  // The session's fields replace what the page sent under the same ids. Abilities are the
  // exception: the session's value is not set, so one sent by the page stays.
  for (const RequestField& field : commonFields(session, firstShareholderFields(session, side), {}, machineFlag))
    if (field.fieldId != TradeField::abilities) setRequestField(fields, field);
  // From here on the fields hold the password in plain text, and the caller has to wipe them.
  setRequestField(fields, {TradeField::password, session.inputsave.password.reveal()});
  return fields;
}

}  // namespace

QString GetWebAnsAsString(const Answer& answer, int functionNo) {
  IXCommon record;
  // The record is read only if the call itself succeeded. It can still carry a return number other
  // than 0, so a failure comes either from the call or from the function, and both end in a lone
  // header.
  if (answer.errCode == 0) record.ReadInitHttp5XStr("0", answer.keyData.toString());
  const int code = answer.errCode != 0 ? answer.errCode : record.GetReturnNo();
  const QString message = withBreakTags(answer.errCode != 0 ? answer.errInfo : record.GetErrInfo());

  if (code != 0) return onlyHeader({QString::number(code), message, "0", "", ""});

  QJsonArray names, descriptions, rows;
  for (int column = 0; column < record.GetFieldNum(); ++column) {
    const QVariantMap info = record.GetFieldInfoAt(column);
    if (info.isEmpty()) continue;
    const QString name = "F" + QString::number(record.GetFieldIDAt(column));
    names.append(name);
    descriptions.append(QJsonArray{QString::number(functionNo), name, withBreakTags(textOf(info["FieldName"])),
                                   textOf(info["DataType"]), "", "0", textOf(info["Showflag"]), ""});
  }
  for (bool more = record.MoveToFirst(); more; more = record.MoveNext()) {
    QJsonArray row;
    for (int column = 0; column < record.GetFieldNum(); ++column)
      row.append(withBreakTags(record.GetItemValue3_st(column)));
    rows.append(row);
  }
  // The message stands second when there are no rows and fifth when there are: three rows give
  // "0", "", "3", "", message, and none give "0", message, "0", "", "".
  const QJsonArray header{"0", rows.isEmpty() ? message : QString(), QString::number(rows.size()), "",
                          rows.isEmpty() ? QString() : message};
  QJsonArray all{header, names, descriptions};
  for (const QJsonValue& row : std::as_const(rows)) all.append(row);
  return compactJson(QJsonDocument(all));
}

void AssessmentCalls::run(const QString& link, const PageAnswer& page) {
  const QStringList fields = fieldsOfLink(link, "vyr-frame");
  // The five fields are kind, form, function, argument and callback, in this order.
  if (fields.size() < 5) return;
  const QString kind = decodedField(fields[0]), form = fields[1], function = fields[2];
  // JSON allows no raw line break or tab inside a string, so these become HTML before the text is
  // parsed.
  const QString text =
      decodedField(fields[3]).replace("\r\n", "<br>").replace('\n', "<br>").replace('\t', "&nbsp;&nbsp;");
  // Text that can't be parsed gives an empty map. A trading call then lacks its SessionType and is
  // dropped, while vyrCloseMacDialog, which needs no argument, still works.
  const QVariantMap argument = QJsonDocument::fromJson(text.toUtf8()).object().toVariantMap();
  const bool encodes = kind == "CallTQL" && form.contains("_UrlEncode");
  // Holds copies of everything it needs, because an answer can come after run has returned and
  // while other calls are under way.
  const Reply reply = [=, callback = decodedField(fields[4])](const QString& answer) {
    page(callback, {form, function, "0",
                    encodes ? QString::fromLatin1(QUrl::toPercentEncoding(answer, "!$&'()*+,/:;=?@")) : answer});
  };
  if (kind == "CallTQL" && textOf(argument["SessionType"]) == "JYSession")
    callTradingFunction(intOf(function), argument, reply);
  else if (kind == "WebCall")
    runCommand(function, argument, reply);
}

void AssessmentCalls::callTradingFunction(int functionNo, const QVariantMap& argument, const Reply& reply) {
  const VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  // A session that the core doesn't list yet belongs to a login under way, and the lock doesn't
  // hold up its calls. One that has ended isn't listed either, but hasEnded stops it below.
  const bool isLoggingIn = !core.GetAllClientInfo().contains(m_session);
  // Failures found here go through the same function as real answers, so the page gets one form
  // for both.
  const auto onAnswer = [=](const Answer& answer) { reply(GetWebAnsAsString(answer, functionNo)); };
  if (core.isLocked() && !isLoggingIn)
    return onAnswer({.errCode = kCallFailed, .errInfo = kTradingLockedText.toString()});
  SessionMgrBridge& bridge = core.bridge();
  RequestFields fields = Create5XForWebReq(argument["JYParam"].toList(), *m_session, bridge.GetMachFlag2());
  if (m_session->hasEnded || !bridge.TCJYCall5xHJob(functionNo, fields, m_session->sessionid, {this, onAnswer}))
    onAnswer({.errCode = kCallFailed, .errInfo = kCannotSend.toString()});
  // Reached whether or not the request could be sent, so the password is wiped either way.
  wipeRequestFields(fields);
}

void AssessmentCalls::runCommand(const QString& command, const QVariantMap& argument, const Reply& reply) {
  const QString key = textOf(argument["WebCacheKey"]);
  if (command == "vyrCloseMacDialog") return m_completed();
  if (command == "vyrWebGetCacheData") return reply(pageText(m_pageValues.value(key)));
  // Gets no reply. An empty key or a call without a value stores nothing.
  if (command == "vyrWebSetCacheData" && !key.isEmpty() && argument.contains("WebCacheValue"))
    m_pageValues[key] = argument["WebCacheValue"];

  const QString local = textOf(argument["LocalFile"]), remote = textOf(argument["RemoteFile"]);
  if (local.isEmpty()) return;
  if (command == "vyrGetFile") return reply(readForPage(local));
  if (command == "vyrSaveFile" && argument.contains("Content"))
    return reply(saveForPage(local, textOf(argument["Content"])));
  if (command == "vyrDownloadFile" && !remote.isEmpty()) return download(local, remote, reply);
  if (command == "vyrUploadFile" && !remote.isEmpty()) return upload(local, remote, reply);
}

void AssessmentCalls::download(const QString& local, const QString& remote, const Reply& reply) {
  const QString path = pathToWrite(local);
  if (path.isEmpty()) return reply(failureForPage(kFileRefused));
  // The page learns the full path under which the file was stored, not the name it asked for.
  const auto onAnswer = [=](const Answer& answer) { reply(transferForPage(answer, path, remote)); };
  if (!VyrJyCoreV2::sharedInstance().bridge().DownLoadFile(path, remote, SessionType::service, {this, onAnswer}))
    reply(failureForPage(kCannotSend));
}

void AssessmentCalls::upload(const QString& local, QString remote, const Reply& reply) {
  const QString path = pathToRead(local);
  if (path.isEmpty()) return reply(failureForPage(kFileRefused));
  // This name is a placeholder for one made here: account 1001 gives "VUGE|SDX|1001_", fourteen
  // digits of local date and time, and ".html". The parameter is taken by value so that it can be
  // replaced.
  if (remote == "VUGESDXFILE")
    remote =
        "VUGE|SDX|" + m_session->inputsave.account + QDateTime::currentDateTime().toString("_yyyyMMddHHmmss") + ".html";
  // REMOTEFILE is taken from the answer and not from the name that was sent.
  const auto onAnswer = [=](const Answer& answer) { reply(transferForPage(answer, path, textOf(answer.keyData))); };
  if (!VyrJyCoreV2::sharedInstance().bridge().UpLoadFile(path, remote, true, SessionType::service, {this, onAnswer}))
    reply(failureForPage(kCannotSend));
}
