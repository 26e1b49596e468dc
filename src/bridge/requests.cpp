/*
 * Builds a `JobRequest` with a job class and named parameters for the call of a screen and passes
 * it to the session manager, whose result goes back to the caller. Packed records pass through
 * `sendPacked`, which also applies the switch to level 1, and named calls through `sendNamed`.
 * Stream and JSON calls go to the cloud feed first when there is one, and otherwise end in those
 * same two ways. The cache functions at the end ask the "DataCache" service and send nothing to a
 * server.
 */
#include "bridge/requests.h"

#include "bridge/core_text.h"
#include "bridge/quotes/decoded_reply.h"
#include "bridge/quotes/second_ticks.h"
#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "ix/record_code_page.h"
#include "marketdata/trades.h"
#include "platform/base/timers.h"
#include "platform/base/values.h"
#include "sessions/service.h"

namespace {

constexpr quint64 kLevel2 = 4;
constexpr quint64 kOrderBook = 4650;  // i16 market at 2, u8 levels at 31

// What the services that keep quotes up to date read of a request.
QString pageText(const HQCacheReqParam& page, bool isGetCache, const QString& operType = {}) {
  // The object is left open here, so that the operation can follow before the brace. Page 7, batch
  // 3, view 2 with the cache gives {"PageID":"7","BatchID":3,"ViewID":"2","GetCache":"1"}; the
  // batch is a bare number, the others are texts.
  const QString text = QString::asprintf(R"({"PageID":"%llu","BatchID":%llu,"ViewID":"%llu","GetCache":"%i")",
                                         page.pageID, page.batchID, page.viewID, isGetCache ? 1 : 0);
  return text + (operType.isNull() ? QString("}") : QString(R"(,"OperType":"%1"})").arg(operType));
}

// Three bytes, then the name with its zero byte; all zero for a name that doesn't fit.
std::string entryOption(const std::string& entry) {
  // 51 bytes are 3 in front, up to 47 of the name and the closing zero. A name of 47 bytes fills
  // positions 3 to 49 and leaves byte 50 as its end.
  std::string option(51, '\0');
  if (entry.size() <= 47) option.replace(3, entry.size(), entry);
  return option;
}

// A name with a character that GBK lacks is refused: with that character dropped, it would name another file.
bool isCorePath(const QString& path) { return !path.isEmpty() && foundation::utf8ToGbkExactly(path.toStdString()); }

// The last comparison is a range: session types from `firstSecondService` upwards pass as well as
// the ones named before it.
bool hasFiles(int sessionType) {
  return sessionType == SessionType::quotes || sessionType == SessionType::tql || sessionType == SessionType::service ||
         sessionType == SessionType::secondService || sessionType == SessionType::information ||
         sessionType >= SessionType::firstSecondService;
}

}  // namespace

bool Requests::CallRedirectJob(quint64 requestNo, quint64 target, quint64 useBridge, const QByteArray& data,
                               int sessionType, const SessionCallParam& callback) {
  return sendPacked({requestNo, target, useBridge, data}, {}, sessionType, callback);
}

bool Requests::CallRedirectJob(quint64 requestNo, quint64 target, quint64 useBridge, const QByteArray& data,
                               const HQCacheReqParam& page, bool isGetCache, int sessionType,
                               const SessionCallParam& callback) {
  return sendPacked({requestNo, target, useBridge, data}, pageText(page, isGetCache), sessionType, callback);
}

bool Requests::CallRedirectJob(quint64 requestNo, quint64 target, quint64 useBridge, const QByteArray& data,
                               const HQCacheReqParam& page, bool isGetCache, const QString& operType, int sessionType,
                               const SessionCallParam& callback) {
  // A null `operType` is made an empty one because `pageText` leaves the field out for null. This
  // overload thus writes "OperType" in every case, while the one without the parameter never does.
  return sendPacked({requestNo, target, useBridge, data}, pageText(page, isGetCache, operType.isNull() ? "" : operType),
                    sessionType, callback);
}

bool Requests::CallRedirectJob(quint64 requestNo, quint64 target, quint64 useBridge, const QByteArray& data,
                               int sessionType, const SessionCallParam& callback, bool isUpdateHQDataMaintain) {
  // The flag is turned round on its way: true, to update, becomes "NoUpdate" 0.
  const QString text = isUpdateHQDataMaintain ? R"({"NoUpdate":"0"})" : R"({"NoUpdate":"1"})";
  return sendPacked({requestNo, target, useBridge, data}, text, sessionType, callback);
}

