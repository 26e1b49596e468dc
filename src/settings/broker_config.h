// Switches and texts of the installed broker's edition, from the shipped file syscfg/qscfg.ini, and any other INI file
// by section and key. Files are kept parsed and read again when they changed. Any thread may ask.
#pragma once

#include <QString>

class VyrQsCfg {
 public:
  static VyrQsCfg& sharedInstance();

  // The value, or `fallback` when it is missing or empty.
  QString GetValue(const QString& section, const QString& key, const QString& fallback = {}) const;
  QString GetValueDomain(const QString& file, const QString& section, const QString& key,
                         const QString& fallback = {}) const;

  // The file is replaced before this returns; false when that failed or a name is empty. What the edition says is
  // changed in a copy of this machine (folder `config`), never in the shipped file.
  bool SetValue(const QString& section, const QString& key, const QString& value);
  bool SetValueDomain(const QString& file, const QString& section, const QString& key, const QString& value);
};
