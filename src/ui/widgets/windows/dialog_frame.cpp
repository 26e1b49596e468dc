#include "ui/widgets/windows/dialog_frame.h"

#include <QDateTime>
#include <QEvent>
#include <QFileDialog>
#include <QFileIconProvider>
#include <QFileInfo>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QMessageBox>
#include <QScreen>
#include <QSplitter>
#include <QStyledItemDelegate>
#include <QTreeView>
#include <QWindow>

#include "ui/widgets/form_parts.h"
#include "ui/widgets/windows/title_bar.h"
#include "ui/widgets/windows/window_buttons.h"
#include "ui/widgets/windows/window_parts.h"

namespace {

// Qt's own choice would leave room for the desktop's frame. Where an alert stands, Qt at times doesn't know yet, so one
// that opens over another goes by the window below both.
void centreDialog(QDialog& dialog) {
  const QWidget* below = &dialog;
  do {
    below = below->parentWidget() ? below->parentWidget()->window() : nullptr;
  } while (qobject_cast<const QMessageBox*>(below));
  const QRect screen = (below ? below->screen() : dialog.screen())->availableGeometry();
  const QPoint corner = (below ? below->geometry() : screen).center() - dialog.rect().center();
  dialog.move(std::max(screen.left(), std::min(corner.x(), screen.right() + 1 - dialog.width())),
              std::max(screen.top(), std::min(corner.y(), screen.bottom() + 1 - dialog.height())));
}

// Qt would write types and dates in the desktop's language. As a child of the dialog it outlives the dialog's model,
// whose thread asks it.
class FileTypes : public QObject, public QFileIconProvider {
 public:
  using QObject::QObject;
  QString type(const QFileInfo& file) const override {
    return file.isDir() ? "文件夹" : file.suffix().isEmpty() ? QString("文件") : file.suffix().toUpper() + " 文件";
  }
};

class FileRows : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

 protected:
  void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
    constexpr int kDateColumn = 3;
    QStyledItemDelegate::initStyleOption(option, index);
    if (index.column() != kDateColumn) return;
    const QFileInfo file(index.siblingAtColumn(0).data(QFileSystemModel::FilePathRole).toString());
    option->text = file.lastModified().toString("yyyy-MM-dd");
  }
};

void frameFileDialog(QFileDialog& dialog) {
  dialog.setIconProvider(new FileTypes(&dialog));
  dialog.setItemDelegate(new FileRows(&dialog));
  dialog.setSizeGripEnabled(false);  // the window's edges do the resizing
  dialog.setMinimumSize(640, 440);
}

// Qt fits a dialog to its contents after it has been polished, and a file dialog would get nearly as high as the
// screen.
void sizeFileDialog(QFileDialog& dialog) {
  dialog.resize(720, 460);
  if (auto* files = dialog.findChild<QTreeView*>()) files->header()->setStretchLastSection(true);
  // Qt's own width of the list of places cuts the names of folders; the user's is kept.
  if (auto* columns = dialog.findChild<QSplitter*>(); columns && columns->sizes().front() < 160)
    columns->setSizes({160, 540});
}

class DialogTitleBar : public CalmothTitlebarViewEx {
 public:
  static constexpr int kHeight = 30;

  explicit DialogTitleBar(QDialog& dialog) : m_dialog(dialog), m_edges(addWindowEdges(dialog)) {
    using Button = CalmothWindowButton;
    const std::array<Element*, 3> buttons{new Button(Button::Kind::close), new Button(Button::Kind::minimise),
                                          new Button(Button::Kind::zoom)};
    for (Element* button : buttons) {
      addSubview(button);
      button->widget()->setVisible(button == buttons.front());
    }
    placeWindowButtons(buttons, kHeight);
    moveInto(dialog);
    dialog.installEventFilter(this);
  }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (watched != &m_dialog) return CalmothTitlebarViewEx::eventFilter(watched, event);
    if (event->type() != QEvent::Resize && event->type() != QEvent::Show) return false;
    if (event->type() == QEvent::Show && !event->spontaneous()) {
      if (auto* files = qobject_cast<QFileDialog*>(&m_dialog)) sizeFileDialog(*files);
      centreDialog(m_dialog);
    }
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
  if (auto* files = qobject_cast<QFileDialog*>(&dialog)) frameFileDialog(*files);
  new DialogTitleBar(dialog);
}
