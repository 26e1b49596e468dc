// What screens get from the core: answers to their requests, and pushes.
#pragma once

#include <QString>
#include <QVariant>
#include <QVariantMap>

struct Answer {
  int errType = 0;
  int errCode = 0;
  QString errInfo{};     // for the user
  QVariant keyData{};    // bytes or text, as the request kind says
  QVariantMap values{};  // what an answer carries under keys of its own

  // The request didn't get through. A server that refuses it only sets `errCode`.
  bool failed() const { return errType != 0; }
  // Neither the connection nor the server reported an error: `keyData` holds what was asked for.
  bool usable() const { return errType == 0 && errCode == 0; }

  // The dictionary that web pages and plug-ins are given.
  QVariantMap toMap() const {
    QVariantMap map = values;
    map.insert(QStringLiteral("ERR_TYPE"), errType);
    map.insert(QStringLiteral("ERR_CODE"), errCode);
    if (!errInfo.isNull()) map.insert(QStringLiteral("ERR_INFO"), errInfo);
    if (keyData.isValid()) map.insert(QStringLiteral("KEY_DATA"), keyData);
    return map;
  }
};

struct Push {
  int type = 0;
  int sessionType = 0;
  QVariant data{};   // bytes or text, as the push type says
  QString viewId{};  // only for pushes of a view

  QVariantMap toMap() const {
    QVariantMap map{{QStringLiteral("PUSH_TYPE"), type}, {QStringLiteral("KEY_SESSIONID"), sessionType}};
    if (data.isValid()) map.insert(QStringLiteral("PUSH_DATA"), data);
    if (!viewId.isNull()) map.insert(QStringLiteral("PUSH_VIEWID"), viewId);
    return map;
  }
};
