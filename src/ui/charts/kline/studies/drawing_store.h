// The finished studies of one security, of all periods. Every change is saved at once, and reaches the other charts
// that show this security, so that none of them overwrites it with an older list. The user is told when
// the file is damaged or can't be written.
#pragma once

#include <span>

#include "platform/base/callback.h"
#include "ui/charts/records/line_study.h"

struct KlinePeriod;
struct Notice;

class DrawingStore : public Receiver {
 public:
  DrawingStore();

  Callback<> onChanged;  // also when another chart has changed them; indexes are invalid then

  // Entries that lack anchors or are of no known kind are left out. An empty code has no studies.
  void LoadDrawToolData(int market, const QString& code);
  std::span<const VyrDrawTool_Data> studies() const { return m_studies; }

  void add(VyrDrawTool_Data study);
  void remove(size_t index);
  void DelAllDrawLine(const KlinePeriod& period);

 private:
  void SaveDrawToolData();
  void OnSaved(const Notice& notice);

  int m_market = 0;
  QString m_code;
  std::vector<VyrDrawTool_Data> m_studies;  // in the order in which they were finished
};
