#include "platform/alert.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QEventLoop>
#include <QKeyEvent>
#include <QLabel>
#include <QMessageBox>
#include <QPushButton>
#include <QWindow>

#include "platform/alert_body.h"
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
  UnmeantKeys(QObject* parent, std::optional<int> answeredPress) : QObject(parent), m_press(answeredPress) {}

  bool eventFilter(QObject*, QEvent* event) override {
    const PressWatch& presses = PressWatch::start();
    if (event->type() == QEvent::FocusIn) m_seenSince = presses.now();
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const qint64 shortestLook = key.key() == Qt::Key_Escape ? 0 : 100;  // ms: a key that bounces agrees to nothing
    const qint64 seen = presses.time() - m_seenSince;
    const bool hasPaused = std::min(seen, presses.pauseBefore()) >= m_shortestPause;
    m_shortestPause = pauseBeforeNext();
    const bool isNext = m_press == lastPress() - 1 && seen >= shortestLook;
    const bool isMeant = !key.isAutoRepeat() && (isNext || hasPaused);
    if (isMeant && !presses.isText()) m_press = lastPress();  // such as a tab before Return
    // No alert has a use for a text, but a space presses its button.
    if (presses.isText() && key.key() != Qt::Key_Space) NotificationCenter::shared().post(kTypingLost);
    return !isMeant;
  }

 private:
  // Milliseconds. People also pause between a number and its Return, which is lost with it.
  static qint64 pauseBeforeNext() { return PressWatch::start().isText() ? 1200 : PressWatch::kPause; }

  std::optional<int> m_press;                  // what follows it is meant for the alert
  qint64 m_shortestPause = pauseBeforeNext();  // behind it any other key is
  qint64 m_seenSince = PressWatch::start().now();
};

}  // namespace

// Above a detail, a short text is its heading.
static bool isHeading(const Alert& alert) {
  constexpr int kLongestHeading = 16;
  return alert.title.isEmpty() && !alert.detail.isEmpty() && alert.text.size() <= kLongestHeading;
}

// The heading goes into the title bar; below it stand text, field and buttons. Qt's own labels stay unseen.
static void layOutAlert(QMessageBox& box, const Alert& alert) {
  box.ensurePolished();  // the style gives it its font
  const bool hasHeading = isHeading(alert);
  const QString title = hasHeading ? alert.text : alert.title;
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
  rows->addWidget(makeAlertBody(hasHeading ? QString() : alert.text, alert.detail, alert.accent, box));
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
  NotificationCenter::shared().post(kAlertOpens);
  box->show();
  if (alert.field) return;
  std::optional<int> answered = alert.press;
  if (!answered && !isTyping) answered = lastPress();
  if (alert.mustBeRead || !former) answered.reset();
  box->windowHandle()->installEventFilter(new UnmeantKeys(box, answered));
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
