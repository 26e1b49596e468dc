// The user's watch lists, by command dictionaries. Screens have typed calls for these in ui/shell/groups.
//
//   "MSGTYPE"               further keys                           result                       notice
//   CreateGroup             GroupName (the name shown)             true or false
//   ReNameGroup             GroupName (shown), GroupNameNew        true or false
//   DelGroup                GroupName                              true or false
//   GetAllGroup                                                    [{"Name", "GroupName"}]
//   SetAllGroup             GroupInfos, as above                   true or false
//   AddZXG, AddZXG2         GroupName, ZQCODE, ZQSETCODE           true or false                MSG_ZXG_ADD
//   AddZXGArr               GroupName, SECUARR [[market, code]]    true or false                MSG_ZXG_ADD
//   DelZXG                  GroupName, ZQCODE, ZQSETCODE           true or false                MSG_ZXG_DEL
//   SetAllZXG               GroupName, SECUARR                     true or false                MSG_ZXG_CHANGE
//   DelAllZXG, DelAllZXG2   GroupName, SYNCMODE                    true or false                MSG_ZXG_CHANGE
//   GetAllZXG               GroupName                              [[market, code]], as texts
//   GetAllZXGNum            GroupName, TitleName (a category)      a count
//   GetGroupItemNum         GroupName, SETCODEARR                  a count
//   ExistZXG                GroupName, ZQCODE, ZQSETCODE           true or false
//   ResetZxgData            the files were changed from outside
//
// True says that the lists now are as the command wanted. A notice comes only when something changed, with the command
// as its user information; "NOMESSAGE" and the commands that end in 2 leave it out. An unknown command, and a list
// that can't be read, give an invalid value. With "OUTCOME" a change answers its `watchlists::Outcome` as a number.
#pragma once

#include <QHash>
#include <QSet>
#include <QString>
#include <QVariantMap>
#include <memory>
#include <utility>

#include "bridge/notices/notice_targets.h"

class CSelfStockDS;
class SessionMgr;

class GroupCommands {
 public:
  static constexpr int kMostEntries = 700;

  GroupCommands(SessionMgr& sessions, NoticeTargets& targets) : m_sessions(sessions), m_targets(targets) {}
  GroupCommands(const GroupCommands&) = delete;
  GroupCommands& operator=(const GroupCommands&) = delete;

  QVariant OperateZXG(const QVariantMap& command);
  // For whoever knows that the lists changed otherwise than by these commands, or that another user has logged in.
  void ResetZXGCache() { m_zxgCache.clear(); }

  // Ask the service to synchronise the default group for the user of a session; `target` hears the outcome. False
  // without that session.
  bool SelfStockDS(SelfStockNotifyParam target, int sessionType, bool localChanged, bool forceUp,
                   const QString& userId);
  bool StockDSMerge(SelfStockNotifyParam target, int sessionType, const QString& userId);

 private:
  struct SyncRequest {
    bool localChanged = false, forceUp = false, mergeDown = false;
  };
  bool startSync(int sessionType, const SyncRequest& request, const QString& userId);
  bool ExistZXG(const QVariantMap& command);
  std::shared_ptr<CSelfStockDS> watchLists();

  SessionMgr& m_sessions;
  NoticeTargets& m_targets;
  QHash<QString, QSet<std::pair<int, QString>>> m_zxgCache;  // the members of the groups that were asked about
};
