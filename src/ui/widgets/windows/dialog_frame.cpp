#include "ui/widgets/windows/dialog_frame.h"

#include <QEvent>
#include <QFileDialog>
#include <QMessageBox>
#include <QWindow>

#include "ui/widgets/form_parts.h"
#include "ui/widgets/windows/title_bar.h"
#include "ui/widgets/windows/window_buttons.h"
#include "ui/widgets/windows/window_parts.h"

namespace {

class DialogTitleBar : public CalmothTitlebarViewEx {
 public:
  static constexpr int kHeight = 30;

  explicit DialogTitleBar(QDialog& dialog) : m_dialog(dialog), m_edges(addWindowEdges(dialog)) {
    using Button = CalmothWindowButton;
    const std::array<Element*, 3> buttons{new Button(Button::Kind::close), new Button(Button::Kind::minimise),
                                          new Button(Button::Kind::zoom)};
    for (Element* button : buttons) {
      addSubview(button);
      button->widget()->setEnabled(button == buttons.front());
    }
    placeWindowButtons(buttons, kHeight);
    moveInto(dialog);
    dialog.installEventFilter(this);
  }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (watched != &m_dialog) return CalmothTitlebarViewEx::eventFilter(watched, event);
    if (event->type() != QEvent::Resize && event->type() != QEvent::Show) return false;
    setStrtitle(m_dialog.windowTitle());
    setFrame(QRectF(0, 0, m_dialog.width(), kHeight));
    placeWindowEdges(m_edges, !qobject_cast<QMessageBox*>(&m_dialog));
    return false;
  }

 private:
  QDialog& m_dialog;
  const WindowEdges m_edges;
};

}  // namespace

void frameDialog(QDialog& dialog) {
  if (dialog.windowFlags() & Qt::FramelessWindowHint) return;
  // setWindowFlag would hide a dialog that is about to be shown.
  dialog.overrideWindowFlags(dialog.windowFlags() | Qt::FramelessWindowHint);
  if (QWindow* handle = dialog.windowHandle()) handle->setFlag(Qt::FramelessWindowHint);
  dialog.setContentsMargins(0, DialogTitleBar::kHeight, 0, 0);
  dialog.setFont(formFont());
  if (qobject_cast<QFileDialog*>(&dialog)) {
    dialog.setSizeGripEnabled(false);  // the edges do that
    dialog.setMinimumSize(640, 440);
  }
  new DialogTitleBar(dialog);
}
