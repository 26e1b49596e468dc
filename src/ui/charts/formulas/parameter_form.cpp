/*
 * Builds a form from a description of one formula and writes the edited values back. The
 * constructor stacks rows in a scroll view, and newField() appends one text field per parameter,
 * so a field's index is also its index in the value arrays of m_zbmx. Leaving a field and saving
 * both read it through valueOf(), which turns text into a permitted number. Saving hands a changed
 * copy to the store, then to the ini files, announces the change, and closes the window only if no
 * write has failed.
 */
#include "ui/charts/formulas/parameter_form.h"

#include <QBoxLayout>
#include <QLabel>
#include <ranges>

#include "bridge/core_text.h"
#include "formula/engine/storage/formula_store.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "settings/screen_texts.h"
#include "ui/charts/formulas/formula_choices.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/overlay_scroll.h"
#include "ui/widgets/text_fields.h"

namespace {

constexpr SchemeColour kFormCaption{"GGBAR", "BtnTxtColor"}, kFormValue{"GGBAR", "BtnTxtColor5"};

// Fields are read back as whole numbers, so these have no exponent.
QString formNumber(float value) {
  // With 'g' and seven digits, 10000000 would become 1e+07 and be read back as 1, so whole values
  // are printed with 'f'. A fraction such as 0.5 keeps up to seven significant digits.
  return value == std::trunc(value) ? QString::number(value, 'f', 0) : QString::number(value, 'g', 7);
}
const PositionInfo& formSizes() { return VyrCore::sharedInstance().GetPosInfo(); }

// Written for other programs. The charts never read these files, so a failure is harmless.
void FlushUserParamToIniFile(const Zbxxmx& formula) {
  QString values;
  // Each value is followed by a comma, the last one too: 12, 26 and 9 give "12,26,9,".
  for (const float value : formula.nParamarr) values += formNumber(value) + ',';
  for (const QString& file : {userFile("zstZbParam.ini"), userFile("fxtZbParam.ini")})
    VyrQsCfg::sharedInstance().SetValueDomain(file, formula.zbName, "TOALL", values);
}

SchemeLabel* centred(SchemeLabel* label) {
  label->setTalignment(LabelAlign::center);
  return label;
}

// A cell with a width keeps it, the others share the rest.
struct FormCell {
  QWidget* widget;
  int width = 0;
};

QLayout* formRow(std::initializer_list<FormCell> cells) {
  auto* row = new QHBoxLayout;
  const int edge = int(formSizes().SCLABEL_Edge);
  row->setContentsMargins(edge, 2, edge + 4, 2);
  row->setSpacing(4);
  for (const auto& [widget, width] : cells) {
    widget->setFixedHeight(int(formSizes().GGBAR_Height) - 4);
    if (width > 0) widget->setFixedWidth(width);
    // Ignored lets a cell without a width shrink below the size of its text, so a long name can't
    // widen the row. With a stretch of 1 each, such cells share the remaining space equally.
    widget->setSizePolicy(width > 0 ? QSizePolicy::Fixed : QSizePolicy::Ignored, QSizePolicy::Fixed);
    row->addWidget(widget, width > 0 ? 0 : 1);
  }
  return row;
}

}  // namespace

float parameterFromText(const QString& text, float least, float most) {
  const auto value = float(intOf(text));
  // Bounds are rounded inwards, which keeps the result whole and within any range that holds a
  // whole number: for 0.5 to 99.5, an input of 0 gives 1 and 120 gives 99.
  return value > most ? std::floor(most) : value < least ? std::ceil(least) : value;
}

