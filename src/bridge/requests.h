// The kinds of requests that screens send to a server.
//
//   bridge.CallRedirectJob(4651, 0, 0, record, SessionType::quotes, SessionCallParam(this, &IndexStrip::OnQuotes));
//
// Each call gives true when the request went out. Then its answer comes exactly once, from the event loop: with an
// `errType` but 0 when it failed, in time or not. After a false no answer comes. A receiver that is gone by then misses
// it. `Answer::keyData` has bytes for packed records, raw commands and data calls, text for named calls, and the
// server's path for files; it is invalid when there is nothing.
#pragma once

#include <QByteArray>
#include <QString>
#include <QVariantMap>
#include <optional>

#include "bridge/answer.h"
#include "bridge/notices/notice_targets.h"
#include "platform/base/callback.h"

class SessionMgr;

class Requests {
 public:
  Requests(SessionMgr& sessions, NoticeTargets& targets) : m_sessions(sessions), m_targets(targets) {}
  Requests(const Requests&) = delete;
  Requests& operator=(const Requests&) = delete;

  // --- packed records of the quote servers, by function number ---

  bool CallRedirectJob(quint64 requestNo, quint64 target, quint64 useBridge, const QByteArray& data, int sessionType,
                       const SessionCallParam& callback);
  // For a page: its answers may come from the cache, and all of a batch come together. `operType` is for the services
  // that keep the page up to date.
  bool CallRedirectJob(quint64 requestNo, quint64 target, quint64 useBridge, const QByteArray& data,
                       const HQCacheReqParam& page, bool isGetCache, int sessionType, const SessionCallParam& callback);
  bool CallRedirectJob(quint64 requestNo, quint64 target, quint64 useBridge, const QByteArray& data,
                       const HQCacheReqParam& page, bool isGetCache, const QString& operType, int sessionType,
                       const SessionCallParam& callback);
  // `isUpdateHQDataMaintain` false: the answer changes nothing of what the core keeps up to date.
  bool CallRedirectJob(quint64 requestNo, quint64 target, quint64 useBridge, const QByteArray& data, int sessionType,
                       const SessionCallParam& callback, bool isUpdateHQDataMaintain);

  // --- named calls; refused without a name or a body ---

  // Always finds nothing: no answers are cached for synchronous callers.
  static std::optional<QByteArray> GetTQLGBKData(const QString& /*name*/, const QString& /*option*/) { return {}; }
  bool CallTQL(const QString& name, const QString& option, int sessionType, const SessionCallParam& callback);
  bool CallTQL(const QString& name, const QString& option, const HQCacheReqParam& page, bool isGetCache,
               int sessionType, const SessionCallParam& callback);
  bool CallTQLData(const QString& name, const QByteArray& data, int sessionType, const SessionCallParam& callback);
  // In GBK, records value by value. Refused when GBK lacks a character: nothing is sent without it.
  bool CallTQLGBK(const QString& name, const QString& option, int sessionType, const SessionCallParam& callback);
  // These also pass before the session has logged in.
  bool LoginTQL(const QString& name, const QString& option, int sessionType, const SessionCallParam& callback);
  bool LoginTQLGBK(const QString& name, const QString& option, int sessionType, const SessionCallParam& callback);

  // --- calls that the cloud feed may take over ---

  bool CallHQStream(const QString& name, const QByteArray& data, int sessionType, const SessionCallParam& callback);
  // Without the feed only the trades by the second can be asked, under names that end in "PBZBCJ"
  // (quotes/second_ticks.h).
  bool CallPBJson(const QString& name, const QString& json, int sessionType, const SessionCallParam& callback);

  // --- raw commands and files ---

  bool CallRaw(quint64 commandNo, const QString& entry, const QByteArray& data, int sessionType,
               const SessionCallParam& callback);
  // On the sessions of quotes, named calls, services and information.
  bool DownLoadFile(const QString& localFile, const QString& remoteFile, int sessionType,
                    const SessionCallParam& callback);
  bool UpLoadFile(const QString& localFile, const QString& remoteFile, bool cover, int sessionType,
                  const SessionCallParam& callback);

  // --- the core's cache ---

  // The newest answer for "ZQCODE", "ZQSETCODE", "TARGET" and "FUNCID", without a server; error 100 when there is none.
  bool GetHQCacheData(const QVariantMap& param, const SessionCallParam& callback);
  // A number for the requests of a page that belong together.
  quint64 GenerateBatchID();

  // While it is on, what would be asked of level 2 is asked of level 1.
  void setForceTargetL1(bool on) { m_bForceTargetL1 = on; }

 private:
  struct PackedRecord {
    quint64 requestNo;
    quint64 target;
    quint64 useBridge;
    const QByteArray& data;
  };
  bool sendPacked(const PackedRecord& record, const QString& jobText, int sessionType,
                  const SessionCallParam& callback);
  bool sendNamed(const QString& name, const std::string& body, const QString& jobText, int jobType, int sessionType,
                 const SessionCallParam& callback);
  quint64 ChangeTarget(quint64 target) const;
  QByteArray ChangeHQInfoBspNum(quint64 target, quint64 functionNo, const QByteArray& data) const;

  SessionMgr& m_sessions;
  NoticeTargets& m_targets;
  bool m_bForceTargetL1 = false;
};
