// Texts and pages by which the application tells the user something.
#pragma once

#include <QDate>
#include <QSet>
#include <QVariantMap>
#include <optional>

#include "platform/weak.h"

class CustomSetting;
class VyrJyCoreV2;

// The servers that the program is connected to, for the message centre.
QString systemStatusText(const VyrJyCoreV2& trading);

// What `PopDetailWebView` needs for the notice of the day, whose address stands in syscfg/urgent.txt. Nothing without
// such an address, or when the user wants no more of it today.
std::optional<QVariantMap> urgentNotice(const CustomSetting& settings, const QDate& today);

// Tells when a state file can't be saved: once, until every file that failed has been saved again.
class UnsavedFiles : public Receiver {
 public:
  UnsavedFiles();

 private:
  QSet<QString> m_paths;
};
