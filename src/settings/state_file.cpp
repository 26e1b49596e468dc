#include "settings/state_file.h"

#include <QFile>

#include "foundation/diagnostics/log_file.h"
#include "platform/base/notifications.h"
#include "platform/base/property_list.h"

QVariant readStateFile(const QString& path) {
  const PropertyList::File file = PropertyList::read(path);
  if (file.state == PropertyList::State::damaged) XLog::shared().write(1, file.error.toStdString());
  return file.value;
}

QVariant readShippedFile(const QString& path) {
  QFile file(path);
  if (path.isEmpty() || !file.open(QIODevice::ReadOnly)) return {};
  QString error;
  const QVariant value = PropertyList::parse(file.readAll(), &error);
  if (!value.isValid()) XLog::shared().write(1, (path + ": " + error).toStdString());
  return value;
}

bool writeStateFile(const QString& path, const QVariant& value) {
  QString error;
  const bool isSaved = PropertyList::write(path, value, &error);
  if (!isSaved) XLog::shared().write(1, error.toStdString());
  NotificationCenter::shared().post(isSaved ? kStateFileSaved : kStateFileNotSaved, path);
  return isSaved;
}
