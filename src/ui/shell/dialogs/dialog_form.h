// What the plain dialogs share: their look, pages behind a bar of segments, buttons, and rows that ask for a path.
//
// For forms that are filled in by keyboard, from Qt's controls and layouts; form_parts.h is for those placed by hand.
#pragma once

#include <QStringList>

#include "platform/view.h"
#include "ui/widgets/segment_bar.h"

class QGridLayout;
class QHBoxLayout;
class QLineEdit;
class QPushButton;
class QStackedLayout;

// What a row asks for when the user browses.
struct PathQuestion {
  QString title{};
  QString suffix{};                // of the file, "zip"; empty: a folder
  QString (*proposedName)() = {};  // of a new file in that folder
};

class DialogForm : public View, public VyrSegmentDelegate {
 public:
  // With a page for each title; a single page has no bar.
  explicit DialogForm(const QStringList& pageTitles = {});

  void changeScheme();
  void OnSegmentChange(int index) override;

 protected:
  void keyPressEvent(QKeyEvent* event) override;

  QGridLayout& page(int index = 0) const { return *m_grids[index]; }
  void showPage(int index) { m_segment->setSelectedIndex(index); }
  // At the lower right, after those before.
  QPushButton* addButton(const QString& title, Callback<> action, bool isMain = false);
  // A caption, and below it the field with "浏 览" and, when `verb` isn't empty, that button, which
  // Return in the field presses.
  QLineEdit* addPathRow(int pageIndex, const QString& caption, const PathQuestion& question, const QString& verb = {},
                        Callback<> action = {});
  void AlertInfo(const QString& text);

 private:
  TabrelControl* m_segment = nullptr;
  QStackedLayout* const m_pages;
  QHBoxLayout* const m_buttons;
  QList<QGridLayout*> m_grids;
};
