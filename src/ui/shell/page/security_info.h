// A security as pages hand it to each other.
//
//   page.InitWithGGInfos({.code = "600000", .setcode = 1, .name = "测试股份"});
#pragma once

#include <QString>
#include <QVariantMap>

#include "marketdata/security_key.h"

struct SecurityInfo {
  QString code{};   // empty: there is none
  int setcode = 0;  // its market; -1 while that isn't known
  QString name{};   // may be empty
  // What a sender adds for some receivers: "RELATIONS", "ZOOMFLAG", "AUTOSELFLAG".
  QVariantMap extras{};

  bool isEmpty() const { return code.isEmpty(); }
  bool isSame(const SecurityInfo& other) const { return code == other.code && setcode == other.setcode; }
  marketdata::SecurityKey key() const { return {setcode, code.toStdString()}; }
  int target() const;  // the quote servers that know it

  // In notices and page messages it is a dictionary: "ZQCODE", "ZQSETCODE", "ZQNAME", "TARGET" and the extras.
  static SecurityInfo fromMap(const QVariantMap& map);
  QVariantMap toMap() const;
};
