// The rows of the login form, and their colours.
#include <QBoxLayout>
#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QToolButton>

#include "settings/home_paths.h"
#include "settings/screen_texts.h"
#include "ui/theme/colour_set.h"
#include "ui/trading/login/consent_row.h"
#include "ui/trading/login/login_form.h"
#include "ui/widgets/code_check.h"

namespace {

constexpr int kFormWidth = 380, kFieldHeight = 26, kButtonHeight = 32;
// As high as a field, so that the row of the code is no taller than the others.
constexpr QSize kCodePictureSize(80, 26);

// The first widget takes the spare width, the second keeps its own. The row has no parent yet; the
// form layout it is added to takes it over.
QHBoxLayout* sideBySide(QWidget* stretched, QWidget* fixed, int spacing) {
  auto* row = new QHBoxLayout;
  row->setSpacing(spacing);
  row->addWidget(stretched, 1);
  row->addWidget(fixed);
  return row;
}

// Without a current broker the form is still built. The one default way keeps chosenMode() from
// indexing an empty list, and firstComplaint() stops the login.
JYQSInfo brokerOfForm(const VyrJyCoreV2& core) {
  return core.GetCurrentQSInfo() ? *core.GetCurrentQSInfo() : JYQSInfo{.loginmodes = {LoginMode()}};
}

}  // namespace

// The broker is copied once and decides which rows exist, so another broker needs a new form.
// `m_rows` is built on `m_entries`, which therefore has to be declared before it.
LoginForm::LoginForm(VyrJyCoreV2& core, HostType side, const QString& leaveTitle, Commands commands)
    : m_core(core),
      m_commands(std::move(commands)),
      m_broker(brokerOfForm(core)),
      m_entries(new QWidget),
      m_rows(new QFormLayout(m_entries)) {
  setFixedWidth(kFormWidth);
  m_rows->setContentsMargins({});
  m_rows->setHorizontalSpacing(14);
  m_rows->setVerticalSpacing(12);
  m_rows->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
  addBrokerRows();
  addEntryRows();
  addCheckRows();
  // Lies outside `m_entries`, so it isn't greyed out while a login runs. Its fixed height keeps
  // the buttons in place when the text comes and goes.
  m_progress = makeLabel({});
  m_progress->setAlignment(Qt::AlignCenter);

  auto* column = new QVBoxLayout(this);
  column->setContentsMargins(36, 26, 36, 12);
  column->setSpacing(4);
  column->addWidget(m_entries);
  column->addWidget(m_progress);
  column->addLayout(makeButtons(leaveTitle));
  column->addSpacing(6);
  column->addLayout(makeFooter());
  // The layouts have made the controls children of the form by now, and only those found here get
  // the filter. A control added later would keep its typed characters to itself.
  for (QWidget* child : findChildren<QWidget*>()) child->installEventFilter(this);
  changeScheme();

  // Needed although a change of way calls it too: the ways were filled in before the signal was
  // connected, and the steps below may leave the way as it is.
  listBranches();
  m_historyButton->setVisible(!m_core.GetHistAccounts(m_broker.qsid).isEmpty());
  const auto wayOfSide = std::ranges::find_if(
      m_broker.loginmodes, [side](const LoginMode& mode) { return fitsHostType(mode.hosttype, side); });
  // A proposed account brings its own way. Otherwise the first way that fits the side is chosen;
  // its position in the broker's list is also its index in the box, since addBrokerRows() adds the
  // ways in that order and skips none.
  if (const auto next = proposal(side))
    takeAccount(*next);
  else if (wayOfSide != m_broker.loginmodes.end())
    m_mode->setCurrentIndex(int(wayOfSide - m_broker.loginmodes.begin()));
}

QLabel* LoginForm::makeLabel(const QString& text) {
  auto* label = new QLabel(VyrUtil::F(text));
  // Otherwise Qt would guess from the text whether it is markup, and could show a name or a
  // message with angle brackets differently.
  label->setTextFormat(Qt::PlainText);
  label->setFixedHeight(kFieldHeight);
  return label;
}

// The tag gives a field its place in the order that getEnter() follows, and the delegate leads its
// keys back to this form. The template is defined here, so only this file can make fields with it.
template <class Field>
Field* LoginForm::makeField(Tag tag) {
  auto* field = new Field;
  field->setTag(tag);
  field->setFixedHeight(kFieldHeight);
  field->setFocusDelegate(this);
  return field;
}

