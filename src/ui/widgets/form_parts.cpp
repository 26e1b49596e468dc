#include "ui/widgets/form_parts.h"

#include <QEvent>
#include <QKeyEvent>
#include <ranges>

#include "platform/alert.h"
#include "platform/presses.h"
#include "settings/screen_texts.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"

QColor SchemeColour::now() const {
  return section ? VyrColorSet::sharedInstance().GetColor(section, name) : QColor(Qt::transparent);
}

QFont formFont() { return VyrSizeSet::sharedInstance().GetBoldFont("GGBAR", "Font"); }

// --- labels and buttons ---

SchemeLabel::SchemeLabel(const QString& text, SchemeColour colour, SchemeColour background, SchemeColour border)
    : m_colour(colour), m_background(background), m_border(border) {
  setTfont(formFont());
  setText(text);
  takeColours();
}

void SchemeLabel::takeColours() {
  setTextColor(isEnabled() ? m_colour.now() : SchemeColour{"Default", "DisabledColor"}.now());
  setBackgroundColor(m_background.now());
  if (m_border.section) SetBorderColor1(m_border.now(), 1);
}

void SchemeLabel::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange || event->type() == QEvent::EnabledChange) takeColours();
  NSLabelEx::changeEvent(event);
}

FormButton* formButton(const QString& title, Action action, ButtonRole role) {
  auto* button = new FormButton(VyrUtil::F(title));
  button->setFont(formFont());
  button->setProperty(kIsMainButton, role == ButtonRole::main);
  button->setFocusPolicy(Qt::TabFocus);
  button->setAutoDefault(true);
  QObject::connect(button, &QPushButton::clicked, button, [button, action] {
    afterPress({button, [button, action] { action(button); }});
  });
  return button;
}

QString closedUpTitle(const QString& title) {
  return title.size() == 3 && title[1] == u' ' && title[0].unicode() > 0xFF ? QString(title).remove(1, 1) : title;
}

void keepFormKey(const QWidget& form, QKeyEvent& event) {
  const bool isReturn = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
  event.setAccepted(isReturn || (!event.text().isEmpty() && event.text()[0].isPrint()));
  if (!isReturn || event.isAutoRepeat()) return;
  for (QPushButton* button : form.findChildren<QPushButton*>())
    if (button->property(kIsMainButton).toBool()) button->click();
}

void showFormHint(const QString& text, const QWidget* form) {
  showAlert({.title = VyrUtil::F("提示"), .text = text, .buttons = {VyrUtil::F("确定")}, .window = form->window()});
}

// --- tabs ---

TabbedForm::TabbedForm(const QStringList& titles, double roomBesideTabs)
    : m_tabs(new TabrelControl), m_roomBesideTabs(roomBesideTabs) {
  QStringList shown;
  double width = 13;
  for (const QString& title : titles) {
    shown << VyrUtil::F(title);
    width += textSize(shown.last(), formFont()).width() + 41;
  }
  m_tabs->SetSectionTitles1(shown);
  m_tabs->m_delegate = this;
  m_tabs->setFrame({0, 0, std::ceil(width), kBarHeight - 1});
  addSubview(m_tabs);
  takeColours();
}

void TabbedForm::addPage(View* page) {
  addSubview(page);
  page->setPins({.left = 0, .top = kBarHeight, .right = 0, .bottom = 0});
  page->setVisible(std::ssize(m_pages) == currentTab());
  m_pages.push_back(page);
}

FormButton* TabbedForm::addCommand(const QString& title, Action action) {
  addSubview(m_commands.emplace_back(formButton(title, std::move(action))));
  setFrame(frame());
  return m_commands.back();
}

QSize TabbedForm::sizeHint() const { return {int(m_tabs->frame().width() + m_roomBesideTabs), 0}; }

void TabbedForm::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  constexpr double width = 72, gap = 10;
  double right = frame.width();
  for (FormButton* command : m_commands | std::views::reverse)
    command->setFrame({right -= width + gap, 3, width, kBarHeight - 7});
}

void TabbedForm::OnSegmentChange(int index) {
  for (int page = 0; page < std::ssize(m_pages); ++page) m_pages[std::size_t(page)]->setVisible(page == index);
  onTabChange();
}

void TabbedForm::takeColours() {
  const auto colour = [](const char* name) { return SchemeColour{"ZXGrid", name}.now(); };
  setBackground(m_tabs->backgroundColor = colour("BackColor"));
  m_tabs->textColor = colour("GroupNameColor");
  m_tabs->selectLableTextColor = colour("GroupNameColor_Sel");
  m_tabs->selectLableBackgroundColor = colour("BackColor_GroupSel");
  m_tabs->redraw();
}

void TabbedForm::draw(Canvas& canvas) {
  canvas.setStroke(SchemeColour{"Default", "DivideColor"}.now());
  canvas.line(0, kBarHeight - 1, width(), kBarHeight - 1);
}

void TabbedForm::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) takeColours();
  View::changeEvent(event);
}
