// `MultiHqXmlUtil`: titles, numbers and widths of the column sets for hosts outside the program, which lay out their
// lists over the whole screen. A host with four rows in its watch list gets "domaincol2.xml", any other one
// "domaincol.xml". An unknown set has no columns.
#pragma once

#include <QList>
#include <QStringList>

#include "ui/quotes/lists/column_set.h"

struct ColumnHost {
  int ZXGRows = 0;
};

// The widths of a set on a screen of this width: for a whole screen, and for one with margins.
QList<int> columnWidthsOnScreen(const ColumnSet& set, int screenWidth);
QList<int> columnWidthsInMargins(const ColumnSet& set, int screenWidth, bool hasThreeColumns);

class MultiHqXmlUtil {
 public:
  MultiHqXmlUtil() {
    loadMutihqInfoXml();
    loadMutihqInfoXml2();
  }
  void loadMutihqInfoXml() { m_first = readColumnSets("domaincol.xml"); }
  void loadMutihqInfoXml2() { m_second = readColumnSets("domaincol2.xml"); }

  static bool Is3colflag(ColumnHost host) { return host.ZXGRows != 4; }
  const ColumnSet* getMultiHQInfoWithID(const QString& id) const { return findColumnSet(m_first, id); }
  const ColumnSet* getMultiHQInfoWithID2(const QString& id, ColumnHost host) const {
    return findColumnSet(Is3colflag(host) ? m_first : m_second, id);
  }

  // "_1" leaves out the columns of the name, "_2" also begins with the last one.
  QStringList getColArrayWithID(const QString& id) const { return getColArrayWithID2(id, {}); }
  QStringList getColArrayWithID2(const QString& id, ColumnHost host) const { return titles(id, host, Pick::all); }
  QStringList getColArrayWithID2_1(const QString& id, ColumnHost host) const { return titles(id, host, Pick::figures); }
  QStringList getColArrayWithID2_2(const QString& id, ColumnHost host) const {
    return titles(id, host, Pick::backwards);
  }
  QList<int> getColSortIDArrayWithID(const QString& id) const { return getColSortIDArrayWithID2(id, {}); }
  QList<int> getColSortIDArrayWithID2(const QString& id, ColumnHost host) const { return ids(id, host, Pick::all); }
  QList<int> getColSortIDArrayWithID2_1(const QString& id, ColumnHost host) const {
    return ids(id, host, Pick::figures);
  }
  QList<int> getColSortIDArrayWithID2_2(const QString& id, ColumnHost host) const {
    return ids(id, host, Pick::backwards);
  }

  // For the main screen as it is now.
  QList<int> getColWidthArrayWithID(const QString& id) const;
  QList<int> getColWidthArrayWithID3(const QString& id, bool col3flag) const;
  QList<int> getColWidthArrayWithID2(const QString& id, ColumnHost host) const {
    return getColWidthArrayWithID3(id, Is3colflag(host));
  }
  QList<int> getColWidthArrayWithID4(const QString& id) const { return getColWidthArrayWithID3(id, true); }

 private:
  enum class Pick { all, figures, backwards };
  std::vector<ZXGColumn> picked(const QString& id, ColumnHost host, Pick pick) const;
  QStringList titles(const QString& id, ColumnHost host, Pick pick) const;
  QList<int> ids(const QString& id, ColumnHost host, Pick pick) const;

  std::vector<ColumnSet> m_first, m_second;
};

MultiHqXmlUtil& GetMultiHqXmlUtil();  // of the core object
