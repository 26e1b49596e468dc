// What the user chose for the indicators of the charts: parameters, the formula of each pane by breed of security,
// and the lists of usual ones. Main thread only.
//
//   zbparam.dict   {"zbinfo": [{"MACD_PARAM1": "12", ...}]}
//   zbtype.dict    {"zbtype": [{"FXTZB2_BREED_SZSH": "MACD", "FXTFTCYZB": "VOL,MACD,KDJ", ...}]}
//
// Both lie in the user's folder from the first choice on; until then the shipped zbtype.dict holds. Every setter writes
// its file at once, and is false when that fails; the change then holds until the program ends. The engine's formulas
// run with the parameters that are chosen here.
#pragma once

#include <QString>
#include <QVariantMap>
#include <vector>

class CMainCalcInterface;
struct tag_INDEXINFO;

// The parameters of one formula; element i of each list belongs to parameter i.
struct Zbxxmx {
  int nzbType = 0;  // the formula's number in the engine
  QString zbName{};
  std::vector<float> nMaxarr{}, nMinarr{}, nParamarr{}, nDefaultarr{};

  // Without the fraction; 0 for a parameter that it doesn't have.
  int GetParam(int index) const;
  int GetMax(int index) const;
  int GetMin(int index) const;
  Zbxxmx deepcopy() const { return *this; }
};

class ZbxxInfo {
 public:
  // Reads both files and describes every indicator of the engine, which lives longer. False, and nothing changes, when
  // it has none.
  bool loadZbxxFromFile(CMainCalcInterface* engine);

  const std::vector<Zbxxmx>& zbmxs() const { return m_formulas; }
  // Null for an unknown number. Valid until the next load or `SetZbmx`.
  const Zbxxmx* getZbmxfromZbType(int number) const;
  bool SetZbmx(Zbxxmx formula);
  // After a formula was saved in place of another: its parameters keep their values by name. One that is new, with an
  // empty record before it, begins with its defaults.
  bool carryParameters(const tag_INDEXINFO& before, const tag_INDEXINFO& after);
  // After a formula was renamed or deleted: the panes of all breeds and the lists of usual formulas follow. Panes that
  // showed a deleted one get MACD, and its parameters are forgotten.
  bool renameFormula(const QString& oldName, const QString& newName) {
    return replaceFormula(oldName, newName, newName);
  }
  bool removeFormula(const QString& name);
  // What a formula runs with: the saved values, and its defaults where there are none.
  std::vector<float> parametersOf(const tag_INDEXINFO& formula) const;
  // With those values, and with the ranges that the formula has now.
  Zbxxmx describe(const tag_INDEXINFO& formula) const;

  bool SetCyZb(const QString& value, const QString& key);

  // The formula of a pane by name, empty when none is stored. Zst is the trend chart, DrZst that of several days and
  // Fxt the K-line chart; Zt is the price pane, Ft one below it.
  QString GetZstZtZb_Def(const QString& breed) const { return choice("ZSTZBZT_" + breed); }
  QString GetZstFt1Zb_Def(const QString& breed) const { return choice("ZSTZB1_" + breed); }
  QString GetZstFtZb_Def(const QString& breed) const { return choice("ZSTZB2_" + breed); }
  QString GetZstFt3Zb_Def(const QString& breed) const { return choice("ZSTZB3_" + breed); }
  QString GetZstFt4Zb_Def(const QString& breed) const { return choice("ZSTZB4_" + breed); }
  QString GetZstFt5Zb_Def(const QString& breed) const { return choice("ZSTZB5_" + breed); }
  QString GetDrZstZtZb_Def(const QString& breed) const { return GetZstZtZb_Def(breed); }
  QString GetDrZstFt1Zb_Def(const QString& breed) const { return GetZstFt1Zb_Def(breed); }
  QString GetDrZstFtZb_Def(const QString& breed) const { return GetZstFtZb_Def(breed); }
  QString GetFxtZtZb_Def(const QString& breed) const { return choice("FXTZB0_" + breed); }
  QString GetFxtFt1Zb_Def(const QString& breed) const { return choice("FXTZB1_" + breed); }
  QString GetFxtFt2Zb_Def(const QString& breed) const { return choice("FXTZB2_" + breed); }
  QString GetFxtFt3Zb_Def(const QString& breed) const { return choice("FXTZB3_" + breed); }
  QString GetFxtFt4Zb_Def(const QString& breed) const { return choice("FXTZB4_" + breed); }
  QString GetFxtFt5Zb_Def(const QString& breed) const { return choice("FXTZB5_" + breed); }

  bool SetZstZtZb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "ZSTZBZT_" + breed); }
  bool SetZstFt1Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "ZSTZB1_" + breed); }
  bool SetZstFtZb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "ZSTZB2_" + breed); }
  bool SetZstFt3Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "ZSTZB3_" + breed); }
  bool SetZstFt4Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "ZSTZB4_" + breed); }
  bool SetZstFt5Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "ZSTZB5_" + breed); }
  bool SetDrZstZtZb_Def(const QString& name, const QString& breed) { return SetZstZtZb_Def(name, breed); }
  bool SetDrZstFt1Zb_Def(const QString& name, const QString& breed) { return SetZstFt1Zb_Def(name, breed); }
  bool SetDrZstFtZb_Def(const QString& name, const QString& breed) { return SetZstFtZb_Def(name, breed); }
  bool SetFxtZtZb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "FXTZB0_" + breed); }
  bool SetFxtFt1Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "FXTZB1_" + breed); }
  bool SetFxtFt2Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "FXTZB2_" + breed); }
  bool SetFxtFt3Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "FXTZB3_" + breed); }
  bool SetFxtFt4Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "FXTZB4_" + breed); }
  bool SetFxtFt5Zb_Def(const QString& name, const QString& breed) { return SetCyZb(name, "FXTZB5_" + breed); }

  // The usual formulas, their names joined by commas; the same for all breeds.
  QString GetFxtZtCyZb() const { return choice("FXTZTCYZB"); }
  QString GetFxtFtCyZb() const { return choice("FXTFTCYZB"); }
  QString GetZstFtCyZb() const { return choice("ZSTFTCYZB"); }
  bool SetFxtZtCyZb(const QString& names) { return SetCyZb(names, "FXTZTCYZB"); }
  bool SetFxtFtCyZb(const QString& names) { return SetCyZb(names, "FXTFTCYZB"); }
  bool SetZstFtCyZb(const QString& names) { return SetCyZb(names, "ZSTFTCYZB"); }

 private:
  QString choice(const QString& key) const { return m_choices.value(key).toString(); }
  void dropParameters(const QString& formula);
  // An empty `inLists` takes it off them.
  bool replaceFormula(const QString& name, const QString& inPanes, const QString& inLists);

  CMainCalcInterface* m_engine = nullptr;
  std::vector<Zbxxmx> m_formulas;
  QVariantMap m_parameters, m_choices;
};
