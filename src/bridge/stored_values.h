// Values that screens and plug-ins leave in the core or ask it for: the edition's data, the network, the server list,
// the cloud's mode, passwords. A service that isn't there gives an empty result.
#pragma once

#include <QString>
#include <QVariantMap>

class SessionMgr;

class StoredValues {
 public:
  explicit StoredValues(SessionMgr& sessions) : m_sessions(sessions) {}
  StoredValues(const StoredValues&) = delete;
  StoredValues& operator=(const StoredValues&) = delete;

  // --- the edition ---

  // "OEM_KEY_USE_OLD_UPDATE_FLAG" above 0 makes upgrades ask in the old way, permanently.
  void SetOEMData(const QVariantMap& data);
  const QVariantMap& OEMData() const { return m_OEMDataDict; }
  // Sessions opened from now on log in for this broker.
  void SetMultiQsInfo(const QString& shortName, int qsid);
  void SetBrokerCode(const QString& code);  // of the next login
  // A value of syscfg.json; null when it is missing or empty.
  QString GetSystemCfg(const QString& section, const QString& key) const;

  // --- folders: all users' data lie in one, whatever these say ---

  void SetZXGUseDocumentDir(bool) {}
  void SetVugeFxcpflag(bool) {}
  QString GetZxgPath() const;  // of the present user, ends with "/"

  // --- the network ---

  // This machine's address as the internet sees it.
  void SetInterNetIp(const QString& address) { m_interNetIp = address; }
  const QString& InterNetIp() const { return m_interNetIp; }
  int getTelecomOperators() const { return 6; }
  void VYRSetNetworkStatus(int status);  // 1 wireless, 2 mobile

  // --- the server list ---

  QString GetUlmexXML() const;
  // The second one also lets the engine use the new list at once. A text that is no list changes nothing.
  void SetUlmexXML(const QString& xml);
  void SetUlmexXML2(const QString& xml);
  // What the user chose for each cluster, by "HostSet".
  QVariantMap GetUlmexSetJson() const;

  // --- the cloud ---

  void SetCloudSyncType(int type);       // 1 and 2: for the logged-in user, 2 also by itself; others: for nobody
  void SelectCloudSyncClient();          // applies the stored type again at the login, when the user is known
  void SelectCloudSyncClient(int type);  // applies another type without storing it
  void SetCloudSyncUserID(const QString& userId);
  QString GetCloudLastSyncTime() const;
  void InvalidZXGCacheData();

  // --- passwords; they stay in memory, enciphered ---

  // A password with a character that GBK lacks is refused: with that character dropped, it would be wrong.
  void SavePassword(const QString& name, const QString& password);
  // As it is stored, or in clear. Null when there is none.
  QString GetPassword(const QString& name, bool isSec) const;
  // The stored form, without keeping it.
  QString Encrypt(const QString& password);
  QString GetMNTradePassword(const QString& password) const;

 private:
  SessionMgr& m_sessions;
  QVariantMap m_OEMDataDict;
  QString m_interNetIp;
  int m_cloudSyncType = 0;
};
