// Records of the configuration for plug-ins, and the keyed archives of those that can be stored. The records that the
// trading login reads stand in configuration_records.h.
//
//   const QVariantMap archive = encodeWithCoder(site);      // {"TradeSitenport": 7709, ...}
//   const auto again = initWithCoder<TradeSite>(archive);   // what the archive lacks is zero, not the usual value
#pragma once

#include <QList>
#include <QString>
#include <QVariantMap>
#include <algorithm>
#include <optional>

#include "settings/configuration_records.h"

struct SecureMode {
  int ntype = 0;
  QString sname{};
};

// Switches of the login window, and the limits of an account's length.
struct Misc {
  int swapcombo = 0, coloryzm = 0, zjzhmaxlen = 0, mustdigitpwd = 0, mustaccountlen = 0, maxaccountlen = 0;
  int aqfscombo = 0, hascxmode = 0, nyybweight = 0, vipxmb = 0;
  bool bsupportlimitmode = false;
  QString urlapplyAuthpass{}, urlmodifyAuthpass{};  // the pages that give and change the authentication password
};

struct LoginSet {
  int buse = 0, pwdmaxlength = 0, pwdtype = 0, authmaxlength = 0, authtype = 0, maxzhlen = 0;
};

struct NetWorkConfig {
  int njobtimeout = 0, nconnecttimeout = 0;
};

// --- these, and `TradeSite`, have archives; a plain copy is a deep one ---

struct HqParamInfo {
  bool bautocheckfast = true;  // the fastest site is chosen
  bool bautorefreshhq = true;
  int nhqrefreshspan = 10, nsortrefreshspan = 10, nfontsize = 16;
  int njylockspan = 30;  // at least 1 in a copy and out of an archive

  HqParamInfo deepcopy() const {
    return {bautocheckfast, bautorefreshhq, nhqrefreshspan, nsortrefreshspan, nfontsize, std::max(njylockspan, 1)};
  }
};

struct ZxLinks {
  QString zxname{}, url{};
};

struct ZxLinkInfo {
  std::optional<ZxLinks> mainlink{};
  QList<ZxLinks> linkItems{};

  void releaselinks() { linkItems.clear(); }
};

struct JyParamInfo {
  int nlockscreenspan = 30;
};

struct VersionParam {
  int versionID = 0, hostUpdate = 0, riskUpdate = 0, serviceUpdate = 0, zxUpdate = 0, blzdone = 0, blzdtwo = 0;
};

struct StyleParams {
  int colorStyle = 0, paomaStyle = 0, lanStyle = 0, backStyle = 0, blzdone = 0, blzdtwo = 0;
};

template <class Record>
QVariantMap encodeWithCoder(const Record& record);
template <class Record>
Record initWithCoder(const QVariantMap& archive);
