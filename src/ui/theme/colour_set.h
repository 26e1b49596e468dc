// The colours of all schemes by section and name, as the views ask for them when they paint:
//
//   canvas.setFill(VyrColorSet::sharedInstance().GetColor("TOPBAR", "BackColor"));
//
// A name that a section lacks is found in the section "Default"; without the section nothing is found. A look-up
// allocates nothing. Main thread only.
#pragma once

#include <QAnyStringView>
#include <QColor>
#include <QString>
#include <vector>

#include "ui/theme/name_table.h"

class VyrColorSet {
 public:
  static VyrColorSet& sharedInstance();

  VyrColorSet() { initialize(); }
  // Loads the schemes of `VyrUtil::GetAllSkinCfg`, also again after they were set.
  void initialize();

  // Of the present scheme, or of the one with this number; a grey when there is none.
  QColor GetColor(QAnyStringView section, QAnyStringView name) const;
  QColor GetColor(QAnyStringView section, QAnyStringView name, int scheme) const;
  // Invalid when there is none.
  QColor GetColor2(QAnyStringView section, QAnyStringView name) const;

  // Whether the section itself has it.
  bool ColorExist(QAnyStringView section, QAnyStringView name) const;
  bool ColorExist(QAnyStringView section, QAnyStringView name, int scheme) const;

  // {"GGK":{"Up":{"R":"255","G":"82","B":"92","Opacity":"1"}}}; empty without a scheme.
  QString getColorJsonString() const;

 private:
  void initXML(const QString& folder);
  QColor colour(QAnyStringView section, QAnyStringView name, int scheme) const;

  // One table a scheme. A section stands there under an empty name too.
  std::vector<NameTable<QColor>> m_schemes;
};
