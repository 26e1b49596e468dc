// The request "ACL.checkuser", with which a service session logs in: a record of one row, sized by what it holds.
#pragma once

#include <QString>
#include <QVariantMap>

inline constexpr QLatin1String kCheckUser("ACL.checkuser");

// From "TOKEN", "OID", "MMINFO" and "DEVICETOKEN". Empty when GBK lacks a character.
QString checkUserRecord(const QVariantMap& login);

// What a later login by token repeats of the first request.
struct FirstLogin {
  QString account, accountKind, machineInfo, ssoMode, mobileMachineInfo, deviceToken;
};
FirstLogin firstLoginOf(const QString& record);

QString checkUserRecord(const FirstLogin& first, const QString& token, const QString& oid, bool isReconnecting);
