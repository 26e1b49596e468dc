// `VYRLastedReviewImp`: the securities whose pages the user opened, the latest first, kept in "zjll.plist".
//
// An entry has "ZQCODE", "ZQSETCODE" and "TARGET", which together name the security, and whatever else it was given.
#pragma once

#include <QVariantList>
#include <QVariantMap>

#include "platform/base/timers.h"

bool isSameListEntry(const QVariantMap& a, const QVariantMap& b);

class VYRLastedReviewImp : public Receiver {
 public:
  static constexpr int kMostEntries = 20;

  VYRLastedReviewImp();
  ~VYRLastedReviewImp() { save(); }

  QVariantList GetReviews() const { return m_array; }
  // Saved at once, but at most every five seconds, since the wheel steps through many securities.
  void Review(const QVariantMap& entry);

 private:
  void save();
  void OnPauseOver();

  const QString m_path;
  QVariantList m_array;
  bool m_isChanged = false;
  Timer m_pause;  // timer that runs after a write
};
