// `VYRLastedReviewImp`: the securities whose pages the user opened, the latest first, kept in "zjll.plist".
//
// An entry has "ZQCODE", "ZQSETCODE" and "TARGET", which together name the security, and whatever else it was given.
#pragma once

#include <QVariantList>
#include <QVariantMap>

#include "platform/base/delayed_task.h"

bool isSameListEntry(const QVariantMap& a, const QVariantMap& b);

class VYRLastedReviewImp {
 public:
  static constexpr int kMostEntries = 20;

  VYRLastedReviewImp();

  QVariantList GetReviews() const { return m_array; }
  void Review(const QVariantMap& entry);

 private:
  const QString m_path;
  QVariantList m_array;
  DelayedTask m_save;  // the wheel steps through many securities
};
