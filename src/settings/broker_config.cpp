/*
 * Reads and writes INI values by file, section and key. The two short forms fix the file to the
 * edition's and pass through the Domain forms, so the check for empty names and the conversion of
 * strings happen there alone.
 */
#include "settings/broker_config.h"

#include "foundation/config/ini/ini_cache.h"

static const QString kEdition = "syscfg/qscfg.ini";

VyrQsCfg& VyrQsCfg::sharedInstance() {
  static VyrQsCfg instance;
  return instance;
}

QString VyrQsCfg::GetValue(const QString& section, const QString& key, const QString& fallback) const {
  return GetValueDomain(kEdition, section, key, fallback);
}

QString VyrQsCfg::GetValueDomain(const QString& file, const QString& section, const QString& key,
                                 const QString& fallback) const {
  if (file.isEmpty() || section.isEmpty() || key.isEmpty()) return fallback;
  const auto value = foundation::readIni(file.toStdString())->value(section.toStdString(), key.toStdString());
  // A key that is present with nothing after it counts as missing: with the fallback "5", both
  // `N=` and no N at all give "5".
  return value && !value->empty() ? QString::fromStdString(*value) : fallback;
}

bool VyrQsCfg::SetValue(const QString& section, const QString& key, const QString& value) {
  return SetValueDomain(kEdition, section, key, value);
}

bool VyrQsCfg::SetValueDomain(const QString& file, const QString& section, const QString& key, const QString& value) {
  if (file.isEmpty() || section.isEmpty() || key.isEmpty()) return false;
  return CProfileAccess::shared().change(file.toStdString(), [&](foundation::IniFile& profile) {
    return profile.set(section.toStdString(), key.toStdString(), value.toStdString());
  });
}
