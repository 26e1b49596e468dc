// What the small windows are made of: labels, buttons and tabs that take their colours from the colour set by name,
// and take them again when the scheme changes.
//
//   auto* caption = new SchemeLabel("名称:", {"GGBAR", "BtnTxtColor"});
//   auto* ok = formButton("确 定", Action(this, &Form::OnSave), ButtonRole::main);
//   ok->setEnabled(false);   // grey, and takes no clicks
#pragma once

#include <QPushButton>
#include <QStringList>
#include <vector>

#include "ui/widgets/label.h"
#include "ui/widgets/segment_bar.h"

struct SchemeColour {
  const char* section = nullptr;  // none: transparent
  const char* name = nullptr;

  QColor now() const;
};

// The font of bars and forms.
QFont formFont();

// Its text is shown as it is given.
class SchemeLabel : public NSLabelEx {
 public:
  SchemeLabel(const QString& text, SchemeColour colour, SchemeColour background = {}, SchemeColour border = {});

 protected:
  void changeEvent(QEvent* event) override;

 private:
  void takeColours();

  const SchemeColour m_colour, m_background, m_border;
};

enum class ButtonRole { plain, main };

// The button of all dialogs; the program's style draws it (scheme_palette.h). Tab reaches it, and Return presses it
// then; a click leaves the focus where it is. The action comes once the click has been handled.
using FormButton = Placed<QPushButton>;
FormButton* formButton(const QString& title, Action action, ButtonRole role = ButtonRole::plain);

// Two letters are written "确定" by some screens and "确 定" by others; all buttons show them without the space.
QString closedUpTitle(const QString& title);

constexpr QSize kButtonSize(80, 28);             // at least, unless it is given another one
constexpr int kButtonRow = 44;                   // the strip for buttons at the foot of a window
constexpr const char* kIsMainButton = "isMain";  // the property by which the style knows the role

// For the `keyPressEvent` of a form, which gets the keys that no field took: Return presses the main button, and what
// is typed doesn't act on the screen behind.
void keepFormKey(const QWidget& form, QKeyEvent& event);

// The alert "提示" with this text, above the form's window.
void showFormHint(const QString& text, const QWidget* form);

// A row of tabs with commands at its right end, over one page for each tab.
class TabbedForm : public View, public VyrSegmentDelegate {
 public:
  static constexpr double kBarHeight = 29;

  // `roomBesideTabs` counts for the width that it asks for.
  TabbedForm(const QStringList& titles, double roomBesideTabs);

  // From left to right. The page belongs to the form, and is seen while its tab is chosen.
  void addPage(View* page);
  FormButton* addCommand(const QString& title, Action action);

  int currentTab() const { return m_tabs->selectedIndex(); }
  TabrelControl& tabs() const { return *m_tabs; }
  Callback<> onTabChange;

  QSize sizeHint() const override;
  void setFrame(const QRectF& frame) override;

 protected:
  void draw(Canvas& canvas) override;
  void keyPressEvent(QKeyEvent* event) override { keepFormKey(*this, *event); }
  void changeEvent(QEvent* event) override;

 private:
  void OnSegmentChange(int index) override;
  void takeColours();

  TabrelControl* const m_tabs;
  const double m_roomBesideTabs;
  std::vector<View*> m_pages;
  std::vector<FormButton*> m_commands;
};