EVyrZbEditViewController::EVyrZbEditViewController(const tag_INDEXINFO& formula)
    : m_zbmx(VyrCore::sharedInstance().GetZbxxInfo().describe(formula)),
      m_scroll(new SorvelScrollView("SCGrid", SorvelScrollView::Scrollers::vertical)),
      m_content(new QWidget),
      m_rows(new QVBoxLayout(m_content)) {
  setBackground(SchemeColour{"SCGrid", "BackColor"}.now());
  m_rows->setContentsMargins({});
  m_rows->setSpacing(0);
  const bool isCompact = VyrCore::sharedInstance().GetCustomSetting().bvobeflag;
  if (!isCompact) addFacts(formula);
  addSection(isCompact ? QString("参数设置") : QString("指标参数"));
  // Either variant has to call newField() once per parameter and in the order of aPara, because
  // fields and stored values are matched by index alone.
  isCompact ? addCompactParameters(formula) : addParameterTable(formula);
  addSection("指标使用说明");
  if (isCompact)
    m_rows->addLayout(
        formRow({{centred(new SchemeLabel(m_zbmx.zbName + "--" + screenText(formula.acName), kFormCaption))}}));
  addUsage(screenText(formula.lpszHelp));
  m_scroll->setDocumentView(m_content);
  addSubview(m_scroll);

  using Form = EVyrZbEditViewController;
  // Created from left to right, which is the Tab order.
  FormButton* const buttons[] = {formButton("恢复默认值", Action(this, &Form::ReturnDefault)),
                                 formButton("确 定", Action(this, &Form::OnSaveParam), ButtonRole::main),
                                 formButton("取 消", Action(this, &Form::OnCancelGsParam))};
  for (FormButton* button : buttons) addSubview(button);
  if (!m_fields.empty()) m_fields.front()->selectAll();  // has the focus first: what is typed replaces the value
  // Return counts as a click on the confirming button. This doesn't depend on the field having
  // been corrected before, since OnSaveParam() reads each text through valueOf() itself.
  for (CustonTextField* field : m_fields) connect(field, &QLineEdit::returnPressed, buttons[1], &QPushButton::click);
  double right = -12;
  // Pinned from the right edge inwards, hence the reversed order. With three buttons 60 wide, the
  // right pins are -12, -82 and -152.
  for (FormButton* button : buttons | std::views::reverse) {
    const QSizeF size = button->sizeHint();
    button->setPins({.right = right, .bottom = -8, .width = size.width(), .height = size.height()});
    right -= size.width() + 10;
  }
}

// A focused field signals the end of editing from `~QWidget`, after our members are destroyed: disconnect it first.
EVyrZbEditViewController::~EVyrZbEditViewController() {
  for (CustonTextField* field : m_fields) field->disconnect(this);
}

void EVyrZbEditViewController::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  m_scroll->setFrame({0, 0, frame.width(), frame.height() - kButtonRow});
  // The height follows from the width, as a narrower form wraps the usage text into more lines; so
  // the content is measured again for each new frame.
  const int width = int(frame.width());
  // Without a usage text nothing wraps, and no height depends on the width.
  m_content->resize(
      width, m_rows->hasHeightForWidth() ? m_rows->totalHeightForWidth(width) : m_rows->totalSizeHint().height());
}

void EVyrZbEditViewController::keyPressEvent(QKeyEvent* event) { keepFormKey(*this, *event); }

// --- rows ---

void EVyrZbEditViewController::addSection(const QString& title) {
  auto* bar = new SchemeLabel(VyrUtil::F(title), kFormValue, {"GGBAR", "BtnbackColor3"});
  bar->SetLeftSpan(formSizes().SCLABEL_Edge + 1);
  bar->setFixedHeight(int(formSizes().GGBAR_Height) + 2);
  m_rows->addSpacing(4);
  m_rows->addWidget(bar);
  m_rows->addSpacing(2);
}

void EVyrZbEditViewController::addFacts(const tag_INDEXINFO& formula) {
  m_rows->addSpacing(4);
  for (const auto& [caption, value] : {std::pair(QString("公式名称"), m_zbmx.zbName),
                                       std::pair(QString("公式描述"), VyrUtil::F(screenText(formula.acName)))})
    m_rows->addLayout(
        formRow({{new SchemeLabel(VyrUtil::F(caption), kFormCaption), 80}, {new SchemeLabel(value, kFormValue)}}));
}

void EVyrZbEditViewController::addParameterTable(const tag_INDEXINFO& formula) {
  constexpr int numberWidth = 20;
  const auto title = [](const QString& text) { return centred(new SchemeLabel(VyrUtil::F(text), kFormCaption)); };
  const auto box = [](const QString& text) {
    auto* label = centred(new SchemeLabel(text, kFormCaption, {"SCGrid", "BackColor"}, {"SCGrid", "DivideColor"}));
    label->SetRoundInfo(4, true);
    return label;
  };
  // A formula without parameters gets no heading row, and m_fields stays empty.
  if (!formula.aPara.empty())
    m_rows->addLayout(
        formRow({{title({}), numberWidth}, {title("参数")}, {title("最小")}, {title("最大")}, {title("当前值")}}));
  // The elements of a braced list are evaluated from left to right. The row number therefore reads
  // m_fields.size() before newField(), at the end of the list, enlarges it, and the first row
  // shows 1.
  for (const tag_ParaInfo& parameter : formula.aPara)
    m_rows->addLayout(formRow({{new SchemeLabel(QString::number(m_fields.size() + 1), kFormCaption), numberWidth},
                               {box(screenText(parameter.acParaName))},
                               {box(formNumber(parameter.nMin))},
                               {box(formNumber(parameter.nMax))},
                               {newField()}}));
}

