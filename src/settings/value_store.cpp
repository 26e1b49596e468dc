/*
 * Packs a value of any streamable type into bytes and hands them to the secret store under a name
 * made from group and key. Groups carry a seed that is itself kept as a secret, so it must stay
 * the same for old values to be found.
 */
#include "settings/value_store.h"

#include <QDataStream>
#include <QIODevice>
#include <QUuid>

#include "settings/secrets/secret_store.h"

namespace VyrKeychain {

// Writing and reading must use the same version, and archives outlive a Qt update: a change here
// would misread those already kept.
static constexpr auto kArchiveVersion = QDataStream::Qt_6_0;

bool setValue(const QVariant& value, const QString& key, const QString& group) {
  // Refused before the store is touched, so the former value survives. An invalid value would look
  // like a missing one to valueForKey.
  if (!value.isValid() || !value.metaType().hasRegisteredDataStreamOperators()) return false;
  QByteArray archive;
  QDataStream out(&archive, QIODevice::WriteOnly);
  out.setVersion(kArchiveVersion);
  out << value;
  return storeSecret(getKeychainQuery(key, group), archive);
}

QVariant valueForKey(const QString& key, const QString& group) {
  const auto archive = storedSecret(getKeychainQuery(key, group));
  if (!archive) return {};
  QDataStream in(*archive);
  in.setVersion(kArchiveVersion);
  QVariant value;
  in >> value;
  return value;
}

bool deleteValueForKey(const QString& key, const QString& group) { return forgetSecret(getKeychainQuery(key, group)); }

// In hexadecimal digits: the file's keys can't hold every character, and don't tell letter cases apart.
QString getKeychainQuery(const QString& key, const QString& group) {
  const QString fullGroup = group.isNull() ? QString() : getFullAccessGroup(group);
  // The dot is no hexadecimal digit, so group and key can't run into each other. Key "k" without a
  // group gives "Value..6b".
  return QString::fromLatin1("Value." + fullGroup.toUtf8().toHex() + '.' + key.toUtf8().toHex());
}

QString getFullAccessGroup(const QString& group) {
  const QString seed = getBundleSeedIdentifier();
  // Every string contains an empty seed, so the group stays bare while no seed can be kept.
  return group.contains(seed) ? group : seed + '.' + group;
}

QString getBundleSeedIdentifier() {
  const QString name = QStringLiteral("bundleSeedID");
  if (const auto known = storedSecret(name)) return QString::fromLatin1(*known);
  const QByteArray drawn = QUuid::createUuid().toByteArray(QUuid::Id128).left(10).toUpper();
  // Handed out only once stored; otherwise the next call would draw another and change the names.
  return storeSecret(name, drawn) ? QString::fromLatin1(drawn) : QString();
}

}  // namespace VyrKeychain
