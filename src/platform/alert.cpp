#include "platform/alert.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QWindow>

#include "platform/base/activity.h"
#include "platform/base/notifications.h"
#include "platform/base/timers.h"
#include "platform/key_repeat.h"
#include "platform/presses.h"
#include "platform/type_ahead.h"

namespace {

// Return and Escape answer the alert, also from a field that would keep them for its form.
class AlertKeys : public QObject {
 public:
  using QObject::QObject;
  bool eventFilter(QObject*, QEvent* event) override {
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (key != Qt::Key_Return && key != Qt::Key_Enter && key != Qt::Key_Escape) return false;
    event->ignore();
    return true;
  }
};

// Keeps away from an alert what the user types for something else. It stands before the alert's window.
class UnmeantKeys : public QObject {
 public:
  // `isElsewhere`: the user is in another program, and may be typing there when this window takes the keys.
  UnmeantKeys(QObject* parent, std::optional<int> answeredPress, bool isElsewhere)
      : QObject(parent), m_press(isElsewhere ? std::nullopt : answeredPress), m_isElsewhere(isElsewhere) {}

  bool eventFilter(QObject*, QEvent* event) override {
    const PressWatch& presses = PressWatch::start();
    if (event->type() == QEvent::FocusIn && m_isElsewhere) m_seenSince = presses.now();
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const qint64 shortestLook = key.key() == Qt::Key_Escape ? 0 : 100;  // ms: a key that bounces agrees to nothing
    const qint64 seen = presses.time() - m_seenSince;
    const bool hasPaused = std::min(seen, presses.pauseBefore()) >= PressWatch::kPause;
    const bool isNext = m_press == lastPress() - 1 && seen >= shortestLook;
    const bool isMeant = !key.isAutoRepeat() && (isNext || hasPaused);
    if (isMeant && !presses.isText()) m_press = lastPress();  // such as a tab before Return
    return !isMeant;
  }

 private:
  std::optional<int> m_press;  // what follows it is meant for the alert
  const bool m_isElsewhere;
  qint64 m_seenSince = PressWatch::start().now();
};

}  // namespace

// Above a detail, a short text is its heading.
static bool isHeading(const Alert& alert) {
  constexpr int kLongestHeading = 16;
  return alert.title.isEmpty() && !alert.detail.isEmpty() && alert.text.size() <= kLongestHeading;
}

static int highestBody(const QMessageBox& box) { return box.screen()->availableSize().height() * 3 / 5; }

// A text that is too long for the screen scrolls, or the buttons would be out of reach.
static QWidget* makePlainBody(const QString& text, const QMessageBox& box) {
  constexpr int kNarrowest = 280, kWidest = 440;
  auto* label = new QLabel(text);
  label->setTextFormat(Qt::PlainText);
  label->setWordWrap(true);
  label->setTextInteractionFlags(Qt::TextSelectableByMouse);
  label->setFocusPolicy(Qt::NoFocus);
  label->setFont(box.font());
  const QFontMetrics metrics = box.fontMetrics();
  const int width = std::clamp(metrics.size(0, text).width() + 8, kNarrowest, kWidest);
  const int height = label->heightForWidth(width), room = highestBody(box);
  // A label doesn't break a long path.
  const bool fitsAcross = metrics.boundingRect(0, 0, width, 0, Qt::TextWordWrap, text).width() <= width;
  if (height <= room && fitsAcross) {
    label->setFixedSize(width, height);
    return label;
  }
  delete label;
  auto* view = new QPlainTextEdit(text);
  view->setReadOnly(true);
  view->setFrameShape(QFrame::NoFrame);
  view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  view->setFocusPolicy(Qt::NoFocus);
  const int wrapped = metrics.boundingRect(0, 0, width - 30, 0, Qt::TextWrapAnywhere, text).height();
  view->setFixedSize(width, std::min(wrapped + 3 * metrics.height(), room));
  return view;
}

// Lays out the texts and facts of an alert in two columns: captions and whole lines stand back; values, reminders and
// warnings don't.
class AlertColumns {
 public:
  AlertColumns(const QMessageBox& box, const QColor& accent)
      : m_box(box), m_accent(accent.isValid() ? accent : box.palette().color(QPalette::Highlight)) {
    m_rows->setContentsMargins(0, 0, 0, 0);
    m_rows->setHorizontalSpacing(kGap);
    m_rows->setVerticalSpacing(8);
    m_rows->setColumnStretch(1, 1);
  }

