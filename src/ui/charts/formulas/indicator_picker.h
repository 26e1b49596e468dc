// `EVyrSelFxtZb`, the window in which the user chooses the formula of a pane, looks after his own formulas and keeps
// the list of usual ones. There is one for all charts; it serves the pane that opened it last.
//
//   EVyrSelFxtZb::sharedInstance().open({ChartKind::kline, 2}, "MACD", {this, &Chart::OnChangeZb, 2});
//
//   indicator_picker.cpp   tabs and layout
//   picker_commands.cpp    what a click does
#pragma once

#include <functional>

#include "ui/charts/formulas/picker_rows.h"
#include "ui/charts/indicators/pane_formula.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/windows/window_host.h"

class CustomSecureTextField;
class EVyrZbEditViewController;
class SorvelScrollView;
struct tag_INDEXINFO;
struct VyrVCProtocol;

// The user may edit this formula: its source isn't sealed, and its password was given.
struct FormulaEditRequest {
  static constexpr int kNewFormula = -1;

  int number = kNewFormula;
  bool forPricePane = false;  // where a new one is to be drawn
  QString title{};            // of the editor's window
  QSizeF pickerSize{};        // of the picker's window
};

// Without an editor the picker offers neither new formulas nor changes. The editor shows itself in the second window
// host, and calls `announceChangedFormulas` (formula_choices.h) when it has saved.
void setFormulaEditor(std::function<void(const FormulaEditRequest&)> editor);

class EVyrSelFxtZb : public View, public VyrSegmentDelegate, public VyrWndDelegate {
 public:
  static EVyrSelFxtZb& sharedInstance();  // owned by the core object
  // With `onSync` the edit tab has a second button, for an owner that keeps the user's formulas on a server.
  explicit EVyrSelFxtZb(const Action& onSync = {});
  ~EVyrSelFxtZb() override;

  // In the shared window, on the first tab. A choice closes the window and goes to `chosen`, by name. The window also
  // closes when the chart leaves the screen.
  void open(PaneKind pane, const QString& current, Callback<const QString&> chosen, View* chart = nullptr);
  // Opens it from the menu, without a chart, so that no formula can be chosen.
  void openForManaging(bool pricePane);

  Weak<VyrVCProtocol> vcdelegate;
  void OnYzb();  // asks that page to share the indicators

  TabrelControl& tabs() const { return *m_tabs; }
  PickerList& list() const { return *m_list; }

  void setFrame(const QRectF& frame) override;

 protected:
  void changeEvent(QEvent* event) override;

 private:
  friend void setFormulaEditor(std::function<void(const FormulaEditRequest&)> editor);
  struct Editor {
    std::function<void(const FormulaEditRequest&)> open;
  };

  static Editor& editor();
  PickerTab tab() const { return PickerTab(m_tabs->selectedIndex()); }
  bool servesPricePane() const { return m_pane.pane == kPricePane; }
  void showInWindow(const QString& title, View* chart = nullptr);
  void OnSegmentChange(int index) override;
  void Reload();
  void changescheme();

  void onCommand(PickerCommand command, int number);
  void OnSelFxtZb(const QString& name);
  void OnClickFxtZb(const QString& name, bool adds);
  void OnClickGsParam(const tag_INDEXINFO& formula);
  void OnClickNewGs() { openEditor(FormulaEditRequest::kNewFormula, "新建公式"); }
  void OnModifyGs(const tag_INDEXINFO& formula);
  void onPassword(int button, int number);
  void openEditor(int number, const QString& title);
  void OnDelYhzb(const tag_INDEXINFO& formula);
  void onDeleteAnswer(int button, int number);

  PaneKind m_pane;
  QString m_current;
  Callback<const QString&> m_chosen;

  TabrelControl* const m_tabs;
  SorvelScrollView* const m_scroll;
  PickerList* const m_list;
  FormButton* const m_newFormula;
  FormButton* const m_sync;  // usually empty
  std::unique_ptr<EVyrZbEditViewController> m_parameters;
  std::unique_ptr<CustomSecureTextField> m_password;
};