QPushButton* LoginForm::makeButton(const QString& title, std::function<void()> command, bool isLink) {
  auto* button = new QPushButton(VyrUtil::F(title));
  button->setAutoDefault(true);  // Return presses it while it has the focus
  button->setFlat(isLink);
  button->setCursor(Qt::PointingHandCursor);
  button->setFocusPolicy(Qt::TabFocus);  // a click leaves it in the field
  if (!isLink) button->setFixedHeight(kButtonHeight);
  connect(button, &QPushButton::clicked, this, std::move(command));
  return button;
}

void LoginForm::addBrokerRows() {
  if (m_core.GetAllQSInfo().size() > 1)
    m_rows->addRow(makeLabel("券商"),
                   sideBySide(makeLabel(m_broker.qsname), makeButton("更换", m_commands.chooseBroker, true), 8));

  m_mode = makeField<CustonComboBox>(modeTag);
  for (const LoginMode& mode : m_broker.loginmodes) m_mode->addItem(VyrUtil::F(mode.zhdesc));
  m_rows->addRow(makeLabel("登录方式"), m_mode);
  m_rows->setRowVisible(m_mode, m_mode->count() > 1);
  // This signal also comes when code sets the way, so the branches always follow. The next one
  // comes only when the user chooses, so takeAccount() can set the way without OnModeChosen()
  // replacing the account it has just filled in.
  connect(m_mode, &QComboBox::currentIndexChanged, this, &LoginForm::listBranches);
  connect(m_mode, &QComboBox::activated, this, &LoginForm::OnModeChosen);

  m_branch = makeField<CustonComboBox>(branchTag);
  // Keeps a long branch name from widening the box beyond the fixed width of the form.
  m_branch->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
  m_rows->addRow(makeLabel("营业部"), m_branch);
}

void LoginForm::addEntryRows() {
  m_account = makeField<CustonTextField>(accountTag);
  m_historyButton = new QToolButton;
  m_historyButton->setArrowType(Qt::DownArrow);
  m_historyButton->setFixedSize(22, kFieldHeight);
  m_historyButton->setFocusPolicy(Qt::NoFocus);
  m_historyButton->setAccessibleName(VyrUtil::F("历史账号"));
  connect(m_historyButton, &QToolButton::clicked, this, &LoginForm::showHistory);
  m_rows->addRow(makeLabel("账号"), sideBySide(m_account, m_historyButton, 2));

  m_password = makeField<CustomSecureTextField>(passwordTag);
  m_rows->addRow(makeLabel("交易密码"), m_password);
  // Without a name for it there is no second password, and the pointer stays null; textFields()
  // drops it, and the other users test it.
  if (!m_broker.txpwdname.isEmpty()) {
    m_secondPassword = makeField<CustomSecureTextField>(secondPasswordTag);
    m_rows->addRow(makeLabel(m_broker.txpwdname), m_secondPassword);
  }

  m_code = makeField<CustonTextField>(codeTag);
  m_code->setMaxLength(4);
  m_codePicture = new CustomCellBackground;
  m_codePicture->setTag(codePictureTag);
  m_codePicture->setFixedSize(kCodePictureSize);
  m_codePicture->bshowyzm = true;
  m_codePicture->GenYzm();
  // Who types his account although another one is proposed has gone one field too far, and his password comes here.
  connect(m_code, &QLineEdit::textChanged, this, [this](const QString& text) {
    // With 4827 in the picture, 4 and 48 stay readable, 49 turns into dots, and deleting the 9
    // makes the 4 readable again. An empty field counts as a beginning too.
    m_code->setEchoMode(m_codePicture->yzmstr().startsWith(text) ? QLineEdit::Normal : QLineEdit::Password);
  });
  m_rows->addRow(makeLabel("验证码"), sideBySide(m_code, m_codePicture, 8));

  for (CustonTextField* field : textFields()) {
    field->SetCellOffset(3, 3);
    field->setAttribute(Qt::WA_InputMethodEnabled, false);  // accounts and codes aren't Chinese
  }
}

