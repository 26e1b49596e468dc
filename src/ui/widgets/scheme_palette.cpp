#include "ui/widgets/scheme_palette.h"

#include <QApplication>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFontDatabase>
#include <QPainter>
#include <QProxyStyle>
#include <QPushButton>
#include <QStyleOption>
#include <QToolTip>

#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/windows/dialog_frame.h"

namespace {

QColor barColour(const char* name) { return VyrColorSet::sharedInstance().GetColor("GGBAR", name); }

// In one of Qt's dialogs it is the one that Return presses.
bool isMainButton(const QStyleOption& option, const QWidget* widget) {
  const auto* button = qstyleoption_cast<const QStyleOptionButton*>(&option);
  if (!button || !widget || !(option.state & QStyle::State_Enabled)) return false;
  if (qobject_cast<const QDialog*>(widget->window())) return button->features & QStyleOptionButton::DefaultButton;
  return widget->property(kIsMainButton).toBool();
}

bool isFramed(const QStyleOption& option) {
  const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(&option);
  return frame && frame->lineWidth > 0;
}

void drawRoundBox(QPainter& painter, const QRectF& box, const QColor& fill, const QColor& line, double corner = 4) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(line);
  painter.setBrush(fill);
  painter.drawRoundedRect(box.adjusted(0.5, 0.5, -0.5, -0.5), corner, corner);
  painter.restore();
}

void drawButtonFace(QPainter& painter, const QStyleOption& option, bool isMain) {
  const bool isHot = option.state & QStyle::State_Enabled && option.state & QStyle::State_MouseOver;
  const bool hasOwnFill = option.palette.isBrushSet(QPalette::Active, QPalette::Button);
  QColor fill = isMain && hasOwnFill ? option.palette.color(QPalette::Button)
                                     : barColour(isMain  ? "BtnbackColor5"
                                                 : isHot ? "BtnbackColor_Sel"
                                                         : "BtnbackColor3");
  if (isMain && isHot) fill = fill.darker(112);  // a lighter one would veil the white title
  if (option.state & QStyle::State_Sunken) fill = fill.darker(115);
  const bool showsFocus = option.state & QStyle::State_HasFocus && option.state & QStyle::State_KeyboardFocusChange;
  const QColor line = isMain ? fill : barColour("BorderlineColor");
  drawRoundBox(painter, option.rect, fill, showsFocus ? barColour(isMain ? "BtnTxtColor3" : "BtnbackColor5") : line);
}

// As in the tables of the screens.
void drawHeaderFace(QPainter& painter, const QRect& cell) {
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  const QColor line = colours.GetColor("SCGridHead", "DivideColor");
  painter.fillRect(cell, colours.GetColor("SCGridHead", "BackColor"));
  painter.fillRect(cell.right(), cell.top(), 1, cell.height(), line);
  painter.fillRect(cell.left(), cell.bottom(), cell.width(), 1, line);
}

// Qt's own style, whatever the desktop prefers, as flat as the screens and with frames that are seen on a dark page.
class SchemeStyle : public QProxyStyle {
 public:
  SchemeStyle() : QProxyStyle(QStringLiteral("Fusion")) {}

