/*
 * Builds dialogs from a stack of grid pages with one row of buttons beneath, and a segment bar
 * above when there are page titles. The constructor lays out this frame, derived classes fill it
 * through `page`, `addPathRow` and `addButton`, and the bar reports a new segment to
 * `OnSegmentChange`, which switches the stack. `changeScheme` applies colours, the font and field
 * heights to the controls that exist at that moment, so it has to run after they were added.
 */
#include "ui/shell/dialogs/dialog_form.h"

#include <QApplication>
#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedLayout>

#include "settings/screen_texts.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/form_parts.h"

namespace {

constexpr int kDialogFieldHeight = 26;

QPushButton* makeDialogButton(const QString& title, const Callback<>& action, ButtonRole role = ButtonRole::plain) {
  return formButton(title, Action(qApp, [action] { action(); }), role);
}

// `open` returns at once, so the answer arrives later through the signal, and the lambda keeps
// copies of the question and the pointers. With `field` as its context, the connection ends when
// the field is destroyed. A cancelled dialog leaves the field as it was.
void browseForPath(const PathQuestion& question, QLineEdit* field, QWidget* next) {
  const bool isFolder = question.suffix.isEmpty();
  auto* dialog = new QFileDialog(field->window(), VyrUtil::F(question.title), QDir::homePath());
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  dialog->setFileMode(isFolder ? QFileDialog::Directory : QFileDialog::ExistingFile);
  dialog->setOption(isFolder ? QFileDialog::ShowDirsOnly : QFileDialog::ReadOnly);
  dialog->setNameFilter(isFolder ? VyrUtil::F("文件夹") + " (*)" : "*." + question.suffix);
  dialog->setLabelText(QFileDialog::Accept, VyrUtil::F("确 定"));
  QObject::connect(dialog, &QFileDialog::fileSelected, field, [question, field, next](const QString& path) {
    // With a proposal, the chosen path is the folder of the new file: "/home/a" and the proposed
    // name "b.zip" give "/home/a/b.zip".
    field->setText(question.proposedName ? QDir(path).filePath(question.proposedName()) : path);
    next->setFocus();
  });
  dialog->open();
}

}  // namespace

DialogForm::DialogForm(const QStringList& pageTitles) : m_pages(new QStackedLayout), m_buttons(new QHBoxLayout) {
  auto* column = new QVBoxLayout(this);
  column->setContentsMargins(0, 0, 0, 0);
  column->setSpacing(0);
  if (!pageTitles.isEmpty()) {
    QStringList titles;
    for (const QString& title : pageTitles) titles << VyrUtil::F(title);
    m_segment = new TabrelControl(titles);
    m_segment->setStyle(SegmentStyle::parted);
    m_segment->m_delegate = this;
    m_segment->setFixedHeight(int(VyrCore::sharedInstance().GetPosInfo().GGBAR_Height));
    column->addWidget(m_segment);
  }
  column->addLayout(m_pages, 1);
  column->addLayout(m_buttons);
  m_buttons->setContentsMargins(20, 10, 20, 14);
  m_buttons->setSpacing(10);
  m_buttons->addStretch();
  // At least one pass, so that `page(0)` exists for a form without titles.
  for (int index = 0; index < std::max<int>(pageTitles.size(), 1); ++index) {
    auto* page = new QWidget;
    m_grids << new QGridLayout(page);
    m_grids.last()->setContentsMargins(20, 16, 20, 0);
    m_grids.last()->setSpacing(8);
    m_grids.last()->setAlignment(Qt::AlignTop);
    m_pages->addWidget(page);
  }
}

void DialogForm::keyPressEvent(QKeyEvent* event) { keepFormKey(*this, *event); }

void DialogForm::OnSegmentChange(int index) { m_pages->setCurrentIndex(index); }

void DialogForm::changeScheme() {
  setBackground(SchemeColour{"SCGrid", "BackColor"}.now());
  setFont(formFont());
  QPalette colours;
  colours.setColor(QPalette::WindowText, SchemeColour{"GGBAR", "BtnTxtColor"}.now());
  for (QLabel* caption : findChildren<QLabel*>()) caption->setPalette(colours);
  for (QLineEdit* field : findChildren<QLineEdit*>()) field->setMinimumHeight(kDialogFieldHeight);
  for (QComboBox* box : findChildren<QComboBox*>()) box->setMinimumHeight(kDialogFieldHeight);
  if (!m_segment) return;
  const ColourInfo& segments = VyrCore::sharedInstance().GetColorInfo();
  m_segment->textColor = segments.GGBAR_BtnTxtColor;
  m_segment->selectLableTextColor = segments.GGBAR_BtnTxtColor_Sel;
  m_segment->backgroundColor = segments.GGBAR_BtnbackColor2;
  m_segment->selectLableBackgroundColor = segments.GGBAR_BtnbackColor_Sel;
  m_segment->redraw();
}

QPushButton* DialogForm::addButton(const QString& title, Callback<> action, bool isMain) {
  QPushButton* button = makeDialogButton(title, action, isMain ? ButtonRole::main : ButtonRole::plain);
  m_buttons->addWidget(button);
  return button;
}

// Takes three grid lines from the first free one: with `row` at 4, the caption is on 4, the field
// and its buttons on 5, and a gap of 16 pixels on 6, so the next call starts at 7.
QLineEdit* DialogForm::addPathRow(int pageIndex, const QString& caption, const PathQuestion& question,
                                  const QString& verb, Callback<> action) {
  QGridLayout& grid = page(pageIndex);
  const int row = grid.rowCount();
  auto* field = new QLineEdit;
  field->setAccessibleName(caption);
  QPushButton* act = verb.isEmpty() ? nullptr : makeDialogButton(verb, action);
  // After browsing, the focus goes to the verb's button, so that the keyboard can carry on there,
  // or back to the field when there is none.
  QWidget* next = act ? static_cast<QWidget*>(act) : field;
  grid.addWidget(new QLabel(VyrUtil::F(caption)), row, 0, 1, -1);
  grid.addWidget(field, row + 1, 0);
  grid.addWidget(makeDialogButton("浏 览", {this, [=] { browseForPath(question, field, next); }}), row + 1, 1);
  if (act) {
    grid.addWidget(act, row + 1, 2);
    connect(field, &QLineEdit::returnPressed, act, &QPushButton::click);
  }
  grid.setRowMinimumHeight(row + 2, 16);
  return field;
}

void DialogForm::AlertInfo(const QString& text) { showFormHint(VyrUtil::F(text).replace(u'\r', u'\n'), this); }