// `record.data` only refers to the caller's bytes, so the record must not be kept after this call.
bool Requests::sendPacked(const PackedRecord& record, const QString& jobText, int sessionType,
                          const SessionCallParam& callback) {
  // This needs the target as the screen gave it. After `ChangeTarget` a 4 would already be 0, and
  // the number of levels would stay at ten.
  const QByteArray data = ChangeHQInfoBspNum(record.target, record.requestNo, record.data);
  JobRequest request{.jobClass = "CTAJob_Redirect",
                     .parameters = {{"ReqNo", {qint64(record.requestNo)}},
                                    {"Target", {qint64(ChangeTarget(record.target))}},
                                    {"UseBridge", {qint64(record.useBridge)}}}};
  // Without data the parameter is left out altogether instead of being sent empty; the same holds
  // for the job text.
  if (!data.isEmpty()) request.parameters.push_back({"Body", {data.toStdString()}});
  if (!jobText.isEmpty()) request.parameters.push_back({"JobDataString", {jobText.toStdString()}});
  return m_sessions.send(sessionType, request, callback);
}

quint64 Requests::ChangeTarget(quint64 target) const { return target == kLevel2 && m_bForceTargetL1 ? 0 : target; }

// Level 1 has five levels of an order book where level 2 has ten.
QByteArray Requests::ChangeHQInfoBspNum(quint64 target, quint64 functionNo, const QByteArray& data) const {
  constexpr int marketAt = 2, levelsAt = 31;
  // The size check comes before the bytes are read: with at least 32 bytes, both the market at 2
  // and 3 and the levels at 31 exist.
  if (target != kLevel2 || functionNo != kOrderBook || !m_bForceTargetL1 || data.size() <= levelsAt) return data;
  // The low byte comes first: 44 and 1 make 44 + 256 = 300. The casts keep bytes above 127 from
  // counting as negative.
  const int market = quint8(data[marketAt]) | quint8(data[marketAt + 1]) << 8;
  // Only markets 0 and 1 with exactly ten levels are changed; any other request goes out as it
  // came.
  if (market > 1 || data[levelsAt] != 10) return data;
  QByteArray changed = data;
  changed[levelsAt] = 5;
  return changed;
}

bool Requests::CallTQL(const QString& name, const QString& option, int sessionType, const SessionCallParam& callback) {
  return sendNamed(name, option.toStdString(), {}, JobRequest::ordinary, sessionType, callback);
}

bool Requests::CallTQL(const QString& name, const QString& option, const HQCacheReqParam& page, bool isGetCache,
                       int sessionType, const SessionCallParam& callback) {
  return sendNamed(name, option.toStdString(), pageText(page, isGetCache), JobRequest::ordinary, sessionType, callback);
}

bool Requests::CallTQLData(const QString& name, const QByteArray& data, int sessionType,
                           const SessionCallParam& callback) {
  // The job text is a plain word here, not the JSON that pages send.
  return sendNamed(name, data.toStdString(), "CallINetDataJob", JobRequest::ordinary, sessionType, callback);
}

bool Requests::CallTQLGBK(const QString& name, const QString& option, int sessionType,
                          const SessionCallParam& callback) {
  const auto gbk = ix::recordFromUtf8(option.toStdString());
  // The text is converted before anything is sent, so a failed conversion gives false and no
  // answer follows.
  return gbk && sendNamed(name, *gbk, {}, JobRequest::ordinary, sessionType, callback);
}

bool Requests::LoginTQL(const QString& name, const QString& option, int sessionType, const SessionCallParam& callback) {
  // Differs from `CallTQL` only in the job type, which is what lets it pass before the session has
  // logged in.
  return sendNamed(name, option.toStdString(), {}, JobRequest::login, sessionType, callback);
}

bool Requests::LoginTQLGBK(const QString& name, const QString& option, int sessionType,
                           const SessionCallParam& callback) {
  const auto gbk = ix::recordFromUtf8(option.toStdString());
  return gbk && sendNamed(name, *gbk, {}, JobRequest::login, sessionType, callback);
}

bool Requests::sendNamed(const QString& name, const std::string& body, const QString& jobText, int jobType,
                         int sessionType, const SessionCallParam& callback) {
  // Refused before the session manager sees it, so the callback is not called.
  if (name.isEmpty() || body.empty()) return false;
  JobRequest request{.jobClass = "CTAJob_InetTQL",
                     .jobType = jobType,
                     .parameters = {{"Name", {name.toStdString()}}, {"Body", {body}}}};
  if (!jobText.isEmpty()) request.parameters.push_back({"JobDataString", {jobText.toStdString()}});
  return m_sessions.send(sessionType, request, callback);
}

