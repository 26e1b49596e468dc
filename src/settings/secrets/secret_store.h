// Values that belong to the user alone: passwords, tokens, the installation's identifier. They lie enciphered in
// `config`/secrets.ini, under a random key that this installation keeps beside it in install.key; neither file leaves
// the machine with a backup. Main thread only.
#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

// `name` is a word of the program's own, such as "ProxyPassword". Nothing when there is no such value, or when its key
// is gone: then the user is asked again.
std::optional<QByteArray> storedSecret(const QString& name);

// On the disk before this returns; false when it couldn't be kept.
[[nodiscard]] bool storeSecret(const QString& name, const QByteArray& value);

// Whether there was one.
bool forgetSecret(const QString& name);
