/*
 * Holds the states of all views in one dictionary, read when the cache is built and written back
 * whole with each change.
 */
#include "settings/view_states.h"

#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

static const QString kViewStatesFile = "hqunitviewclosestat.plist";

HQUnitViewCloseStatuCache& HQUnitViewCloseStatuCache::sharedInstance() {
  static HQUnitViewCloseStatuCache instance;
  return instance;
}

void HQUnitViewCloseStatuCache::load() { m_dict = readStateFile(userFile(kViewStatesFile)).toMap(); }
bool HQUnitViewCloseStatuCache::flush() { return writeStateFile(userFile(kViewStatesFile), m_dict); }

bool HQUnitViewCloseStatuCache::isClose(const QString& view, bool usually) const {
  // A view never saved has no text and takes the caller's default; a saved "0" overrides even a
  // default of true.
  const QString state = textOf(m_dict.value(view));
  return state.isEmpty() ? usually : intOf(state) != 0;
}

bool HQUnitViewCloseStatuCache::setClose(const QString& view, bool closed) {
  if (view.isEmpty()) return true;
  // Stays in memory even if the write fails, so a later flush can still save it.
  m_dict.insert(view, closed ? "1" : "0");
  return flush();
}
