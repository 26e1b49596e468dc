// Clicking in the small windows that are made of ui/widgets/form_parts.h.
#pragma once

#include <gtest/gtest.h>

#include <QTest>

#include "support/alerts.h"
#include "ui/widgets/form_parts.h"

// Null when no such button is on screen.
inline QPushButton* shownButton(const QWidget& form, const QString& title) {
  for (QPushButton* button : form.findChildren<QPushButton*>())
    if (button->isVisible() && button->text() == title) return button;
  return nullptr;
}

inline void clickButton(const QWidget& form, const QString& title) {
  QPushButton* button = shownButton(form, title);
  ASSERT_TRUE(button) << title.toStdString();
  QTest::mouseClick(button, Qt::LeftButton);
  settle();
}

inline void clickSegment(TabrelControl& tabs, int index) {
  QTest::mouseClick(&tabs, Qt::LeftButton, {}, tabs.segmentRect(index).center().toPoint());
  settle();
}