  using QProxyStyle::polish;
  void polish(QWidget* widget) override {
    QProxyStyle::polish(widget);
    if (auto* dialog = qobject_cast<QDialog*>(widget)) frameDialog(*dialog);
  }

  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* result) const override {
    switch (hint) {
      case SH_EtchDisabledText:  // small Chinese letters blur before a light shadow
      case SH_DialogButtonBox_ButtonsHaveIcons:
      case SH_ComboBox_Popup: return 0;                                // the list opens below its box
      case SH_DialogButtonLayout: return QDialogButtonBox::WinLayout;  // 确定 before 取消, on every desktop
      default: return QProxyStyle::styleHint(hint, option, widget, result);
    }
  }

  // Without a width a menu gets no frame.
  int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
    return metric == PM_MenuPanelWidth ? 1 : QProxyStyle::pixelMetric(metric, option, widget);
  }

  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                         const QWidget* widget) const override {
    const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
    if (type == CT_PushButton) return size.expandedTo(kButtonSize);
    const auto* item = type == CT_MenuItem ? qstyleoption_cast<const QStyleOptionMenuItem*>(option) : nullptr;
    const bool isInComboBox =
        type == CT_ItemViewItem && widget && qobject_cast<const QComboBox*>(widget->window()->parent());
    if (!isInComboBox && (!item || item->menuItemType == QStyleOptionMenuItem::Separator)) return size;
    return size.expandedTo({0, int(VyrSizeSet::sharedInstance().GetSize("SCGrid", "MenuHeight"))});
  }

  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override {
    if (element == CE_PushButtonLabel) {
      auto label = *static_cast<const QStyleOptionButton*>(option);
      label.text = closedUpTitle(label.text);
      if (isMainButton(*option, widget)) label.palette.setColor(QPalette::ButtonText, barColour("BtnTxtColor8"));
      return QProxyStyle::drawControl(element, &label, painter, widget);
    }
    if (element == CE_HeaderSection || element == CE_HeaderEmptyArea) return drawHeaderFace(*painter, option->rect);
    const auto* item = element == CE_MenuItem ? qstyleoption_cast<const QStyleOptionMenuItem*>(option) : nullptr;
    if (!item || item->menuItemType != QStyleOptionMenuItem::Separator || !item->text.isEmpty())
      return QProxyStyle::drawControl(element, option, painter, widget);
    const QRect row = item->rect;
    painter->fillRect(row.left(), row.center().y(), row.width(), 1, item->palette.color(QPalette::Dark));
  }

  // A bar without arrows has no room for them either: their places lie beyond its ends.
  QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                       const QWidget* widget) const override {
    const auto* bar = control == CC_ScrollBar ? qstyleoption_cast<const QStyleOptionSlider*>(option) : nullptr;
    if (!bar) return QProxyStyle::subControlRect(control, option, part, widget);
    const int arrow = pixelMetric(PM_ScrollBarExtent, option, widget);
    const QPoint ahead = bar->orientation == Qt::Horizontal ? QPoint(arrow, 0) : QPoint(0, arrow);
    QStyleOptionSlider longer = *bar;
    longer.rect.setBottomRight(bar->rect.bottomRight() + 2 * ahead);
    return QProxyStyle::subControlRect(control, &longer, part, widget).translated(-ahead);
  }

  // The knob alone, as in the tables: in the light scheme Qt's groove is darker than the knob and passes for it.
  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                          const QWidget* widget) const override {
    if (control != CC_ScrollBar) return QProxyStyle::drawComplexControl(control, option, painter, widget);
    painter->fillRect(option->rect, option->palette.color(QPalette::Base));
    const QRect knob = subControlRect(CC_ScrollBar, option, SC_ScrollBarSlider, widget);
    const QColor colour = VyrColorSet::sharedInstance().GetColor("SCGrid", "ScrollBarColor");
    const bool isAcross = option->state & State_Horizontal;
    drawRoundBox(*painter, isAcross ? knob.adjusted(0, 3, 0, -3) : knob.adjusted(3, 0, -3, 0), colour, colour);
  }

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
    if (element == PE_PanelButtonCommand) return drawButtonFace(*painter, *option, isMainButton(*option, widget));
    if (element == PE_PanelTipLabel) {
      const QPalette& tip = option->palette;
      return drawRoundBox(*painter, option->rect, tip.color(QPalette::ToolTipBase), tip.color(QPalette::Dark), 0);
    }
    if (element == PE_PanelLineEdit && !(option->state & State_Enabled) && isFramed(*option)) {
      return drawRoundBox(*painter, option->rect, barColour("BtnbackColor3"), barColour("BorderlineColor"));
    }
    // A button's outline already shows the focus.
    if (element == PE_FrameFocusRect && qobject_cast<const QAbstractButton*>(widget)) return;
    const bool isFrame = element == PE_FrameLineEdit || element == PE_Frame || element == PE_FrameMenu;
    if (!isFrame) QProxyStyle::drawPrimitive(element, option, painter, widget);
    if (!isFrame && element != PE_IndicatorCheckBox) return;
    const bool hasFocus = (element == PE_FrameLineEdit || !isFrame) && option->state & State_HasFocus;
    const double corner = element == PE_FrameMenu ? 0 : element == PE_FrameLineEdit ? 4 : 2;
    drawRoundBox(*painter, option->rect, Qt::transparent,
                 option->palette.color(hasFocus ? QPalette::Highlight : QPalette::Dark), corner);
  }
};

}  // namespace

