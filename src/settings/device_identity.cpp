/*
 * Looks the identifier up in the secret store and draws one when none is there.
 */
#include "settings/device_identity.h"

#include <QUuid>

#include "settings/secrets/secret_store.h"

QString VyrKeychain::getVyrIDFV() {
  const QString name = QStringLiteral("DeviceIdentifier");
  const auto draw = [] { return "VyrMac_" + QUuid::createUuid().toByteArray(QUuid::WithoutBraces).toUpper(); };
  if (const auto known = storedSecret(name)) return QString::fromLatin1(*known);
  if (const QByteArray drawn = draw(); storeSecret(name, drawn)) return QString::fromLatin1(drawn);
  // Static, so that calls whose storing fails share one value.
  static const QByteArray ofThisRun = draw();
  return QString::fromLatin1(ofThisRun);
}
