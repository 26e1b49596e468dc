// `VyrTC50ClientInfo`: one login at a broker, with its funds accounts and shareholder accounts.
//
// It is one object from login to logout, also across broken connections: compare sessions by identity. The number
// `sessionid` is given out again after a logout.
#pragma once

#include <QHash>
#include <QList>
#include <QSet>
#include <QVariantMap>
#include <memory>
#include <optional>

#include "trading/account_records.h"

class ParseRecv;

// What the broker's branch file says (branch_profile.h).
struct BranchProfile {
  int nszgzdw = 0, nshgzdw = 1;                    // bonds of Shenzhen and of Shanghai count in 张 (0) or in 手
  QString m_strzghstip{};                          // tip of the conversion and put-back tickets
  bool zczbjfsfromtc = false;                      // price types come from the trading centre
  QHash<QString, QString> m_sdxarr{};              // suitability: the mode, "0" to "10", of each feature
  bool gtzzc = false, zjcxczbz = false;            // total assets are the counter's; funds rows may add a market value
  QString m_strxyhyzqinfo1{}, m_strxyhyzqinfo2{};  // policies for extending credit contracts
};

struct VyrTC50ClientInfo : BranchProfile {
  int sessionid = 0;
  unsigned qsid = 0;           // the broker
  bool m_bconlogflag = false;  // connected and logged in
  bool hasEnded = false;       // permanently
  JYInputSave inputsave{};

  ZHInfo khh{};  // the customer
  ZHInfo mainzjzh{};
  QList<ZHInfo> subzjzh{};
  QString curptzjzh{}, curxyzjzh{};         // the funds accounts that are traded: ordinary and credit
  HostType chosenFor = HostType::ordinary;  // the side for which it was chosen last

  QList<GDInfo> gdinfo{}, xygdinfo{}, othergdinfo{};  // ordinary, credit, other
  QString m_straxinfo{};                              // risk notices of the login
  bool hasBranchProfile = false;
  QSet<QString> unknownOrders{};  // sent without an answer, and not accepted again since

  // --- funds accounts ---

  QList<ZHInfo> fundsAccounts() const { return QList{mainzjzh} + subzjzh; }
  // The first one of a side; nothing when the session doesn't serve that side.
  std::optional<ZHInfo> firstFundsAccount(HostType side) const;
  // Empty for `HostType::both`.
  QString GetCurZjzh(HostType side) const;
  // How menus and selectors name an account: "10001  张三", "20001  李四 (信用)".
  QString GetFormatComboZjzh(const QString& brokerCode, const ZHInfo& account) const;

  // --- shareholder accounts ---

  // Of all funds accounts of a side.
  const QList<GDInfo>& allShareholders(HostType side) const { return side == HostType::credit ? xygdinfo : gdinfo; }
  // Of the side's current funds account.
  QList<GDInfo> GetGdInfos(HostType side) const;
  // Of these: those of a board, or with a false flag all others.
  QList<GDInfo> GetGdInfosGgtflag(HostType side, bool ofConnect) const;
  QList<GDInfo> GetGdInfosXsbflag(HostType side, bool ofNeeq) const;
  QList<GDInfo> GetGdInfosBjsflag(HostType side, bool ofBeijing) const;
  QList<GDInfo> GetGdInfosZhlb(HostType side, int category) const;
  QList<GDInfo> GetGdInfosSzzqflag(HostType side, bool onlyShenzhen) const;

  // Among `allShareholders`: by its code; the main one of a category or of a market, else the first one.
  std::optional<GDInfo> GetGddm(const QString& code, HostType side) const;
  std::optional<GDInfo> GetGddm2(int category, HostType side) const;
  std::optional<GDInfo> GetGddm3(int market, HostType side) const;

  // Takes the answer of `TradeFunction::shareholders`; a side without rows keeps its list. False for a failure.
  bool UpdateGdInfos(const ParseRecv& answer);
};

using ClientInfoPtr = std::shared_ptr<VyrTC50ClientInfo>;

// The user information of `notice::kTradeLoggedIn`.
QVariantMap loginInformation(const VyrTC50ClientInfo& session);
