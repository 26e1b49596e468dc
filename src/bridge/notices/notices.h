// Registers receivers of the core's unsolicited messages (notice_targets.h), and subscribes to quote notices. Many of
// these operations are called by plug-ins and editions only.
#pragma once

#include <QString>
#include <QVariantList>
#include <QVariantMap>
#include <string_view>

#include "access/values.h"
#include "bridge/notices/notice_targets.h"

class SessionMgr;

class Notices {
 public:
  explicit Notices(SessionMgr& sessions) : m_sessions(sessions) {}
  Notices(const Notices&) = delete;
  Notices& operator=(const Notices&) = delete;

  // --- receivers; the next one takes the place of the former ---

  void SetHQNotify(PushNotifyParam target) { setPushTarget(PushSource::quotes, std::move(target)); }
  void SetTQNotify(PushNotifyParam target) { setPushTarget(PushSource::tql, std::move(target)); }
  void SetCTPNotify(PushNotifyParam target) { setPushTarget(PushSource::futures, std::move(target)); }
  void SetTPSerNotify(PushNotifyParam target) { setPushTarget(PushSource::service, std::move(target)); }
  void SetTPSer2Notify(PushNotifyParam target) { setPushTarget(PushSource::secondService, std::move(target)); }
  void SetHQStreamNotify(PushNotifyParam target);  // tells the cloud feed, too
  void RemoveHQNotify() { SetHQNotify({}); }
  void RemoveTQNotify() { SetTQNotify({}); }
  void RemoveCTPNotify() { SetCTPNotify({}); }
  void RemoveTPSerNotify() { SetTPSerNotify({}); }
  void RemoveTPSer2Notify() { SetTPSer2Notify({}); }

  void RegHQCacheNotify(HQCacheNotifyParam target) { m_targets.quotes = std::move(target); }
  void UnregHQCacheNotify() { m_targets.quotes = {}; }
  void RegMsgNotify(SessionMsgNotifyParam target) { m_targets.sessionMessages = std::move(target); }
  void UnregMsgNotify() { m_targets.sessionMessages = {}; }
  void SetSelfStockCallback(SelfStockNotifyParam target) { m_targets.selfStock = std::move(target); }
  void ResetSelfStockCallback() { m_targets.selfStock = {}; }
  void ResetUpdateCallback() { m_targets.update = {}; }
  void SetIOCtrlNotify(Weak<IOCtrlNotifyProtocol> target) { m_targets.core = std::move(target); }
  void SetSZCloudeSDKNotify(Weak<VyrSZCloudeSDKProtocol> feed) { m_targets.cloudFeed = std::move(feed); }

  // --- upgrades ---

  // Asks the server of a session for newer files; the progress comes to `target`. False when it can't be asked.
  bool Update(UpdateNotifyParam target, int sessionType);
  bool Update(UpdateNotifyParam target, int sessionType, const QString& moduleName);

  // --- securities that the core keeps up to date; an empty code does nothing ---

  void HQDataMaintainSubscribeStock(const QString& code, qint64 setcode, int serverType = 0);
  void HQDataMaintainUnSubscribeStock(const QString& code, qint64 setcode);
  void HQDataMaintainMoreSubscribeStock(const QString& code, const QVariantList& param);
  void HQDataMaintainSubscribeStockEx(const QString& code, qint64 setcode, int serverType, const QVariantMap& param);
  struct SubscribedStock {
    QString code;
    qint64 setcode = 0;
  };
  // Of the last extended subscription.
  const SubscribedStock& lastSubscribedStock() const { return m_lastSubscribed; }

  // --- the cloud feed; false without one ---

  bool HQStreamSubscribeStock(const QString& code, qint64 setcode, quint64 target, int sessionType,
                              const SessionCallParam& callback);
  bool HQStreamUnSubscribeStock(const QString& code, qint64 setcode, quint64 target, int sessionType,
                                const SessionCallParam& callback);
  void SetSZClodeData(const QString& answer);
  void SetSZClodePushData(const QString& data, const QString& code, qint64 setcode);

  // --- the rest ---

  // The identity under which the quote session asks. Without a service id it only counts as logged in.
  void HQSetNeedInfo(const QString& serviceId, const QString& userId, const QString& branchId, quint32 brokerId);
  void CheckLevel2ConnectStat();
  QString GetHK2RMBRate();  // "0.9100"; "0.0000" when it isn't known

 protected:
  NoticeTargets& targets() { return m_targets; }
  // What the core has to say to the screens.
  void OnIOCtrlNotify(int kind, const QString& text);

 private:
  void setPushTarget(PushSource source, PushNotifyParam target) {
    m_targets.pushes[std::size_t(source)] = std::move(target);
  }
  bool startUpgradeCheck(int sessionType, bool isNamed, const QString& moduleName);
  void maintain(std::string_view command, const vyr::Values& arguments);

  SessionMgr& m_sessions;
  NoticeTargets m_targets;
  SubscribedStock m_lastSubscribed;
};
