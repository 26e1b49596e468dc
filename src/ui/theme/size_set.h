// Sizes and fonts by section and name, as the views ask for them:
//
//   const double height = VyrSizeSet::sharedInstance().GetSize("GGBAR", "Height");
//
// A name that a section lacks is found in the section "Default"; without the section nothing is found, and a size is 0.
// Sizes are whole numbers. Their look-up allocates nothing. Main thread only.
#pragma once

#include <QAnyStringView>
#include <QFont>
#include <QHash>
#include <QString>

#include "ui/theme/name_table.h"
#include "ui/theme/size_file.h"

class VyrSizeSet {
 public:
  static VyrSizeSet& sharedInstance();

  VyrSizeSet() { ReLoad(false); }
  // From the usual file, or from syscfg/size_set_big.xml.
  void ReLoad(bool large);

  double GetSize(QAnyStringView section, QAnyStringView name) const { return scaled(section, name, m_rates.size); }
  double GetFont(QAnyStringView section, QAnyStringView name) const { return scaled(section, name, m_rates.font); }
  double GetImgSize(QAnyStringView section, QAnyStringView name) const { return scaled(section, name, m_rates.image); }
  double GetSizeByHeight(QAnyStringView section, QAnyStringView name) const;  // the value of level 5, as it stands
  double GetFontScale() const { return m_fontScale; }

  bool isFontBold(QAnyStringView section, QAnyStringView name) const;  // of the section itself

  // The system's font, bold when the file says so, in the file's size or in another.
  QFont GetBoldFont(QAnyStringView section, QAnyStringView name) const;
  QFont GetBoldFonttWithSize(QAnyStringView section, QAnyStringView name, double size) const;
  // The family of syscfg/fontfamily.xml; the above when it names none or the machine lacks it.
  QFont GetFont2(QAnyStringView section, QAnyStringView name) const;
  QFont GetFontWithSize(QAnyStringView section, QAnyStringView name, double size) const;

  // {"GGBAR":{"Font":{"Bold":"1","Ivalue":"13"}}}
  QString getSizeJsonString() const;

 private:
  struct Item {
    double value = 0;       // of level 3 when there is one
    bool isScaled = false;  // then the rate counts
    double byHeight = 0;
    bool bold = false;
  };
  struct Rates {  // of level 3
    double font = 0, size = 0, image = 0;
  };
  const Item* item(QAnyStringView section, QAnyStringView name) const;
  double scaled(QAnyStringView section, QAnyStringView name, double rate) const;

  SizeFile m_file;
  NameTable<Item> m_items;  // a section stands there under an empty name too
  Rates m_rates;
  double m_fontScale = 0;
  QHash<QString, QString> m_families;
};
