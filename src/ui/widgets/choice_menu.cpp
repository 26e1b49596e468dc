#include "ui/widgets/choice_menu.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QWidgetAction>

#include "platform/canvas.h"
#include "platform/presses.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"

namespace {

QFont choiceFont() { return VyrSizeSet::sharedInstance().GetBoldFont("SCGrid", "MenuFont"); }

// Gives a row its size. The menu paints the rows and follows the pointer itself.
class VyrMenuView : public QWidget {
 public:
  explicit VyrMenuView(const QSize& size) {
    setMinimumSize(size);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setFocusPolicy(Qt::NoFocus);
  }
};

}  // namespace

ChoiceMenu* ChoiceMenu::open(QWidget* owner, const QPointF& at, const QStringList& titles, int current,
                             Callback<int> chosen, Callback<> closed, double rowWidth) {
  auto* menu = new ChoiceMenu(owner);
  menu->setAttribute(Qt::WA_DeleteOnClose);
  menu->setRowWidth(rowWidth);
  for (int i = 0; i < titles.size(); ++i)
    menu->addChoice(titles[i], Callback<>(owner, [chosen, i] { chosen(i); }), i == current);
  connect(menu, &QMenu::aboutToHide, menu, [closed] { closed(); });
  menu->popup(owner->mapToGlobal(at).toPoint());
  return menu;
}

QAction* ChoiceMenu::addChoice(const QString& title, Callback<> action, bool isCurrent) {
  const VyrSizeSet& sizes = VyrSizeSet::sharedInstance();
  const double width = std::max(m_rowWidth > 0 ? m_rowWidth : sizes.GetSize("SCGrid", "MenuWidth"),
                                textSize(title, choiceFont(), 1e3).width() + 18);
  auto* choice = new QWidgetAction(this);
  choice->setText(title);
  choice->setDefaultWidget(new VyrMenuView({pixelOf(width), pixelOf(sizes.GetSize("SCGrid", "MenuHeight"))}));
  connect(choice, &QAction::triggered, this, [action] { afterPress(action); });
  connect(choice, &QAction::hovered, this, [this] { update(); });
  addAction(choice);
  if (isCurrent) m_current = choice;
  return choice;
}

bool ChoiceMenu::looksChosen(const QAction* choice) const {
  return choice == (activeAction() ? activeAction() : m_current.data());
}

void ChoiceMenu::keyPressEvent(QKeyEvent* event) {
  if (m_current && !activeAction()) setActiveAction(m_current);  // else Return would go to the first row
  if (event->key() != Qt::Key_Tab || !parentWidget()) return QMenu::keyPressEvent(event);
  // Takes the chosen row, and leads on from the field that the menu belongs to.
  if (activeAction() && activeAction() != m_current) activeAction()->trigger();
  close();
  QCoreApplication::sendEvent(parentWidget(), event);
}

void ChoiceMenu::paintEvent(QPaintEvent* event) {
  // Repaint everything: the highlight may have changed on other rows than the one that Qt asks for.
  if (event->rect() != rect()) update();
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  QPainter painter(this);
  Canvas canvas(painter, size(), Origin::topLeft);
  canvas.setFill(colors.GetColor("SCGrid", "MenuBackColor"));
  canvas.fillRect(rect());
  canvas.setStroke(palette().color(QPalette::Dark));
  for (QAction* choice : actions()) {
    const QRectF row = actionGeometry(choice);
    if (choice->isSeparator()) {
      canvas.line(row.left(), std::floor(row.center().y()), row.right(), std::floor(row.center().y()));
      continue;
    }
    const bool isChosen = looksChosen(choice);
    canvas.setFill(colors.GetColor("SCGrid", "MenuBackColor_Sel"));
    if (isChosen) canvas.fillRect(row);
    const QColor color = !choice->isEnabled() ? palette().color(QPalette::Disabled, QPalette::Text)
                         : isChosen           ? colors.GetColor("SCGrid", "MenuTxtColor_Sel")
                                              : colors.GetColor("SCGrid", "MenuTxtColor");
    canvas.text(choice->text(), row.adjusted(9, 0, -2, 0), choiceFont(), color, Qt::AlignLeft | Qt::AlignVCenter,
                Qt::ElideRight);
  }
  canvas.strokeRect(rect());
}