  void add(const AlertText::Paragraph& paragraph) {
    if (m_rows->count() > 0) m_rows->setRowMinimumHeight(m_rows->rowCount(), 6);
    for (const Fact& fact : paragraph.facts) addFact(fact);
    if (!paragraph.facts.empty()) return;
    const QPalette palette = m_box.palette();
    const QColor color = paragraph.warns     ? palette.color(QPalette::BrightText)
                         : paragraph.reminds ? palette.color(QPalette::WindowText)
                                             : faint();
    m_rows->addWidget(makeLabel(paragraph.text, color), m_rows->rowCount(), 0, 1, 2);
    m_widest = std::max(m_widest, widthOf(paragraph.text));
  }

  QWidget* body() const {
    constexpr int kNarrowest = 320, kWidest = 440;
    const int width = std::clamp(std::max(m_widest, m_widestCaption + kGap + m_widestValue), kNarrowest, kWidest);
    m_body->setFixedSize(width, m_rows->totalHeightForWidth(width));
    const int room = highestBody(m_box);
    if (m_body->height() <= room) return m_body;
    auto* view = new QScrollArea;
    view->setFrameShape(QFrame::NoFrame);
    view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view->setFocusPolicy(Qt::NoFocus);
    view->setWidget(m_body);
    view->setFixedSize(width + view->verticalScrollBar()->sizeHint().width(), room);
    return view;
  }

 private:
  static constexpr int kGap = 16;

  int widthOf(const QString& text) const { return m_box.fontMetrics().size(0, text).width() + 8; }

  QColor faint() const {
    QColor color = m_box.palette().color(QPalette::WindowText);
    color.setAlphaF(0.68F);
    return color;
  }

  QLabel* makeLabel(const QString& text, const QColor& color) const {
    auto* label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    label->setFocusPolicy(Qt::NoFocus);
    label->setFont(m_box.font());
    label->setWordWrap(true);
    QPalette palette = m_box.palette();
    palette.setColor(QPalette::WindowText, color);
    label->setPalette(palette);
    return label;
  }

  void addFact(const Fact& fact) {
    const int row = m_rows->rowCount();
    const Qt::Alignment beside = fact.isKey ? Qt::AlignVCenter : Qt::AlignTop;
    m_widestCaption = std::max(m_widestCaption, widthOf(fact.caption));
    m_widestValue = std::max(m_widestValue, widthOf(fact.value));
    m_rows->addWidget(makeLabel(fact.caption, faint()), row, 0, beside);
    QLabel* value = makeLabel(fact.value, m_box.palette().color(QPalette::WindowText));
    if (!fact.isKey) return m_rows->addWidget(value, row, 1);
    value->setStyleSheet(
        QString("color: white; background: %1; border-radius: 3px; padding: 2px 8px;").arg(m_accent.name()));
    m_rows->addWidget(value, row, 1, Qt::AlignLeft);
  }

  const QMessageBox& m_box;
  const QColor m_accent;
  QWidget* const m_body = new QWidget;
  QGridLayout* const m_rows = new QGridLayout(m_body);
  int m_widest = 0, m_widestCaption = 0, m_widestValue = 0;
};

static QWidget* makeAlertBody(const Alert& alert, const QMessageBox& box) {
  const QString text = isHeading(alert) ? QString() : alert.text;
  const std::vector<AlertText::Paragraph>& paragraphs = alert.detail.paragraphs();
  if (std::ranges::all_of(paragraphs, [](const auto& each) { return each.facts.empty() && !each.warns; })) {
    QStringList texts{text, alert.detail.plain()};
    texts.removeAll(QString());
    return makePlainBody(texts.join(u'\n'), box);
  }
  AlertColumns columns(box, alert.accent);
  if (!text.isEmpty()) columns.add({.text = text});
  for (const AlertText::Paragraph& each : paragraphs) columns.add(each);
  return columns.body();
}

