// What an alert says, above its field and its buttons. It scrolls when it is too long for the screen.
#pragma once

class AlertText;
class QColor;
class QMessageBox;
class QString;
class QWidget;

// Facts stand in columns, with those that stand out in the accent.
QWidget* makeAlertBody(const QString& text, const AlertText& detail, const QColor& accent, const QMessageBox& box);
