// On which market and board a code trades, by its first digits: for codes that are typed before the broker has
// answered, and for when it doesn't. From jycfg/scinfo2.ini:
//
//   [SCINFO]
//   NUM=47
//   SC0001=0,00,0,0,深圳A股,2,-1,100,1000000     the members of `ScStrucInfo`, in their order
#pragma once

#include <QList>
#include <QString>
#include <optional>

struct ScStrucInfo {
  int setcode = 0;
  QString zqdm{};  // what the codes begin with
  int ntype = 0;   // board
  int nzhlb = 0;   // account category
  QString lbname{};
  int nxsflag = 2;           // decimals of a price
  int ngzbz = -1;            // -1 no bond, 3 a repurchase, else a bond
  int nsbxx = 0, nsbsx = 0;  // the least and the most of an order
};

class MarketStructures {
 public:
  static constexpr int kAnyMarket = -1;

  // Rows that don't read are left out; without the file the table is empty.
  void LoadSCinfo();

  // The structure with the longest beginning that fits, the first of equals: its position or -1, and itself.
  int GetNowSC(const QString& code, int setcode) const;
  std::optional<ScStrucInfo> GetScStructInfo(const QString& code, int setcode) const;

 private:
  QList<ScStrucInfo> m_structures;
};
