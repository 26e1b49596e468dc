// What the core object tells of the user's lists.
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/local_list.h"
#include "ui/shell/groups/recent_stocks.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/groups/user_identity.h"

bool VyrCore::IsRealInZxgWithGroup(const QString& code, int setcode, const QString& group) const {
  // An empty group name is answered here with false; the manager isn't asked.
  return !group.isEmpty() && VyrZXGManager::isInZXG(code, setcode, group);
}

bool VyrCore::IsRealInZxg(const QString& code, int setcode) const {
  return !VyrZXGManager::getZXGGroupName(code, setcode).isEmpty();
}

VYRZXGMgr& VyrCore::GetZXGProtocol() { return part<VYRZXGMgr>(); }
VYRLastedReviewImp& VyrCore::GetLastReviewProtocol() { return part<VYRLastedReviewImp>(); }
VyrUserInfo& VyrCore::GetVyrUserInfo() { return part<VyrUserInfo>(); }

// The id is looked at first: a token and a uid without it still count as `none`. With an id, both
// of the others must be there for `withAccount`; one alone gives `identified`.
UserLoginType VyrCore::getLoginType() {
  const VyrUserInfo& user = GetVyrUserInfo();
  if (user.m_vyrid.isEmpty()) return UserLoginType::none;
  return user.m_token.isEmpty() || user.m_uid.isEmpty() ? UserLoginType::identified : UserLoginType::withAccount;
}