void LoginForm::addCheckRows() {
  CustomSetting& settings = m_core.settings();
  auto* remembers = new QCheckBox(VyrUtil::F("保存账号"));
  remembers->setChecked(settings.m_bsavejyzh);
  connect(remembers, &QCheckBox::toggled, this, [&settings](bool isOn) {
    settings.m_bsavejyzh = isOn;
    settings.flush();
  });
  m_rows->addRow(QString(), remembers);

  const std::tuple<QString, QString, int CustomSetting::*> consents[] = {
      {"《授权书》", homeFile("jycfg/sqs.html"), &CustomSetting::m_ndlxydate_sqs},
      {"《隐私保护条款》", homeFile("jycfg/ysbhtk.html"), &CustomSetting::m_ndlxydate_ysbhtk}};
  for (const auto& [name, path, acceptedOn] : consents) {
    // Without a path there is no row, and so no consent is asked for: firstComplaint() goes
    // through the rows that exist.
    if (path.isEmpty()) continue;
    m_consents << new ConsentRow(name, path, settings, acceptedOn);
    m_rows->addRow(QString(), m_consents.last());
  }
}

QLayout* LoginForm::makeButtons(const QString& leaveTitle) {
  // Not among `m_entries`, so setProgress() has to disable it by itself, while the button beside
  // it stays usable for leaving.
  m_logIn = makeButton("登录", [this] { submit(); });
  m_logIn->setObjectName("logIn");
  auto* row = new QHBoxLayout;
  row->setSpacing(12);
  row->addWidget(m_logIn);
  row->addWidget(makeButton(leaveTitle, m_commands.leave));
  return row;
}

QLayout* LoginForm::makeFooter() {
  auto* row = new QHBoxLayout;
  row->setSpacing(14);
  if (m_commands.settings) row->addWidget(makeButton("通讯设置", m_commands.settings, true));
  if (m_commands.speedTest) row->addWidget(makeButton("主站测速", m_commands.speedTest, true));
  row->addStretch();
  if (m_core.settings().m_bipv6tip) {
    QLabel* hint = makeLabel("支持IPv6网络");
    hint->setObjectName("hint");
    row->addWidget(hint);
  }
  return row;
}

void LoginForm::changeScheme() {
  const auto colour = [](const char* section, const char* name) {
    return VyrColorSet::sharedInstance().GetColor(section, name);
  };
  setBackground(colour("SCGrid", "BackColor"));
  m_codePicture->m_backcolor = colour("GGHQ4", "LabBackColor");
  m_codePicture->m_textcolor = colour("Default", "TxtColor");
  m_codePicture->redraw();
  // The placeholders take the arguments in order: %1 is BtnTxtColor, %5 UnderlineColor, and %8 the
  // same colour darkened for hovering, where a brightness of 224 becomes 200. A new argument in
  // the middle would shift those after it. Between equally specific rules the later one wins, so
  // :flat keeps links transparent while hovered, and :focus comes last to show its border. The
  // transparent border reserves that pixel, so nothing moves when the focus comes.
  setStyleSheet(QString("QLabel, QCheckBox, QComboBox, QLineEdit, QPushButton { font-size: 14px; }"
                        "QLabel, QCheckBox { color: %1; }"
                        "QLabel#hint { color: %2; font-size: 12px; }"
                        "QPushButton { color: %3; background: %4; border: 1px solid transparent; border-radius: 4px; }"
                        "QPushButton:hover { background: %7; }"
                        "QPushButton#logIn { color: white; background: %5; }"
                        "QPushButton#logIn:hover { background: %8; }"
                        "QPushButton#logIn:disabled { color: %2; background: %4; }"
                        "QPushButton:flat { color: %6; background: transparent; font-size: 13px; padding: 2px 0; "
                        "text-align: left; }"
                        "QPushButton:focus, QPushButton:pressed { border-color: %1; outline: none; }")
                    .arg(colour("GGBAR", "BtnTxtColor").name(), colour("Default", "NoteTxtColor").name(),
                         colour("Default", "TxtColor").name(), colour("GGHQ4", "LabBackColor").name(),
                         colour("Default", "UnderlineColor").name(), colour("Default", "LedColor").name(),
                         colour("GGBAR", "BtnbackColor_Sel").name(),
                         colour("Default", "UnderlineColor").darker(112).name()));
}
