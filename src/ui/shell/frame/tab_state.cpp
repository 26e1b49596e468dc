/*
 * Keeps the state of tabs as one map: loaded whole from a property list, changed in memory, and
 * written only by `flushPersistents`.
 */
#include "settings/home_paths.h"
#include "settings/state_file.h"
#include "ui/shell/frame/frame_config.h"

static QString tabStateFile() { return userFile("tabPersistent.plist"); }

void FrameConfigInfo::loadtabPersistents() { m_tabPersistents = readStateFile(tabStateFile()).toMap(); }

void FrameConfigInfo::setTabPersistents(const QString& key, const QVariant& collection) {
  // An empty list or map is ignored, so it can't clear what the key held before.
  const bool isEmpty = collection.toList().isEmpty() && collection.toMap().isEmpty();
  if (!key.isEmpty() && !isEmpty) m_tabPersistents.insert(key, collection);
}

bool FrameConfigInfo::flushPersistents() const { return writeStateFile(tabStateFile(), m_tabPersistents); }
