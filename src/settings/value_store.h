// Secret values of any kind by key, for plug-ins; those of one access group share their keys. They lie with the
// program's own secrets (secret_store.h), and no key here can name one of those. Main thread only.
#pragma once

#include <QString>
#include <QVariant>

namespace VyrKeychain {

// False when it couldn't be kept; the former value stays then. A null group is none.
[[nodiscard]] bool setValue(const QVariant& value, const QString& key, const QString& group = {});
QVariant valueForKey(const QString& key, const QString& group = {});    // invalid when there is none
bool deleteValueForKey(const QString& key, const QString& group = {});  // whether there was one

// The name of the secret that holds the value.
QString getKeychainQuery(const QString& key, const QString& group = {});
// "SEED.group", unless the group holds the seed already.
QString getFullAccessGroup(const QString& group);
// Ten characters, drawn once for this installation; empty while they can't be kept.
QString getBundleSeedIdentifier();

}  // namespace VyrKeychain
