// What the shipped files tell of securities:
//
//   config/breedhq.xml      the figures that the quote panel shows for each kind of security
//   config/breedconst.xml   industries, and the index of each
//   config/hqzoneinfo.xml   lists with securities of their own (zones.h)
//   config/fixblock.xml     fixed lists by name
//
// A missing or damaged file leaves its dictionary empty. Of entries with one key the later one holds.
#pragma once

#include <QHash>
#include <QList>
#include <QString>
#include <optional>

#include "settings/page_records.h"
#include "ui/shell/core/zones.h"
#include "ui/shell/page/security_info.h"

// The comments name the attributes of "NodesLx".
struct BreedFigures {
  QList<EVyrGgPzxx> items;  // in the file's order
  bool canTrade = false;    // CanJy
  bool hasLevel2 = false;   // CanL2
  QString bottomTool;       // BottomTool; empty when it has none
  int defaultRows = 0;      // DefaultRowNum
  QString extraColumns;     // ColIdEx
};

struct Industry {
  QString name;
  QString code;  // of its index; may be empty
};

class MarketDictionaries {
 public:
  MarketDictionaries();

  // By the word of a kind, "AGG"; null for an unknown one.
  const BreedFigures* GetGgPzxxDict(const QString& breed) const;
  bool GetGgPzxxCanJy(const QString& breed) const { return m_figures.value(breed).canTrade; }
  bool GetGgPzxxCanL2(const QString& breed) const { return m_figures.value(breed).hasLevel2; }
  int GetGgPzxxDColNum(const QString& breed) const { return m_figures.value(breed).defaultRows; }

  // By ID: "T0120" for the number 120 and "X0012" for 80012 on the mainland, the plain number elsewhere.
  const QHash<QString, Industry>& GetGgHyDict() const { return m_industries; }

  const Zone* GetZoneInfo(const QString& zoneId) const;  // null for an unknown one

  // Reads the file at every call. Nothing when no element has this name.
  static std::optional<QList<SecurityInfo>> LoadFixBlockFromXML(const QString& name);
  static std::optional<QList<SecurityInfo>> LoadFixBlockFromXML2(const QString& name) {
    return LoadFixBlockFromXML(name);
  }

  // These read their file again.
  void LoadPzxx();
  void InitHyDict();
  void LoadScxxDict(const QString& fileName) { m_zones = readZones(fileName); }

 private:
  QHash<QString, BreedFigures> m_figures;
  QHash<QString, Industry> m_industries;
  QHash<QString, Zone> m_zones;
};
