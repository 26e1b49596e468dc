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

// What a login by the device's identifier takes from its caller's request.
struct DeviceLogin {
  QString mobileMachineInfo, deviceToken, channel, oid, ssoMode;
};
DeviceLogin deviceLoginOf(const QString& record);

// `token` and `oid` are those of an earlier answer; empty the first time.
QString checkUserRecord(const DeviceLogin& login, const QString& device, const QString& token, const QString& oid);

// For servers that test the user's rights. From "TOKEN", "OID", "DEVICETOKEN", "MMINFO", "LOGINTYPE", "SSOMODE" and
// "QSID", unless an earlier answer gave a token.
QString rightsCheckRecord(const QVariantMap& options, const QString& token, const QString& oid, bool isReconnecting);

QString guestRecord();
