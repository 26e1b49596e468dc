// Which quote views the user closed, and the account centre's view of the user.
#pragma once

#include <QString>
#include <QVariantMap>

// Main thread only.
class HQUnitViewCloseStatuCache {
 public:
  static HQUnitViewCloseStatuCache& sharedInstance();
  HQUnitViewCloseStatuCache() { load(); }

  void load();
  bool flush();
  bool isClose(const QString& view, bool usually) const;
  // Saved at once; false when that failed.
  bool setClose(const QString& view, bool closed);

 private:
  QVariantMap m_dict;  // "1" for closed views, "0" for open ones
};

// Empty until an account centre fills it.
struct VyrPLOMIRUserInfo {
  QString m_home, m_vyrid, m_uid, m_qsid, m_token, m_yyb;
  QVariantMap m_data;
};
