#include "ui/widgets/scheme_palette.h"

#include <QApplication>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOption>
#include <QToolTip>

#include "ui/theme/colour_set.h"

namespace {

// Qt's own style, whatever the desktop prefers, with frames that are also seen on a dark page.
class SchemeStyle : public QProxyStyle {
 public:
  SchemeStyle() : QProxyStyle(QStringLiteral("Fusion")) {}

  // No light shadow behind the texts of disabled entries: small Chinese letters blur.
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* result) const override {
    return hint == SH_EtchDisabledText ? 0 : QProxyStyle::styleHint(hint, option, widget, result);
  }

  // Without a width a menu gets no frame.
  int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
    return metric == PM_MenuPanelWidth ? 1 : QProxyStyle::pixelMetric(metric, option, widget);
  }

  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override {
    const auto* item = element == CE_MenuItem ? qstyleoption_cast<const QStyleOptionMenuItem*>(option) : nullptr;
    if (!item || item->menuItemType != QStyleOptionMenuItem::Separator || !item->text.isEmpty())
      return QProxyStyle::drawControl(element, option, painter, widget);
    const QRect row = item->rect;
    painter->fillRect(row.left(), row.center().y(), row.width(), 1, item->palette.color(QPalette::Dark));
  }

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
    const bool isFrame = element == PE_FrameLineEdit || element == PE_Frame || element == PE_FrameMenu;
    if (!isFrame) QProxyStyle::drawPrimitive(element, option, painter, widget);
    if (!isFrame && element != PE_IndicatorCheckBox) return;
    const bool hasFocus = (element == PE_FrameLineEdit || !isFrame) && option->state & State_HasFocus;
    const double corner = element == PE_FrameMenu ? 0 : 2;
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(option->palette.color(hasFocus ? QPalette::Highlight : QPalette::Dark));
    painter->setBrush(Qt::NoBrush);
    painter->drawRoundedRect(QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5), corner, corner);
    painter->restore();
  }
};

}  // namespace

QPalette schemePalette() {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  const auto color = [&](QAnyStringView name) { return colors.GetColor("Default", name); };
  const QColor page = color("BackColor"), text = color("TxtColor"), note = color("NoteTxtColor");
  QPalette palette;
  palette.setColor(QPalette::Window, page);
  palette.setColor(QPalette::WindowText, text);
  palette.setColor(QPalette::Base, page);
  palette.setColor(QPalette::AlternateBase, color("EvenRowBackColor"));
  palette.setColor(QPalette::Text, text);
  palette.setColor(QPalette::PlaceholderText, note);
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
    palette.setColor(QPalette::Disabled, role, note);
  return palette;
}

void applySchemePalette() {
  if (!dynamic_cast<SchemeStyle*>(QApplication::style())) QApplication::setStyle(new SchemeStyle);
  const QPalette palette = schemePalette();
  QApplication::setPalette(palette);
  QPalette menus = palette;
  for (const auto role : {QPalette::Base, QPalette::Window})
    menus.setColor(role, VyrColorSet::sharedInstance().GetColor("SCGrid", "MenuBackColor"));
  QApplication::setPalette(menus, "QMenu");
  QPalette tips = palette;
  tips.setColor(QPalette::ToolTipBase, palette.color(QPalette::Button));
  tips.setColor(QPalette::ToolTipText, palette.color(QPalette::Text));
  QToolTip::setPalette(tips);
}
