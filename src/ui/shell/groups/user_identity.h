// `VyrUserInfo`: who is logged in to the account service, as whoever completes that login says, and that user's copy of
// the local list (local_list.h) in user_ID/zxg.blk: a line "1600000" or "31#00700" for each security.
#pragma once

#include <QString>
#include <QVariantMap>

class VYRZXGMgr;

// What `VyrCore::getLoginType` tells.
enum class UserLoginType { none = 0, identified = 1, withAccount = 2 };

class VyrUserInfo {
 public:
  VyrUserInfo();

  // Whether this call made the user's folder. All three give false for an id that can't be part of a folder's name.
  bool CreateUserDir() const;
  // Writes the user's copy. False, with the old copy kept, also when the local list can't be read.
  bool FlushUserZxgBlk() const;
  // Replaces the list by the user's copy. False, and nothing changes, when that is missing or empty.
  bool FlushUserZxgPlist(VYRZXGMgr& list) const;

  QString m_home;  // the folder of the users' folders
  QString m_vyrid, m_uid, m_qsid, m_token, m_yyb;
  QVariantMap m_data;

 private:
  QString folder() const;  // empty for such an id
};
