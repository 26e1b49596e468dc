// Options that screens and plug-ins reach by name, commands to the cloud service, and protected files.
#pragma once

#include <QString>
#include <QVariantMap>

#include "securities/security_kinds.h"

class Notices;
class Requests;
class SessionMgr;

class CoreOptions {
 public:
  CoreOptions(SessionMgr& sessions, Requests& requests, const Notices& notices)
      : m_sessions(sessions), m_requests(requests), m_notices(notices) {}
  CoreOptions(const CoreOptions&) = delete;
  CoreOptions& operator=(const CoreOptions&) = delete;

  // --- the user's data in the cloud; nothing happens before the service session is there ---

  void AddCloudUserGS(const QString& formula);
  void DelCloudUserGS(const QString& name);
  void UpDownAllCloud(bool isUp, qint64 syncType, bool isMerging = true);
  void DownCloudZXG(bool isMerging) { UpDownAllCloud(false, 1, isMerging); }

  // The text of a file that the core protects; null when there is none.
  QString GetFileFromDataService(const QString& fileName);

  // --- by "MSGTYPE", with "PARAM0", "PARAM1", "LEVEL" ---

  //   ZXGAUTOSYNC_CHANGE                    the self-selected list changed: the cloud shall have it
  //   SETFORCETARGETL1, UNSETFORCETARGETL1  ask level 1 for what is of level 2
  //   CLEARCACHE                            forget stored answers
  //   SETLOGLEVEL                           LEVEL
  void SetOption(const QVariantMap& option);

  //   GETSCJC                PARAM0 market                {"SCJC"} its short code
  //   GETBIGSCTYPE           PARAM0 market                {"TYPE"} its class
  //   GETBREEDTYPESTR        PARAM0 market, PARAM1 code   {"TYPE"} the security's kind
  //   GETTOKENBYPHONE        PARAM0 telephone number      {"TOKEN"}
  //   ISSUPPORTPELNO         -                            {"ISSUPPORTPELNO"}
  //   GETLASTSUBSCRIBESTOCK  -                            {"ZQCODE", "ZQSETCODE"}
  //   GETALLCLUSTERID        -                            {"CLUSTERID"} a list
  //   GETIFLOGINED, GETIFCONNECTED, GETIFLOGINONCE   PARAM0 session type   {"RESULT"}
  // Empty for what there isn't.
  QVariantMap GetOption(const QVariantMap& option) const;

 protected:
  // The kinds that the edition folds into broader ones.
  void LoadBreedTypeMap();

 private:
  SessionMgr& m_sessions;
  Requests& m_requests;
  const Notices& m_notices;
  securities::KindFolds m_folds;
};
