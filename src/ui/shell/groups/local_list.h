// `VYRZXGMgr`: a flat list of securities for plug-ins, kept in "zxg_local.plist"; entries as in recent_stocks.h.
// The lists that the user sees are those of stock_groups.h.
#pragma once

#include <QString>
#include <QVariantList>
#include <QVariantMap>

#include "platform/weak.h"

struct VYRZXGChangeProtocol {
  virtual void zxgChange(const QVariantList& /*list*/) {}

 protected:
  ~VYRZXGChangeProtocol() = default;
};

class VYRZXGMgr {
 public:
  // Without a file the list is that of an older version, or else the two main indexes.
  VYRZXGMgr();

  void SetNotify(Weak<VYRZXGChangeProtocol> target) { m_notify = std::move(target); }
  const QVariantList& GetAllZXG() const { return m_array; }
  bool IsInZXG(const QVariantMap& entry) const { return indexOf(entry) >= 0; }
  bool IsInZXG2(const QString& code, int setcode) const;  // -1: in any market

  // False when nothing changed, and when the change couldn't be written: then it lasts until the program ends.
  bool AddZXG(const QVariantMap& entry);
  bool DelZXG(const QVariantMap& entry);
  bool ReplaceZXG(const QVariantList& entries);

  // These work on the user's group "GroupName" instead, without one on the default group.
  bool IsInZXG3(const QVariantMap& param) const;
  bool AddZXG3(const QVariantMap& param);
  bool DelZXG3(const QVariantMap& param);

 private:
  qsizetype indexOf(const QVariantMap& entry) const;
  bool commit();

  const QString m_path;
  QVariantList m_array;
  Weak<VYRZXGChangeProtocol> m_notify;
};
