// The values that trading screens hand to each other: accounts, shareholders, bank links, and what the user entered.
#pragma once

#include <QDateTime>
#include <QStringList>

#include "settings/configuration_records.h"
#include "trading/password.h"

// The exchange and board that a shareholder account (`zhlb`) is for. Brokers may send further numbers.
namespace AccountCategory {

inline constexpr int shenzhenA = 0, shanghaiA = 1, shenzhenB = 2, shanghaiB = 3;
inline constexpr int neeqYuan = 12, neeqDollar = 13, neeqHongKongDollar = 14, neeqA = 38, neeqB = 39;
inline constexpr int shanghaiConnect = 40, shenzhenConnect = 41, beijing = 60;
inline constexpr int none = 255;

}  // namespace AccountCategory

// A funds account, or the customer of a session.
struct ZHInfo {
  QString account{}, accountname{}, branchId{};
  QString dffzcode{};  // counterpart code
  int zhlb = 0;        // `kFundsAccountLogin` or `kCustomerNumberLogin`
  int wtfs = 0;        // order method
  int xyjyflag = 0;    // 1 credit, 0 ordinary
  int qqflag = 0;      // not 0: for options, never offered for trading

  bool isFor(HostType side) const { return xyjyflag == int(side); }
};

// A shareholder account.
struct GDInfo {
  QString gddm{}, gdmc{};  // code and holder
  QString zjzh{};          // its funds account; empty: the main one
  QString xwdm{};          // seat
  QString reserved{};
  int zhlb = 0;
  int xyjyflag = 0;
  int yxgflag = 0;  // not 0: the main account of its category

  // "沪A A123456789"; with their flags the other two have the words of the NEEQ and of the Beijing tickets.
  QString GetGdDescribe() const { return GetGdDescribe2(false); }
  QString GetGdDescribe2(bool forNeeq) const;
  QString GetGdDescribe3(bool forBeijing) const;
  // A category as the lists of collateral transfers name it.
  static QString GetWtTypeStr2(int category);

  bool operator==(const GDInfo&) const = default;
};

// What the user logged in with.
struct JYInputSave {
  QString account{};
  Password password{}, txpassword{};  // the second one only where the broker asks for it
  QString virtualbranchId{};
  HostType hostType = HostType::ordinary;
  int accoutType = kFundsAccountLogin;
};

// The account chosen in an order form.
struct InputSave {
  QString gddm{};
  qint16 accoutType = 0;
};

// The broker's "today". West of China the machine's own date lags behind it, and a query up to that date would miss
// what was just ordered or transferred.
QDate exchangeDate(const QDateTime& moment = QDateTime::currentDateTimeUtc());

// The state of one view's query and input.
struct DateSave {
  static constexpr int kNoColumn = -1;
  static int today() { return exchangeDate().toString("yyyyMMdd").toInt(); }

  int nStartDate = today(), nEndDate = today();
  int nzjlsBZ = 0;               // currency: 0 yuan, 1 dollar, 2 Hong Kong dollar, 3 all
  int nzdzqbz = 0, nzdzqts = 0;  // automatic extension: kind and days

  // Quotas for new shares; empty until the broker has told them.
  QString xgsg_ed_sh{}, xgsg_ed_sz{}, xgsg_ed_shkcb{}, xgsg_ed_szcyb{};
  bool m_bcybedflag = false;  // the one for ChiNext was given

  QString strgddm{}, xwdm{};
  int nzhlb = 0;

  // The ordinary side of a collateral transfer: shareholder code, seat, category, funds account and its password.
  QString DBPHZ_ptgddm{}, DBPHZ_xw{}, DBPHZ_zhlb{}, DBPHZ_dfkhh{};
  Password DBPHZ_dfmm{};

  // A grid's row for a ticket, and the columns of that row.
  QStringList arrayData{}, arrayDataDBPHZ{};
  int m_nzqdmindex = kNoColumn, m_nkmslindex = kNoColumn;
  int m_nxgsg_nameindex = kNoColumn, m_nxgsg_sgjgindex = kNoColumn, m_nxgsg_sgxxindex = kNoColumn,
      m_nxgsg_sgsxindex = kNoColumn, m_nxgsg_msgsindex = kNoColumn, m_nxgsg_zhlbindex = kNoColumn,
      m_nxgsg_sclbindex = kNoColumn, m_nxgsg_zdksindex = kNoColumn, m_nxgsg_jgxxindex = kNoColumn,
      m_nxgsg_jgsxindex = kNoColumn, m_nxgsg_fxztindex = kNoColumn, m_nxgsg_xtparamindex = kNoColumn,
      m_nxgsg_fxrqindex = kNoColumn, m_nxgsg_ksrqindex = kNoColumn, m_nxgsg_zzrqindex = kNoColumn,
      m_nxgsg_kcbxgsgedindex = kNoColumn;
  int m_nxgsg_sagdindex = -1, m_nxgsg_shgdindex = -1;  // the chosen shareholder accounts of Shenzhen and Shanghai
};

// A link between a funds account and a bank account.
struct Yhxxmx {
  enum PasswordNeed { noPassword = 0, fundsPassword = 1, bankPassword = 2, bothPasswords = 3 };

  QString yhdm{}, yhmc{}, yhzh{};  // the bank's code and name, the account there
  QString zjzh{};
  int nbz = 0;                                                                 // currency
  int nzzhbz = 0;                                                              // 1: the main account
  int nzrmmflag = noPassword, nzcmmflag = noPassword, nyemmflag = noPassword;  // transfer in, out, balance

  QString GetBzStr() const { return QString::fromUtf8(nbz == 2 ? "港币" : nbz == 1 ? "美元" : "人民币"); }
};

// Code lists of the order tickets.
struct Tradeccf {
  QStringList lcgsdm{}, exceptlcgsdm{};
  bool bweaktip = false, m_bjjzndtex = false, m_b_allow = false;
  QStringList pledgePrefixes{};  // the broker's own, beside the usual ones

  void loadTradeccf(unsigned brokerId);
  // Whether a code is that of a pledge security.
  bool IsZyckgpdm(const QString& code) const;
};