// The heading goes into the title bar; below it stand text, field and buttons. Qt's own labels stay unseen.
static void layOutAlert(QMessageBox& box, const Alert& alert) {
  box.ensurePolished();  // the style gives it its font
  const QString title = isHeading(alert) ? alert.text : alert.title;
  box.setWindowTitle(title.isEmpty() ? QStringLiteral("提示") : title);
  for (QLabel* label : box.findChildren<QLabel*>()) {
    label->setTextFormat(Qt::PlainText);
    label->hide();
  }
  auto* buttons = box.findChild<QDialogButtonBox*>();
  buttons->layout()->setSpacing(10);
  delete box.layout();
  auto* rows = new QVBoxLayout(&box);
  rows->setSizeConstraint(QLayout::SetFixedSize);
  rows->setContentsMargins(20, 20, 20, 14);
  rows->setSpacing(12);
  rows->addWidget(makeAlertBody(alert, box));
  if (alert.field) {
    rows->addWidget(alert.field);
    alert.field->installEventFilter(new AlertKeys(&box));
    alert.field->show();
    alert.field->setFocus();
  }
  rows->addSpacing(6);
  rows->addWidget(buttons, 0, Qt::AlignRight);
}

// An alert that was just answered is still the active window; as the parent it would destroy this one.
static QWidget* windowAbove(const Alert& alert) {
  QWidget* window = alert.window ? alert.window->window() : QApplication::activeWindow();
  while (window && !window->isVisible()) window = window->parentWidget();
  return window;
}

// The window system gives the keys to the window below a closed alert, also when the user was typing in another one.
static void returnKeys(const QWidget& alert, QWidget* former) {
  QWidget* below = alert.parentWidget() ? alert.parentWidget()->window() : nullptr;
  if (below) holdKeysFor(*below);
  if (!former || former == below || !former->isVisible()) return;
  holdKeysFor(*former);
  former->activateWindow();
}

static int harmlessButton(const Alert& alert) { return alert.harmless.value_or(int(alert.buttons.size()) - 1); }

void openAlert(const Alert& alert, Callback<int> answer) {
  const int harmless = harmlessButton(alert);
  watchKeyRepeats();
  const bool isTyping = PressWatch::start().isText();
  const QPointer<QWidget> former = typingWindow();
  auto* box = new QMessageBox(windowAbove(alert));
  box->setAttribute(Qt::WA_DeleteOnClose);
  box->setAttribute(Qt::WA_QuitOnClose, false);
  box->setWindowModality(Qt::ApplicationModal);
  box->setTextFormat(Qt::PlainText);
  box->setText(alert.text);
  box->setInformativeText(alert.detail.plain());
  QList<QAbstractButton*> buttons;
  for (const QString& title : alert.buttons) buttons.append(box->addButton(title, QMessageBox::ActionRole));
  if (!buttons.isEmpty()) {
    box->setDefaultButton(static_cast<QPushButton*>(buttons.first()));
    box->setEscapeButton(buttons[harmless]);
    if (alert.accent.isValid()) {
      QPalette palette = buttons.first()->palette();
      palette.setColor(QPalette::Button, alert.accent);
      buttons.first()->setPalette(palette);
    }
  }
  layOutAlert(*box, alert);
  // An alert that is destroyed with its window is answered too, as if it had been closed; but not before that is over.
  const auto isOpen = std::make_shared<bool>(true);
  QObject::connect(box, &QObject::destroyed, box, [isOpen, answer, harmless] {
    if (std::exchange(*isOpen, false)) onMainThread(answer, harmless);
  });
  QObject::connect(box, &QDialog::finished, box, [=, field = alert.field] {
    if (!std::exchange(*isOpen, false)) return;
    if (field && field->window() == box) field->setParent(nullptr);
    returnKeys(*box, former);
    const auto pressed = buttons.indexOf(box->clickedButton());  // none when it was closed
    answer(pressed < 0 ? harmless : int(pressed));
  });
  if (!alert.closedBy.isEmpty() && !buttons.isEmpty())
    NotificationCenter::shared().observe(box, alert.closedBy, [button = buttons[harmless]] { button->click(); });
  box->show();
  if (alert.field) return;
  const std::optional<int> answered = alert.press || isTyping ? alert.press : std::optional(lastPress());
  box->windowHandle()->installEventFilter(
      new UnmeantKeys(box, alert.mustBeRead ? std::nullopt : answered, former == nullptr));
}

int runAlert(const Alert& alert) {
  QEventLoop loop;
  int result = harmlessButton(alert);
  openAlert(alert, Callback<int>(&loop, [&](int button) {
              result = button;
              loop.quit();
            }));
  loop.exec(QEventLoop::DialogExec);
  return result;
}
