#include "ui/widgets/scheme_palette.h"

#include <QApplication>
#include <QToolTip>

#include "ui/theme/colour_set.h"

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
  const QPalette palette = schemePalette();
  QApplication::setPalette(palette);
  QPalette tips = palette;
  tips.setColor(QPalette::ToolTipBase, palette.color(QPalette::Button));
  tips.setColor(QPalette::ToolTipText, palette.color(QPalette::Text));
  QToolTip::setPalette(tips);
}
