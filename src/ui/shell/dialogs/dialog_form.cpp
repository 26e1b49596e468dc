#include "ui/shell/dialogs/dialog_form.h"

#include <QDir>
#include <QFileDialog>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedLayout>

#include "platform/base/activity.h"
#include "settings/screen_texts.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/form_parts.h"

namespace {

QPushButton* makeDialogButton(const QString& title, const Callback<>& action) {
  auto* button = new QPushButton(VyrUtil::F(title));
  button->setFixedSize(72, 28);
  button->setAutoDefault(true);  // takes Return while it has the focus
  QObject::connect(button, &QPushButton::clicked, button, [action] {
    stampUserActivity();
    action();
  });
  return button;
}

void browseForPath(const PathQuestion& question, QLineEdit* field, QWidget* next) {
  const bool isFolder = question.suffix.isEmpty();
  auto* dialog = new QFileDialog(field->window(), VyrUtil::F(question.title), QDir::homePath());
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  dialog->setFileMode(isFolder ? QFileDialog::Directory : QFileDialog::ExistingFile);
  dialog->setOption(isFolder ? QFileDialog::ShowDirsOnly : QFileDialog::ReadOnly);
  dialog->setNameFilter(isFolder ? VyrUtil::F("文件夹") + " (*)" : "*." + question.suffix);
  dialog->setLabelText(QFileDialog::Accept, VyrUtil::F("确 定"));
  QObject::connect(dialog, &QFileDialog::fileSelected, field, [question, field, next](const QString& path) {
    field->setText(question.proposedName ? QDir(path).filePath(question.proposedName()) : path);
    next->setFocus();
  });
  dialog->open();
}

}  // namespace

DialogForm::DialogForm(const QStringList& pageTitles) : m_pages(new QStackedLayout), m_buttons(new QHBoxLayout) {
  constexpr int kSegmentWidth = 95;
  auto* column = new QVBoxLayout(this);
  column->setContentsMargins(20, pageTitles.isEmpty() ? 16 : 5, 20, 12);
  column->setSpacing(10);
  if (!pageTitles.isEmpty()) {
    QStringList titles;
    for (const QString& title : pageTitles) titles << VyrUtil::F(title);
    m_segment = new TabrelControl(titles);
    m_segment->m_fmaxwidth = kSegmentWidth;
    m_segment->m_delegate = this;
    m_segment->setFixedSize(kSegmentWidth * int(titles.size()),
                            int(VyrCore::sharedInstance().GetPosInfo().GGBAR_Height2));
    column->addWidget(m_segment, 0, Qt::AlignHCenter);
  }
  column->addLayout(m_pages, 1);
  column->addLayout(m_buttons);
  m_buttons->addStretch();
  for (int index = 0; index < std::max<int>(pageTitles.size(), 1); ++index) {
    auto* page = new QWidget;
    m_grids << new QGridLayout(page);
    m_grids.last()->setContentsMargins(0, 0, 0, 0);
    m_grids.last()->setAlignment(Qt::AlignTop);
    m_pages->addWidget(page);
  }
}

void DialogForm::OnSegmentChange(int index) { m_pages->setCurrentIndex(index); }

void DialogForm::changeScheme() {
  const auto bar = [](const char* name) { return SchemeColour{"GGBAR", name}.now().name(); };
  const QColor background = SchemeColour{"SCGrid", "BackColor"}.now();
  setBackground(background);
  setStyleSheet(
      QStringLiteral("QLabel { color: %1; } QCheckBox { color: %2; }"
                     "QLineEdit { color: %2; background: %3; border: 1px solid %4; border-radius: 4px; padding: 3px; }"
                     "QLineEdit:focus { border-color: %6; } QLineEdit:disabled { color: %1; background: %5; }"
                     "QPushButton { color: %2; background: %5; border: 1px solid %5; border-radius: 4px; outline: 0; }"
                     "QPushButton[isMain=true] { color: %7; background: %6; }"
                     "QPushButton:focus, QPushButton:hover { border-color: %6; }"
                     "QLabel, QCheckBox, QLineEdit, QPushButton, QComboBox { font-size: %8px; }")
          .arg(bar("BtnTxtColor"), bar("BtnTxtColor3"), background.name(), bar("BtnTxtColor7"), bar("BtnbackColor3"),
               bar("BtnbackColor5"), bar("BtnTxtColor8"),
               QString::number(int(VyrCore::sharedInstance().GetPosInfo().GGBAR_Font))));
  if (!m_segment) return;
  const ColourInfo& segments = VyrCore::sharedInstance().GetColorInfo();
  m_segment->textColor = segments.GGBAR_BtnTxtColor;
  m_segment->selectLableTextColor = segments.GGBAR_BtnTxtColor_Sel;
  m_segment->backgroundColor = segments.GGBAR_BtnbackColor2;
  m_segment->selectLableBackgroundColor = segments.GGBAR_BtnbackColor_Sel;
  m_segment->redraw();
}

QPushButton* DialogForm::addButton(const QString& title, Callback<> action, bool isMain) {
  QPushButton* button = makeDialogButton(title, action);
  button->setProperty("isMain", isMain);
  m_buttons->addWidget(button);
  return button;
}

QLineEdit* DialogForm::addPathRow(int pageIndex, const QString& caption, const PathQuestion& question,
                                  const QString& verb, Callback<> action) {
  QGridLayout& grid = page(pageIndex);
  const int row = grid.rowCount();
  auto* field = new QLineEdit;
  field->setAccessibleName(caption);
  QPushButton* act = verb.isEmpty() ? nullptr : makeDialogButton(verb, action);
  QWidget* next = act ? static_cast<QWidget*>(act) : field;
  grid.addWidget(new QLabel(VyrUtil::F(caption)), row, 0, 1, -1);
  grid.addWidget(field, row + 1, 0);
  grid.addWidget(makeDialogButton("浏 览", {this, [=] { browseForPath(question, field, next); }}), row + 1, 1);
  if (act) grid.addWidget(act, row + 1, 2);
  grid.setRowMinimumHeight(row + 2, 16);
  return field;
}

void DialogForm::AlertInfo(const QString& text) { showFormHint(VyrUtil::F(text).replace(u'\r', u'\n'), this); }
