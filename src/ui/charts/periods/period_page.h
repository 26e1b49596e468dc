// The window "周期设置": a tab for the periods of each chart, with its list at the left and a form beside it. Every
// change is written at once, and the charts' tabs follow.
#pragma once

#include "ui/charts/periods/period_rules.h"
#include "ui/shell/page/page.h"
#include "ui/widgets/text_fields.h"

class GridTable;
class QStandardItemModel;
class QPushButton;
class SorvelScrollView;
class TabbedForm;

class PeriodListEditor : public View, public getFocusDelegate {
 public:
  explicit PeriodListEditor(ChartKind chart);

  GridTable& table() const { return *m_table; }
  CustonComboBox& baseField() const { return *m_base; }
  CustonTextField& multipleField() const { return *m_multiple; }

  // What the file holds now, with that row chosen.
  void reload(int chosenRow = -1);
  void moveChosenRow(int step);  // -1 up, 1 down
  void OnUseDefZqlb();
  void changeScheme();

 private:
  void addForm();
  int chosenRow() const;
  PeriodInput input() const;
  void loadChosenRow();
  void fill(const PeriodInput& input);
  void setModifiable(bool isModifiable);
  void DisableHqZq();
  void suggestName();
  bool accepts(std::optional<int> modified);
  bool save(const QList<PeriodRow>& rows, int chosenRow);
  void emptyFields();

  void OnAdd();
  void OnModify();
  void OnDelete();

  void getEnter(int) override { m_name->setFocus(); }
  void getNext(int) override { m_name->setFocus(); }
  void getPrev(int) override { m_multiple->setFocus(); }

  const ChartKind m_chart;
  QList<PeriodRow> m_rows;
  QString m_suggestedName;  // the name follows the base period until the user types another one
  QStandardItemModel* const m_model;
  GridTable* const m_table;
  SorvelScrollView* const m_scroll;
  CustonComboBox* const m_base = new CustonComboBox;
  CustonTextField *const m_multiple = new CustonTextField, *const m_name = new CustonTextField;
  QPushButton *m_modify = nullptr, *m_delete = nullptr;
};

class PeriodSettingsPage : public Page {
 public:
  using Page::Page;

  PeriodListEditor& editor(ChartKind chart) const { return *m_editors[chart == ChartKind::trend]; }
  void changeScheme() override;

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override;

 private:
  void moveChosenRow(int step);
  void OnDefZqlb();

  TabbedForm* m_form = nullptr;
  std::array<PeriodListEditor*, 2> m_editors{};
};