QPalette schemePalette() {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  const auto color = [&](QAnyStringView name) { return colors.GetColor("Default", name); };
  const QColor page = color("BackColor"), text = color("TxtColor");
  QPalette palette;
  palette.setColor(QPalette::Window, page);
  palette.setColor(QPalette::WindowText, text);
  palette.setColor(QPalette::Base, page);
  palette.setColor(QPalette::AlternateBase, color("EvenRowBackColor"));
  palette.setColor(QPalette::Text, text);
  palette.setColor(QPalette::PlaceholderText, color("NoteTxtColor"));
  palette.setColor(QPalette::BrightText, color("Up"));  // of warnings
  palette.setColor(QPalette::Button, color("BtnbackColor"));
  palette.setColor(QPalette::ButtonText, text);
  palette.setColor(QPalette::Highlight, color("UnderlineColor"));
  palette.setColor(QPalette::HighlightedText, Qt::white);
  palette.setColor(QPalette::Link, color("LedColor"));
  palette.setColor(QPalette::LinkVisited, color("LedColor"));
  palette.setColor(QPalette::Light, color("BtnbackColor_Sel"));
  palette.setColor(QPalette::Midlight, color("BtnbackColor_Sel"));
  palette.setColor(QPalette::Mid, color("DivideColor"));
  palette.setColor(QPalette::Dark, colors.GetColor("TOPBAR", "BorderColor"));
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
    palette.setColor(QPalette::Disabled, role, color("DisabledColor"));
  return palette;
}

// Digits and Chinese characters come from one family, and all digits are equally wide. The desktop's own font often
// has neither.
static void useScreenFont() {
  for (const QString& family : QStringList{"WenQuanYi Micro Hei", "Noto Sans CJK SC", "Source Han Sans SC"}) {
    if (!QFontDatabase::hasFamily(family)) continue;
    QFont font = QApplication::font();
    font.setFamily(family);
    return QApplication::setFont(font);
  }
}

void applySchemePalette() {
  useScreenFont();
  if (!dynamic_cast<SchemeStyle*>(QApplication::style())) QApplication::setStyle(new SchemeStyle);
  const QPalette palette = schemePalette();
  QApplication::setPalette(palette);
  // What a disabled field holds must still be read.
  QPalette fields = palette;
  for (const auto role : {QPalette::Text, QPalette::ButtonText})
    fields.setColor(QPalette::Disabled, role, palette.color(QPalette::PlaceholderText));
  for (const char* field : {"QComboBox", "QLineEdit"}) QApplication::setPalette(fields, field);
  QPalette menus = palette;
  for (const auto role : {QPalette::Base, QPalette::Window})
    menus.setColor(role, VyrColorSet::sharedInstance().GetColor("SCGrid", "MenuBackColor"));
  QApplication::setPalette(menus, "QMenu");
  QApplication::setFont(VyrSizeSet::sharedInstance().GetBoldFont("SCGrid", "MenuFont"), "QMenu");
  QPalette tips = palette;
  tips.setColor(QPalette::ToolTipBase, palette.color(QPalette::Button));
  tips.setColor(QPalette::ToolTipText, palette.color(QPalette::Text));
  QToolTip::setPalette(tips);
}
