/*
 * Checks which of several overlapping labels takes a click, and how a font size is fitted to a
 * width.
 */
#include "ui/charts/parts/chart_labels.h"

#include <gtest/gtest.h>

#include <QObject>

TEST(ChartLabels, TheUppermostLabelWithAnActionTakesAClick) {
  QObject chart;
  const Callback<> action(&chart, [] {});
  const ChartLabels labels{{.frame = {0, 0, 100, 20}, .action = action},
                           {.frame = {50, 0, 50, 20}, .action = action, .clickArea = {50, 0, 10, 30}},
                           {.frame = {0, 0, 100, 20}}};
  EXPECT_EQ(labelAt(labels, {55, 10}), &labels[1]);
  // (70, 10) lies in the frame of the second label but outside its narrower click area, so the
  // label below takes it.
  EXPECT_EQ(labelAt(labels, {70, 10}), &labels[0]);
  EXPECT_EQ(labelAt(labels, {70, 25}), nullptr);
}

TEST(ChartLabels, FontsShrinkUntilTheTextFits) {
  const QString text = "12345.678";
  EXPECT_EQ(fittedFontSize(text, 1000, 11, 8), 11);
  EXPECT_EQ(fittedFontSize(text, labelWidth(text, 9), 11, 8), 9);
  EXPECT_EQ(fittedFontSize(text, 1, 11, 8), 8);
}