bool Requests::CallHQStream(const QString& name, const QByteArray& data, int sessionType,
                            const SessionCallParam& callback) {
  const auto taken =
      send(m_targets.cloudFeed, &VyrSZCloudeSDKProtocol::DelegateHQStream, name, data, sessionType, callback);
  // Only when the feed gives no result at all does the call go the ordinary way. A false from the
  // feed is a result too and is returned without a second try.
  return taken ? *taken : CallTQLData(name, data, sessionType, callback);
}

bool Requests::CallPBJson(const QString& name, const QString& json, int sessionType, const SessionCallParam& callback) {
  // Once a feed is set, the call stays with it; the way through the packed record below is not
  // tried.
  if (m_targets.cloudFeed)
    return send(m_targets.cloudFeed, &VyrSZCloudeSDKProtocol::DelegateHQPBJson, name, json, sessionType, callback);
  // A name with another ending, or JSON from which `secondTicksCall` can make no request, leaves
  // this empty, and the function gives false.
  const auto call = name.endsWith("PBZBCJ") ? secondTicksCall(json) : std::nullopt;
  return call && CallRedirectJob(marketdata::SecondTicksRequest::function, call->target, 0, call->record, sessionType,
                                 decodedReply(callback, [](Answer& answer) {
                                   // The server answers with a packed record, but the screen asked
                                   // in JSON, so the bytes are replaced before the callback gets
                                   // them.
                                   answer.keyData = secondTicksJson(answer.keyData.toByteArray());
                                 }));
}

// Empty data is sent as the single character "0", so the body is never empty.
bool Requests::CallRaw(quint64 commandNo, const QString& entry, const QByteArray& data, int sessionType,
                       const SessionCallParam& callback) {
  return m_sessions.send(sessionType,
                         {.jobClass = "CTAJob_RAW",
                          .parameters = {{"CmdNo", {qint64(commandNo)}},
                                         {"Body", {data.isEmpty() ? std::string("0") : data.toStdString()}},
                                         {"Option", {entryOption(entry.toStdString())}}}},
                         callback);
}

bool Requests::DownLoadFile(const QString& localFile, const QString& remoteFile, int sessionType,
                            const SessionCallParam& callback) {
  // All checks come before the send: the session must be of a kind that has files, and both paths
  // must be given. The local path travels as UTF-8 and only the remote one has to fit GBK.
  if (!hasFiles(sessionType) || localFile.isEmpty() || !isCorePath(remoteFile)) return false;
  return m_sessions.send(
      sessionType,
      {.jobClass = "CTAJob_TFSDownLoadEx",
       .parameters = {{"TFSParam", {coreText(remoteFile), ""}}, {"LocalPathInUtf8", {localFile.toStdString()}}}},
      callback);
}

bool Requests::UpLoadFile(const QString& localFile, const QString& remoteFile, bool cover, int sessionType,
                          const SessionCallParam& callback) {
  if (!hasFiles(sessionType) || localFile.isEmpty() || !isCorePath(remoteFile)) return false;
  return m_sessions.send(sessionType,
                         {.jobClass = "CTAJob_TFSUpLoadEx",
                          .parameters = {{"TFSParam", {coreText(remoteFile), "", cover}},
                                         {"LocalPathInUtf8", {localFile.toStdString()}},
                                         {"RateControl", {37}},
                                         {"TFSParamFlag", {1}}}},
                         callback);
}

bool Requests::GetHQCacheData(const QVariantMap& param, const SessionCallParam& callback) {
  // The key is code, market and target in this order: "600000", 1 and 0 give "600000,1,0". The
  // function number isn't part of it and is passed beside it.
  const QString market = QString::number(intOf(param["ZQSETCODE"])), target = QString::number(intOf(param["TARGET"]));
  const QString key = QStringList{param["ZQCODE"].toString(), market, target}.join(',');
  const auto cache = m_sessions.service("DataCache");
  // A missing service and a missing entry both end as an empty text, and so as the same error 100.
  const std::string found =
      cache ? vyr::textAt(cache->Get("GetHQCacheData", {intOf(param["FUNCID"]), key.toStdString()}), 0) : "";

  Answer answer;
  if (found.empty())
    answer = {.errType = 100, .errCode = 100, .errInfo = "取缓存数据失败"};
  else
    answer.keyData = QByteArray::fromStdString(found);
  // A miss is reported through the callback too, which is why the result is true in either case.
  onMainThread(callback, answer);
  return true;
}

quint64 Requests::GenerateBatchID() {
  const auto cache = m_sessions.service("DataCache");
  // Gives 0 when the cache service isn't there.
  return cache ? quint64(vyr::numberAt(cache->Get("GetBatchID"), 0)) : 0;
}
