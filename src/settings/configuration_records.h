// What a broker's configuration says of its servers, its ways to log in and its branches.
#pragma once

#include <QString>

// The side of trading that a server, a login or a screen is for.
enum class HostType { ordinary = 0, credit = 1, both = 8 };

inline bool fitsHostType(HostType one, HostType other) {
  return one == other || one == HostType::both || other == HostType::both;
}

// What the user names in a login.
inline constexpr int kFundsAccountLogin = 8, kCustomerNumberLogin = 9;

struct TradeSite {
  int nport = 0;
  int weight = 0;
  HostType hosttype = HostType::ordinary;
  bool tradever = false;
  bool bfindbest = false;  // measuring has begun
  double ntime = -1;       // seconds until it was connected; -1: not measured, or failed
  double stime = -1;       // the same until it had answered
  QString sname{}, ip{};
  QString yybids{};  // the branches that it serves

  // A copy without the measured times.
  TradeSite deepcopy() const { return {nport, weight, hosttype, tradever, false, -1, -1, sname, ip, yybids}; }
};

struct LoginMode {
  int zhlx = kFundsAccountLogin;
  HostType hosttype = HostType::ordinary;
  QString zhdesc{};
};

// A branch.
struct Yybs {
  int autofill = 0, noprefix = 0;
  HostType hosttype = HostType::ordinary;
  QString yybid{}, yybname{}, yybprefix{};
};