// Of one broker's edition.
void EVyrZbEditViewController::addCompactParameters(const tag_INDEXINFO& formula) {
  const auto caption = [](const tag_ParaInfo& parameter) {
    return screenText(parameter.acParaName) + VyrUtil::F("当前值");
  };
  // All captions are measured before the first row is made: the widest sets one width for the
  // whole column, so that the fields line up below each other.
  double widest = 0;
  for (const tag_ParaInfo& parameter : formula.aPara)
    widest = std::max(widest, textSize(caption(parameter), systemFont(16)).width());
  for (const tag_ParaInfo& parameter : formula.aPara) {
    auto* range = new SchemeLabel(
        VyrUtil::F("可设置范围") + formNumber(parameter.nMin) + '~' + formNumber(parameter.nMax), kFormCaption);
    range->SetLeftSpan(16);
    m_rows->addLayout(
        formRow({{new SchemeLabel(caption(parameter), kFormCaption), int(widest) + 5}, {newField(), 100}, {range}}));
  }
}

void EVyrZbEditViewController::addUsage(const QString& text) {
  auto* usage = new QLabel;
  // By default QLabel guesses the format from the text, and a usage with characters such as <
  // could be taken for markup.
  usage->setTextFormat(Qt::PlainText);
  usage->setText(VyrUtil::F(text));
  // Wrapping makes the label's height depend on its width, which setFrame() asks the layout about.
  usage->setWordWrap(true);
  usage->setAlignment(Qt::AlignLeft | Qt::AlignTop);
  usage->setFont(formFont());
  const int edge = int(formSizes().SCLABEL_Edge);
  usage->setContentsMargins(edge, 4, edge + 4, 4);
  QPalette colours;
  colours.setColor(QPalette::WindowText, kFormCaption.now());
  usage->setPalette(colours);
  m_rows->addWidget(usage, 1);
}

// When a field loses the focus, it shows the value that would be saved.
CustonTextField* EVyrZbEditViewController::newField() {
  // Taken before the field is appended, so it is the new field's own index. The handler below
  // keeps a copy, which stays right because fields are only ever added at the end.
  const std::size_t parameter = m_fields.size();
  auto* field = m_fields.emplace_back(new CustonTextField);
  field->setFont(formFont());
  field->setAlignment(Qt::AlignCenter);
  field->setText(formNumber(m_zbmx.nParamarr[parameter]));
  // For a range of 1 to 100, a typed 250 turns into 100 on leaving the field. setText() doesn't
  // emit editingFinished, so the handler can't call itself.
  connect(field, &QLineEdit::editingFinished, this,
          [this, field, parameter] { field->setText(formNumber(valueOf(parameter))); });
  return field;
}

// --- values ---

// Only a default may have a fraction.
float EVyrZbEditViewController::valueOf(std::size_t parameter) const {
  const QString text = m_fields[parameter]->text();
  // The default is recognised by its text and returned as stored, without a look at the range.
  // Otherwise a default of 0.5 would be read back as 0. Any other text goes through the
  // whole-number path, so 2.5 becomes 2 if the default is 3.
  if (text == formNumber(m_zbmx.nDefaultarr[parameter])) return m_zbmx.nDefaultarr[parameter];
  return parameterFromText(text, m_zbmx.nMinarr[parameter], m_zbmx.nMaxarr[parameter]);
}

void EVyrZbEditViewController::ReturnDefault() {
  for (std::size_t i = 0; i < m_fields.size(); ++i) m_fields[i]->setText(formNumber(m_zbmx.nDefaultarr[i]));
}

void EVyrZbEditViewController::OnSaveParam() {
  // m_zbmx is left as it is, so that a further attempt is still compared with the values the form
  // opened with.
  Zbxxmx changed = m_zbmx;
  for (std::size_t i = 0; i < m_fields.size(); ++i) changed.nParamarr[i] = valueOf(i);
  // Values that failed to save stay in effect until the program ends, so restoring the old ones needs a write too.
  const bool needsWriting = m_hasUnwrittenValues || changed.nParamarr != m_zbmx.nParamarr;
  // Suppose 12 was changed to 20 and the write failed. Going back to 12 equals the opening value,
  // yet the flag still forces a write; it is cleared once that succeeds.
  m_hasUnwrittenValues = needsWriting && !VyrCore::sharedInstance().GetZbxxInfo().SetZbmx(changed);
  // The ini files only follow values that the store has written.
  if (needsWriting && !m_hasUnwrittenValues) FlushUserParamToIniFile(changed);
  // Posted after a failed write as well, because the new values are in effect by then, and before
  // the window closes.
  NotificationCenter::shared().post(notice::kFormulasChanged);
  if (m_hasUnwrittenValues) return showFormHint(VyrUtil::F("参数未能保存，下次启动时将恢复原来的值。"), this);
  window()->close();
}
